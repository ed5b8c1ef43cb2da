#pragma once
#include <QStringList>
#include <optional>

namespace misc {

// Values between separators. One in double quotes may hold separators, and quotes written twice. In files with tabs
// quotes are ordinary characters.
QStringList CsvSplitLine(QStringView line, QChar separator = u',');
QString CsvJoinLine(const QStringList& values, QChar separator = u',');

// The separator of a file, by its first line: the first of tab, comma, semicolon and blank that it has.
std::optional<QChar> DetectCsvFormating(QStringView firstLine);

}  // namespace misc
