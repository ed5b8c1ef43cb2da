#pragma once
#include <QString>

namespace fieldor {

// Jobs of the program's former versions: POINTS.DB, MASTER.DB, DETAIL.DB and AREA.DB are tables of another engine
// there. Their other files are used as they stand. What fails throws a platform::DataError and leaves the folder as it
// was.

bool IsFormerJob(const QString& folder);

// Throws when a former version has the job open, and so may write into its tables.
void CheckClosedInFormer(const QString& folder);

// Writes what the tables hold into a new file of this version. Nothing in the folder changes.
void CopyFormerTables(const QString& folder, const QString& file);

// Makes it a job of this version. The former tables stay in the folder until the user deletes them: POINTS.DB as
// POINTS.DB.dawny, the others under their own names. Killed at any moment, this leaves a job of either kind. Its lock
// is held meanwhile (JobLock.h).
void ConvertFormerJob(const QString& folder);
QString WayBackToFormer(const QString& folder);  // what the user is told after it

}  // namespace fieldor
