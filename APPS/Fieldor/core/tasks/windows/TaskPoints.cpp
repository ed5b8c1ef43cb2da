// The known points that a task starts from: the job may have moved them, and the user may type others.
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointTexts.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/windows/BatchWindow.h"
#include "APPS/Fieldor/core/tasks/windows/FormerTask.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "PLATFORM/data/DataError.h"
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

std::vector<TaskWindow::MovedRow> TaskWindow::MovedRows() {
    std::vector<MovedRow> moved;
    if (!fWhat.rowsKnown) return moved;
    platform::Query rows(fSession.Database(), "select * from " + platform::Quoted(Dt.Name()) +
                                                  " where Master = :task and coalesce(Type, 0) <> -1");  // excluded
    for (rows.Bind("task", Ms.Id()).Open(); !rows.Eof(); rows.Next()) {
        if (!rows.Number(u"X") || !rows.Number(u"Y")) continue;
        const auto now = fSession.Points().FindPlaced(rows.Text(QString::fromLatin1(fWhat.rowNumber)));
        const auto isThere = [&](const Share& made) { return made.Nr == now->Nr && LiesWhereGiven(made, *now); };
        const auto hasPutItThere = [&] { return std::ranges::any_of(PointsIn(rows.Text(u"State")), isThere); };
        if (now && HasMovedSince(fSession, rows, *now) && !hasPutItThere())
            moved.push_back({Ms.Id(), PointInRow(rows), *now});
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

static QString MovedQuestion(const std::vector<MovedPoint>& moved, const QStringList& numbers) {
    if (numbers.size() > 1) return QStringLiteral("Współrzędne punktów %1 zmieniły się, odświeżyć ?");
    // A levelling line may well end open, at a point whose height something else has computed.
    if (!moved.empty() && !moved.front().inPlan && moved.front().copy.h->IsNull())
        return QStringLiteral("Baza ma wysokość punktu %1, której to zadanie nie używa. Użyć jej ?");
    return QStringLiteral("Współrzędne punktu %1 zmieniły się, odświeżyć ?");
}

// `route`: what has changed of its values.
static QString MovedQuestion(const std::vector<MovedPoint>& moved, const QStringList& numbers, const QString& route) {
    const bool isAll = numbers.size() == 1 && !route.isEmpty() && !moved.front().inPlan;
    if (isAll) return route + QStringLiteral(", odświeżyć ?");
    const QString points = MovedQuestion(moved, numbers).arg(ListPoints(numbers));
    return route.isEmpty() ? points : route + QStringLiteral(".\n") + points;
}

// The report and the sketch of a task show these beside points of tasks that still start from the former ones. A
// transformation has moved those, too, or named them.
static void TellWhoStillStartsThere(Session& session, const QStringList& numbers) {
    PointGivers givers(session.Database());
    PointMoves moves(givers);
    for (const QString& nr : numbers)
        if (Punkt now; session.Points().FindPkt(nr, now) && moves.BeforeTransformed(now).Nr.isEmpty())
            TellWhatIsDue(session, now.Nr);
}

// Nobody is asked for what can't be stored, nor about a task from a file, which has only named its points so far.
// False: there is nothing to compute anew.
bool TaskWindow::TakeMovedPoints(Since since) {
    const bool takesThemAnyway = fWhat.rowsAreTasks && since == Since::LastLook;
    if (KeepsPoints() || takesThemAnyway || !Ms.CanModify()) return false;
    const std::vector<MovedPoint> moved = PointsMoved(since);
    std::vector<MovedRow> movedRows;
    if (since == Since::TaskWasStored) movedRows = MovedRows();  // an open window takes them by "Oblicz"
    NoteHeights();
    QStringList numbers;
    for (const MovedPoint& point : moved) numbers << point.copy.nr->Text();
    for (const MovedRow& row : movedRows) numbers << row.now.Nr;
    numbers.removeDuplicates();
    if (numbers.isEmpty()) {
        fKeptPoints.clear();
        return false;
    }
    const bool onlyNamesThem = !moved.empty() && !fWhat.rowsAreTasks && !HasTakenPoints(Ms);
    const bool isUsed = since == Since::TaskWasStored || fWhat.rowsAreTasks || !fWhat.results.empty() || Dt.Count() > 0;
    const bool isAsked = !IsUnattended() && !onlyNamesThem && isUsed;
    const QString route = NewRouteValues(fSession, moved);
    if (isAsked && !platform::Prompts::The().AskYesNo(MovedQuestion(moved, numbers, route))) {
        KeepPoints(moved, movedRows);
        return false;
    }
    fKeptPoints.clear();
    if (isAsked) TellWhoStillStartsThere(fSession, numbers);
    FormerTask(*this).Learn();
    if (!isAsked && !route.isEmpty()) fSession.Mesg().log(route);
    for (const MovedPoint& point : moved) point.Take(fSession.Setup());
    Ms.PostIfModified();
    return !onlyNamesThem;
}

void TaskWindow::FollowPoints(Since since) {
    if (IsBatchWindow(*this) && !IsUnattended()) return;              // printed among others: its report takes them
    if (TakeMovedPoints(since) && !IsUnattended()) ComputeAsBatch();  // a batch computes it next
}

// Whatever is typed over them later, they tell in which system the task lies.
void TaskWindow::KeepPoints(const std::vector<MovedPoint>& inHeader, const std::vector<MovedRow>& inRows) {
    constexpr int kAll = -1;  // the current row may be a new one
    fKeepsPointsOf = fWhat.rowsAreTasks ? kAll : Ms.Id();
    fHasUnmoved = HasUnmovedPoint();
    const auto keep = [this](std::int64_t task, Punkt taken, const QString& nr) {
        taken.Nr = nr;
        if (!KnowsNothing(taken)) fKeptPoints[{task, nr}] = taken;
    };
    for (const MovedPoint& point : inHeader) keep(Ms.Id(), point.copy.Taken(), point.now.Nr);
    for (const MovedRow& row : inRows) keep(row.task, row.taken, row.now.Nr);
}

bool TaskWindow::KeepsFormerSystem() { return KeepsPoints() && HasLeftSystem(); }

bool TaskWindow::HasUnmovedPoint() {
    if (fWhat.rowsAreTasks) return false;  // a new one starts from where the job is now
    const PointPart& position = kPointParts[kPartXY];
    return std::ranges::any_of(TaskPoints(Ms), [&](const TaskPoint& known) {
        const Punkt taken = known.Taken();
        Punkt now;
        return position.IsIn(taken) && fSession.Points().FindPkt(known.nr->Text(), now) &&
               position.Agree(taken, now, PointPart::kCorrection);
    });
}

bool TaskWindow::HasLeftSystem() {
    PointGivers givers(fSession.Database());
    PointMoves moves(givers);
    const bool isAlone = KeepsPoints() ? fHasUnmoved : HasUnmovedPoint();
    const auto isKeptApart = [&](const auto& kept) {
        Punkt now;
        return kept.first.first == Ms.Id() && fSession.Points().FindPkt(kept.first.second, now) &&
               moves.HasLeftSystem(kept.second, now, isAlone);
    };
    const auto inHeader = [&](const MovedPoint& point) {
        return moves.HasLeftSystem(point.copy.Taken(), point.now, isAlone);
    };
    const auto inRow = [&](const MovedRow& row) { return moves.HasLeftSystem(row.taken, row.now, isAlone); };
    // What is being typed has another number by now, and still the former coordinates.
    if (KeepsPoints()) return std::ranges::any_of(fKeptPoints, isKeptApart);
    return std::ranges::any_of(MovedPoints(fSession, Ms), inHeader) ||
           (!fWhat.rowsAreTasks && std::ranges::any_of(MovedRows(), inRow));
}

std::optional<Punkt> TaskWindow::AsKept(const QString& item) {
    if (!KeepsPoints()) return {};
    const auto kept = fKeptPoints.find({Ms.Id(), PktNrOf(item)});
    if (kept == fKeptPoints.end()) return KeepsFormerSystem() ? std::optional(Punkt()) : std::nullopt;
    fSession.Mesg().log(
        QStringLiteral("Punkt %1 ma w tym zadaniu nadal dawne współrzędne. Aby użyć obecnych, otwórz zadanie ponownie "
                       "i odpowiedz \"Tak\"")
            .arg(kept->second.Nr));
    return kept->second;
}

std::optional<Punkt> TaskWindow::FindKnownAsk(const QString& item, const std::function<std::optional<Punkt>()>& inJob) {
    const auto kept = AsKept(item);
    if (!kept) return inJob ? inJob() : fSession.Points().FindPlacedAsk(item);
    if (KnowsNothing(*kept)) throw platform::DataError(WhyRowIsApart());
    return kept;
}

void TaskWindow::RefuseInFormerSystem() {
    if (!fShowing && KeepsFormerSystem()) throw platform::DataError(WhyRowIsApart());
}

// Its points have moved with the known ones. What it would give in the former system is for its report alone, so who
// computes it is asked again whether it follows them.
void TaskWindow::TakePointsToCompute() {
    const bool isFormer = !fWhat.rowsAreTasks && KeepsFormerSystem();
    if (isFormer) fKeepsPointsOf = 0;
    TakeMovedPoints(isFormer ? Since::TaskWasStored : Since::LastLook);
    if (!fWhat.rowsAreTasks && KeepsFormerSystem()) throw platform::Abort();
}

// Empty: what is being typed gets its place. Not beside points of a system that the task's known points have left: the
// user has kept these there.
QString TaskWindow::WhyRowIsApart() {
    const QString why = WhyStartsAreApart(fSession, Ms.Id());
    if (!why.isEmpty() || !KeepsFormerSystem()) return why;
    return QStringLiteral(
        "Punkt nie dostał nowych współrzędnych: punkty dane tego zadania leżą już w innym miejscu. Użyj \"Oblicz\" i "
        "odpowiedz \"Tak\", aby je odświeżyć");
}

bool TaskWindow::IsApart() {
    if (!fWhyApart.isEmpty()) fSession.Mesg().warning(fWhyApart);
    return !fWhyApart.isEmpty();
}

// The user is asked about the others first. What is typed would follow the job alone.
void TaskWindow::TakeOthersBefore(const platform::Field& nr) {
    const auto isOther = [&](const MovedPoint& moved) { return moved.copy.nr != &nr; };
    if (Ms.Id() == 0 || fWhat.rowsAreTasks || KeepsPoints() ||
        std::ranges::none_of(PointsMoved(Since::LastLook), isOther))
        return;
    TakeMovedPoints(Since::LastLook);
    Ms.Edit();  // the number is still being typed
}

// Nor does another known point. Where they have left it while the window stood open, the user is asked before that.
void TaskWindow::KeepInSystem(const TaskPoint& known) {
    known.nr->OnSetText = [this, type = known.nr->OnSetText](platform::Field& nr, const QString& typed) {
        const bool isAnother = Ms.Id() != 0 && PktNrOf(typed) != PktNrOf(nr.Text());
        if (isAnother && !KeepsPoints() && HasLeftSystem()) TakeMovedPoints(Since::LastLook);
        if (isAnother) TakeOthersBefore(nr);
        type ? type(nr, typed) : nr.Set(typed);
    };
    known.nr->OnValidate = [this, known, lookUp = known.nr->OnValidate](platform::Field& nr) {
        TakeOthersBefore(nr);  // the same number was typed again
        Punkt stored;
        const auto kept = fSession.Points().FindPkt(nr.Text(), stored) ? AsKept(nr.Text()) : std::nullopt;
        if (!kept) return lookUp(nr);
        for (platform::Field* value : {known.x, known.y, known.h})
            if (value) value->Clear();
        if (KnowsNothing(*kept)) return fSession.Mesg().warning(WhyRowIsApart());
        known.Take(fSession.Setup(), *kept);
    };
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

}  // namespace fieldor
