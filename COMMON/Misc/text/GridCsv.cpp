#include "COMMON/Misc/text/GridCsv.h"

#include <QFile>
#include <algorithm>

#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

QString CellOf(QString text) { return text == u'_' ? QString() : text.replace(u'|', u';'); }

// Quotes protect commas, and a pair of them inside quotes is one that belongs to the text.
QStringList ParseLine(const QString& line, QChar separator) {
    const bool commasSeparate = line.contains(u'"');
    QStringList cells;
    QString cell;
    bool quoted = false;
    for (qsizetype i = 0; i < line.size(); ++i) {
        const QChar c = line[i];
        if (c == u'"' && quoted && line.mid(i + 1, 1) == u'"') {
            cell += line[++i];
        } else if (c == u'"') {
            quoted = !quoted;
        } else if (c == separator || (c == u',' && commasSeparate && !quoted)) {
            cells << CellOf(std::exchange(cell, {}));
        } else {
            cell += c;
        }
    }
    return cells << CellOf(cell);
}

QString LineOf(QStringList cells) {
    const bool quotes = std::ranges::any_of(cells, [](const QString& cell) { return cell.contains(u'"'); });
    for (QString& cell : cells) {
        cell.replace(u';', u'|');
        for (const QChar c : u"\r\n\t"_s) cell.replace(c, u' ');
        if (quotes && (cell.contains(u'"') || cell.contains(u',')))
            cell = u'"' + cell.replace(u"\""_s, u"\"\""_s) + u'"';
    }
    return cells.join(u';') + u"\r\n"_s;
}

}  // namespace

std::expected<std::vector<QStringList>, QString> ReadCsvFile(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return std::unexpected(path + u": "_s + file.errorString());
    const QStringList lines = platform::DecodeFile(file.readAll()).remove(u'\r').split(u'\n');
    const QChar separator = lines.front().contains(u'\t') ? u'\t' : u';';
    std::vector<QStringList> rows;
    for (const QString& line : lines)
        if (!line.isEmpty()) rows.push_back(ParseLine(line, separator));
    return rows;
}

std::expected<void, QString> WriteCsvFile(const QString& path, const std::vector<QStringList>& rows) {
    QString text;
    for (const QStringList& row : rows) text += LineOf(row);
    // A character that the code page lacks is no reason to lose a table.
    const auto bytes = platform::Encode(text);
    const auto written = platform::WriteFile(path, bytes ? *bytes : "\xEF\xBB\xBF" + text.toUtf8());
    if (!written) return std::unexpected(path + u": "_s + written.error());
    return {};
}

}  // namespace misc
