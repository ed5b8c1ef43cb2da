#pragma once
#include "COMMON/CAD/standin/core/Record.h"

namespace cad::standin {

// That of a host: host.State<Fence>().
struct Fence {
    bool isDefined = false;
    std::vector<Point> outline;
};

}  // namespace cad::standin
