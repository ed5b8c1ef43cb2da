// Results whose points transformations have moved in their place since. See PointMoves.
#include <cmath>

#include "APPS/Fieldor/core/points/Points.h"

namespace fieldor {

void Points::NoteCorrected(std::int64_t task, const QSet<QString>& changed, const std::vector<Share>& before,
                           const std::vector<Share>& now) {
    const auto text = [](const Punkt& given) {
        return QStringLiteral("%1 %2 %3").arg(given.X, 0, 'f', 3).arg(given.Y, 0, 'f', 3).arg(given.H, 0, 'f', 3);
    };
    StoredPoint point;
    for (const Share& given : before) {
        if (!changed.contains(given.Nr) || !Find(given.Nr, point)) continue;
        const bool liesThere = !KnowsNothing(fMoves.BeforeTransformed(PlaceOf(point)));
        StoredPoint there{liesThere ? point : fMoves.MovedTo(point), point.id};
        const auto staysThere = [&](const Share& other) {
            return other.Nr == given.Nr && kPointParts[kPartXY].Agree(other, given, PointPart::kConfirmed);
        };
        // The user may transform all before he computes the task.
        if (KnowsNothing(PlaceOf(there)) && std::ranges::none_of(now, staysThere)) there = point;
        Punkt place = PlaceOf(there);
        if (KnowsNothing(place) || fMoves.IsCorrected(there, task)) continue;
        place.H = double(task);
        place.kod = text(given);
        fNotes.Leave(point.id, {place}, PointNotes::kCorrected);
    }
    for (const Share& given : now)
        if (Find(given.Nr, point)) fNotes.ForgetCorrected(point.id, task, text(given));
}

// A transformation has moved the point in its place, and the known points with it. These were corrected in the first
// system since, and the result lies there: all is to be transformed anew.
bool Points::GoesBackWithStarts(const StoredPoint& old, const Punkt& own) {
    const PointPart& position = kPointParts[kPartXY];
    if (!position.IsIn(own) || position.Agree(own, old, PointPart::kCorrection)) return false;
    const Punkt source = fMoves.BeforeTransformed(PlaceOf(old));
    return position.IsIn(source) && position.Agree(own, source, PointPart::kCorrection) &&
           fMoves.StartsMovedInPlace(fResult->maker.Task().Id()).AreBack();
}

static double Distance(const Punkt& a, const Punkt& b) { return std::hypot(a.X - b.X, a.Y - b.Y); }

// Into which a transformation has moved the point from `source`. By so little, the result may lie nearer to either.
static bool LiesInSecondSystem(const Punkt& own, const Punkt& source, const Punkt& old) {
    return MayBeOne(source, old) || Distance(own, old) <= Distance(own, source);
}

// The data of the task, or a known point, were corrected since a transformation has moved the point. If only the result
// has given that, and it was moved together with the known points, it follows as if it had always been there. Only a
// levelled height stays, and one that others have given since, unless the user writes over it.
bool Points::FollowsCorrection(const StoredPoint& old, const Punkt& own, Heights heights, Renewal& renewal) {
    const Punkt source = fMoves.BeforeTransformed(PlaceOf(old));
    if (KnowsNothing(source) || !LiesInSecondSystem(own, source, old)) return false;
    const PointMaker& maker = fResult->maker;
    const bool differs = !ChecksWithin(old, own, PointPart::kConfirmed);
    const bool isCorrected =
        fMoves.IsCorrected(old, maker.Task().Id()) || (differs && fMoves.HasCorrectedPlace(maker, old));
    if (!isCorrected && !(differs && fMoves.HasCorrectedHeight(maker, old))) return false;
    Punkt measured = KeepsHeight(old, own) ? PlaceOf(own) : own;
    if (heights == Heights::Alone) kPointParts[kPartXY].Clear(measured);
    const bool hasOtherPlace = !ChecksWithin(old, PlaceOf(measured), PointPart::kConfirmed);
    if (!isCorrected && hasOtherPlace && !fMoves.MovesOf(old, kPartXY).empty()) {  // a control point's own coordinates
        if (fSetup.kolizja != kKeepOld) return false;
        LeftAlone << old.Nr + kOnlyPlace.toString();
        kPointParts[kPartXY].Clear(measured);
    }
    const Punkt typed = LayersOf(old).Found();
    const auto isOfOthers = [&](size_t i) {
        return kPointParts[i].IsIn(measured) &&
               (kPointParts[i].IsIn(typed) || !fMoves.HasPlaced(maker, old, i) || fGivers.IsInMean(maker, old, i));
    };
    if (isOfOthers(kPartXY)) return false;
    if (isOfOthers(kPartH)) {
        const bool isAsked = fSetup.kolizja == kAsk && !kPointParts[kPartH].Agree(fResult->before, own);
        if (fSetup.kolizja == kOverwrite || isAsked) return false;
        if (!ChecksWithin(old, {.H = own.H}, PointPart::kConfirmed)) LeftAlone << old.Nr + kOnlyHeight.toString();
        kPointParts[kPartH].Clear(measured);
    }
    renewal.point = measured;
    return fResult->isCorrected = true;
}

// It was levelled, or raised without the known points of the task, from where the result gives it still.
// Transformations of all may have moved it since.
Points::HeightFrom Points::OriginOfHeight(const StoredPoint& old, Punkt own) {
    if (fGivers.IsLevelled(old)) return HeightFrom::Level;
    for (const PointMoves::Move& move : fMoves.MovesOf(old, kPartH)) {
        const bool isOfAll = fMoves.HasMovedStart(fResult->maker.Task().Id(), move.task);
        const bool isRaised = !isOfAll && kPointParts[kPartXY].Agree(move.before, move.made) &&
                              kPointParts[kPartH].Agree(move.before, own);
        if (isRaised) return HeightFrom::Raise;
        if (fGivers.IsLevelled(move.before)) return HeightFrom::Level;
        if (isOfAll) own.H -= move.made.H - move.before.H;
    }
    return HeightFrom::Result;
}

// All heights were raised by mistake, and the known ones are typed back: the result meets the point as it was before.
void Points::TakeBackMistakenRaise(StoredPoint& old, const Punkt& own) {
    if (!own.HasHeight() || kPointParts[kPartH].Agree(own, old)) return;
    const Punkt before = fMoves.BeforeMistakenRaise(fResult->maker, old);
    if (!before.HasHeight()) return;
    Punkt place = old;
    place.H = before.H;
    PutBack(old, place);
    fResult->layers.reset();
}

// A transformation has moved the point from where the result had put it. A height of its own stays whatever the rule,
// as it does where nothing was transformed.
bool Points::KeepsHeight(const StoredPoint& old, const Punkt& own) {
    const PointMaker& maker = fResult->maker;
    const bool isOwnPlace = fResult->before.layers[kPartXY] > 0
                                ? !maker.IsTransformation()
                                : maker.IsSight() && MayBeOne({.X = own.X, .Y = own.Y}, old);
    return isOwnPlace && !KnowsNothing(fMoves.BeforeTransformed(PlaceOf(old))) && HasOwnHeight(old, own);
}

// A transformation has moved the picket from where an instrument had put it, maybe wrongly. The first result of its
// station takes its place, as it does where nothing was transformed. Another station's is for the rule.
bool Points::ReplacesInstruments(const StoredPoint& old, const Punkt& own, size_t part) {
    const Punkt source = fMoves.BeforeTransformed(PlaceOf(old));
    return fResult->maker.IsSight() && !KnowsNothing(source) && LiesInSecondSystem(own, source, old) &&
           !IsAnotherPicket(old.Nr, kPartXY) &&
           fMoves.IsLeftTo(PktNrOf(fResult->maker.Task()[u"N1"].Text()), old, part);
}

// What a result gives for a point that was `moved` since is no longer what it gave `before`. If that is only because
// its known points were moved too, it comes near to where the point lies. One that gives it for the first time may
// differ by more from the `source` of the move: an instrument has computed that. `isAsLast`: see PointUse.
static bool IsCorrected(const Punkt& before, const Punkt& source, const Punkt& now, const Punkt& moved, bool isAsLast) {
    const bool isFirst = KnowsNothing(before);
    if (isAsLast && !isFirst) return !ChecksWithin(before, now, PointPart::kConfirmed);
    const auto isOther = [&](size_t i, double fromBefore, double fromMoved) {
        const PointPart& part = kPointParts[i];
        const Punkt& was = isFirst ? source : before;
        return part.IsIn(was) && part.IsIn(now) && part.IsIn(moved) &&
               !part.Agree(was, now, isFirst ? PointPart::kApart : fromBefore) &&
               !part.Agree(moved, now, isFirst ? PointPart::kApart : fromMoved);
    };
    return isOther(kPartXY, PointPart::kConfirmed, PointPart::kApart) || isOther(kPartH, 0.001, PointPart::kConfirmed);
}

// Its azimuths or parameters lead to wrong places once its known points lie in another system.
static bool HoldsInOneSystem(const PointMaker& maker) {
    return QStringList({"BUS", "TRF", "TRU"}).contains(maker.Kind());
}

// A transformation has moved the point in its place since the result gave it, which explains why that lies elsewhere.
// Where the result has changed, the point is to be moved again.
bool Points::HasMovedOn(const StoredPoint& old, const Punkt& own, const Renewal& renewal, Heights heights) {
    Punkt others = fResult->layers->WithoutOwn(old);
    Punkt source = fMoves.BeforeTransformed(others);
    if (KnowsNothing(source)) source = fMoves.BeforeTransformed(others = PlaceOf(others));  // it was levelled since
    if (KnowsNothing(source)) return false;
    const bool isPlaced = heights != Heights::Alone;  // otherwise the place is that of the job
    const bool hasOtherHeight =                       // that was never a sight's. The level may have followed the move
        isPlaced && (!source.HasHeight() || HasOwnHeight(old, own) || fNotes.HasTypedHeight(old.id, source));
    const Punkt measured = hasOtherHeight ? Punkt{.X = own.X, .Y = own.Y} : own;
    if (IsCorrected(fResult->before, source, measured, others, Use && Use->isAsLast)) NoteChange(old.Nr);

    const bool isShifted = MayBeOne(source, old);
    const bool isInSecondSystem = isPlaced && LiesInSecondSystem(own, source, old);
    const bool isMisled = fSetup.RefreshPoints && isInSecondSystem && !isShifted && HoldsInOneSystem(fResult->maker);
    // Up to there, only the reductions of today may differ.
    const auto isApart = [&] {
        const auto differs = [&](double metres) { return !ChecksWithin(others, measured, metres); };
        return (!isShifted && renewal.isApart && (!hasOtherHeight || differs(PointPart::kApart))) ||
               (differs(PointPart::kConfirmed) && (fMoves.IsCorrected(old, fResult->maker.Task().Id()) ||
                                                   fMoves.HasCorrectedHeight(fResult->maker, others) ||
                                                   fMoves.HasCorrectedPlace(fResult->maker, others)));
    };
    if (Use && isInSecondSystem && !isMisled && IsPutThere(fResult->before) && isApart()) Use->apart << old.Nr;

    const Punkt given = isPlaced ? own : Punkt{.H = own.H};
    const bool isOnlyRaised = isPlaced && OriginOfHeight(old, own) == HeightFrom::Raise &&
                              ChecksWithin(old, PlaceOf(own), PointPart::kConfirmed);
    return isMisled || (!renewal.isLeftOut && (isOnlyRaised || ChecksWithin(source, given, PointPart::kConfirmed)));
}

}  // namespace fieldor
