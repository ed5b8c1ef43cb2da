#pragma once
#include <optional>

#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// A row of a task, or its header, as a computation reads it. Empty is not zero.
class TaskValues {
public:
    TaskValues(platform::Table& row, const TSetup& setup) : fRow(row), fSetup(setup) {}

    std::optional<double> Number(const char* column) const { return fRow[QString::fromLatin1(column)].Number(); }
    double OrZero(const char* column) const { return Number(column).value_or(0); }
    Angle AngleOf(const char* column) const { return AngleToRad(fSetup, OrZero(column)); }  // empty: 0
    QString Text(const char* column) const { return fRow[QString::fromLatin1(column)].Text(); }
    // X and Y with that digit; nothing when both are empty.
    std::optional<PointXY> Point(int digit) const;
    // Through the points with these digits, shifted and turned by the values of the columns.
    LineFields Line(int from, int to, const char* offset, const char* turn) const;

    const TSetup& Setup() const { return fSetup; }

private:
    std::optional<double> At(QChar letter, int digit) const { return fRow[letter + QString::number(digit)].Number(); }

    platform::Table& fRow;
    const TSetup& fSetup;
};

}  // namespace fieldor
