#include "COMMON/CAD/standin/core/View.h"

namespace cad::standin {
namespace {

double WidthPerHeight(const StandIn& host) {
    const Point screen = PointOf(host.drawing.variables["SCREENSIZE"]);
    return screen.x > 0 && screen.y > 0 ? screen.x / screen.y : 1;
}

}  // namespace

Point ViewCenter(const StandIn& host) { return PointOf(host.drawing.variables["VIEWCTR"]); }

Point ViewSize(const StandIn& host) {
    const double height = host.drawing.variables["VIEWSIZE"].Number();
    return {height * WidthPerHeight(host), height};
}

void CenterView(StandIn& host, const Point& center, double height) {
    host.drawing.variables["VIEWCTR"] = ValueOf({center.x, center.y});
    if (height > 0) host.drawing.variables["VIEWSIZE"] = height;
}

void FitView(StandIn& host, const Point& corner, const Point& opposite) {
    const double height =
        std::max(std::abs(opposite.y - corner.y), std::abs(opposite.x - corner.x) / WidthPerHeight(host));
    CenterView(host, {(corner.x + opposite.x) / 2, (corner.y + opposite.y) / 2}, height);
}

}  // namespace cad::standin
