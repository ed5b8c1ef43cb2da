#pragma once
#include "APPS/Fieldor/areas/routes/RouteAxis.h"
#include "APPS/Fieldor/core/tasks/TaskValues.h"

namespace fieldor {

class Session;

// The curve of a task: the vertex N2 between N1 and N3, its radius in F1. Fails with a word for the user.
std::expected<RouteCurve, QString> CurveOf(const TaskValues& task);
std::expected<RouteAxis, QString> AxisOf(const TaskValues& task);

inline constexpr double kChainageRounding = 0.005;  // of chainages and lengths, as they are printed

inline bool HasUnequalClothoids(const TaskValues& task) { return task.Choice("Typ1") == 1; }
bool HasCurve(const TaskValues& task);  // otherwise it is a bend, or an end of the route
// What belongs to a vertex when the one before it has `chainage`: a curve counts from there, a bend has its own.
double ChainageFrom(double chainage, const TaskValues& task);
std::optional<double> ChainageOfVertex(const TaskValues& task);  // as the next vertex sees it

// The lines and the table of one curve.
void PrintArcReport(Session& session, const TaskValues& task);

}  // namespace fieldor
