#include "APPS/Fieldor/core/tasks/TaskValues.h"

namespace fieldor {

std::optional<PointXY> TaskValues::Point(int digit) const {
    const auto x = At(u'X', digit), y = At(u'Y', digit);
    if (!x && !y) return {};
    return PointXY{x.value_or(0), y.value_or(0)};
}

LineFields TaskValues::Line(int from, int to, const char* offset, const char* turn) const {
    return {At(u'X', from), At(u'Y', from), At(u'X', to), At(u'Y', to), OrZero(offset), AngleOf(turn)};
}

}  // namespace fieldor
