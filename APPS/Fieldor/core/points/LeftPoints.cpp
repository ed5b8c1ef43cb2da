// Points whose rows are gone, or have got other numbers: others give them now, or nobody.
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/points/Rounded.h"

namespace fieldor {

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
    if (as == PointNotes::kAdjusted) left.layers = deleted.layers;
    const double rounding = std::max(RoundingOf(fDb, point), RoundedTo(deleted, point));
    for (const PointPart& part : kPointParts)
        if (part.IsIn(deleted) && part.IsAt(deleted, point, rounding)) part.Copy(point, left);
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

}  // namespace fieldor
