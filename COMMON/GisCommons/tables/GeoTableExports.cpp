#include "COMMON/GisCommons/tables/GeoTable.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

// `lineAt(index)` gives nothing for a point that is left out.
template <class LineAt>
bool WriteLines(const QString& path, QString text, int count, const LineAt& lineAt) {
    if (count <= 0) return false;
    platform::Progress progress(u"Zapis punktów"_s, count);
    for (int index = 1; index <= count && progress.GoOn(); ++index)
        if (const std::optional<QString> line = lineAt(index)) text += *line + u'\n';
    return platform::WriteTextFile(path, text).has_value();
}

QString OnOneLine(QString text) { return text.replace(u'\r', u' ').replace(u'\n', u' ').replace(u'\t', u' '); }

QString Number(double value, int decimals, double multiplier = 1) {
    return value == kEmptyCoordinate ? QString() : misc::FloatToStrRoundedInv(value * multiplier, decimals);
}

QString ValueOf(const TGeoPointGNSS& point, const QString& field, const TGeoTable::ExportNumbers& numbers) {
    if (field == u"X" || field == u"Y")
        return (field == u"X") != numbers.reverseXY ? Number(point.x, numbers.precXY, numbers.xMultiplier)
                                                    : Number(point.y, numbers.precXY, numbers.yMultiplier);
    if (field == u"H" || field == u"EH") return Number(field == u"H" ? point.h : point.eh, numbers.precH);
    if (field == u"LAT" || field == u"LON") return Number(field == u"LAT" ? point.lat : point.lon, numbers.precBL);
    if (field == u"TYPE") return QString::number(point.sourceType);
    static const QHash<QString, QString TGeoPointGNSS::*> texts{{u"N"_s, &TGeoPointGNSS::name},
                                                                {u"CODE"_s, &TGeoPointGNSS::code},
                                                                {u"DATA"_s, &TGeoPointGNSS::mdata},
                                                                {u"XDATA"_s, &TGeoPointGNSS::xdata},
                                                                {u"DESC"_s, &TGeoPointGNSS::longName}};
    const auto text = texts.value(field);
    return text ? OnOneLine(point.*text) : QString();
}

}  // namespace

bool TGeoTable::ExportFile(const QString& path) {
    const bool csv = path.endsWith(".csv"_L1, Qt::CaseInsensitive);
    return WriteLines(path, {}, GetCount(), [&](int index) -> QString {
        const TGeoPoint point = *GetNrCXYHbyIndex(index);
        QStringList values{OnOneLine(point.name), misc::FloatToStrDec(point.X, 3), misc::FloatToStrDec(point.Y, 3),
                           misc::FloatToStrDec(point.H, 3), OnOneLine(point.code)};
        if (!csv) return values.join(u'\t');
        return u'"' + values.replaceInStrings(u"\"", u"\"\"").join(u"\";\"") + u'"';
    });
}

bool TGeoTable::ExportFile2(const QString& path, bool onlySelected) {
    return ExportFile3(u"N;X;Y;H;CODE;LAT;LON;EH;TYPE;DATA;XDATA"_s, u"\t"_s, true, path, onlySelected);
}

bool TGeoTable::ExportFile3(const QString& fields, const QString& separator, bool addHeader, const QString& path,
                            bool onlySelected) {
    return ExportFile4(fields, separator, addHeader, path, onlySelected, {1, 1, false, 3, 3, 8});
}

bool TGeoTable::ExportFile4(const QString& fields, const QString& separator, bool addHeader, const QString& path,
                            bool onlySelected, const ExportNumbers& numbers) {
    const QString between = separator.isEmpty() ? u" "_s : separator;
    const QStringList names = misc::SplitToStringList(fields, u";"_s);
    const QString header = addHeader ? QString(fields).replace(u';', between) + u'\n' : QString();
    return WriteLines(path, header, GetCount(), [&](int index) -> std::optional<QString> {
        const auto point = GetPointGNSSbyIndex(index);
        if (!point || (onlySelected && !point->selected)) return {};
        QStringList values;
        for (const QString& name : names) values << ValueOf(*point, name, numbers);
        if (std::ranges::all_of(values, &QString::isEmpty)) return {};
        return values.join(between);
    });
}

}  // namespace gis
