#pragma once
#include <expected>

#include "APPS/Fieldor/levelling/LevelLine.h"
#include "APPS/Fieldor/levelling/RowFault.h"

// The field book of a technical levelling: whole millimetres, read on one staff.
namespace fieldor {

// One row. At a turning point it holds the forward sight and then the back sight of the next station.
struct StaffRow {
    QString nr;
    std::optional<double> back, side, ahead;
};

// Its columns in the job. The computation writes the correction.
namespace staff_row {
constexpr QStringView kBack = u"F1", kAhead = u"F2", kSide = u"F3", kCorrection = u"F5";
}

// What was read with the instrument standing still. Rows are named by their places.
struct StaffStation {
    double back;
    std::vector<int> sides = {};
    int ahead = -1;  // -1: the line doesn't go on from here
    int backRow = 0;
};

// Fails at a sight without a back sight of its station, and at a back sight that nothing was read from although the
// line goes on: the heights would be those of other points.
std::expected<std::vector<StaffStation>, RowFault> StationsOf(const std::vector<StaffRow>& rows);
std::expected<LevelSights, RowFault> SightsOf(const std::vector<StaffRow>& rows);

// The rows of the back sights of stations within the line from which only points beside it were read. Either the next
// station looks back on the same point, as SightsOf takes it, or a forward sight is missing: the book doesn't tell.
std::vector<int> StationsWithoutForwardSight(const std::vector<StaffStation>& stations);

// The same line measured from its end to the point `start`, where it began.
std::expected<std::vector<StaffRow>, RowFault> Reversed(const std::vector<StaffRow>& rows, const QString& start);

// The standard error of the point that a station leads to. It grows from a known point on; `stations`: how many there
// are up to a known end.
double HeightError(int station, std::optional<int> stations);

double AllowedMisclosure(double kilometres);

// Two readings that give this difference; the lower one is `reading`.
struct StaffPair {
    double back, ahead;
};
StaffPair ReadingsFor(double dH, int reading);

}  // namespace fieldor
