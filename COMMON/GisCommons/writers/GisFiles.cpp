#include <QJsonArray>
#include <QJsonDocument>
#include <QLocale>

#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/GisCommons/writers/GeoTableWriters.h"
#include "COMMON/Misc/settings/Language.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

const QString kProgram = u"Pointra"_s;

// What the pieces of one file know.
struct Writing {
    GeoBounds bounds;
    QDateTime now;
    int written = 0;  // points before this one
};

QString Degrees(double value) { return misc::FloatToStrRoundedInv(value, 9); }

QString WithoutControls(QString text) {
    for (QChar& c : text)
        if (c < u' ') c = u' ';
    return text;
}
QString InXml(const QString& text) { return misc::XmlEscape(WithoutControls(text)); }
QString InJson(const QString& text) {
    const QByteArray array = QJsonDocument(QJsonArray{text}).toJson(QJsonDocument::Compact);
    return QString::fromUtf8(array.sliced(1, array.size() - 2));
}
// These formats have no way to quote their separator.
QString BetweenCommas(const QString& text) { return WithoutControls(text).replace(u',', u'.'); }

// ------------------------------------------------------------------------------------------------------------- KML

QString KmlHeader(const Writing& file) {
    return uR"(<?xml version="1.0" encoding="UTF-8"?>
<kml xmlns="http://www.opengis.net/kml/2.2"
%4xmlns:gx="http://www.google.com/kml/ext/2.2">
  <Document>
    <name>%1</name>
    <Snippet>Created %2</Snippet>
<!-- Normal waypoint style -->
    <Style id="waypoint_n">
      <IconStyle>
        <Icon>
          <href>https://maps.google.com/mapfiles/kml/pal4/icon61.png</href>
        </Icon>
      </IconStyle>
    </Style>
<!-- Highlighted waypoint style -->
    <Style id="waypoint_h">
      <IconStyle>
        <scale>1.2</scale>
        <Icon>
          <href>https://maps.google.com/mapfiles/kml/pal4/icon61.png</href>
        </Icon>
      </IconStyle>
    </Style>
    <StyleMap id="waypoint">
      <Pair>
        <key>normal</key>
        <styleUrl>#waypoint_n</styleUrl>
      </Pair>
      <Pair>
        <key>highlight</key>
        <styleUrl>#waypoint_h</styleUrl>
      </Pair>
    </StyleMap>
    <Folder>
      <name>%3</name>
)"_s.arg(kProgram, QLocale().toString(file.now, QLocale::ShortFormat),
         InXml(misc::GetTranslatedMessage(u"msgPoints"_s, u"Punkty"_s)), u"\t");
}

QString KmlPoint(const TGeoPoint& point, const Writing&) {
    return uR"(        <Placemark>
        <name>%1</name>
        <styleUrl>#waypoint</styleUrl>
        <Point>
          <coordinates>%2,%3</coordinates>
        </Point>
      </Placemark>
)"_s.arg(InXml(point.name), Degrees(point.Y), Degrees(point.X));
}

QString KmlTrailer(const Writing& file) {
    const GeoBounds& b = file.bounds;
    return uR"(    </Folder>
    <LookAt>
      <longitude>%1</longitude>
      <latitude>%2</latitude>
      <range>1300.000000</range>
    </LookAt>
  </Document>
</kml>
)"_s.arg(Degrees((b.MinLon + b.MaxLon) / 2), Degrees((b.MinLat + b.MaxLat) / 2));
}

// ------------------------------------------------------------------------------------------------------------ PCX5

QString PcxHeader(const Writing&) {
    return u"H  SOFTWARE NAME & VERSION\nI  PCX5 2.09\n\n"
           "H  R DATUM                IDX DA            DF            DX            DY            DZ\n"
           "M  G WGS 84               121 +0.000000e+00 +0.000000e+00 +0.000000e+00 +0.000000e+00 +0.000000e+00\n\n"
           "H  COORDINATE SYSTEM\nU  LAT LON DM\n\n"
           "H  IDNT   LATITUDE    LONGITUDE    DATE      TIME     ALT   DESCRIPTION                              "
           "PROXIMITY     SYMBOL ;waypts\n"_s;
}

// "N5230.00000". Rounded as a whole, so that there is no 60th minute.
QString DegreesAndMinutes(double degrees, QStringView hemispheres, int digits) {
    constexpr qint64 kMinute = 100'000, kDegree = 60 * kMinute;
    const qint64 units = std::llround(std::abs(degrees) * kDegree);
    return hemispheres[degrees < 0] + QString::number(units / kDegree).rightJustified(digits, u'0') +
           QString::number(units % kDegree).rightJustified(7, u'0').insert(2, u'.');
}

QString PcxPoint(const TGeoPoint& point, const Writing& file) {
    const QString name = WithoutControls(point.name);
    return u"W  %1 %2 %3 %4 -9999 %5 0.000000e+000  0\n"_s.arg(
        name.leftJustified(6), DegreesAndMinutes(point.X, u"NS", 2), DegreesAndMinutes(point.Y, u"EW", 3),
        QLocale().toString(file.now, u"dd-MMM-yy HH:mm:ss"), name.leftJustified(40));
}

// -------------------------------------------------------------------------------------------- OziExplorer, Fugawi

QString WptHeader(const Writing&) {
    return u"OziExplorer Waypoint File Version 1.1\nWGS 84\nReserved 2\nReserved 3\n"_s;
}

QString WptPoint(const TGeoPoint& point, const Writing& file) {
    return u"%1,%2,%3,%4,,0,1,3,0,65535,%2,0,0,0,-777,6,0,17\n"_s.arg(
        QString::number(file.written + 1), BetweenCommas(point.name), Degrees(point.X), Degrees(point.Y));
}

QString FugawiHeader(const Writing&) {
    return u"# Latitude, Longitude and UTM coordinates are in WGS84 datum\n#\n"
           "# Every set of data contains the following:\n#\n"
           "# Waypoint name\n# Waypoint comment\n# Waypoint description\n"
           "# Latitude in Degree and decimals (soutern hemisphere has neg. degrees)\n"
           "# Longitude in degree and decimals (neg. numbers: west of Greenwich)\n"
           "# Height in meters [optional when importing, always present when exporting: Date (GMT) as ISO YYYYMMDD, "
           "Time of the day relative to the date as HHMMSS\n"_s;
}

QString FugawiPoint(const TGeoPoint& point, const Writing& file) {
    return u"%1,%1,,%2,%3,%4,%5\n"_s.arg(BetweenCommas(point.name), Degrees(point.X), Degrees(point.Y),
                                         point.HasZ() ? misc::FloatToStrRoundedInv(point.H, 2) : u"-99999999.0"_s,
                                         file.now.toUTC().toString(u"yyyyMMdd,HHmmss"));
}

// ------------------------------------------------------------------------------------------------------------- GPX

QString GpxHeader(const Writing& file) {
    const GeoBounds& b = file.bounds;
    return uR"(<?xml version="1.0" encoding="UTF-8"?>
<gpx
  version="1.0"
  creator="%1 - Halvane"
  xmlns:xsi="http://www.w3.org/2001/XMLSchema-instance"
  xmlns="http://www.topografix.com/GPX/1/0"
  xsi:schemaLocation="http://www.topografix.com/GPX/1/0 http://www.topografix.com/GPX/1/0/gpx.xsd">
<time>%2</time>
<bounds minlat="%3" minlon="%4" maxlat="%5" maxlon="%6"/>
)"_s.arg(kProgram, file.now.toUTC().toString(Qt::ISODate), Degrees(b.MinLat), Degrees(b.MinLon), Degrees(b.MaxLat),
         Degrees(b.MaxLon));
}

QString GpxPoint(const TGeoPoint& point, const Writing&) {
    return u"<wpt lat=\"%1\" lon=\"%2\">\n  <name>%3</name>\n  <cmt>%3</cmt>\n  <desc>%3</desc>\n</wpt>\n"_s.arg(
        Degrees(point.X), Degrees(point.Y), InXml(point.name));
}

QString GpxTrailer(const Writing&) { return u"</gpx>\n"_s; }

// --------------------------------------------------------------------------------------------------------- GeoJSON

QString JsonHeader(const Writing&) { return u"{\n\"type\": \"FeatureCollection\",\n \"features\": [\n"_s; }

QString JsonPoint(const TGeoPoint& point, const Writing& file) {
    QString properties = u"    \"name\": "_s + InJson(point.name);
    if (!point.code.isEmpty()) properties += u",\n    \"code\": "_s + InJson(point.code);
    if (point.HasZ()) properties += u",\n    \"elevation\": "_s + misc::FloatToStrRoundedInv(point.H, 2);
    return uR"(%1  {
   "type": "Feature",
   "geometry": {
    "type": "Point",
    "coordinates": [%2, %3]
   },
   "properties": {
%4
   }
  })"_s.arg(file.written ? u",\n"_s : QString(), Degrees(point.Y), Degrees(point.X), properties);
}

QString JsonTrailer(const Writing& file) { return file.written ? u"\n ]\n}\n"_s : u" ]\n}\n"_s; }

QString NoTrailer(const Writing&) { return {}; }

// In the order of TGeoTableGisExportFormat.
const struct Format {
    QString (*header)(const Writing&);
    QString (*point)(const TGeoPoint&, const Writing&);
    QString (*trailer)(const Writing&);
    bool utf8;
} kFormats[] = {
    {KmlHeader, KmlPoint, KmlTrailer, true},       {PcxHeader, PcxPoint, NoTrailer, false},
    {WptHeader, WptPoint, NoTrailer, false},       {GpxHeader, GpxPoint, GpxTrailer, true},
    {FugawiHeader, FugawiPoint, NoTrailer, false}, {JsonHeader, JsonPoint, JsonTrailer, true},
};

}  // namespace

std::expected<void, QString> WriteGisFile(TAbstractGeoTable& table, TGeoTableGisExportFormat format,
                                          const QString& path, const GeoBounds& bounds) {
    const Format& pieces = kFormats[format];
    Writing file{bounds, platform::Clock::The().Now()};
    platform::Progress progress(u"Zapis punktów"_s);
    QString text = pieces.header(file);
    ForEachGeoPoint(table, [&](const TGeoPoint& point) {
        progress.Step();
        if (!point.IsPlaced()) return;
        text += pieces.point(point, file);
        ++file.written;
    });
    text += pieces.trailer(file);
    return pieces.utf8 ? platform::WriteFile(path, text.toUtf8().replace('\n', "\r\n"))
                       : platform::WriteTextFile(path, text);
}

std::expected<void, QString> ExportGisFile(TAbstractGeoTable& table, TGeoTableGisExportFormat format,
                                           const QString& path) {
    const GeoTableStatistics extent = GetGeoTableStatistics(table).value_or(GeoTableStatistics());
    return WriteGisFile(table, format, path, {extent.N.min, extent.E.min, extent.N.max, extent.E.max});
}

}  // namespace gis
