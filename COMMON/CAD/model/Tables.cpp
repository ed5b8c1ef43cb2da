#include "COMMON/CAD/model/Tables.h"

#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/geometry/Polygons.h"
#include "COMMON/CAD/model/EntitySearch.h"

namespace cad {

// ------------------------------------------------------------------------------------------------------------- layers

void CmLayer::Set_Color(int value) {
    fColor = value;
    fDisplayColor = value > kByBlock && value < kByLayer ? kAciPalette[value] : 0;
}

void CmLayer::Set_DisplayColor(TColor value) {
    fDisplayColor = value;
    fColor = kDirectColor;
}

PLDf CmLayer::GetLinetypeDefinition() const {
    const auto document = Get_Document();
    const auto linetype = document ? As<ICadModelLinetype>(document->Get_Linetypes()->GetByName(fLinetype)) : nullptr;
    return linetype ? linetype->GetDefinition() : nullptr;
}

// ----------------------------------------------------------------------------------------------------- selection sets

bool CmSelectionSet::Kinds::Have(const ICadModelEntity& entity) const {
    switch (entity.Get_EntityType()) {
        case kSymbol:
            return Symbols;
        case kText:
            return Texts;
        default:
            return Linear;
    }
}

template <class Matches>
void CmSelectionSet::AddFromModelSpace(const Kinds& kinds, Matches&& matches) {
    const auto document = Get_Document();
    if (!document) return;
    for (const Ref<ICadModelEntity>& entity : *document->Get_ModelSpace())
        if (kinds.Have(*entity) && matches(*entity)) InternalAdd(entity);
}

void CmSelectionSet::Select(int mode, const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) {
    Select(mode, minPoint, maxPoint, true, true, true);
}

void CmSelectionSet::Select(int mode, const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint, bool includeLinear,
                            bool includeTexts, bool includeSymbols) {
    AddFromModelSpace({includeLinear, includeTexts, includeSymbols}, [&](const ICadModelEntity& entity) {
        if (mode == kAll) return true;
        if ((mode != kWindow && mode != kCrossing) || !IsEntityVisible(entity)) return false;
        return entity.IsInsideRect(minPoint, maxPoint) ||
               (mode == kCrossing && entity.IsCrossingRect(minPoint, maxPoint));
    });
}

void CmSelectionSet::SelectByPolygon(int mode, Vertices pointList) {
    SelectByPolygon(mode, pointList, true, true, true);
}

void CmSelectionSet::SelectByPolygon(int mode, Vertices pointList, bool includeLinear, bool includeTexts,
                                     bool includeSymbols) {
    const bool crossing = mode == kFence || mode == kCrossingPolygon;
    const bool inside = mode == kWindowPolygon || mode == kCrossingPolygon;
    if (pointList.empty()) return;
    const Edges edges(pointList, true);
    std::vector<Box> boxes;
    for (int i = 0; i < edges.Count(); ++i) boxes.push_back(Box::Around(edges.Start(i), edges.End(i), kChordDeviation));
    const BoxTree edgeBoxes(std::move(boxes));
    const PolygonTester polygon(pointList);
    AddFromModelSpace({includeLinear, includeTexts, includeSymbols}, [&](const ICadModelEntity& entity) {
        if (!IsEntityVisible(entity)) return false;
        // What is far from all edges lies wholly on one side. The texts of a symbol stand outside its box.
        const bool isSimple = entity.Get_EntityType() != kSymbol && entity.Get_EntityType() != kComplex;
        const auto box = isSimple ? entity.GetBoundingBox() : std::nullopt;
        if (box && !edgeBoxes.AnyOf(Box::Around(box->Min, box->Max), [](int) { return true; }))
            return inside && polygon.Contains(box->Min);
        return (crossing && entity.IsIntersectPolyline(pointList, true)) ||
               (inside && entity.IsInsidePolygon(pointList));
    });
}

void CmSelectionSet::Delete() {
    const auto document = Get_Document();
    const auto sets = document ? document->Get_SelectionSets() : nullptr;
    if (const int index = sets ? sets->IndexOf(*this) : -1; index >= 0) sets->Delete(index);
}

}  // namespace cad
