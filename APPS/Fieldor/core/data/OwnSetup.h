#pragma once
#include <array>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// Some options decide the points of a task, and the user may change them any time. So a task keeps those that it was
// typed and computed with; OwnSetup.cpp has the table of them. While one of these lives, they are the program's.
class OwnSetup {
public:
    enum Of {
        Nothing = 0,
        Readings = 1,    // what they mean: kept until the user says in the task's window that they mean something else
        Reductions = 2,  // how the job computes: taken anew whenever all of the task is computed
        Rounding = 4,    // of results: taken anew only when the user computes the task himself
        ReadingsAndReductions = Readings | Reductions,
        All = Readings | Reductions | Rounding
    };
    OwnSetup(TSetup& setup, platform::Table& task, Of what = Readings);
    ~OwnSetup();
    OwnSetup(const OwnSetup&) = delete;

    // What angles mean by the options all the while: the observations for the adjustment, and those in files.
    static bool IsInUse() { return sOutermost; }
    static TSetup OfJob(const TSetup& setup);
    static AngleUnit UnitOfJob(const TSetup& setup) { return UnitOfAngles(OfJob(setup)); }

private:
    static inline const OwnSetup* sOutermost = nullptr;
    TSetup& fSetup;
    const Of fWhat;
    std::array<double, 12> fBefore;
};
AngleUnit UnitOfTask(platform::Table& task, const TSetup& setup);
AngleUnit UnitOfTask(const QString& state, const TSetup& setup);  // of a task that is no table's current one

// Their unit and zeros. In a task that differs in them, the same readings are other angles.
QStringList MeaningOfAngles(platform::Table& task, TSetup& setup);

bool HaveSameSetup(const TSetup& a, const TSetup& b);  // tasks are computed alike by both
bool HasSetup(platform::Table& task);
void KeepSetup(platform::Table& task, const TSetup& setup, int what = OwnSetup::All);
void ForgetSetup(platform::Table& task);
bool HasOtherReadings(platform::Table& task, const TSetup& setup);
QString OtherReadings(platform::Table& task, const TSetup& setup);  // their name; empty: they are those of the options
QStringList OtherReductions(platform::Table& task, const TSetup& setup);  // their names
// Tasks that were made elsewhere, or by an older version, have no setup of their own yet. They get one before options
// change. `task`: only that one.
void KeepSetupWhereNone(platform::Database& job, const TSetup& setup, std::optional<std::int64_t> task = {});

}  // namespace fieldor
