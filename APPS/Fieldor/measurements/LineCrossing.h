#pragma once
#include "APPS/Fieldor/core/geometry/Reductions.h"

namespace fieldor {

// Where two lines meet, also beyond the points that they are given by. Fails with a word for the user.
std::expected<PointXY, QString> CrossLines(const TSetup& setup, const LineFields& base, const LineFields& cutting);

// The shift that makes a line pass through a point: terrain metres, to the right. The line keeps its turn.
std::expected<double, QString> OffsetThrough(const TSetup& setup, LineFields line, PointXY point);

}  // namespace fieldor
