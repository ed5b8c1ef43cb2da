#pragma once
#include <deque>
#include <vector>

#include "COMMON/CAD/geometry/CadPoint.h"

namespace cad {

// A vertex and the bulge of the segment that begins there.
struct ChainVertex {
    TCadPoint3D Point;
    double Bulge = 0;
};
using ChainLink = std::vector<ChainVertex>;

// All links joined end to end, beginning with the first as it runs; others are turned round where they must be. Empty
// if one stays apart.
std::deque<ChainVertex> JoinChain(std::vector<ChainLink> links);

}  // namespace cad
