#include "APPS/Fieldor/measurements/windows/FitPoints.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointMoves.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/measurements/windows/TakenPoints.h"
#include "APPS/Fieldor/measurements/windows/TransformedInPlace.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace fieldor {

using platform::Prompts;

std::optional<SimilarityParams> SimilarityOf(const TaskValues& task) {
    const auto from = task.Point(1), to = task.Point(2);
    const auto u = task.Number("F1"), v = task.Number("F2");
    if (!from || !to || !u || !v) return {};
    return SimilarityParams{*from, *to, *v, *u};
}

std::optional<AffineParams> AffineOf(const TaskValues& task) {
    const auto shift = task.Point(3);
    const auto A1 = task.Number("H1"), A2 = task.Number("H2"), A3 = task.Number("H3"), A4 = task.Number("H4");
    if (!shift || !A1 || !A2 || !A3 || !A4) return {};
    return AffineParams{shift->X, shift->Y, *A1, *A2, *A3, *A4};
}

std::optional<PointXY> PlaceIn(platform::Table& row, const FitPlace& place) {
    const auto X = row[place.x].Number(), Y = row[place.y].Number();
    return X && Y ? std::optional(PointXY{*X, *Y}) : std::nullopt;
}

namespace {

// Of a row: the coordinates that it took from there, and after them those that the user has left there since.
constexpr char kFromJob[] = "fromJob";

std::optional<PointXY> PartnerIn(platform::Table& row, const FitPlace& place) {
    return PlaceIn(row, place.nr == u"Nr" ? kFitPlaces[1] : kFitPlaces[0]);
}

QVariantList FromJob(platform::Table& row, const FitPlace& place) {
    return StateOf(row, kFromJob).toMap()[place.x.toString()].toList();
}

void MarkFromJob(platform::Table& row, const FitPlace& place, const QVariantList& coordinates) {
    QVariantMap fromJob = StateOf(row, kFromJob).toMap();
    fromJob[place.x.toString()] = coordinates;
    SetStateOf(row, kFromJob, fromJob);
}

void TakeFromJob(platform::Table& row, const FitPlace& place, const Punkt& point) {
    row[place.x].Set(point.X);
    row[place.y].Set(point.Y);
    MarkFromJob(row, place, {point.X, point.Y});
}

double Distance(const Punkt& point, PointXY from) { return DistXY(point.X, point.Y, from.X, from.Y); }

// "Transformacja układów" has made the point where it lies. Who corrects the system or zone there doesn't lead it on.
bool IsConverted(platform::Database& job, const Punkt& now) {
    bool is = false;
    ForEachTransformed(job, u"TRU"_s, [&](const Punkt& before, const Punkt& made, std::int64_t) {
        is |= made.Nr == now.Nr && before.Nr != made.Nr && LiesStillWhereGiven(job, {.X = made.X, .Y = made.Y}, now);
    });
    return is;
}

// Whether a point plainly lies in the system of its partner now. That decides only whether to speak of it.
class OtherSystem {
public:
    // `task`: of the fit points.
    OtherSystem(Session& session, std::int64_t task) : fJob(session.Database()) {
        platform::Query rows(fJob,
                             "with Fitted as (select ID, State from MASTER where Type = 'TRF' and F3 = :task) "
                             "select State from Fitted union all "
                             "select State from DETAIL where Master in (select ID from Fitted)");
        rows.Bind("task", task).Open();
        fIsUsed = !rows.Eof();
        for (; !rows.Eof(); rows.Next())
            MadePoints(rows.Text(u"State"), [&](const Punkt& made) { return fMade[made.Nr] = made; });
        for (const auto& [from, to] : FitPointsOf(session, task).value_or(std::vector<FitPoint>()))
            fApart = std::min(fApart.value_or(HUGE_VAL), DistXY(from.X, from.Y, to.X, to.Y));
        const auto add = [&](const Punkt&, const Punkt& made, std::int64_t) { fMoved.insert(made.Nr, made); };
        for (const QString& type : {u"TRU"_s, u"TRF"_s}) ForEachTransformed(fJob, type, add, true);
    }
    // There it lies by its partner, which is the same point. A third system may be near, too.
    bool Has(const Punkt& now, const std::optional<PointXY>& partner) const {
        const auto made = fMade.constFind(now.Nr);
        return (made != fMade.constEnd() && LiesWhereGiven({.X = made->X, .Y = made->Y}, now)) ||
               (partner && IsBeside(now, *partner) && Distance(now, *partner) < PointPart::kCorrection &&
                !IsConverted(fJob, now));
    }
    // Far nearer than the other system.
    bool IsBeside(const Punkt& now, PointXY place) const { return Distance(now, place) < 0.01 * fApart.value_or(0); }
    // Transformations have led the `first` point of a row there and on to a third system, or none uses these fit
    // points. This one has left its `known` place with one, too.
    bool HasLeft(const Punkt& now, PointXY known, const std::optional<Punkt>& first) const {
        const auto isAt = [](const Punkt& point, PointXY place) {
            return Distance(point, place) < PointPart::kCorrection;
        };
        const auto wasMovedHere = [&](const Punkt& made) { return isAt(now, {made.X, made.Y}); };
        const auto there = first ? fMade.constFind(first->Nr) : fMade.constEnd();
        const bool isDone = !fIsUsed || (there != fMade.constEnd() && !isAt(*first, {there->X, there->Y}));
        return isDone && !isAt(now, known) && std::ranges::any_of(fMoved.values(now.Nr), wasMovedHere);
    }
    // Most of the others lie there. One that has moved with them may have been corrected in either system.
    bool MayHave(const Punkt& now, PointXY known, PointXY partner) const {
        return fMade.contains(now.Nr) ? Distance(now, partner) < Distance(now, known) : !IsBeside(now, known);
    }

private:
    platform::Database& fJob;
    QHash<QString, Punkt> fMade;        // by the transformations that use these fit points
    QMultiHash<QString, Punkt> fMoved;  // by all of them, in its place
    std::optional<double> fApart;       // the two systems
    bool fIsUsed = false;               // by a transformation
};

constexpr double kRounded = 0.01;  // as lists print them

struct FitPointElsewhere {
    std::int64_t row;
    FitPlace place;
    PointXY known;
    Punkt now;
    double distance;
    bool isTyped;     // over those of the job
    bool isLeft;      // the user knows, and has kept the row as it is
    bool isReplaced;  // by a point of the other system, so far from its partner
};

// Most have moved to the other system, or its control points have taken their numbers. Corrected ones tell nothing.
bool AreReplaced(Session& session, const OtherSystem& other, platform::Table& rows) {
    int more = 0;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const auto now = session.Points().FindPlaced(rows[u"Nr"].Text());
        const auto known = PlaceIn(rows, kFitPlaces[0]);
        if (!now || !known || rows[u"Type"].Integer() == -1) continue;
        more += other.Has(*now, PlaceIn(rows, kFitPlaces[1])) - other.IsBeside(*now, *known);
    }
    return more > 0;
}

std::vector<FitPointElsewhere> FitPointsElsewhere(Session& session, std::int64_t task, platform::Table& rows) {
    const OtherSystem other(session, task);
    const bool areReplaced = AreReplaced(session, other, rows);
    std::vector<FitPointElsewhere> moved;
    for (rows.First(); !rows.Eof(); rows.Next())
        for (const FitPlace& place : kFitPlaces) {
            const auto known = PlaceIn(rows, place), partner = PartnerIn(rows, place);
            const QVariantList from = FromJob(rows, place);
            if (!known || rows[u"Type"].Integer() == -1) continue;
            const auto now = session.Points().FindPlaced(rows[place.nr].Text());
            if (!now || Distance(*now, *known) <= M_SQRT2 * UpToDateWithin(session.Database(), *now) ||
                other.Has(*now, partner) ||
                other.HasLeft(*now, *known, session.Points().FindPlaced(rows[u"Nr"].Text())))
                continue;
            const bool isReplaced =
                areReplaced && place.nr == u"Nr" && partner && other.MayHave(*now, *known, *partner);
            moved.push_back({rows.Id(), place, *known, *now, Distance(*now, isReplaced ? *partner : *known),
                             from.mid(0, 2) != QVariantList{known->X, known->Y},
                             from.mid(2) == QVariantList{now->X, now->Y}, isReplaced});
        }
    return moved;
}

QStringList HowFar(Session& session, const std::vector<FitPointElsewhere>& points) {
    QStringList named;
    for (const FitPointElsewhere& point : points)
        named << u"%1 (%2 m)"_s.arg(point.now.Nr, session.Format().FloatToStrRound(3, point.distance));
    return named;
}

// One of the two must be wrong, and the parameters rest on the partner. Where that one has moved, too, it is asked
// about.
void TellApart(Session& session, const std::vector<FitPointElsewhere>& moved) {
    std::vector<FitPointElsewhere> apart;
    std::ranges::copy_if(moved, std::back_inserter(apart), [&](const FitPointElsewhere& point) {
        const auto isPartner = [&](const FitPointElsewhere& other) {
            return other.row == point.row && !other.isReplaced && !other.isTyped;
        };
        return point.isReplaced && point.distance >= kRounded && std::ranges::none_of(moved, isPartner);
    });
    session.Mesg().warning(
        u"Punkty leżą w obiekcie już w układzie wtórnym, ale gdzie indziej niż ich odpowiedniki z punktów "
        "dostosowania. Popraw na liście punktów te, które są błędne",
        HowFar(session, apart));
}

QSet<QString> TransformedWith(platform::Database& job, std::int64_t parameters) {
    QSet<QString> points;
    platform::Query tasks(job, "select ID from MASTER where Type = 'TRF' and F3 = :parameters");
    for (tasks.Bind("parameters", parameters).Open(); !tasks.Eof(); tasks.Next())
        points += PointsOf(job, tasks.Integer(u"ID"));
    return points;
}

// Other transformations have moved these from where the row has them, with all that was transformed by them: that lies
// right.
void LeaveOutMovedWithAll(platform::Database& job, std::int64_t parameters, std::vector<FitPointElsewhere>& moved) {
    const QSet<QString> transformed = TransformedWith(job, parameters);
    if (transformed.isEmpty()) return;  // the next ones would be by former parameters
    PointGivers givers(job);
    PointMoves moves(givers);
    std::erase_if(moved, [&](const FitPointElsewhere& point) {
        for (const PointMoves::Move& move : moves.MovesOf(point.now, kPartXY)) {
            if (!PointsOf(job, move.task).contains(transformed)) return false;
            if (Distance(move.before, point.known) < PointPart::kConfirmed) return true;
        }
        return false;
    });
}

}  // namespace

void LookUpFitPoint(Session& session, std::int64_t task, platform::Table& row, const FitPlace& place) {
    const auto now = session.Points().FindPlaced(row[place.nr].Text());
    if (!now) return;
    const auto known = PlaceIn(row, place);
    const bool mayBeOther = known ? Distance(*now, *known) > 0 : place.nr == u"Nr";
    const auto partner = known ? PartnerIn(row, place) : std::nullopt;  // a new row may await that one's coordinates
    if (!mayBeOther || !OtherSystem(session, task).Has(*now, partner)) return TakeFromJob(row, place, *now);
    session.Mesg().warning(
        u"Punkt %1 leży w obiekcie już w drugim układzie. Współrzędne w wierszu pozostały bez zmian"_s.arg(now->Nr));
}

void TellTypedFitPoints(Session& session, std::int64_t task, platform::Table& rows) {
    std::vector<FitPointElsewhere> typed = FitPointsElsewhere(session, task, rows);
    std::erase_if(typed, [](const FitPointElsewhere& point) {
        return !point.isTyped || point.isReplaced || point.distance < kRounded;
    });
    session.Mesg().warning(
        u"Punkty dostosowania mają w obiekcie inne współrzędne. Jeżeli są tam błędne, popraw je na "
        "liście punktów",
        HowFar(session, typed));
}

bool FollowJob(Session& session, std::int64_t task, MovedFitPoints how) {
    TellMovedThere(session, task);
    platform::Table rows(session.Database(), u"DETAIL"_s);
    rows.SetRange(u"Master"_s, task);
    rows.Open();
    std::vector<FitPointElsewhere> moved = FitPointsElsewhere(session, task, rows);
    if (how == MovedFitPoints::AskAgain) TellApart(session, moved);
    std::erase_if(moved, [](const FitPointElsewhere& point) { return point.isTyped || point.isReplaced; });
    if (how == MovedFitPoints::Ask || how == MovedFitPoints::Name)
        std::erase_if(moved, std::mem_fn(&FitPointElsewhere::isLeft));
    if (session.Setup().RefreshPoints) LeaveOutMovedWithAll(session.Database(), task, moved);
    if (moved.empty()) return false;
    const QString told =
        u"Współrzędne punktów dostosowania %1 zmieniły się w obiekcie"_s.arg(HowFar(session, moved).join(u", "));
    const bool onlyNames = how == MovedFitPoints::Name || how == MovedFitPoints::NameForReport;
    if (onlyNames || session.Setup().RefreshPoints || !rows.CanModify()) {
        session.Mesg().warning(told + u". Aby je odświeżyć, użyj w transformacji \"Oblicz\" i odpowiedz \"Tak\""_s);
        NoteElsewhere(session, task, TransformedWith(session.Database(), task));
        return false;
    }
    const bool follows = Prompts::The().AskToLose(told + u", odświeżyć ?"_s);
    if (!follows && how == MovedFitPoints::AskForReport) return false;
    for (const FitPointElsewhere& point : moved) {
        if (!rows.GoTo(point.row)) continue;
        if (follows)
            TakeFromJob(rows, point.place, point.now);
        else
            MarkFromJob(rows, point.place, FromJob(rows, point.place).mid(0, 2) << point.now.X << point.now.Y);
        rows.Post();
    }
    return follows;
}

std::optional<std::vector<FitPoint>> FitPointsOf(Session& session, std::int64_t task) {
    platform::Query header(session.Database(), "select ID from MASTER where ID = :id and Type = 'TRP'");
    if (header.Bind("id", task).Open(); header.Eof()) return {};
    platform::Query rows(session.Database(),
                         "select X, Y, F1, F2 from DETAIL where Master = :id and coalesce(Type, 0) <> -1 and "
                         "X + Y + F1 + F2 is not null order by ID");
    std::vector<FitPoint> points;
    for (rows.Bind("id", task).Open(); !rows.Eof(); rows.Next())
        points.push_back({{*rows.Number(u"X"), *rows.Number(u"Y")}, {*rows.Number(u"F1"), *rows.Number(u"F2")}});
    return points;
}

bool FitParameters(platform::Table& task, const std::vector<FitPoint>& points, bool isAffine) {
    const auto similarity = FitSimilarity(points);
    const auto affine = FitAffine(points);
    if (!similarity || (isAffine && !affine)) return false;
    const auto& [from, to, v, u] = *similarity;
    const double values[] = {from.X, from.Y, to.X, to.Y, u, v};
    for (size_t i = 0; i < std::size(values); ++i) task[kParameterColumns[i]].Set(values[i]);
    const AffineParams a = affine.value_or(AffineParams());
    const double affineValues[] = {a.X0, a.Y0, a.A1, a.A2, a.A3, a.A4};
    for (size_t i = 0; i < std::size(affineValues); ++i)
        task[kParameterColumns[6 + i]].Set(affine ? std::optional(affineValues[i]) : std::nullopt);
    return true;
}

bool AreFittedBy(const std::vector<FitPoint>& points, const std::optional<SimilarityParams>& known) {
    const auto now = points.size() < 2 ? std::nullopt : FitSimilarity(points);
    return known && now && std::ranges::all_of(points, [&](const FitPoint& point) {
               const PointXY a = ApplySimilarityTransform(*known, point.primary),
                             b = ApplySimilarityTransform(*now, point.primary);
               return DistXY(a.X, a.Y, b.X, b.Y) < 0.0001;
           });
}

}  // namespace fieldor
