#pragma once
#include <QString>
#include <expected>
#include <optional>
#include <span>

namespace fieldor {

// What was measured across a crane track at one chainage, between two measuring lines beside it: from the left line to
// the left rail, between the rails, from the right rail to the right line.
struct RailStation {
    double x = 0;  // chainage
    std::optional<double> a, r, b;
    std::optional<double> Hl, Hp;  // heights of the left and right rail, or readings of a staff on them
    QString nr = {};
    bool IsComplete() const { return a && r && b; }
};

struct RailLine {
    double slope = 0, intercept = 0;
    double At(double x) const { return slope * x + intercept; }
};
struct RailFit {
    RailLine between;  // the distance of the measuring lines
    RailLine axis;     // the middle between the rails, from the left line
    double mp;         // the error of a rail's position
};
// Fails with a word for the user where the complete stations don't tell a line.
std::expected<RailFit, QString> FitRails(std::span<const RailStation> stations);

// The misclosure of a complete station, and where its rails lie, from the left line. The misclosure is shared equally
// by its three lengths; of an incomplete one, two lengths are enough.
struct RailPlace {
    std::optional<double> V, Yl, Yp;
};
RailPlace PlaceOfRails(const RailStation& station, const RailLine& between);

struct RailExtremes {
    std::optional<double> MaxHl, MaxHp, MinHl, MinHp;
};
RailExtremes ExtremesOf(std::span<const RailStation> stations);

// How far each rail must be raised to come to the level of its highest point, or of the highest of both.
enum class RailHeights { Heights, Readings };
struct RailPair {
    std::optional<double> left, right;
};
RailPair HighestOf(const RailExtremes& extremes, RailHeights kind, bool sameLevel);
RailPair LiftOf(const RailStation& station, const RailPair& highest, RailHeights kind);

}  // namespace fieldor
