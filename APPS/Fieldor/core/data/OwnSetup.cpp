#include "APPS/Fieldor/core/data/OwnSetup.h"

#include <cmath>
#include <variant>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

constexpr char kSetup[] = "setup";

// In the order in which a task keeps them. The options that are missing here say how results are shown, how good they
// are, which numbers and codes new points get, and what becomes of points that are there already.
const struct KeptOption {
    std::variant<int TSetup::*, double TSetup::*, bool TSetup::*> value;
    OwnSetup::Of kind;
    const char* name = "";

    double In(const TSetup& setup) const {
        return std::visit([&](auto member) { return double(setup.*member); }, value);
    }
    void Set(TSetup& setup, double to) const {
        std::visit([&](auto member) { setup.*member = std::decay_t<decltype(setup.*member)>(to); }, value);
    }
    // The options file keeps eight decimals.
    bool Differs(double kept, const TSetup& setup) const { return std::abs(kept - In(setup)) > 1e-8; }
} kKept[] = {
    {&TSetup::jk, OwnSetup::Readings},
    {&TSetup::m0v, OwnSetup::Readings},
    {&TSetup::nr_strefy, OwnSetup::Reductions, "układ współrzędnych"},
    {&TSetup::dm0v, OwnSetup::Readings},
    {&TSetup::RedukcjaNPM, OwnSetup::Reductions, "redukcja NPM"},
    {&TSetup::Hsrednie, OwnSetup::Reductions, "H średnie"},
    {&TSetup::Refrakcja, OwnSetup::Reductions, "poprawka za refrakcję"},
    {&TSetup::KRefrakcji, OwnSetup::Reductions, "współczynnik refrakcji"},
    {&TSetup::ObliczHt0, OwnSetup::Reductions, "pikiety z Hcelu równą 0"},
    {&TSetup::ndig, OwnSetup::Rounding},
    {&TSetup::ndigh, OwnSetup::Rounding},
    {&TSetup::RoundCoordinates, OwnSetup::Rounding},
};

QVariantList SetupOf(platform::Table& task) { return StateOf(task, kSetup).toList(); }

// Of the options that the task has kept; older versions have kept fewer.
void ForEachKept(const QVariantList& own, int what, const std::function<void(const KeptOption&, double kept)>& work) {
    for (qsizetype i = 0; i < own.size() && i < std::ssize(kKept); ++i)
        if (kKept[i].kind & what) work(kKept[i], own[i].toDouble());
}

}  // namespace

OwnSetup::OwnSetup(TSetup& setup, platform::Table& task, Of what) : fSetup(setup), fWhat(what) {
    static_assert(std::size(kKept) == std::tuple_size_v<decltype(fBefore)>);
    std::ranges::transform(kKept, fBefore.begin(), [&](const KeptOption& option) { return option.In(setup); });
    if (!sOutermost) sOutermost = this;
    if (what == Nothing) return;
    ForEachKept(SetupOf(task), what, [&](const KeptOption& option, double kept) { option.Set(setup, kept); });
}

OwnSetup::~OwnSetup() {
    if (sOutermost == this) sOutermost = nullptr;
    for (size_t i = 0; i < fBefore.size(); ++i)
        if (kKept[i].kind & fWhat) kKept[i].Set(fSetup, fBefore[i]);
}

TSetup OwnSetup::OfJob(const TSetup& setup) {
    TSetup job = setup;
    for (size_t i = 0; sOutermost && i < std::size(kKept); ++i) kKept[i].Set(job, sOutermost->fBefore[i]);
    return job;
}

bool HaveSameSetup(const TSetup& a, const TSetup& b) {
    return std::ranges::all_of(kKept, [&](const KeptOption& option) { return option.In(a) == option.In(b); });
}

bool HasSetup(platform::Table& task) { return !SetupOf(task).isEmpty(); }
void ForgetSetup(platform::Table& task) { SetStateOf(task, kSetup, {}); }

void KeepSetup(platform::Table& task, const TSetup& setup, int what) {
    QVariantList own = SetupOf(task);
    for (qsizetype i = 0; i < std::ssize(kKept); ++i) {
        const double now = kKept[i].In(setup);
        if (i >= own.size())
            own << now;
        else if (kKept[i].kind & what)
            own[i] = now;
    }
    SetStateOf(task, kSetup, own);
}

bool HasOtherReadings(platform::Table& task, const TSetup& setup) {
    bool differ = false;
    ForEachKept(SetupOf(task), OwnSetup::Readings,
                [&](const KeptOption& option, double kept) { differ |= option.Differs(kept, setup); });
    return differ;
}

QString OtherReadings(platform::Table& task, const TSetup& setup) {
    if (!HasOtherReadings(task, setup)) return {};
    TSetup own = setup;
    ForEachKept(SetupOf(task), OwnSetup::Readings,
                [&](const KeptOption& option, double kept) { option.Set(own, kept); });
    QString name = QStringLiteral("Kąty: %1, %2").arg(AngleUnitName(own.jk), ZeroName(own.m0v));
    if (own.dm0v != setup.dm0v)
        name += QStringLiteral(", błąd zera ") +
                Formats(own).FloatToStrAngle(RadToAngle(own, Angle::FromRadians(own.dm0v)));
    return name;
}

QStringList OtherReductions(platform::Table& task, const TSetup& setup) {
    QStringList names;
    ForEachKept(SetupOf(task), OwnSetup::Reductions, [&](const KeptOption& option, double kept) {
        if (option.Differs(kept, setup)) names << QString::fromUtf8(option.name);
    });
    return names;
}

AngleUnit UnitOfTask(platform::Table& task, const TSetup& setup) { return UnitOfTask(task[u"State"].Text(), setup); }

AngleUnit UnitOfTask(const QString& state, const TSetup& setup) {
    TSetup own;
    own.jk = StateIn(state, kSetup).toList().value(0, setup.jk).toInt();
    return UnitOfAngles(own);
}

QStringList MeaningOfAngles(platform::Table& task, TSetup& setup) {
    const OwnSetup own(setup, task);
    QStringList meaning;
    for (const KeptOption& option : kKept)
        if (option.kind & OwnSetup::Readings) meaning << QString::number(option.In(setup), 'f', 7);
    return meaning;
}

void KeepSetupWhereNone(platform::Database& job, const TSetup& setup, std::optional<std::int64_t> task) {
    QByteArrayList values;  // what a task has kept of them stays
    for (size_t i = 0; i < std::size(kKept); ++i)
        values << "coalesce(json_extract(State, '$.setup[" + QByteArray::number(i) + "]'), ?" +
                      QByteArray::number(i + 2) + ')';
    auto& keep =
        job.Sql("update MASTER set State = json_set(coalesce(State, '{}'), '$.setup', json_array(" + values.join(", ") +
                ")) where json_extract(State, '$.setup[" + QByteArray::number(std::size(kKept) - 1) +
                "]') is null and (Type not like '+%' or Type = '+KR') and ID = coalesce(?1, ID)");
    job.Writing();
    keep.Bind(1, task ? platform::Value(*task) : platform::Value());
    for (size_t i = 0; i < std::size(kKept); ++i) keep.Bind(int(i) + 2, kKept[i].In(setup));
    keep.Run();
    job.Changed(u"MASTER", 0, false);
}

}  // namespace fieldor
