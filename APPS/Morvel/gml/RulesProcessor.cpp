#include "APPS/Morvel/gml/RulesProcessor.h"

#include <QHash>

#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/Identity.h"
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Shapes.h"
#include "COMMON/CAD/objects/LabelTexts.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using misc::GetXDataValue;
using misc::TGM_rule;

namespace morvel {
namespace {

using namespace gml;

bool Agree(const QString& wanted, const QString& found) {
    if (wanted == found || (wanted == u"false" && found == u"0") || (wanted == u"true" && found == u"1")) return true;
    if (!wanted.contains(u'|') && !found.contains(u'|')) return false;
    return std::ranges::any_of(wanted.split(u'|'), [&](const QString& one) { return misc::IsInPipeList(one, found); });
}

bool ShapeSuits(const EntityRef& entity, const QString& destType, int gmlType) {
    const int type = entity->Get_EntityType();
    if (destType == u"GM_Point") return type == cad::kSymbol;
    if (destType == u"GM_Curve") return type == cad::kArc || cad::IsPolylineEntity(*entity);
    if (destType == u"GM_Surface")
        return cad::IsClosedShapeEx(*entity, false) ||
               (gmlType == kGmlGeoInfo && cad::IsComplexOfClosedShapes(*entity, false));
    if (destType == u"GM_MultiSurface")
        return cad::IsClosedShape(*entity) || cad::IsComplexOfClosedShapes(*entity, true);
    if (destType == u"GM_MultiCurve")
        return std::ranges::all_of(PartsOf(entity), [](const EntityRef& part) { return cad::IsLinearEntity(*part); });
    return destType == u"GM_MultiPoint" && cad::IsStraightPolyline(*entity);
}

// Where it is known what the file had, a surface or a set of points is not taken for a curve, nor the other way round.
bool Suits(const EntityRef& entity, const QString& destType, int gmlType) {
    const QString kind = GetXDataValue(entity->Get_XDataString(), kKindKey);
    if (!kind.isEmpty() && DimensionOfKind(kind) != DimensionOfKind(destType)) return false;
    const bool isRoundCurve = !kind.isEmpty() && destType == u"GM_Curve" && entity->Get_EntityType() == cad::kCircle;
    return isRoundCurve || ShapeSuits(entity, destType, gmlType);
}

QString ClassOf(const TGM_rule& rule) { return rule.XML_ElementName.section(u':', 1); }

struct Look {
    QString Layer, Style, Symbol;
    int Color, Weight;

    void ApplyTo(Entity& entity) const {
        entity.Set_LayerName(Layer);
        entity.Set_Color(Color);
        entity.Set_Linetype(Style);
        entity.Set_Lineweight(Weight);
        if (entity.Get_EntityType() == cad::kSymbol) dynamic_cast<cad::ICadModelSymbolEntity&>(entity).Set_Name(Symbol);
        if (entity.Get_EntityType() != cad::kComplex) return;
        for (const auto members = dynamic_cast<cad::ICadModelComplexEntity&>(entity).Get_Members();
             const EntityRef& member : *members)
            ApplyTo(*member);
    }
};

QString LayerPrefixOfState(const QString& attributes) {
    if (!IsHistory(attributes)) return {};
    return ValueOf(attributes, u"koniecObiekt").isEmpty() ? u"_nieaktualne_"_s : u"_usuniete_"_s;
}

}  // namespace

bool AreOfOtherEdition(const GmlRuleList& rules) {
    // The prefix of topographic objects tells. A catalogue may serve both editions.
    const auto hasTopography = [&](bool ofThisEdition) {
        return std::ranges::any_of(rules, [&](const TGM_rule& rule) {
            const bool tells = rule.XML_NsId == u"ot" || rule.XML_NsId == u"bdz";
            return tells && (FindGmlFamily(rule.XML_NsId) != nullptr) == ofThisEdition;
        });
    };
    return hasTopography(false) && !hasTopography(true);
}

std::vector<TCadModelRulesProcessor::Condition> TCadModelRulesProcessor::SplitRuleXmlElementsToArrays(
    const QString& childElements) {
    std::vector<Condition> conditions;
    for (const QString& item : childElements.split(u';', Qt::SkipEmptyParts))
        conditions.push_back({item.section(u'=', 0, 0), item.section(u'=', 1)});
    return conditions;
}

bool TCadModelRulesProcessor::GM_ExamineAttr(const QString& attributes, const TGM_rule& rule) {
    return GM_ExamineAttr(attributes, rule.XML_NsId, SplitRuleXmlElementsToArrays(rule.XML_ChildElements));
}

bool TCadModelRulesProcessor::GM_ExamineAttr(const QString& attributes, const QString& prefix,
                                             const std::vector<Condition>& all) {
    return std::ranges::all_of(all, [&](const Condition& condition) {
        auto found = misc::FindXDataValue(attributes, condition.Name);
        if (!found) found = misc::FindXDataValue(attributes, QString(prefix + u':' + condition.Name));
        return found && Agree(condition.Value, *found);
    });
}

void TCadModelRulesProcessor::ApplyPropsToEntity(const QString& props, Entity& entity) {
    const auto layer = misc::FindXDataValue(props, u"LA");
    Look{.Layer = layer ? LayerPrefixOfState(entity.Get_XDataString()) + *layer : QString(),
         .Style = misc::FindXDataValue(props, u"LS").value_or(u"0"_s),
         .Symbol = GetXDataValue(props, u"SN"),
         .Color = GetXDataValue(props, u"CO").toInt(),
         .Weight = cad::UstnWeightToLineweight(GetXDataValue(props, u"LW").toInt())}
        .ApplyTo(entity);
}

void TCadModelRulesProcessor::ApplyRuleDataAndPropsToEntity(const TGM_rule& rule, int ruleIndex, Entity& entity) {
    entity.Set_XDataString(
        u"RULE=%1;KOD=%2;"_s.arg(QString::number(ruleIndex), GetXDataValue(rule.EntityProps, u"KOD")) +
        WithoutPrefix(entity.Get_XDataString(), rule.XML_NsId));
    ApplyPropsToEntity(rule.EntityProps, entity);
    entity.Set_Selected(true);
}

void TCadModelRulesProcessor::ApplyRuleDataAndPropsToEnties(const TGM_rule& rule, int ruleIndex, const QString& handles,
                                                            const Entities& entities) const {
    for (const QString& handle : handles.split(u'|', Qt::SkipEmptyParts))
        if (const auto entity = cad::FindEntityByHandle(entities, handle, false);
            entity && !entity->Get_Selected() && entity->Get_LayerName() == LayerPrefix + ClassOf(rule))
            ApplyRuleDataAndPropsToEntity(rule, ruleIndex, *entity);
}

void TCadModelRulesProcessor::AssignRulesToEntities(const Entities& entities, const GmlRuleList& rules, int gmlType,
                                                    const GmlProgressProc& progress) const {
    QHash<QString, std::vector<EntityRef>> waiting;  // by the layer that tells their class
    for (const EntityRef& entity : entities)
        if (entity->Get_EntityType() != cad::kNoGeometry) waiting[entity->Get_LayerName()].push_back(entity);
    qint64 visits = 0;
    for (const TGM_rule& rule : rules) visits += std::ssize(waiting[LayerPrefix + ClassOf(rule)]);

    GmlStage stage(u"Analizuję atrybuty..."_s, visits, progress);
    for (int index = 0; index < std::ssize(rules); ++index) {
        const TGM_rule& rule = rules[index];
        if (!rule.XML_ElementName.contains(u':')) continue;
        const auto conditions = SplitRuleXmlElementsToArrays(rule.XML_ChildElements);
        for (const EntityRef& entity : waiting[LayerPrefix + ClassOf(rule)]) {
            stage.Step();
            bool apply = !entity->Get_Selected() && Suits(entity, rule.DestType, gmlType) &&
                         GM_ExamineAttr(entity->Get_XDataString(), rule.XML_NsId, conditions);
            if (apply && OnBeforeApplyRuleEvent) OnBeforeApplyRuleEvent(entity, rule, apply);
            if (!apply) continue;
            ApplyRuleDataAndPropsToEntity(rule, index, *entity);
            if (!rule.ChildObjAttrName.isEmpty())
                ApplyRuleDataAndPropsToEnties(rules.at(rule.ChildObjRuleNum), rule.ChildObjRuleNum,
                                              GetXDataValue(entity->Get_XDataString(), rule.ChildObjAttrName),
                                              entities);
        }
    }
    stage.Finish();
}

int FindHeightPointRuleForNetwork(const GmlRuleList& rules, const QString& networkLetter, bool isLineLayer) {
    for (int i = 0; i < std::ssize(rules); ++i) {
        if (rules[i].XML_ElementName != misc::SharedAttributeSettings().GesutHeightClass) continue;
        const QString layer = GetXDataValue(rules[i].EntityProps, u"LA");
        if (layer.contains(u"przewo") == isLineLayer && cad::GetUtilityNetworkLetter({}, {}, layer) == networkLetter)
            return i;
    }
    return -1;
}

void LinkHeightPointRulesToLineRules(GmlRuleList& rules) {
    const misc::AttributeSettings& settings = misc::SharedAttributeSettings();
    for (TGM_rule& rule : rules) {
        if (rule.XML_NsId != u"ges" || rule.XML_ElementName == settings.GesutHeightClass) continue;
        const QString letter = cad::GetUtilityNetworkLetter(rule.XML_ChildElements, rule.XML_ElementName, {});
        const int index = letter.isEmpty()
                              ? -1
                              : FindHeightPointRuleForNetwork(rules, letter, rule.XML_ElementName.contains(u"Przewo"));
        if (index < 0) continue;
        rule.ChildObjAttrName = settings.GesutHeightAttribute;
        rule.ChildObjRuleNum = index;
    }
}

}  // namespace morvel
