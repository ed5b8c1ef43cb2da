#pragma once
#include "APPS/Fieldor/core/services/Setup.h"
#include "PLATFORM/text/Angle.h"

namespace fieldor {

using platform::Angle;

// The units in which angles are typed, stored and shown, numbered as the option `jk` numbers them.
// Dms packs degrees, minutes and seconds into one number: 90.3015 is 90°30′15″.
enum class AngleUnit { Dms, Gon, Degrees, Radians };

AngleUnit UnitOfAngles(const TSetup& setup);

Angle AngleToRad(AngleUnit unit, double value);
inline Angle AngleToRad(const TSetup& setup, double value) { return AngleToRad(UnitOfAngles(setup), value); }

// Packed seconds are rounded to hundredths, so that a right angle is 90, not 89.5959999.
double RadToAngle(AngleUnit unit, Angle angle);
inline double RadToAngle(const TSetup& setup, Angle angle) { return RadToAngle(UnitOfAngles(setup), angle); }

// A packed angle as it is shown with so many decimals: 12.29596 gives 12.3000, never 12.2960.
double RoundDms(int decimals, double packed);

// Whether anybody can have read it: packed minutes and seconds are less than 60.
bool IsReading(AngleUnit unit, double value);

// Readings of the vertical circle, whose zero (`m0v`) and index error (`dm0v`) the options hold, in either face.
bool IsFaceTwo(const TSetup& setup, double reading);
Angle VertAngleToElev(const TSetup& setup, double reading);
double ElevToVertAngle(const TSetup& setup, Angle elevation);              // in face one
double VertAngleIn(const TSetup& to, const TSetup& from, double reading);  // the same one by other options

// The same direction in [0, 2π).
Angle FullCircle(Angle angle);

// The direction of a vector, in [-π/2, 3π/2); π/2 when both are 0.
Angle ArcTanYX(double y, double x);

struct AzimuthMean {
    Angle mean;        // in [0, 2π)
    Angle difference;  // from the first to the second, in [-π, π]
};

// The mean also of directions on either side of north.
AzimuthMean MeanAzimuth(Angle a1, Angle a2);

}  // namespace fieldor
