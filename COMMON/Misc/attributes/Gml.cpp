#include "COMMON/Misc/attributes/Gml.h"

#include <QRegularExpression>

#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Strings.h"

namespace misc {
namespace {

std::optional<QString> XmlAttribute(const QString& qualifier, const QString& name) {
    auto attribute = ParseXDataValue(qualifier, name, u' ');
    if (!attribute) return std::nullopt;
    StripEnclosingQuotes(attribute->Value);
    return attribute->Value;
}

QString ValueOfQualifier(const QString& qualifier) {
    if (const auto reason = XmlAttribute(qualifier, u"nilReason"_qs)) return *reason;
    QString link = XmlAttribute(qualifier, u"xlink:href"_qs).value_or(QString());
    if (const qsizetype id = link.indexOf(u"#ID-H"_qs); id >= 0) link.remove(id + 1, 4);
    return link;
}

}  // namespace

AttributeSettings& SharedAttributeSettings() {
    static AttributeSettings settings;
    return settings;
}

void SetGesutSchemaVersion(int version) {
    AttributeSettings& settings = SharedAttributeSettings();
    const AttributeSettings before3;
    const bool is3 = version == 3;
    settings.GesutSchemaVersion = version;
    settings.GesutHeightAttribute = is3 ? u"rzednaObiektu"_qs : before3.GesutHeightAttribute;
    settings.GesutHeightClass = is3 ? u"ges:GES_Rzedna"_qs : before3.GesutHeightClass;
    settings.GesutUnknownKindLetter = is3 ? u'X' : before3.GesutUnknownKindLetter;
}

std::optional<QString> GetGmlAttributeValueEx(const QString& s, const QString& key, bool anyDepth) {
    auto item = ParseXDataValue(s, key, u';', anyDepth);
    if (!item) {
        item = ParseXDataValue(s, DictionaryShortValue(u"MAIN"_qs, key), u';', false);
        if (!item) return std::nullopt;
        item->Value = DictionaryFullValue(key, item->Value);
    }
    return item->Value.isEmpty() ? ValueOfQualifier(item->Qualifier) : item->Value;
}

QString GetGmlAttributeValue(const QString& s, const QString& key) {
    return GetGmlAttributeValueEx(s, key).value_or(QString());
}

void SetGmlAttributeValueEx(QString& s, const QString& key, QString qualifier, QString value,
                            const QString& orderTemplate) {
    if (IsGmlNilReason(value) && SharedAttributeSettings().GesutSchemaVersion < 3)
        qualifier = u"xsi:nil=\"true\" nilReason=\""_qs + std::exchange(value, {}) + u'"';
    SetXDataValueOrdered(s, key, qualifier, value, u';', orderTemplate);
}

void SetGmlAttributeValue(QString& s, const QString& key, const QString& value, const QString& orderTemplate) {
    SetGmlAttributeValueEx(s, key, {}, value, orderTemplate);
}

bool HasGeomReference(const QString& s) { return s.contains(u"$geom"_qs); }

bool HasParcelIdKey(const QString& s) { return s.contains(u"idDzialki="_qs); }

QString LastDottedSegment(const QString& text) {
    const QStringList parts = SplitToStringList(text, u"."_qs);
    return parts.isEmpty() ? QString() : parts.last();
}

void NormalizeBdzSourceKey(QString& s) {
    if (SharedAttributeSettings().GesutSchemaVersion >= 3) return;
    static const QRegularExpression key(u"(?:^|(?<=[;(]))bdz:(?=zrodlo(?:[=(;]|$))"_qs);
    if (const auto match = key.match(s); match.hasMatch()) s.remove(match.capturedStart(), match.capturedLength());
}

GesutLinearClass CheckGesutLinearClass(const QString& className) {
    if (className.contains(u"GES_Przewod"_qs)) return GesutLinearClass::Cable;
    const bool other =
        className.contains(u"GES_Obudowa"_qs) || className.contains(u"GES_UrzadzeniaTowarzyszczaceLiniowe"_qs);
    return other ? GesutLinearClass::HousingOrAccessory : GesutLinearClass::None;
}

std::optional<XYZ> ParseCoordinateText(const QString& text) {
    const QStringList parts = text.split(u' ', Qt::SkipEmptyParts);
    if (parts.size() < 2 || parts.size() > 3 || !std::ranges::all_of(parts, IsFloatText)) return std::nullopt;
    XYZ point{StrToFloatInv(parts[0]), StrToFloatInv(parts[1]), StrToFloatInv(parts.value(2))};
    if (SharedAttributeSettings().GeodeticAxisOrder) std::swap(point.X, point.Y);
    return point;
}

void RemoveTemporaryXDataKeys(QString& s) {
    for (const QString& key : {u"GPt"_qs, u"GNt"_qs, u"GOn"_qs}) DeleteXDataValue(s, key);
}

}  // namespace misc
