#pragma once
#include <QPainter>
#include <vector>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/sketch/model/Nodes.h"

// The grids behind a sketch. A view that would hold more than some thousands of crosses or sheets gets none.
namespace fieldor {

class T_Viewport;

// Crosses at every 10 cm on paper.
struct GridCrosses {
    std::vector<PointXY> crosses;
    double arm;  // half the length of their lines, terrain metres
};
GridCrosses CrossesInView(const T_Viewport& view);
// The coordinates of a cross, written beside it.
std::vector<T_Text> GridLabels(const T_Viewport& view, const PointXY& cross);

void DrawGrid(QPainter& canvas, const T_Viewport& view);

// The map sheets of the job's coordinate system at the scale of the sketch, with their names.
void DrawGrid65(QPainter& canvas, const T_Viewport& view);

}  // namespace fieldor
