#pragma once
#include <QString>
#include <QStringList>
#include <expected>

namespace misc {

// Paths hold "\" or "/", as they were written.
QString ExtractFileBaseName(const QString& path);  // without folder and extension; "a.txt.txt" gives "a"
QString RemoveFileExt(const QString& path);
QString RemoveDoubleBackslashes(const QString& path);  // but "\\" at the beginning of a network path stays

// The entries, folders too, that fit a mask such as "C:\Mapy\*.dwg", sorted by name.
enum class ListedAs { BaseName, Name, Path };
enum class Hidden { Listed, Skipped };
QStringList ListFiles(const QString& mask, ListedAs as, Hidden hidden = Hidden::Listed);

// The name for a new temporary file that nobody else has or can read; the caller appends an extension.
QString UniqueTempFileName();

// Texts in the one-byte code page of Windows. A character that it lacks is an error, and nothing is written.
std::expected<void, QString> SaveTextFile(const QString& text, const QString& path);       // to the letter
std::expected<void, QString> SaveStrToTextFile(const QString& path, const QString& text);  // by lines, each with CR LF

// Each line, the last one too, ends with CR LF. A byte-order mark tells another encoding. A missing file is empty.
std::expected<QString, QString> LoadTextFileToStr(const QString& path);

}  // namespace misc
