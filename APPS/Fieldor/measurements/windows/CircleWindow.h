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

}  // namespace fieldor
