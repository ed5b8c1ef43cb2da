#include "APPS/Morvel/gml/CoverSurfaces.h"

#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/Preparation.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using misc::GetXDataValue;

namespace morvel::gml {
namespace {

Ref<cad::ICadModelPolylineEntity> AreaOf(const cad::TNvPolygonizer::Polygon& polygon, bool withHoles = true) {
    const auto area = LineOf({.IsClosed = true}, false);
    area->Coordinates().AddPointList(polygon.Outline);
    if (withHoles)
        for (const auto* hole : polygon.Holes) area->Interiors()->AddObject(AreaOf(*hole, false));
    return area;
}

// Without a code only these tell one marker from another on their common layer.
bool HasSymbolOrTextOf(const Entity& marker, const misc::TGM_rule& rule) {
    const auto* text = dynamic_cast<const cad::ICadModelTextEntity*>(&marker);
    const auto shown = text ? misc::FindXDataValue(rule.EntityProps, u"DT_") : std::nullopt;
    return text ? shown && misc::UnescapeXDataValue(*shown) == text->Get_TextString()
                : misc::FindXDataValue(rule.EntityProps, u"SN").has_value();
}

const misc::TGM_rule* MarkerRuleOf(const Entity& entity, const ExportRuleIndex& rules,
                                   bool onlyWithAttributes = GmlOnlyWithAttributes) {
    for (const misc::TGM_rule* rule : rules.RulesFitting(entity, onlyWithAttributes))
        if (rule->DestType == u"CoverSet" && rule->CoverSet == u"1" &&
            (!entity.Get_XDataString().isEmpty() || HasSymbolOrTextOf(entity, *rule)))
            return rule;
    return nullptr;
}

// What a marker says of its surface, without the identifier and the dates, in which any two would differ.
QString MeaningOf(const Entities& entities, const Entity& marker, const misc::TGM_rule& rule) {
    return WithoutItems(ExpandEntityGmlAttributes(&entities, &marker, rule, true), [](const Item& item) {
        return item.Key == kGeometryMark || item.Name() == u"idIIP" || item.Name().startsWith(u"start") ||
               item.Name() == u"cyklZyciaObiektu";
    });
}

// The last marker wins. False when there is none.
bool TakeMarkers(CoverSurface& surface, const std::vector<EntityRef>& near, const ExportRuleIndex& rules,
                 const Entities& entities) {
    Entity& area = *surface.Object.Shape;
    QString meaning;
    for (const EntityRef& marker : near) {
        const TCadPoint3D p = PointsOf(marker)[0];
        const misc::TGM_rule* rule = marker->Get_Selected() ? nullptr : MarkerRuleOf(*marker, rules);
        if (!rule || !cad::IsPointInsideEntity(area, p.X, p.Y)) continue;
        const Text text = As<cad::ICadModelTextEntity>(marker);
        const QString before = std::exchange(meaning, MeaningOf(entities, *marker, *rule));
        if (surface.Object.Rule && (before != meaning || surface.Object.Rule != rule))
            Report(text ? u"Powielony tekst mechanizmu wykrywania powierzchni"_s
                        : u"Powielony symbol mechanizmu wykrywania powierzchni"_s,
                   TEntityError::kError, *marker);
        surface.Object.Rule = rule;
        area.Set_Handle(marker->Get_Handle());
        area.Set_LayerName(GetXDataValue(rule->EntityProps, u"LA_"));
        area.Set_XDataString(u"KOD="_s + GetXDataValue(rule->EntityProps, u"KOD") + u';' + meaning);
        marker->Set_Selected(true);
        if (text) surface.Labels.push_back(text);
    }
    return surface.Object.Rule;
}

void TakeLabels(CoverSurface& surface, const std::vector<EntityRef>& near) {
    const Entity& area = *surface.Object.Shape;
    for (const EntityRef& entity : near) {
        const Text text = As<cad::ICadModelTextEntity>(entity);
        if (!text || text->Get_Selected() || text->Get_LayerName() != area.Get_LayerName()) continue;
        if (const TCadPoint3D p = text->GetDestinationPoint(); !cad::IsPointInsideEntity(area, p.X, p.Y)) continue;
        text->Set_Selected(true);
        surface.Labels.push_back(text);
    }
}

}  // namespace

bool IsCoverMarker(const Entity& entity, const ExportRuleIndex& rules, bool onlyWithAttributes) {
    const int type = entity.Get_EntityType();
    const QString attributes = entity.Get_XDataString();
    return (type == cad::kText || type == cad::kSymbol) && (attributes.isEmpty() || attributes.startsWith(u"KOD=")) &&
           MarkerRuleOf(entity, rules, onlyWithAttributes);
}

std::vector<CoverSurface> FindCoverSurfaces(cad::TNvPolygonizer& builder, const ExportRuleIndex& rules,
                                            const Entities& entities, std::vector<EntityRef>& heightPoints) {
    constexpr double kLongestLeader = 50;  // a label may stand outside of the surface that it points into
    std::vector<EntityRef> candidates, areas;
    for (const EntityRef& entity : entities)
        if (entity->Get_EntityType() == cad::kText || entity->Get_EntityType() == cad::kSymbol)
            candidates.push_back(entity);
    const PlacedEntities placed(std::move(candidates));

    builder.CreatePolygons();
    std::vector<CoverSurface> surfaces;
    platform::Progress progress(u"Analiza znalezionych powierzchni pokrycia terenu..."_s,
                                std::ssize(builder.ResultPolygonsList()));
    for (const auto& polygon : builder.ResultPolygonsList()) {
        progress.Step();
        CoverSurface surface{{AreaOf(*polygon)}};
        if (!TakeMarkers(surface, placed.Near(*surface.Object.Shape), rules, entities)) continue;
        TakeLabels(surface, placed.Near(*surface.Object.Shape, kLongestLeader));
        areas.push_back(surface.Object.Shape);
        surfaces.push_back(std::move(surface));
    }
    RepairHeightPointRelations(areas, heightPoints, true);
    return surfaces;
}

}  // namespace morvel::gml
