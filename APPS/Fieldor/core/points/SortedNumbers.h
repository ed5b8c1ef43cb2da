#pragma once
#include <QStringList>
#include <algorithm>

#include "APPS/Fieldor/core/points/PointNumbers.h"

namespace fieldor {

inline QStringList SortedNumbers(QStringList points) {
    std::ranges::sort(points, [](const QString& a, const QString& b) { return ComparePktNr(a, b) < 0; });
    return points;
}

}  // namespace fieldor
