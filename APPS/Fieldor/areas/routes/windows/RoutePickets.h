#pragma once
#include <QString>
#include <optional>

#include "APPS/Fieldor/areas/routes/AlignmentElement.h"
#include "APPS/Fieldor/core/tasks/TaskValues.h"

namespace platform {
class Database;
}

// What the tasks of a job have set out along its routes.
namespace fieldor {

class TaskWindow;

// In the state of a picket's row: of the points beside it, by what is added to its number.
inline constexpr char kOffsets[] = "offsets";

struct RoutePlace {
    double chainage = 0;
    std::int64_t element = 0;  // the task; its chainages may count from 0 anew. 0: they are those of a whole route
    std::int64_t task = 0;
    double start = 0;  // of the task's chainages
    QString suffix;    // of a point beside its picket
};
// Of the picket with this number, or of the one beside which this point stands.
std::optional<RoutePlace> PlaceOnRoute(platform::Database& job, const QString& nr);

// These give the number of a picket, or of the point beside it that has the same suffix. Empty: there is none.
QString NextOnRoute(platform::Database& job, const RoutePlace& last);
QString FirstOnRoute(platform::Database& job, RoutePlace picket, double start);  // behind a chainage of its route
QString NextWithoutHeight(platform::Database& job, double chainage);             // behind that one of any route

std::optional<double> HeightOnCurve(platform::Database& job, const QString& nr);  // between a vertical curve's ends

// The arc of a route that has a task's centre (N1), from the end at which the task begins (N2).
struct RouteArc {
    double length = 0;
    double direction = 0;     // of chainages along it: 1 or -1. 0: the task has chainages of its own
    Turn turn = Turn::Right;  // from there
};
std::optional<RouteArc> ArcOfRoute(platform::Database& job, const TaskValues& task);
// For the user, where the task turns the other way; empty: nothing speaks against it.
QString DoubtAboutArc(TaskWindow& window);

}  // namespace fieldor
