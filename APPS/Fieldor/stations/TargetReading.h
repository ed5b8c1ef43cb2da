#pragma once
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// What an instrument read towards one target, in the units of the job. Empty is not zero.
struct TargetReading {
    bool isHorizontal = false;        // the distance is; otherwise it was measured along the slope
    bool isHeightDifference = false;  // `vertical` is one, in metres, and no reading of the circle
    std::optional<double> direction = {}, distance = {}, vertical = {}, targetHeight = {};
    // The point lies so far to the right of what was aimed at, and behind it.
    double aside = 0, along = 0;

    bool IsImpossible() const;    // rises by more than its slope is long
    bool IsTakenAsLevel() const;  // measured along the slope, without a vertical reading to reduce it
};
// From the rows on which the two tables stand: the station's task and one of its observations.
TargetReading ReadTarget(platform::Table& station, platform::Table& row);

// Towards the point itself. Nothing without a measured distance.
std::optional<double> GetHorizontalDistance(const TSetup& setup, const TargetReading& reading);
// As read in face one, in whichever it was. Nothing without a direction; a distance is only needed beside `aside`.
std::optional<Angle> GetObservedDirection(const TSetup& setup, const TargetReading& reading);
// From the instrument's axis to what was aimed at. Nothing without a vertical reading and a distance.
std::optional<double> GetObservedHeightDifference(const TSetup& setup, const TargetReading& reading);

// The same readings as face one would have given them.
TargetReading InFaceOne(const TSetup& setup, TargetReading reading);
// Towards the point itself: without `aside` and `along`.
TargetReading ToThePoint(const TSetup& setup, const TargetReading& reading);
// What the vertical circle reads towards something that is `dh` higher than the instrument's axis, `d` level metres
// away. GetObservedHeightDifference gives `dh` back.
double VerticalReadingTo(const TSetup& setup, double dh, double d);
// The way along the slope that belongs to `d` level metres and the vertical reading.
double SlopeDistance(const TSetup& setup, const TargetReading& reading, double d);

// The heights that the target height gives a point: a 0 in the field counts as "not measured" unless the options say
// otherwise.
bool GivesHeight(const TSetup& setup, const TargetReading& reading);

// A-priori errors of a point d metres away and dh higher. All that the height error assumes:
inline constexpr Angle kVerticalError = Angle::FromGon(0.002);
inline constexpr double kInstrumentHeightError = 0.005, kTargetHeightError = 0.005;
struct PicketErrors {
    double mp, mh;
};
PicketErrors ComputePicketErrors(const TSetup& setup, double d, double dh);

}  // namespace fieldor
