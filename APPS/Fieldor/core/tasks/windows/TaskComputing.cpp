// A task is computed as a whole, and the user hears what becomes of its points.
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/DeletedTasks.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/FormerTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Abort.h"

namespace fieldor {

using platform::Table;

// A task that can't be computed opens all the same. False: it can't, or the user has refused.
bool TaskWindow::ComputeOrTell(const std::function<void()>& compute) {
    try {
        platform::Command whole(fSession.Database());
        compute();
        whole.Commit();
        return true;
    } catch (const platform::Abort&) {
    } catch (const std::exception& e) {
        fSession.Mesg().error(QString::fromUtf8(e.what()));
    }
    return false;
}

bool TaskWindow::ComputeAsBatch() {
    const QScopedValueRollback batch(fSession.Setup().RefreshPoints, true);
    const QScopedValueRollback<int> collision(fSession.Setup().kolizja, kOverwrite);
    return ComputeOrTell([this] {
        TakePointsToCompute();
        ComputeAndTell();
    });
}

// Many rows are computed later.
void TaskWindow::GiveUpFormerNumbers() {
    for (const QString& result : PointsIn(Rows()).keys()) {
        const platform::Field* nr = Rows().Find(result);
        if (!nr || nr->type() != platform::Field::Type::Text) continue;
        const PointMaker maker{&Rows(), result, PointMaker::KeepsNumber};
        const QString now = maker.NumberOf(PktNrOf(nr->Text())), before = maker.GivenLast().Nr;
        const bool isComputedLater = !fWhat.computeRow && !fWhat.rowPoint;
        if (isComputedLater && !before.isEmpty() && before != now) fRenumbered << now;
        fSession.Points().GiveUp(maker, now);
    }
}

void TaskWindow::DeleteRow() {
    Points& points = fSession.Points();
    for (const QString& result : PointsIn(Rows()).keys())
        if (const auto former = points.GiveUp({&Rows(), result}, {})) points.DropLater(*former);
    Rows().Delete();
    TellWhatBecameOfPoints(fSession);
}

void TaskWindow::StoreAndTell(const std::function<void()>& store) {
    if (!fStores) RefuseInFormerSystem();
    TellAfterwards(store);
}

// What others have made of a point stays. The user hears of it once, when all is stored.
void TaskWindow::TellAfterwards(const std::function<void()>& store) {
    if (fStores) return store();
    const QScopedValueRollback outermost(fStores, true);
    fSession.Points().LeftAlone.clear();
    fSession.Points().Unmeasured.clear();
    fSession.Points().HeightsLeft.clear();
    store();
    if (!fShowing)
        for (const QString& nr : std::as_const(fSession.Points().LeftAlone)) fToldOthers << nr.section(u' ', 0, 0);
    TellWhatBecameOfPoints(fSession);
}

void TaskWindow::SBClearClick() {
    if (fWhat.rowsAreTasks) return ClearTableAsk(Ms);
    const PointStarts starts = fSession.Points().StartsOf(Ms.Id());
    std::vector<Share> given;
    ClearTableAsk(Dt,
                  [&] { std::ranges::copy(fSession.Points().KeepPointsOf(Dt, starts), std::back_inserter(given)); });
    if (Ms.Id() != 0) Ms.PostIfModified();
    TellPointsOfDeletedRows(fSession, given);
}

void TaskWindow::TellOnce(const char* what, const QString& text, bool isSeen) {
    if (!isSeen && !text.isEmpty() && State(what).toString() != text) fSession.Mesg().warning(text);
    SetState(what, text.isEmpty() ? QVariant() : text);
    Ms.PostIfModified();
}

void TaskWindow::ShowStored() {
    fKeepsPointsOf = 0;  // who reads it again is asked again
    TurnSwitches();
    if (!IsUnattended() || !IsLeftToUser()) FormerTask(*this).Learn();  // before anything is edited
    FollowPoints();
}
void TaskWindow::Calculate() {
    if (IsUnattended() && IsLeftToUser()) return TellAfterwards([this] { NameWhenDue(); });
    NoteCorrection();
    TakePointsToCompute();
    FormerTask(*this).Learn();
    ComputeAndTell();
    TellFormerPoints();
    NoteHeights();  // the task may have changed them itself
}

void TaskWindow::NameWhenDue() {
    PointUse* const batch = fSession.Points().Use;
    PointUse use;
    const QScopedValueRollback watching(fSession.Points().Use, &use);
    const QString due = WhatIsDue();
    if (batch) {  // what it has changed is taken back
        batch->lookedUp += use.lookedUp;
        batch->followed += use.followed;
        batch->apart += use.apart;
    }
    if (due.isEmpty()) return;
    const QStringList deleted = DeletedResults(fSession, {Ms.Id()}).Numbers();
    const QSet<QString> elsewhere = use.changed - use.unseen;
    const bool stayDeleted = !elsewhere.isEmpty() && QSet(deleted.begin(), deleted.end()).contains(elsewhere);
    if (stayDeleted) return fSession.Mesg().log(DeletedResults::kAreGone, deleted);
    fSession.Mesg().warning(due);
    NamedAsDue(fSession, Ms.Id());
    // Where the station itself would move first, nothing was computed.
    NoteElsewhere(fSession, Ms.Id(), use.changed.isEmpty() ? PointsOf(fSession.Database(), Ms.Id()) : elsewhere,
                  !elsewhere.isEmpty() && use.inHeight.contains(elsewhere));
}

QString TaskWindow::WhatIsDue() {
    if (ComputeAside([] {}).isEmpty()) return {};
    return QStringLiteral(
        "Stanowiska nie przeliczono. Otwórz je i użyj \"Oblicz\", a potem ponownie \"Zaznacz wszystko\" i "
        "\"Przelicz\"");
}

void TaskWindow::ComputeAndTell() {
    if (const QString why = WhyStartsAreApart(fSession, Ms.Id()); !why.isEmpty()) {
        NoteElsewhere(fSession, Ms.Id(), PointsOf(fSession.Database(), Ms.Id()));
        throw platform::DataError(why);
    }
    const QStringList reductions = KeepsPoints() ? QStringList() : OtherReductions(Ms, fSession.Setup());
    const bool gaveOther = State(FormerTask::kGaveOther).toBool();
    const int changes = fSession.Points().Changes;
    SetState(FormerTask::kGaveOther, {});
    auto stillChanged = fChanged;
    stillChanged.remove(Ms.Id());
    const DeletedResults deleted(fSession, {Ms.Id()});
    TellAfterwards([this] { ComputeWhole([this] { SBCalcClick(); }); });
    if (!IsBatchWindow(*this)) deleted.TellWhichAreBack();  // which names those of all its tasks
    fChanged = stillChanged;
    fRenumbered.clear();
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
    if (!KeepsPoints() && HasSetup(Ms))
        KeepSetup(Ms, fSession.Setup(),
                  IsUnattended() ? OwnSetup::Reductions : OwnSetup::Reductions | OwnSetup::Rounding);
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
