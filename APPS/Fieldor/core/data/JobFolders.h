#pragma once
#include <QString>
#include <expected>

namespace fieldor {

// Jobs as folders. Each of these either does its work whole or leaves everything as it was; the error is a sentence for
// the user. A job in which another program works is only copied.

bool IsJob(const QString& folder);
QStringList JobsWithin(const QString& folder);  // in its subfolders, by their paths from there

// A new folder with empty tables. `name` must be a plain name: no other place can be reached with it.
std::expected<QString, QString> CreateJob(const QString& parent, const QString& name);
// A folder without tables, under the same condition.
std::expected<QString, QString> CreateFolder(const QString& parent, const QString& name);

// Copies the files of a job, not its subfolders. In a target that exists they replace those of the same names; other
// files stay.
std::expected<void, QString> CopyJob(const QString& source, const QString& target);

// To the trash, with all that the folder holds.
std::expected<void, QString> DeleteJob(const QString& folder);

// Never onto or into an existing folder.
std::expected<void, QString> RenameJob(const QString& folder, const QString& target);

// What the user wrote about a job: free lines in its file Tachyra.dsc. Empty when there is none.
QString JobDescription(const QString& folder);
std::expected<void, QString> DescribeJob(const QString& folder, const QString& text);

}  // namespace fieldor
