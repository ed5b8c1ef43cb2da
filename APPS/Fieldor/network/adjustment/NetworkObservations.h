#pragma once
#include <QHash>

#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/network/observations/ObservationReader.h"

namespace fieldor {

class Session;

// All directions measured at one set-up.
struct DirectionSet {
    QString nr;                    // of the station
    std::optional<StanT> station;  // nothing: it, or every target, has no coordinates yet
    std::vector<DirectionObs> directions;
};

// What the job holds for the plane network.
struct PlaneObservations {
    std::vector<UncertainPointObs> uncertain;
    std::vector<GpsVectorObs> vectors;
    std::vector<SideObs> sides;
    std::vector<AngleObs> angles;
    std::vector<AzimuthObs> azimuths;
    std::vector<DirectionSet> sets;
};
using HeightDiffs = std::vector<HeightDiffObs>;

// Those points that observations name and the job has, by their numbers. Those of type -1 are adjusted.
using NetworkPoints = QHash<QString, Punkt>;

PlaneObservations ReadPlaneObservations(Session& session);
HeightDiffs ReadHeightDiffs(Session& session);
// The angles and sides of a traverse.
struct TraverseObservations {
    PlaneObservations observations;
    QStringList known;  // the points to which it is tied
};
// By the key of its task.
TraverseObservations ReadTraverse(Session& session, std::int64_t task);
NetworkPoints FindPointsOf(Session& session, const PlaneObservations& observations);
NetworkPoints FindPointsOf(Session& session, const HeightDiffs& observations);
// Where they were given, also once their adjusted places were stored.
NetworkPoints FindUncertainPoints(Session& session);

}  // namespace fieldor
