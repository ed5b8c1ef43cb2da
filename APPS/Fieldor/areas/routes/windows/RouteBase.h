#pragma once
#include "APPS/Fieldor/areas/routes/AlignmentElement.h"
#include "APPS/Fieldor/core/tasks/windows/TaskDescription.h"

namespace fieldor {

// The two points that a task's element is given by: N1 and N2.
struct RouteBase {
    PointXY first, second;
    double length = 0;       // between them, in the terrain
    double planeLength = 0;  // and on the map
};

// Fails with a word for the user.
std::expected<RouteBase, QString> RouteBaseOf(const TaskValues& task);

// Which way a task turns: Typ1 is 1 for a turn to the left.
inline Turn TurnOf(const TaskValues& task) { return task.Choice("Typ1") == 1 ? Turn::Left : Turn::Right; }

// An arc around N1 from N2 on. Its radius becomes the computed column R.
std::expected<TaskOutcome, QString> CheckArc(const TaskValues& task);

// A clothoid from N1, with N2 on its tangent, its length in F1 and its last radius in F2.
std::optional<AlignmentElement> ClothoidOf(const TaskValues& task);
std::expected<TaskOutcome, QString> CheckClothoid(const TaskValues& task);
// For the user, where it would end at a known point if it turned the other way; empty: nothing speaks against it.
QString DoubtAboutClothoid(TaskWindow& window);

inline const TaskColumn kArcTurn = {
    .name = "Typ1", .caption = "Zwrot", .kind = kChoice, .items = {"Zgodnie z ruchem wskazówek zegara", "Przeciwnie"}};
inline const TaskColumn kClothoidTurn = {
    .name = "Typ1", .caption = "Zwrot", .kind = kChoice, .items = {"W prawo od stycznej", "W lewo od stycznej"}};

// Conditions of report lines.
inline bool TurnsLeft(const TaskValues& task) { return TurnOf(task) == Turn::Left; }
inline bool TurnsRight(const TaskValues& task) { return TurnOf(task) == Turn::Right; }
inline const TaskReportLine kArcOffsets = {"Domiary są dodatnie na zewnątrz łuku, a ujemne do środka"};
// Such offsets are to the right of the way elsewhere.
inline std::vector<TaskColumn> WithOffsetsOutside(std::vector<TaskColumn> rows) {
    for (TaskColumn& column : rows)
        if (column.caption == std::string_view("Domiar")) column.caption = "Domiar na zewn.", column.width = 14;
    return rows;
}
// The rows of known points that are projected.
inline const std::vector<TaskColumn> kProjectedRows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
                                                       {"X", "X", kDist, true, 12},
                                                       {"Y", "Y", kDist, true, 12},
                                                       {"F1", "Bieżąca", kDist, true},
                                                       {"F2", "Domiar", kDist, true}};

std::vector<TaskReportLine> ClothoidReport(const char* title);

// Both points, and those of all rows.
void DrawPoints(SketchCalls& szkic, TaskWindow& window, int typeOfFirst);
void DrawArc(SketchCalls& szkic, TaskWindow& window);
void DrawClothoid(SketchCalls& szkic, TaskWindow& window);

}  // namespace fieldor
