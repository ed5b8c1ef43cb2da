#pragma once
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/data/Table.h"

// How a recorded station lies in the job: one task, and a row for each sight.
namespace fieldor {

namespace station_book {

// The task.
constexpr QStringView kStation = u"N1", kInstrumentHeight = u"F1", kX = u"X1", kY = u"Y1", kH = u"H1";
constexpr QStringView kWithoutHeights = u"Nr4", kHorizontal = u"Typ1", kHeightDifferences = u"Typ2";
// Where its references have placed it.
constexpr QStringView kPositionError = u"F2", kHeightError = u"F3", kUnitError = u"Nr5";

// A row. `kVertical` is a reading of the circle, or a height difference.
constexpr QStringView kTarget = u"Nr", kCode = u"Nr1", kType = u"Type";
constexpr QStringView kDirection = u"F1", kDistance = u"F2", kVertical = u"F3", kTargetHeight = u"F4";
constexpr QStringView kAside = u"F5", kAlong = u"F6";  // see TargetReading
constexpr QStringView kCorrectionX = u"F7", kCorrectionY = u"F8", kCorrectionH = u"F9";

}  // namespace station_book

// The task on which a table stands.
class StationHeader {
public:
    explicit StationHeader(platform::Table& task) : fTask(task) {}

    QString Nr() const { return PktNrOf(fTask[station_book::kStation].Text()); }
    std::optional<double> Hi() const { return fTask[station_book::kInstrumentHeight].Number(); }
    bool GivesHeights() const { return fTask[station_book::kWithoutHeights].Text() != u"1"; }
    bool IsHorizontal() const { return fTask[station_book::kHorizontal].Integer() == 1; }  // its distances are
    bool HasHeightDifferences() const { return fTask[station_book::kHeightDifferences].Integer() == 1; }
    bool IsFree() const { return !fTask[station_book::kPositionError].IsNull(); }  // placed by its references

private:
    platform::Table& fTask;
};

}  // namespace fieldor
