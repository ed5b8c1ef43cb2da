#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/levelling/Traverse.h"

// The task PLG as its window, its sketch and the adjustment read it.
namespace fieldor {

// The header. The references are sighted from the first point and from the last one.
namespace traverse_task {
constexpr QStringView kFirstReference = u"N1", kLastReference = u"N2", kTie = u"Typ2", kRightAngles = u"Typ1";
}

inline TraverseTie TieOf(const TaskValues& header) { return TraverseTie(header.Choice(traverse_task::kTie)); }
inline bool HasRightAngles(const TaskValues& header) { return header.Choice(traverse_task::kRightAngles) == 1; }
inline bool HasOrientation(const TaskValues& header) { return TieOf(header) != TraverseTie::PointsOnly; }
inline bool HasClosure(const TaskValues& header) {
    return TieOf(header) == TraverseTie::BothEnds || TieOf(header) == TraverseTie::EndPoint;
}
inline bool EndsOnKnownRow(TraverseTie tie) { return tie == TraverseTie::BothEnds || tie == TraverseTie::PointsOnly; }

// The known point of a row (its column Nr), whose coordinates come into the row. Nothing: there is none, and the user
// knows.
std::optional<Punkt> TakeKnownPoint(TaskWindow& window, int row, bool withHeight);

// What is typed next goes where the number is missing, and replaces no other.
void GoToFault(TaskWindow& window, const RowFault& fault);

void DrawTraverse(SketchCalls& szkic, TaskWindow& window);

// Adds the angles and sides to the observations of the adjustment, and marks the new points as those to be adjusted.
// False: the user didn't want to add them to what is there.
bool ExportTraverse(TaskWindow& window);

}  // namespace fieldor
