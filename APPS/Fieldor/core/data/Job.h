#pragma once
#include <QString>

#include "PLATFORM/data/Database.h"

namespace fieldor {

// An open job: a folder whose file POINTS.DB holds the points, the tasks with their rows, and the plots.
class Job {
public:
    explicit Job(const QString& folder);  // throws platform::DataError with a word for the user
    const QString& Folder() const { return fFolder; }
    QString File(const QString& name) const;  // a file of the job's folder, whatever its letter case
    platform::Database& Database() { return fDb; }

private:
    QString fFolder;
    platform::Database fDb;
};

// Makes the four tables in a folder that has none yet.
void CreateJobTables(const QString& folder);

}  // namespace fieldor
