#pragma once
#include "APPS/Fieldor/core/tasks/RowContents.h"
#include "APPS/Fieldor/stations/RecordedStation.h"

// A run of recorded stations turned into the task of a traverse or of a levelling line.
namespace fieldor {

struct RunTask {
    QString start, end;             // the points before the first station and behind the last one, or the stations
    std::vector<RowContents> rows;  // of DETAIL
    QString missing;                // why they end before the run does; empty: they don't
    bool bothWays = false;          // some legs of a levelling line were measured from both their ends
    QStringList doubts = {};        // "1-2 (0.125 m)": means of what can't all be right
    QStringList takenAsLevel = {};  // "1-2": sides that were measured along the slope, and can't be reduced
};

// Of two stations or more. Sides are the means of both directions. `start`: the reference behind the first station. No
// `end`: the last station sees no other reference.
RunTask TraverseOf(const TSetup& setup, const std::vector<RecordedStation>& run, const QString& start);
// From station to station.
RunTask TrigLineOf(const TSetup& setup, const std::vector<RecordedStation>& run);
// Each station stands between two points. Nothing but `missing`: the first two have no common target.
RunTask TrigLineFromMiddle(const TSetup& setup, const std::vector<RecordedStation>& run);

}  // namespace fieldor
