#pragma once
#include <optional>
#include <vector>

// Levelling lines of every kind: from each station of the instrument one looks back to the point where the line has
// got to and ahead to the next one. Metres.
namespace fieldor {

// How much higher a point lies than the one of the back sight.
struct LevelSight {
    int station;  // from 0
    bool ahead;   // the line goes on from this point; otherwise it lies beside the line
    double dH;
};
using LevelSights = std::vector<std::optional<LevelSight>>;  // by the rows of a task; nothing: the row has none

int CountStations(const LevelSights& sights);      // those that led on
double LineDifference(const LevelSights& sights);  // from the first point to the last

// Each station's share of a misclosure, in steps as heights with `ndigh` decimals are shown.
std::vector<double> SpreadMisclosure(int stations, double misclosure, int ndigh);

// By row. `corrections`: of each station's difference; may be empty.
std::vector<std::optional<double>> LineHeights(double start, const LevelSights& sights,
                                               const std::vector<double>& corrections = {});

}  // namespace fieldor
