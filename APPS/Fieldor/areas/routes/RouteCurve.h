#pragma once
#include <QString>
#include <expected>

#include "APPS/Fieldor/areas/routes/AlignmentElement.h"

namespace fieldor {

// What is known of the curve at a vertex of a route: an arc between two clothoids, which may be of no length. Lengths
// are those of the terrain.
struct RouteCurve {
    PointXY before, vertex, after;  // on the tangents, in the direction of travel
    double radius = 0;
    double clothoid1 = 0, clothoid2 = 0;
    std::optional<double> arc;  // shares out the turn where the clothoids differ; otherwise it follows from the turn
    double scale = 1;           // map length / terrain length
};

struct MainPoints {
    PointXY centre, clothoidStart, arcStart, arcMiddle, arcEnd, clothoidEnd;
    Turn turn;
    Angle deflection;          // between the tangents
    double radius, arcLength;  // on the map
};

// Fails with a word for the user when the curve does not fit into the turn.
std::expected<MainPoints, QString> MainPointsOf(const RouteCurve& curve);

}  // namespace fieldor
