// The points that a task starts from, and those that it has made: what becomes of them when it is computed again.
#include <ranges>

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointTexts.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/FormerTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Abort.h"

namespace fieldor {

using platform::Table;

// In a window that stays open, a height that differs has been typed, unless the job has changed it meanwhile.
std::vector<MovedPoint> TaskWindow::PointsMoved(Since since) {
    std::vector<MovedPoint> moved = MovedPoints(fSession, Ms);
    if (since == Since::LastLook)
        std::erase_if(moved, [this](const MovedPoint& point) {
            return !point.inPlan && point.values.empty() &&
                   fHeightsSeen.value(point.now.Nr, point.now.H) == point.now.H;
        });
    return moved;
}

QStringList TaskWindow::MovedRowPoints() {
    QStringList moved;
    if (!fWhat.rowsKnown) return moved;
    platform::Query rows(fSession.Database(), "select * from " + platform::Quoted(Dt.Name()) +
                                                  " where Master = :task and coalesce(Type, 0) <> -1");  // excluded
    for (rows.Bind("task", Ms.Id()).Open(); !rows.Eof(); rows.Next()) {
        if (!rows.Number(u"X") || !rows.Number(u"Y")) continue;
        const auto now = fSession.Points().FindPlaced(rows.Text(QString::fromLatin1(fWhat.rowNumber)));
        const auto isThere = [&](const Share& made) { return made.Nr == now->Nr && LiesWhereGiven(made, *now); };
        const auto hasPutItThere = [&] { return std::ranges::any_of(PointsIn(rows.Text(u"State")), isThere); };
        if (now && HasMovedSince(fSession, rows, *now) && !hasPutItThere()) moved << now->Nr;
    }
    return moved;
}

void TaskWindow::NoteHeights() {
    for (const TaskPoint& copy : TaskPoints(Ms))
        if (Punkt now; fSession.Points().FindPkt(copy.nr->Text(), now)) fHeightsSeen[now.Nr] = now.H;
}

static QString NewRouteValues(Session& session, const std::vector<MovedPoint>& moved) {
    const auto point = std::ranges::find_if(moved, [](const MovedPoint& p) { return !p.values.empty(); });
    if (point == moved.end()) return {};
    QStringList changes;
    for (const RouteValue& value : point->values)
        changes << QStringLiteral("%1 z %2 na %3")
                       .arg(value.name, session.Format().FieldToStrDist(*value.field),
                            session.Format().FloatToStrDist(value.now));
    return QStringLiteral("W punkcie %1 zmieniły się dane trasy: ").arg(point->now.Nr) + changes.join(u", ");
}

bool TaskWindow::KeepsFormerSystem() {
    if (!KeepsPoints()) return false;
    PointGivers givers(fSession.Database());
    PointMoves moves(givers);
    return std::ranges::any_of(MovedPoints(fSession, Ms), [&](const MovedPoint& point) {
        return moves.HasLeftSystem(point.copy.Taken(), point.now);
    });
}

static QString MovedQuestion(const std::vector<MovedPoint>& moved, const QStringList& numbers) {
    if (numbers.size() > 1) return QStringLiteral("Współrzędne punktów %1 zmieniły się, odświeżyć ?");
    // A levelling line may well end open, at a point whose height something else has computed.
    if (!moved.empty() && !moved.front().inPlan && moved.front().copy.h->IsNull())
        return QStringLiteral("Baza ma wysokość punktu %1, której to zadanie nie używa. Użyć jej ?");
    return QStringLiteral("Współrzędne punktu %1 zmieniły się, odświeżyć ?");
}

// Nobody is asked for what can't be stored, nor about a task from a file, which has only named its points so far.
// False: there is nothing to compute anew.
bool TaskWindow::TakeMovedPoints(Since since) {
    const bool takesThemAnyway = fWhat.rowsAreTasks && since == Since::LastLook;
    if (KeepsPoints() || takesThemAnyway || !Ms.CanModify()) return false;
    const std::vector<MovedPoint> moved = PointsMoved(since);
    NoteHeights();
    QStringList numbers;
    for (const MovedPoint& point : moved) numbers << point.copy.nr->Text();
    if (since == Since::TaskWasStored) numbers += MovedRowPoints();  // an open window takes them by "Oblicz"
    numbers.removeDuplicates();
    if (numbers.isEmpty()) return false;
    const bool onlyNamesThem = !moved.empty() && !fWhat.rowsAreTasks && !HasTakenPoints(Ms);
    const bool isUsed = since == Since::TaskWasStored || fWhat.rowsAreTasks || !fWhat.results.empty() || Dt.Count() > 0;
    const bool isAsked = !fSession.Setup().RefreshPoints && !onlyNamesThem && isUsed;
    const QString route = NewRouteValues(fSession, moved);
    const auto question = [&] {
        const bool isAll = numbers.size() == 1 && !route.isEmpty() && !moved.front().inPlan;
        if (isAll) return route + QStringLiteral(", odświeżyć ?");
        const QString points = MovedQuestion(moved, numbers).arg(ListPoints(numbers));
        return route.isEmpty() ? points : route + QStringLiteral(".\n") + points;
    };
    if (isAsked && !platform::Prompts::The().AskYesNo(question())) {
        constexpr int kAll = -1;  // the current row may be a new one
        fKeepsPointsOf = fWhat.rowsAreTasks ? kAll : Ms.Id();
        return false;
    }
    // Its report and sketch show these beside points of tasks that still start from the former ones. A transformation
    // has moved those, too, or named them.
    if (isAsked) {
        PointGivers givers(fSession.Database());
        PointMoves moves(givers);
        for (const QString& nr : numbers)
            if (Punkt now; fSession.Points().FindPkt(nr, now) && moves.BeforeTransformed(now).Nr.isEmpty())
                TellWhatIsDue(fSession, now.Nr);
    }
    FormerTask(*this).Learn();
    if (!isAsked && !route.isEmpty()) fSession.Mesg().log(route);
    for (const MovedPoint& point : moved) point.Take(fSession.Setup());
    Ms.PostIfModified();
    return !onlyNamesThem;
}

void TaskWindow::FollowPoints(Since since) {
    const bool isBatch = fSession.Setup().RefreshPoints;  // which computes it next
    if (IsBatchWindow(*this) && !isBatch) return;         // printed among others: its report takes them
    if (TakeMovedPoints(since) && !isBatch) ComputeAsBatch();
}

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
        TakeMovedPoints(Since::LastLook);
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

// Where the row has given the point itself, or the instrument, it is named anyway. A control point is there, even
// beside the right one.
void TaskWindow::LeaveNumber(const platform::Field& nr, const QString& typed) {
    Punkt before, now;
    Points& points = fSession.Points();
    if (PktNrOf(nr.Text()) == PktNrOf(typed) || !points.FindPkt(nr.Text(), before)) return;
    const bool isGiven = !KnowsNothing(PointMaker{&nr.Owner(), nr.Name()}.GivenLast()) || points.AwaitsTask(before.Nr);
    const bool isAnother = points.FindPkt(typed, now) && (!MayBeOne(before, now) || LieApart(before, now));
    if (!isGiven && !isAnother && before.typ == 0)
        points.Former.push_back({{{.Nr = before.Nr}}, {.Nr = PktNrOf(typed)}});
}

void TaskWindow::AskWhetherNext(platform::Field& start) {
    start.OnSetText = [this, type = start.OnSetText](platform::Field& nr, const QString& typed) {
        if (IsNext(nr, typed)) BeginNext(nr);
        type ? type(nr, typed) : nr.Set(typed);
    };
}

bool TaskWindow::IsNext(const platform::Field& start, const QString& typed) {
    // A wrong number may have been tried since.
    platform::Query stored(fSession.Database(), "select * from MASTER where ID = :task");
    if (stored.Bind("task", Ms.Id()).Open(); stored.Eof()) return false;
    const auto isAnother = [&](const platform::Field& field, const QString& nr) {
        const QString former = PktNrOf(stored.Text(field.Name())), now = PktNrOf(nr);
        if (former.isEmpty() || now.isEmpty() || now == former) return false;
        const auto taken = [&](QChar column) { return stored.Number(column + field.Name().mid(1)).value_or(0); };
        const Punkt before{.X = taken(u'X'), .Y = taken(u'Y'), .H = taken(u'H')};
        Punkt point;  // it may only have got another number
        return KnowsNothing(before) || !fSession.Points().FindPkt(now, point) || !LiesWhereGiven(before, point);
    };
    // Who corrects both ends of a line has answered at the first one.
    const auto isAnswered = [&](const char* column) {
        const platform::Field& other = Ms[QString::fromLatin1(column)];
        return &other != &start && isAnother(other, other.Text());
    };
    return isAnother(start, typed) && !std::ranges::any_of(fWhat.starts, isAnswered) &&
           WantsNext(PktNrOf(typed), PktNrOf(stored.Text(start.Name())));
}

bool TaskWindow::WantsNext(const QString& start, const QString& former) {
    const QStringList made = SortedNumbers(PointsOf(fSession.Database(), Ms.Id()).values());
    const QString question =
        QStringLiteral("Zacząć od %1 nowe zadanie ? Jeżeli nie, przeniosą się punkty, które wyznaczono od %2")
            .arg(start, former);
    return !made.isEmpty() && platform::Prompts::The().AskYesNo(ForBox(NamePoints(question, made)));
}

// With what was typed over the former task before `start`. The next line may begin at the same point.
void TaskWindow::BeginNext(const platform::Field& start) {
    std::vector<std::pair<platform::Field*, platform::Value>> typed;
    for (const TaskGroup& group : fWhat.header)
        for (const TaskColumn& input : group.inputs) {
            platform::Field& field = Ms[QString::fromLatin1(input.name)];
            if (&field != &start && !input.computed) typed.emplace_back(&field, field.Get());
        }
    Ms.Cancel();
    std::erase_if(typed, [](const auto& one) { return one.first->Name() != u"N1" && one.first->Get() == one.second; });
    Ms.Append();
    for (const auto& [field, value] : typed) field->Set(value);
}

void TaskWindow::DeleteRow() {
    Points& points = fSession.Points();
    for (const QString& result : PointsIn(Rows()).keys())
        if (const auto former = points.GiveUp({&Rows(), result}, {})) points.DropLater(*former);
    Rows().Delete();
    TellWhatBecameOfPoints(fSession);
}

// What others have made of a point stays. The user hears of it once, when all is stored.
void TaskWindow::StoreAndTell(const std::function<void()>& store) {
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
    TurnSwitches();
    if (!fSession.Setup().RefreshPoints || !IsLeftToUser()) FormerTask(*this).Learn();  // before anything is edited
    FollowPoints();
}

static bool IsTransformation(const TaskDescription& task) { return QByteArrayList({"TRF", "TRU"}).contains(task.code); }

static bool HasTransformation(platform::Database& job) {
    platform::Query any(job, "select 1 from MASTER where Type in ('TRF', 'TRU') limit 1");
    any.Open();
    return !any.Eof();
}

void TaskWindow::Calculate() {
    if (fSession.Setup().RefreshPoints && IsLeftToUser()) return StoreAndTell([this] { NameWhenDue(); });
    const bool mayCorrect = !fSession.Setup().RefreshPoints && !fWhat.rowsAreTasks && !IsTransformation(fWhat);
    if (mayCorrect && HasTransformation(fSession.Database())) {
        for (Table* typed : {&Ms, &Dt})  // the user may not have left it yet
            if (typed->state() == Table::State::Edit) typed->PostIfModified();
        if (fChanged.value(Ms.Id())) FormerPoints(true);  // notes the points that a correction is about to move
    }
    TakeMovedPoints(Since::LastLook);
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

// What a batch or a report computes is no change of the user's. Many rows are computed as they are typed.
void TaskWindow::WatchChanges() {
    const auto watch = [this](std::function<void()>& event, std::function<bool()> counts) {
        event = [this, before = event, counts = std::move(counts)] {
            if (before) before();
            const bool isCorrection = !std::exchange(fAddsRow, false);
            if (fSession.Setup().RefreshPoints || !counts()) return;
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
    OnCloseQuery = OnOthersCommand = [this] { return OfferToCompute(); };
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
    // Its points have moved with the known ones. What it gives in the former system is for its report.
    int& rule = fSession.Setup().kolizja;
    const QScopedValueRollback leaving(rule, KeepsFormerSystem() ? int(kKeepOld) : rule);
    StoreAndTell([this] { ComputeWhole([this] { SBCalcClick(); }); });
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
