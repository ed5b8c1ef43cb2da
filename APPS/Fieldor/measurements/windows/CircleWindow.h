#pragma once
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/Circles.h"

// What the windows for points on circles have in common.
namespace fieldor {

inline constexpr char kNextCrossing[] = "OK, Następne przecięcie ?", kNextCalculation[] = "OK, Następne obliczenia ?";

// The columns of two computed points.
template <char first, char second>
std::expected<TaskOutcome, QString> OutcomeOf(const TwoPoints& found) {
    static constexpr char x1[] = {'X', first, 0}, y1[] = {'Y', first, 0};
    static constexpr char x2[] = {'X', second, 0}, y2[] = {'Y', second, 0};
    if (!found) return std::unexpected(found.error());
    const auto& [p1, p2] = *found;
    return TaskOutcome{{x1, p1.X}, {y1, p1.Y}, {x2, p2.X}, {y2, p2.Y}};
}

// A line as it was shifted and turned.
inline void DrawConstructed(SketchCalls& szkic, const TSetup& setup, const LineFields& fields) {
    if (const auto line = LineFromFields(setup, fields)) szkic.LineAz(line->X, line->Y, line->azimuth);
}

// A task of the line N1-N2 and a circle about N3, whose results stand in X4, Y4 and X5, Y5.
inline LineFields LineOf(const TaskValues& task) { return task.Line(1, 2, "F1", "F2"); }
inline Circle CircleOf(const TaskValues& task) { return {task.Point(3), task.OrZero("F3")}; }
inline void DrawLineAndCircle(SketchCalls& szkic, platform::Table& task) {
    TaskSketch sketch(szkic, task);
    sketch.Line(1, 2);
    sketch.Circle(3, u"F3");
    sketch.Point(1);
    sketch.Point(2);
    sketch.Point(3, 0);
    sketch.Result(u"Nr1", 4);
    sketch.Result(u"Nr2", 5);
}

// Its report; `first` and `second` are the lines of the results.
inline std::vector<TaskReportLine> LineAndCircleReport(const char* title, const char* first, const char* second) {
    return {{title},
            {""},
            Framed("| NUMERY  PUNKTÓW |    WSP. X    |    WSP. Y    |PRZ./OBRÓT/PR. |",
                   {{"|Pocz. %10s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
                    {"|Kon.  %10s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
                    kReportRule,
                    {"|Okrąg %10s |%13s |%13s |%14s |", {"N3", "X3", "Y3", "F3"}},
                    kReportRule,
                    {first, {"#Nr1", "X4", "Y4"}},
                    {second, {"#Nr2", "X5", "Y5"}}}),
            {""}};
}

// The report of a task of two circles about N1 and N2, whose results stand in X3, Y3 and X4, Y4.
inline std::vector<TaskReportLine> TwoCirclesReport(const char* title, const char* first, const char* second) {
    return {{title},
            {""},
            Framed("| NUMERY  PUNKTÓW   |    WSP. X    |    WSP. Y    | PROMIENIE OKR.|",
                   {{"|Okrąg 1 %10s |%13s |%13s |%14s |", {"N1", "X1", "Y1", "F1"}},
                    {"|Okrąg 2 %10s |%13s |%13s |%14s |", {"N2", "X2", "Y2", "F2"}},
                    kReportRule,
                    {first, {"#Nr1", "X3", "Y3"}},
                    {second, {"#Nr2", "X4", "Y4"}}}),
            {""}};
}

}  // namespace fieldor
