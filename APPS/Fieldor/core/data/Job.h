#pragma once
#include <QString>
#include <memory>

#include "APPS/Fieldor/core/data/JobSource.h"
#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/data/PointBase.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// When a task was stored first, then when it was changed last. Called before it is posted.
void StampDate(platform::Table& tasks);

// An open job: a folder whose file POINTS.DB holds the points, the tasks with their rows, and the plots.
class Job {
public:
    // Throws platform::DataError with a word for the user. To work in it, the job's lock is held (JobLock.h).
    explicit Job(const QString& folder, JobSource::Purpose purpose = JobSource::Purpose::Work);
    const QString& Folder() const { return fFolder; }
    QString File(const QString& name) const;         // a file of the job's folder, whatever its letter case
    QString FileToWrite(const QString& name) const;  // throws platform::DataError when the job is only read
    platform::Database& Database() { return fDb; }
    bool IsReadOnly() const { return fDb.IsReadOnly(); }

private:
    void OpenJobTables();
    QString fFolder;
    JobSource fSource;
    platform::Database fDb;

public:
    platform::Table TablePkt;  // the points
    platform::Table TabSt;     // the tasks; new ones are stations, and posting one stamps its dates
    platform::Table TabObs;    // the rows of the current task of TabSt
    platform::Table InsTable;  // the rows of all tasks
    platform::Table TabArea;   // the plots

    // The points of up to two other jobs, searched after the job's own. Nobody has to close them when the job changes:
    // KeepBases takes over those of the job before.
    std::unique_ptr<PointBase> TablePktOsn, TablePktOsn1;
    void KeepBases(Job& before);
};

}  // namespace fieldor
