#include "APPS/Morvel/gml/BaseMapProcessor.h"

#include <QRegularExpression>

#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/Identity.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/Entity.h"
#include "COMMON/CAD/objects/LabelTexts.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using misc::GetXDataValue;

namespace morvel {
namespace gml {

constexpr QStringView kReference = u"($geom=(";

std::vector<EntityRef> GeometriesOf(const EntityRef& feature) {
    const qsizetype count = QStringView(feature->Get_XDataString()).count(kReference.mid(1));
    if (count < 2) return std::vector(count, feature);
    std::vector<EntityRef> geometries;
    for (const auto members = As<cad::ICadModelComplexEntity>(feature)->Get_Members();
         const EntityRef& member : *members)
        geometries.push_back(member);
    return geometries;
}

QString WithStoredGeometries(QStringView attributes, const std::vector<EntityRef>& geometries, size_t& next) {
    QString result;
    for (qsizetype pos = 0; (pos = attributes.indexOf(kReference.mid(1))) >= 0;) {
        const qsizetype end = attributes.indexOf(u')', pos) + 1;
        const QStringView gmlClass = ValueOf(Inside(attributes.left(end).mid(pos + 6)), u"class");
        const bool isAlone = attributes.left(pos).endsWith(u'(') && attributes.mid(end).startsWith(u')');
        result += attributes.left(pos - isAlone);
        result += GeometryText({geometries.at(next++), KindOfGmlClass(gmlClass)});
        attributes = attributes.mid(end + isAlone);
    }
    return result += attributes;
}

QString SettingsOf(const Entity& point) {
    const QString attributes = point.Get_XDataString();
    const bool isFeature = attributes.contains(kReference.mid(1));
    const QStringView description = ValueOf(attributes, isFeature ? kDescriptionKey : u"description");
    return description.toString().replace(u':', u'=').replace(u' ', u';');
}

}  // namespace gml

namespace {

using namespace gml;

constexpr int kWidestSingleLine = 750;  // millimetres

// The item whose geometry the entity is to have.
const Item* MainGeometryOf(const std::vector<Item>& items) {
    const Item* main = nullptr;
    for (const Item& item : items) {
        if (!item.Value.startsWith(kReference)) continue;
        if (item.Name() == u"geometria") return &item;
        if (!main && item.Name() != u"poliliniaKierunkowa" && !IsSlopeEndKey(item.Name())) main = &item;
    }
    return main;
}

QString SlopeEnds(QStringView values, bool isNorthFirst) {
    QStringList ends;
    for (const QStringView value : ValuesOf(values)) {
        const auto points = ReadXyzText(value);
        QStringList numbers = value.toString().simplified().split(u' ');
        if (!isNorthFirst && numbers.size() > 1 && !value.contains(u'=')) numbers.swapItemsAt(0, 1);
        ends += points.size() == 1 ? NorthEastText(points[0]) : numbers.join(u' ');
    }
    return ends.join(u'|');
}

// Those that could not be made again from the dotted form stay as they are.
QString DottedMaterialIds(QStringView values) {
    QStringList ids;
    for (const QStringView value : ValuesOf(values)) {
        QStringList parts;
        for (const Item& part : ItemsOf(Inside(ValueOf(Inside(value), u"BT_IdMaterialu"))))
            parts += part.Value.toString();
        ids += parts.join(u'.');
        if (MaterialIdsToGmlStructure(ids.last()) != value) return values.toString();
    }
    return ids.join(u'|');
}

void TakePlaceOfFeature(Entity& shape, const Entity& feature) {
    shape.CopyPropertiesFromEntity(feature);
    shape.Set_LinetypeScale(feature.Get_LinetypeScale());
    shape.Set_Handle(feature.Get_Handle());
}

// A host can't hold a symbol without a name.
void DressPoints(const EntityRef& shape, double symbolScale) {
    for (const EntityRef& part : PartsOf(shape)) {
        const auto symbol = As<cad::ICadModelSymbolEntity>(part);
        if (!symbol) continue;
        symbol->Set_Name(u"DOT"_s);
        symbol->Set_XScale(symbolScale);
        symbol->Set_YScale(symbolScale);
        symbol->Set_ZScale(symbolScale);
    }
}

// 2013 has the rotation of a symbol in the description of its point.
void TurnAsDescribed(Entity& feature) {
    auto* symbol = dynamic_cast<cad::ICadModelSymbolEntity*>(&feature);
    if (const auto degrees = symbol ? misc::FindXDataValue(SettingsOf(feature), u"rot") : std::nullopt)
        symbol->Set_Rotation(cad::NormalizeAngle(-misc::StrToFloatInv(*degrees) * std::numbers::pi / 180));
}

// In 2015 objects name each other without their versions, and so name the current one.
QString HandleIn2015(const QString& gmlId, const QString& attributes, bool isOldFile) {
    const QStringView identifier = ValueOf(attributes, u"identifier");
    const QString own = cad::MakeGmlIdFromAttributes(attributes);
    if (isOldFile) return own.isEmpty() ? gmlId : own;
    if (IsHistory(attributes)) return gmlId;
    if (identifier.startsWith(u"urn:pzgik:id:")) return own.isEmpty() ? cad::GmlIdToPzgikUrn(gmlId) : UrnOf(attributes);
    return identifier.startsWith(u"urn:") ? identifier.toString() : gmlId;
}

// What the export would not make again by itself is kept.
void SettleIdentifiers(Entity& entity, QString& attributes, bool isOldFile) {
    const QString gmlId = entity.Get_Handle();
    if (GmlEdition::The().Year == 2015) entity.Set_Handle(HandleIn2015(gmlId, attributes, isOldFile));
    if (GmlEdition::The().Year < 2021) {
        const QString usual = IdentifierItem(attributes);
        attributes = WithoutItems(attributes, [&](const Item& item) { return item.Text == usual; });
    }
    if (!gmlId.isEmpty() && gmlId != cad::MakeGmlIdFromAttributes(attributes))
        Append(attributes, ItemText(kIdKey, EscapeText(gmlId)));
}

bool SuitsHeightPoint(const QString& attributes, const QString& symbol) {
    const bool is2013 = GmlEdition::The().Year == 2013;
    if (symbol == u"rtpw01" || symbol == u"rtpw02" || symbol.contains(u"wsp") || symbol.contains(u"wsu"))
        return !misc::FindXDataValue(attributes, is2013 ? u"bdz:wysokosc"_s : u"bdz:rzednaDolu"_s);
    return !is2013 || attributes.contains(u"wysokoscGory");
}

}  // namespace

void TMapaZasCadModelProcessor::PreProcess(const QString& ObiektKartoName) {
    kartoEntities.clear();
    if (GmlType == kGmlEastNorth || GmlType == kGmlNorthEast || GmlType == kGmlGeoportal) return;
    std::vector<EntityRef> objects;
    platform::Progress progress(u"Analizuję atrybuty..."_s, fEntities->Count());
    for (const EntityRef& feature : *fEntities) {
        progress.Step();
        const QString attributes = feature->Get_XDataString();
        if (ValueOf(attributes, kClassKey) == ObiektKartoName)
            kartoEntities.push_back(feature);
        else
            objects.push_back(GmlType == kGmlAdv || attributes.isEmpty() ? feature : Prepare(feature));
    }
    fEntities->Clear();
    for (const EntityRef& object : objects)
        if (AllowUnknownEntities || object->Get_EntityType() != cad::kNoGeometry) fEntities->AddObject(object);
    UpdateRelations(*fEntities, GmlType);
}

EntityRef TMapaZasCadModelProcessor::Prepare(const EntityRef& feature) {
    QString read = feature->Get_XDataString();
    if (GmlType == kGmlTurboEwid) read.replace(u"ges2021"_s, u"ges"_s).replace(u"ot2021"_s, u"ot"_s);
    if (GmlEdition::The().Year == 2013) TurnAsDescribed(*feature);
    const std::vector<EntityRef> geometries = GeometriesOf(feature);
    const std::vector<Item> items = ItemsOf(read);
    const Item* main = MainGeometryOf(items);

    EntityRef shape;
    QString attributes, working;
    size_t next = 0;
    for (Item item : items) {
        if (item.Key == kDescriptionKey) continue;
        if (main && item.Text.data() == main->Text.data()) {
            const QStringView first = ValuesOf(item.Value)[0];
            const auto parts = PartsOf(geometries.at(next));
            shape = parts.size() == 1 ? parts[0] : geometries[next];
            next += first.count(kReference.mid(1));
            Append(attributes, kGeometryMark);
            Append(working, ItemText(kKindKey, KindOfGmlClass(FindItemInside(Inside(first), u"class")->Value)));
            if (item.Name() != u"geometria") Append(working, ItemText(kElementKey, item.Name()));
            if (first.size() == item.Value.size()) continue;
            item.Value = item.Value.mid(first.size() + 1);
        }
        QString value = WithStoredGeometries(item.Value, geometries, next);
        if (IsSlopeEndKey(item.Name())) value = SlopeEnds(value, GM_GeoCS);
        if (item.Name() == u"idMaterialu") value = DottedMaterialIds(value);
        Append(attributes, item.With(value));
    }
    Append(attributes, working);
    if (shape) attributes.prepend(u"GPt=1;");
    if (!shape) shape = geometries.empty() ? feature : std::make_shared<cad::CmEntity>();
    if (shape != feature) TakePlaceOfFeature(*shape, *feature);
    DressPoints(shape, DefaultSymbolScale);

    if (!IsSlope(attributes)) Orient(shape);
    SettleIdentifiers(*shape, attributes, IsOldFile);
    if (ValueOf(attributes, kClassKey) == u"EGB_AdresNieruchomosci")
        if (const auto number = FindItem(attributes, u"numerPorzadkowy"))
            EGBAdresList[shape->Get_Handle()] = number->Value.toString();
    attributes.squeeze();
    shape->Set_XDataString(attributes);
    return shape;
}

void TMapaZasCadModelProcessor::UpdateRelations(const Entities& entities, int gmlType) {
    if (gmlType != kGmlTurboEwid || GmlEdition::The().Year != 2021) return;
    static const QRegularExpression urn(uR"(urn:pzgik:id:PL\.PZGiK\.[^:;"|)]*:([^;"|)]*))"_s);
    const cad::EntityIndex index(entities);
    for (const EntityRef& entity : entities) {
        const QString before = entity->Get_XDataString();
        QString after;
        qsizetype done = 0;
        for (const QRegularExpressionMatch& match : urn.globalMatch(before)) {
            const EntityRef target = index.FindEntityByHandlePart(u'_' + match.captured(1) + u'_');
            if (!target || target == entity || target->Get_EntityType() == cad::kNoGeometry) continue;
            after += before.mid(done, match.capturedStart() - done) + target->Get_Handle();
            done = match.capturedEnd();
        }
        if (done > 0) entity->Set_XDataString(after + before.mid(done));
    }
}

bool TMapaZasCadModelProcessor::GM_ExamineSpecialAttr(Entity& entity, const misc::TGM_rule& rule,
                                                      const GmlRuleList& rules) {
    const QString attributes = entity.Get_XDataString();
    if (rule.XML_ElementName == u"bdz:BDZ_PunktOOkreslonejWysokosci")
        return SuitsHeightPoint(attributes, GetXDataValue(rule.EntityProps, u"SN"));
    const bool namesItsNetwork = GmlEdition::The().Year == 2013 && rule.XML_ChildElements.contains(u"rodzajSieci");
    if (rule.XML_ElementName == misc::SharedAttributeSettings().GesutHeightClass && !namesItsNetwork) {
        GiveRuleOfNetwork(entity, rules);
        return false;
    }
    static const QStringList doubleLines = {u"SUP"_s, u"SUPP"_s, u"#1SUP"_s, u"#1SUPP"_s};
    return !doubleLines.contains(GetXDataValue(rule.EntityProps, u"LS")) ||
           ValueOf(attributes, u"srednica").toInt() > kWidestSingleLine ||
           ValueOf(attributes, u"wymiarPoziomy").toInt() > kWidestSingleLine;
}

void TMapaZasCadModelProcessor::GiveRuleOfNetwork(Entity& heightPoint, const GmlRuleList& rules) {
    if (!fRelations) fRelations.emplace(*fEntities);
    const EntityRef owner = fRelations->FindOwnerEntity(heightPoint);
    QString letter =
        owner ? cad::GetUtilityNetworkLetter(owner->Get_XDataString(), {}, owner->Get_LayerName()) : QString();
    if (letter.isEmpty()) letter = misc::SharedAttributeSettings().GesutUnknownKindLetter;
    if (!fHeightRules.contains(letter)) fHeightRules[letter] = FindHeightPointRuleForNetwork(rules, letter, false);
    if (const int index = fHeightRules[letter]; index >= 0)
        TCadModelRulesProcessor::ApplyRuleDataAndPropsToEntity(rules[index], index, heightPoint);
}

QString TMapaZasCadModelProcessor::ObiektKartoNameFromGmlType(int gmlType) {
    return gmlType == kGmlAdv ? u"AP_PTO"_s : GmlEdition::The().Presentation.toString();
}

bool TMapaZasCadModelProcessor::TryCheckCSfromGmlType(int gmlType, bool& isNorthFirst) {
    if (gmlType != kGmlAdv && gmlType != kGmlEastNorth && gmlType != kGmlNorthEast) return false;
    isNorthFirst = gmlType == kGmlNorthEast;
    return true;
}

void TMapaZasCadModelProcessor::UpdateAngles() {
    txtAngleBase = GmlType == kGmlGeoInfo ? 90 : RotationAngleBase;
    smbAngleBase = GmlType == kGmlGeoInfo ? 0 : RotationAngleBase;
}

}  // namespace morvel
