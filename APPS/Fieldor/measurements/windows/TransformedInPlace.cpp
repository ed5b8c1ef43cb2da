// Points that a transformation has moved in their place, under their own numbers: where they have come from.
#include "APPS/Fieldor/measurements/windows/TransformingWindow.h"

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "PLATFORM/data/Query.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

constexpr char kMeasured[] = "measured";  // those that have kept their numbers, and whose measurements are known

// The place or the height: what a transformation has changed more.
size_t MovedPart(const Punkt& before, const Punkt& made) {
    return DistXY(before.X, before.Y, made.X, made.Y) < std::abs(before.H - made.H) ? kPartH : kPartXY;
}

}  // namespace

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
    // A traverse starts from the point in its first row. The one in its header only orients it. Others start from what
    // it gives.
    platform::Query tasks(
        Program().Database(),
        "select 0 as Place, t.ID as ID, r.Nr as N1, r.X as X1, r.Y as Y1, r.H as H1 from MASTER t join DETAIL r "
        "on r.ID = (select min(ID) from DETAIL where Master = t.ID) "
        "where t.ID < :task and t.Type = 'PLG' and r.X is not null union all "
        "select 1, ID, N1, X1, Y1, H1 from MASTER "
        "where ID < :task and N1 <> '' and X1 is not null and Type <> 'PLG' order by Place, ID");
    const auto value = [&](QStringView column) { return tasks.Number(column).value_or(0); };
    for (tasks.Bind("task", Ms.Id()).Open(); !tasks.Eof(); tasks.Next()) {
        const Punkt start{PktNrOf(tasks.Text(u"N1")), value(u"X1"), value(u"Y1"), value(u"H1")};
        const bool hasMoved = std::ranges::any_of(fMovedInPlace.values(start.Nr), [&](const MovedHere& moved) {
            return SystemOfMeasured(start, moved.before, moved.made) == System::Second;
        });
        const std::vector<Share> given = SharesOf(Program().Database(), tasks.Integer(u"ID"));
        if (std::ranges::find(given, start.Nr, &Share::Nr) != given.end()) continue;  // a free station
        for (const Share& point : given)
            fMeasuredIn->insert(point.Nr, {point, hasMoved ? System::Second : System::First});
    }
}

// A point that a task has moved in its place follows its measurement, which may have been corrected since: its source
// is what it would be without that task. Where others have measured it in the second system, or moved it too, it is
// what it was. A transformation in the plan takes the height that others have computed since; it would forget a typed
// one.
Punkt TransformingWindow::SourceInPlace(const MovedHere& moved) {
    const auto& [before, made, task] = moved;
    if (KnowsNothing(made) || KeepsPoints()) return before;
    Points& points = Program().Points();
    if (points.Use) points.Use->followed << made.Nr;
    const auto& [position, height] = kPointParts;
    Punkt now, measured = points.Beneath(made.Nr, task);
    const bool isThere = points.FindPkt(made.Nr, now), isInPlan = height.IsIn(before) && height.Agree(before, made);
    const auto follows = [&] { return isInPlan && points.IsComputed(made.Nr, kPartH); };
    if (Lacks(measured, before) || LieTogether(measured, before) ||
        SystemOfMeasured(measured, before, made) != System::First || !IsFollowed(made.Nr, task)) {
        measured = before;
        if (isThere && now.HasHeight() && !height.Agree(before, now) && follows()) measured.H = now.H;
    } else if (isThere && !position.Agree(measured, now) && !follows()) {
        const bool isNearer = std::abs(measured.H - made.H) < std::abs(measured.H - before.H);
        const bool isLevelled =  // in the second system. A sight has given its place with it
            isNearer && PointGivers(Program().Database()).IsLevelled({.Nr = made.Nr, .H = measured.H});
        if (isLevelled || height.Agree(measured, now)) measured.H = before.H;  // others have given it there
    }
    return measured;
}

// Others have put the point that this task has moved back into the first system: its station was computed anew, say.
bool TransformingWindow::IsBack(const Punkt& before, const Punkt& made) {
    Points& points = Program().Points();
    Punkt now;
    if (KnowsNothing(made) || !points.FindPkt(made.Nr, now) || LiesWhereMoved(before, made, now) ||
        SystemOfMeasured(now, before, made) != System::First)
        return false;
    if (AwaitsOthers(made.Nr)) return false;
    const size_t part = MovedPart(before, made);
    if (part == kPartH && IsRaiseTakenBack()) return false;
    const bool isLevelled = part == kPartH && !PointGivers(Program().Database()).HasHeightOfPlace(now);
    return !isLevelled && !points.IsPlacedBy(made.Nr, Ms.Id(), part) && IsFollowed(made.Nr, Ms.Id());
}

// All known points lie near their former heights again: it was a mistake, and nothing is to be raised once more.
// Control points that the user has left never had others.
bool TransformingWindow::IsRaiseTakenBack() {
    if (fIsTakenBack) return *fIsTakenBack;
    if (!fResults) ReadResults();
    const QSet<QString> measured = Measured();
    const PointPart& height = kPointParts[kPartH];
    Points& points = Program().Points();
    bool isBack = false, isRaised = false;
    for (const auto& [before, made, task] : std::as_const(fMovedInPlace)) {
        Punkt now;
        if (task != Ms.Id() || height.Agree(before, made) || !points.FindPkt(made.Nr, now)) continue;
        const bool hasMoved = fResults->contains(made.Nr) || measured.contains(made.Nr);
        if (!points.IsComputed(made.Nr, kPartH))
            (hasMoved && SystemOf(now, before, made) == System::First ? isBack : isRaised) = true;
    }
    return *(fIsTakenBack = isBack && !isRaised);
}

// Its tasks are to be computed in the first system before the point is transformed anew.
bool TransformingWindow::AwaitsOthers(const QString& nr) {
    if (!fAwaiting) fAwaiting = StartsThatAwaitOthers(Program());
    return fAwaiting->contains(nr);
}

// Not where another transformation has moved the point on, or an older version without a row: nobody knows then what
// lay there before.
bool TransformingWindow::IsFollowed(const QString& nr, std::int64_t task) {
    if (!fResults) ReadResults();
    if (!fMeasured) fMeasured = Measured();
    const auto isOther = [&](const MovedHere& moved) { return moved.task != task; };
    return std::ranges::none_of(fMovedInPlace.values(nr), isOther) &&
           (fResults->contains(nr) || fMeasured->contains(nr));
}

// What tasks have made of a point need not be its source: it may have been typed over that, or adjusted.
void TransformingWindow::KeepMeasured(const std::vector<MovedNow>& points) {
    Ms.PostIfModified();
    PointGivers givers(Program().Database());  // which knows what this command has moved once more
    PointMoves moves(givers);
    QSet<QString> measured = Measured();
    for (const auto& [point, source, found] : points) {
        StoredPoint now;
        Program().Points().FindPkt(source.Nr, now);
        now.id = point;
        const Punkt computed = givers.LayersOf(now, Ms.Id()).Without();
        Share others{{.X = source.X, .Y = source.Y, .H = source.H}, {NewLayer(), NewLayer()}};
        for (const PointPart& part : kPointParts)
            if (part.Agree(computed, source)) part.Clear(others);
        // Who had put it there was noted the first time. Its task may give it in the second system by now.
        const bool isAgain = measured.contains(source.Nr) && !moves.HasMovedAnew(source.Nr, Ms.Id());
        const Punkt former = moves.BeforeTransformed({.Nr = source.Nr, .X = source.X, .Y = source.Y});
        const bool hasMovedOn = !KnowsNothing(former) && !kPointParts[kPartXY].Agree(former, source);
        if (isAgain || hasMovedOn) kPointParts[kPartXY].Clear(others);
        const PointPart& height = kPointParts[kPartH];  // which nobody has typed, if the task had put it there
        if (!height.Agree(source, found) && height.Agree(computed, found, PointPart::kConfirmed)) height.Clear(others);
        if (!KnowsNothing(computed) && !KnowsNothing(others)) PointNotes(givers.Job()).Leave(point, others);
        measured << source.Nr;
    }
    SetMeasured(measured);
}

QSet<QString> TransformingWindow::Measured() { return NumbersIn(State(kMeasured)); }

void TransformingWindow::SetMeasured(const QSet<QString>& numbers) {
    fResults.reset();
    if (numbers == Measured()) return;
    SetState(kMeasured, numbers.isEmpty() ? QVariant() : QStringList(numbers.values()));
    Ms.PostIfModified();
}

// What two transformations have made of `before`, by parameters that hardly differ. Points may also be moved twice,
// once by far less than the other time.
static bool AreAlike(const Punkt& before, const Punkt& made, const Punkt& here) {
    const size_t part = std::min(MovedPart(before, made), MovedPart(before, here));  // the place, if one has moved that
    const auto apart = [&](const Punkt& a, const Punkt& b) {
        return part == kPartH ? std::abs(a.H - b.H) : DistXY(a.X, a.Y, b.X, b.Y);
    };
    const double longer = std::max(apart(before, made), apart(before, here));
    return apart(made, here) < std::min(PointPart::kCorrection, 0.5 * longer);
}

// This one, or one with parameters that hardly differ. By chance, a shift and a rotation also take single points to
// nearly the same place.
bool TransformingWindow::IsThisOne(std::int64_t task) {
    if (task == Ms.Id()) return true;
    if (!fAlike) {
        fAlike.emplace();
        const auto count = [this](const Punkt& before, const Punkt& made, std::int64_t other) {
            const auto again = Transformed(before);
            if (again && !LiesWhereGiven(before, made))
                (*fAlike)[other] += AreAlike(before, made, {{}, again->X, again->Y, again->H.value_or(0)}) ? 1 : -1;
        };
        for (const QString& type : {u"TRU"_s, u"TRF"_s}) ForEachTransformed(Program().Database(), type, count);
    }
    return fAlike->value(task) > 0;
}

// This transformation has put the point there, however much its parameters have changed since.
bool TransformingWindow::HasMoved(const MovedHere& moved, const Punkt& now) {
    const auto& [before, made, task] = moved;
    const auto again = Transformed(before);
    if (!again || LiesWhereGiven(before, made) || !IsThisOne(task)) return false;
    const Punkt here{{}, again->X, again->Y, again->H.value_or(0)};
    return LiesWhereMoved(before, made, now) || SystemOfMeasured(now, before, here) == System::Second;
}

// What tasks have measured from where this transformation had put their known points, and from there on.
QSet<QString> TransformingWindow::MeasuredThere(const QHash<QString, Punkt>& points) {
    if (!fResults) ReadResults();
    QSet<QString> there;
    platform::Query tasks(Program().Database(), "select ID, N1, X1, Y1, H1 from MASTER where N1 <> '' order by ID");
    for (tasks.Open(); !tasks.Eof(); tasks.Next()) {
        const Punkt start = PointInRow(tasks, PktNrOf(tasks.Text(u"N1")), u"X1", u"Y1", u"H1");
        const auto isThere = [&](const MovedHere& moved) {
            return kPointParts[MovedPart(moved.before, moved.made)].IsIn(start) && HasMoved(moved, start);
        };
        if (!there.contains(start.Nr) && std::ranges::none_of(fMovedInPlace.values(start.Nr), isThere)) continue;
        for (const Share& given : SharesOf(Program().Database(), tasks.Integer(u"ID"))) {
            const auto now = points.constFind(given.Nr);
            if (now == points.constEnd()) continue;
            const PointPart& part = kPointParts[MovedPart(*now, Moved(*now))];  // the rest may be that of others
            if (part.IsIn(given) && part.Agree(given, *now)) there << given.Nr;
        }
    }
    return there;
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

}  // namespace fieldor
