#include "APPS/Fieldor/core/tasks/TaskValues.h"

namespace fieldor {

namespace {
std::optional<PointXY> Both(std::optional<double> x, std::optional<double> y) {
    if (!x || !y) return {};
    return PointXY{*x, *y};
}
}  // namespace

std::optional<Angle> TaskValues::AngleOf(QAnyStringView column) const {
    const auto value = Number(column);
    return value ? std::optional(AngleToRad(fSetup, *value)) : std::nullopt;
}

int TaskValues::Choice(QAnyStringView column) const {
    const double choice = OrZero(column);
    return std::abs(choice) < 1e6 ? int(choice) : 0;  // a damaged job may hold an infinite one
}

std::optional<double> TaskValues::Positive(QAnyStringView column) const {
    const auto value = Number(column);
    return value > 0 ? value : std::nullopt;
}

std::optional<PointXY> TaskValues::Point(int digit) const { return Both(At(u'X', digit), At(u'Y', digit)); }
std::optional<PointXY> TaskValues::Point() const { return Both(Number("X"), Number("Y")); }

LineFields TaskValues::Line(int from, int to, QAnyStringView offset, QAnyStringView turn) const {
    return {At(u'X', from), At(u'Y', from), At(u'X', to), At(u'Y', to), OrZero(offset), AngleOrZero(turn)};
}

}  // namespace fieldor
