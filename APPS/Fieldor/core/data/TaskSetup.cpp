#include "APPS/Fieldor/core/data/TaskSetup.h"

#include <QJsonArray>
#include <cmath>
#include <limits>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

constexpr char kAngles[] = "angleUnit";  // and zero, and its error

struct Angles {
    int unit, zero;
    double error;  // of the zero, radians
    bool operator==(const Angles&) const = default;
};

Angles AnglesOf(const TSetup& setup) { return {setup.jk, setup.m0v, setup.dm0v}; }

void Set(TSetup& setup, const Angles& angles) {
    setup.jk = angles.unit;
    setup.m0v = angles.zero;
    setup.dm0v = angles.error;
}

// Without any of its own: those of the options.
Angles AnglesIn(const QString& state, const TSetup& setup) {
    struct Read {
        QString state;
        std::optional<Angles> own;
    };
    thread_local Read last;  // each row of a task asks several times
    if (last.state != state) {
        const QJsonArray own = JsonIn(state, kAngles).toArray();
        last = {state, {}};
        if (!own.isEmpty()) last.own = {own.at(0).toInt(), own.at(1).toInt(), own.at(2).toDouble()};
    }
    return last.own.value_or(AnglesOf(setup));
}

}  // namespace

TSetup SetupOf(platform::Table& task, const TSetup& options) {
    TSetup own = options;
    Set(own, AnglesIn(task[u"State"].Text(), options));
    return own;
}

Formats FormatsOf(platform::Table& task, const TSetup& options) { return {options, UnitOfTask(task, options)}; }

QStringList MeaningOfAngles(platform::Table& task, const TSetup& setup) {
    const Angles angles = AnglesIn(task[u"State"].Text(), setup);
    return {QString::number(angles.unit), QString::number(angles.zero), QString::number(angles.error, 'f', 7)};
}

bool HaveSameAngles(const TSetup& a, const TSetup& b) { return AnglesOf(a) == AnglesOf(b); }

bool HasSetup(platform::Table& task) { return StateOf(task, kAngles).isValid(); }

void KeepSetup(platform::Table& task, const TSetup& setup) {
    SetStateOf(task, kAngles, QVariantList{setup.jk, setup.m0v, setup.dm0v});
}

QString OtherReadings(platform::Table& task, const TSetup& setup) {
    const Angles typed = AnglesIn(task[u"State"].Text(), setup);
    const bool isOtherError = std::abs(typed.error - setup.dm0v) > 1e-8;  // the options file keeps eight decimals
    if (typed.unit == setup.jk && typed.zero == setup.m0v && !isOtherError) return {};
    TSetup own = setup;
    Set(own, typed);
    const QString name = QStringLiteral("Kąty: %1, %2").arg(AngleUnitName(own.jk), ZeroName(own.m0v));
    return isOtherError ? name + QStringLiteral(", błąd zera ") +
                              Formats(own).FloatToStrAngle(RadToAngle(own, Angle::FromRadians(own.dm0v)))
                        : name;
}

AngleUnit UnitOfTask(platform::Table& task, const TSetup& setup) { return UnitOfTask(task[u"State"].Text(), setup); }

AngleUnit UnitOfTask(const QString& state, const TSetup& setup) {
    TSetup own;
    own.jk = AnglesIn(state, setup).unit;
    return UnitOfAngles(own);
}

void KeepSetupWhereNone(platform::Database& job, const TSetup& setup, std::optional<std::int64_t> task) {
    using Id = std::numeric_limits<std::int64_t>;
    job.Writing();
    job.Sql(
           "update MASTER set State = json_set(coalesce(nullif(State, ''), '{}'), '$.angleUnit', json_array(?1, ?2, "
           "?3)) "
           "where json_extract(nullif(State, ''), '$.angleUnit') is null and (Type not like '+%' or Type = '+KR') "
           "and ID between ?4 and ?5")
        .Bind(1, std::int64_t(setup.jk))
        .Bind(2, std::int64_t(setup.m0v))
        .Bind(3, setup.dm0v)
        .Bind(4, task.value_or(Id::min()))
        .Bind(5, task.value_or(Id::max()))
        .Run();
    job.Changed(u"MASTER", 0, false);
}

}  // namespace fieldor
