#include "COMMON/CAD/templates/EntityTemplates.h"

#include <cmath>
#include <numbers>

#include "COMMON/CAD/codes/Colors.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/model/TextEntity.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/CAD/tools/EntityKinds.h"

namespace cad {
namespace {

void ApplyCadProperties(ICadModelEntity& entity, const TCadProperties& props, bool force) {
    const bool hasColor = props.HasExplicitColor() && (force || props.IsSelfColor);
    const bool hasLinetype = !props.Linetype.isEmpty() && (force || props.IsSelfLinetype);
    const bool hasLineweight = props.HasExplicitLineweight() && (force || props.IsSelfLineweight);
    entity.Set_LayerName(props.Layer);
    entity.Set_Color(hasColor ? props.Color : kByLayer);
    entity.Set_Linetype(hasLinetype ? props.Linetype : u"BYLAYER"_qs);
    const int weight = hasLineweight ? props.Lineweight : -1;
    entity.Set_Lineweight(weight < 0 ? weight : UstnWeightToLineweight(weight));
}

// Sizes of 0 are not set: a text or a symbol must not vanish by them.
void ApplyTextSize(ICadModelTextEntity& text, const TTextProperties& props) {
    if (props.Height != 0) text.Set_Height(props.Height);
    if (props.ScaleFactor > 0) text.Set_ScaleFactor(props.ScaleFactor);
    text.Set_Mask(props.Mask);
    text.Set_Alignment(props.Alignment);
}

double ReadableDirection(const TCadPoint3D& a, const TCadPoint3D& b) {
    const double direction = a.AzimuthTo(b);
    return std::abs(direction) > std::numbers::pi / 2 ? NormalizeAngleAroundZero(direction + std::numbers::pi)
                                                      : direction;
}

class LabelMaker {
public:
    LabelMaker(ICadModelEntitiesCollection& entities, const ICadModelEntity& object, const QString& text,
               const TCadProperties& cadProps, const TTextProperties& textProps)
        : fEntities(entities),
          fLink(object.Get_Handle().isEmpty() ? QString() : LabelAttributes(object)),
          fText(text),
          fCadProps(cadProps),
          fTextProps(textProps) {}

    Ref<ICadModelTextEntity> Add(const TCadPoint3D& place, double rotation = 0) {
        const auto label = std::make_shared<CmTextEntity>();
        label->Set_TextString(fText);
        label->Set_InsertionPoint(place);
        label->Set_Rotation(rotation);
        label->Set_XDataString(fLink);
        ApplyTextSize(*label, fTextProps);
        fEntities.AddObject(label);
        ApplyCadProperties(*label, fCadProps, true);
        return label;
    }

    // `add(point, direction)` at every interval that leaves `margin` intervals free at the end.
    template <class AddAt>
    static int AtIntervals(Vertices line, double interval, double margin, AddAt&& add) {
        const double length = TPointListTools::LengthHorizontal(line, false);
        const double step = interval != 0 && 2 * interval <= length ? interval : length / 2;
        int count = 0;
        for (int i = 1; step > 0 && i * step <= length - margin * step; ++i)
            if (const auto place = TPointListTools::GetHorizontalProjectedPoint(line, i * step, false)) {
                add(place->Point, ReadableDirection(line[place->SegmentIndex], line[place->SegmentIndex + 1]));
                ++count;
            }
        return count;
    }

private:
    ICadModelEntitiesCollection& fEntities;
    const QString fLink;
    const QString& fText;
    const TCadProperties& fCadProps;
    const TTextProperties& fTextProps;
};

int LabelArea(LabelMaker& labels, Vertices outline, double textHeight, double interval) {
    const TPointList centerLine = interval > 0 ? TPointListTools::ComputeCenterLine(outline) : TPointList();
    if (centerLine.Count() < 2) {
        const auto centroid = TPointListTools::Centroid(outline);
        if (centroid) labels.Add(*centroid);
        return centroid ? 1 : 0;
    }
    return LabelMaker::AtIntervals(centerLine, interval, 0.5, [&](const TCadPoint3D& p, double direction) {
        // Only a narrow area leads the text along it.
        const auto edge = TPointListTools::GetHorizontalClosestProjectedPoint(outline, p, true);
        labels.Add(p, edge->DistanceFromRef < 7 * textHeight ? direction : 0);
    });
}

}  // namespace

void ApplyTemplateToEntity(ICadModelEntity& entity, const TCadObjTemplate& objTemplate, bool force) {
    auto* text = dynamic_cast<ICadModelTextEntity*>(&entity);
    const bool looksLikeLabel = text && !objTemplate.TextCadProperties.Layer.isEmpty();
    ApplyCadProperties(entity, looksLikeLabel ? objTemplate.TextCadProperties : objTemplate.CadProperties, force);
    if (text && HasTemplateTextHeight(objTemplate)) ApplyTextSize(*text, objTemplate.TextProperties);
    auto* symbol = dynamic_cast<ICadModelSymbolEntity*>(&entity);
    if (!symbol || objTemplate.SymbolScale == 0) return;
    symbol->Set_XScale(objTemplate.SymbolScale);
    symbol->Set_YScale(objTemplate.SymbolScale);
    symbol->Set_ZScale(objTemplate.SymbolScale);
}

int PlaceLabelAlongCenterLine(ICadModelEntitiesCollection& entities, const ICadModelEntity& entity, const QString& text,
                              const TCadProperties& cadProps, const TTextProperties& textProps, double interval) {
    if (!IsPolylineEntity(entity)) return -1;
    LabelMaker labels(entities, entity, text, cadProps, textProps);
    const auto& line = dynamic_cast<const ICadModelPolylineEntity&>(entity);
    if (line.Get_Closed()) return LabelArea(labels, line.Coordinates(), textProps.Height, interval);
    const TCadPoint3DArray points = TracePoints(line, kChordDeviation);
    return LabelMaker::AtIntervals(points, interval, 0.4, [&](const TCadPoint3D& p, double direction) {
        labels.Add(p, direction)->Set_Alignment(10);
    });
}

}  // namespace cad
