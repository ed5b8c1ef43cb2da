#include "COMMON/CAD/model/TextEntity.h"

#include <algorithm>
#include <array>

#include "COMMON/CAD/codes/TextAlignment.h"

namespace cad {
namespace {

// Where the insertion point stands in the box, in parts of its length and its height. Letters reach below the baseline.
struct Anchor {
    double Along, Up;
};
Anchor AnchorOf(int alignment) {
    constexpr std::array<double, 5> kUp{0.2, 0, 1, 0.5, 0};  // by the rows of three codes each
    if (!FindTextAlignment(alignment)) return {0.5, 0.5};
    return {alignment % 3 * 0.5, kUp[alignment / 3]};
}

}  // namespace

TextBox CmTextEntity::GetTextBox() const {
    const TCadPoint3D along =
        TCadPoint3D{Get_ScaleFactor() * fHeight * fTextString.size() * 0.75, 0}.RotateAboutOrigin(Get_Rotation());
    const TCadPoint3D up = TCadPoint3D{0, 1.2 * fHeight}.RotateAboutOrigin(Get_Rotation());
    const Anchor anchor = AnchorOf(fAlignment);
    const TCadPoint3D bottomLeft = Get_InsertionPoint()
                                       .Subtract(TCadPoint3D(along).ScaleBy(anchor.Along))
                                       .Subtract(TCadPoint3D(up).ScaleBy(anchor.Up));
    const TCadPoint3D topLeft = TCadPoint3D(bottomLeft).Add(up);
    return {bottomLeft, topLeft, TCadPoint3D(topLeft).Add(along), TCadPoint3D(bottomLeft).Add(along)};
}

static std::array<TCadPoint3D, 4> Outline(const TextBox& box) {
    return {box.BottomLeft, box.TopLeft, box.TopRight, box.BottomRight};
}

std::optional<Box3D> CmTextEntity::GetBoundingBox() const {
    const auto [min, max] = TPointListTools::GetBoundingBox(Outline(GetTextBox()));
    return Box3D{min, max};
}

bool CmTextEntity::IsCrossingRect(const TCadPoint3D& minPoint, const TCadPoint3D& maxPoint) const {
    if (!IsBBCrossingRect(minPoint, maxPoint)) return false;
    const TPointList outline(Outline(GetTextBox()));
    return outline.IsIntersectRect(minPoint.X, minPoint.Y, maxPoint.X, maxPoint.Y, true) ||
           outline.IsPointInPolygon(minPoint);
}

TCadPoint3D CmTextEntity::GetDestinationPoint() const {
    return fLeader && fLeader->CoordinatesCount() > 2 ? fLeader->Coordinates().LastPoint() : Get_InsertionPoint();
}

void CmTextEntity::Transform(const Similarity& to) {
    CmRotatedEntity::Transform(to);
    Set_Rotation(Get_Rotation() + to.HalfTurn());
    fHeight *= std::abs(to.Factor);
}

void CmTextEntity::CopySpecificPropertiesFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmTextEntity&>(aFrom);
    fTextString = from.fTextString;
    fMask = from.fMask;
}

void CmTextEntity::CopyGeometryFromEntity(const ICadModelEntity& aFrom) {
    const auto& from = dynamic_cast<const CmTextEntity&>(aFrom);
    CmRotatedScaledUniformEntity::CopyGeometryFromEntity(aFrom);
    fHeight = from.fHeight;
    fAlignment = from.fAlignment;
}

}  // namespace cad
