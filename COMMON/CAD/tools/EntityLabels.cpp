#include "COMMON/CAD/tools/EntityLabels.h"

#include <cmath>
#include <numbers>

#include "COMMON/CAD/codes/TextAlignment.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/Entity.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

constexpr double kPi = std::numbers::pi;

TCadPoint3D InPlan(const TCadPoint3D& p) { return {p.X, p.Y}; }

double Readable(double angle) {
    angle = NormalizeAngleAroundZero(angle);
    return std::abs(angle) > kPi / 2 ? angle + kPi : angle;
}

std::optional<LabelPoint> MiddleOf(const ICadModelPolylineEntity& line) {
    if (line.Get_Closed()) {
        const auto centroid = TPointListTools::Centroid(line.Coordinates());
        return centroid ? std::optional(LabelPoint{InPlan(*centroid)}) : std::nullopt;
    }
    const TCadPoint3DArray points = TracePoints(line, kChordDeviation);
    const double half = TPointListTools::LengthHorizontal(points, false) / 2;
    const auto middle = TPointListTools::GetHorizontalProjectedPoint(points, half, false);
    if (!middle) return {};
    const int i = middle->SegmentIndex;
    return LabelPoint{InPlan(middle->Point), Readable(points[i + 1].AzimuthTo(points[i]))};
}

struct Placement {
    LabelPoint Where;
    int Alignment;
};

// Beside the point, on the side to which the text runs.
Placement BesidePoint(const LabelPoint& where, const LabelSettings& settings) {
    Placement placement{where, settings.Alignment == kDefaultAlignment ? 0 : settings.Alignment};
    if (const TextAlignment* alignment = FindTextAlignment(placement.Alignment))
        placement.Where.Point.X += (1 - alignment->HorizontalAlignment) * settings.Height;
    return placement;
}

std::optional<Placement> PlaceLabel(const ICadModelEntity& entity, const QString& text, const LabelSettings& settings) {
    constexpr int kMiddle = 10;
    const auto where = GetEntityLabelPoint(entity);
    if (!where) return {};
    const int type = entity.Get_EntityType();
    if (type == kSymbol || type == kPoint) return BesidePoint(*where, settings);
    if (settings.Alignment != kDefaultAlignment) return Placement{*where, settings.Alignment};
    if (type == kCircle) {
        const double radius = dynamic_cast<const ICadModelCircleEntity&>(entity).Get_Radius();
        if (2 * radius < settings.Height * text.size())
            return Placement{{TCadPoint3D(where->Point).AddXYZ(0.8 * radius, 0.8 * radius, 0)}, 0};
    }
    return Placement{*where, kMiddle};
}

Ref<ICadModelTextEntity> AddLabel(ICadModelDocument& document, ICadModelEntity& entity, const QString& text,
                                  const TCadPoint3D& place, const LabelSettings& settings) {
    auto* symbol = settings.LabelAttributes ? dynamic_cast<ICadModelSymbolEntity*>(&entity) : nullptr;
    if (!symbol) return document.Get_ModelSpace()->AddText(text, place, settings.Height);
    const auto label = symbol->GetAttributes()->AddText(text, place, settings.Height);
    document.ApplyActivePropsToEntity(*label);
    label->Set_XDataString(u"AT="_qs + (settings.AttrName.isEmpty() ? u"LABEL"_qs : settings.AttrName));
    return label;
}

}  // namespace

std::vector<Ref<ICadModelTextEntity>> FindEntityLabels(const ICadModelEntity& entity,
                                                       ICadModelEntitiesCollection& entities, const QString& labelLayer,
                                                       bool select) {
    std::vector<Ref<ICadModelTextEntity>> labels;
    const auto addIf = [&](auto&& isLabel) {
        for (const Ref<ICadModelEntity>& other : entities)
            if (const auto text = As<ICadModelTextEntity>(other); text && isLabel(*text)) labels.push_back(text);
    };
    const QString handle = entity.Get_Handle();
    if (!handle.isEmpty())
        addIf([&](const ICadModelTextEntity& text) {
            return misc::GetXDataValue(text.Get_XDataString(), u"LINK") == handle;
        });
    if (labels.empty() && !labelLayer.isEmpty() && (IsClosedShape(entity) || IsComplexOfClosedShapes(entity, false)))
        addIf([&](const ICadModelTextEntity& text) {
            const TCadPoint3D p = text.GetDestinationPoint();
            return text.Get_LayerName() == labelLayer && IsPointInsideEntity(entity, p.X, p.Y);
        });
    if (select) {
        entities.DeselectAll();
        for (const auto& label : labels) label->Set_Selected(true);
    }
    return labels;
}

std::optional<LabelPoint> GetEntityLabelPoint(const ICadModelEntity& entity) {
    switch (entity.Get_EntityType()) {
        case kPolyline:
        case kPolyarc:
            return MiddleOf(dynamic_cast<const ICadModelPolylineEntity&>(entity));
        case kArc: {
            const auto& arc = dynamic_cast<const ICadModelArcEntity&>(entity);
            const double across = arc.Get_StartAngle() + arc.Get_SweepAngle() / 2;
            return LabelPoint{InPlan(arc.Get_MidPoint()), Readable(across + kPi / 2)};
        }
        case kSymbol:
        case kCircle:
        case kPoint:
            return LabelPoint{InPlan(dynamic_cast<const ICadModelInsertionPointEntity&>(entity).Get_InsertionPoint())};
        case kComplex: {
            const auto members = dynamic_cast<const ICadModelComplexEntity&>(entity).Get_Members();
            return members->IsEmpty() ? std::nullopt : GetEntityLabelPoint(*members->Item(0));
        }
        default:
            return {};
    }
}

bool CreateEntityLabel(ICadModelDocument& document, ICadModelEntity& entity, const QString& text,
                       const LabelSettings& settings) {
    if (text.isEmpty()) return false;
    if (auto* complex = dynamic_cast<ICadModelComplexEntity*>(&entity)) {
        LabelSettings forMembers = settings;
        forMembers.LabelAttributes = true;
        bool isAnyCreated = false;
        for (const Ref<ICadModelEntity>& member : *complex->Get_Members())
            isAnyCreated |= CreateEntityLabel(document, *member, text, forMembers);
        return isAnyCreated;
    }
    const auto placement = PlaceLabel(entity, text, settings);
    if (!placement) return false;
    const auto label = AddLabel(document, entity, text, placement->Where.Point, settings);
    label->Set_Rotation(placement->Where.Angle);
    label->Set_Alignment(placement->Alignment);
    return true;
}

void CreateLabelsForEntities(ICadModelDocument& document, const ICadModelEntitiesCollection& entities,
                             const QString& attrName, bool labelAttributes) {
    const LabelSettings settings{.AttrName = attrName,
                                 .Height = document.GetVariable(u"TEXTSIZE"_qs).toDouble(),
                                 .LabelAttributes = labelAttributes};
    for (const Ref<ICadModelEntity>& entity : entities) {
        const QString value = misc::GetXDataValue(entity->Get_XDataString(), attrName);
        CreateEntityLabel(document, *entity, misc::UnescapeXDataValue(value), settings);
    }
}

}  // namespace cad
