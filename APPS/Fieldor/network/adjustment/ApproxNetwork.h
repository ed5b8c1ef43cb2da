#pragma once
#include "APPS/Fieldor/network/adjustment/NetworkObservations.h"

// Where the points of a network lie, near enough for the adjustment to start from.
namespace fieldor {

struct Approximation {
    std::vector<Punkt> computed;  // in the order in which they were found
    QStringList missing;          // no observation leads to them from known points
};

// Points without a position, or a height, are computed like those that the job doesn't have at all. Positions come from
// polar shots first; where these don't lead on, from free stations with distances, from intersections, from two
// distances that place a point between two known ones, and last from resections.
Approximation ApproxCoordinates(const TSetup& setup, const PlaneObservations& observations,
                                const NetworkPoints& points);
Approximation ApproxHeights(const HeightDiffs& observations, const NetworkPoints& points);

// The same for the open job: stores what its points lack, and tells which ones could not be computed. A control
// point gets no approximate height, at which it would stand fixed: the adjustment finds its height.
void ComputeApproxCoordinates(Session& session);
void ComputeApproxHeights(Session& session);

}  // namespace fieldor
