#include "APPS/Fieldor/exchange/points/BoundaryGml.h"

#include <QCryptographicHash>
#include <QSet>

#include "APPS/Fieldor/core/points/Points.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/Format.h"

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;
using platform::XmlNode;

struct Schema {
    const char *prefix, *name, *file = nullptr;
};
constexpr Schema kSchemas[] = {
    {"bt", "urn:gugik:specyfikacje:gmlas:modelPodstawowy:1.0", "BT_ModelPodstawowy.xsd"},
    {"bdz", "urn:gugik:specyfikacje:gmlas:bazaDanychObiektowTopograficznych500:1.0", "BDOT500.xsd"},
    {"ges", "urn:gugik:specyfikacje:gmlas:geodezyjnaEwidencjaSieciUzbrojeniaTerenu:1.0", "GESUT.xsd"},
    {"egb", "urn:gugik:specyfikacje:gmlas:ewidencjaGruntowBudynkow:1.0", "EGB_OgolnyObiekt.xsd"},
    {"rcw", "urn:gugik:specyfikacje:gmlas:rejestrCenIWartosciNieruchomosci:1.0", "RCW_RCiWN.xsd"},
    {"os", "urn:gugik:specyfikacje:gmlas:osnowaGeodezyjna:1.0", "OS_Osnowa.xsd"},
    {"mua", "urn:gugik:specyfikacje:gmlas:ewidencjaMiejscowosciUlicAdresow:1.0", "AD_EMUiA.xsd"},
    {"sw", "urn:gugik:specyfikacje:gmlas:geodezyjnePomiarySytuacyjnoWysokosciowe:1.0", "SW_SYTWYS.xsd"},
    {"gml", "http://www.opengis.net/gml/3.2", "http://schemas.opengis.net/gml/3.2.1/gml.xsd"},
    {"gmd", "http://www.isotc211.org/2005/gmd"},
    {"gco", "http://www.isotc211.org/2005/gco"},
    {"xlink", "http://www.w3.org/1999/xlink"},
    {"xsi", "http://www.w3.org/2001/XMLSchema-instance"},
};

constexpr std::pair<const char*, QStringView> kAttributes[] = {{"egb:zrodloDanychZRD", u"ZRD"},
                                                               {"egb:bladPolozeniaWzgledemOsnowy", u"BPP"},
                                                               {"egb:kodStabilizacji", u"STB"},
                                                               {"egb:kodRzeduGranicy", u"RZG"}};

XmlNode CreateGmlFeatureCollection() {
    XmlNode root{.name = u"gml:FeatureCollection"_s};
    root.SetAttribute(u"gml:id"_s, u"FeatureCollection"_s);
    QStringList locations;
    for (const Schema& schema : kSchemas) {
        root.SetAttribute(u"xmlns:"_s + QLatin1String(schema.prefix), QLatin1String(schema.name));
        if (schema.file) locations << QLatin1String(schema.name) << QLatin1String(schema.file);
    }
    root.SetAttribute(u"xsi:schemaLocation"_s, locations.join(u' '));
    return root;
}

// Its last group must have twelve letters or digits, whatever the number is made of.
QString LocalId(const QString& nr) {
    const QByteArray digest = QCryptographicHash::hash(nr.toUtf8(), QCryptographicHash::Sha1);
    return u"BE6FBA31-AD4D-46BC-A90D-"_s + QString::fromLatin1(digest.toHex().left(12).toUpper());
}

void AddGmlNilElement(XmlNode& to, const QString& name) {
    to.Append(name).SetAttribute(u"xsi:nil"_s, u"true"_s).SetAttribute(u"nilReason"_s, u"template"_s);
}

void AddGeometry(XmlNode& feature, const Punkt& point, int system) {
    feature.TakeOrAppend(u"egb:geometria/gml:Point"_s)
        .SetAttribute(u"gml:id"_s, u"GP"_s + feature.Attribute(u"gml:id"))
        .SetAttribute(u"srsName"_s,
                      u"urn:ogc:def:crs:EPSG::"_s + QString::number(EpsgCode(system, point.Y).value_or(kUsualEpsgCode)))
        .Append(u"gml:pos"_s, platform::Format(u"%0.4f %0.4f", {point.X, point.Y}))
        .SetAttribute(u"srsDimension"_s, u"2"_s);
}

void AddGmlBoundaryPoint(XmlNode& root, Points& job, const Punkt& point, int system, const QString& time) {
    const QString space = u"PL.PZGiK.0.EGiB"_s, id = LocalId(point.Nr);
    XmlNode& feature = root.Append(u"gml:featureMember"_s).Append(u"egb:EGB_PunktGraniczny"_s);
    feature.SetAttribute(u"gml:id"_s, space + u'_' + id + u'_' + QString(time).replace(u':', u'-'));
    XmlNode& identifier = feature.TakeOrAppend(u"egb:idIIP/bt:BT_Identyfikator"_s);
    identifier.Append(u"bt:lokalnyId"_s, id);
    identifier.Append(u"bt:przestrzenNazw"_s, space);
    feature.Append(u"egb:startObiekt"_s, time);
    feature.Append(u"egb:startWersjaObiekt"_s, time);
    feature.Append(u"egb:podstawaPrawnaUtworzeniaWersjiObiektu"_s).SetAttribute(u"nilReason"_s, u"template"_s);
    AddGeometry(feature, point, system);
    feature.Append(u"egb:idPunktu"_s, point.Nr);
    feature.Append(u"egb:oznWMaterialeZrodlowym"_s, point.Nr);
    for (const auto& [element, column] : kAttributes) {
        const QString value = job.GetPktField(point.Nr, column);
        if (value.toInt() == 0)
            AddGmlNilElement(feature, QLatin1String(element));
        else
            feature.Append(QLatin1String(element), value);
    }
    AddGmlNilElement(feature, u"egb:czyPunktNalezyDoSpornejGranicy"_s);
}

}  // namespace

std::optional<int> EpsgCode(int system, double Y) {
    constexpr int kOf1965[] = {3120, 2172, 2173, 2174, 2175}, kUnknown = 0, k1992 = 6, k2000 = 7;
    if (system >= 1 && system <= 5) return kOf1965[system - 1];
    if (system == k1992) return 2180;
    const bool namesZone = (system == k2000 || system == kUnknown) && Y >= 5e6 && Y < 9e6;
    return namesZone ? std::optional(2171 + int(Y / 1e6)) : std::nullopt;
}

XmlNode BoundaryPointsGml(Points& job, const std::vector<Punkt>& points, int system, const QDateTime& now) {
    const QString time = now.toString(u"yyyy-MM-dd'T'HH:mm:ss");
    XmlNode root = CreateGmlFeatureCollection();
    QSet<QString> written;  // an identifier may stand only once
    for (const Punkt& point : platform::Stepping(QStringLiteral("Eksport punktów"), points)) {
        if (!written.contains(point.Nr)) AddGmlBoundaryPoint(root, job, point, system, time);
        written << point.Nr;
    }
    return root;
}

}  // namespace fieldor
