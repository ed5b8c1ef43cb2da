#include "COMMON/GisCommons/services/GeoportalUtils.h"

#include <QDir>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QUrl>
#include <QXmlStreamReader>

#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/Xml.h"

using namespace Qt::StringLiterals;
using platform::XmlNode;

namespace gis {
namespace {

const QString kCrs = u"urn:ogc:def:crs:EPSG::2180"_s;
const QString kBase = u"Bazowa_pozioma"_s, kFundamental = u"Fundamentalna_pozioma"_s;  // the layers of control points

QString Centimetres(double coordinate) { return misc::FloatToStrFixedInv(coordinate, 2); }

QString Listed(QString (*format)(double), std::initializer_list<double> numbers) {
    QStringList texts;
    for (const double number : numbers) texts << format(number);
    return texts.join(u',');
}

QString FeatureQuery(const QString& scheme, const QString& request, const QString& box) {
    return EndpointAddress(Endpoint::Geoportal, scheme) + request + u"&BBOX="_s + box + u',' + kCrs;
}

QString PointsQuery(const QString& service, const QString& layer, const QString& box) {
    return FeatureQuery(u"https"_s,
                        u"/wss/service/PZGIK/%1?SERVICE=WFS&REQUEST=GetFeature&VERSION=2.0.0&TYPENAMES=ms:%2"
                        "&TYPENAME=ms:%2&SRSNAME=%3"_s.arg(service, layer, kCrs),
                        box);
}

QString PhotoPointsQuery(const QString& box) { return PointsQuery(u"ZDJ/WFS/Fotopunkty"_s, u"Fotopunkty"_s, box); }

QString ControlPointsQuery(const QString& layer, const QString& box) {
    return PointsQuery(u"PodstawowaOsnowaGeodezyjnaPozioma/WFS"_s, layer, box);
}

// Some counties put line breaks of HTML into their values.
std::optional<XmlNode> ParseRepairing(const QByteArray& reply) {
    if (auto root = platform::ParseXml(reply)) return std::move(*root);
    QStringDecoder decoder(QStringConverter::encodingForData(reply).value_or(QStringConverter::Utf8));
    QString text = decoder(reply);
    text.replace(u"<BR>"_s, u" "_s, Qt::CaseInsensitive).remove(QRegularExpression(uR"(^\s*<\?xml[^>]*>)"_s));
    if (auto root = platform::ParseXml(text.toUtf8())) return std::move(*root);
    return std::nullopt;
}

QString WholeText(const XmlNode& node) {
    QString text = node.text;
    for (const XmlNode& child : node.children) text += WholeText(child);
    return text.trimmed();
}

ParcelDescription DescriptionOf(const QHash<QString, QString>& fields) {
    ParcelDescription parcel{
        .Id = fields[u"Identyfikator działki"_s],
        .Voivodeship = fields[u"Województwo"_s],
        .County = fields[u"Powiat"_s],
        .Commune = fields.value(u"Nazwa gminy"_s, fields[u"Gmina"_s]),
        .Precinct = fields.value(u"Nazwa obrębu"_s, fields[u"Obręb"_s]),
        .Number = fields[u"Numer działki"_s],
        .LandRegister = fields[u"KW"_s],
        .Hectares = fields[u"Pole pow. w ewidencji gruntów (ha)"_s],
    };
    if (parcel.LandRegister == u"brak informacji") parcel.LandRegister.clear();
    const auto tell = [&](const QString& name, const QString& end) {
        if (!fields[name].isEmpty()) parcel.Information += name + u": "_s + fields[name] + end;
    };
    tell(u"Grupa rejestrowa"_s, u"\r\n"_s);
    tell(u"Data publikacji danych"_s, u"\r\n"_s);
    tell(u"Informacje dodatkowe o działce"_s, {});
    return parcel;
}

// The text of the first element of that name, also in a reply that is damaged further on.
QString FirstText(const QByteArray& reply, QStringView element) {
    QXmlStreamReader xml(reply.trimmed());
    xml.setNamespaceProcessing(false);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.qualifiedName() != element) continue;
        const QString text = xml.readElementText().trimmed();
        return xml.hasError() ? QString() : text;
    }
    return {};
}

// Empty unless the link names a document or a picture.
QString DocumentName(const QString& link) {
    static const QRegularExpression harmless(uR"(^[^.].*\.(pdf|txt|jpe?g|png|gif|bmp|tiff?)$)"_s,
                                             QRegularExpression::CaseInsensitiveOption);
    const QString name = link.section(u'/', -1).replace(QRegularExpression(u"[^A-Za-z0-9._-]"_s), u"_"_s).right(100);
    return harmless.match(name).hasMatch() ? name : QString();
}

}  // namespace

QString WholeMetres(double coordinate) { return platform::FixedNumber(std::nearbyint(coordinate), 0); }

int TGeoportalUtils::PobierzDzialkaInfo(double x, double y, ParcelDescription& parcel, const GoOnWaiting& goOn) {
    parcel = {};
    const QString layers = u"powiaty,powiaty_obreby,ekw,zsin,obreby,dzialki,geoportal,numery_dzialek,budynki"_s;
    const ServiceReply reply = AskService(
        EndpointAddress(Endpoint::ParcelRegister, u"http"_s) +
            u"/cgi-bin/KrajowaIntegracjaEwidencjiGruntow?service=WMS&request=GetFeatureInfo&version=1.1.1"
            "&SRS=EPSG:2180&layers=%1=&bbox=%2&width=1&height=1&query_layers=%1&INFO_FORMAT=text/xml&x=0&y=0"_s.arg(
                layers, Listed(Centimetres, {y - 0.01, x, y, x + 0.01})),
        goOn);
    if (reply.Code != kServiceOk) return 0;
    const auto root = ParseRepairing(reply.Body);
    if (!root || root->children.empty() || root->children.front().children.empty()) return -1;
    QHash<QString, QString> fields;
    for (const XmlNode& field : root->children.front().children.front().children)
        if (const QString name = field.Attribute(u"Name"); !name.isEmpty()) fields[name] = WholeText(field);
    if (fields.isEmpty()) return -1;  // an error page may be well-formed too
    parcel = DescriptionOf(fields);
    return 1;
}

double TGeoportalUtils::PobierzRzednaNMT(double n92, double e92, const GoOnWaiting& goOn) {
    const QString request = u"/nmt/?request=GetHbyXY&x=%1&y=%2"_s.arg(Centimetres(n92), Centimetres(e92));
    const ServiceReply reply = AskService(EndpointAddress(Endpoint::TerrainHeight, u"http"_s) + request, goOn);
    return platform::ReadNumber(QString::fromUtf8(reply.Body).trimmed(), platform::DecimalMark::Either)
        .value_or(kNoHeight);
}

QString TGeoportalUtils::PobierzOpisTopograficznyPunktuOsnowy(double x92, double y92, const GoOnWaiting& goOn) {
    const QString box = Listed(Centimetres, {x92 - 0.5, y92 - 0.5, x92 + 0.5, y92 + 0.5});
    const std::pair<QString, QStringView> sources[] = {
        {ControlPointsQuery(kBase, box), u"ms:opis_topograficzny"},
        {ControlPointsQuery(kFundamental, box), u"ms:opis_topograficzny"},
        {PhotoPointsQuery(box), u"ms:Link_do_pobrania"},
    };
    for (const auto& [query, element] : sources) {
        const ServiceReply reply = AskService(query, goOn);
        if (reply.Code == kServiceCancelled) break;
        const QString link = FirstText(reply.Body, element), name = DocumentName(link);
        const QString path = QDir(platform::TemporaryFolder()).filePath(name);
        if (!name.isEmpty() && DownloadFromService(link, path, goOn)) return path;
    }
    return {};
}

QString TGeoportalUtils::GetGeoportalWfsGetFeatureQuery(double Nmin92, double Emin92, double Nmax92, double Emax92,
                                                        TGeoportalWfsType type) {
    static const QStringList boundaries = {u"A06_Granice_obrebow_ewidencyjnych"_s,
                                           u"A05_Granice_jednostek_ewidencyjnych"_s,
                                           u"A04_Granice_miast"_s,
                                           u"A03_Granice_gmin"_s,
                                           u"A02_Granice_powiatow"_s,
                                           u"A01_Granice_wojewodztw"_s};
    const QString box = Listed(WholeMetres, {Nmin92, Emin92, Nmax92, Emax92});
    switch (type) {
        case gwtOsnowaFotogrametryczna:
            return PhotoPointsQuery(box);
        case gwtOsnowaPodstawowa:
            return ControlPointsQuery(kBase, box);
        case gwtOsnowaFundamentalna:
            return ControlPointsQuery(kFundamental, box);
        case gwtNazwyGeograficzne:
            return FeatureQuery(u"https"_s,
                                u"/wss/service/PZGiK/PRNG/WFS/GeographicalNames?service=WFS&request=GetFeature"
                                "&version=2.0.0&srsName=%1&typeName=ms:M1_UrzedoweNazwyMiejscowosci"_s.arg(kCrs),
                                box);
        default:
            return FeatureQuery(u"https"_s,
                                u"/wss/service/PZGIK/PRG/WFS/AdministrativeBoundaries?SERVICE=WFS&REQUEST=GetFeature"
                                "&VERSION=2.0.0&TYPENAMES=%1&TYPENAME=%1&STARTINDEX=0&COUNT=1000&SRSNAME=%2"_s.arg(
                                    boundaries.at(type), kCrs),
                                box);
    }
}

bool TGeoportalUtils::PobierzWFS(const QString& file, double Nmin92, double Emin92, double Nmax92, double Emax92,
                                 TGeoportalWfsType type, const GoOnWaiting& goOn) {
    return DownloadFromService(GetGeoportalWfsGetFeatureQuery(Nmin92, Emin92, Nmax92, Emax92, type), file, goOn);
}

QString ServiceExceptionOf(const QByteArray& reply) {
    QXmlStreamReader xml(reply.trimmed());
    xml.setNamespaceProcessing(false);
    if (!xml.readNextStartElement() || !xml.qualifiedName().endsWith(u"ExceptionReport")) return {};
    const QString words = xml.readNextStartElement()
                              ? xml.readElementText(QXmlStreamReader::IncludeChildElements).simplified()
                              : QString();
    QString wordless;
    TGeoportalCommon::StrValueOfError(kServiceRefused, wordless);
    return words.isEmpty() ? wordless : words;
}

}  // namespace gis
