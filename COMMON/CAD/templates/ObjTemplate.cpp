#include "COMMON/CAD/templates/ObjTemplate.h"

#include "COMMON/CAD/codes/TextAlignment.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

namespace cad {
namespace {

// Calls `take` with the value of the key, if there is one.
template <class Take>
bool Read(const QString& attributes, const QString& key, Take&& take) {
    const QString value = misc::UnescapeXDataValue(misc::GetXDataValue(attributes, key));
    if (!value.isEmpty()) take(value);
    return !value.isEmpty();
}

}  // namespace

TCadProperties InitCadProperties() {
    return {.Color = -1, .IsSelfColor = true, .IsSelfLinetype = true, .Lineweight = -4, .IsSelfLineweight = true};
}

QString TTextProperties::TextHeightToText() const { return misc::FloatToStrFixedInv(Height, 2); }
QString TTextProperties::TextScaleToText() const { return misc::FloatToStrFixedInv(ScaleFactor, 2); }
QString TTextProperties::TextAlignmentToCode() const { return AlignmentToCode(Alignment); }

QString TTextProperties::TextDefaultValueOrEmpty() const {
    const bool isComputed = DefaultValue.contains(u"$?") || DefaultValue.contains(u';') || DefaultValue.contains(u'(');
    return isComputed ? QString() : DefaultValue;
}

QString CadPropertiesToString(const TCadProperties& properties, const QString& suffix, const CadParts& parts) {
    QString s;
    if (parts.Layer) misc::AppendXDataValue(s, u"LA"_qs + suffix, properties.Layer);
    if (parts.Color) misc::AppendXDataValue(s, u"CO"_qs + suffix, properties.CadColorToText());
    if (parts.Linetype) misc::AppendXDataValue(s, u"LS"_qs + suffix, properties.Linetype);
    if (parts.Lineweight) misc::AppendXDataValue(s, u"LW"_qs + suffix, properties.CadLineweightToText());
    return s;
}

bool CadPropertiesFromString(TCadProperties& properties, const QString& attributes, const QString& suffix) {
    bool isAny = Read(attributes, u"LA"_qs + suffix, [&](const QString& value) { properties.Layer = value; });
    isAny |= Read(attributes, u"CO"_qs + suffix, [&](const QString& value) { properties.Color = value.toShort(); });
    isAny |= Read(attributes, u"LS"_qs + suffix, [&](const QString& value) { properties.Linetype = value; });
    isAny |= Read(attributes, u"LW"_qs + suffix, [&](const QString& value) { properties.Lineweight = value.toInt(); });
    return isAny;
}

QString TextPropertiesToString(const TTextProperties& properties, const QString& suffix, bool filterDefault) {
    QString s;
    misc::AppendXDataValue(s, u"TH"_qs + suffix, properties.TextHeightToText());
    misc::AppendXDataValue(s, u"TS"_qs + suffix, properties.TextScaleToText());
    misc::AppendXDataValue(s, u"TA"_qs + suffix, properties.TextAlignmentToCode());
    if (properties.Mask) misc::AppendXDataValue(s, u"TM"_qs + suffix, u"1"_qs);
    const QString text = filterDefault ? properties.TextDefaultValueOrEmpty() : properties.DefaultValue;
    if (!text.isEmpty()) misc::AppendXDataValue(s, u"DT"_qs + suffix, text);
    return s;
}

bool TextPropertiesFromString(TTextProperties& properties, const QString& attributes, const QString& suffix) {
    const auto number = [](double& to) { return [&to](const QString& value) { to = misc::StrToFloatInv(value); }; };
    bool isAny = Read(attributes, u"TH"_qs + suffix, number(properties.Height));
    isAny |= Read(attributes, u"TS"_qs + suffix, number(properties.ScaleFactor));
    isAny |= Read(attributes, u"TA"_qs + suffix,
                  [&](const QString& value) { properties.Alignment = AlignmentFromText(value); });
    isAny |= Read(attributes, u"TM"_qs + suffix, [&](const QString& value) { properties.Mask = value.toInt() == 1; });
    const auto text = misc::FindXDataValue(attributes, u"DT"_qs + suffix);
    if (text) properties.DefaultValue = misc::UnescapeXDataValue(*text);
    return isAny || text;
}

bool IsTemplateAssigned(const TCadObjTemplate& t) { return !t.Code.isEmpty() || !t.Description.isEmpty(); }
bool IsLinearTemplate(const TCadObjTemplate& t) { return t.GeometryType != u"Text" && t.GeometryType != u"Symbol"; }
bool HasTemplateTextHeight(const TCadObjTemplate& t) { return t.TextProperties.Height != 0; }
void ClearTemplateTextHeight(TCadObjTemplate& t) { t = {}; }
int GetTemplateLastEit(const TCadObjTemplate& t) { return t.eit.empty() ? 0 : t.eit.back(); }

bool SameCadProperties(const TCadObjTemplate& a, const TCadObjTemplate& b) {
    return a.GeometryType == b.GeometryType && a.CadProperties == b.CadProperties &&
           a.TextCadProperties == b.TextCadProperties && a.SymbolName == b.SymbolName;
}

bool SameTemplateDefinition(const TCadObjTemplate& a, const TCadObjTemplate& b) {
    return a.Code == b.Code && a.Description == b.Description && a.Category == b.Category &&
           a.Subcategory == b.Subcategory && a.EpochCount == b.EpochCount && a.TextProperties == b.TextProperties &&
           SameCadProperties(a, b);
}

}  // namespace cad
