#pragma once
#include "APPS/Fieldor/core/tasks/TaskValues.h"

namespace fieldor {

class Formats;
class Session;

// A station that the header of a task ties to one or two known points: N1 the station, N2 and N3 the points, F2 and F3
// the directions read towards them.
struct HeaderOrientation {
    Angle Ori;                        // turns a direction into an azimuth
    double d1;                        // to the known points, on the terrain
    std::optional<double> d2;         // nothing: there is only one
    std::optional<Angle> difference;  // of the orientation by the second point from that by the first
};
// Fails with a word for the user.
std::expected<HeaderOrientation, QString> OrientHeader(const TaskValues& header);
// The word for the user when they differ by so much, in the unit of the task. Empty: they don't.
QString DeviationOver(double limit, const Formats& format, platform::Table& header);

// A row of such a task that lacks a reading goes on showing its former coordinates, also in the report.
void TellFormerCoordinates(Session& session, platform::Table& row);

}  // namespace fieldor
