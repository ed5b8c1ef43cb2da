// What tasks make of the points: their results are stored by other rules than what is typed or read from a file.
#include <QScopedValueRollback>
#include <algorithm>

#include "APPS/Fieldor/core/points/Points.h"

namespace fieldor {

// Of what rows give, and of what lay there before them. Others may have changed it since.
static bool IsMadeOf(const Punkt& stored, std::vector<Punkt> given, const Punkt& original) {
    given.push_back(original);
    return !KnowsNothing(MeanAnew(stored, {}, stored, given));
}

// No other has given the point its height.
bool Points::IsHeightOf(const Punkt& before, const Punkt& old) {
    Punkt without = old;
    without.H = 0;
    return before.H != 0 && LiesWhereGiven({.H = before.H}, old) && !ControlPointMoves(old, without);
}

QString Points::SaveResult(const PointMaker& maker, Punkt point, Heights heights, CoordinateKind kind) {
    const QScopedValueRollback result(fMaker, &maker);
    const std::optional<FormerPoint> former = GiveUp(maker, maker.NumberOf(PktNrOf(point.Nr)));
    Punkt own = Prepared(std::move(point), kind);
    if (own.Nr.isEmpty()) return {};
    const QString ofRow = std::exchange(own.Nr, maker.NumberOf(own.Nr));
    const Punkt before = maker.Given(own.Nr);
    Stored old;
    const bool isThere = Find(own.Nr, old);
    const bool wasCoded = !before.kod.isEmpty() && old.kod == before.kod;
    if (wasCoded && own.kod.isEmpty()) old.kod.clear();  // the code came from the row, and goes with it
    if (OnlyCompares) {
        Matches += isThere && LiesWhereGiven(own, old);
        Lacking += !isThere || Lacks(old, own);
        if (heights == Heights::Alone) own.X = own.Y = 0;
        maker.Keep(ofRow, own, own.Nr);
        return own.Nr;
    }
    if (isThere && maker.IsLeftToJob(own.Nr) && LiesWhereGiven(own, old)) return own.Nr;
    std::optional<QString> nr;
    std::optional<Punkt> original;
    if (isThere) nr = MakeAnew(maker, old, own);
    if (!nr) {
        nr = Store(own, heights, kind);
        if (isThere && *nr == old.Nr) original = fGivers.Original(maker, old.Nr);
        if (original && !IsMadeOf(old, fGivers.Others(maker, old.Nr), *original)) original.reset();
        maker.KeepReplaced(isThere && LastSavedPktNr == old.Nr ? old : Punkt(), original.value_or(old));
    }
    if (isThere && own.H == 0 && *nr == old.Nr && IsHeightOf(before, old)) {
        if (heights == Heights::FromPoint && !fSetup.RefreshPoints && LastSavedPktNr == old.Nr)
            TakeHeightBack(old.id);
        else
            own.H = before.H;  // it stays the row's
    }
    if (heights == Heights::Alone) own.X = before.X, own.Y = before.Y;
    // What a batch has left as others have made it is for the user to settle.
    if (fSetup.RefreshPoints && !nr->isEmpty()) {
        const bool isSaved = !LastSavedPktNr.isEmpty();
        if (!isSaved || !LastSaved.position) own.X = before.X, own.Y = before.Y;
        if (!isSaved || !LastSaved.height) own.H = before.H;
    }
    const bool isNew = !LastSavedPktNr.isEmpty() && fIsNew, isOfRows = original && KnowsNothing(*original);
    const QString storedAs = nr->isEmpty() ? own.Nr : *nr;
    maker.Keep(ofRow, own, storedAs, isNew || isOfRows || maker.HasMade(storedAs));
    fGivers.Add(maker, storedAs);
    own.Nr = *nr;
    // A header that gives another place has gone on to the next point.
    const bool isRow = maker.row->Find(u"Master");
    if (former && !nr->isEmpty() && (isRow || LieTogether(former->before, own))) {
        Former.push_back({former->before, former->isMade, own, isNew});
        if (Use) Use->changed << former->before.Nr;
    }
    return *nr;
}

// What it was before, or what others give there now.
std::optional<FormerPoint> Points::GiveUp(const PointMaker& maker, const QString& now) {
    const Punkt left = maker.GivenLast();
    Stored point;
    if (OnlyCompares || left.Nr == now || KnowsNothing(left) || !Find(left.Nr, point)) return {};
    const std::vector<Punkt> others = fGivers.Others(maker, left.Nr);
    const Punkt replaced = others.empty() ? maker.Original() : maker.Replaced();
    if (others.empty() && KnowsNothing(replaced)) {
        const FormerPoint former{left, maker.HasMade(left.Nr)};
        // A task of an older version doesn't know. One that lies elsewhere was only checked.
        return former.isMade || LiesWhereGiven(left, point) ? std::optional(former) : std::nullopt;
    }
    const bool isKnown =
        others.empty() || std::ranges::any_of(others, [&](const Punkt& other) { return MayBeOne(other, replaced); });
    Punkt due = isKnown ? replaced : Punkt();
    for (const Punkt& other : others) due = Completed(fSetup, due, other);
    std::vector<Punkt> feeding = others;
    feeding.insert(feeding.begin(), maker.Replaced());  // others have mostly given it
    const bool mayBeMean = fSetup.kolizja == 2 || !LiesWhereGiven(left, point);
    Punkt mean = mayBeMean ? MeanAnew(point, left, {}, feeding) : Punkt();
    if (others.empty() && !KnowsNothing(mean)) mean = due;
    const Renewal renewal = Renew(left, point, due, mean);
    const bool hasItsHeight = !due.HasHeight() && IsHeightOf(left, point);
    if (!renewal.isOwn && !hasItsHeight) return {};
    const QScopedValueRollback result(fMaker, &maker);
    if (Overwrite(point, renewal.point, Attributes::AsTheyAre).isEmpty()) return {};
    GivenBackTo += fGivers.TasksOf(left.Nr);
    if (isKnown) SetLastPktField(u"Code", replaced.kod);
    for (const QStringView error : {u"mp", u"mh"}) SetLastPktField(error, {});
    if (hasItsHeight) TakeHeightBack(point.id);
    LastSavedPktNr.clear();
    LeftAlone.removeIf([&](const QString& told) { return told.section(u' ', 0, 0) == point.Nr; });
    return {};
}

// It goes with the reading that it came from.
void Points::TakeHeightBack(std::int64_t id) {
    SetField(id, u"H", QStringLiteral("0"));
    SetField(id, u"MH", {});
    ++Changes;
}

// What stays as others have made it, where the rest follows the task.
static QString OnlyPart(const Renewal& renewal) {
    if (!renewal.isOwn) return {};
    return renewal.point.HasHeight() ? QStringLiteral(" (X, Y)") : QStringLiteral(" (H)");
}

// The mean that the row has fed, of what all give now. Nothing: there is none, or the user wants the row's own point.
Punkt Points::RenewedMean(const PointMaker& maker, const Stored& old, const Punkt& own) {
    const Punkt before = maker.Given(old.Nr);
    const bool overwrites = !fSetup.RefreshPoints && fSetup.kolizja == 0;
    if (overwrites || KnowsNothing(before)) return {};
    const std::vector<Punkt> others = fGivers.Others(maker, old.Nr);
    Punkt mean = MeanAnew(old, before, own, others);
    if (fSetup.RefreshPoints && !own.HasHeight()) mean.H = 0;  // what a batch doesn't know stays the row's
    if (Questions.Averaging && !KnowsNothing(mean)) Questions.Averaging(old, MeanAnew(old, before, {}, others), own);
    return mean;
}

// Nothing: that is a collision, for the user's rule to settle.
std::optional<QString> Points::MakeAnew(const PointMaker& maker, const Stored& old, const Punkt& own) {
    const Punkt before = maker.Given(old.Nr);
    Renewal renewal = Renew(before, old, own);
    // A mean may lie just where one of its rows has given it.
    const bool mayBeMean = fSetup.kolizja == 2 && !LiesWhereGiven(renewal.point, old);
    const Punkt mean = renewal.isChanged || mayBeMean ? RenewedMean(maker, old, own) : Punkt();
    if (!KnowsNothing(mean)) renewal = Renew(before, old, own, mean);
    if (FollowsFirst && renewal.isOwn && !LiesWhereGiven(renewal.point, old))
        renewal = Renew(fGivers.WithoutEarlier(maker, maker.GivenLast()), old, own, mean);
    const bool isBatch = fSetup.RefreshPoints;
    if (!isBatch && !IsSettled(renewal, before)) return {};
    const bool givesAnother = renewal.isNews && !KnowsNothing(before);  // at first it is one more measurement
    const bool asks = fSetup.kolizja == 3;
    const bool isTold = givesAnother || ((isBatch || asks) && renewal.isApart);
    if (isTold && !LookEqual(old, Completed(fSetup, own, old))) LeftAlone << old.Nr + OnlyPart(renewal);
    if (KnowsNothing(renewal.point)) return old.Nr;
    if (isBatch) renewal.point.kod = old.kod;
    return Overwrite(old, renewal.point, Attributes::AsTheyAre);
}

// What the row gives once more has been settled before, and a mean that it has fed once stays.
bool Points::IsSettled(const Renewal& renewal, const Punkt& before) const {
    if (!renewal.isChanged) return renewal.isOwn;
    const bool overwrites = fSetup.kolizja == 0, averages = fSetup.kolizja == 2;
    return !KnowsNothing(before) && !overwrites && (!renewal.isNews || averages);
}

// Each result counts once: a third one would weigh as much as the first two.
Punkt Points::MeanOf(const Punkt& old, const Punkt& now) {
    const Punkt mean = Averaged(fSetup, old, now);
    return fMaker ? Completed(fSetup, MeanAnew(old, {}, now, fGivers.Others(*fMaker, old.Nr)), mean) : mean;
}

}  // namespace fieldor
