#include "APPS/Fieldor/measurements/windows/TransformingWindow.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/pointlist/windows/DlgListPkt.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/measurements/windows/DlgOpcjeTrafo.h"
#include "APPS/Fieldor/measurements/windows/ReplacingMeans.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {
constexpr QStringView kOwnSource = u"F4";
constexpr char kFollows[] = "follows";    // the source is the new point of another row
constexpr char kLeft[] = "left";          // points of "Masowo" that are to stay, as those of another survey
constexpr char kMeasured[] = "measured";  // those that have kept their numbers, and whose measurements are known
constexpr double kCorrection = 100;       // metres: no correction moves a point farther

// For the running command: the user has agreed to it. The rule that leaves old points as they are would leave these in
// the first system, and the one that asks would ask once more.
void ReplaceAgreedPoints(TSetup& setup, bool hasAgreedToEach) {
    const int rule = setup.kolizja;
    if (rule != 1 && (rule != 3 || !hasAgreedToEach)) return;
    platform::AtCommandEnd([&setup, rule] { setup.kolizja = rule; });
    setup.kolizja = 0;
}

QSet<QString> NumbersIn(const QVariant& list) {
    const QStringList numbers = list.toStringList();
    return {numbers.begin(), numbers.end()};
}

// The place or the height: what a transformation has changed more.
size_t MovedPart(const Punkt& before, const Punkt& made) {
    return DistXY(before.X, before.Y, made.X, made.Y) < std::abs(before.H - made.H) ? kPartH : kPartXY;
}

double Apart(const Punkt& a, const Punkt& b) { return std::hypot(a.X - b.X, a.Y - b.Y, a.H - b.H); }

// The control points of the other system, say, were read over the own ones: a source lies far nearer now to what was
// made of it than that to where it lay.
bool HasGoneThere(const Punkt& before, const Punkt& made, const Punkt& now) {
    return DistXY(made.X, made.Y, now.X, now.Y) < 0.01 * DistXY(made.X, made.Y, before.X, before.Y);
}

}  // namespace

void ForEachTransformed(platform::Database& job, const QString& type,
                        const std::function<void(const Punkt& before, const Punkt& made, std::int64_t task)>& look,
                        bool onlyInPlace) {
    platform::Query tasks(job, "select ID, State from MASTER where Type = :type");
    for (tasks.Bind("type", type).Open(); !tasks.Eof(); tasks.Next())
        for (const auto& [before, now] : MovedPointsIn(tasks.Text(u"State")))
            if (!onlyInPlace || before.Nr == now.Nr) look(before, now, tasks.Integer(u"ID"));
    platform::Query rows(job,
                         "select Master, Nr, Nr1, X, Y, H, F1, F2, F3 from DETAIL where X + Y is not null and "
                         "Master in (select ID from MASTER where Type = :type)");
    const auto value = [&](QStringView column) { return rows.Number(column).value_or(0); };
    for (rows.Bind("type", type).Open(); !rows.Eof(); rows.Next())
        if (const QString from = PktNrOf(rows.Text(u"Nr")), to = PktNrOf(rows.Text(u"Nr1")); !onlyInPlace || from == to)
            look({from, value(u"X"), value(u"Y"), value(u"H")}, {to, value(u"F1"), value(u"F2"), value(u"F3")},
                 rows.Integer(u"Master"));
}

TransformingWindow::TransformingWindow(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what), fAbove(&AddLineAboveGrid()), H_on(new QCheckBox(QStringLiteral("H"))) {
    H_on->setObjectName(QStringLiteral("H_on"));
    connect(H_on, &QCheckBox::toggled, this, &TransformingWindow::ShowColumns);
    fAbove->addStretch();
    fAbove->addWidget(H_on);
    Dt.Stored(kOwnSource.toString());
    Dt.AfterEdit = [this] { fRowNr = fSourceNr = PktNrOf(Dt[u"Nr"].Text()); };
    Dt[u"Nr"].OnChange = [this](platform::Field&) { TakeOtherNumber(); };
    Dt[u"Nr"].OnValidate = [this](platform::Field&) {
        if (PktNrOf(Dt[u"Nr"].Text()) != fSourceNr) return;
        if (OwnSourceOfRow() == kTyped)
            ForgetSource();  // to be typed anew
        else if (MovedSource())
            BeginAgain();
    };
}

// What the former one has left in the row is not this one's, unless it came from a file. A new number that was formed
// of the former one would give that point a false place.
void TransformingWindow::TakeOtherNumber() {
    const bool hasMoved = MovedSource().has_value();
    if (OwnSourceOfRow() == 0 || OwnSourceOfRow() == kTyped) ForgetSource();
    const QString nr = PktNrOf(Dt[u"Nr"].Text()), item = Dt[u"Nr1"].Text(), made = PktNrOf(item);
    if (nr.isEmpty()) return;  // the next one follows the former
    const QString now = Program().The<TDlgOpcjeTrafo>().MadeOfOther(made, std::exchange(fSourceNr, nr), nr);
    if (now != made)
        Dt[u"Nr1"].Set(PktItem(now, PktKodOf(item)));
    else if (hasMoved)
        BeginAgain();
}

void TransformingWindow::ForgetSource() {
    ForgetRowPoint();
    Dt[kOwnSource].Clear();
}

// As if the row had never been computed: its source lies in the first system.
void TransformingWindow::BeginAgain() {
    ForgetSource();
    PointMaker{&Dt, u"Nr1"_s}.LeaveToJob(PktNrOf(Dt[u"Nr1"].Text()));
}

// Only the row knows where a point that keeps its number has come from. The task remembers it when the point stays.
void TransformingWindow::DeleteRow() {
    const Punkt made = Made(), source = Source(), rest = Program().Points().WithoutResult({&Dt, u"Nr1"_s});
    const bool wouldGoBack = IsInPlace() && !KnowsNothing(rest) && SystemOf(rest, source, made) == System::First;
    const bool stays = wouldGoBack && !platform::Prompts::The().AskToLose(
                                          u"Punkt %1 leży tam, gdzie przeniosła go transformacja. Przywrócić mu dawne "
                                          "współrzędne ?"_s.arg(made.Nr));
    if (!stays) return TaskWindow::DeleteRow();
    KeepMovedPoints(Ms, {{source, made}});
    Ms.PostIfModified();
    Dt.Delete();
}

void TransformingWindow::ShowColumns() {
    (*Grid)[u"H"].visible = (*Grid)[u"F3"].visible = H_on->isChecked();
    Grid->Redraw();
}

TransformingWindow::OwnSource TransformingWindow::OwnSourceOfRow() { return OwnSource(Dt[kOwnSource].Integer()); }

void TransformingWindow::SetOwnSource(const PointXYH& source, OwnSource kind) {
    Dt[u"X"].Set(source.X);
    Dt[u"Y"].Set(source.Y);
    Dt[u"H"].Set(source.H == 0.0 ? std::nullopt : source.H);  // unknown, as in the job
    Dt[kOwnSource].Set(int(kind));
}

// The corner of a drawing at (0, 0) goes on being one when the job is no longer local.
bool TransformingWindow::IsPlaced(const Punkt& source) {
    return Program().Points().IsPlaced(source) || (Dt[u"X"].Number() == source.X && Dt[u"Y"].Number() == source.Y);
}

void TransformingWindow::TakeCoordinates(const Punkt& source) {
    const std::optional<double> none;
    const bool placed = IsPlaced(source);
    Dt[u"X"].Set(placed ? source.X : none);
    Dt[u"Y"].Set(placed ? source.Y : none);
    Dt[u"H"].Set(source.HasHeight() ? source.H : none);
}

void TransformingWindow::ReadResults() {
    fResults.emplace();
    const auto add = [this](const Punkt& made) {
        fResults->insert(made.Nr, {made.X, made.Y});
        return made;
    };
    platform::Query rows(Program().Database(),
                         "select Nr1, F1, F2, State from DETAIL where Master = :task and Nr1 <> ''");
    for (rows.Bind("task", Ms.Id()).Open(); !rows.Eof(); rows.Next()) {
        const auto X = rows.Number(u"F1"), Y = rows.Number(u"F2");
        if (X && Y)
            add({PktNrOf(rows.Text(u"Nr1")), *X, *Y});
        else
            MadePoints(rows.Text(u"State"), add);  // the row has forgotten its result, but the point lies there
    }
    fMeasured = NumbersIn(State(kMeasured));
    fMeasuredIn.reset();
    fMovedInPlace.clear();
    const auto look = [this](const Punkt& before, const Punkt& made, std::int64_t task) {
        fMovedInPlace.insert(made.Nr, {before, made, task});
    };
    for (const QString& type : {u"TRU"_s, u"TRF"_s}) ForEachTransformed(Program().Database(), type, look, true);
}

// Another row has put it where it lies.
bool TransformingWindow::IsResult(const Punkt& source) {
    if (!fResults) ReadResults();
    const auto result = fResults->constFind(source.Nr);
    constexpr double kRounded = 0.01;
    return result != fResults->constEnd() && DistXY(result->X, result->Y, source.X, source.Y) < kRounded;
}

bool TransformingWindow::IsInPlace() { return PktNrOf(Dt[u"Nr"].Text()) == PktNrOf(Dt[u"Nr1"].Text()); }

bool TransformingWindow::HasRowsInPlace() {
    bool has = false;
    ForEachRow([&] { has |= IsInPlace(); });
    return has;
}

// Where the row has put its new point. Nothing: it is new, or an older version has stored it.
Punkt TransformingWindow::Made() { return PointMaker{&Dt, u"Nr1"_s}.Given(PktNrOf(Dt[u"Nr1"].Text())); }

// As the row has taken it.
Punkt TransformingWindow::Source() {
    const auto value = [this](QStringView column) { return Dt[column].Number().value_or(0); };
    return {PktNrOf(Dt[u"Nr"].Text()), value(u"X"), value(u"Y"), value(u"H")};
}

bool TransformingWindow::LiesAtSource(const Punkt& point) {
    const Punkt source = Source();
    return LiesStillWhereGiven(Program().Database(), {.X = source.X, .Y = source.Y}, point);
}

// The new point of another row may have the number of this row's source, and has taken its place. The row goes on from
// what it was, unless that was the other's result already.
bool TransformingWindow::IsReplaced(const Punkt& source) {
    return !LiesAtSource(source) && IsResult(source) && !StateOf(Dt, kFollows).toBool();
}

// A transformation has taken the source on to a third system in its place.
bool TransformingWindow::HasGoneOn(const Punkt& now) {
    constexpr double kFar = 10000;
    const Punkt source = Source();
    // New points follow when the transformation that had put it there is corrected.
    if (DistXY(source.X, source.Y, now.X, now.Y) < kCorrection) return false;
    if (!fResults) ReadResults();
    return std::ranges::any_of(fMovedInPlace.values(now.Nr), [&](const MovedHere& moved) {
        const auto& [before, made, task] = moved;
        return DistXY(before.X, before.Y, made.X, made.Y) > kFar &&
               LiesStillWhereGiven(Program().Database(), {.X = made.X, .Y = made.Y}, now);
    });
}

// Not where the transformation leads from there to what it had made before. Its fit points have come there, too: they
// were in a wrong system.
bool TransformingWindow::HasGoneOver(const Punkt& before, const Punkt& made, const Punkt& now) {
    if (!HasGoneThere(before, made, now)) return false;
    const auto again = Transformed(now);
    return !again || !HasGoneThere(before, made, {.X = again->X, .Y = again->Y});
}

// The source as others have moved it between the systems: they have changed it after it had been transformed in its
// place, or it has come where the row has put another point, or farther.
std::optional<Punkt> TransformingWindow::MovedSource() {
    const Punkt made = Made();
    Punkt now;
    const bool hasMade = Dt[kOwnSource].IsNull() && (made.X != 0 || made.Y != 0);
    if (!hasMade || !Program().Points().FindPkt(Dt[u"Nr"].Text(), now)) return {};
    const bool hasMoved = IsInPlace() ? !LiesStillWhereGiven(Program().Database(), {.X = made.X, .Y = made.Y}, now)
                                      : HasGoneOver(Source(), made, now) || HasGoneOn(now);
    return hasMoved ? std::optional(now) : std::nullopt;
}

// It need not lie in the system of the job when its transformation leads there. Otherwise a digit may be wrong.
void TransformingWindow::CheckTyped(const Punkt& source) {
    const Points& points = Program().Points();
    const QString why = points.WhatIsWrongWith(source);
    const auto made = TransformPoint({source.X, source.Y, {}});
    if (!why.isEmpty() && !(made && points.WhatIsWrongWith({source.Nr, made->X, made->Y}).isEmpty()))
        Program().Mesg().warning(u"Punkt %1: %2"_s.arg(source.Nr, why));
}

// Of a point that was moved from `before` to `made`: the system that it lies nearer to now, in what was changed more.
auto TransformingWindow::SystemOf(const Punkt& now, const Punkt& before, const Punkt& made) -> System {
    const double first = DistXY(before.X, before.Y, now.X, now.Y), second = DistXY(made.X, made.Y, now.X, now.Y);
    if (std::min(first, second) > kCorrection) return System::Neither;
    const bool isOfHeights = MovedPart(before, made) == kPartH;
    const bool isSecond = isOfHeights ? std::abs(made.H - now.H) < std::abs(before.H - now.H) : second < first;
    return isSecond ? System::Second : System::First;
}

bool TransformingWindow::LiesWhereMoved(const Punkt& before, const Punkt& made, const Punkt& now) {
    return kPointParts[MovedPart(before, made)].IsAt(made, now, RoundingOf(Program().Database(), now));
}

// A correction of the measurement may be greater than what the transformation changes. Then what a task before this one
// has measured lies in the system of the known point that it started from.
auto TransformingWindow::SystemOfMeasured(const Punkt& now, const Punkt& before, const Punkt& made) -> System {
    if (DistXY(before.X, before.Y, made.X, made.Y) < kCorrection) {
        if (!fMeasuredIn) ReadMeasured();
        for (const auto& [measured, system] : fMeasuredIn->values(now.Nr))
            if (LieTogether(measured, now)) return system;
    }
    return SystemOf(now, before, made);
}

void TransformingWindow::ReadMeasured() {
    if (!fResults) ReadResults();
    fMeasuredIn.emplace();
    platform::Query tasks(Program().Database(),
                          "select ID, N1, X1, Y1, H1 from MASTER where ID < :task and N1 <> '' and X1 is not null");
    const auto value = [&](QStringView column) { return tasks.Number(column).value_or(0); };
    for (tasks.Bind("task", Ms.Id()).Open(); !tasks.Eof(); tasks.Next()) {
        const Punkt start{PktNrOf(tasks.Text(u"N1")), value(u"X1"), value(u"Y1"), value(u"H1")};
        const bool hasMoved = std::ranges::any_of(fMovedInPlace.values(start.Nr), [&](const MovedHere& moved) {
            return SystemOf(start, moved.before, moved.made) == System::Second;
        });
        const std::vector<Share> given = SharesOf(Program().Database(), tasks.Integer(u"ID"));
        if (std::ranges::find(given, start.Nr, &Share::Nr) != given.end()) continue;  // a free station
        for (const Share& point : given)
            fMeasuredIn->insert(point.Nr, {point, hasMoved ? System::Second : System::First});
    }
}

// A point that a task has moved in its place follows its measurement, which may have been corrected since: its source
// is what it would be without that task. Where others have measured it in the second system, or moved it too, it is
// what it was.
Punkt TransformingWindow::SourceInPlace(const MovedHere& moved) {
    const auto& [before, made, task] = moved;
    if (KnowsNothing(made) || KeepsPoints()) return before;
    Points& points = Program().Points();
    if (points.Use) points.Use->followed << made.Nr;
    Punkt now, measured = points.Beneath(made.Nr, task);
    if (Lacks(measured, before) || LieTogether(measured, before) ||
        SystemOfMeasured(measured, before, made) != System::First || !IsFollowed(made.Nr, task))
        return before;
    const auto& [position, height] = kPointParts;
    const bool isUnchanged = height.IsIn(before) && height.Agree(before, made);
    if (points.FindPkt(made.Nr, now) && !position.Agree(measured, now) && height.Agree(measured, now) && !isUnchanged)
        measured.H = before.H;  // others have given it there
    return measured;
}

// Others have put the point that this task has moved back into the first system: its station was computed anew, say.
bool TransformingWindow::IsBack(const Punkt& before, const Punkt& made) {
    Points& points = Program().Points();
    Punkt now;
    if (KnowsNothing(made) || !points.FindPkt(made.Nr, now) || LiesWhereMoved(before, made, now) ||
        SystemOfMeasured(now, before, made) != System::First)
        return false;
    const size_t part = MovedPart(before, made);
    const bool isLevelled = part == kPartH && !PointGivers(Program().Database()).HasHeightOfPlace(now);
    return !isLevelled && !points.IsPlacedBy(made.Nr, Ms.Id(), part) && IsFollowed(made.Nr, Ms.Id());
}

// Not where another transformation has moved the point on, or an older version without a row: nobody knows then what
// lay there before.
bool TransformingWindow::IsFollowed(const QString& nr, std::int64_t task) {
    if (!fResults) ReadResults();
    const auto isOther = [&](const MovedHere& moved) { return moved.task != task; };
    return std::ranges::none_of(fMovedInPlace.values(nr), isOther) &&
           (fResults->contains(nr) || fMeasured.contains(nr));
}

// False: there is nothing to transform yet.
bool TransformingWindow::TakeSource() {
    const QString nr = Dt[u"Nr"].Text(), plain = PktNrOf(nr);
    const bool known = !Dt[u"X"].IsNull() && !Dt[u"Y"].IsNull();
    if (!Dt[kOwnSource].IsNull() || (known && KeepsPoints())) return known;
    // A new point with the number of its source has taken its place: transformed once more it would be wrong.
    if (plain.isEmpty()) return known;
    if (known && IsInPlace()) {
        if (const Punkt before = Source(), now = SourceInPlace({before, Made(), Ms.Id()}); Apart(before, now) > 0)
            TakeCoordinates(now);
        return true;
    }
    Punkt point;
    Points& points = Program().Points();
    if (!points.FindPkt(nr, point)) {
        if (known || Program().Setup().RefreshPoints) return known;
        if (!points.FindPktAsk(nr, point, Wanted::Source)) {
            const bool hadAnother = Dt.Id() != 0 && plain != fRowNr;
            Dt[u"Nr"].Set(hadAnother ? fRowNr : QString());
            return hadAnother && TakeSource();
        }
        if (Punkt stored; !points.FindPkt(nr, stored)) {
            Dt[kOwnSource].Set(int(kTyped));
            CheckTyped(point);
        }
    }
    if (known && IsReplaced(point)) return true;
    // The row itself has put it there, and had another number before.
    if (IsInPlace() && !KnowsNothing(Made()))
        point = points.WithoutResult({&Dt, u"Nr1"_s});
    else if (const Punkt before = BeforeInPlace(point); !known || Apart(before, Source()) < Apart(point, Source()))
        point = before;
    TakeCoordinates(point);
    if (const bool follows = IsResult(point); follows != StateOf(Dt, kFollows).toBool())
        SetStateOf(Dt, kFollows, follows ? QVariant(true) : QVariant());
    return !Dt[u"X"].IsNull();
}

// Returns why the row has no result, if that is to be told.
QString TransformingWindow::ComputeRow() {
    std::optional<PointXYH> result;
    QString error;
    if (TakeSource()) {
        const auto moved = TransformPoint({*Dt[u"X"].Number(), *Dt[u"Y"].Number(), Dt[u"H"].Number()});
        if (moved)
            result = *moved;
        else
            error = moved.error();
    } else if (!PktNrOf(Dt[u"Nr"].Text()).isEmpty()) {
        error = QStringLiteral("brak współrzędnych");
    }
    if (const bool isNew = Dt.Id() == 0; isNew && result && Dt[u"Nr1"].Text().isEmpty())
        if (const QString made = ProposedNr(Dt[u"Nr"].Text()); !made.isEmpty()) Dt[u"Nr1"].Set(made);
    const std::optional<double> none;
    Dt[u"F1"].Set(result ? result->X : none);
    Dt[u"F2"].Set(result ? result->Y : none);
    Dt[u"F3"].Set(result ? result->H : none);
    return error;
}

void TransformingWindow::GridColExit() {
    fResults.reset();
    if (Grid->SelectedField() != u"Nr1" && Dt.Modified()) ComputeRow();
}

void TransformingWindow::ForgetResults(const std::function<void()>& change) {
    const QScopedValueRollback waiting(DuringExport, true);
    ForEachRow([&] {
        for (const QStringView column : {u"F1", u"F2", u"F3"}) Dt[column].Clear();
        change();
        Dt.PostIfModified();
    });
}

// `now`: where its source lies.
void TransformingWindow::LeaveToUser(const Punkt& now) {
    const QString advice =
        u"Nie przeliczono punktów, które zmieniły położenie po transformacji. "
        "Jeżeli leżą w układzie pierwotnym, użyj \"Z raportem\" albo wpisz ponownie ich numery"_s;
    TMesg& mesg = Program().Mesg();
    const bool wasMeasuredThere = IsInPlace() && SystemOf(now, Source(), Made()) == System::Second;
    if (!wasMeasuredThere && !mesg.Lines.contains(advice)) mesg.warning(advice);
    Program().Points().LeftAlone << PktNrOf(Dt[u"Nr"].Text());
}

void TransformingWindow::DtBeforePost() {
    if (DuringExport) return;
    if (IsInPlace() && Dt[kOwnSource].IsNull() && !Dt[u"X"].IsNull() && IsBack(Source(), Made())) {
        if (Program().Setup().RefreshPoints) {
            fBack << Made().Nr;
            return;
        }
        BeginAgain();
    } else if (const auto source = MovedSource(); source && (IsInPlace() || !LiesAtSource(BeforeInPlace(*source)))) {
        return LeaveToUser(*source);
    }
    if (const QString error = ComputeRow(); !error.isEmpty()) return TellFailure(Dt[u"Nr"].Text(), error);
    if (fStoring && !Dt[u"F1"].IsNull()) StoreRow();
}

auto TransformingWindow::StoringInPlace(const Punkt& made) -> InPlace {
    Punkt now;
    if (!IsInPlace() || !Program().Points().FindPkt(made.Nr, now)) return {};
    const bool isOfJob = OwnSourceOfRow() == 0;  // others came from a file
    const Punkt source{.X = *Dt[u"X"].Number(), .Y = *Dt[u"Y"].Number()};
    const bool isBenchmark = !HasPosition(Program().Setup(), now);  // levelled before, and in neither system
    const bool isInFirstSystem = !isBenchmark && SystemOf(now, source, made) == System::First;
    if (!isOfJob && isInFirstSystem) return {.replacesSource = true};
    // A height that others have given to the point in this system is newer than the source's: nothing writes over it
    // unasked.
    const bool isUnasked = isOfJob || Program().Setup().kolizja == 0;
    return {.replacesSource = isOfJob, .keepsHeight = isUnasked && !LiesWhereGiven({.H = Made().H}, now)};
}

void TransformingWindow::StoreRow() {
    const QString item = Dt[u"Nr1"].Text(), code = PktKodOf(item);
    if (PktNrOf(item).isEmpty()) return;
    Punkt point{item, *Dt[u"F1"].Number(), *Dt[u"F2"].Number(), Dt[u"F3"].Number().value_or(0), code};
    const OwnSource own = OwnSourceOfRow();
    const bool hasSourceInJob = own == 0 || own == kReadAngles || IsInPlace();  // else that number is another point's
    if (hasSourceInJob) Program().Points().FillPktCode(point, Dt[u"Nr"].Text());
    Punkt source;
    const bool isThere = hasSourceInJob && Program().Points().FindPkt(Dt[u"Nr"].Text(), source);
    if (point.kod.isEmpty() && !isThere) point.kod = Made().kod;  // old points are deleted once the new ones are there
    const auto [replacesSource, keepsHeight] = StoringInPlace(point);
    const ReplacingMeans rule(Program(), replacesSource);
    const QString stored = Program().Points().SaveResult(
        {&Dt, u"Nr1"_s}, point, keepsHeight ? Heights::KeepOld : Heights::FromPoint, ResultKind());
    if (stored.isEmpty()) return;  // a point that the user refused keeps its number
    Dt[u"Nr1"].Set(PktItem(stored, code));
    if (fResults) fResults->insert(stored, {point.X, point.Y});
}

void TransformingWindow::TellFailure(const QString& nr, const QString& error) {
    Program().Mesg().error(PktNrOf(nr).isEmpty() ? error : QStringLiteral("Punkt %1: %2").arg(PktNrOf(nr), error));
}

void TransformingWindow::SBCalcClick() {
    FollowParameters();
    Ms.PostIfModified();
    if (Refused()) return;
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    ReadResults();
    fBack.clear();
    ComputeAllRows();
    if (!fBack.isEmpty()) {
        NoteElsewhere(Program(), Ms.Id(), fBack);
        Program().Mesg().warning(u"Punkty wróciły do układu pierwotnego. Otwórz tę transformację i użyj \"Oblicz\""_s,
                                 SortedNumbers(fBack.values()));
    }
    if (const QString due = WhatElseIsDue(); !due.isEmpty()) Program().Mesg().warning(due);
}

// Its position or height is still the one that "Masowo" has made, and would be another now.
bool TransformingWindow::IsFormer(const Punkt& made, const Punkt& stored, const PointXYH& again) {
    const double within = ResultKind() == CoordinateKind::Angles ? 1e-7 : Program().Points().Rounding(stored, kPartXY);
    const Punkt now{.X = again.X, .Y = again.Y, .H = again.H.value_or(0)};
    return std::ranges::any_of(kPointParts, [&](const PointPart& part) {
        return part.IsIn(now) && part.Agree(made, stored, within) && !part.Agree(now, stored, within);
    });
}

// What "Masowo" has stored doesn't follow when the sources or the transformation are corrected.
QString TransformingWindow::WhatElseIsDue() {
    Points& points = Program().Points();
    QSet<QString> left = NumbersIn(State(kLeft)), former;
    QStringList withSources;
    std::vector<MovedFrom> seen;  // "Przelicz" can do no more for them
    for (const auto& [before, made] : MovedPointsIn(Ms[u"State"].Text())) {
        Punkt source, stored;
        const bool isInPlace = before.Nr == made.Nr;
        if (!points.FindPkt(made.Nr, stored) || (isInPlace && LiesWhereGiven(before, made))) continue;
        const bool isSource = !isInPlace && points.FindPkt(before.Nr, source) && !HasGoneOver(before, made, source);
        if (!isSource) source = isInPlace ? SourceInPlace({before, made, Ms.Id()}) : before;
        if (!LiesStillWhereGiven(Program().Database(), before, source)) left.remove(made.Nr);
        const bool hasFormerCode =
            isSource && !source.kod.isEmpty() && source.kod != made.kod && stored.kod == made.kod;
        const auto again = Transformed(source);
        const bool isDue = hasFormerCode || (again && IsFormer(made, stored, *again)) ||
                           (isInPlace && !fBack.contains(made.Nr) && IsBack(before, made));
        if (!again || !isDue || left.contains(made.Nr)) continue;
        former << made.Nr;
        withSources << before.Nr + u'→' + made.Nr;
        if (isSource) seen.push_back({source, made});
    }
    if (!seen.empty()) {
        KeepMovedPoints(Ms, seen);
        SetState(kLeft, QStringList(left.values()));
    }
    Ms.PostIfModified();
    NoteElsewhere(Program(), Ms.Id(), former);
    fFormer = former;
    if (former.isEmpty()) return {};
    return NamePoints(
        u"Nowe punkty, które zapisało \"Masowo\", mają współrzędne lub kody według dawnych danych lub parametrów. "
        "Jeżeli mają być według nowych, przelicz je nim ponownie, z tymi samymi numerami",
        withSources);
}

// The others may be those of another survey. Or its parameters were corrected, and they are still to follow.
void TransformingWindow::GoOnTo(const std::vector<MovedFrom>& made) {
    QSet<QString> left = NumbersIn(State(kLeft));
    for (const MovedFrom& point : made) left.remove(point.now.Nr);
    SetState(kLeft, QStringList(left.values()));
    const QString due = WhatElseIsDue();
    if (!due.isEmpty() && platform::Prompts::The().AskToLose(ForBox(due) + u". Czy mają pozostać bez zmian ?"_s))
        SetState(kLeft, QStringList((NumbersIn(State(kLeft)) + fFormer).values()));
}

std::vector<Punkt> TransformingWindow::ChooseSources() {
    if (FollowParameters()) SBCalcClick();
    Ms.PostIfModified();
    if (Refused()) return {};
    std::vector<Punkt> points = Program().The<TDlgListPkt>().Choose();
    if (points.empty() || !Program().The<TDlgOpcjeTrafo>().Ask()) return {};
    fAgreed.clear();
    OfferFormerPlaces(points);
    LeaveOutTransformed(points);
    return points;
}

// This transformation has put the point there: in this task, however much its parameters have changed since, or by
// parameters that hardly differ.
bool TransformingWindow::HasMoved(const MovedHere& moved, const Punkt& now) {
    const auto& [before, made, task] = moved;
    const auto again = Transformed(before);
    if (!again || LiesWhereGiven(before, made)) return false;
    if (task == Ms.Id() && LiesWhereMoved(before, made, now)) return true;
    return SystemOf(now, before, {{}, again->X, again->Y, again->H.value_or(0)}) == System::Second;
}

// Who types a point that this transformation has moved in its place means where it lay before.
Punkt TransformingWindow::BeforeInPlace(const Punkt& now) {
    if (!fResults) ReadResults();
    const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
    for (const MovedHere& moved : fMovedInPlace.values(now.Nr)) {
        const auto again = Transformed(moved.before);  // corrected since, by its own shift and more
        if (HasMoved(moved, now) && DistXY(moved.made.X, moved.made.Y, again->X, again->Y) < kCorrection)
            return SourceInPlace(moved);
    }
    return now;
}

// Who corrects the parameters and transforms points once more that have kept their numbers means where they lay before.
void TransformingWindow::OfferFormerPlaces(std::vector<Punkt>& sources) {
    QHash<QString, Punkt*> chosen;
    for (Punkt& source : sources) chosen[source.Nr] = &source;
    std::map<Punkt*, Punkt> former, others;  // the others would stay where they are
    const auto look = [&](const Punkt& before, const Punkt& made, std::int64_t task) {
        Punkt* now = chosen.value(before.Nr);
        const MovedHere moved{before, made, task};
        if (!now || !LiesWhereMoved(before, made, *now) || !HasMoved(moved, *now)) return;
        const Punkt source = SourceInPlace(moved);
        const auto again = Transformed(source);
        if (again) (IsFormer(made, *now, *again) ? former : others)[now] = source;
    };
    {
        const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
        ForEachTransformed(Program().Database(), Ms[u"Type"].Text(), look, true);
    }
    if (former.empty()) return;
    QStringList named;
    for (const auto& [source, before] : former) named << source->Nr;
    const QString told = NamePoints(u"Transformacja przeniosła już według innych danych lub parametrów punkty", named);
    if (!platform::Prompts::The().AskYesNo(told + QStringLiteral(". Przeliczyć je z dawnych współrzędnych ?"))) return;
    fAgreed += QSet(named.begin(), named.end());
    former.merge(others);
    for (const auto& [source, before] : former)
        for (const PointPart& part : kPointParts) part.Copy(before, *source);
}

// This transformation has moved them, in whatever task, or they are the other system's control points. Who chooses all
// points means the others.
void TransformingWindow::LeaveOutTransformed(std::vector<Punkt>& sources) {
    QHash<QString, Punkt> chosen;
    for (const Punkt& source : sources)
        if (!fAgreed.contains(source.Nr)) chosen[source.Nr] = source;
    QSet<QString> transformed;
    const auto look = [&](const Punkt& before, const Punkt& made, std::int64_t task) {
        const auto now = chosen.constFind(made.Nr);
        if (now != chosen.constEnd() && HasMoved({before, made, task}, *now)) transformed << now->Nr;
    };
    {
        const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
        ForEachTransformed(Program().Database(), Ms[u"Type"].Text(), look);
    }
    const std::vector<FitPoint> common = CommonPoints();
    QStringList named;
    for (const Punkt& source : sources) {
        const bool isControlPoint = std::ranges::any_of(common, [&](const FitPoint& point) {
            const auto& [from, to] = point;  // corrected there, and not in the job, it lies a little apart
            const double apart = DistXY(from.X, from.Y, to.X, to.Y);
            return DistXY(to.X, to.Y, source.X, source.Y) < std::max(0.01 * std::min(1.0, apart), 0.001 * apart);
        });
        if (isControlPoint) transformed << source.Nr;
        if (transformed.contains(source.Nr)) named << source.Nr;
    }
    if (named.isEmpty()) return;
    const QString told = NamePoints(u"Należą już do układu wtórnego punkty", named);
    if (platform::Prompts::The().AskToLose(told + QStringLiteral(". Przeliczyć je stamtąd jeszcze raz ?")))
        fAgreed += transformed;
    else
        std::erase_if(sources, [&](const Punkt& source) { return transformed.contains(source.Nr); });
}

// The rule that asks about existing numbers does so for each of them.
bool TransformingWindow::AgreesToReplace(const std::vector<Punkt>& points) {
    QStringList others = NumbersOf(points);
    others.removeIf([this](const QString& nr) { return fAgreed.contains(nr); });
    TSetup& setup = Program().Setup();
    if (!others.isEmpty() && setup.kolizja != 3 && !AskToLoseChosen(u"Zastąpić współrzędne punktów", others))
        return false;
    ReplaceAgreedPoints(setup, others.isEmpty());
    return true;
}

std::vector<Punkt> TransformingWindow::ChooseSourcesToStore() {
    std::vector<Punkt> points = ChooseSources();
    if (points.empty()) return {};
    const bool inPlace = Program().The<TDlgOpcjeTrafo>().KeepsNumbers();
    if (inPlace && !AgreesToReplace(points)) return {};
    DropRowsLeftToUser(points);
    if (inPlace) {
        KeepSources(points);
        // The list keeps what was chosen. Points that go to the other system aren't to go there once more with the
        // next.
        Program().The<TDlgListPkt>().ClearSelection();
    }
    return points;
}

// Their points are transformed anew. The rows know only what those were before.
void TransformingWindow::DropRowsLeftToUser(const std::vector<Punkt>& sources) {
    QSet<QString> chosen;
    for (const Punkt& source : sources) chosen << source.Nr;
    std::vector<std::int64_t> left;
    ForEachRow([&] {
        const QString nr = PktNrOf(Dt[u"Nr"].Text());
        if (chosen.contains(nr) && IsInPlace() && (fAgreed.contains(nr) || MovedSource())) left.push_back(Dt.Id());
    });
    const platform::KeptRow here(Dt);
    for (const std::int64_t id : left)
        if (Dt.GoTo(id)) Dt.Delete();
}

std::expected<PointXYH, QString> TransformingWindow::Transformed(const Punkt& source) {
    if (!Program().Points().IsPlaced(source)) return std::unexpected(QStringLiteral("brak współrzędnych"));
    return TransformPoint({source.X, source.Y, source.HasHeight() ? std::optional(source.H) : std::nullopt});
}

void TransformingWindow::LeaveNone() { SetState(kLeft, {}); }

// For the next time, whatever becomes of the rows. A question about one of the points stores those before it, and the
// user may break off there.
void TransformingWindow::KeepSources(const std::vector<Punkt>& sources) {
    const MessageMode silent(Program().Mesg(), TMsgType::mtBrak);
    std::vector<MovedFrom> points;
    for (const Punkt& source : sources)
        if (const auto moved = Transformed(source))
            points.push_back({source, {source.Nr, moved->X, moved->Y, moved->H.value_or(0)}});
    KeepMovedPoints(Ms, points);
    Ms.PostIfModified();
}

int TransformingWindow::TransformEach(
    const std::vector<Punkt>& sources,
    const std::function<void(const Punkt& source, const PointXYH& moved, const QString& nr)>& take) {
    int unnumbered = 0;
    for (const Punkt& source : platform::Stepping(windowTitle(), sources)) {
        const auto moved = Transformed(source);
        if (!moved) {
            TellFailure(source.Nr, moved.error());
            continue;
        }
        const QString nr = Program().The<TDlgOpcjeTrafo>().MakeNr(source.Nr);
        unnumbered += nr.isEmpty();
        take(source, *moved, nr);
    }
    return unnumbered;
}

// What tasks have made of a point need not be its source: it may have been typed over that, or adjusted.
void TransformingWindow::KeepMeasured(const std::vector<std::pair<std::int64_t, Punkt>>& sources) {
    Ms.PostIfModified();
    PointGivers givers(Program().Database());
    QSet<QString> measured = NumbersIn(State(kMeasured));
    for (const auto& [point, source] : sources) {
        const Punkt computed = Program().Points().Beneath(source.Nr, Ms.Id());
        Share others{{.X = source.X, .Y = source.Y, .H = source.H}, {NewLayer(), NewLayer()}};
        for (const PointPart& part : kPointParts)
            if (part.Agree(computed, source)) part.Clear(others);
        if (!KnowsNothing(computed) && !KnowsNothing(others)) givers.Leave(point, others);
        measured << source.Nr;
    }
    SetState(kMeasured, QStringList(measured.values()));
    fResults.reset();
}

void TransformingWindow::Masowatransformacja1Click() {
    const std::vector<Punkt> sources = ChooseSourcesToStore();
    const platform::BusyCursor busy;
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    if (!sources.empty()) TellFormerPoints();
    const CoordinateKind kind = ResultKind();
    std::vector<MovedFrom> made;
    QHash<QString, MovedFrom> former;
    for (const MovedFrom& point : MovedPointsIn(Ms[u"State"].Text()))
        if (point.before.Nr != point.now.Nr) former[point.now.Nr] = point;
    std::vector<std::pair<std::int64_t, Punkt>> inPlace;  // the keys of points, and their sources
    const int unnumbered = TransformEach(sources, [&](const Punkt& source, const PointXYH& moved, const QString& nr) {
        if (const QString why = WhatIsWrongWithNumber(StripSpaces(nr)); !nr.isEmpty() && !why.isEmpty())
            return TellFailure(nr, why);
        // What it has made of the source before feeds no mean. A height that others have given there since stays.
        const auto& [position, height] = kPointParts;
        const auto& [before, last] = former[PktNrOf(nr)];
        Punkt stored;
        const bool isAgain =
            before.Nr == source.Nr && Program().Points().FindPkt(last.Nr, stored) && position.Agree(last, stored);
        const bool keepsHeight = isAgain && stored.HasHeight() && !height.Agree(last, stored);
        const ReplacingMeans rule(Program(), isAgain || PktNrOf(source.Nr) == PktNrOf(nr));
        std::optional<QScopedValueRollback<int>> replacing;  // its own result, whatever the rule
        if (isAgain) replacing.emplace(Program().Setup().kolizja, 0);
        const double H = moved.H.value_or(0);
        Program().Points().SavePkt({nr, moved.X, moved.Y, H, source.kod, source.typ},
                                   keepsHeight ? Heights::KeepOld : Heights::FromPoint, kind);
        if (Punkt point; Program().Points().FindPkt(Program().Points().LastSavedPktNr, point)) {
            if (keepsHeight) point.H = H;
            point.kod = source.kod;
            made.push_back({source, point});
            if (IsFormer(point, point, moved)) made.back().before = point;  // an older one or a mean
            if (point.Nr == source.Nr) {
                inPlace.emplace_back(Program().Points().LastSavedRow(), source);
                KeepAdjusted(Program().Database(), inPlace.back().first, source.X, source.Y, source.H);
            }
        }
    });
    KeepMovedPoints(Ms, made);
    KeepMeasured(inPlace);
    if (!made.empty()) GoOnTo(made);
    Ms.PostIfModified();
    if (unnumbered > 0)
        Program().Mesg().warning(
            QStringLiteral("Nie zapisano punktów bez nowego numeru: %1. Wybierz sposób numeracji").arg(unnumbered));
}

void TransformingWindow::SBMas1Click() {
    const std::vector<Punkt> sources = ChooseSourcesToStore();
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    if (!sources.empty()) TellFormerPoints();
    ReadResults();
    AddRows(sources, [this](const Punkt& source) {
        TakeCoordinates(source);
        Dt[u"Nr1"].Set(Program().The<TDlgOpcjeTrafo>().MakeNr(source.Nr));
    });
}

void TransformingWindow::Draw(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 1);
        szkic.PktXY(rows[u"Nr1"], rows[u"F1"], rows[u"F2"], 0);
    }
}

}  // namespace fieldor
