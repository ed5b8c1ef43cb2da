#include "COMMON/CAD/geometry/PointList.h"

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

void TPointList::Clear() {
    fPoints.clear();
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

}  // namespace cad
