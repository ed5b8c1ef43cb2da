#include "APPS/Fieldor/core/tasks/windows/FormerTask.h"

#include <QScopedValueRollback>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/QuietRun.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

std::vector<StoredRow> StoredRows(platform::Database& job, std::int64_t task) {
    std::vector<StoredRow> stored;
    platform::Query rows(job, "select ID, State, X, Y, H, F3, F4 from DETAIL where Master = :task order by ID");
    for (rows.Bind("task", task).Open(); !rows.Eof(); rows.Next())
        stored.push_back({rows.Integer(u"ID"),
                          rows.Text(u"State"),
                          PointInRow(rows),
                          {.X = rows.Number(u"F3").value_or(0), .Y = rows.Number(u"F4").value_or(0)}});
    return stored;
}

FormerTask::FormerTask(TaskWindow& window)
    : fWindow(window), fTask(window.Ms), fJob(window.Program().Database()), fPoints(window.Program().Points()) {}

void FormerTask::Learn() {
    if (fWindow.fWhat.rowsAreTasks || fTask.Id() == 0 || fWindow.State(kMadePoints).isValid() || !fTask.CanModify())
        return;
    fTask.PostIfModified();
    const QScopedValueRollback comparing(fPoints.OnlyCompares, true);
    const QScopedValueRollback keeping(fWindow.fKeepsPointsOf, fTask.Id());
    Trial best = TryBothAnswers();
    // A copy in another job, which has none of its points, can't tell.
    const bool knows = fWindow.State(kCopied).toInt() != kOtherJob || best.matches > 0 || best.lacking == 0;
    best.isSame &= knows;
    const auto isCloser = [&best](const Trial& other) { return other.isSame && other.IsCloserThan(best); };
    for (QObject* control : knows ? fWindow.SwitchesToTry() : QList<QObject*>()) {
        if (best.isSame && best.lacking == 0) break;
        fWindow.TurnOver(*control);
        if (Trial other = TryBothAnswers(); isCloser(other))
            best = std::move(other);
        else
            fWindow.TurnOver(*control);
    }
    if (best.isDone) KeepRecord(best);  // else it is tried again once the task can be computed
}

bool FormerTask::Trial::IsCloserThan(const Trial& other) const {
    if (isSame != other.isSame) return isSame;
    if (matches != other.matches) return matches > other.matches;
    return isSame && lacking < other.lacking;
}

FormerTask::Trial FormerTask::TryBothAnswers() {
    bool hasAsked = false;
    const Trial yes = Try(platform::Prompts::Answer::Yes, hasAsked);
    if (!hasAsked) return yes;
    const Trial no = Try(platform::Prompts::Answer::No, hasAsked);
    return no.IsCloserThan(yes) ? no : yes;
}

// Computes the task as it stands, and takes that back.
FormerTask::Trial FormerTask::Try(platform::Prompts::Answer answer, bool& hasAsked) {
    const std::vector<StoredRow> before = StoredRows(fJob, fTask.Id());
    const platform::Command takenBack(fJob, platform::Command::Whole);
    fJob.Writing();  // a job that another program keeps locked would seem to hold none of its points
    QuietRun quiet(fWindow.Program(), answer);
    fPoints.Matches = fPoints.Lacking = 0;
    quiet.Do(fWindow.WithOwnSetup([this] {
        fWindow.RecordSwitches();
        fWindow.Recompute();
    }));
    hasAsked = quiet.HasAsked();
    const auto areSame = [](const StoredRow& a, const StoredRow& b) { return LieTogether(a.result, b.result); };
    Trial trial{.matches = fPoints.Matches, .lacking = fPoints.Lacking, .rows = StoredRows(fJob, fTask.Id())};
    trial.isDone = quiet.Error().isEmpty();
    trial.isSame = trial.isDone && std::ranges::equal(before, trial.rows, areSame);
    NoteFormerResults(trial, before);
    trial.state = fTask[u"State"].Text();
    if (const auto* answer = fTask.Find(u"Typ2")) trial.spreads = answer->Get();
    return trial;
}

void FormerTask::NoteFormerResults(Trial& trial, const std::vector<StoredRow>& before) {
    const auto given = [this](const QString& state, const StoredRow& shows, const StoredRow& showed) {
        return MadePoints(state, [&](const Punkt& now) {
            const bool isSecond = !KnowsNothing(shows.second) && LiesWhereGiven(shows.second, now);
            const auto shown = isSecond ? &StoredRow::second : &StoredRow::result;
            Punkt stored;
            return FormerlyGiven(now, shows.*shown, showed.*shown, fPoints.FindPkt(now.Nr, stored) ? stored : Punkt());
        });
    };
    trial.made = given(fTask[u"State"].Text(), {}, {});
    for (size_t i = 0; i < std::min(before.size(), trial.rows.size()); ++i) {
        StoredRow& row = trial.rows[i];
        if (!PointsIn(before[i].state).isEmpty()) {  // it was computed alone since, and knows its point
            row.state = before[i].state;
            row.made = StateIn(row.state, kMadePoints).toMap();
            continue;
        }
        row.made = given(row.state, row, before[i]);
        if (!LiesWhereGiven(row.result, before[i].result)) row.state = before[i].state;
    }
}

// Past the cursors: a row that is posted would be computed, and a task that is posted would be dated today.
void FormerTask::KeepRecord(const Trial& trial) {
    platform::Command whole(fJob);
    const auto withPoints = [isCopy = fWindow.State(kCopied).toBool()](const QString& state, const QVariantMap& made) {
        return StateWith(state, kMadePoints, isCopy ? QVariantMap() : made);
    };
    const auto hasResult = [](const StoredRow& row) { return !KnowsNothing(row.result); };
    const bool gaveOther =
        !fWindow.State(kCopied).toBool() && std::ranges::any_of(StoredRows(fJob, fTask.Id()), hasResult);
    const QString state = trial.isSame ? trial.state : StateWith(fTask[u"State"].Text(), kGaveOther, gaveOther);
    fJob.Writing();
    fJob.Sql("update MASTER set State = ?2, Typ2 = coalesce(Typ2, ?3) where ID = ?1")
        .Bind(1, fTask.Id())
        .Bind(2, QStringView(withPoints(state, trial.made)))
        .Bind(3, trial.isSame ? trial.spreads : platform::Value())
        .Run();
    for (const StoredRow& row : trial.rows)
        if (!row.state.isEmpty() || !row.made.isEmpty())
            fJob.Sql("update DETAIL set State = ?2 where ID = ?1")
                .Bind(1, row.id)
                .Bind(2, QStringView(withPoints(row.state, row.made)))
                .Run();
    fJob.Changed(u"MASTER", 0, false);
    fJob.Changed(u"DETAIL", 0, false);
    whole.Commit();
}

}  // namespace fieldor
