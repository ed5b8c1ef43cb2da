#pragma once
#include "APPS/Fieldor/stations/RecordedStation.h"

// The position of an instrument that stands on an unknown point, from what it read towards known ones.
namespace fieldor {

struct StationReference {
    double X, Y;
    double D = 0;  // horizontal, not reduced to the map plane; 0: not measured
    std::optional<Angle> Dir = {};
    double Md = 0;  // a-priori errors
    Angle Mk = {};
};
using StationReferences = std::vector<StationReference>;

struct FreeStation {
    double X, Y;
    double mp, m0;
    double H = 0, mH = 0;  // 0: not known
    bool fits = true;      // the references: none of them is another point
};

// Approximate positions. Nothing: too few observations, or they don't fix one.
//
// From directions and distances to two or more points. What was read towards one point on two occasions becomes one
// reference: the first that lacks something is completed from the other.
std::optional<PointXY> ComputeStationByHelmert(const TSetup& setup, StationReferences& refs);
// From the three directions that fix it best.
std::optional<PointXY> ComputeStationByResection(const StationReferences& refs);
// From the first two distances, to the right of the way between their points. It may as well lie to the left.
std::optional<PointXY> ApproxStationByLinearIntersection(const StationReferences& refs);

// Least squares of all distances and of the angles from the first direction. Nothing: these don't fix the station.
std::optional<FreeStation> AdjustFreeStation(const TSetup& setup, const StationReferences& refs, PointXY approximate);
// The same, and the user hears of references that contradict each other: one was misread, or has a wrong coordinate.
// Nothing, and told: they contradict each other too much, or are too few.
std::optional<FreeStation> AdjustOrTell(Session& session, const StationReferences& refs, PointXY approximate);

void TellNotStored(Session& session);  // they do so by metres

// All of it for a recorded station. Tells how exact it is, or why there is no result.
std::optional<FreeStation> ComputeFreeStation(const StationTask& task);
std::optional<FreeStation> ComputeFreeStationXYH(const StationTask& task);

}  // namespace fieldor
