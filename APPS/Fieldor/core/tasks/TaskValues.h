#pragma once
#include <optional>

#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// A row of a task, or its header, as a computation reads it. Empty is not zero.
class TaskValues {
public:
    TaskValues(platform::Table& row, TSetup setup) : fRow(row), fSetup(std::move(setup)) {}

    std::optional<double> Number(QAnyStringView column) const { return fRow[column.toString()].Number(); }
    std::optional<Angle> AngleOf(QAnyStringView column) const;
    QString Text(QAnyStringView column) const { return fRow[column.toString()].Text(); }
    int Choice(QAnyStringView column) const;                               // of a list or a box; empty: the first
    std::optional<double> Positive(QAnyStringView column) const;           // a length or a radius, which 0 is not
    double Height(QAnyStringView column) const { return OrZero(column); }  // for a Punkt, where 0 is "not known"
    // Only for what is left empty when there is none (an offset, a first chainage, the height of an instrument), or for
    // a length that its formula refuses when it is 0. Never for a reading.
    double OrZero(QAnyStringView column) const { return Number(column).value_or(0); }
    Angle AngleOrZero(QAnyStringView column) const { return AngleToRad(fSetup, OrZero(column)); }
    // X and Y with that digit, or without one those of a row; nothing unless both are there.
    std::optional<PointXY> Point(int digit) const;
    std::optional<PointXY> Point() const;
    // Through the points with these digits, shifted and turned by the values of the columns.
    LineFields Line(int from, int to, QAnyStringView offset, QAnyStringView turn) const;

    const TSetup& Setup() const& { return fSetup; }
    TSetup Setup() && { return std::move(fSetup); }

private:
    std::optional<double> At(QChar letter, int digit) const { return fRow[letter + QString::number(digit)].Number(); }

    platform::Table& fRow;
    TSetup fSetup;
};

}  // namespace fieldor
