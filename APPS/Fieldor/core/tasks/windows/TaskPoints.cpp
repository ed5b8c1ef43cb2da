// The points that a task starts from, and those that it has made: what becomes of them when it is computed again.
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/QuietRun.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Abort.h"

namespace fieldor {

// In a window that stays open, a height that differs has been typed, unless the job has changed it meanwhile.
std::vector<MovedPoint> TaskWindow::PointsMoved(Since since) {
    std::vector<MovedPoint> moved = MovedPoints(fSession, Ms);
    if (since == Since::LastLook)
        std::erase_if(moved, [this](const MovedPoint& point) {
            return !point.inPlan && fHeightsSeen.value(point.now.Nr, point.now.H) == point.now.H;
        });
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
    if (moved.empty()) return false;
    QStringList numbers;
    for (const MovedPoint& point : moved) numbers << point.copy.nr->Text();
    const QString question = numbers.size() == 1 ? QStringLiteral("Współrzędne punktu %1 zmieniły się, odświeżyć ?")
                                                 : QStringLiteral("Współrzędne punktów %1 zmieniły się, odświeżyć ?");
    if (!fSession.Setup().RefreshPoints &&
        !platform::Prompts::The().AskYesNo(question.arg(numbers.join(QStringLiteral(", "))))) {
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
    if (IsLeftToUser()) return;
    try {
        platform::Command whole(fSession.Database());
        NamingLeftAlone([this] { ComputeWhole([this] { SBCalcClick(); }); });
        whole.Commit();
    } catch (const platform::Abort&) {
    } catch (const std::exception& e) {
        fSession.Mesg().error(QString::fromUtf8(e.what()));
    }
}

// A task of an older version has no record of the points that it has made. They are those that lie just where the task,
// as it stands, puts them, whichever way its questions were answered.
void TaskWindow::LearnResults() {
    if (fWhat.rowsAreTasks || Ms.Id() == 0 || State(kMadePoints).isValid() || !Ms.CanModify()) return;
    Ms.PostIfModified();
    const QScopedValueRollback comparing(fSession.Points().OnlyCompares, true);
    const QScopedValueRollback keeping(fKeepsPointsOf, Ms.Id());
    MadeByTask best;
    bool hasAsked = true;
    for (const auto answer : {platform::Prompts::Answer::Yes, platform::Prompts::Answer::No}) {
        if (!hasAsked) break;
        const platform::Command takenBack(fSession.Database(), platform::Command::Whole);
        QuietRun quiet(fSession, answer);
        fSession.Points().Matches = 0;
        quiet.Do(WithOwnSetup([this] { Recompute(); }));
        hasAsked = quiet.HasAsked();
        if (best.matches < fSession.Points().Matches) best = ReadMade();
    }
    KeepMade(best);
}

TaskWindow::MadeByTask TaskWindow::ReadMade() {
    MadeByTask made{fSession.Points().Matches, State(kMadePoints)};
    platform::Query rows(fSession.Database(),
                         "select ID, State from DETAIL where Master = :task and State is not null");
    for (rows.Bind("task", Ms.Id()).Open(); !rows.Eof(); rows.Next())
        made.rows.emplace_back(rows.Integer(u"ID"), rows.Text(u"State"));
    return made;
}

// Past the cursors: a row that is posted would be computed, and a task that is posted would be dated today.
void TaskWindow::KeepMade(const MadeByTask& made) {
    platform::Database& job = fSession.Database();
    platform::Command whole(job);
    const auto write = [&](const QString& table, std::int64_t id, const QString& state) {
        job.Sql("update " + table.toLatin1() + " set State = ?2 where ID = ?1")
            .Bind(1, id)
            .Bind(2, QStringView(state))
            .Run();
    };
    job.Writing();
    const QVariant ofHeader = made.header.isValid() ? made.header : QVariantMap();
    write(QStringLiteral("MASTER"), Ms.Id(), StateWith(Ms[u"State"].Text(), kMadePoints, ofHeader));
    for (const auto& [id, state] : made.rows) write(QStringLiteral("DETAIL"), id, state);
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
    constexpr int kMostNamed = 50;
    QString named = numbers.mid(0, kMostNamed).join(QStringLiteral(", "));
    if (numbers.size() > kMostNamed) named += QStringLiteral("... (razem %1)").arg(numbers.size());
    fSession.Mesg().warning(QStringLiteral("Punkty zmienione poza tym zadaniem pozostały bez zmian: ") + named);
}

void TaskWindow::ShowStored() {
    TurnSwitches();
    if (!IsBatchWindow(*this)) LearnResults();  // before anything is edited
    FollowPoints();
}

void TaskWindow::Calculate() {
    if (fSession.Setup().RefreshPoints && IsLeftToUser())
        return fSession.Mesg().warning(QStringLiteral("Stanowiska %1 nie przeliczono. Otwórz je i użyj \"Oblicz\"")
                                           .arg(PktNrOf(Ms[u"N1"].Text())));
    TakeMovedPoints(Since::LastLook);
    LearnResults();
    const QStringList reductions = KeepsPoints() ? QStringList() : OtherReductions(Ms, fSession.Setup());
    const int changes = fSession.Points().Changes;
    NamingLeftAlone([this] { ComputeWhole([this] { SBCalcClick(); }); });
    NoteHeights();  // the task may have changed them itself
    if (!reductions.isEmpty() && fSession.Points().Changes != changes)
        fSession.Mesg().warning(
            QStringLiteral("Punkty obliczono według obecnych opcji. Od ostatnich obliczeń zmieniono: ") +
            reductions.join(QStringLiteral(", ")));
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
