#pragma once
#include <QString>
#include <QStringList>
#include <expected>

namespace platform {

// A path as users and old files write it, with "\" or "/" and in any letter case, as it is on this disk. What does not
// exist keeps its letters.
QString ExistingPath(const QString& path);

// The files of a folder, without those of its subfolders, that fit a pattern such as "*.ini" in any letter case;
// whole paths, sorted by name.
QStringList FilesIn(const QString& folder, const QString& pattern = QStringLiteral("*"));

// Errors are texts for the user. The copy has the date and the rights of its source, and replaces an older file only
// when it is complete.
std::expected<void, QString> CopyFileWithDate(const QString& source, const QString& target);
std::expected<void, QString> ClearReadOnly(const QString& path);

// For a file that gives way to another: a second name for it, or a copy where the disk knows no second names.
std::expected<void, QString> KeepFile(const QString& file, const QString& kept);
// Moves a finished file into the place of another. At no moment is there none.
std::expected<void, QString> ReplaceFile(const QString& finished, const QString& file);

bool IsLocked(const QString& path);  // by another program, in whole or in part

// To the trash, with all that a folder holds. Where there is no trash the file stays, and that is an error.
std::expected<void, QString> MoveToTrash(const QString& path);

}  // namespace platform
