#pragma once
#include <expected>

#include "APPS/Fieldor/levelling/LevelLine.h"
#include "APPS/Fieldor/levelling/RowFault.h"

// The field book of a precise levelling: a row for each station, read in two series; whole units of the resolution with
// which the staff was read.
namespace fieldor {

// A station: the back sight on the point before, the forward sight on the row's point. Or, below its station, a point
// beside the line.
struct PreciseRow {
    QString nr;
    std::optional<double> back, ahead, side;     // series I
    std::optional<double> back2, ahead2, side2;  // series II

    bool IsSide() const { return !back && !back2 && (side || side2); }
    // The mean of the series that are complete.
    std::optional<double> Difference(double unitsPerMetre) const;
    std::optional<double> SeriesDifference(double unitsPerMetre) const;  // II less I; nothing without both
};

// Its columns in the job, by series.
namespace precise_row {
constexpr QStringView kBack = u"F1", kAhead = u"F2", kSide = u"F6";
constexpr QStringView kBack2 = u"F3", kAhead2 = u"F5", kSide2 = u"X";
}  // namespace precise_row

// Resolutions as tasks number them (TYP1). Nothing: not one of them.
std::optional<double> UnitsPerMetre(std::optional<double> resolution);

// Of a line with so many stations.
double AllowedMisclosure(int stations, std::optional<double> resolution);

// Of each row, II less I: of the station, or of the point beside the line.
std::vector<std::optional<double>> SeriesDifferences(const std::vector<PreciseRow>& rows, double unitsPerMetre);

// Fails at a station of which one reading is missing, and at a point beside the line without a station.
std::expected<LevelSights, RowFault> SightsOf(const std::vector<PreciseRow>& rows, double unitsPerMetre);

}  // namespace fieldor
