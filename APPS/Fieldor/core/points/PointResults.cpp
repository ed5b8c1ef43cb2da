// What tasks make of the points: their results are stored by other rules than what is typed or read from a file.
#include <QScopedValueRollback>
#include <algorithm>

#include "APPS/Fieldor/core/points/FirstSight.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/points/Rounded.h"

namespace fieldor {

static bool ChecksWithin(const Punkt& stored, const Punkt& now, double metres) {
    return std::ranges::all_of(kPointParts, [&](const PointPart& part) {
        return !part.IsIn(stored) || !part.IsIn(now) || part.Agree(stored, now, metres);
    });
}

static Punkt PlaceOf(Punkt point) {
    point.H = 0;
    return point;
}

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

// What it was before, or what others give there now.
std::optional<FormerPoint> Points::GiveUp(const PointMaker& maker, const QString& now) {
    GoOnWithCopied(maker);
    const Share left = maker.GivenLast();
    StoredPoint point;
    if (OnlyCompares || left.Nr == now || KnowsNothing(left) || !Find(left.Nr, point)) return {};
    const PointLayers layers = fGivers.LayersOf(maker, point);
    if (layers.IsMadeAlone()) return FormerPoint{left};
    if (!now.isEmpty() && Questions.Moved && IsPutThere(left)) {
        LeftToOthers << left.Nr;
        Questions.Moved({.Nr = left.Nr});
    }
    maker.Forget();  // many rows are computed later, and would count there until then
    Punkt rest = layers.Without();
    const QString usersCode = fNotes.UsersCode(point.id);
    if (point.kod == left.kod && !usersCode.isEmpty()) rest.kod = usersCode;
    if (LieTogether(rest, point) && rest.kod == point.kod) return {};
    Result result{.maker = maker, .layers = layers, .goesBack = true};
    const QScopedValueRollback storing(fResult, &result);
    GoBack(point, rest);
    return {};
}

// Only `rest` is left of the point, also where that lacks a place, a height or a code.
void Points::GoBack(const StoredPoint& point, const Punkt& rest) {
    Overwrite(point, rest, Attributes::AsTheyAre);
    SetLastPktField(u"Code", rest.kod);
    for (const auto& [part, error] : {std::pair(kPartXY, u"mp"), {kPartH, u"mh"}})
        if (!kPointParts[part].Agree(rest, point)) SetLastPktField(error, {});
    if (!rest.HasHeight()) TakeHeightBack(point);
    if (fNotes.IsNoted(point.id, rest, PointNotes::kPicket)) {
        fNotes.Forget(point.id);
        LeaveToTask(rest);
    }
    Punkt benchmark = point;
    benchmark.X = benchmark.Y = 0;
    if (!HasPosition(fSetup, rest) && !ControlPointMoves(point, benchmark))
        for (const QStringView column : {u"X", u"Y"}) SetField(point.id, column, QStringLiteral("0"));
    LastSavedPktNr.clear();
    LeftAlone.removeIf([&](const QString& told) { return told.section(u' ', 0, 0) == point.Nr; });
}

Punkt Points::WithoutResult(const PointMaker& maker) {
    StoredPoint point;
    return Find(maker.GivenLast().Nr, point) ? fGivers.LayersOf(maker, point).Without() : Punkt();
}

// It goes with the reading that it came from.
void Points::TakeHeightBack(const StoredPoint& point) {
    Punkt without = point;
    without.H = 0;
    if (!point.HasHeight() || ControlPointMoves(point, without)) return;
    SetField(point.id, u"H", QStringLiteral("0"));
    SetField(point.id, u"MH", {});
    NoteChange(point.Nr);
}

void Points::DropLater(const FormerPoint& former) {
    Former.push_back(former);
    if (Use) Use->changed << former.before.Nr;
    if (StoredPoint point; Find(former.before.Nr, point) && LiesStillWhereGiven(fDb, former.before, point))
        fNotes.Leave(point.id, former.before, PointNotes::kNobodys);
}

void Points::Withdraw(const PointMaker& maker, const QString& known) {
    const Share left = maker.GivenLast();
    if (OnlyCompares || KnowsNothing(left)) return;
    if (left.Nr != known)
        if (const auto former = GiveUp(maker, {})) DropLater(*former);
    maker.Forget();
}

void Points::LeavePlaceOf(const Share& deleted) {
    const std::int64_t whose = deleted.isGone ? PointNotes::kNobodys : PointNotes::kDeleted;
    if (StoredPoint point; Find(deleted.Nr, point)) fNotes.Leave(point.id, deleted, whose);
}

void Points::TakeCodeBack(const Share& deleted) {
    if (StoredPoint point; Find(deleted.Nr, point)) SetField(point.id, u"Code", fGivers.CodeWithout(point, deleted));
}

void Points::LeaveToTask(const Punkt& computed) {
    Share share{computed};
    share.isGone = true;
    LeavePlaceOf(share);
}

void Points::NoteDeletedRows(const Share& deleted, const QString& starts, std::int64_t as) {
    StoredPoint point;
    if (!Find(deleted.Nr, point)) return;
    Share left;
    left.kod = starts;
    for (const PointPart& part : kPointParts)
        if (part.IsIn(deleted) && part.IsAt(deleted, point, RoundingOf(fDb, point))) part.Copy(point, left);
    if (!KnowsNothing(left)) fNotes.Leave(point.id, left, as);
}

void Points::NoteRecoded(const Share& given) {
    StoredPoint point;
    if (given.kod.isEmpty() || !Find(given.Nr, point) || point.kod.isEmpty() || given.kod == point.kod) return;
    if (fGivers.LayersOf(point, 0).Formerly().kod != point.kod)
        fNotes.Leave(point.id, {{.kod = given.kod}}, PointNotes::kRecoded);
}

bool Points::IsOfDeletedRows(const Punkt& stored) {
    StoredPoint point;
    return Find(stored.Nr, point) && fNotes.IsNoted(point.id, stored, PointNotes::kLeft) && !fGivers.IsGiven(stored.Nr);
}

QMap<QString, Share> Points::KeepPointsOf(platform::Table& row, const PointStarts& starts) {
    const QMap<QString, Share> points = PointsIn(row);
    for (const Share& given : points)
        if (StoredPoint point; !KnowsNothing(given) && Find(given.Nr, point)) {
            NoteRecoded(given);
            fNotes.Leave(point.id, given, row.Master() ? fNotes.Empty(*row.Master()) : PointNotes::kNobodys);
            NoteDeletedRows(given, starts.Of(given.Nr));
        }
    return points;
}

static constexpr QStringView kOnlyHeight = u" (H)", kOnlyPlace = u" (X, Y)";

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

static platform::Table& TaskOf(const PointMaker& maker) {
    platform::Table* task = maker.row->Master();
    return task ? *task : *maker.row;
}

static QString KindOf(const PointMaker& maker) {
    const platform::Field* type = TaskOf(maker).Find(u"Type");
    return type ? type->Text() : QString();
}

// An instrument may have a system of its own. Then tasks place its stations, level its points and transform them. What
// they give otherwise under the number of a picket is another point. So is what a station measures under a number that
// another one had first.
static bool IsAnotherPicket(platform::Database& job, const PointMaker& maker, const QString& nr, size_t part) {
    platform::Table* task = maker.row->Master();
    const QString kind = KindOf(maker);
    if (kind.isEmpty()) return false;
    if (task && kind == u"STN") return FirstSightOf(job, nr).task != task->Id();
    if (task && kind == u"TAH") {  // also a copy of the recorded station
        const QString first = FirstSightOf(job, nr).station;
        return !first.isEmpty() && first != PktNrOf((*task)[u"N1"].Text());
    }
    if (part == kPartH || kind == u"TRF" || kind == u"TRU") return false;
    platform::Query station(job, "select 1 from MASTER where Type = 'STN' and instr(N1 || ',', :nr || ',') = 1");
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
    const bool isOwn =
        MayBeOne(fResult->before, old) || (isPicket && !IsAnotherPicket(fDb, fResult->maker, old.Nr, from));
    const bool isMovedFromThere = QStringList({"TRF", "TRU"}).contains(KindOf(fResult->maker)) &&
                                  fMoves.AwaitsTask(old, from, PointGivers::Transformations::AreGone);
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
           fMoves.StartsMovedInPlace(TaskOf(fResult->maker).Id()).AreBack();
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
        fMoves.IsCorrected(old, TaskOf(maker).Id()) || (differs && fMoves.HasCorrectedPlace(maker, old));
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
               (kPointParts[i].IsIn(typed) || !fMoves.HasPlaced(fResult->maker, old, i) ||
                fGivers.IsInMean(fResult->maker, old, i));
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
        const bool isOfAll = fMoves.HasMovedStart(TaskOf(fResult->maker).Id(), move.task);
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
    Renewal renewal = layers.Renew(own);
    if (FollowsFirst && renewal.isOwn && !LiesWhereGiven(renewal.point, old) && layers.LeaveToEarlier())
        renewal = layers.Renew(own);
    if (isBatch && !own.HasHeight()) renewal.point.H = 0;  // what it doesn't know now stays the row's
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

static bool IsTransformation(const PointMaker& maker) { return QStringList({"TRF", "TRU"}).contains(KindOf(maker)); }
static bool IsSight(const PointMaker& maker) { return QStringList({"STN", "TAH"}).contains(KindOf(maker)); }

// The sight has moved the point, which others may measure, too, before it or later. A mean is told anyway, and whoever
// computes many tasks computes those again.
void Points::NoteSight(const Punkt& own, const QString& storedAs) {
    const PointLayers& met = *fResult->layers;
    const bool isFirst = KnowsNothing(fResult->before);
    const bool isOfInstrument = isFirst && !met.IsOfOthers(kPartXY);
    if (Use || fResult->isAsked || isOfInstrument || !LieApart(met.Stored(), fResult->written) ||
        !kPointParts[kPartXY].Agree(fResult->written, own) || !IsSight(fResult->maker))
        return;
    Sighted& sighted = fSighted.try_emplace(storedAs, met.Stored()).first->second;
    if (isFirst || LieApart(fResult->before, own)) sighted.given = own;
}

void Points::SettleSights() {
    for (const auto& [nr, sighted] : std::exchange(fSighted, {})) {
        StoredPoint now;
        if (!Find(nr, now)) continue;
        const auto isMeasured = [&](const Punkt& place) { return fGivers.HaveMeasured(place, now); };
        if (LieApart(sighted.before, now)) {
            if (!LeftAlone.contains(nr) && isMeasured(sighted.before)) WrittenOver.push_back(sighted.before);
            continue;
        }
        std::erase_if(WrittenOver, [&](const Punkt& old) { return old.Nr == nr && isMeasured(old); });
        if (!KnowsNothing(sighted.given) && isMeasured(sighted.given)) LeftAlone << nr;
    }
}

// A transformation has moved the point from where the result had put it. A height of its own stays whatever the rule,
// as it does where nothing was transformed.
bool Points::KeepsHeight(const StoredPoint& old, const Punkt& own) {
    const PointMaker& maker = fResult->maker;
    const bool isOwnPlace = fResult->before.layers[kPartXY] > 0
                                ? !IsTransformation(maker)
                                : IsSight(maker) && MayBeOne({.X = own.X, .Y = own.Y}, old);
    return isOwnPlace && !KnowsNothing(fMoves.BeforeTransformed(PlaceOf(old))) && HasOwnHeight(old, own);
}

// A transformation has moved the picket from where an instrument had put it, maybe wrongly. The first result of its
// station takes its place, as it does where nothing was transformed. Another station's is for the rule.
bool Points::ReplacesInstruments(const StoredPoint& old, const Punkt& own, size_t part) {
    const Punkt source = fMoves.BeforeTransformed(PlaceOf(old));
    return IsSight(fResult->maker) && !KnowsNothing(source) && LiesInSecondSystem(own, source, old) &&
           !IsAnotherPicket(fDb, fResult->maker, old.Nr, kPartXY) &&
           fMoves.IsLeftTo(PktNrOf(TaskOf(fResult->maker)[u"N1"].Text()), old, part);
}

// Its azimuths or parameters lead to wrong places once its known points lie in another system.
static bool HoldsInOneSystem(const PointMaker& maker) {
    return QStringList({"BUS", "TRF", "TRU"}).contains(KindOf(maker));
}

// Without what follows the result.
static Punkt WithoutOwn(const PointLayers& layers, Punkt point) {
    for (const size_t i : {kPartXY, kPartH})
        if (layers.IsOwn(i)) kPointParts[i].Clear(point);
    return point;
}

// The user hears that the point, or a part of it, stays as others have made it. Not where the row has settled that
// before, or confirms it.
void Points::NoteLeftAlone(const StoredPoint& old, const Punkt& own, const Renewal& renewal, Heights heights,
                           bool isCollision) {
    const bool isBatch = fSetup.RefreshPoints;
    const bool isCheck = isCollision || heights != Heights::Alone;  // a levelling is more exact
    const bool hasChecked = isCheck && ChecksWithin(old, WithoutOwn(*fResult->layers, own), PointPart::kConfirmed);
    const bool isTypedAnew = !isBatch && KnowsNothing(fResult->before);  // it measures the point once more
    const bool givesAnother = renewal.isNews && !isTypedAnew && !hasChecked;
    const bool tellsApart = isBatch || fSetup.kolizja == kKeepOld || fSetup.kolizja == kAsk || fResult->isBack;
    const bool isTold =
        givesAnother || renewal.isLeftOut || (isCollision && renewal.addsPart) || (tellsApart && renewal.isApart);
    if (!isTold || LookEqual(old, Completed(fSetup, own, old)) || fGivers.IsMeanWith(old, own)) return;
    if (Use) Use->followed << old.Nr;  // it may come to agree
    if (!HasMovedOn(old, own, renewal, heights)) LeftAlone << old.Nr + OnlyPart(renewal, old, own);
}

// A transformation has moved the point in its place since the result gave it, which explains why that lies elsewhere.
// Where the result has changed, the point is to be moved again.
bool Points::HasMovedOn(const StoredPoint& old, const Punkt& own, const Renewal& renewal, Heights heights) {
    Punkt others = WithoutOwn(*fResult->layers, old);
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
               (differs(PointPart::kConfirmed) && (fMoves.IsCorrected(old, TaskOf(fResult->maker).Id()) ||
                                                   fMoves.HasCorrectedHeight(fResult->maker, others) ||
                                                   fMoves.HasCorrectedPlace(fResult->maker, others)));
    };
    if (Use && isInSecondSystem && !isMisled && IsPutThere(fResult->before) && isApart()) Use->apart << old.Nr;

    const Punkt given = isPlaced ? own : Punkt{.H = own.H};
    const bool isOnlyRaised = isPlaced && OriginOfHeight(old, own) == HeightFrom::Raise &&
                              ChecksWithin(old, PlaceOf(own), PointPart::kConfirmed);
    return isMisled || (!renewal.isLeftOut && (isOnlyRaised || ChecksWithin(source, given, PointPart::kConfirmed)));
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

// Each result counts once: a third one would weigh as much as the first two.
Punkt Points::MeanOf(const StoredPoint& old, const Punkt& now) {
    const Punkt mean = Averaged(fSetup, old, now);
    if (fResult) fResult->joins = true;
    return fResult ? Completed(fSetup, LayersOf(old).MeanWith(now), mean) : mean;
}

}  // namespace fieldor
