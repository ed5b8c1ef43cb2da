#pragma once
#include <array>
#include <cstdint>
#include <vector>

#include "APPS/Fieldor/network/observations/Misfit.h"

// The same quantity observed more than once.
namespace fieldor {

struct RepeatedRow {
    std::int64_t id;
    QString Nr, Nr1, Nr2;         // plain numbers
    std::array<double, 2> value;  // of angles the first, radians; of GPS vectors both
    bool isLeftOut = false;
};

struct MeanOfRows {
    std::vector<std::int64_t> rows;  // two or more; it is observed as in the first one
    std::array<double, 2> value;
    double apart = 0;  // the farthest ones: metres, or radians
};
// Sides, angles and GPS vectors, also those observed the other way round. Rows left out don't count.
std::vector<MeanOfRows> AverageRows(ObservationKind kind, const std::vector<RepeatedRow>& rows);

// Height differences from one point to another, as long as they differ from their mean by no more than `tolerance`.
// Those of 0 hold no value, and give way to others.
std::vector<MeanOfRows> AverageHeightDiffs(const std::vector<RepeatedRow>& rows, double tolerance);

struct RepeatedDirection {
    QString nr;
    std::optional<Angle> direction;
    std::optional<double> distance;
};
struct MeanOfDirections {
    std::vector<int> rows;  // places; one or more
    std::optional<Angle> direction;
    std::optional<double> distance;
};
// The rows of one set that go to the same point and differ from their mean by no more than the limits, in the order of
// their first rows. Directions on either side of the circle's zero stay apart.
std::vector<MeanOfDirections> AverageRepeatedObservations(const std::vector<RepeatedDirection>& rows, double maxD,
                                                          Angle maxHz);

// Each pair of rows with the same numbers in the same order, as places in `rows`.
std::vector<std::pair<int, int>> FindDuplicates(const std::vector<RepeatedRow>& rows);

}  // namespace fieldor
