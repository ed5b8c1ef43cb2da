#include "APPS/Fieldor/core/data/OwnSetup.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

constexpr char kSetup[] = "setup";
enum Place { kUnit, kZero, kSystem };

QVariantList ValuesOf(const TSetup& setup) { return {setup.jk, setup.m0v, setup.nr_strefy}; }
QVariantList SetupOf(platform::Table& task) { return StateOf(task, kSetup).toList(); }

}  // namespace

OwnSetup::OwnSetup(TSetup& setup, platform::Table& task, Of what)
    : fUnitBefore(sUnitOfJob), fUnit(setup.jk), fZero(setup.m0v), fSystem(setup.nr_strefy) {
    sUnitOfJob = UnitOfJob(setup);
    if (what == Nothing) return;
    const QVariantList own = SetupOf(task);
    if (own.isEmpty()) return;
    setup.jk = own[kUnit].toInt();
    setup.m0v = own.value(kZero).toInt();
    if (what == ReadingsAndSystem) setup.nr_strefy = own.value(kSystem).toInt();
}

bool HasSetup(platform::Table& task) { return !SetupOf(task).isEmpty(); }
void ForgetSetup(platform::Table& task) { SetStateOf(task, kSetup, {}); }
void KeepSetup(platform::Table& task, const TSetup& setup) { SetStateOf(task, kSetup, ValuesOf(setup)); }

void KeepSystem(platform::Table& task, const TSetup& setup) {
    QVariantList own = SetupOf(task);
    if (own.size() <= kSystem) return;
    own[kSystem] = setup.nr_strefy;
    SetStateOf(task, kSetup, own);
}

bool HasOtherReadings(platform::Table& task, const TSetup& setup) {
    const QVariantList own = SetupOf(task);
    return !own.isEmpty() && (own[kUnit] != setup.jk || own.value(kZero) != setup.m0v);
}

AngleUnit UnitOfTask(platform::Table& task, const TSetup& setup) {
    TSetup own;
    own.jk = SetupOf(task).value(kUnit, setup.jk).toInt();
    return UnitOfAngles(own);
}

void KeepSetupWhereNone(platform::Database& job, const TSetup& setup, std::optional<std::int64_t> task) {
    job.Writing();
    job.Sql(
           "update MASTER set State = json_set(coalesce(State, '{}'), '$.setup', json_array(?1, ?2, ?3)) "
           "where json_extract(State, '$.setup') is null and (Type not like '+%' or Type = '+KR') "
           "and ID = coalesce(?4, ID)")
        .Bind(1, std::int64_t(setup.jk))
        .Bind(2, std::int64_t(setup.m0v))
        .Bind(3, std::int64_t(setup.nr_strefy))
        .Bind(4, task ? platform::Value(*task) : platform::Value())
        .Run();
    job.Changed(u"MASTER", 0, false);
}

}  // namespace fieldor
