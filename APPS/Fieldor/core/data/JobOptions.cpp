#include "APPS/Fieldor/core/data/JobOptions.h"

#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/text/IniFile.h"

namespace fieldor {
namespace {

void ConvertAngles(platform::Database& job, const QByteArray& tasks, const QByteArray& column, AngleUnit from,
                   AngleUnit to) {
    platform::Query rows(job, "select ID, " + column + " as Angle from DETAIL where " + column +
                                  " is not null and Master in (select ID from MASTER where Type in (" + tasks + "))");
    std::vector<std::pair<std::int64_t, double>> converted;
    for (rows.Open(); !rows.Eof(); rows.Next())
        converted.emplace_back(rows.Integer(u"ID"), RadToAngle(to, AngleToRad(from, *rows.Number(u"Angle"))));
    auto& write = job.Sql("update DETAIL set " + column + " = ?1 where ID = ?2");
    for (const auto& [id, angle] : converted) write.Bind(1, angle).Bind(2, id).Run();
}

void ConvertAdjustment(platform::Database& job, AngleUnit from, AngleUnit to) {
    const std::pair<const char*, const char*> angles[] = {
        {"'+KT', '+AZ'", "F1"}, {"'+KT', '+AZ'", "X"}, {"'+PT'", "H"}};  // with their errors; error ellipses
    SameObservations same(job);
    for (const auto& [tasks, column] : angles) ConvertAngles(job, tasks, column, from, to);
    same.Written();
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
    platform::Query(job, "update JOB set JK = :jk, m0v = :m0v")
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

}  // namespace

bool HaveSameUnit(const TSetup& a, const TSetup& b) { return a.jk == b.jk && a.m0v == b.m0v; }

void ReadOptionsOfJob(TSetup& setup, platform::Database& job, const QString& path) {
    ReadOptions(setup, path);
    TakeUnit(setup, job);
}

void ConvertAnglesToOptions(platform::Database& job, const QString& path) {
    if (job.IsReadOnly()) return;
    TSetup wanted;
    ReadOptions(wanted, path);
    TSetup noted = wanted;
    if (TakeUnit(noted, job) && (HaveSameUnit(noted, wanted) || !TellsUnit(path))) return;
    platform::Command whole(job);
    KeepSetupWhereNone(job, noted);
    ChangeAnglesOfJob(job, noted, wanted);
    whole.Commit();
}

void ChangeAnglesOfJob(platform::Database& job, const TSetup& before, const TSetup& now) {
    platform::Command whole(job);
    if (before.jk != now.jk) ConvertAdjustment(job, UnitOfAngles(before), UnitOfAngles(now));
    NoteUnit(job, now);
    whole.Commit();
}

}  // namespace fieldor
