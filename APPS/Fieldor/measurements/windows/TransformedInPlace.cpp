#include "APPS/Fieldor/measurements/windows/TransformedInPlace.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/services/Mesg.h"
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
    for (rows.Bind("type", type).Open(); !rows.Eof(); rows.Next())
        if (const QString from = PktNrOf(rows.Text(u"Nr")), to = PktNrOf(rows.Text(u"Nr1")); !onlyInPlace || from == to)
            look(PointInRow(rows, from), PointInRow(rows, to, u"F1", u"F2", u"F3"), rows.Integer(u"Master"));
}

TransformedInPlace::TransformedInPlace(Session& session, platform::Table& task, Transform transform,
                                       FitPoints fitPoints)
    : fSession(session),
      fJob(session.Database()),
      fTask(task),
      fTransform(std::move(transform)),
      fFitPoints(std::move(fitPoints)) {}

void TransformedInPlace::Forget() { fResults.reset(); }

void TransformedInPlace::ForgetOthers() {
    fResults.reset();
    fAwaiting.reset();
    fFollowed.reset();
    fFollowedTo.reset();
    fIsTakenBack.reset();
    fAlike.reset();
}

void TransformedInPlace::Read() {
    ForgetOthers();
    fMeasured.reset();
    fMeasuredIn.reset();
    fMoves.clear();
    fResults.emplace();
    const auto add = [this](const Punkt& made) {
        fResults->insert(made.Nr, {made.X, made.Y});
        return made;
    };
    platform::Query rows(fJob, "select Nr1, F1, F2, State from DETAIL where Master = :task and Nr1 <> ''");
    for (rows.Bind("task", fTask.Id()).Open(); !rows.Eof(); rows.Next()) {
        const auto X = rows.Number(u"F1"), Y = rows.Number(u"F2");
        if (X && Y)
            add({PktNrOf(rows.Text(u"Nr1")), *X, *Y});
        else
            MadePoints(rows.Text(u"State"), add);  // the row has forgotten its result, but the point lies there
    }
    const auto look = [this](const Punkt& before, const Punkt& made, std::int64_t task) {
        fMoves.insert(made.Nr, {before, made, task});
    };
    for (const QString& type : {u"TRU"_s, u"TRF"_s}) ForEachTransformed(fJob, type, look, true);
}

bool TransformedInPlace::IsResult(const Punkt& point) {
    if (!fResults) Read();
    const auto result = fResults->constFind(point.Nr);
    constexpr double kRounded = 0.01;
    return result != fResults->constEnd() && DistXY(result->X, result->Y, point.X, point.Y) < kRounded;
}

void TransformedInPlace::AddResult(const QString& nr, PointXY place) {
    if (fResults) fResults->insert(nr, place);
}

// The one that it lies nearer to now, in what was changed more.
auto TransformedInPlace::SystemOf(const Punkt& now, const Punkt& before, const Punkt& made) -> System {
    const double first = DistXY(before.X, before.Y, now.X, now.Y), second = DistXY(made.X, made.Y, now.X, now.Y);
    if (std::min(first, second) > PointPart::kCorrection) return System::Neither;
    const bool isOfHeights = MovedPart(before, made) == kPartH;
    const bool isSecond = isOfHeights ? std::abs(made.H - now.H) < std::abs(before.H - now.H) : second < first;
    return isSecond ? System::Second : System::First;
}

bool TransformedInPlace::LiesWhereMoved(const Punkt& before, const Punkt& made, const Punkt& now, double within) {
    return kPointParts[MovedPart(before, made)].IsAt(made, now, std::max(within, RoundingOf(fJob, now)));
}

// A correction of the measurement may be greater than what the transformation changes. Then what a task before this one
// has measured lies in the system of the known point that it started from.
auto TransformedInPlace::SystemOfMeasured(const Punkt& now, const Punkt& before, const Punkt& made) -> System {
    if (DistXY(before.X, before.Y, made.X, made.Y) < PointPart::kCorrection) {
        if (!fMeasuredIn) ReadMeasured();
        for (const auto& [measured, system] : fMeasuredIn->values(now.Nr))
            if (LieTogether(measured, now)) return system;
    }
    return SystemOf(now, before, made);
}

void TransformedInPlace::ReadMeasured() {
    if (!fResults) Read();
    fMeasuredIn.emplace();
    // A traverse starts from the point in its first row. The one in its header only orients it. Others start from what
    // it gives.
    platform::Query tasks(
        fJob,
        "select 0 as Place, t.ID as ID, r.Nr as N1, r.X as X1, r.Y as Y1, r.H as H1 from MASTER t join DETAIL r "
        "on r.ID = (select min(ID) from DETAIL where Master = t.ID) "
        "where t.ID < :task and t.Type = 'PLG' and r.X is not null union all "
        "select 1, ID, N1, X1, Y1, H1 from MASTER "
        "where ID < :task and N1 <> '' and X1 is not null and Type <> 'PLG' order by Place, ID");
    const auto value = [&](QStringView column) { return tasks.Number(column).value_or(0); };
    for (tasks.Bind("task", fTask.Id()).Open(); !tasks.Eof(); tasks.Next()) {
        const Punkt start{PktNrOf(tasks.Text(u"N1")), value(u"X1"), value(u"Y1"), value(u"H1")};
        const bool hasMoved = std::ranges::any_of(fMoves.values(start.Nr), [&](const Move& moved) {
            return SystemOfMeasured(start, moved.before, moved.made) == System::Second;
        });
        const std::vector<Share> given = SharesOf(fJob, tasks.Integer(u"ID"));
        if (std::ranges::find(given, start.Nr, &Share::Nr) != given.end()) continue;  // a free station
        for (const Share& point : given)
            fMeasuredIn->insert(point.Nr, {point, hasMoved ? System::Second : System::First});
    }
    // Where a transformation has put new points, this one has found them, unless another one had moved them before.
    const auto hadMoved = [this](const Share& point) {
        return std::ranges::any_of(fMoves.values(point.Nr), [this](const Move& by) { return by.task < fTask.Id(); });
    };
    platform::Query rows(fJob,
                         "select Nr, DETAIL.State as State from MASTER t join DETAIL on Master = t.ID "
                         "where t.ID < :task and t.Type in ('TRF', 'TRU')");
    for (rows.Bind("task", fTask.Id()).Open(); !rows.Eof(); rows.Next())
        for (const Share& point : PointsIn(rows.Text(u"State")))
            if (point.Nr != PktNrOf(rows.Text(u"Nr")))
                fMeasuredIn->insert(point.Nr, {point, hadMoved(point) ? System::Neither : System::First});
}

// A point that a task has moved in its place follows its measurement, which may have been corrected since: its source
// is what it would be without that task. Where others have measured it in the second system, or moved it too, it is
// what it was. A transformation in the plan takes the height that others have computed since; it would forget a typed
// one.
Punkt TransformedInPlace::SourceOf(const Move& moved) {
    const auto& [before, made, task] = moved;
    if (KnowsNothing(made)) return before;
    Points& points = fSession.Points();
    if (points.Use) points.Use->followed << made.Nr;
    const auto& [position, height] = kPointParts;
    Punkt now, measured = points.Beneath(made.Nr, task);
    const bool isThere = points.FindPkt(made.Nr, now), isInPlan = height.IsIn(before) && height.Agree(before, made);
    const auto follows = [&] { return isInPlan && points.IsComputed(made.Nr, kPartH); };
    // Of a mean, some may have followed their known points into the second system before the others.
    const auto isInFirst = [&](Punkt member) {
        if (!position.IsIn(member)) position.Copy(measured, member);
        return SystemOfMeasured(member, before, made) == System::First;
    };
    if (Lacks(measured, before) || LieTogether(measured, before) ||
        !std::ranges::all_of(points.MembersBeneath(made.Nr, task, MovedPart(before, made)), isInFirst) ||
        !IsFollowed(made.Nr, task)) {
        measured = before;
        if (isThere && now.HasHeight() && !height.Agree(before, now) && follows()) measured.H = now.H;
    } else if (isThere && !position.Agree(measured, now) && !follows()) {
        const bool isNearer = std::abs(measured.H - made.H) < std::abs(measured.H - before.H);
        const bool isLevelled =  // in the second system. A sight has given its place with it
            isNearer && PointGivers(fJob).IsLevelled({.Nr = made.Nr, .H = measured.H});
        if (isLevelled || height.Agree(measured, now)) measured.H = before.H;  // others have given it there
    }
    return measured;
}

// The last one first. It may have been led back to where it had come from, maybe by control points a little beside.
auto TransformedInPlace::MovesInForce(const QString& nr) -> QList<Move> {
    QList<Move> all = fMoves.values(nr), path;
    std::ranges::stable_sort(all, {}, &Move::task);
    std::int64_t last = 0;
    for (const Move& move : all) {
        if (move.task == std::exchange(last, move.task)) continue;  // it has both a row and a note
        const auto isBackThere = [&](const Move& first) {
            const auto& [before, made, task] = first;
            const double shift = std::hypot(DistXY(before.X, before.Y, made.X, made.Y), made.H - before.H);
            return ChecksWithin(before, move.made, std::clamp(0.01 * shift, PointPart::kConfirmed, 1.0));
        };
        const auto loop = std::ranges::find_if(path, isBackThere);
        if (loop == path.end())
            path << move;
        else
            path.erase(loop, path.end());
    }
    std::ranges::reverse(path);
    return path;
}

// Of all that the same transformation has moved, it tells best how much that turns.
auto TransformedInPlace::FarthestFrom(const Move& by) -> const Move& {
    const Move* farthest = &by;
    const auto apart = [&](const Move& other) { return DistXY(other.made.X, other.made.Y, by.made.X, by.made.Y); };
    for (const Move& other : std::as_const(fMoves))
        if (other.task == by.task && apart(other) > apart(*farthest)) farthest = &other;
    return *farthest;
}

// It may have been corrected since, in a turned system. `other`: what the same transformation makes of another point.
Punkt TransformedInPlace::TakenBack(Punkt point, const Move& by, const Move& other) {
    const auto& [before, made, task] = by;
    if (LieTogether(made, point, RoundingOf(fJob, point))) return before;
    const std::array both{FitPoint{{made.X, made.Y}, {before.X, before.Y}},
                          FitPoint{{other.made.X, other.made.Y}, {other.before.X, other.before.Y}}};
    const auto back = FitSimilarity(both);
    const PointXY place = back ? ApplySimilarityTransform(*back, {point.X, point.Y})
                               : PointXY{point.X + before.X - made.X, point.Y + before.Y - made.Y};
    point.X = place.X, point.Y = place.Y;
    if (point.HasHeight()) point.H += before.H - made.H;
    return point;
}

// The others that had moved points of this system before the parameters were fitted to them.
const QSet<std::int64_t>& TransformedInPlace::FittedBehind(PointXY FitPoint::*system) {
    auto& followed = system == &FitPoint::primary ? fFollowed : fFollowedTo;
    if (followed) return *followed;
    followed.emplace();
    for (const FitPoint& point : fFitPoints()) {
        const auto hasPutThere = [&](const Move& by) {
            const double apart = DistXY(by.made.X, by.made.Y, (point.*system).X, (point.*system).Y);
            return by.task != fTask.Id() && apart < PointPart::kConfirmed;
        };
        const auto there = std::ranges::find_if(std::as_const(fMoves), hasPutThere);
        if (there == fMoves.cend()) continue;
        const QList<Move> moves = MovesInForce(there->made.Nr);  // the last one first
        for (auto by = std::ranges::find_if(moves, hasPutThere); by != moves.end(); ++by) *followed << by->task;
    }
    return *followed;
}

Punkt TransformedInPlace::SourceOfNext(const Punkt& made, Punkt again, const Other& transform) {
    if (LiesWhereGiven(again, made)) return again;  // nothing was corrected, or the row was left to the user
    if (!fResults) Read();
    for (const Move& next : MovesInForce(made.Nr)) {
        if (!FittedBehind(&FitPoint::secondary).contains(next.task)) continue;
        Punkt aside = next.before;  // near the point, the way back is a similarity, whatever leads there
        aside.X += 100;
        const auto there = transform(next.task, next.before), asideThere = transform(next.task, aside);
        if (there && asideThere)
            kPointParts[kPartXY].Copy(TakenBack(again, {next.before, *there}, {aside, *asideThere}), again);
    }
    return again;
}

Punkt TransformedInPlace::SourceOfNew(const Punkt& before, const Punkt& made, const Punkt& now) {
    if (!fResults) Read();
    Punkt source = now, place;
    QList<Move> moves = MovesInForce(made.Nr), ofSource = MovesInForce(now.Nr);
    if (moves.isEmpty() || !fSession.Points().FindPkt(made.Nr, place)) return now;
    const auto hasMovedSource = [&](const Move& by) {
        const auto& [first, second, task] = by;
        if (task == fTask.Id() || FittedBehind(&FitPoint::primary).contains(task)) return false;
        if (!MayBeOne(first, second)) return !IsInSecond(before, first, second) && IsInSecond(source, first, second);
        // By so little, a corrected one may lie nearer to the other place.
        return !LiesWhereMoved(first, second, before) &&
               !kPointParts[MovedPart(first, second)].IsBack(first, second, source);
    };
    const auto hasPutThere = [&](const Move& by) {
        return by.task != fTask.Id() && LiesWhereMoved(by.before, by.made, place);
    };
    for (auto last = moves.begin(); (last = std::ranges::find_if(moves, hasPutThere)) != moves.end();) {
        const auto with =
            std::ranges::find_if(ofSource, [&](const Move& by) { return by.task == last->task && hasMovedSource(by); });
        if (with != ofSource.end()) {
            source = TakenBack(source, *with, FarthestFrom(*with));
            ofSource.erase(with);
        }
        place = last->before;
        moves.erase(last);
    }
    return std::ranges::any_of(ofSource, hasMovedSource) ? before : source;  // others have moved it alone
}

bool TransformedInPlace::IsBack(const Punkt& before, const Punkt& made) {
    Points& points = fSession.Points();
    Punkt now;
    if (KnowsNothing(made) || !points.FindPkt(made.Nr, now) || LiesWhereMoved(before, made, now) ||
        SystemOfMeasured(now, before, made) != System::First)
        return false;
    if (AwaitsOthers(made.Nr)) return false;
    const size_t part = MovedPart(before, made);
    if (part == kPartH && IsRaiseTakenBack()) return false;
    const bool isLevelled = part == kPartH && !PointGivers(fJob).HasHeightOfPlace(now);
    return !isLevelled && !points.IsPlacedBy(made.Nr, fTask.Id(), part) && KnowsMeasured(made.Nr) &&
           std::ranges::count(MovesInForce(made.Nr), fTask.Id(), &Move::task) > 0;
}

bool TransformedInPlace::HasGoneOn(const Punkt& source, const Punkt& now) {
    // New points follow when the transformation that had put it there is corrected.
    if (DistXY(source.X, source.Y, now.X, now.Y) < PointPart::kCorrection) return false;
    if (!fResults) Read();
    return std::ranges::any_of(fMoves.values(now.Nr), [&](const Move& moved) {
        const auto& [before, made, task] = moved;
        return DistXY(before.X, before.Y, made.X, made.Y) > kFar &&
               LiesStillWhereGiven(fJob, {.X = made.X, .Y = made.Y}, now) &&
               !FittedBehind(&FitPoint::primary).contains(task);
    });
}

bool TransformedInPlace::HasLeft(const Move& moved, const Punkt& now) {
    if (!fResults) Read();
    const PointPart& part = kPointParts[MovedPart(moved.before, moved.made)];
    QList<Move> others = fMoves.values(now.Nr);
    others.removeIf([&](const Move& by) { return by.task == moved.task || part.Agree(by.before, by.made); });
    const auto goesOn = [&](const Move& by) { return part.Agree(moved.made, by.before, PointPart::kConfirmed); };
    const auto hasPutThere = [&](const Move& by) { return part.IsAt(by.made, now, RoundingOf(fJob, now)); };
    return !hasPutThere(moved) && !part.IsBack(moved.before, moved.made, now) && std::ranges::any_of(others, goesOn) &&
           std::ranges::any_of(others, hasPutThere);
}

bool TransformedInPlace::WasLedOn(const Punkt& source, const Punkt& made, const Punkt& now) {
    const MessageMode silent(fSession.Mesg(), TMsgType::mtBrak);
    const auto here = fTransform(source);
    if (!here) return false;
    if (!fResults) Read();
    const QList<Move> moves = fMoves.values(now.Nr);
    const auto hasPutItHere = [&](const Move& moved) {
        return moved.task == fTask.Id() && LiesWhereGiven(*here, moved.made);
    };
    return (LiesWhereGiven(*here, made) || std::ranges::any_of(moves, hasPutItHere)) &&
           std::ranges::any_of(moves, [&](const Move& moved) {
               return moved.task != fTask.Id() &&
                      LiesStillWhereGiven(fJob, {.X = moved.made.X, .Y = moved.made.Y}, now);
           });
}

bool TransformedInPlace::WasLedOn(const Punkt& made, const Punkt& now) {
    if (!fResults) Read();
    const PointPart& position = kPointParts[kPartXY];
    QList<Move> others = fMoves.values(now.Nr);
    others.removeIf([&](const Move& by) { return by.task == fTask.Id() || position.Agree(by.before, by.made); });
    const auto goesOn = [&](const Move& by) { return position.IsAt(made, by.before, RoundingOf(fJob, by.before)); };
    const auto hasPutThere = [&](const Move& by) { return position.IsAt(by.made, now, RoundingOf(fJob, now)); };
    return !position.IsAt(made, now, RoundingOf(fJob, now)) && std::ranges::any_of(others, goesOn) &&
           std::ranges::any_of(others, hasPutThere);
}

// All known points lie near their former heights again: it was a mistake, and nothing is to be raised once more.
// Control points that the user has left never had others.
bool TransformedInPlace::IsRaiseTakenBack() {
    if (fIsTakenBack) return *fIsTakenBack;
    if (!fResults) Read();
    if (!fMeasuredIn) ReadMeasured();
    const QSet<QString> measured = Measured();
    const PointPart& height = kPointParts[kPartH];
    Points& points = fSession.Points();
    bool isBack = false, isRaised = false;
    for (const auto& [before, made, task] : std::as_const(fMoves)) {
        Punkt now;
        if (task != fTask.Id() || height.Agree(before, made) || !points.FindPkt(made.Nr, now)) continue;
        const bool hasMoved = fResults->contains(made.Nr) || measured.contains(made.Nr);
        if (!points.IsComputed(made.Nr, kPartH) && !fMeasuredIn->contains(made.Nr))
            (hasMoved && SystemOf(now, before, made) == System::First ? isBack : isRaised) = true;
    }
    return *(fIsTakenBack = isBack && !isRaised);
}

bool TransformedInPlace::AwaitsOthers(const QString& nr) {
    if (!fAwaiting) fAwaiting = StartsThatAwaitOthers(fSession);
    return fAwaiting->contains(nr);
}

// Not where another transformation has moved the point on, or an older version without a row: nobody knows then what
// lay there before.
bool TransformedInPlace::IsFollowed(const QString& nr, std::int64_t task) {
    const auto isOther = [&](const Move& moved) { return moved.task != task; };
    return KnowsMeasured(nr) && std::ranges::none_of(fMoves.values(nr), isOther);
}

bool TransformedInPlace::KnowsMeasured(const QString& nr) {
    if (!fResults) Read();
    if (!fMeasured) fMeasured = Measured();
    return fResults->contains(nr) || fMeasured->contains(nr);
}

// What tasks have made of a point need not be its source: it may have been typed over that, or adjusted.
void TransformedInPlace::KeepMeasured(const std::vector<MovedNow>& points) {
    fTask.PostIfModified();
    PointGivers givers(fJob);  // which knows what this command has moved once more
    PointMoves moves(givers);
    QSet<QString> measured = Measured();
    for (const auto& [point, source, found] : points) {
        StoredPoint now;
        fSession.Points().FindPkt(source.Nr, now);
        now.id = point;
        const Punkt computed = givers.LayersOf(now, fTask.Id()).Without();
        Share others{{.X = source.X, .Y = source.Y, .H = source.H}, {NewLayer(), NewLayer()}};
        for (const PointPart& part : kPointParts)
            if (part.Agree(computed, source)) part.Clear(others);
        // Who had put it there was noted the first time. Its task may give it in the second system by now.
        const bool isAgain = measured.contains(source.Nr) && !moves.HasMovedAnew(source.Nr, fTask.Id());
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

QSet<QString> TransformedInPlace::Measured() {
    const QStringList numbers = StateOf(fTask, kMeasured).toStringList();
    return {numbers.begin(), numbers.end()};
}

void TransformedInPlace::SetMeasured(const QSet<QString>& numbers) {
    fResults.reset();
    if (numbers == Measured()) return;
    SetStateOf(fTask, kMeasured, numbers.isEmpty() ? QVariant() : QStringList(numbers.values()));
    fTask.PostIfModified();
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
bool TransformedInPlace::IsThisOne(std::int64_t task) {
    if (task == fTask.Id()) return true;
    if (!fAlike) {
        fAlike.emplace();
        const auto count = [this](const Punkt& before, const Punkt& made, std::int64_t other) {
            const auto again = fTransform(before);
            if (again && !LiesWhereGiven(before, made)) (*fAlike)[other] += AreAlike(before, made, *again) ? 1 : -1;
        };
        for (const QString& type : {u"TRU"_s, u"TRF"_s}) ForEachTransformed(fJob, type, count);
    }
    return fAlike->value(task) > 0;
}

bool TransformedInPlace::HasMoved(const Move& moved, const Punkt& now) {
    const auto& [before, made, task] = moved;
    const auto again = fTransform(before);
    if (!again || LiesWhereGiven(before, made) || !IsThisOne(task)) return false;
    return LiesWhereMoved(before, made, now) || SystemOfMeasured(now, before, *again) == System::Second;
}

QSet<QString> TransformedInPlace::MeasuredThere(const QHash<QString, Punkt>& points) {
    if (!fResults) Read();
    QSet<QString> there;
    platform::Query tasks(fJob, "select ID, N1, X1, Y1, H1 from MASTER where N1 <> '' order by ID");
    for (tasks.Open(); !tasks.Eof(); tasks.Next()) {
        const Punkt start = PointInRow(tasks, PktNrOf(tasks.Text(u"N1")), u"X1", u"Y1", u"H1");
        const auto isThere = [&](const Move& moved) {
            return kPointParts[MovedPart(moved.before, moved.made)].IsIn(start) && HasMoved(moved, start);
        };
        if (!there.contains(start.Nr) && std::ranges::none_of(fMoves.values(start.Nr), isThere)) continue;
        for (const Share& given : SharesOf(fJob, tasks.Integer(u"ID"))) {
            const auto now = points.constFind(given.Nr);
            if (now == points.constEnd()) continue;
            const PointPart& part =
                kPointParts[MovedPart(*now, fTransform(*now).value_or(*now))];  // the rest may be that of others
            if (part.IsIn(given) && part.Agree(given, *now)) there << given.Nr;
        }
    }
    return there;
}

std::optional<TransformedInPlace::Move> TransformedInPlace::MoveTo(const Punkt& now) {
    if (!fResults) Read();
    const MessageMode silent(fSession.Mesg(), TMsgType::mtBrak);
    for (const Move& moved : fMoves.values(now.Nr)) {
        const auto again = fTransform(moved.before);  // corrected since, by its own shift and more
        if (HasMoved(moved, now) && DistXY(moved.made.X, moved.made.Y, again->X, again->Y) < PointPart::kCorrection)
            return moved;
    }
    return {};
}

}  // namespace fieldor
