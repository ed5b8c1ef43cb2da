#include "APPS/Fieldor/measurements/windows/FitPoints.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"

using namespace Qt::StringLiterals;

namespace fieldor {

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

std::optional<std::vector<FitPoint>> FitPointsOf(platform::Database& job, std::int64_t task) {
    platform::Query header(job, "select ID from MASTER where ID = :id and Type = 'TRP'");
    if (header.Bind("id", task).Open(); header.Eof()) return {};
    platform::Query rows(job,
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

// --- from the job

static constexpr char kFromJob[] = "fromJob";  // of a row: the coordinates that it took from there

std::optional<PointXY> PlaceIn(platform::Table& row, const FitPlace& place) {
    const auto X = row[place.x].Number(), Y = row[place.y].Number();
    return X && Y ? std::optional(PointXY{*X, *Y}) : std::nullopt;
}

void TakeFromJob(platform::Table& row, const FitPlace& place, const Punkt& point) {
    row[place.x].Set(point.X);
    row[place.y].Set(point.Y);
    QVariantMap fromJob = StateOf(row, kFromJob).toMap();
    fromJob[place.x.toString()] = QVariantList{point.X, point.Y};
    SetStateOf(row, kFromJob, fromJob);
}

std::optional<Punkt> FindFitPoint(Session& session, std::int64_t task, const QString& nr) {
    auto point = session.Points().FindPlaced(nr);
    if (!point) return {};
    platform::Query before(session.Database(), R"(
select X, Y from DETAIL where instr(Nr || ',', :nr || ',') = 1 and instr(Nr1 || ',', :nr || ',') = 1
and X + Y is not null and Master in (select ID from MASTER where Type = 'TRF' and F3 = :task) limit 1)");
    before.Bind("nr", point->Nr).Bind("task", task).Open();
    if (!before.Eof()) point->X = *before.Number(u"X"), point->Y = *before.Number(u"Y");
    return point;
}

std::optional<Punkt> MovedFitPoint(Session& session, std::int64_t task, platform::Table& row, const FitPlace& place) {
    const auto known = PlaceIn(row, place), partner = PlaceIn(row, kFitPlaces[&place == &kFitPlaces[0]]);
    if (!known || StateOf(row, kFromJob).toMap()[place.x.toString()] != QVariantList{known->X, known->Y}) return {};
    const auto now = FindFitPoint(session, task, row[place.nr].Text());
    const auto distance = [&](PointXY from) { return DistXY(now->X, now->Y, from.X, from.Y); };
    if (!now || distance(*known) <= 0.001) return {};
    const bool hasGoneOver = partner && distance(*partner) < std::min(distance(*known), kBlunder);
    return hasGoneOver ? std::nullopt : now;
}

QStringList MovedFitPoints(Session& session, std::int64_t task) {
    platform::Table rows(session.Database(), u"DETAIL"_s);
    rows.SetRange(u"Master"_s, task);
    rows.Open();
    QStringList moved;
    for (rows.First(); !rows.Eof(); rows.Next())
        for (const FitPlace& place : kFitPlaces)
            if (const auto now = MovedFitPoint(session, task, rows, place)) moved << now->Nr;
    return moved;
}

}  // namespace fieldor
