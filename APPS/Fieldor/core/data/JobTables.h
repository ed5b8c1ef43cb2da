#pragma once
#include <QString>

#include "PLATFORM/data/Database.h"

namespace fieldor {

// The file with a job's tables. Throws platform::DataError when the folder is missing or is no job.
QString JobFile(const QString& folder);

// Makes the four tables in a folder that has none yet, and gives the new job the program's options.
void CreateJobTables(const QString& folder);

// Brings the tables of an older version up to the present one, whole or not at all. Refuses those of a newer version.
void UpdateJobTables(platform::Database& db);

// Some tables are made when they are needed.
bool HasTable(platform::Database& db, QStringView name);

// Whether the points have all columns of today, H2 among them.
bool HasCurrentFormat(const QString& folder);

// Runs a script of the program's folder.
void RunSqlScript(platform::Database& db, const QString& fileName);

}  // namespace fieldor
