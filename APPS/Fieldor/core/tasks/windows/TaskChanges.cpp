// What the user has changed and not computed yet: he is asked when he goes on.
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/FormerTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

using platform::Table;

static bool IsTransformation(const TaskDescription& task) { return QByteArrayList({"TRF", "TRU"}).contains(task.code); }

static bool HasTransformation(platform::Database& job) {
    platform::Query any(job, "select 1 from MASTER where Type in ('TRF', 'TRU') limit 1");
    any.Open();
    return !any.Eof();
}

// What a batch or a report computes is no change of the user's. Many rows are computed as they are typed.
void TaskWindow::WatchChanges() {
    const auto watch = [this](std::function<void()>& event, std::function<bool()> counts) {
        event = [this, before = event, counts = std::move(counts)] {
            if (before) before();
            const bool isCorrection = !std::exchange(fAddsRow, false);
            if (IsUnattended() || !counts()) return;
            if (fWhat.rowsAreTasks) fChanged.clear();  // which are computed together
            fChanged[Ms.Id()] |= isCorrection;
        };
    };
    Dt.BeforePost = [this, before = Dt.BeforePost] {
        if (before) before();
        fAddsRow = Dt.state() == Table::State::Insert || (Grid && Grid->IsInNewRow());
    };
    const auto matters = [this] { return !fWhat.computeRow && !fWhat.rowPoint; };
    watch(Ms.AfterPost, [this] {
        if (fWhat.rowsAreTasks) return true;
        const auto before = fHeightsSeen;
        NoteHeights();  // those of numbers that are new here
        fHeightsSeen.insert(before);
        return !fWhat.results.empty() || !Dt.IsOpen() || Dt.Count() > 0 || !PointsIn(Ms).isEmpty();
    });
    watch(Dt.AfterPost, matters);
    watch(Dt.AfterDelete, matters);
    OnCloseQuery = [this] { return OfferToCompute(); };
    OnOthersCommand = [this](const QObject*) { return OfferToCompute(); };
}

QStringList TaskWindow::ResultsInSight() {
    if (!ErrorMsg().isEmpty()) return {};
    QStringList shown;
    for (const TaskResult& result : HeaderResults())
        if (!Ms[QString::fromLatin1(result.x)].IsNull())
            shown << PktNrOf(Ms[QString::fromLatin1(result.number)].Text());
    return shown;
}

QStringList TaskWindow::LackingResults() { return LackingIn(fSession.Database(), ResultsInSight()); }

// Of rows that got their numbers only after they had been computed, or were typed after all others had been. Those of a
// transformation show where their points came from.
QStringList TaskWindow::LackingRows() {
    const auto stored = [this] { return StoredRows(fSession.Database(), Ms.Id()); };
    const auto hasGiven = [](const StoredRow& row) { return !PointsIn(row.state).isEmpty(); };
    const std::vector<StoredRow> before = stored();
    const bool isComputed = std::ranges::any_of(before, hasGiven);
    const auto awaits = [&](const StoredRow& row) {
        return !hasGiven(row) && (isComputed || !KnowsNothing(row.result));
    };
    if (fWhat.rowsKnown || std::ranges::none_of(before, awaits)) return {};
    QStringList given;
    const QScopedValueRollback asItWas(fKeepsPointsOf, Ms.Id());
    ComputeAside([&] {
        const std::vector<StoredRow> now = stored();
        for (size_t i = 0; i < std::min(before.size(), now.size()); ++i)
            for (const Punkt& point : PointsIn(now[i].state))
                if (awaits(before[i]) && (KnowsNothing(before[i].result) || MayBeOne(point, before[i].result)))
                    given << point.Nr;
    });
    return LackingIn(fSession.Database(), given);
}

// What was stored once was deleted, and stays so.
QStringList TaskWindow::NeverStored() {
    QStringList numbers = LackingResults() + LackingRows();
    if (numbers.isEmpty()) return {};
    const QSet<QString> made = PointsOf(fSession.Database(), Ms.Id());
    numbers.removeIf([&](const QString& nr) { return made.contains(nr); });
    return numbers;
}

// Its changed data give others than it has stored, or were corrected and can't be computed without the user. Those of a
// new row may only be half typed. The options and known points of today are no matter here.
TaskWindow::Former TaskWindow::FormerPoints(bool isCorrected) {
    QSet<QString> made = PointsOf(fSession.Database(), Ms.Id()) + fRenumbered;
    Punkt former;
    made.removeIf([&](const QString& nr) { return !fSession.Points().FindPkt(nr, former); });  // it stays deleted
    if (isCorrected) made += PointsToGive(!made.isEmpty());
    if (made.isEmpty()) return kNone;
    const QScopedValueRollback asItWas(fKeepsPointsOf, Ms.Id());
    PointUse use{.isAsLast = true};
    const QScopedValueRollback watching(fSession.Points().Use, &use);
    const DeletedResults deleted(fSession, {Ms.Id()});
    std::vector<Share> now;
    const auto look = [&] {
        for (const QString& nr : deleted.WhichAreBack()) made.remove(nr);
        now = SharesOf(fSession.Database(), Ms.Id());
    };
    const bool isDone = ComputeAside(look).isEmpty() && ErrorMsg().isEmpty();
    if (use.changed.isEmpty() && !isDone) now.clear();  // it gives nothing
    if (!IsTransformation(fWhat))
        fSession.Points().NoteCorrected(Ms.Id(), use.changed, SharesOf(fSession.Database(), Ms.Id()), now);
    // What a transformation has moved since follows only the user's own command.
    const bool hasMoved = HasTransformation(fSession.Database()) && use.followed.intersects(use.changed);
    if (hasMoved || use.followed.intersects(fRenumbered)) return kForUser;
    if (use.changed.isEmpty()) return isCorrected && !isDone ? kForUser : kNone;
    return use.changed.intersects(made) ? kFormer : kNone;
}

void TaskWindow::NoteCorrection() {
    const bool mayCorrect = !IsUnattended() && !fWhat.rowsAreTasks && !IsTransformation(fWhat);
    if (!mayCorrect || !HasTransformation(fSession.Database())) return;
    for (Table* typed : {&Ms, &Dt})  // the user may not have left it yet
        if (typed->state() == Table::State::Edit) typed->PostIfModified();
    if (fChanged.value(Ms.Id())) FormerPoints(true);
}

static bool OffersToStore(const QStringList& numbers) {
    const QString question = numbers.size() == 1
                                 ? QStringLiteral("Punkt %1 jest w zadaniu, ale nie ma go w bazie. Zapisać go ?")
                                 : QStringLiteral("Punkty %1 są w zadaniu, ale nie ma ich w bazie. Zapisać je ?");
    return !numbers.isEmpty() && platform::Prompts::The().AskYesNo(question.arg(ListPoints(numbers)));
}

// Whoever leaves the window would go on with them. He may have stepped on to another task before. Each is asked about
// once, as computing it stores all that it gives. False: he wants to have results stored, and that has failed, or he
// has refused on the way.
bool TaskWindow::OfferToCompute() {
    Ms.PostIfModified();
    Rows().PostIfModified();
    const auto changed = std::exchange(fChanged, {});
    if (changed.isEmpty() || IsBatchWindow(*this)) return true;
    const platform::KeptRow here(Ms);
    std::vector<std::int64_t> unsaved;
    QStringList numbers;
    bool isDone = true, isRefused = false;
    for (const auto& [task, isCorrected] : changed.asKeyValueRange()) {
        if (Ms.Id() != task && !Ms.GoTo(task)) continue;
        bool isComputed = true;
        if (const Former former = FormerPoints(isCorrected); former != kNone) {
            const bool isWanted = platform::Prompts::The().AskYesNo(QStringLiteral(
                "Zmieniono dane zadania, a w bazie są jeszcze punkty obliczone z dawnych. Obliczyć je ?"));
            isRefused |= !isWanted;
            if (isWanted) isComputed = former == kForUser ? ComputeOrTell([this] { Calculate(); }) : ComputeAsBatch();
        } else if (const QStringList lacking = NeverStored(); !lacking.isEmpty()) {
            unsaved.push_back(task);
            numbers += lacking;
        }
        const QString due = WhatElseIsDue();
        if (!due.isEmpty()) fSession.Mesg().log(due);
        isDone &= isComputed || !due.isEmpty();  // or he hears of the command that comes first
    }
    if (!isDone) {
        fChanged = changed;
        return false;
    }
    fChanged.clear();  // what it has kept itself meanwhile is no change of the user's
    fRenumbered.clear();
    if (!isRefused) TellLeftOfInstruments(fSession);  // or he deletes a point that has yet to get its new number
    if (!OffersToStore(numbers) || StoreLacking(numbers, unsaved)) return true;
    fChanged = changed;
    return false;
}

// False: that has failed.
bool TaskWindow::StoreLacking(const QStringList& numbers, const std::vector<std::int64_t>& tasks) {
    const QScopedValueRollback isLeft(fIsLeft, true);
    const auto areStored = [&] { return LackingIn(fSession.Database(), numbers).isEmpty(); };
    for (const std::int64_t task : tasks)
        if (!areStored() && (Ms.Id() == task || Ms.GoTo(task))) ComputeOrTell([this] { Calculate(); });
    return areStored();
}

std::function<void()> TaskWindow::Leaving(void (TaskWindow::*by)()) {
    return [this, by] {
        if (OfferToCompute()) (this->*by)();
    };
}

}  // namespace fieldor
