#pragma once
#include <array>
#include <expected>
#include <functional>
#include <optional>
#include <span>

#include "APPS/Fieldor/core/geometry/Plane.h"

namespace fieldor {

// Cuts parts off a plot, one after the other, by lines of one direction; they follow each other from the left of that
// direction to its right. Plane metres and square metres.
//
//     PlotDivision division(boundary, azimuth);
//     const auto first = division.CutArea(2000), rest = division.TakeRest();
class PlotDivision {
public:
    // The boundary runs clockwise on the map, counter-clockwise round its enclaves, and doesn't cross itself.
    PlotDivision(std::span<const Punkt> boundary, Angle cuts);

    struct Part {
        std::vector<Punkt> polygon;  // like the boundary, and open. Corners of the plot keep their numbers
        double width;
        std::optional<std::pair<Punkt, Punkt>> cut;  // its ends, in the direction of the cuts; the last part has none
    };
    // The new corners get the numbers `a` and `b`. What takes all that is left is the last part. Fails when there isn't
    // so much left, or the cut would meet the boundary more than twice.
    using Result = std::expected<Part, QString>;
    // Whoever computes an area rounds its corners before. So the new ones lie where they are rounded to: on those
    // places around the ends of the exact cut with which the part misses the area by the least.
    struct Rounding {
        int decimals;
        std::function<double(const std::vector<Punkt>& part)> miss;
    };
    Result CutArea(double area, const QString& a, const QString& b, const Rounding& rounding);
    Result CutWidth(double width, const QString& a, const QString& b);
    Result TakeRest();

    double AreaLeft() const { return AreaBelow(fFar); }
    double WidthLeft() const { return fFar - fNear; }
    double WidthTo(PointXY point) const { return ToLocal(point).Y - fNear; }  // of a part that ends at the point

private:
    using Ends = std::array<PointXY, 2>;  // where the new corners lie instead
    Result CutAt(double y, const QString& a, const QString& b, const std::optional<Ends>& places = {});
    double AreaBelow(double y) const;
    double FindCutForArea(double area) const;
    PointXY ToLocal(PointXY point) const;
    Punkt LocalToReal(Punkt local) const;
    using Loops = std::vector<std::vector<Punkt>>;  // the outline, enclaves and further parts
    Part PartOf(const Loops& local, double upTo);

    // In the working frame X runs along the cuts, and Y across them.
    PointXY fOrigin;
    double fCos, fSin;
    Loops fRest;
    double fNear = 0, fFar = 0;  // between which it lies
};

}  // namespace fieldor
