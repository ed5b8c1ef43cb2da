#pragma once
#include "APPS/Fieldor/core/session/Session.h"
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

// A point by its number column and the digit of its coordinates.
inline void DrawPoint(SketchCalls& szkic, platform::Table& task, const char* number, char16_t digit, int type) {
    szkic.PktXY(task[QString::fromLatin1(number)], task[QString(u'X') + digit], task[QString(u'Y') + digit], type);
}

// A line as it was shifted and turned.
inline void DrawConstructed(SketchCalls& szkic, const TSetup& setup, const LineFields& fields) {
    if (const auto line = LineFromFields(setup, fields)) szkic.LineAz(line->X, line->Y, line->azimuth);
}

// A task of the line N1-N2 and a circle about N3, whose results stand in X4, Y4 and X5, Y5.
inline void DrawLineAndCircle(SketchCalls& szkic, platform::Table& task) {
    szkic.LineXY(task[u"X1"], task[u"Y1"], task[u"X2"], task[u"Y2"]);
    szkic.OkragXY(task[u"X3"], task[u"Y3"], task[u"F3"]);
    DrawPoint(szkic, task, "N1", u'1', 1);
    DrawPoint(szkic, task, "N2", u'2', 1);
    DrawPoint(szkic, task, "N3", u'3', 0);
    DrawPoint(szkic, task, "Nr1", u'4', 0);
    DrawPoint(szkic, task, "Nr2", u'5', 0);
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
