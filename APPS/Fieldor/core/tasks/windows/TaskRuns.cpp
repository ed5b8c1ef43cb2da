#include "APPS/Fieldor/core/tasks/windows/TaskRuns.h"

#include <QScopedValueRollback>

#include "APPS/Fieldor/core/points/PointTexts.h"
#include "APPS/Fieldor/core/reports/ReportBuffer.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/core/tasks/windows/QuietRun.h"
#include "APPS/Fieldor/core/tasks/windows/Recalculation.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

using platform::DataGrid;
using platform::Prompts;
using platform::Table;

TaskIds MarkedTasks(DataGrid& list) {
    TaskIds tasks = list.MarkedRows();
    if (!tasks.empty() || list.Watched->Id() == 0) return tasks;
    list.NeedChosenRow();
    return {list.Watched->Id()};
}

void RecalculateTasks(Session& session, QWidget& owner, DataGrid& list) {
    const QScopedValueRollback<int> collision(session.Setup().kolizja, kOverwrite);
    const QScopedValueRollback refresh(session.Setup().RefreshPoints, true);
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    Table& all = *list.Watched;
    TaskIds tasks = MarkedTasks(list);
    TaskIds leftOut;
    QStringList why;
    // At first without the user: a question would store what a circle is to take back. Then with him, if he is needed
    // or the order was wrong.
    for (Answers answers = Answers::Agreeing;;) {
        session.Mesg().msgoff();
        platform::Command command(all.Data());
        Recalculation run(session, &owner, all, tasks, leftOut, answers);
        run.Compute();
        if (answers == Answers::Agreeing && !run.Circle.empty()) {
            why << run.TextOfCircle();
            for (const std::int64_t id : run.Circle) std::erase(tasks, id);
            leftOut.insert(leftOut.end(), run.Circle.begin(), run.Circle.end());
        } else if (answers == Answers::Agreeing && run.GoesOn && (run.LacksAnswers || run.HasBegunEarly)) {
            tasks = run.InOrder();
            answers = Answers::OfUser;
        } else if (run.LacksAnswers) {
            session.Mesg().msgoff();
            why << QStringLiteral("Przeliczanie przerwano. Zadania pozostały bez zmian");
            break;
        } else {
            run.Tell();
            command.Commit();
            break;
        }
    }
    for (const QString& text : why) session.Mesg().warning(text);
}

// These points, and the pickets of instruments that have stood on them, or on pickets that were placed from there.
static QSet<QString> WithPicketsFrom(Session& session, QSet<QString> points) {
    if (points.isEmpty()) return points;
    platform::Query sight(session.Database(),
                          "select N1, Nr from MASTER join DETAIL on Master = MASTER.ID "
                          "where MASTER.Type = 'STN' and DETAIL.Type = 0 and Nr is not null order by MASTER.ID");
    QSet<QString> seen;
    for (sight.Open(); !sight.Eof(); sight.Next()) {
        const QString nr = PktNrOf(sight.Text(u"Nr"));
        if (seen.contains(nr)) continue;  // an earlier station has placed it
        seen << nr;
        if (points.contains(PktNrOf(sight.Text(u"N1"))) && session.Points().AwaitsTask(nr)) points << nr;
    }
    return points;
}

// `left`: what tasks have noted that only the user can compute. Stations have commands in the main menu.
static Outdated FindOutdated(Session& session, Recalculation& run, Table& all, const std::vector<Punkt>& before,
                             const std::vector<Punkt>& now, const QMap<std::int64_t, QSet<QString>>& left) {
    Outdated outdated;
    QSet<QString> elsewhere, ofStations;
    const auto shown = [&](const Punkt& point) { return PointTexts(session.Format(), point); };
    for (size_t i = 0; i < now.size(); ++i)
        if (shown(before[i]) != shown(now[i]) || before[i].kod != now[i].kod) elsewhere << now[i].Nr;
    for (const FormerPoint& former : session.Points().Former)  // lie there until the command ends
        if (session.Points().HasNoTask(former.before.Nr)) elsewhere << former.before.Nr;
    const auto isStation = [&](std::int64_t task) { return all.GoTo(task) && all[u"Type"].Text() == u"STN"; };
    const auto areAmong = [&](const QSet<QString>& points) {
        return std::ranges::any_of(now, [&](const Punkt& point) { return points.contains(point.Nr); });
    };
    for (const auto& [task, points] : left.asKeyValueRange()) {
        QSet<QString> moving = run.WithThoseThatRestOn(task, points);
        if (IsElsewhereInHeightAlone(session, task)) {
            const auto stays = [&](const Punkt& point) { return !point.HasHeight() && !points.contains(point.Nr); };
            for (const Punkt& point : now)
                if (stays(point)) moving.remove(point.Nr);
        }
        if (!isStation(task) && areAmong(moving)) outdated.leftToUser << run.SaidBy(task);
        (isStation(task) ? ofStations : elsewhere) += moving;
    }
    for (const auto& [advice, former] : PointsToAdjustAgain(session)) {
        const QSet<QString> moving = run.WithThoseThatRestOn(0, {former.begin(), former.end()});
        if (areAmong(moving)) outdated.leftToUser << NamePoints(advice, former);
        elsewhere += moving;
    }
    outdated.sighted = ofStations;
    ofStations = WithPicketsFrom(session, ofStations);
    outdated.awaitStations = areAmong(ofStations);
    elsewhere += ofStations;
    TaskIds toOpen;
    for (const auto& [task, points] : run.Apart().asKeyValueRange()) {
        const QSet<QString> moving = run.WithThoseThatRestOn(task, points);
        if (!isStation(task) && !left.contains(task) && areAmong(moving)) toOpen.push_back(task);
        outdated.awaitStations |= isStation(task) && areAmong(moving);
        elsewhere += moving;
    }
    if (!toOpen.empty())
        outdated.leftToUser
            << QStringLiteral("Otwórz po kolei zadania: %1, i w każdym użyj \"Oblicz\"").arg(Numbered(toOpen));
    for (const Punkt& point : now)
        if (elsewhere.contains(point.Nr)) outdated.points << point.Nr;
    outdated.points.removeDuplicates();  // plots share corners
    return outdated;
}

// The other tasks are computed from adjusted points as the newest results have them, though only the user stores these.
// Returns what he has to do.
static QString UseNewestResults(Session& session, Table& all) {
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    const qsizetype lines = session.Mesg().Lines.size();
    for (const QStringView type : {u"+PT", u"+PH"})
        for (const std::int64_t id : AllTasks(all.Data(), type))
            if (all.GoTo(id)) PressIn(session, nullptr, all, id, QStringLiteral("UseUnstored"), Answers::Refusing);
    return session.Mesg().Lines.mid(lines).join(u'\n');
}

std::optional<Outdated> OutdatedAmong(Session& session, const QStringList& points) {
    platform::Database& job = session.Database();
    const auto pointsNow = [&] {
        std::vector<Punkt> found;
        for (const QString& nr : points) Points::FindIn(job, found.emplace_back(Punkt{.Nr = nr}));
        return found;
    };
    if (job.IsReadOnly()) return {};
    const std::vector<Punkt> before = pointsNow();
    const QScopedValueRollback heard(session.Points().ToldGone);
    QuietRun quiet(session);
    Table all(job, QStringLiteral("MASTER"));
    all.Open();
    TaskIds tasks = AllTasks(job);
    std::optional<Outdated> outdated;
    TaskIds circle;
    do {
        const platform::Command takenBack(job, platform::Command::Whole);
        TakeElsewhere(session);
        outdated.reset();
        circle.clear();
        quiet.Do([&] {
            const QString unstored = UseNewestResults(session, all);
            Recalculation run(session, nullptr, all, tasks, {}, Answers::Refusing);
            run.Compute();
            circle = run.Circle;
            if (run.GoesOn) outdated = FindOutdated(session, run, all, before, pointsNow(), TakeElsewhere(session));
            if (outdated) outdated->unstored = unstored;
        });
        std::erase_if(tasks, [&](std::int64_t id) { return std::ranges::count(circle, id) > 0; });
    } while (!circle.empty());
    return outdated;
}

void PrintAside(Session& session, const TaskIds& tasks, const std::function<void(std::int64_t id)>& begin) {
    platform::Database& job = session.Database();
    if (job.IsReadOnly()) return;
    const QScopedValueRollback heard(session.Points().ToldGone);
    QuietRun quiet(session);
    const QScopedValueRollback asForUser(session.Setup().RefreshPoints, false);
    Table all(job, QStringLiteral("MASTER"));
    all.Open();
    const platform::Command takenBack(job, platform::Command::Whole);
    quiet.Do([&] {
        WalkMarked(session, all, tasks, QStringLiteral("Sprawdzanie raportów"), [&](std::int64_t id) {
            begin(id);
            PressIn(session, nullptr, all, id, QStringLiteral("SBPrint"), Answers::Refusing);
        });
    });
}

void PrintTasks(Session& session, QWidget& owner, DataGrid& list) {
    const QScopedValueRollback toBuffer(session.Setup().DrukDoBufora, true);
    ReportBuffer::Batch reports;
    WalkMarked(session, *list.Watched, MarkedTasks(list), QStringLiteral("Druk zadań do bufora"),
               [&](std::int64_t id) { PressIn(session, &owner, *list.Watched, id, QStringLiteral("SBPrint")); });
    if (const auto filed = reports.File(); !filed) throw platform::DataError(filed.error());
}

void EditTaskText(Table& tasks, QStringView column, const QString& title, const QString& prompt) {
    if (tasks.Count() == 0) return;
    platform::Field& field = tasks[column];
    auto text = Prompts::The().Input(title, prompt, field.Text());
    while (text && field.Size > 0 && text->size() > field.Size)
        text =
            Prompts::The().Input(title, QStringLiteral("%1 (najwięcej %2 znaków)").arg(prompt).arg(field.Size), *text);
    if (!text) return;
    field.Set(*text);
    tasks.Post();
}

void CommentTask(Table& tasks) {
    EditTaskText(tasks, u"COMMENT", QStringLiteral("Komentarz do zadania"), QStringLiteral("Wpisz komentarz"));
}

}  // namespace fieldor
