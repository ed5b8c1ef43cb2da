#include "COMMON/CAD/geometry/CadPointList.h"

#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/geometry/Polygons.h"

#include <algorithm>
#include <stdexcept>

namespace cad {

TCadPoint3D& TPointList::Edit(int i) {
    TCadPoint3D& point = fPoints.at(i);
    ++fRevision;
    return point;
}

void TPointList::InsertPoint(int index, const TCadPoint3D& point) {
    if (index < 0 || index > Count()) throw std::out_of_range("TPointList::InsertPoint");
    fPoints.insert(fPoints.begin() + index, point);
    ++fRevision;
}

void TPointList::AddPointList(Vertices points) {
    const TCadPoint3DArray added(points.begin(), points.end());
    fPoints.insert(fPoints.end(), added.begin(), added.end());
    ++fRevision;
}

void TPointList::DeletePoint(int index) {
    Edit(index);
    fPoints.erase(fPoints.begin() + index);
}

void TPointList::Assign(TCadPoint3DArray points) {
    fPoints = std::move(points);
    ++fRevision;
}

void TPointList::Exchange(int index1, int index2) { std::swap(Edit(index1), Edit(index2)); }

void TPointList::Reverse() {
    std::ranges::reverse(fPoints);
    ++fRevision;
}

TPointList& TPointList::WithArrays(const double* x, const double* y, const double* z, int count) {
    for (int i = 0; i < count; ++i) AddPoint(x[i], y[i], z[i]);
    return *this;
}

TPointList& TPointList::WithBoundingBox(const TCadPoint3D& min, const TCadPoint3D& max) {
    AddPoint(min);
    AddPoint(min.X, max.Y, min.Z);
    AddPoint(max);
    AddPoint(max.X, min.Y, max.Z);
    return *this;
}

TPointList& TPointList::WithXYZSpaceSeparatedText(const QString& text) {
    TPointListTools::AddXYZSpaceSeparatedText(*this, text);
    return *this;
}

std::pair<TCadPoint3D, TCadPoint3D> TPointList::GetBoundingBox() const {
    return TPointListTools::GetBoundingBox(fPoints);
}
double TPointList::Area() const { return TPointListTools::Area(fPoints); }
int TPointList::PointIndex(double x, double y, double z) const { return TPointListTools::PointIndex(fPoints, x, y, z); }
bool TPointList::IsClosed() const { return TPointListTools::IsClosed(fPoints); }
bool TPointList::IsClosed(double range) const { return TPointListTools::IsClosed(fPoints, range); }
bool TPointList::IsPointInPolygon(double x, double y) const { return PointInPolygon(fPoints, {x, y}); }
bool TPointList::IsIntersectRect(double x1, double y1, double x2, double y2, bool isClosed) const {
    return TPointListTools::IsIntersectRect(fPoints, x1, y1, x2, y2, isClosed);
}
bool TPointList::IsIntersectVector(double x1, double y1, double x2, double y2, bool isClosed) const {
    return TPointListTools::IsIntersectVector(fPoints, x1, y1, x2, y2, isClosed);
}
bool TPointList::IsIntersectPolyline(Vertices polyline, bool polylineIsClosed, bool selfIsClosed) const {
    return TPointListTools::PolylinesIntersect(fPoints, polyline, selfIsClosed, polylineIsClosed);
}

PCadPoint3D TPointList::GetHorizontalClosestPoint(const TCadPoint3D& reference) const {
    const int nearest = NearestVertexIndex(fPoints, reference);
    return nearest < 0 ? nullptr : &fPoints[nearest - 1];
}

}  // namespace cad
