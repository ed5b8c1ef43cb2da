#pragma once
#include <QString>
#include <QStringList>
#include <expected>
#include <vector>

namespace misc {

// Tables in text files, one row a line. The first line tells the separator: TAB if it holds one, else ";". In a line
// with double quotes a comma outside them separates too. Errors are texts for the user.
std::expected<std::vector<QStringList>, QString> ReadCsvFile(const QString& path);

// Separated by ";"; one inside a cell becomes "|", and back at reading; tabs and line breaks become blanks. Replaces
// the file once the new one is complete.
std::expected<void, QString> WriteCsvFile(const QString& path, const std::vector<QStringList>& rows);

}  // namespace misc
