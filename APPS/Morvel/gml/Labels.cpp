#include "APPS/Morvel/gml/Labels.h"

#include <cmath>

#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Preparation.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/LabelTexts.h"
#include "COMMON/CAD/objects/Origins.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using misc::GetXDataValue;

namespace morvel::gml {
namespace {

QString LinkOf(const Entity& entity) { return GetXDataValue(entity.Get_XDataString(), u"LINK"); }

bool MayHave(const Entities& entities, const Entity& object, const ExportRuleIndex& rules, const Text& label) {
    QString attributes = object.Get_XDataString();
    ResolveTextHandleReferences(entities, object, attributes);
    return std::ranges::any_of(rules.RulesFitting(object), [&](const misc::TGM_rule* rule) {
        const QString layer = GetXDataValue(rule->EntityProps, u"LA_");
        return layer.compare(label->Get_LayerName(), Qt::CaseInsensitive) == 0 &&
               ShowsAValueOf(attributes, *rule, label);
    });
}

double DistanceTo(const Entity& object, const TCadPoint3D& p) {
    if (cad::IsPointInsideEntity(object, p.X, p.Y)) return 0;
    const auto nearest = object.GetClosestPoint(p);
    return nearest ? nearest->DistanceHorizontal(p) : HUGE_VAL;
}

// Copied without its object, or pasted from another drawing, where that had the handle that another has here.
bool IsStrange(const cad::ICadModelTextEntity& label, const Entity& object) {
    constexpr double kFarthest = 100;
    const auto box = object.GetBoundingBox();
    return box && cad::Box::Around(box->Min, box->Max).Distance(label.GetDestinationPoint()) > kFarthest;
}

}  // namespace

bool ShowsAValueOf(const QString& attributes, const misc::TGM_rule& rule, const Text& label) {
    const QString shown = label->Get_TextString();
    return UnescapeText(cad::GetObjectLabelText(attributes, rule.XML_ElementName)) == shown ||
           std::ranges::any_of(ItemsOf(attributes),
                               [&](const Item& item) { return cad::ShowsValue(shown, UnescapeText(item.Value)); });
}

std::vector<Text> GiveLoneLabelsToCopies(const Entities& entities, const ExportRuleIndex& rules) {
    QHash<QString, QString> labelled;  // what the first label of each object shows
    std::vector<Text> lone;
    for (const EntityRef& entity : entities) {
        const Text label = As<cad::ICadModelTextEntity>(entity);
        const QString link = label ? LinkOf(*label) : QString();
        if (link.isEmpty()) continue;
        const QString shown = label->Get_TextString(), first = labelled.value(link, shown);
        labelled.insert(link, first);
        const EntityRef object = cad::FindEntityByHandle(entities, link, true);
        const bool isStrange = object && IsStrange(*label, *object);
        if (!object || (isStrange && cad::objects::IsCopiedLabel(*label)) ||
            ((isStrange || first != shown) && !MayHave(entities, *object, rules, label)))
            lone.push_back(label);
    }
    if (lone.empty()) return lone;
    std::vector<EntityRef> unlabelled;
    for (const EntityRef& entity : entities)
        if (!entity->Get_XDataString().isEmpty() && LinkOf(*entity).isEmpty() &&
            !labelled.contains(entity->Get_Handle()))
            unlabelled.push_back(entity);
    const PlacedEntities objects(std::move(unlabelled));
    std::erase_if(lone, [&](const Text& label) {
        const TCadPoint3D place = label->GetDestinationPoint();
        std::vector<EntityRef> near = objects.Near(*SymbolAt(place), cad::ReachOfFreeTexts(label->Get_Height()));
        std::erase_if(near, [&](const EntityRef& object) { return !MayHave(entities, *object, rules, label); });
        const EntityRef former = cad::FindEntityByHandle(entities, LinkOf(*label), true);
        if (!near.empty()) {
            const EntityRef owner =
                std::ranges::min(near, {}, [&](const auto& object) { return DistanceTo(*object, place); });
            label->Set_XDataString(u"LINK="_s + owner->Get_Handle());
        } else if (former && IsStrange(*label, *former)) {
            label->Set_XDataString(u"LINK=?"_s);  // it would be taken for that one's
            return false;
        }
        return !near.empty() || former;
    });
    return lone;
}

std::vector<Text> FindOwnLabels(const Entities& entities, const cad::EntityIndex& index, const Entity& object,
                                const QString& layer) {
    std::vector<Text> labels = index.FindEntityLabels(object, layer);
    std::erase_if(labels, [&](const Text& text) {
        const QString link = GetXDataValue(text->Get_XDataString(), u"LINK");
        return link != object.Get_Handle() && cad::FindEntityByHandle(entities, link, false);
    });
    return labels;
}

std::vector<Text> TextsOfSymbol(const Entity& entity) {
    std::vector<Text> found;
    const auto* symbol = dynamic_cast<const cad::ICadModelSymbolEntity*>(&entity);
    if (!symbol || !symbol->HasAttributes()) return found;
    // It changes only a symbol that has none.
    for (const auto texts = const_cast<cad::ICadModelSymbolEntity*>(symbol)->GetAttributes();
         const EntityRef& text : *texts)
        found.push_back(As<cad::ICadModelTextEntity>(text));
    return found;
}

// An import names it; a host gives back the tag alone.
QString AttributeShownBy(const cad::ICadModelTextEntity& textOfSymbol) {
    const QString tag = textOfSymbol.Get_XDataString();
    return misc::FindXDataValue(tag, u"AL").value_or(misc::DictionaryFullValue(u"MAIN"_s, tag));
}

QString LabelOfAttribute(const QString& attributes, const QString& name) {
    const QString code = GetXDataValue(attributes, u"KOD"),
                  value = UnescapeText(cad::StoredValue(GetXDataValue(attributes, name)));
    const auto height = platform::ReadNumber(value, platform::DecimalMark::Either);
    const bool isRough = GmlEdition::The().Year == 2021 && name.startsWith(u"rzedna") &&
                         (code.startsWith(u"OTRN") || code.startsWith(u"SUPS_E") || code.startsWith(u"SUPS_T"));
    return height && isRough ? platform::FixedNumber(*height, 1) : value;
}

}  // namespace morvel::gml
