#include "APPS/Fieldor/core/points/Points.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <ctime>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

using platform::Column;
using platform::DataError;
using platform::Value;

const QString kTable = QStringLiteral("POINTS");
constexpr double kControlPointTolerance = 0.0001;

bool Differ(double a, double b) { return std::abs(a - b) > kControlPointTolerance; }

platform::Statement& WithNumber(platform::Statement& statement, QStringView nr) {
    return statement.Bind(1, PktNrNum(nr)).Bind(2, nr);
}

void NeedFittingNumber(const QString& nr) {
    if (nr.size() > kKeySize) throw DataError(QStringLiteral("Punkt %1: %2").arg(nr, WhatIsWrongWithNumber(nr)));
}

bool WroteRow(platform::Database& db) { return sqlite3_changes(db.Handle()) > 0; }

// What a record does not know is no text.
Value Known(double v) { return v == 0 ? Value() : Value(v); }
Value Known(int v) { return v == 0 ? Value() : Value(std::int64_t(v)); }
Value Known(const QDateTime& v) { return v.isValid() ? Value(v.date().toString(Qt::ISODate)) : Value(); }

Value ValueFor(const Column& column, const QString& text) {
    if (text.isEmpty()) return {};
    switch (column.type) {
        case Column::Type::Integer:
            if (const auto value = platform::ReadInteger(text)) return std::int64_t(*value);
            break;
        case Column::Type::Number:
            if (const auto value = platform::ReadNumber(text, platform::DecimalMark::Either)) return *value;
            break;
        case Column::Type::Date:
            if (const auto date = QDate::fromString(text.left(10), Qt::ISODate); date.isValid())
                return date.toString(Qt::ISODate);
            break;
        case Column::Type::Text:
            return column.size ? text.left(column.size) : text;
    }
    throw DataError(QStringLiteral("\"%1\" nie pasuje do pola %2").arg(text, column.name));
}

}  // namespace

Points::Points(Job& job, const TSetup& setup)
    : fJob(job),
      fDb(job.Database()),
      fSetup(setup),
      fColumns(fDb.Columns(QStringLiteral("POINTS"))),
      fFind(fDb.Sql("select X, Y, H, Code, Type, rowid from POINTS where NrNum = ?1 and Nr = ?2")),
      fInsert(fDb.Sql("insert into POINTS (NrNum, Nr, X, Y, H, Code, Type, Operat, DATA) "
                      "values (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8, ?9) on conflict do nothing")),
      // A mean error belongs to where the point lay.
      fUpdate(fDb.Sql("update POINTS set X = ?3, Y = ?4, H = ?5, Code = ?6, Type = ?7, Operat = coalesce(?8, Operat), "
                      "MP = case when abs(X - ?3) < 0.001 and abs(Y - ?4) < 0.001 then MP end, "
                      "MH = case when abs(H - ?5) < 0.001 then MH end, "
                      "DATA = coalesce(DATA, ?9), DATA_M = case when DATA is null then DATA_M else ?9 end "
                      "where rowid = ?1")) {}

// --- looking up

static bool ReadPoint(platform::Statement& find, Punkt& point) {
    if (!WithNumber(find, point.Nr).Step()) return false;
    point.X = find.Number(0);
    point.Y = find.Number(1);
    point.H = find.Number(2);
    point.kod = find.Text(3).left(kCodeSize);
    point.typ = int(find.Integer(4));
    return true;
}

bool Points::Find(const QString& nr, StoredPoint& point) {
    point.Nr = nr;
    if (!ReadPoint(fFind, point)) return false;
    point.id = fFind.Integer(5);
    fFind.Reset();
    return true;
}

bool Points::FindIn(platform::Database& job, Punkt& point) {
    auto& find = job.Sql("select X, Y, H, Code, Type from POINTS where NrNum = ?1 and Nr = ?2");
    if (!ReadPoint(find, point)) return false;
    find.Reset();
    return true;
}

bool Points::FindPkt(QStringView item, Punkt& point) {
    point.Nr = PktNrOf(item);
    if (Use) Use->lookedUp << point.Nr;
    if (ReadPoint(fFind, point)) {
        fFind.Reset();
        return true;
    }
    return FindInBases(point);
}

bool Points::FindInBases(Punkt& point) {
    if (!fJob.TablePktOsn) return false;
    return FindIn(fJob.TablePktOsn->Database(), point) ||
           (fJob.TablePktOsn1 && FindIn(fJob.TablePktOsn1->Database(), point));
}

bool Points::FindPktAsk(QStringView item, Punkt& point, Wanted what) {
    if (FindPkt(item, point)) return true;
    if (fSetup.RefreshPoints) throw DataError(QStringLiteral("Brak punktu ") + point.Nr);
    NeedFittingNumber(point.Nr);
    platform::Prompts::BeforeShowing();
    const auto entered = Questions.NewPoint(point.Nr, PktKodOf(item), what);
    if (entered) point = *entered;
    return entered.has_value();
}

std::optional<Punkt> Points::FindPlaced(QStringView item) {
    Punkt point;
    if (!FindPkt(item, point) || !IsPlaced(point)) return {};
    return point;
}

std::optional<Punkt> Points::FindPlacedAsk(QStringView item) {
    Punkt point;
    if (!FindPktAsk(item, point)) return {};
    if (!IsPlaced(point)) throw DataError(NoPosition(fSetup, point.Nr));
    return point;
}

void Points::FillPktCode(Punkt& point, QStringView nr) {
    Punkt stored;
    if (!point.kod.isEmpty() || !FindPkt(nr, stored)) return;
    point.kod = stored.kod;
    point.typ = stored.typ;
}

// --- storing

QString Points::WhatIsWrongWith(const Punkt& point) const {
    const QString why = WhatIsWrongWithNumber(StripSpaces(point.Nr));  // "12,1" is not point 12 with a code
    return why.isEmpty() ? WhatIsWrongWithPosition(OwnSetup::OfJob(fSetup), point.X, point.Y) : why;
}

bool Points::IsMeant(platform::Database& job, const Punkt& typed, const QString& question) {
    auto& others = job.Sql(
        "select max(abs(X - ?1) < 1e5 and abs(Y - ?2) < 1e5), max(abs(X - ?2) < 1e5 and abs(Y - ?1) < 1e5), "
        "max(abs(X - ?1) < 1e5 and min(Y, ?2) < 1e6 and max(Y, ?2) > 5e6 and "
        "abs(Y % 1000000 - ?2 % 1000000) < 1e5) from POINTS where Nr <> ?3");
    others.Bind(1, typed.X).Bind(2, typed.Y).Bind(3, QStringView(typed.Nr)).Step();
    const bool isNear = others.Integer(0), isExchanged = others.Integer(1), lackZone = others.Integer(2);
    others.Reset();
    if (isNear || !(isExchanged || lackZone)) return true;
    const auto why = isExchanged     ? QStringLiteral("jego współrzędne X i Y wyglądają na zamienione")
                     : typed.Y < 1e6 ? QStringLiteral("brakuje numeru strefy na początku Y")
                                     : QStringLiteral("inne nie mają numeru strefy na początku Y");
    return platform::Prompts::The().AskToLose(
        QStringLiteral("Punkt %1 leży daleko od innych: %2. %3").arg(typed.Nr, why, question));
}

// As it is stored: with its plain number.
Punkt Points::Prepared(Punkt own, CoordinateKind kind) {
    LastSavedPktNr.clear();
    if (!std::isfinite(own.X + own.Y + own.H))
        throw DataError(QStringLiteral("Punkt %1 nie ma poprawnych współrzędnych i nie został zapisany").arg(own.Nr));
    own.Nr = PktNrOf(own.Nr);
    if (!own.kod.isEmpty()) own.kod = StripSpaces(own.kod).left(kCodeSize);
    if (fSetup.RoundCoordinates && kind == CoordinateKind::Metres)
        for (double* v : {&own.X, &own.Y}) *v = platform::RoundAsShown(*v, fSetup.ndig);
    return own;
}

double Points::Rounding(const Punkt& stored, size_t part) {
    constexpr double kMillimetre = 0.001;
    if (part != kPartXY) return kMillimetre;
    const double unit = fSetup.RoundCoordinates ? std::pow(10, -fSetup.ndig) : 0;
    return std::max({kMillimetre, unit, 2 * RoundingOf(fDb, stored)});  // what it rests on may be rounded, too
}

QString Points::SavePkt(Punkt point, Heights heights, CoordinateKind kind) {
    return Store(Prepared(std::move(point), kind), heights, kind);
}

bool Points::HasNoTask(const QString& nr, std::optional<size_t> part) {
    StoredPoint point;
    return Find(nr, point) && !fGivers.IsGiven(nr, part);
}

bool Points::LiesElsewhere(const QString& nr) {
    StoredPoint point;
    return Find(nr, point) && !KnowsNothing(fGivers.OriginOf(point).others);
}

namespace {

// How it turns and stretches what lies next to a point: as it does with the way to another one. A task may have moved
// thousands.
std::complex<double> TurnOf(platform::Database& job, const PointMoves::Move& move) {
    platform::Query other(
        job,
        "with Moved as (select json_extract(value, '$[5]') as X, json_extract(value, '$[6]') as Y, "
        "                      json_extract(value, '$[0]') as F1, json_extract(value, '$[1]') as F2 "
        "               from MASTER, json_each(nullif(State, ''), '$.points') where MASTER.ID = :task "
        "               union all select X, Y, F1, F2 from DETAIL where Master = :task) "
        "select *, 0 as H from Moved where X + Y + F1 + F2 is not null and (X <> F1 or Y <> F2) "
        "and abs(X - :x) + abs(Y - :y) > 10 limit 1");
    other.Bind("task", move.task).Bind("x", move.before.X).Bind("y", move.before.Y).Open();
    const Punkt before = PointInRow(other), made = PointInRow(other, {}, u"F1", u"F2");
    const std::complex<double> from(before.X - move.before.X, before.Y - move.before.Y);
    if (other.Eof()) return 1;
    return std::complex<double>(made.X - move.made.X, made.Y - move.made.Y) / from;
}

// What others have given next to the stored point, as the transformations that have moved only this would move it. They
// may have given it since: it lies beside the stored point as it was `known` beside what the task has given.
Punkt MovedWith(PointGivers& givers, PointMoves& moved, const Punkt& stored, Punkt others, std::int64_t task,
                const Punkt& known) {
    for (const size_t i : {kPartXY, kPartH}) {
        const PointPart& part = kPointParts[i];
        if (!part.IsIn(others) || part.Agree(stored, others)) continue;
        const std::vector<PointMoves::Move> moves = moved.MovesOf(stored, i);
        std::vector<std::complex<double>> turns;
        for (const PointMoves::Move& move : moves) turns.push_back(i == kPartH ? 1 : TurnOf(givers.Job(), move));
        const auto movedBy = [&](size_t last, Punkt point) {
            while (last-- > 0) {
                const auto& [by, before, made] = moves[last];
                const std::complex<double> beside(point.X - before.X, point.Y - before.Y), there = beside * turns[last];
                const Punkt now{
                    .X = made.X + there.real(), .Y = made.Y + there.imag(), .H = point.H + made.H - before.H};
                part.Copy(now, point);
            }
            return point;
        };
        const std::vector<PointGivers::Given> given = givers.GivenOf(stored);
        const auto own = std::ranges::find_if(
            given, [&](const PointGivers::Given& by) { return by.row.task == task && part.IsIn(by.share); });
        Punkt taken = stored;
        if (own != given.end() && part.IsIn(known) && !part.Agree(known, stored))
            for (const auto x : {part.first, part.second}) taken.*x = stored.*x + known.*x - own->share.*x;
        const Punkt found = others;
        const auto apart = [&](const Punkt& place) {
            return std::hypot(taken.*part.first - place.*part.first, taken.*part.second - place.*part.second);
        };
        for (size_t last = 1; last <= moves.size(); ++last)
            if (const Punkt there = movedBy(last, found); apart(there) < apart(others)) part.Copy(there, others);
    }
    return others;
}

}  // namespace

Punkt Points::WithoutTask(const Punkt& point, std::int64_t task, const Punkt& known) {
    if (Use) Use->followed << point.Nr;
    StoredPoint stored;
    if (!Find(point.Nr, stored)) return point;
    return MovedWith(fGivers, fMoves, stored, fGivers.WithoutTask(stored, task, known), task, known);
}

bool Points::IsComputed(const QString& nr, size_t part) {
    StoredPoint point;
    return Find(nr, point) && fGivers.HaveComputed(point, part);
}

bool Points::IsPlacedBy(const QString& nr, std::int64_t task, size_t part) {
    StoredPoint point;
    return Find(nr, point) && fGivers.LayersOf(point, task, part).IsOwn(part);
}

bool Points::IsPlacedBy(const PointMaker& maker) {
    StoredPoint point;
    return Find(maker.GivenLast().Nr, point) && fGivers.LayersOf(maker, point).IsOwn(kPartXY);
}

Punkt Points::Beneath(const QString& nr, std::int64_t task) {
    StoredPoint point;
    return Find(nr, point) ? fGivers.LayersOf(point, task).Without() : Punkt();
}

std::vector<Punkt> Points::MembersBeneath(const QString& nr, std::int64_t task, size_t part) {
    StoredPoint point;
    return Find(nr, point) ? fGivers.LayersOf(point, task).MembersWithout(part) : std::vector<Punkt>();
}

bool Points::IsAdjusted(const QString& nr) {
    StoredPoint point;
    return Find(nr, point) && fGivers.HasAdjusted(point);
}

bool Points::IsOfStations(const QString& nr, size_t part) {
    StoredPoint point;
    return Find(nr, point) && std::ranges::all_of(fGivers.GivenOf(point), [&](const PointGivers::Given& given) {
               return !kPointParts[part].IsIn(given.share) || fGivers.IsOfType(given.row, "'STN'");
           });
}

bool Points::IsSighted(const QString& nr) {
    StoredPoint point;
    return Find(nr, point) && fGivers.HaveSighted(point);
}

Punkt Points::KnownBefore(const QString& nr) {
    StoredPoint point;
    return Find(nr, point) ? fNotes.KnownBefore(point.id) : Punkt();
}

std::vector<std::int64_t> Points::OverNamesake(const QString& nr) {
    StoredPoint point;
    return Find(nr, point) ? fGivers.OverNamesake(point) : std::vector<std::int64_t>();
}

void Points::NoteHidden(const Punkt& ofBase) {
    if (StoredPoint own; Find(ofBase.Nr, own)) fNotes.Leave(own.id, {ofBase}, PointNotes::kHidden);
}

bool Points::IsHidden(const Punkt& ofBase) {
    StoredPoint own;
    return Find(ofBase.Nr, own) && fNotes.IsNoted(own.id, ofBase, PointNotes::kHidden);
}

bool Points::AwaitsTask(const QString& nr, size_t part) {
    StoredPoint point;
    return Find(nr, point) && fMoves.AwaitsTask(point, part);
}

bool Points::IsOfInstrument(const QString& nr, size_t part) {
    StoredPoint point;
    return Find(nr, point) && fMoves.AwaitsTask(point, part, PointGivers::Transformations::AreGone);
}

bool Points::HasShownHeight(const QString& nr) {
    StoredPoint point;
    return Find(nr, point) && fNotes.HasShownHeight(point);
}

// More than a result knows.
bool Points::IsNoted(const StoredPoint& point, const Punkt& given) {
    constexpr QStringView kNotes[] = {u"COMMENT", u"Nr2", u"H2", u"ZRD", u"BPP", u"STB", u"RZG"};
    const QString operat = GetPktField(point.Nr, u"Operat");
    return (point.kod != given.kod && point.kod != fSetup.stdKod) ||
           (!operat.isEmpty() && operat != fSetup.stdOperat) ||
           std::ranges::any_of(kNotes, [&](QStringView field) { return !GetPktField(point.Nr, field).isEmpty(); });
}

bool Points::Drop(const FormerPoint& former) {
    const auto& [before, given, isNew] = former;
    StoredPoint old, now;
    if (!IsPutThere(before) || !Find(before.Nr, old) || !LieTogether(before, old, RoundingOf(fDb, old)) || old.typ > 0)
        return false;
    const bool isDeleted = given.Nr.isEmpty();
    if (!isDeleted && !(Find(given.Nr, now) && MayBeOne(before, now))) return false;
    const bool goesOn = isNew && LieTogether(before, now);  // the record, with all that the user has noted in it
    if (!goesOn && IsNoted(old, before)) return false;
    fDb.Writing();
    fDb.Sql("delete from POINTS where rowid = ?1").Bind(1, goesOn ? now.id : old.id).Run();
    fNotes.Forget(old.id);
    if (goesOn) {
        const bool isUsersCode = given.kod.isEmpty() && old.kod != before.kod;
        WithNumber(fDb.Sql("update POINTS set NrNum = ?1, Nr = ?2, Code = ?3 where rowid = ?4"), now.Nr)
            .Bind(3, QStringView(isUsersCode ? old.kod : now.kod))
            .Bind(4, old.id)
            .Run();
    }
    fDb.Changed(kTable, 0, true);
    return true;
}

// A rule for the whole command was given for points measured twice, not for one that lies elsewhere under this number.
int Points::RuleFor(const Punkt& old, const Punkt& now) const {
    if (fResult && fResult->isDue) return kOverwrite;
    const bool isForAll = fSetup.kolizjaWithin > 0 && fSetup.kolizja <= kAverage && !fSetup.RefreshPoints;
    const double apart = Apart(fSetup, old, now);
    if (isForAll && (apart > fSetup.kolizjaWithin || ApartInHeight(old, now) > fSetup.kolizjaWithinH))
        return fSetup.kolizjaElsewhere;
    const bool isInTwoSystems = !isForAll && apart > PointPart::kCorrection;  // the middle between them is no place
    return fSetup.kolizja == kAverage && isInTwoSystems ? kAsk : fSetup.kolizja;
}

QString Points::Store(Punkt own, Heights heights, CoordinateKind kind) {
    if (own.Nr.isEmpty()) return {};
    const QString asked = own.Nr;
    // Among many points most are new: once the command writes anyway, the index is searched once, by the insertion.
    if (sqlite3_txn_state(fDb.Handle(), nullptr) == SQLITE_TXN_WRITE && InsertNew(own)) return own.Nr;
    for (StoredPoint old; Find(own.Nr, old);) {
        Punkt now = own;  // with only what may replace the stored values
        if (heights == Heights::Alone) now = {.Nr = own.Nr, .H = own.H};
        if (fSetup.XYHkolizja == 1) now.X = now.Y = 0;
        if (fSetup.XYHkolizja == 2 || heights == Heights::KeepOld) now.H = 0;

        const int rule = RuleFor(old, now);
        const auto leaves = [&](const QString& nr) {
            const bool lacksHeight = fResult && now.HasHeight() && !old.HasHeight();
            const bool lacksPlace = fResult && HasPosition(fSetup, now) && !HasPosition(fSetup, old);
            if ((lacksHeight || lacksPlace) && !LeftAlone.contains(old.Nr))
                LeftAlone << old.Nr + (lacksHeight ? kWithoutHeight : kOnlyPlace).toString();
            return nr;
        };
        if (rule == kKeepOld) return leaves(asked);
        if (rule != kNumberAnew && TurnsAt(old, own)) {
            if (MakesWay(old)) break;
            if (!now.HasHeight()) return Overwrite(old, now);
        }
        // A standing rule is meant for points measured twice.
        const bool isForAll = fSetup.kolizjaWithin > 0, isOther = !MayBeOne(old, now);
        const bool isUnasked =
            !(fResult && fResult->isDue) && (rule == kOverwrite ? isForAll || ((fResult || IsImporting) && isOther)
                                                                : rule == kAverage && isForAll && !isOther);
        if (isUnasked && IsKnown(old, now)) WrittenOver.push_back(old);  // a mean of distant points is told anyway
        if (rule == kOverwrite) return Overwrite(old, now);
        if (rule == kAsk && !fResult && !HasAttributes && OnlyCompletes(now, old))
            return Overwrite(old, Completed(fSetup, old, now), Attributes::AsTheyAre);
        if (rule == kAverage) {
            TellMean(old, old, now);
            return Average(old, now);
        }
        if (rule == kNumberAnew) {
            own.Nr = FreePktNr(asked);
            break;
        }
        if (fSetup.IgnoreEqualXY && kind == CoordinateKind::Metres && LookEqual(old, Completed(fSetup, now, old)))
            return asked;

        platform::Prompts::BeforeShowing();
        if (fResult) fResult->isAsked = true;
        const CollisionAnswer answer = Questions.Collision(old, now);
        const QString nr = PktNrOf(answer.point.Nr);
        if (nr.isEmpty()) return answer.kept.isEmpty() ? leaves(asked) : answer.kept;
        if (answer.averages && Find(nr, old)) return Average(old, now);
        if (!answer.insert) return Overwrite(answer.point);
        if (heights == Heights::Alone) own = answer.point;  // the place was that of the point it met
        own.Nr = nr;
    }
    return Insert(own);
}

// A known point that a station has sighted as a check, say, or another one whose number a picket, or a point of a file,
// has got by mistake. Whoever answers for all at one point doesn't think of it.
bool Points::IsKnown(const StoredPoint& old, const Punkt& now) {
    if (!fResult)  // the user is asked about each control point, and one may come back to where it was measured
        return HasPosition(fSetup, old) && fGivers.IsGiven(old.Nr) && !MayBeOne(old, now) &&
               !ControlPointMoves(old, Completed(fSetup, now, old)) && !fGivers.HaveMeasured(now, old);
    if (HasPosition(fSetup, now) && !HasPosition(fSetup, old))  // it was levelled
        return old.HasHeight() && now.HasHeight() && !kPointParts[kPartH].Agree(old, now, PointPart::kConfirmed);
    if (!fGivers.IsGiven(old.Nr)) return !IsOfDeletedRows(old);
    return fGivers.IsCheck(fResult->maker, old) || !MayBeOne(old, now);
}

// Turning points have got their numbers from the program. Who measures another point under such a number has levelled
// no height there. One that he finds at the same height may be that point.
bool Points::TurnsAt(const StoredPoint& old, const Punkt& now) {
    const bool addsPosition = HasPosition(fSetup, now) && !HasPosition(fSetup, old);
    const bool isConfirmed = kPointParts[kPartH].Agree(old, now, PointPart::kConfirmed);
    return addsPosition && !isConfirmed && Questions.IsSamePlace && !fSetup.RefreshPoints &&
           fGivers.IsTurningPoint(old);
}

void Points::GiveWay(const QString& nr) {
    StoredPoint old;
    const bool mayTurn = Questions.IsSamePlace && Find(nr, old) && !HasPosition(fSetup, old);
    if (mayTurn && fGivers.IsTurningPoint(old)) MakesWay(old);
}

bool Points::MakesWay(const StoredPoint& turning) {
    const QString aside = FreePktNr(turning.Nr);
    if (Questions.IsSamePlace(turning, aside)) return false;
    WithNumber(fDb.Sql("update POINTS set NrNum = ?1, Nr = ?2 where rowid = ?3"), aside).Bind(3, turning.id).Run();
    fDb.Changed(kTable, turning.id, false);
    return true;
}

// It was read from the same file once more, say, and now with the heights and codes. An exported one is rounded.
bool Points::OnlyCompletes(const Punkt& now, const Punkt& old) const {
    Punkt then = Completed(fSetup, now, old);
    if (RoundedTo(old, then) > 0) then.X = old.X, then.Y = old.Y;
    if (!Differ(then.H, platform::RoundAsShown(old.H, fSetup.ndigh))) then.H = old.H;
    const bool isSamePlace = LiesWhereGiven(then, old) || (HasPosition(fSetup, now) && HasPosition(fSetup, old));
    return isSamePlace && LiesWhereGiven(old, then) && (old.kod.isEmpty() || then.kod == old.kod) &&
           (now.typ == 0 || now.typ == old.typ);
}

// They are shown alike, or their difference as 0.
bool Points::LookEqual(const Punkt& a, const Punkt& b) const {
    const auto equal = [](double v, double w, int decimals) {
        return platform::RoundAsShown(v, decimals) == platform::RoundAsShown(w, decimals) ||
               platform::RoundAsShown(v - w, decimals) == 0;
    };
    return equal(a.X, b.X, fSetup.ndig) && equal(a.Y, b.Y, fSetup.ndig) && equal(a.H, b.H, fSetup.ndigh);
}

// The user may have turned to another point than the one that was met first, or the point may be gone by now.
QString Points::Overwrite(const Punkt& settled) {
    StoredPoint old;
    return Find(PktNrOf(settled.Nr), old) ? Overwrite(old, settled) : Insert(settled);
}

bool Points::ControlPointMoves(const Punkt& old, const Punkt& now) {
    const bool inPlan = Differ(old.X, now.X) || Differ(old.Y, now.Y), inHeight = Differ(old.H, now.H);
    switch (old.typ) {
        case 1:
            return inPlan;
        case 2:
            return inHeight;
        case 3:
            return inPlan || inHeight;
        default:
            return false;
    }
}

QString Points::Overwrite(const StoredPoint& old, Punkt point, Attributes attributes) {
    if (fResult) LayersOf(old);  // as they were
    LastSaved = {HasPosition(fSetup, point), point.HasHeight()};
    const Punkt known = point;
    // A station makes control points of its references, also where another task has placed them. The user has not.
    const auto isComputed = [&](const PointLayers& layers) {
        return layers.IsOwn(kPartXY) || (point.typ == 1 && KnowsNothing(layers.Found())) ||
               fGivers.CorrectsSights(fResult->maker, old) ||
               (fMoves.HasPlaced(fResult->maker, old) &&  // and a transformation has moved it since
                !KnowsNothing(fMoves.BeforeTransformed({.Nr = old.Nr, .X = old.X, .Y = old.Y})));
    };
    const bool isOwn = fResult && (fResult->goesBack || (old.typ == 1 && isComputed(LayersOf(old))));
    point = Completed(fSetup, std::move(point), old);
    // What a network adjusts only gets other approximate values from a task.
    if ((old.typ > 0 && point.typ <= 0) || (fResult && point.typ == 0)) point.typ = old.typ;
    if (!isOwn && !ToMove.contains(old.Nr) && ControlPointMoves(old, point) &&
        !platform::Prompts::The().AskToLose(QStringLiteral("Chcesz zmienić punkt osnowy %1 ?").arg(old.Nr)))
        return {};
    if (point.typ != old.typ) {
        if (!LastSaved.position && HasPosition(fSetup, old)) KeepRole(fDb, old.id, 0, point.typ);
        if (!LastSaved.height && old.HasHeight()) KeepRole(fDb, old.id, 1, point.typ);
    }
    Write(fUpdate.Bind(1, old.id), point, attributes);
    if (!WroteRow(fDb)) return Insert(point);  // deleted by another program during a question
    if (fResult) {
        fResult->written = known;
        KeepAdjusted(fDb, old.id, old.X, old.Y, old.H);
    }
    if (Differ(old.X, point.X) || Differ(old.Y, point.Y) || Differ(old.H, point.H)) {
        const bool isInPlan = Differ(old.X, point.X) || Differ(old.Y, point.Y);
        if (Use && isInPlan) Use->inHeight.remove(old.Nr);
        if (Use && !isInPlan && !Use->changed.contains(old.Nr)) Use->inHeight << old.Nr;
        NoteChange(old.Nr, !LookEqual(old, point));
        NoteMoved(old, known);
    }
    return Announce(old.Nr, old.id, false);
}

void Points::NoteMoved(const Punkt& before, const Punkt& given) {
    const bool keepsHeight = !given.HasHeight() && fSetup.XYHkolizja != 2;  // which the user may have chosen
    if (!fResult && keepsHeight && HasHeightFrom(before, given)) HeightsLeft << before.Nr;
    if (Questions.Moved) Questions.Moved(before);
}

QString Points::Insert(const Punkt& point) {
    if (!InsertNew(point))
        throw DataError(QStringLiteral("Punkt %1 został właśnie zapisany przez inny program").arg(point.Nr));
    return point.Nr;
}

bool Points::InsertNew(const Punkt& point) {
    Write(WithNumber(fInsert, point.Nr), point);
    if (!WroteRow(fDb)) return false;
    if (fResult) fResult->written = point;
    if (Questions.Moved) Questions.Moved({.Nr = point.Nr});  // it may have been deleted to be typed or computed anew
    Announce(point.Nr, fDb.LastId(), true);
    return true;
}

void Points::Write(platform::Statement& statement, const Punkt& point, Attributes attributes) {
    NeedFittingNumber(point.Nr);
    const bool automatic = fSetup.autokod && attributes == Attributes::Standard;
    const QString& code = point.kod.isEmpty() && automatic ? fSetup.stdKod : point.kod;
    fDb.Writing();
    statement.Bind(3, point.X).Bind(4, point.Y).Bind(5, point.H).Bind(6, QStringView(code));
    statement.Bind(7, std::int64_t(point.typ));
    statement.Bind(8, automatic && !fSetup.stdOperat.isEmpty() ? QStringView(fSetup.stdOperat) : QStringView());
    statement.Bind(9, QStringView(Today())).Run();
}

// The calendar costs more than storing a point: it is asked once a second.
const QString& Points::Today() {
    if (const std::time_t now = std::time(nullptr); now != fAskedToday) {
        fAskedToday = now;
        fToday = QDate::currentDate().toString(Qt::ISODate);
    }
    return fToday;
}

QString Points::Announce(const QString& nr, std::int64_t id, bool isNew) {
    fDb.Changed(kTable, id, isNew);
    if (isNew) {
        LastSaved = {true, true};
        NoteChange(nr);
    }
    fLastId = id;
    fIsNew = isNew;
    return LastSavedPktNr = nr;
}

void Points::NoteChange(const QString& nr, bool isSeen) {
    Changes += isSeen;
    if (Use) {
        if (isSeen)
            Use->unseen.remove(nr);
        else if (!Use->changed.contains(nr))
            Use->unseen << nr;
        Use->changed << nr;
    }
    LeftAlone.removeAll(nr);  // another row of the task has changed it
}

QString Points::SavePktNr(const Punkt& point) {
    SavePkt(point);
    return LastSavedPktNr;
}

QString Points::SavePktH(const QString& nr, double h, const PointMaker& maker) {
    Punkt point;
    FindPkt(maker.row ? maker.NumberOf(PktNrOf(nr)) : nr, point);
    const QString code = StripSpaces(PktKodOf(nr));
    if (!code.isEmpty() || maker.row) point.kod = code;
    point.Nr = nr;
    point.H = h;
    return maker.row ? SaveResult(maker, point, Heights::Alone) : SavePkt(point);
}

QString Points::SavePktFieldH(const platform::Field& nr, double h, PointMaker::Naming naming) {
    return SavePktH(nr.Text(), h, {&nr.Owner(), nr.Name(), naming});
}

QString Points::SavePktEx(const PunktEx& point) {
    platform::Command command(fDb);
    const QString stored =
        SavePkt({.Nr = point.Nr, .X = point.X, .Y = point.Y, .H = point.H, .kod = point.kod, .typ = point.typ});
    const std::pair<const char16_t*, Value> attributes[] = {
        {u"ZRD", Known(point.zrd)}, {u"BPP", Known(point.bpp)},   {u"STB", Known(point.stb)},
        {u"RZG", Known(point.rzg)}, {u"Operat", point.operat},    {u"COMMENT", point.comment},
        {u"Nr2", point.Nr2},        {u"H2", Known(point.H2)},     {u"MP", Known(point.mp)},
        {u"MH", Known(point.mh)},   {u"DATA", Known(point.data)}, {u"DATA_M", Known(point.data_m)},
    };
    for (const auto& [field, value] : attributes)
        if (const QString text = platform::ToText(value); !text.isEmpty()) SetLastPktField(field, text);
    command.Commit();
    return stored;
}

void Points::NoteUnmeasured(const PointMaker& maker, bool givesHeight) {
    const Punkt left = maker.GivenLast();
    StoredPoint point;
    if (OnlyCompares || KnowsNothing(left) || !Find(left.Nr, point)) return;
    const PointLayers layers = fGivers.LayersOf(maker, point);
    const bool isOwn = layers.IsOwn(kPartXY) || (!givesHeight && layers.IsOwn(kPartH));
    if (isOwn && !KnowsNothing(layers.Others())) {
        GiveUp(maker, {});
        return maker.Keep({}, {}, {});
    }
    if (isOwn) Unmeasured << left.Nr + (givesHeight ? QStringLiteral(" (X, Y)") : QString());
    if (!givesHeight) maker.NoteCleared();
}

QString Points::SavePktFields(const platform::Field& nr, const platform::Field& x, const platform::Field& y,
                              const platform::Field* h) {
    const QString item = nr.Text();
    if (x.IsNull() || y.IsNull()) {
        NoteUnmeasured({&nr.Owner(), nr.Name()});
        return item;
    }
    const auto type = platform::ReadInt(PktTypeOf(item));
    const Punkt point{.Nr = item,
                      .X = x.Number().value_or(0),
                      .Y = y.Number().value_or(0),
                      .H = h ? h->Number().value_or(0) : 0,
                      .kod = StripSpaces(PktKodOf(item)),
                      .typ = type.value_or(0)};
    const QString stored = SaveResult({&nr.Owner(), nr.Name()}, point, h ? Heights::FromPoint : Heights::KeepOld);
    return stored.isEmpty() ? stored : PktItem(stored, point.kod, type ? QString::number(*type) : QString());
}

// --- single fields

const Column* Points::ColumnOf(QStringView field) const {
    const auto found = std::find_if(fColumns.begin(), fColumns.end(), [&](const Column& column) {
        return column.name.compare(field, Qt::CaseInsensitive) == 0;
    });
    return found == fColumns.end() ? nullptr : &*found;
}

QString Points::GetPktField(QStringView nr, QStringView field) {
    const Column* column = ColumnOf(field);
    StoredPoint point;
    if (!column || !Find(PktNrOf(nr), point)) return {};
    auto& read = fDb.Sql("select " + platform::Quoted(column->name) + " from POINTS where rowid = ?1");
    read.Bind(1, point.id);
    const QString text = read.Step() ? platform::ToText(read.Column(0)) : QString();
    read.Reset();
    return text;
}

void Points::SetPktField(QStringView nr, QStringView field, const QString& text) {
    if (StoredPoint point; Find(PktNrOf(nr), point)) SetField(point.id, field, text);
}

void Points::SetLastPktField(QStringView field, const QString& text) {
    if (!LastSavedPktNr.isEmpty()) SetField(fLastId, field, text);
}

void Points::SetPktType(QStringView nr, int type) { SetPktField(nr, u"Type", QString::number(type)); }

void Points::SetField(std::int64_t id, QStringView field, const QString& text) {
    const Column* column = ColumnOf(field);
    if (!column) return;
    const Value value = ValueFor(*column, text);
    auto& write = fDb.Sql("update POINTS set " + platform::Quoted(column->name) + " = ?2 where rowid = ?1");
    fDb.Writing();
    write.Bind(1, id).Bind(2, value).Run();
    fDb.Changed(kTable, id, false);
}

// --- numbers to come

// What can't be counted gets a digit. A code stays behind the number.
static QString AnotherNumber(QString item, Step step) {
    const QString nr = item.section(u',', 0, 0), next = StepPktNr(nr, step);
    return item.replace(0, nr.size(), next == nr ? next + u'1' : next);
}

QString Points::NextPktNr(const QString& nr, bool forceForward) {
    if (!nr.isEmpty()) fLastNumbered = nr;
    if (forceForward) return AnotherNumber(fLastNumbered, Step::Forward);
    if (fSetup.autonr == 0) return fLastNumbered;
    if (fSetup.autonr == 3) return {};
    const QString next = StepPktNr(fLastNumbered, fSetup.autonr == 2 ? Step::Back : Step::Forward);
    return next.size() > kKeySize ? QString() : next;  // a new row couldn't take it
}

QString Points::NextInSeries(const QString& nr) {
    if (!nr.isEmpty()) fLastNumbered = nr;
    return AnotherNumber(fLastNumbered, fSetup.autonr == 2 ? Step::Back : Step::Forward);
}

QString Points::FreePktNr(const QString& nr) {
    Punkt taken;
    QString free;
    do free = NumberedAnew(nr, ++fAutoNumber);
    while (FindPkt(free, taken));
    return free;
}

}  // namespace fieldor
