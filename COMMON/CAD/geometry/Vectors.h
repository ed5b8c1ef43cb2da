#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

#include <array>
#include <map>

namespace cad {

// A straight segment in space.
struct TCadVector3D {
    TCadPoint3D P1, P2;

    bool EqualsWith(const TCadVector3D& other, bool allowReverse) const;
    bool EqualsWith(const TCadVector3D& other, bool allowReverse, double range) const;
    // Whether the two cross or touch in plan; not if they lie along one line.
    bool IntersectWith(const TCadVector3D& other) const;

    friend bool operator==(const TCadVector3D&, const TCadVector3D&) = default;
};

// Segments already drawn, in the order in which they came.
class TVectorList {
public:
    int Count() const { return int(fVectors.size()); }
    const TCadVector3D& operator[](int i) const { return fVectors[i]; }
    auto begin() const { return fVectors.begin(); }
    auto end() const { return fVectors.end(); }

    // `onlyIfNotExists` leaves out a segment that is there in either direction.
    void AddVector(const TCadPoint3D& p1, const TCadPoint3D& p2, bool onlyIfNotExists = false);
    void AddVectors(Vertices polyline, bool isClosed = false, bool onlyIfNotExists = false);
    int IndexOf(const TCadVector3D& vector, bool allowReverse) const;  // the first exactly equal one, or -1
    bool IntersectWith(const TCadVector3D& vector) const;

private:
    using Key = std::array<double, 6>;  // the same for both directions
    static Key KeyOf(const TCadVector3D& vector);

    std::vector<TCadVector3D> fVectors;
    std::multimap<Key, int> fIndex;
};

}  // namespace cad
