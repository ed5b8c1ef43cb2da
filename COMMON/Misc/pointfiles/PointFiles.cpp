#include "COMMON/Misc/pointfiles/PointFiles.h"

#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QXmlStreamReader>

#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/PointTitles.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

using Result = std::expected<void, QString>;

// Gives places on the globe as points. One without a name gets its running number.
class Places {
public:
    explicit Places(const AddPointRecord& add) : fAdd(add) {}
    int Count() const { return fCount; }

    bool Add(const QString& name, const QString& code, std::optional<double> latitude, std::optional<double> longitude,
             std::optional<double> height) {
        if (!latitude || !longitude || std::abs(*latitude) > 90 || std::abs(*longitude) > 180) return false;
        ++fCount;
        fAdd({(name.isEmpty() ? QString::number(fCount) : name.simplified()).toStdString(),
              code.simplified().toStdString(), *latitude, *longitude, height.value_or(kEmptyCoordinate)});
        return true;
    }

    // The names of properties mean what the titles of columns do: "nr_pkt" is a point's number, and a lone name that
    // nobody knows its code. Most objects of a file have the same ones.
    QJsonValue PropertyOf(const QJsonObject& properties, char meaning) {
        if (properties.keys() != fNames) {
            fNames = properties.keys();
            std::vector<std::string> titles{"x", "y"};
            for (const QString& name : fNames) titles.push_back(name.toStdString());
            fMeanings = platform::ColumnsByTitles({titles.begin(), titles.end()}).substr(2);
        }
        std::size_t place = fMeanings.find(meaning);
        const bool isLone = std::ranges::count(fMeanings, platform::kUnknownTitle) == 1;
        if (meaning == 'K' && place == fMeanings.npos && isLone) place = fMeanings.find(platform::kUnknownTitle);
        return place < fMeanings.size() ? properties[fNames[qsizetype(place)]] : QJsonValue();
    }

private:
    const AddPointRecord& fAdd;
    int fCount = 0;
    QStringList fNames;
    std::string fMeanings;
};

bool ReadWaypoint(QXmlStreamReader& xml, Places& places) {
    const QXmlStreamAttributes place = xml.attributes();
    QHash<QString, QString> texts;
    while (xml.readNextStartElement()) {
        const QString name = xml.name().toString();
        texts[name] = xml.readElementText(QXmlStreamReader::SkipChildElements);
    }
    const QString name = texts[u"name"_s], type = texts[u"type"_s], description = texts[u"desc"_s];
    const QString code = type.isEmpty() && description != name ? description : type;  // many repeat the name there
    return places.Add(name, code, platform::ReadNumber(place.value(u"lat"_s)),
                      platform::ReadNumber(place.value(u"lon"_s)), platform::ReadNumber(texts[u"ele"_s]));
}

Result ReadGpx(const QByteArray& bytes, Places& places) {
    QXmlStreamReader xml(bytes);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement) continue;
        if (xml.name() != u"wpt" && xml.name() != u"rtept" && xml.name() != u"trkpt") continue;
        const qint64 line = xml.lineNumber();
        if (!ReadWaypoint(xml, places))
            return std::unexpected(u"linia %1: punkt nie ma poprawnych współrzędnych geograficznych"_s.arg(line));
    }
    if (xml.hasError()) return std::unexpected(u"linia %1: uszkodzony plik GPX"_s.arg(xml.lineNumber()));
    return {};
}

std::optional<double> NumberOf(const QJsonValue& value) {
    return value.isDouble() ? value.toDouble() : platform::ReadNumber(value.toString());
}

// Lines and areas give their vertices.
bool ReadPositions(const QJsonArray& positions, const QJsonObject& properties, Places& places) {
    if (positions.isEmpty() || positions.at(0).isArray()) {
        for (const QJsonValue& inner : positions)
            if (!ReadPositions(inner.toArray(), properties, places)) return false;
        return true;
    }
    return places.Add(places.PropertyOf(properties, 'N').toVariant().toString(),
                      places.PropertyOf(properties, 'K').toVariant().toString(), NumberOf(positions.at(1)),
                      NumberOf(positions.at(0)),
                      NumberOf(positions.size() > 2 ? positions.at(2) : places.PropertyOf(properties, 'H')));
}

bool ReadGeoJsonObject(const QJsonObject& object, const QJsonObject& properties, Places& places) {
    if (object.contains(u"geometry"))
        return ReadGeoJsonObject(object[u"geometry"].toObject(), object[u"properties"].toObject(), places);
    for (const QStringView list : {u"features", u"geometries"})
        for (const QJsonValue& member : object[list].toArray())
            if (!ReadGeoJsonObject(member.toObject(), properties, places)) return false;
    return ReadPositions(object[u"coordinates"].toArray(), properties, places);
}

Result ReadGeoJson(const QByteArray& bytes, Places& places) {
    QJsonParseError error;
    const QJsonDocument document = QJsonDocument::fromJson(bytes, &error);
    if (document.isNull())
        return std::unexpected(u"linia %1: uszkodzony plik GeoJSON"_s.arg(bytes.left(error.offset).count('\n') + 1));
    if (ReadGeoJsonObject(document.object(), {}, places)) return {};
    return std::unexpected(u"punkt %1 nie ma poprawnych współrzędnych geograficznych"_s.arg(places.Count() + 1));
}

bool HasExtension(const QString& path, QStringView extension) { return path.endsWith(extension, Qt::CaseInsensitive); }

}  // namespace

TextImportSetup& ImportTxtSetup() {
    static TextImportSetup setup;
    return setup;
}

bool IsGeographicFile(const QString& path) {
    return HasExtension(path, u".gpx") || HasExtension(path, u".json") || HasExtension(path, u".geojson");
}

Result ReadPointFile(const QString& path, const AddPointRecord& add) {
    if (!QFileInfo(path).isFile()) return std::unexpected(u"Nie znalazłem bazy punktów "_s + path);
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    if (file.error() != QFile::NoError) return std::unexpected(path + u": "_s + file.errorString());
    if (!IsGeographicFile(path)) return ReadPointText(bytes, path, ImportTxtSetup(), add);

    Places places(add);
    const Result read = HasExtension(path, u".gpx") ? ReadGpx(bytes, places) : ReadGeoJson(bytes, places);
    if (!read) return std::unexpected(path + u": "_s + read.error());
    if (places.Count() == 0) return std::unexpected(path + u": plik nie zawiera punktów"_s);
    return {};
}

Result ImportPointBase(const QString& path, const std::function<void(const BasePoint&)>& add) {
    std::vector<BasePoint> points;
    const Result read = ReadPointFile(path, [&](const PointRecord& p) {
        points.push_back(
            {QString::fromUtf8(QByteArrayView(p.number)), QString::fromUtf8(QByteArrayView(p.code)), p.X, p.Y, p.H});
    });
    if (read) std::ranges::for_each(points, add);
    return read;
}

QString GetPointBaseFilter() {
    return GetTranslatedMessage(u"msgTextFiles"_s, u"pliki tekstowe"_s) +
           u" (*.txt *.csv *.xyz);;GPX (*.gpx);;GeoJSON (*.geojson *.json);;"_s +
           GetTranslatedMessage(u"msgAllFiles"_s, u"wszystkie pliki"_s) + u" (*)"_s;
}

}  // namespace misc
