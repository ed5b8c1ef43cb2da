#include "APPS/Fieldor/core/data/SharedJob.h"

#include <QRandomGenerator>

#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/text/IniFile.h"

namespace fieldor {
namespace {

// Angles and azimuths, with their errors.
void ConvertObservations(platform::Database& job, AngleUnit from, AngleUnit to) {
    platform::Query rows(job,
                         "select ID, F1, X from DETAIL where Master in (select ID from MASTER where Type in ('+KT', "
                         "'+AZ'))");
    std::vector<std::array<platform::Value, 3>> converted;
    const auto convert = [&](const std::optional<double>& value) {
        return value ? platform::Value(RadToAngle(to, AngleToRad(from, *value))) : platform::Value();
    };
    for (rows.Open(); !rows.Eof(); rows.Next())
        converted.push_back({convert(rows.Number(u"F1")), convert(rows.Number(u"X")), rows.Integer(u"ID")});
    auto& write = job.Sql("update DETAIL set F1 = ?1, X = ?2 where ID = ?3");
    for (const auto& [angle, error, id] : converted) write.Bind(1, angle).Bind(2, error).Bind(3, id).Run();
    job.Changed(u"DETAIL", 0, false);
}

// A job of an older version that can't be written lacks the table.
bool HasNotes(platform::Database& job) { return !job.Columns(QStringLiteral("JOB")).empty(); }

// False: nobody has noted the unit yet.
bool TakeUnit(TSetup& setup, platform::Database& job) {
    if (!HasNotes(job)) return false;
    platform::Query noted(job, "select JK, m0v from JOB where JK is not null");
    noted.Open();
    if (noted.Eof()) return false;
    setup.jk = int(noted.Integer(u"JK"));
    setup.m0v = int(noted.Integer(u"m0v"));
    return true;
}

void NoteUnit(platform::Database& job, const TSetup& setup) {
    platform::Query(job, "update JOB set JK = :jk, m0v = :m0v, Options = Options + 1")
        .Bind("jk", std::int64_t(setup.jk))
        .Bind("m0v", std::int64_t(setup.m0v))
        .Execute();
}

// One that is missing or damaged doesn't: then the angles stay as they are.
bool TellsUnit(const QString& path) {
    const platform::IniFile options(path);
    return options.HasKey(QStringLiteral("Program"), QStringLiteral("JK")) &&
           options.HasKey(QStringLiteral("Program"), QStringLiteral("m0v"));
}

bool IsSameUnit(const TSetup& a, const TSetup& b) { return a.jk == b.jk && a.m0v == b.m0v; }

}  // namespace

JobChanges ChangesOf(platform::Database& job) {
    if (!HasNotes(job)) return {};
    platform::Query noted(job, "select Options, Moves, Mover from JOB");
    noted.Open();
    return {noted.Integer(u"Options"), noted.Integer(u"Moves"), noted.Integer(u"Mover")};
}

std::int64_t ThisProgram() {
    static const std::int64_t number = QRandomGenerator::system()->bounded(1, std::numeric_limits<int>::max());
    return number;
}

void NoteMovedTasks(platform::Database& job) {
    platform::Query(job, "update JOB set Moves = Moves + 1, Mover = :mover").Bind("mover", ThisProgram()).Execute();
}

void ReadOptionsOfJob(TSetup& setup, platform::Database& job, const QString& path) {
    ReadOptions(setup, path);
    TakeUnit(setup, job);
}

void ConvertAnglesToOptions(platform::Database& job, const QString& path) {
    TSetup wanted, noted;
    const auto differ = [&] {
        ReadOptions(wanted, path);
        noted = wanted;
        return !TakeUnit(noted, job) || (!IsSameUnit(noted, wanted) && TellsUnit(path));
    };
    if (job.IsReadOnly() || !differ()) return;
    platform::Command whole(job);
    job.Writing();
    if (differ()) {  // else another program was just changing them
        KeepSetupWhereNone(job, noted);
        ChangeOptionsOfJob(job, noted, wanted);
    }
    whole.Commit();
}

void ChangeOptionsOfJob(platform::Database& job, const TSetup& before, const TSetup& now) {
    platform::Command whole(job);
    if (before.jk != now.jk) ConvertObservations(job, UnitOfAngles(before), UnitOfAngles(now));
    NoteUnit(job, now);
    whole.Commit();
}

}  // namespace fieldor
