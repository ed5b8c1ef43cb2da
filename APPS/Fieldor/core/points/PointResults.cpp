// What tasks make of the points: their results are stored by other rules than what is typed or read from a file.
#include <QScopedValueRollback>
#include <algorithm>

#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Points.h"

namespace fieldor {

QString Points::SaveResult(const PointMaker& maker, Punkt point, Heights heights, CoordinateKind kind) {
    const QScopedValueRollback result(fMaker, &maker);
    const std::optional<FormerPoint> former = GiveUp(maker, maker.NumberOf(PktNrOf(point.Nr)));
    Punkt own = Prepared(std::move(point), kind);
    if (own.Nr.isEmpty()) return {};
    const QString ofRow = std::exchange(own.Nr, maker.NumberOf(own.Nr));
    const Share before = maker.Given(own.Nr);
    Stored old;
    const bool isThere = Find(own.Nr, old);
    const bool wasCoded = !before.kod.isEmpty() && old.kod == before.kod;
    if (wasCoded && own.kod != old.kod) {  // it came from the row, and follows it
        old.kod = own.kod;
        if (Use) Use->changed << old.Nr;
    }
    if (OnlyCompares) {
        Matches += isThere && LiesWhereGiven(own, old);
        Lacking += !isThere || Lacks(old, own);
        if (heights == Heights::Alone) own.X = own.Y = 0;
        maker.Keep(ofRow, own, own.Nr);
        return own.Nr;
    }
    if (isThere && maker.IsLeftToJob(own.Nr) && LiesWhereGiven(own, old)) return own.Nr;
    fLayers.reset();
    fWritten = {};
    std::optional<QString> nr = isThere ? MakeAnew(maker, old, own) : std::nullopt;
    if (!isThere && before.layers != Layers() && (fSetup.RefreshPoints || fSetup.kolizja != 0))
        fLayers = fGivers.LayersOf(maker, old, 0);  // it was deleted, and becomes the mean again that the row has fed
    const bool isMeanAgain = !isThere && fLayers && !KnowsNothing(fLayers->Others());
    fJoins = nr || isMeanAgain;
    if (!nr) nr = Store(isMeanAgain ? fLayers->MeanWith(own) : own, heights, kind);
    const bool isNew = !LastSavedPktNr.isEmpty() && fIsNew;
    if (heights == Heights::Alone) own.X = fWritten.X = before.X, own.Y = fWritten.Y = before.Y;
    if (isThere && own.H == 0 && *nr == old.Nr && fLayers->IsOwn(kPartH)) {
        const bool isLeft = !fJoins && LastSavedPktNr.isEmpty();  // by the user's rule
        if (heights != Heights::FromPoint || fSetup.RefreshPoints || isLeft)
            own.H = before.H;  // it stays the row's
        else if (!fLayers->Without().HasHeight())
            TakeHeightBack(old);
    }

    const QString storedAs = nr->isEmpty() ? own.Nr : *nr;
    if (isNew && !isMeanAgain) fLayers.emplace(0, Punkt(), Share(), std::vector<Share>());
    const Layers layers = fLayers->After(own, fWritten, fJoins);
    if (layers != before.layers && !KnowsNothing(fLayers->Found())) fGivers.Leave(fLayers->Point(), fLayers->Found());
    // What a batch has left as others have made it is for the user to settle.
    maker.Keep(ofRow, own, storedAs, layers, fSetup.RefreshPoints && fLayers->Renew(own).isNews);
    fGivers.Add(maker, storedAs);
    own.Nr = *nr;
    // A header that gives another place has gone on to the next point.
    const bool isRow = maker.row->Find(u"Master");
    if (former && !nr->isEmpty() && (isRow || LieTogether(former->before, own))) {
        GoesFrom({former->before, own, isNew});
        if (Use) Use->changed << former->before.Nr;
    }
    return *nr;
}

PointLayers& Points::LayersOf(const Stored& point) {
    if (!fLayers || fLayers->Point() != point.id) fLayers = fGivers.LayersOf(*fMaker, point, point.id);
    return *fLayers;
}

// What it was before, or what others give there now.
std::optional<FormerPoint> Points::GiveUp(const PointMaker& maker, const QString& now) {
    const Share left = maker.GivenLast();
    Stored point;
    if (OnlyCompares || left.Nr == now || KnowsNothing(left) || !Find(left.Nr, point)) return {};
    const PointLayers layers = fGivers.LayersOf(maker, point, point.id);
    if (layers.IsMadeAlone()) return FormerPoint{left};
    maker.Forget();  // many rows are computed later, and would count there until then
    const Punkt rest = layers.Without();
    if (LieTogether(rest, point) && rest.kod == point.kod) return {};
    const QScopedValueRollback result(fMaker, &maker);
    if (Overwrite(point, rest, Attributes::AsTheyAre).isEmpty()) return {};
    SetLastPktField(u"Code", rest.kod);
    for (const QStringView error : {u"mp", u"mh"}) SetLastPktField(error, {});
    if (!rest.HasHeight()) TakeHeightBack(point);
    Punkt benchmark = point;
    benchmark.X = benchmark.Y = 0;
    if (!HasPosition(fSetup, rest) && !ControlPointMoves(point, benchmark))
        for (const QStringView column : {u"X", u"Y"}) SetField(point.id, column, QStringLiteral("0"));
    LastSavedPktNr.clear();
    LeftAlone.removeIf([&](const QString& told) { return told.section(u' ', 0, 0) == point.Nr; });
    return {};
}

// It goes with the reading that it came from.
void Points::TakeHeightBack(const Stored& point) {
    Punkt without = point;
    without.H = 0;
    if (!point.HasHeight() || ControlPointMoves(point, without)) return;
    SetField(point.id, u"H", QStringLiteral("0"));
    SetField(point.id, u"MH", {});
    ++Changes;
}

void Points::GoesFrom(const FormerPoint& former) {
    Former.push_back(former);
    if (Stored point; Find(former.before.Nr, point) && LiesWhereGiven(former.before, point))
        fGivers.Leave(point.id, former.before, PointGivers::kNobodys);
}

void Points::KeepPointsOf(platform::Table& row) {
    for (const Share& given : PointsIn(row[u"State"].Text()))
        if (Stored point; !KnowsNothing(given) && Find(given.Nr, point))
            fGivers.Leave(point.id, given, row.Master() ? fGivers.Empty(*row.Master()) : PointGivers::kNobodys);
}

// What stays as others have made it, where the rest follows the task.
static QString OnlyPart(const Renewal& renewal) {
    if (!renewal.isOwn) return {};
    return kPointParts[kPartXY].IsIn(renewal.point) ? QStringLiteral(" (H)") : QStringLiteral(" (X, Y)");
}

// Nothing: that is a collision, for the user's rule to settle.
std::optional<QString> Points::MakeAnew(const PointMaker& maker, const Stored& old, const Punkt& own) {
    PointLayers& layers = LayersOf(old);
    if (layers.TakePlaceOfGone()) {
        fGivers.ForgetGone(maker, old.id);
        if (!MayBeOne(old, own)) WrittenOver.push_back(old);
    }
    const bool isBatch = fSetup.RefreshPoints, overwrites = !isBatch && fSetup.kolizja == 0;
    const Punkt others = layers.Others();
    if (overwrites && !KnowsNothing(others)) return {};  // the user wants the result's own point
    Renewal renewal = layers.Renew(own);
    if (FollowsFirst && renewal.isOwn && !LiesWhereGiven(renewal.point, old) && layers.LeaveToEarlier())
        renewal = layers.Renew(own);
    if (isBatch && !own.HasHeight()) renewal.point.H = 0;  // what it doesn't know now stays the row's
    if (Questions.Averaging && !KnowsNothing(others)) Questions.Averaging(old, others, own);
    const Punkt before = maker.Given(old.Nr);
    if (!isBatch && !IsSettled(renewal, before)) return {};
    const bool givesAnother = renewal.isNews && !KnowsNothing(before);  // at first it is one more measurement
    const bool asks = fSetup.kolizja == 3;
    const bool isTold = givesAnother || ((isBatch || asks) && renewal.isApart);
    if (isTold && !LookEqual(old, Completed(fSetup, own, old))) LeftAlone << old.Nr + OnlyPart(renewal);
    if (KnowsNothing(renewal.point)) return old.Nr;
    if (isBatch) renewal.point.kod = old.kod;
    return Overwrite(old, renewal.point, Attributes::AsTheyAre);
}

// What the row gives once more has been settled before, and a mean that it has fed once stays. Where only a part is
// the row's, that follows it, unless the user overwrites the rest too or wants to be asked.
bool Points::IsSettled(const Renewal& renewal, const Punkt& before) const {
    const bool overwrites = fSetup.kolizja == 0, averages = fSetup.kolizja == 2, asks = fSetup.kolizja == 3;
    if (!renewal.isChanged) return renewal.isOwn || (!overwrites && !KnowsNothing(before));
    return !KnowsNothing(before) && !overwrites && (!renewal.isNews || averages || (renewal.isOwn && !asks));
}

// Each result counts once: a third one would weigh as much as the first two.
Punkt Points::MeanOf(const Stored& old, const Punkt& now) {
    const Punkt mean = Averaged(fSetup, old, now);
    fJoins = true;
    return fMaker ? Completed(fSetup, LayersOf(old).MeanWith(now), mean) : mean;
}

}  // namespace fieldor
