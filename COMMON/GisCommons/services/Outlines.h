#pragma once
#include <deque>
#include <map>

#include "COMMON/CAD/geometry/CadPointList.h"

namespace gis {

// One piece of land; x east, y north. Rings may repeat their first point at the end.
struct Outline {
    cad::TPointList Points;
    std::vector<cad::TPointList> Enclaves;

    bool Contains(const cad::TCadPoint3D& point) const;  // an enclave is outside
};

// A growing list of outlines that finds the one at a point without looking at all. References to them stay valid.
class OutlineList {
public:
    const Outline& Add(Outline outline);
    int Count() const { return int(fOutlines.size()); }
    const Outline& operator[](int i) const { return fOutlines[i]; }
    int IndexAt(const cad::TCadPoint3D& point) const;  // of the first that contains it; -1: none

private:
    std::deque<Outline> fOutlines;
    std::map<std::pair<int, int>, std::vector<int>> fByCell;
    std::vector<int> fHuge;  // would fill too many cells
};

}  // namespace gis
