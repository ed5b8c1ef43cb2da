#include "APPS/Fieldor/network/adjustment/AdjustedPlaces.h"

#include "APPS/Fieldor/network/adjustment/NetworkResults.h"

namespace fieldor {

Punkt AdjustedPlaces::Of(Punkt point) {
    Read();
    const PointPart& part = kPointParts[PartOf(fNetwork)];
    const auto moved = fMoves.constFind(point.Nr);
    if (moved != fMoves.constEnd() && (!part.IsIn(point) || part.Agree(moved->before, point)))
        part.Copy(moved->now, point);
    return point;
}

bool AdjustedPlaces::Gave(const Punkt& stored) {
    Read();
    const PointPart& part = kPointParts[PartOf(fNetwork)];
    const auto moved = fMoves.constFind(stored.Nr);
    if (moved == fMoves.constEnd() || !part.IsAt(moved->now, stored)) return false;
    return !part.Agree(moved->before, stored) || part.Agree(moved->before, moved->now);  // it has moved by a millimetre
}

bool AdjustedPlaces::Met(const Punkt& stored) {
    return Gave(stored) || (Has(stored.Nr) && kPointParts[PartOf(fNetwork)].Agree(fMoves[stored.Nr].before, stored));
}

// Each run writes new rows.
void AdjustedPlaces::Read() {
    const std::int64_t results = FindResults(fJob, fNetwork);
    auto& last = fJob.Sql("select ifnull(max(ID), 0) from DETAIL where Master = ?1");
    last.Bind(1, results).Step();
    const std::int64_t row = last.Integer(0);
    last.Reset();
    if (std::exchange(fLastRow, row) == row) return;
    fMoves.clear();
    auto& moves = fJob.Sql(
        "select Nr, X, Y, X + F1, Y + F2 from DETAIL where Master = ?1 and F2 is not null order by Type is ?2 desc");
    for (moves.Bind(1, results).Bind(2, std::int64_t(kFixedPointRow)); moves.Step();) {
        const auto at = [&](int X) {
            return fNetwork == NetworkKind::Plane ? Punkt{.X = moves.Number(X), .Y = moves.Number(X + 1)}
                                                  : Punkt{.H = moves.Number(X + 1)};
        };
        fMoves[moves.Text(0)] = {at(1), at(3)};
    }
}

}  // namespace fieldor
