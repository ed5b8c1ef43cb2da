// What tasks make of the points: their results are stored by other rules than what is typed or read from a file.
#include <QScopedValueRollback>
#include <algorithm>

#include "APPS/Fieldor/core/points/FirstSight.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/points/Rounded.h"

namespace fieldor {

// The rule asks him, or gives the result a number of its own, which he has to sort out.
static bool IsForUser(int rule) { return rule == kAsk || rule == kNumberAnew; }

QString Points::SaveResult(const PointMaker& maker, Punkt point, Heights heights, CoordinateKind kind) {
    const std::optional<FormerPoint> former = GiveUp(maker, maker.NumberOf(PktNrOf(point.Nr)));
    Punkt own = Prepared(std::move(point), kind);
    if (own.Nr.isEmpty()) return {};
    const QString ofRow = std::exchange(own.Nr, maker.NumberOf(own.Nr));
    if (OnlyCompares) return Compare(maker, ofRow, own, heights);
    StoredPoint old;
    bool isThere = Find(own.Nr, old);
    if (isThere && maker.IsLeftToJob(own.Nr) && LiesWhereGiven(own, old)) return own.Nr;

    Result result{maker, maker.Given(own.Nr)};
    const QScopedValueRollback storing(fResult, &result);
    const Share& before = result.before;
    if (!isThere) isThere = result.isBack = BringBack(old);
    const bool isFirst = isThere && KnowsNothing(before);  // the row hasn't given this point yet
    if (isFirst && IsOfDeletedRows(old)) GoOnWithDeletedRows(old, own);
    const bool isLeft = isFirst && HasAnotherNumber(old);
    if (isLeft) old.kod.clear();
    const bool isAwaited = isFirst && fMoves.AwaitsTask(old, kPartXY, PointGivers::Transformations::AreGone);
    const auto isWrong = [&](const Punkt& now) { return !ChecksWithin(old, now, PointPart::kConfirmed); };
    const bool isForUser = IsForUser(fSetup.kolizja);  // who has nothing to settle where the station confirms it
    const bool isReplaced = isAwaited && (isForUser || isWrong(own)) && ReplacesInstruments(old, own, kPartXY);
    const bool isLevelled = isReplaced && old.HasHeight() && !ReplacesInstruments(old, own, kPartH);  // or typed
    result.isDue = isReplaced && (isForUser || !isLevelled || isWrong(PlaceOf(own)));
    Punkt now = own;
    if (isFirst && !isLeft && MayBeOne(old, own) && fNotes.IsRecoded(old.id, own.kod)) now.kod = old.kod;
    if (isAwaited || (isThere && !isFirst)) SettleCode(old, now, isAwaited);
    if (isThere && !own.HasHeight() && fNotes.HasShownHeight(old)) heights = Heights::KeepOld;
    std::optional<QString> nr = isThere ? MakeAnew(old, now, heights) : std::nullopt;
    result.joins = nr.has_value() && !result.isCorrected;
    if (!nr && isLeft) {
        old.H = 0;
        nr = Overwrite(old, now);
    }
    if (!nr && isThere && heights == Heights::FromPoint && ((result.isDue && isLevelled) || KeepsHeight(old, own)))
        heights = Heights::KeepOld;
    if (!nr) nr = Store(now, heights, kind);
    // Who refuses to move a control point that the result has placed is asked again next time.
    if (nr->isEmpty() && isThere && (result.layers->IsOwn(kPartXY) || result.layers->IsOwn(kPartH))) return {};

    const bool isNew = !LastSavedPktNr.isEmpty() && fIsNew;
    const QString storedAs = nr->isEmpty() ? own.Nr : *nr;
    if (StoredPoint met; !isNew && Find(storedAs, met))
        LayersOf(met);
    else
        result.layers.emplace(0, Punkt(), Share(), std::vector<Share>());
    if (storedAs == old.Nr && !isNew && !LastSavedPktNr.isEmpty()) KeepUsersCode(old, now.kod);
    if (heights == Heights::Alone) {  // the row's place stays what it was
        own.X = before.X, own.Y = before.Y;
        result.written.X = result.written.Y = 0;
    }
    if (isThere && own.H == 0 && *nr == old.Nr && result.layers->IsOwn(kPartH)) LoseHeight(old, own, heights);
    KeepShare(ofRow, own, storedAs);
    const bool wasItsPlace = kPointParts[kPartXY].IsIn(before) && kPointParts[kPartXY].Agree(before, old);
    if (isThere && !now.HasHeight() && !wasItsPlace && HasHeightFrom(old, own)) HeightsLeft << old.Nr;

    own.Nr = *nr;
    // A header that gives another place has gone on to the next point.
    const bool isRow = maker.row->Find(u"Master");
    if (former && !nr->isEmpty() && (isRow || LieTogether(former->before, own)))
        DropLater({former->before, own, isNew});
    return *nr;
}

QString Points::Compare(const PointMaker& maker, const QString& ofRow, Punkt own, Heights heights) {
    StoredPoint old;
    const bool isThere = Find(own.Nr, old);
    Matches += isThere && LiesWhereGiven(own, old);
    Lacking += !isThere || Lacks(old, own);
    if (heights == Heights::Alone) own.X = own.Y = 0;
    maker.Keep(ofRow, own, own.Nr);
    return own.Nr;
}

// The row takes the place of those that have left the point there, if it has the same readings, say.
void Points::GoOnWithDeletedRows(const StoredPoint& old, const Punkt& own) {
    Punkt left = old;
    if (!own.HasHeight()) left.H = 0;
    if (left.H != old.H) HeightsLeft << old.Nr;
    if (ChecksWithin(old, own, 0.001)) LeaveToTask(left);
}

// Whoever has put the point there calls it otherwise by now: it is another one, and so is its code.
bool Points::HasAnotherNumber(const StoredPoint& old) {
    const auto isFormer = [&](const FormerPoint& point) {
        return !point.now.Nr.isEmpty() && point.before.Nr == old.Nr &&
               LieTogether(point.before, old, RoundingOf(fDb, old)) && point.before.kod == old.kod;
    };
    return std::ranges::any_of(Former, isFormer) || fGivers.HaveMovedOn(old);
}

// Not the one that the user has given the picket since, and that a transformation has taken over.
static QString CodeOfInstrument(platform::Database& job, const StoredPoint& awaited) {
    platform::Query left(job,
                         "select Code from LAYERS where Point = :point and Emptied in (:left, :picket) and "
                         "Position = 0 and Height = 0 and (X <> 0 or Y <> 0) order by rowid desc limit 1");
    left.Bind("point", awaited.id).Bind("left", PointNotes::kNobodys).Bind("picket", PointNotes::kPicket).Open();
    return left.Eof() ? QString() : left.Text(u"Code");
}

// As the result has given it `before`, maybe until a transformation moved it. Otherwise it is another one of its
// number.
static bool IsOwnPoint(PointMoves& moves, const Punkt& before, const Punkt& point) {
    const auto isBefore = [&](const PointMoves::Move& move) { return MayBeOne(PlaceOf(move.before), before); };
    return MayBeOne(point, before) || std::ranges::any_of(moves.MovesOf(point, kPartXY), isBefore);
}

// A code that was typed in the list of points stays until the row brings another one than last time. One that has come
// from the row, or from its instrument, follows the row.
void Points::SettleCode(StoredPoint& old, Punkt& now, bool isAwaited) {
    const Share& before = fResult->before;
    const QString last = isAwaited ? CodeOfInstrument(fDb, old) : before.kod;
    if (now.kod == last) {
        const bool isMissing = old.kod.isEmpty() && !isAwaited && !IsPutThere(before);  // the point was kept as it was
        const bool isOther = LieApart(old, before) && !IsOwnPoint(fMoves, before, old);
        if (!isMissing && !isOther) now.kod = old.kod;
    } else if (old.kod == last) {
        old.kod = now.kod;
        NoteChange(old.Nr);
    }
}

// A result that brings the same code only confirms that of the user.
void Points::KeepUsersCode(const StoredPoint& old, const QString& code) {
    const bool isCodedAnew = !code.isEmpty() && (code != old.kod || KnowsNothing(fResult->before));
    if (isCodedAnew && !old.kod.isEmpty() && old.kod != fResult->layers->Formerly().kod)
        fNotes.Leave(old.id, {{.kod = old.kod}}, PointNotes::kCoded);
}

// `now` was stored over a point that lay elsewhere. The height from there has stayed.
bool Points::HasHeightFrom(const Punkt& old, const Punkt& now) {
    StoredPoint point;
    return HasPosition(fSetup, old) && old.HasHeight() && !MayBeOne(old, now) && Find(old.Nr, point) &&
           kPointParts[kPartXY].Agree(point, now) && kPointParts[kPartH].Agree(point, old) &&
           fGivers.HasHeightOfPlace(old);
}

// A deleted point that others give too becomes what it was, and the result has its former part in it. Not where the
// user wants the result's own point: he overwrites, or computes one that had no part in it.
bool Points::BringBack(StoredPoint& deleted) {
    if ((!fSetup.RefreshPoints && fSetup.kolizja == kOverwrite) || fResult->before.layers == Layers()) return false;
    const PointLayers layers = fGivers.LayersOf(fResult->maker, deleted);
    if (layers.IsMadeAlone() || !(layers.IsOwn() || fSetup.RefreshPoints) || !InsertNew(layers.Formerly()))
        return false;
    LastSavedPktNr.clear();  // the result itself hasn't been stored yet
    fResult->written = {};
    return Find(deleted.Nr, deleted);
}

// Where others have had it.
void Points::PutBack(StoredPoint& point, const Punkt& place) {
    const QScopedValueRollback back(fResult->goesBack, true);
    Overwrite(point, place, Attributes::AsTheyAre);
    LastSavedPktNr.clear();  // the result itself hasn't been stored yet
    fResult->written = {};
    Find(point.Nr, point);
}

// The result has given the point's height, and gives none now.
void Points::LoseHeight(const StoredPoint& old, Punkt& own, Heights heights) {
    const bool isLeft = !fResult->joins && LastSavedPktNr.isEmpty();  // by the user's rule
    if (heights != Heights::FromPoint || FollowsFirst || isLeft)
        own.H = fResult->before.H;  // it stays the row's
    else if (!fResult->layers->Without().HasHeight()) {
        TakeHeightBack(old);
        if (StoredPoint now; old.HasHeight() && Find(old.Nr, now) && !now.HasHeight()) HeightsLost << old.Nr;
    }
}

// A batch has left the point without asking. The levelled height may be the better one, however close they are.
static bool IsLeftLevelled(const Share& before) { return before.isNews && !kPointParts[kPartXY].IsIn(before); }

void Points::KeepShare(const QString& ofRow, const Punkt& own, const QString& storedAs) {
    const PointLayers& met = *fResult->layers;
    Layers layers = met.After(own, fResult->written, fResult->joins);
    const bool isLeftSo = !fResult->joins && KnowsNothing(fResult->written);
    if (isLeftSo && (met.IsOfDeleted(kPartXY) || met.IsOfDeleted(kPartH)))  // the row has only checked the point
        for (std::int64_t& layer : layers) layer = -std::abs(layer);
    if (layers != fResult->before.layers && !KnowsNothing(met.Found())) fNotes.Leave(met.Point(), met.Found());
    // What a batch has left as others have made it is for the user to settle.
    const bool isNews = IsLeftLevelled(fResult->before) || met.Renew(own).isNews;
    fResult->maker.Keep(ofRow, own, storedAs, layers, fSetup.RefreshPoints && isNews);
    fGivers.Add(fResult->maker, storedAs);
    if (Use && !LieTogether(fResult->before, own)) Use->given << storedAs;
    NoteSight(own, storedAs);
    std::erase_if(WrittenOver, [&](const Punkt& old) {  // it has only moved
        return old.Nr == storedAs && !MayBeOne(old, own) && IsOwnPoint(fMoves, fResult->before, old);
    });
}

PointLayers& Points::LayersOf(const StoredPoint& point) {
    std::optional<PointLayers>& layers = fResult->layers;
    if (!layers || layers->Point() != point.id) layers = fGivers.LayersOf(fResult->maker, point);
    return *layers;
}

// What stays as others have made it, where the rest follows the task, or agrees with it.
static QString OnlyPart(const Renewal& renewal, const Punkt& stored, const Punkt& now) {
    const bool followsInPlan = renewal.isOwn && kPointParts[kPartXY].IsIn(renewal.point);
    if (now.HasHeight() && !stored.HasHeight() && (followsInPlan || ChecksWithin(stored, now, PointPart::kConfirmed)))
        return kWithoutHeight.toString();
    if (!renewal.isOwn) return {};
    return (followsInPlan ? kOnlyHeight : kOnlyPlace).toString();
}

// A copied row is computed here for the first time. It goes on with its point if that has come from the other job too.
// Otherwise the row has given nothing yet.
void Points::GoOnWithCopied(const PointMaker& maker) {
    const Share there = maker.GivenLast();
    if (!there.isCopied) return;
    StoredPoint point;
    if (!Find(there.Nr, point)) return maker.Forget();
    const PointLayers layers = fGivers.LayersOf(maker, point);
    const Punkt lay = maker.LayElsewhere();
    const bool isGiven = fGivers.IsGiven(there.Nr);
    // A file rounds the point. But another task may have measured it nearly there.
    if (layers.IsOwn() || ChecksWithin(lay, point, isGiven ? PointPart::kSame : 0.01))
        fNotes.Leave(point.id, {lay}, PointNotes::kCame);
    else if (isGiven && fNotes.HasCome(point.id, lay))
        maker.NoteMoved();  // by another copy of the row, say
    else
        return maker.Forget();
    // What the row has only checked, others have put there. Their rows may not have come.
    Share others{{.kod = point.kod}, {1, 1}};
    for (const size_t i : {kPartXY, kPartH})
        if (there.layers[i] < 0 && (layers.IsOwn(i) || kPointParts[i].IsIn(layers.Found())))
            kPointParts[i].Copy(point, others);
    if (!KnowsNothing(others)) fNotes.Leave(point.id, others);
}

// An instrument may have a system of its own. Then tasks place its stations, level its points and transform them. What
// they give otherwise under the number of a picket is another point. So is what a station measures under a number that
// another one had first.
bool Points::IsAnotherPicket(const QString& nr, size_t part) {
    platform::Table* task = fResult->maker.row->Master();
    const QString kind = fResult->maker.Kind();
    if (kind.isEmpty()) return false;
    if (task && kind == u"STN") return FirstSightOf(fDb, nr).task != task->Id();
    if (task && kind == u"TAH") {  // also a copy of the recorded station
        const QString first = FirstSightOf(fDb, nr).station;
        return !first.isEmpty() && first != PktNrOf((*task)[u"N1"].Text());
    }
    if (part == kPartH || kind == u"TRF" || kind == u"TRU") return false;
    platform::Query station(fDb, "select 1 from MASTER where Type = 'STN' and instr(N1 || ',', :nr || ',') = 1");
    station.Bind("nr", nr).Open();
    return station.Eof();
}

// Rows that are gone have left the point. It lies again where others have had it, or the result takes their place.
void Points::TakePlaceOfGone(StoredPoint& old, const Punkt& own, Heights heights) {
    PointLayers& layers = LayersOf(old);
    const size_t from = heights == Heights::Alone ? kPartH : kPartXY;
    const bool keepsShown = heights == Heights::KeepOld && fNotes.HasShownHeight(old);
    const bool isBackInPlace = !KnowsNothing(fResult->before) && layers.IsOfDeleted(from);  // of a wrong measurement
    const bool isMean = fSetup.kolizja == kAverage || layers.IsOwn(from);                   // the row has a part in it
    if (!layers.TakePlaceOfGone(from, fSetup.RefreshPoints || isMean) || keepsShown) return;
    const bool isPicket = fMoves.AwaitsTask(old, from);
    // The instrument may have a system of its own.
    const bool isOwn = MayBeOne(fResult->before, old) || (isPicket && !IsAnotherPicket(old.Nr, from));
    const bool isMovedFromThere =
        fResult->maker.IsTransformation() && fMoves.AwaitsTask(old, from, PointGivers::Transformations::AreGone);
    Punkt left = old;
    if (isMovedFromThere) left.kod = CodeOfInstrument(fDb, old);
    fNotes.ForgetGone(fResult->maker, old.id, from);
    if (isMovedFromThere) fNotes.Leave(old.id, {left}, PointNotes::kPicket);
    if (!LieTogether(old, layers.Stored())) return PutBack(old, layers.Stored());
    const bool hasAnotherNumber = std::ranges::any_of(
        Former, [&](const FormerPoint& point) { return point.before.Nr == old.Nr && !point.now.Nr.isEmpty(); });
    if (isBackInPlace || isOwn || hasAnotherNumber || MayBeOne(old, own)) return;
    WrittenOver.push_back(old);
    if (StoredPoint picket; isPicket && Find(old.Nr, picket)) {  // with its code
        fNotes.Leave(picket.id, {picket});
        fNotes.Leave(picket.id, {picket}, PointNotes::kPicket);
    }
}

// Nothing: that is a collision, for the user's rule to settle.
std::optional<QString> Points::MakeAnew(StoredPoint& old, const Punkt& own, Heights heights) {
    TakeBackMistakenRaise(old, own);
    if (GoesBackWithStarts(old, own))
        fResult->layers = fGivers.LayersOf(fResult->maker, old, PointGivers::Transformations::AreGone);
    TakePlaceOfGone(old, own, heights);
    PointLayers& layers = LayersOf(old);
    const bool isBatch = fSetup.RefreshPoints;
    const Punkt others = layers.Others();
    if (!isBatch && fSetup.kolizja == kOverwrite && !KnowsNothing(others))
        return {};  // he wants the result's own point
    // Beside a height alone stands the point's place, maybe a mean.
    Punkt given = own;
    if (heights == Heights::Alone && layers.IsOwn(kPartXY)) kPointParts[kPartXY].Copy(fResult->before, given);
    Renewal renewal = layers.Renew(given);
    if (FollowsFirst && renewal.isOwn && !LiesWhereGiven(renewal.point, old) && layers.LeaveToEarlier())
        renewal = layers.Renew(given);
    const bool isEmptied =
        isBatch && own.HasHeight() && fResult->before.HasHeight() && !fResult->before.isCopied && !old.HasHeight();
    renewal.isLeftOut |= isEmptied;
    if (isBatch && (isEmptied || !own.HasHeight())) renewal.point.H = 0;  // what it doesn't know now stays the row's
    if (!isBatch && FollowsCorrection(old, own, heights, renewal))
        return Overwrite(old, renewal.point, Attributes::AsTheyAre);
    const bool isOfDeleted = layers.IsOfDeleted(kPartXY) || layers.IsOfDeleted(kPartH);
    const bool isOpenAgain = fSetup.kolizja == kAsk && renewal.isChanged && isOfDeleted && IsPutThere(fResult->before);
    // It was levelled, maybe for another station of this number, and lies apart from what the user has computed now.
    const bool isOfAnother = fSetup.kolizja == kAsk && heights == Heights::Alone && fResult->before.isNews &&
                             renewal.isOwn && layers.IsOfOthers(kPartH);
    // A transformation has moved its height, and nobody has levelled it: another one is settled as its place would be.
    const auto isOnlyMoved = [&] {
        const Punkt source = fMoves.BeforeTransformed({.Nr = old.Nr, .H = old.H});
        return source.HasHeight() && !HasOwnHeight(old, own);
    };
    const bool isToSettle = fSetup.kolizja == kOverwrite || (fSetup.kolizja == kAsk && renewal.isNews);
    const bool isOfMoved =
        isToSettle && renewal.isChanged && renewal.isOwn && layers.IsOfOthers(kPartH) && isOnlyMoved();
    // A transformation has put the row's point where that gives it, too.
    const auto isConfirmed = [&] {
        const Punkt measured = KeepsHeight(old, own) ? PlaceOf(own) : own;
        return !KnowsNothing(fResult->before) && !Lacks(old, measured) &&
               ChecksWithin(old, measured, PointPart::kConfirmed) &&
               !KnowsNothing(fMoves.BeforeTransformed(PlaceOf(old)));
    };
    const bool isCollision = !isBatch &&
                             (isOpenAgain || isOfAnother || isOfMoved || !IsSettled(renewal, fResult->before)) &&
                             !(IsForUser(fSetup.kolizja) && isConfirmed());
    if (isCollision && (fSetup.kolizja != kKeepOld || fResult->isDue)) return {};
    NoteLeftAlone(old, own, renewal, heights, isCollision);
    if (isCollision) return {};
    if (!KnowsNothing(others)) TellMean(old, others, own);
    if (KnowsNothing(renewal.point)) return old.Nr;
    if (isBatch && !old.kod.isEmpty()) renewal.point.kod = old.kod;
    return Overwrite(old, renewal.point, Attributes::AsTheyAre);
}

// The sight has moved the point, which others may measure, too, before it or later. A mean is told anyway, and whoever
// computes many tasks computes those again.
void Points::NoteSight(const Punkt& own, const QString& storedAs) {
    const PointLayers& met = *fResult->layers;
    const bool isFirst = KnowsNothing(fResult->before);
    const bool isOfInstrument = isFirst && !met.IsOfOthers(kPartXY);
    if (Use || fResult->isAsked || isOfInstrument || !LieApart(met.Stored(), fResult->written) ||
        !kPointParts[kPartXY].Agree(fResult->written, own) || !fResult->maker.IsSight())
        return;
    Sighted& sighted = fSighted.try_emplace(storedAs, met.Stored()).first->second;
    sighted.by = fGivers.RowOf(fResult->maker);
    if (isFirst || LieApart(fResult->before, own)) sighted.given = own;
}

void Points::SettleSights() {
    for (const auto& [nr, sighted] : std::exchange(fSighted, {})) {
        StoredPoint now;
        if (!Find(nr, now)) continue;
        const auto isMeasured = [&, by = &sighted.by](const Punkt& place) {
            return fGivers.HaveMeasured(place, now, by);
        };
        if (LieApart(sighted.before, now)) {
            if (!LeftAlone.contains(nr) && isMeasured(sighted.before)) WrittenOver.push_back(sighted.before);
            continue;
        }
        std::erase_if(WrittenOver, [&](const Punkt& old) { return old.Nr == nr && isMeasured(old); });
        if (!KnowsNothing(sighted.given) && isMeasured(sighted.given)) LeftAlone << nr;
    }
}

// The user hears that the point, or a part of it, stays as others have made it. Not where the row has settled that
// before, or confirms it.
void Points::NoteLeftAlone(const StoredPoint& old, const Punkt& own, const Renewal& renewal, Heights heights,
                           bool isCollision) {
    const bool isBatch = fSetup.RefreshPoints;
    const bool isCheck = isCollision || heights != Heights::Alone;  // a levelling is more exact
    const bool hasChecked = isCheck && ChecksWithin(old, fResult->layers->WithoutOwn(own), PointPart::kConfirmed);
    const bool isTypedAnew = !isBatch && KnowsNothing(fResult->before);  // it measures the point once more
    const bool givesAnother = renewal.isNews && !isTypedAnew && !hasChecked;
    const bool tellsApart = isBatch || fSetup.kolizja == kKeepOld || fSetup.kolizja == kAsk || fResult->isBack;
    // A file was read over the task's own point, say, and he computes it to have that back. Not where another result
    // lies, which has measured it too, or an adjusted one.
    const auto isReadOver = [&](size_t i) {
        const PointPart& part = kPointParts[i];
        return fResult->before.layers[i] > 0 && !fResult->layers->IsOwn(i) && !fResult->layers->IsOfOthers(i) &&
               part.IsIn(old) && part.IsIn(own) && !part.Agree(old, own, PointPart::kConfirmed);
    };
    const bool isWrittenOver =
        !isBatch && fSetup.kolizja == kAsk && (isReadOver(kPartXY) || isReadOver(kPartH)) && !fGivers.HasAdjusted(old);
    const bool isTold = givesAnother || renewal.isLeftOut || isWrittenOver || (isCollision && renewal.addsPart) ||
                        (tellsApart && renewal.isApart);
    if (!isTold || LookEqual(old, Completed(fSetup, own, old)) || fGivers.IsMeanWith(old, own)) return;
    if (Use) Use->followed << old.Nr;  // it may come to agree
    if (!HasMovedOn(old, own, renewal, heights)) LeftAlone << old.Nr + OnlyPart(renewal, old, own);
}

// What the row gives once more has been settled before, and a mean that it has fed once stays. Where only a part is
// the row's, that follows it, unless the user overwrites the rest too or wants to be asked. A height that another
// task gives was levelled since: it stays, whatever the rule.
bool Points::IsSettled(const Renewal& renewal, const Punkt& before) const {
    const bool overwrites = fSetup.kolizja == kOverwrite, asks = fSetup.kolizja == kAsk;
    const bool isToSettle = overwrites || (renewal.addsPart && (fSetup.kolizja == kKeepOld || asks));
    if (!renewal.isChanged) return renewal.isOwn || (!isToSettle && !KnowsNothing(before));
    const bool isOwnPlace = renewal.isOwn && kPointParts[kPartXY].IsIn(renewal.point);
    if (isOwnPlace && fResult->layers->IsOfOthers(kPartH)) return true;
    const bool isLevelled = !kPointParts[kPartXY].IsIn(before);
    if (asks && renewal.isLeftOut && isLevelled) return false;  // by a slip, for all points of the line
    const bool isNews = renewal.isNews || (asks && IsLeftLevelled(fResult->before));
    return !KnowsNothing(before) && !overwrites && (!isNews || fSetup.kolizja == kAverage || (renewal.isOwn && !asks));
}

// `mean`: with only the parts that become one.
void Points::TellMean(const StoredPoint& old, const Punkt& mean, const Punkt& now) {
    if (!Questions.Averaging) return;
    if (!fResult) return Questions.Averaging(old, old, now);
    const auto [one, others] = LayersOf(old).OddIn(mean, now);
    Questions.Averaging(old, others, one);
}

// Each measurement counts once: a third one would weigh as much as the first two.
QString Points::Average(const StoredPoint& old, const Punkt& now) {
    const PointLayers layers = fResult ? LayersOf(old) : fGivers.LayersOf(old, std::int64_t(0));
    Punkt joining = now;
    if (fResult) fResult->joins = true;
    for (const size_t i : {kPartXY, kPartH}) {
        const bool isWhole = i != kPartXY || HasPosition(fSetup, now);
        if (!fResult && !(isWhole && layers.IsOfOthers(i))) kPointParts[i].Clear(joining);
    }
    const QString nr = Overwrite(old, Completed(fSetup, layers.MeanWith(joining), Averaged(fSetup, old, now)));
    if (!fResult && !nr.isEmpty() && !LookEqual(old, Completed(fSetup, now, old))) JoinResults(old, joining, layers);
    return nr;
}

// What a file adds to the mean of results stays in it when one of these is corrected.
void Points::JoinResults(const StoredPoint& old, const Punkt& now, const PointLayers& layers) {
    if (!KnowsNothing(now)) fNotes.Leave(old.id, {now, layers.After(now, now, true)});
}

}  // namespace fieldor
