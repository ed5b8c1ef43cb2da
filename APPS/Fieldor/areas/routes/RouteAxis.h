#pragma once
#include <array>
#include <vector>

#include "APPS/Fieldor/areas/routes/RouteCurve.h"

namespace fieldor {

// As they are numbered where a program shows them.
enum class RoutePart { Outside, Straight1, Clothoid1, Arc, Clothoid2, Straight2 };

// A route's axis by its chainage, from the point before a vertex to the one after it.
class RouteAxis {
public:
    // Fails like MainPointsOf.
    static std::expected<RouteAxis, QString> Past(const RouteCurve& curve, double startChainage);

    const MainPoints& Points() const { return fPoints; }
    // A chainage on the border of two parts belongs to the second one; the route's end still belongs to it.
    RoutePart PartAt(double chainage) const;
    double StartOf(RoutePart part) const { return fBorders[int(part) - 1]; }
    double End() const { return fBorders.back(); }

    // `offset` metres to the right of the way; nothing outside the route.
    std::optional<PointXY> PointAt(double chainage, double offset) const;

private:
    RouteAxis(const RouteCurve& curve, const MainPoints& points, double startChainage);

    RouteCurve fCurve;
    MainPoints fPoints;
    std::array<double, 6> fBorders;  // the starts of the five parts, and the end
};

struct PicketSteps {
    double start = 0;                  // chainage
    double straight = 20, curve = 10;  // greater than 0
    bool mainPoints = false, hundreds = false;
};

// How far the pickets of a route have come, from its start.
struct PicketWalk {
    explicit PicketWalk(double start);
    double next, hundred;
};

struct Picket {
    double chainage;
    QString suffix;  // of the number of a main point
};

// Pickets as far as the end of the vertex's curve. What lies beyond it may be on the next one.
std::vector<Picket> PicketsAlong(const RouteAxis& axis, const PicketSteps& steps, PicketWalk& walk);

// 1115.25 as 1+115.25, or as 1+115 without centimetres.
QString ChainageText(double chainage, bool centimetres);

// Whether a number is the chainage of its place, as 0+480P is at 480.25.
bool NamesChainage(const QString& nr, double chainage);
// What is named for its chainage, at another one: 0+480P at 500 is 0+500P. Other numbers stay.
QString NumberAt(const QString& nr, double chainage);
QString WithoutMainPoint(QString nr);  // 0+491-KKP is 0+491, 23-KKP is 23

}  // namespace fieldor
