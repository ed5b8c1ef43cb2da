#include "APPS/Fieldor/core/geometry/Angles.h"

#include <algorithm>
#include <cmath>

#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr double kPi = std::numbers::pi;

double SecondsOf(double packed) {
    const double value = std::abs(packed);
    const double degrees = std::floor(value);
    const double rest = (value - degrees) * 100;
    // 0.29 * 100 is a hair below 29.
    const double minutes = std::floor(rest + 1e-9);
    const double seconds = std::max(0.0, (rest - minutes) * 100);
    return std::copysign(degrees * 3600 + minutes * 60 + seconds, packed);
}

double Pack(double seconds) {
    const double value = std::abs(seconds);
    const double degrees = std::floor(value / 3600);
    const double minutes = std::floor((value - degrees * 3600) / 60);
    const double rest = value - degrees * 3600 - minutes * 60;
    return std::copysign(degrees + minutes / 100 + rest / 10000, seconds);
}

}  // namespace

AngleUnit UnitOfAngles(const TSetup& setup) {
    return setup.jk >= 0 && setup.jk <= 2 ? AngleUnit(setup.jk) : AngleUnit::Radians;
}

Angle AngleToRad(AngleUnit unit, double value) {
    switch (unit) {
        case AngleUnit::Dms:
            return Angle::FromDegrees(SecondsOf(value) / 3600);
        case AngleUnit::Gon:
            return Angle::FromGon(value);
        case AngleUnit::Degrees:
            return Angle::FromDegrees(value);
        case AngleUnit::Radians:
            break;
    }
    return Angle::FromRadians(value);
}

double RadToAngle(AngleUnit unit, Angle angle) {
    switch (unit) {
        case AngleUnit::Dms:
            return Pack(std::round(angle.Degrees() * 360000) / 100);
        case AngleUnit::Gon:
            return angle.Gon();
        case AngleUnit::Degrees:
            return angle.Degrees();
        case AngleUnit::Radians:
            break;
    }
    return angle.Radians();
}

double RoundDms(int decimals, double packed) {
    const double seconds = SecondsOf(packed);
    switch (decimals) {
        case 0:
            return platform::DecimalRound(seconds / 3600, 0);
        case 1:
            return Pack(platform::DecimalRound(seconds / 600, 0) * 600);
        case 2:
            return Pack(platform::DecimalRound(seconds / 60, 0) * 60);
        default:
            return Pack(platform::DecimalRound(seconds, decimals - 4));
    }
}

bool IsReading(AngleUnit unit, double value) {
    return unit != AngleUnit::Dms || std::abs(RoundDms(8, value) - value) < 1e-8;
}

bool IsFaceTwo(const TSetup& setup, double reading) {
    constexpr double kHair = 1e-9;  // 200 gon in radians may come out a little above π
    const double angle = AngleToRad(setup, reading).Radians();
    if (setup.m0v == 1) return angle > kPi / 2 + kHair && angle < 3 * kPi / 2 - kHair;
    return angle > kPi + kHair;
}

Angle VertAngleToElev(const TSetup& setup, double reading) {
    const double angle = AngleToRad(setup, reading).Radians() - setup.dm0v / 2;
    const bool second = IsFaceTwo(setup, reading);
    if (setup.m0v == 1) return Angle::FromRadians(second ? kPi - angle : std::remainder(angle, 2 * kPi));
    return Angle::FromRadians(kPi / 2 - (second ? 2 * kPi - angle : angle));
}

double ElevToVertAngle(const TSetup& setup, Angle elevation) {
    const Angle reading = setup.m0v == 1 ? elevation : Angle::FromRadians(kPi / 2) - elevation;
    return RadToAngle(setup, FullCircle(reading + Angle::FromRadians(setup.dm0v / 2)));
}

double VertAngleIn(const TSetup& to, const TSetup& from, double reading) {
    const bool sameZero = (to.m0v == 1) == (from.m0v == 1);
    if (sameZero && to.dm0v == from.dm0v && UnitOfAngles(to) == UnitOfAngles(from)) return reading;
    const Angle angle = AngleToRad(from, reading) - Angle::FromRadians(from.dm0v / 2);
    return RadToAngle(to,
                      FullCircle((sameZero ? angle : Angle::FromGon(100) - angle) + Angle::FromRadians(to.dm0v / 2)));
}

Angle FullCircle(Angle angle) {
    const double a = std::fmod(angle.Radians(), 2 * kPi);
    const double positive = a < 0 ? a + 2 * kPi : a;
    return Angle::FromRadians(positive < 2 * kPi ? positive : 0);
}

Angle ArcTanYX(double y, double x) {
    if (x == 0) return Angle::FromRadians(y < 0 ? -kPi / 2 : kPi / 2);
    const double a = std::atan2(y, x);
    return Angle::FromRadians(x < 0 && a < 0 ? a + 2 * kPi : a);
}

AzimuthMean MeanAzimuth(Angle a1, Angle a2) {
    const Angle first = FullCircle(a1);
    const double difference = std::remainder((FullCircle(a2) - first).Radians(), 2 * kPi);
    return {FullCircle(first + Angle::FromRadians(difference / 2)), Angle::FromRadians(difference)};
}

}  // namespace fieldor
