#include "COMMON/Misc/settings/PointFiles.h"

#include <QFileInfo>
#include <QStringList>
#include <optional>
#include <vector>

#include "COMMON/Misc/settings/Language.h"
#include "COMMON/Misc/text/Files.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

std::optional<double> Coordinate(const QString& text) {
    return platform::ReadNumber(text, platform::DecimalMark::Either);
}

// The first of these that the line holds. A comma may be a decimal one, so it comes last.
QString SeparatorOf(const QString& line) {
    for (const QString& separator : {u";"_s, u"\t"_s, u" "_s, u","_s})
        if (line.contains(separator)) return separator;
    return u" "_s;
}

std::optional<BasePoint> PointOf(const QStringList& fields, const QString& columns) {
    BasePoint point;
    for (qsizetype i = 0; i < std::min(fields.size(), columns.size()); ++i) {
        const QString field = fields[i].trimmed();
        double* const coordinate = columns[i] == u'X'   ? &point.X
                                   : columns[i] == u'Y' ? &point.Y
                                   : columns[i] == u'H' ? &point.H
                                                        : nullptr;
        if (columns[i] == u'N') point.number = field;
        if (columns[i] == u'K') point.code = field;
        if (!coordinate || field.isEmpty()) continue;
        const auto value = Coordinate(field);
        if (!value) return std::nullopt;
        *coordinate = *value;
    }
    const bool somewhere = point.X != kEmptyCoordinate || point.Y != kEmptyCoordinate || point.H != kEmptyCoordinate;
    return point.number.isEmpty() || !somewhere ? std::nullopt : std::optional(point);
}

std::optional<BasePoint> PointOf(const QString& line, const TextImportSetup& setup) {
    if (!setup.automatic)
        return PointOf(line.split(setup.separator, setup.joinSeparators ? Qt::SkipEmptyParts : Qt::KeepEmptyParts),
                       setup.columns);
    const QString separator = SeparatorOf(line);
    const QStringList fields = line.split(separator, separator == u" " ? Qt::SkipEmptyParts : Qt::KeepEmptyParts);
    const bool noHeight = fields.size() == 4 && !fields[3].trimmed().isEmpty() && !Coordinate(fields[3]);
    return fields.size() < 3 ? std::nullopt : PointOf(fields, noHeight ? u"NXYK"_s : u"NXYHK"_s);
}

}  // namespace

TextImportSetup& ImportTxtSetup() {
    static TextImportSetup setup;
    return setup;
}

std::expected<void, QString> ImportPointBase(const QString& path, const std::function<void(const BasePoint&)>& add) {
    if (!QFileInfo(path).isFile()) return std::unexpected(u"Nie znalazłem bazy punktów "_s + path);
    const auto text = LoadTextFileToStr(path);
    if (!text) return std::unexpected(text.error());

    std::vector<BasePoint> points;
    int lineNumber = 0;
    for (QString line : text->split(u'\n')) {
        ++lineNumber;
        if (line.endsWith(u'\r')) line.chop(1);
        if (line.trimmed().isEmpty()) continue;
        if (const auto point = PointOf(line, ImportTxtSetup()))
            points.push_back(*point);
        else if (!points.empty())
            return std::unexpected(u"%1: linia %2 nie jest punktem: %3"_s.arg(path).arg(lineNumber).arg(line));
    }
    if (points.empty()) return std::unexpected(path + u": plik nie zawiera punktów"_s);
    for (const BasePoint& point : points) add(point);
    return {};
}

QString GetPointBaseFilter() {
    return GetTranslatedMessage(u"msgTextFiles"_s, u"pliki tekstowe"_s) + u" (*.txt *.csv *.xyz);;"_s +
           GetTranslatedMessage(u"msgAllFiles"_s, u"wszystkie pliki"_s) + u" (*)"_s;
}

}  // namespace misc
