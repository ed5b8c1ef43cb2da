#include "COMMON/CAD/geometry/Vectors.h"

#include "COMMON/CAD/geometry/Polylines.h"

#include <algorithm>

namespace cad {

bool TCadVector3D::EqualsWith(const TCadVector3D& other, bool allowReverse) const {
    return *this == other || (allowReverse && P1 == other.P2 && P2 == other.P1);
}

bool TCadVector3D::EqualsWith(const TCadVector3D& other, bool allowReverse, double range) const {
    const auto near = [&](const TCadPoint3D& p1, const TCadPoint3D& p2) {
        return P1.EqualsWithin(p1, range) && P2.EqualsWithin(p2, range);
    };
    return near(other.P1, other.P2) || (allowReverse && near(other.P2, other.P1));
}

bool TCadVector3D::IntersectWith(const TCadVector3D& other) const {
    return IntersectLines(other.P1, other.P2, P1, P2).Code == CrossingCode::OnBoth;
}

TVectorList::Key TVectorList::KeyOf(const TCadVector3D& vector) {
    const auto& [a, b] = vector;
    const Key forwards{a.X, a.Y, a.Z, b.X, b.Y, b.Z}, backwards{b.X, b.Y, b.Z, a.X, a.Y, a.Z};
    return std::min(forwards, backwards);
}

void TVectorList::AddVector(const TCadPoint3D& p1, const TCadPoint3D& p2, bool onlyIfNotExists) {
    const TCadVector3D vector{p1, p2};
    if (onlyIfNotExists && IndexOf(vector, true) >= 0) return;
    fIndex.emplace(KeyOf(vector), Count());
    fVectors.push_back(vector);
}

void TVectorList::AddVectors(Vertices polyline, bool isClosed, bool onlyIfNotExists) {
    const Edges edges(polyline, isClosed);
    for (int i = 0; i < edges.Count(); ++i) AddVector(edges.Start(i), edges.End(i), onlyIfNotExists);
}

int TVectorList::IndexOf(const TCadVector3D& vector, bool allowReverse) const {
    const auto [first, last] = fIndex.equal_range(KeyOf(vector));
    const auto found = std::find_if(
        first, last, [&](const auto& entry) { return fVectors[entry.second].EqualsWith(vector, allowReverse); });
    return found == last ? -1 : found->second;
}

bool TVectorList::IntersectWith(const TCadVector3D& vector) const {
    return std::ranges::any_of(fVectors, [&](const TCadVector3D& v) { return v.IntersectWith(vector); });
}

}  // namespace cad
