#pragma once
#include "COMMON/CAD/geometry/PolyarcSegments.h"
#include "COMMON/CAD/standin/core/Geometry.h"

namespace cad::standin {

// A line with places on it. A place counts segments from its start: 1.5 is the middle of the second. A circle and an
// arc have two segments; ellipses and splines are their chords.
class Curve {
public:
    explicit Curve(const Outline& outline);
    static Curve Of(const Record& record);  // throws HostError for texts, symbols and whatever else is no curve

    double End() const { return double(fSegments.size()); }
    Point At(double place) const;                // beyond its end it begins again
    double PlaceNearest(const Point& to) const;  // in plan
    double DistanceTo(const Point& point) const;
    double Area() const;  // as if it were closed

    // Its places where the other crosses or touches it at the same height, in order.
    std::vector<double> Crossings(const Curve& other) const;
    std::vector<double> CrossingsInPlan(const Curve& other) const;
    bool CrossesItself() const;

    std::vector<BulgeVertex> Between(double from, double to) const;

private:
    std::vector<PolyarcSegment> fSegments;
};

// Every pattern is taken for ANSI31: parallels at 45 degrees. A solid fill has none.
std::vector<Ref> LinesOfHatch(const Record& hatch);

}  // namespace cad::standin
