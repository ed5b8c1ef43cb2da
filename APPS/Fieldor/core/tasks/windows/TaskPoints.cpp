// The points that a task starts from, and those that it has made: what becomes of them when it is computed again.
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/QuietRun.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Abort.h"

namespace fieldor {

static constexpr char kGaveOther[] = "gaveOther";  // an older version, by the same data

static QString Named(const QStringList& numbers) {
    constexpr int kMostNamed = 50;
    const QString named = numbers.mid(0, kMostNamed).join(QStringLiteral(", "));
    return numbers.size() > kMostNamed ? named + QStringLiteral("... (razem %1)").arg(numbers.size()) : named;
}

// In a window that stays open, a height that differs has been typed, unless the job has changed it meanwhile.
std::vector<MovedPoint> TaskWindow::PointsMoved(Since since) {
    std::vector<MovedPoint> moved = MovedPoints(fSession, Ms);
    if (since == Since::LastLook)
        std::erase_if(moved, [this](const MovedPoint& point) {
            return !point.inPlan && fHeightsSeen.value(point.now.Nr, point.now.H) == point.now.H;
        });
    return moved;
}

QStringList TaskWindow::MovedRowPoints() {
    QStringList moved;
    if (!fWhat.rowsKnown || fWhat.rowsAreTasks) return moved;
    platform::Query rows(fSession.Database(), "select * from " + platform::Quoted(Dt.Name()) + " where Master = :task");
    for (rows.Bind("task", Ms.Id()).Open(); !rows.Eof(); rows.Next()) {
        const auto X = rows.Number(u"X"), Y = rows.Number(u"Y"), H = rows.Number(u"H");
        const auto now =
            X && Y ? fSession.Points().FindPlaced(rows.Text(QString::fromLatin1(fWhat.rowNumber))) : std::nullopt;
        const auto differ = [](double a, double b) { return std::abs(a - b) > 0.001; };
        bool isOwn = false;  // the row itself has put its point there
        MadePoints(rows.Text(u"State"), [&](const Punkt& made) {
            isOwn |= now && made.Nr == now->Nr && LiesWhereGiven(made, *now);
            return made;
        });
        if (now && !isOwn &&
            (differ(now->X, *X) || differ(now->Y, *Y) || (H && now->HasHeight() && differ(now->H, *H))))
            moved << now->Nr;
    }
    return moved;
}

void TaskWindow::NoteHeights() {
    for (const TaskPoint& copy : TaskPoints(Ms))
        if (Punkt now; fSession.Points().FindPkt(copy.nr->Text(), now)) fHeightsSeen[now.Nr] = now.H;
}

// Nobody is asked for what can't be stored.
bool TaskWindow::TakeMovedPoints(Since since) {
    const bool takesThemAnyway = fWhat.rowsAreTasks && since == Since::LastLook;
    if (KeepsPoints() || takesThemAnyway || !Ms.CanModify()) return false;
    const std::vector<MovedPoint> moved = PointsMoved(since);
    NoteHeights();
    QStringList numbers;
    for (const MovedPoint& point : moved) numbers << point.copy.nr->Text();
    if (since == Since::TaskWasStored) numbers += MovedRowPoints();  // an open window takes them by "Oblicz"
    if (numbers.isEmpty()) return false;
    const QString question = numbers.size() == 1 ? QStringLiteral("Współrzędne punktu %1 zmieniły się, odświeżyć ?")
                                                 : QStringLiteral("Współrzędne punktów %1 zmieniły się, odświeżyć ?");
    if (!fSession.Setup().RefreshPoints && !platform::Prompts::The().AskYesNo(question.arg(Named(numbers)))) {
        fKeepsPointsOf = Ms.Id();
        return false;
    }
    LearnResults();
    for (const MovedPoint& point : moved) point.copy.Take(fSession.Setup(), point.now);
    Ms.PostIfModified();
    return true;
}

void TaskWindow::FollowPoints(Since since) {
    const bool isBatch = fSession.Setup().RefreshPoints;  // which computes it next
    if (IsBatchWindow(*this) && !isBatch) return;         // printed among others: its report takes them
    if (TakeMovedPoints(since) && !fWhat.rowsAreTasks && !isBatch) ComputeAsBatch();
}

// A task that can't be computed opens all the same.
void TaskWindow::ComputeAsBatch() {
    const QScopedValueRollback batch(fSession.Setup().RefreshPoints, true);
    const QScopedValueRollback collision(fSession.Setup().kolizja, 0);
    try {
        platform::Command whole(fSession.Database());
        ComputeAndTell();
        whole.Commit();
    } catch (const platform::Abort&) {
    } catch (const std::exception& e) {
        fSession.Mesg().error(QString::fromUtf8(e.what()));
    }
}

// A task of an older version has no record of how it was computed: by which switches and answers, and which points it
// has made. It was in the way that gives again what its rows and the job hold.
void TaskWindow::LearnResults() {
    if (fWhat.rowsAreTasks || Ms.Id() == 0 || State(kMadePoints).isValid() || !Ms.CanModify()) return;
    Ms.PostIfModified();
    const QScopedValueRollback comparing(fSession.Points().OnlyCompares, true);
    const QScopedValueRollback keeping(fKeepsPointsOf, Ms.Id());
    Trial best = TryBothAnswers();
    // A copy in another job, which has none of its points, can't tell.
    const bool knows = State(kCopied).toInt() != kOtherJob || best.matches > 0 || best.lacking == 0;
    best.isSame &= knows;
    const auto isCloser = [&best](const Trial& other) { return other.isSame && other.IsCloserThan(best); };
    for (QObject* control : knows ? SwitchesToTry() : QList<QObject*>()) {
        if (best.isSame && best.lacking == 0) break;
        TurnOver(*control);
        if (Trial other = TryBothAnswers(); isCloser(other))
            best = std::move(other);
        else
            TurnOver(*control);
    }
    if (best.isDone) KeepRecord(best);  // else it is tried again once the task can be computed
}

bool TaskWindow::Trial::IsCloserThan(const Trial& other) const {
    if (isSame != other.isSame) return isSame;
    if (matches != other.matches) return matches > other.matches;
    return isSame && lacking < other.lacking;
}

TaskWindow::Trial TaskWindow::TryBothAnswers() {
    bool hasAsked = false;
    const Trial yes = Try(platform::Prompts::Answer::Yes, hasAsked);
    if (!hasAsked) return yes;
    const Trial no = Try(platform::Prompts::Answer::No, hasAsked);
    return no.IsCloserThan(yes) ? no : yes;
}

// Computes the task as it stands, and takes that back.
TaskWindow::Trial TaskWindow::Try(platform::Prompts::Answer answer, bool& hasAsked) {
    Points& points = fSession.Points();
    const std::vector<StoredRow> before = StoredRows();
    const platform::Command takenBack(fSession.Database(), platform::Command::Whole);
    fSession.Database().Writing();  // a job that another program keeps locked would seem to hold none of its points
    QuietRun quiet(fSession, answer);
    points.Matches = points.Lacking = 0;
    quiet.Do(WithOwnSetup([this] {
        RecordSwitches();
        Recompute();
    }));
    hasAsked = quiet.HasAsked();
    const auto areSame = [](const StoredRow& a, const StoredRow& b) {
        return LiesWhereGiven(a.result, b.result) && LiesWhereGiven(b.result, a.result);
    };
    Trial trial{.matches = points.Matches, .lacking = points.Lacking, .rows = StoredRows()};
    trial.isDone = quiet.Error().isEmpty();
    trial.isSame = trial.isDone && std::ranges::equal(before, trial.rows, areSame);
    NoteFormerResults(trial, before);
    trial.state = Ms[u"State"].Text();
    if (const auto* answer = Ms.Find(u"Typ2")) trial.spreads = answer->Get();
    return trial;
}

void TaskWindow::NoteFormerResults(Trial& trial, const std::vector<StoredRow>& before) {
    const auto given = [this](const QString& state, const Punkt& shows, const Punkt& showed) {
        return MadePoints(state, [&](const Punkt& now) {
            Punkt stored;
            return FormerlyGiven(now, shows, showed, fSession.Points().FindPkt(now.Nr, stored) ? stored : Punkt());
        });
    };
    trial.made = given(Ms[u"State"].Text(), {}, {});
    for (size_t i = 0; i < std::min(before.size(), trial.rows.size()); ++i) {
        StoredRow& row = trial.rows[i];
        row.made = given(row.state, row.result, before[i].result);
        if (!LiesWhereGiven(row.result, before[i].result)) row.state = before[i].state;
    }
}

std::vector<TaskWindow::StoredRow> TaskWindow::StoredRows() {
    std::vector<StoredRow> stored;
    platform::Query rows(fSession.Database(), "select ID, State, X, Y, H from DETAIL where Master = :task order by ID");
    for (rows.Bind("task", Ms.Id()).Open(); !rows.Eof(); rows.Next())
        stored.push_back({rows.Integer(u"ID"),
                          rows.Text(u"State"),
                          {.X = rows.Number(u"X").value_or(0),
                           .Y = rows.Number(u"Y").value_or(0),
                           .H = rows.Number(u"H").value_or(0)}});
    return stored;
}

// Past the cursors: a row that is posted would be computed, and a task that is posted would be dated today.
void TaskWindow::KeepRecord(const Trial& trial) {
    platform::Database& job = fSession.Database();
    platform::Command whole(job);
    const auto withPoints = [isCopy = State(kCopied).toBool()](const QString& state, const QVariantMap& made) {
        return StateWith(state, kMadePoints, isCopy ? QVariantMap() : made);
    };
    const QString state =
        trial.isSame ? trial.state : StateWith(Ms[u"State"].Text(), kGaveOther, !State(kCopied).toBool());
    job.Writing();
    job.Sql("update MASTER set State = ?2, Typ2 = coalesce(Typ2, ?3) where ID = ?1")
        .Bind(1, Ms.Id())
        .Bind(2, QStringView(withPoints(state, trial.made)))
        .Bind(3, trial.isSame ? trial.spreads : platform::Value())
        .Run();
    for (const StoredRow& row : trial.rows)
        if (!row.state.isEmpty() || !row.made.isEmpty())
            job.Sql("update DETAIL set State = ?2 where ID = ?1")
                .Bind(1, row.id)
                .Bind(2, QStringView(withPoints(row.state, row.made)))
                .Run();
    job.Changed(u"MASTER", 0, false);
    job.Changed(u"DETAIL", 0, false);
    whole.Commit();
}

// What others have made of a point stays. The user hears of it once, when all is stored.
void TaskWindow::NamingLeftAlone(const std::function<void()>& store) {
    if (fNamesLeftAlone) return store();
    const QScopedValueRollback outermost(fNamesLeftAlone, true);
    QStringList& numbers = fSession.Points().LeftAlone;
    numbers.clear();
    store();
    if (numbers.isEmpty()) return;
    fSession.Mesg().warning(QStringLiteral("Punkty zmienione poza tym zadaniem pozostały bez zmian: ") +
                            Named(numbers));
}

void TaskWindow::ShowStored() {
    TurnSwitches();
    if (!fSession.Setup().RefreshPoints || !IsLeftToUser()) LearnResults();  // before anything is edited
    FollowPoints();
}

void TaskWindow::Calculate() {
    if (fSession.Setup().RefreshPoints && IsLeftToUser())
        return fSession.Mesg().warning(QStringLiteral("Stanowiska %1 nie przeliczono. Otwórz je i użyj \"Oblicz\"")
                                           .arg(PktNrOf(Ms[u"N1"].Text())));
    TakeMovedPoints(Since::LastLook);
    LearnResults();
    ComputeAndTell();
    NoteHeights();  // the task may have changed them itself
}

void TaskWindow::ComputeAndTell() {
    const QStringList reductions = KeepsPoints() ? QStringList() : OtherReductions(Ms, fSession.Setup());
    const bool gaveOther = State(kGaveOther).toBool();
    const int changes = fSession.Points().Changes;
    SetState(kGaveOther, {});
    NamingLeftAlone([this] { ComputeWhole([this] { SBCalcClick(); }); });
    if (fSession.Points().Changes == changes) return;
    if (!reductions.isEmpty())
        fSession.Mesg().warning(
            QStringLiteral("Punkty obliczono według obecnych opcji. Od ostatnich obliczeń zmieniono: ") +
            reductions.join(QStringLiteral(", ")));
    if (gaveOther)
        fSession.Mesg().warning(
            QStringLiteral("Punkty obliczono według obecnych opcji i wzorów. Poprzednia wersja programu dała w tym "
                           "zadaniu inne wyniki"));
}

// With the reductions of today, unless the task is to stay as it was.
void TaskWindow::ComputeWhole(const std::function<void()>& compute) {
    if (fWhat.rowsAreTasks) return compute();
    const bool isUsers = !fSession.Setup().RefreshPoints;
    if (!KeepsPoints() && HasSetup(Ms))
        KeepSetup(Ms, fSession.Setup(), isUsers ? OwnSetup::Reductions | OwnSetup::Rounding : OwnSetup::Reductions);
    WithOwnSetup(compute)();
}

void TaskWindow::Recompute() {
    if (fWhat.results.empty()) return SBCalcClick();
    const auto isStored = [this](const TaskResult& result) {
        Punkt point;
        return fSession.Points().FindPkt(Ms[QString::fromLatin1(result.number)].Text(), point);
    };
    if (ErrorMsg().isEmpty())
        for (const TaskResult& result : fWhat.results)
            if (isStored(result)) StorePoint(Ms, result);
    if (Grid) ComputeAllRows();
}

}  // namespace fieldor
