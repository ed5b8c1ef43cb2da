#include "APPS/Fieldor/levelling/adjustment/AdjustedPlaces.h"

#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/levelling/adjustment/NetworkResults.h"

namespace fieldor {

Punkt AdjustedPlaces::Of(Punkt point) {
    Read();
    const PointPart& part = kPointParts[PartOf(fNetwork)];
    if (const auto moved = fMoves.constFind(point.Nr); moved != fMoves.constEnd() && part.Agree(moved->before, point))
        part.Copy(moved->now, point);
    return point;
}

std::int64_t AdjustedPlaces::Gave(const Punkt& stored) {
    constexpr double kRounded = 0.006;
    Read();
    const auto moved = fMoves.constFind(stored.Nr);
    const bool isThere =
        moved != fMoves.constEnd() && kPointParts[PartOf(fNetwork)].Agree(moved->now, stored, kRounded);
    return isThere ? moved->results : 0;
}

// Each run writes new rows. Fixed points have corrections there only if a former run had adjusted them.
void AdjustedPlaces::Read() {
    const QString task = ResultsTask(fNetwork);
    const QByteArray results = "from DETAIL where Master in (select ID from MASTER where Type = ?1)";
    auto& last = fJob.Sql("select max(ID) " + results);
    last.Bind(1, QStringView(task)).Step();
    const std::int64_t row = last.Integer(0);
    last.Reset();
    if (std::exchange(fLastRow, row) == row) return;
    fMoves.clear();
    auto& moves = fJob.Sql("select Nr, X, Y, F1, F2, Master " + results + " and F2 is not null order by ID");
    for (moves.Bind(1, QStringView(task)); moves.Step();) {
        const double X = moves.Number(1), Y = moves.Number(2), dx = moves.Number(3), dy = moves.Number(4);
        const bool isPlane = fNetwork == NetworkKind::Plane;
        const MovedFrom moved =
            isPlane ? MovedFrom{{.X = X, .Y = Y}, {.X = X + dx, .Y = Y + dy}} : MovedFrom{{.H = Y}, {.H = Y + dy}};
        fMoves[moves.Text(0)] = {moved, moves.Integer(5)};
    }
}

}  // namespace fieldor
