#pragma once
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// The angle unit, the zero of the vertical circle and the coordinate system decide what the readings of a task mean,
// and the user may change them any time. So a task keeps those that it was typed and computed with. While one of these
// lives, they are the program's.
class OwnSetup {
public:
    enum Of { Nothing, Readings, ReadingsAndSystem };
    OwnSetup(TSetup& setup, platform::Table& task, Of what = Readings);
    ~OwnSetup() { sUnitOfJob = fUnitBefore; }
    OwnSetup(const OwnSetup&) = delete;

    // That of the options all the while, in which the observations for the adjustment stand.
    static bool IsInUse() { return sUnitOfJob.has_value(); }
    static AngleUnit UnitOfJob(const TSetup& setup) { return sUnitOfJob.value_or(UnitOfAngles(setup)); }

private:
    static inline std::optional<AngleUnit> sUnitOfJob;
    const std::optional<AngleUnit> fUnitBefore;
    QScopedValueRollback<int> fUnit, fZero, fSystem;
};
AngleUnit UnitOfTask(platform::Table& task, const TSetup& setup);

bool HasSetup(platform::Table& task);
void KeepSetup(platform::Table& task, const TSetup& setup);
void ForgetSetup(platform::Table& task);
void KeepSystem(platform::Table& task, const TSetup& setup);  // before all of the task is computed anew
bool HasOtherReadings(platform::Table& task, const TSetup& setup);
// Tasks that were made elsewhere, or by an older version, have no setup of their own yet. `task`: only that one.
void KeepSetupWhereNone(platform::Database& job, const TSetup& setup, std::optional<std::int64_t> task = {});

}  // namespace fieldor
