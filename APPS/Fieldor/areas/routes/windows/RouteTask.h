#pragma once
#include "APPS/Fieldor/areas/routes/RouteAxis.h"
#include "APPS/Fieldor/core/tasks/TaskValues.h"

namespace fieldor {

class Session;

// The curve of a task: the vertex N2 between N1 and N3, its radius in F1. Fails with a word for the user.
std::expected<RouteCurve, QString> CurveOf(const TaskValues& task);
std::expected<RouteAxis, QString> AxisOf(const TaskValues& task);

// The lines and the table of one curve.
void PrintArcReport(Session& session, const TaskValues& task);

}  // namespace fieldor
