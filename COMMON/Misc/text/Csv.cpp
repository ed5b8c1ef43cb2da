#include "COMMON/Misc/text/Csv.h"

using namespace Qt::StringLiterals;

namespace misc {

QStringList CsvSplitLine(QStringView line, QChar separator) {
    if (line.isEmpty()) return {};
    QStringList values(1);
    bool quoted = false;
    for (qsizetype i = 0; i < line.size(); ++i) {
        const QChar c = line[i];
        if (c == u'"' && separator != u'\t') {
            const bool twice = quoted && i + 1 < line.size() && line[i + 1] == u'"';
            if (twice)
                values.last() += line[++i];
            else
                quoted = !quoted;
        } else if (c == separator && !quoted) {
            values += QString();
        } else {
            values.last() += c;
        }
    }
    return values;
}

QString CsvJoinLine(const QStringList& values, QChar separator) {
    QStringList written;
    for (QString value : values) {
        const bool plain = separator == u'\t' || !(value.contains(separator) || value.contains(u'"'));
        written += plain ? value : u'"' + value.replace(u'"', "\"\""_L1) + u'"';
    }
    return written.join(separator);
}

std::optional<QChar> DetectCsvFormating(QStringView firstLine) {
    for (const QChar separator : u"\t,; "_s)
        if (firstLine.contains(separator)) return separator;
    return {};
}

}  // namespace misc
