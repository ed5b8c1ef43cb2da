#pragma once
#include <compare>
#include <numbers>

namespace platform {

// An angle, whatever unit it was read in: gon, degrees and radians meet in one program.
class Angle {
public:
    constexpr Angle() = default;
    static constexpr Angle FromRadians(double v) { return Angle(v); }
    static constexpr Angle FromGon(double v) { return Angle(v * std::numbers::pi / 200); }
    static constexpr Angle FromDegrees(double v) { return Angle(v * std::numbers::pi / 180); }
    constexpr double Radians() const { return fRadians; }
    constexpr double Gon() const { return fRadians * 200 / std::numbers::pi; }
    constexpr double Degrees() const { return fRadians * 180 / std::numbers::pi; }

    constexpr Angle operator-() const { return Angle(-fRadians); }
    friend constexpr Angle operator+(Angle a, Angle b) { return Angle(a.fRadians + b.fRadians); }
    friend constexpr Angle operator-(Angle a, Angle b) { return Angle(a.fRadians - b.fRadians); }
    friend constexpr Angle operator*(Angle a, double k) { return Angle(a.fRadians * k); }
    friend constexpr auto operator<=>(Angle, Angle) = default;

private:
    explicit constexpr Angle(double radians) : fRadians(radians) {}
    double fRadians = 0;
};

}  // namespace platform
