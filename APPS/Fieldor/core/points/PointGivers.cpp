#include "APPS/Fieldor/core/points/PointGivers.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/points/Outline.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

constexpr char kEmptied[] = "emptied";  // kept with a task: when its table was

// They bring known points into the system of the job, as well as computed ones.
constexpr char kTransformations[] = "'TRF', 'TRU'";
// Tasks that store under the number of a point what they have made of it.
constexpr char kMadeOfPoint[] = "'SRD', 'PXY', 'TRF', 'TRU', 'RZT', 'RZL', 'RZK'";

std::int64_t WhenEmptied(const PointMaker& maker) {
    platform::Table* task = maker.row->Master();
    return fieldor::StateOf(task ? *task : *maker.row, kEmptied).toLongLong();
}

bool LieInTwoSystems(const Punkt& a, const Punkt& b) {
    return !kPointParts[kPartXY].Agree(a, b, PointPart::kCorrection);
}

bool Gives(const Share& share, const Punkt& point) { return share.Nr == point.Nr && !KnowsNothing(share); }

QString AsInState(const QString& nr) {
    const QByteArray list = QJsonDocument(QJsonArray{nr}).toJson(QJsonDocument::Compact);
    return QString::fromUtf8(list.mid(1, list.size() - 2));
}

}  // namespace

PointGivers::Row PointGivers::RowOf(const PointMaker& maker) {
    const platform::Field* master = maker.row->Find(u"Master");
    return {maker.row->Name(), maker.row->Id(), master ? master->Integer() : maker.row->Id(), maker.result};
}

void PointGivers::Add(const PointMaker& maker, const QString& nr) {
    if (fReadIn == 0 || fReadIn != fJob.CommandNumber()) return;  // it will be read
    if (const Row row = RowOf(maker); row.id != 0)
        Add(row, nr);
    else
        fHasNewRow = true;
}

void PointGivers::Add(const Row& row, const QString& nr) {
    std::vector<Row>& rows = fRows[nr];
    if (std::ranges::find(rows, row) == rows.end()) rows.push_back(row);
}

// Those that give this number. Without one: all at first, then those that have come since.
void PointGivers::Read(const QString& nr) {
    platform::Query rows(
        fJob,
        "with Kept as (select 'MASTER' as Place, ID, ID as Task, State from MASTER where ID > :task union all "
        "              select 'DETAIL', ID, Master, State from DETAIL where ID > :row) "
        "select Place, Kept.ID, Task, Made.key as Result, json_extract(Made.value, '$[4]') as Nr, "
        "       json_extract(Made.value, '$[0]') as X, json_extract(Made.value, '$[1]') as Y, "
        "       json_extract(Made.value, '$[2]') as H, json_extract(Made.value, '$[7]') is not null as HasMoved, "
        "       json_extract(Made.value, '$[3]') as FormerNr, json_extract(Made.value, '$[5]') as FormerX, "
        "       json_extract(Made.value, '$[6]') as FormerY, json_extract(Made.value, '$[7]') as FormerH, "
        "       coalesce(json_extract(Made.value, '$[10]'), 0) as IsAnew "
        "from Kept, json_each(nullif(Kept.State, ''), '$.points') Made "
        "where instr(Kept.State, :text) > 0 and Nr = coalesce(:nr, Nr) and Task in (select ID from MASTER) and "
        "      not coalesce(json_extract(Made.value, '$[8]'), 0)");  // moved in another job
    rows.Bind("nr", nr).Bind("text", nr.isEmpty() ? QStringLiteral("points") : AsInState(nr));
    rows.Bind("task", fLastRead.value(QStringLiteral("MASTER"))).Bind("row", fLastRead.value(QStringLiteral("DETAIL")));
    for (rows.Open(); !rows.Eof(); rows.Next()) {
        Row row{rows.Text(u"Place"), rows.Integer(u"ID"), rows.Integer(u"Task"), rows.Text(u"Result")};
        if (rows.Integer(u"HasMoved")) {
            row.moved = PointInRow(rows, rows.Text(u"Nr"));
            row.before = PointInRow(rows, rows.Text(u"FormerNr"), u"FormerX", u"FormerY", u"FormerH");
            row.isMovedAnew = rows.Integer(u"IsAnew") != 0;
            row.isCorrected = rows.Integer(u"IsAnew") == 1;
        }
        if (nr.isEmpty()) fLastRead[row.table] = std::max(fLastRead[row.table], row.id);
        Add(row, rows.Text(u"Nr"));
    }
}

const std::vector<PointGivers::Row>& PointGivers::RowsOf(const QString& nr) {
    constexpr int kFew = 10;  // a command that stores one row needs no more
    const std::uint64_t command = fJob.CommandNumber();
    if (command == 0 || command != fReadIn) fRows.clear(), fLastRead.clear(), fLookUps = 0;
    fReadIn = command;
    const bool isOneOfFew = fLookUps < kFew;
    if (isOneOfFew) fRows.clear();
    if (isOneOfFew || fLookUps == kFew || fHasNewRow) {
        fHasNewRow = false;
        Read(isOneOfFew ? nr : QString());
    }
    ++fLookUps;
    return fRows[nr];
}

// Empty: the row is gone, or its task.
Share PointGivers::ShareOf(const Row& row) {
    const bool hasMoved = !row.moved.Nr.isEmpty();
    platform::Query state(fJob, QByteArray("select ") + (hasMoved ? "ID" : "State") + " from " +
                                    platform::Quoted(row.table) +
                                    " where ID = :id and exists (select 1 from MASTER where ID = :task)");
    state.Bind("id", row.id).Bind("task", row.task).Open();
    if (state.Eof()) return {};
    return hasMoved ? Share{row.moved} : PointsIn(state.Text(u"State")).value(row.result);
}

std::vector<PointGivers::Given> PointGivers::GivenOf(const Punkt& stored) {
    std::vector<Given> given;
    for (const Row& row : RowsOf(stored.Nr))
        if (Share share = ShareOf(row); Gives(share, stored)) given.push_back({row, std::move(share)});
    return given;
}

bool PointGivers::IsGiven(const QString& nr, std::optional<size_t> part) {
    return std::ranges::any_of(RowsOf(nr), [&](const Row& row) {
        const Share share = ShareOf(row);
        return share.Nr == nr && !share.isCleared && !share.isCopied && (!part || kPointParts[*part].IsIn(share));
    });
}

PointLayers PointGivers::LayersOf(const PointMaker& maker, const StoredPoint& stored, Transformations transformations) {
    const Row own = RowOf(maker);
    const Share given = maker.Given(stored.Nr);
    std::vector<Share> others = WithoutRows(stored.id, WhenEmptied(maker));
    const auto add = [&](const Row& row, const Share& share) {
        if (!Gives(share, stored)) return;
        others.push_back(share);
        others.back().isEarlier = row.task < own.task;
        if (!row.moved.Nr.isEmpty()) others.back().kod = stored.kod;  // moving it has left that alone
        if (transformations != Transformations::AreGone || !IsOfType(row, kTransformations)) return;
        const Punkt source = SourceOf(row);
        others.back().isGone = source.Nr == stored.Nr;
        // Where the row has given the point in the second system since, only a note tells what it was in the first one.
        for (Share& other : others)
            if (other.Nr.isEmpty() && LieInTwoSystems(given, source) && kPointParts[kPartXY].Agree(other, source))
                other.isGone = true;
    };
    for (const auto& [result, share] : PointsIn(*maker.row).asKeyValueRange())
        if (result != own.result) add(own, share);  // it may not be stored yet
    // A transformation notes where it is to move its points before its rows do that.
    const auto isYetToMove = [&](const Row& row) {
        return row.task == own.task && !row.moved.Nr.isEmpty() && LiesWhereGiven(row.before, stored);
    };
    for (const Row& row : RowsOf(stored.Nr))
        if ((row.id != own.id || row.table != own.table) && !isYetToMove(row)) add(row, ShareOf(row));
    return {stored.id, stored, given, std::move(others), RoundingOf(fJob, stored)};
}

PointGivers::Origin PointGivers::OriginOf(const StoredPoint& stored) {
    std::vector<Share> shares;
    for (const auto& [row, share] : GivenOf(stored))
        if (!share.isCleared) shares.push_back(share);
    Punkt given;
    for (const PointPart& part : kPointParts)
        if (std::ranges::any_of(shares, [&](const Share& share) { return part.IsIn(share); })) part.Copy(stored, given);
    if (KnowsNothing(given)) return {};
    std::ranges::copy(WithoutRows(stored.id), std::back_inserter(shares));
    return {given, PointLayers(stored.id, given, {}, std::move(shares), RoundingOf(fJob, stored)).Found()};
}

Punkt PointGivers::WithoutTask(const StoredPoint& stored, std::int64_t task, const Punkt& known) {
    std::vector<Share> others = WithoutRows(stored.id), all = others, laterOnes;
    bool isGiven = false;
    for (const auto& [row, share] : GivenOf(stored)) {
        all.push_back(share);
        isGiven |= row.task == task;
        if (row.task < task) others.push_back(share);
        if (row.task > task && IsPutThere(share) && !IsOfType(row, kMadeOfPoint)) laterOnes.push_back(share);
    }
    if (!isGiven) return stored;
    const Punkt found = PointLayers(stored.id, stored, {}, std::move(all), RoundingOf(fJob, stored)).Found();
    const Punkt given = PointLayers(stored.id, {}, {}, std::move(others)).Formerly();
    const Punkt later = PointLayers(stored.id, {}, {}, std::move(laterOnes)).Formerly();
    Punkt without = stored;
    for (const PointPart& part : kPointParts) {
        if (part.IsIn(found) || !part.IsIn(stored)) continue;
        const bool isOfLater = part.IsIn(known) && part.IsIn(later);
        part.Copy(part.IsIn(given) ? given : isOfLater ? later : known, without);
    }
    return without;
}

// Who only checks a point leaves what others have put there in a layer without a row.
bool PointGivers::HaveComputed(const StoredPoint& stored, size_t i) {
    const PointPart& part = kPointParts[i];
    const auto computes = [&](const Given& given) {
        return part.IsIn(given.share) && given.share.layers[i] >= 0 && !IsOfType(given.row, kTransformations);
    };
    return std::ranges::any_of(GivenOf(stored), computes) && !part.IsIn(OriginOf(stored).others) &&
           std::ranges::none_of(WithoutRows(stored.id), [&](const Share& share) {
               return !share.isGone && part.IsIn(share) && part.Agree(share, stored);
           });
}

PointLayers PointGivers::LayersOf(const StoredPoint& stored, std::int64_t task, size_t part) {
    Share own;
    std::vector<Share> others = WithoutRows(stored.id);
    for (auto& [row, share] : GivenOf(stored)) {
        const std::int64_t layer = share.layers[part];
        if (row.task == task && layer >= 0 && (own.Nr.isEmpty() || layer > own.layers[part])) std::swap(own, share);
        others.push_back(share);
    }
    return {stored.id, stored, own, std::move(others), RoundingOf(fJob, stored)};
}

bool PointGivers::IsMeanWith(const Punkt& stored, const Punkt& given) {
    return std::ranges::any_of(GivenOf(stored), [&](const Given& mean) {
        if (!LiesStillWhereGiven(fJob, mean.share, stored) || !IsOfType(mean.row, "'SRD', 'PXY'")) return false;
        platform::Query members(fJob,
                                "select Nr, X, Y, H from DETAIL where Master = :task and coalesce(Type, 0) <> -1 "
                                "union all select Nr1, F1, F2, F6 from DETAIL where Master = :task");
        for (members.Bind("task", mean.row.task).Open(); !members.Eof(); members.Next())
            if (PktNrOf(members.Text(u"Nr")) == stored.Nr && LiesWhereGiven(PointInRow(members), given)) return true;
        return false;
    });
}

Punkt PointGivers::BeforeTransformed(const Punkt& stored) {
    const auto leaveOutUnknown = [&](Punkt& point) {
        for (const PointPart& part : kPointParts)
            if (!part.IsIn(stored)) part.Clear(point);
    };
    for (auto& [row, made] : GivenOf(stored)) {
        leaveOutUnknown(made);
        if (!LiesStillWhereGiven(fJob, made, stored) || !IsOfType(row, kTransformations)) continue;
        Punkt before = SourceOf(row);
        leaveOutUnknown(before);
        if (before.Nr == stored.Nr) return before;
    }
    return {};
}

std::vector<PointGivers::Move> PointGivers::MovesOf(const Punkt& stored, size_t i) {
    const PointPart& part = kPointParts[i];
    std::vector<Move> all, moves;
    for (const auto& [row, made] : GivenOf(stored))
        if (IsOfType(row, kTransformations)) all.push_back({row.task, SourceOf(row), made});
    std::erase_if(all, [&](const Move& move) {
        return move.before.Nr != stored.Nr || !part.IsIn(move.before) || part.Agree(move.before, move.made);
    });
    Punkt place = stored;
    const auto leadsThere = [&](const Move& move) { return part.IsAt(move.made, place, RoundingOf(fJob, place)); };
    for (auto last = all.begin(); (last = std::ranges::find_if(all, leadsThere)) != all.end(); all.erase(last)) {
        part.Copy(last->before, place);
        moves.push_back(*last);
    }
    return moves;
}

Punkt PointGivers::MovedTo(const Punkt& stored) {
    for (const auto& [row, made] : GivenOf(stored)) {
        if (!IsOfType(row, kTransformations) || LieInTwoSystems(made, stored)) continue;
        const Punkt before = SourceOf(row);
        if (before.Nr == stored.Nr && LieInTwoSystems(before, made)) return made;
    }
    return {};
}

Punkt PointGivers::SourceOf(const Row& row) {
    if (row.table != u"DETAIL") return row.before;
    platform::Query source(fJob, "select Nr, X, Y, H from DETAIL where ID = :id");
    source.Bind("id", row.id).Open();
    return source.Eof() ? Punkt() : PointInRow(source, PktNrOf(source.Text(u"Nr")));
}

PointGivers::MovedStarts PointGivers::StartsMovedInPlace(std::int64_t task) {
    platform::Query any(fJob, QByteArray("select 1 from MASTER where Type in (") + kTransformations + ") limit 1");
    if (any.Open(); any.Eof()) return {};
    std::map<std::int64_t, MovedStarts> by;
    ForEachStart(task, [&](const Punkt& taken, bool) {
        Punkt now{taken.Nr};
        if (!kPointParts[kPartXY].IsIn(taken) || !Points::FindIn(fJob, now)) return;
        for (const auto& [row, made] : GivenOf(now)) {
            if (!IsOfType(row, kTransformations)) continue;
            const Punkt before = SourceOf(row);
            if (before.Nr != now.Nr || !LieInTwoSystems(before, made)) continue;
            MovedStarts& starts = by[row.task];
            const bool isBack = !LieInTwoSystems(before, now);
            (isBack ? starts.back : starts.moved).push_back(before);
            starts.isCorrected |= isBack && (!kPointParts[kPartXY].Agree(before, now) ||
                                             (row.isMovedAnew && BehindFit(row.task, false).contains(now.Nr)) ||
                                             CorrectedFits().contains(row.task));
        }
    });
    // Another one may have led on with all of them, or back again with more points.
    for (const auto& [transformation, starts] : by | std::views::reverse)
        if (!starts.back.empty()) return starts;
    return {};
}

bool PointGivers::HasMovedStart(std::int64_t task, std::int64_t transformation) {
    bool hasMoved = false;
    ForEachStart(task, [&](const Punkt& taken, bool) {
        hasMoved |= std::ranges::any_of(RowsOf(taken.Nr), [&](const Row& row) { return row.task == transformation; });
    });
    return hasMoved;
}

bool PointGivers::HasMovedAnew(const QString& nr, std::int64_t transformation) {
    return std::ranges::any_of(RowsOf(nr),
                               [&](const Row& row) { return row.task == transformation && row.isMovedAnew; });
}

// One that was typed or read since may be a control point with its own coordinates, a little beside the transformed
// ones.
bool PointGivers::HasCorrectedStart(const PointMaker& maker, const Punkt& stored) {
    const auto liesAt = [](const Given& given, const Punkt& point, double within = PointPart::kConfirmed) {
        return std::hypot(given.share.X - point.X, given.share.Y - point.Y) < within;
    };
    const auto isAnew = [](const Given& given) { return given.row.isMovedAnew; };
    const auto isOther = [](const Given& given) { return given.row.isCorrected; };
    const std::vector<Given> givers = GivenOf(stored);
    const auto mover = std::ranges::find_if(
        givers, [&](const Given& by) { return liesAt(by, stored) && IsOfType(by.row, kTransformations); });
    if (mover == givers.end()) return false;
    bool isCorrected = false;
    ForEachStart(RowOf(maker).task, [&](const Punkt& taken, bool) {
        Punkt start{taken.Nr};
        if (isCorrected || !Points::FindIn(fJob, start)) return;
        std::vector<Given> moves = GivenOf(start);
        const bool isGiven = std::ranges::any_of(moves, [&](const Given& by) { return liesAt(by, start); });
        const double within = isGiven ? PointPart::kConfirmed : PointPart::kApart;
        std::erase_if(moves, [&](const Given& by) { return by.row.task != mover->row.task; });
        if (moves.empty()) return;
        isCorrected = std::ranges::none_of(moves, [&](const Given& by) { return liesAt(by, start, within); }) ||
                      (std::ranges::any_of(moves, isOther) && std::ranges::none_of(givers, isAnew));
    });
    return isCorrected;
}

Punkt PointGivers::BeforeSpoiltFit(const Punkt& stored) {
    if (!ComputedOf(stored.Nr).empty()) return {};
    std::vector<Given> moves = GivenOf(stored);
    std::erase_if(moves, [&](const Given& by) { return !IsOfType(by.row, kTransformations); });
    const bool isTyped = std::ranges::none_of(moves, [&](const Given& by) {  // not moved on by another one
        return kPointParts[kPartXY].Agree(by.share, stored, PointPart::kConfirmed);
    });
    for (const auto& [row, made] : moves) {
        const Punkt before = SourceOf(row);
        if (before.Nr == stored.Nr && LieInTwoSystems(before, made) && !LieInTwoSystems(made, stored) &&
            (isTyped || row.isMovedAnew) && BehindFit(row.task, isTyped).contains(stored.Nr))
            return before;
    }
    return {};
}

std::vector<Punkt> PointGivers::BeforeCorrectedFit(const QSet<QString>& moved) {
    std::vector<Punkt> known;
    for (const std::int64_t transformation : CorrectedFits(moved))
        for (const QString& nr : SortedNumbers(BehindFit(transformation).values())) {
            Punkt now{nr};
            if (!ComputedOf(nr).empty() || !Points::FindIn(fJob, now)) continue;
            const std::vector<Given> givers = GivenOf(now);  // the transformation may have both a row and a note
            const auto move = std::ranges::find_if(givers, [&](const Given& by) {
                return by.row.task == transformation && !LieInTwoSystems(by.share, now);
            });
            if (move != givers.end()) known.push_back(SourceOf(move->row));
        }
    return known;
}

// A point behind the fit has a note from where the transformation has put it, and its task gives another place since.
QSet<std::int64_t> PointGivers::CorrectedFits(const std::optional<QSet<QString>>& points) {
    if (!HasTable(fJob, u"LAYERS")) return {};
    struct Note {
        Punkt place, given;
    };
    std::vector<Note> notes;
    platform::Query noted(fJob,
                          "select p.Nr as Nr, l.X as X, l.Y as Y, l.H as H, l.Code as Given from LAYERS l "
                          "join POINTS p on p.rowid = l.Point where l.Emptied = :corrected");
    for (noted.Bind("corrected", kCorrected).Open(); !noted.Eof(); noted.Next()) {
        const QStringList given = noted.Text(u"Given").split(u' ');
        const QString nr = noted.Text(u"Nr");
        if (!points || points->contains(nr))
            notes.push_back({PointInRow(noted, nr), {nr, given.value(0).toDouble(), given.value(1).toDouble()}});
    }
    QSet<std::int64_t> corrected;
    if (notes.empty()) return corrected;
    const PointPart& position = kPointParts[kPartXY];
    platform::Query fitted(fJob, "select ID from MASTER where Type = 'TRF' and F3 in (select Master from DETAIL)");
    for (fitted.Open(); !fitted.Eof(); fitted.Next()) {
        const std::int64_t id = fitted.Integer(u"ID");
        const QSet<QString> behind = BehindFit(id);
        const auto isCorrected = [&](const Note& note) {
            const auto hasPutItThere = [&](const Given& by) {
                return by.row.task == id && LieInTwoSystems(SourceOf(by.row), by.share) &&
                       position.IsAt(by.share, note.place, RoundingOf(fJob, note.place));
            };
            const auto givesAnother = [&](const Given& by) {  // it may have been computed in the first system before
                return !position.Agree(by.share, note.given, PointPart::kConfirmed) &&
                       !position.Agree(by.share, note.place, PointPart::kConfirmed);
            };
            return behind.contains(note.place.Nr) && std::ranges::any_of(GivenOf(note.place), hasPutItThere) &&
                   std::ranges::any_of(ComputedOf(note.place.Nr), givesAnother);
        };
        if (std::ranges::any_of(notes, isCorrected)) corrected << id;
    }
    return corrected;
}

std::vector<PointGivers::Given> PointGivers::ComputedOf(const QString& nr) {
    std::vector<Given> givers = GivenOf({nr});
    std::erase_if(givers, [&](const Given& by) { return !IsPutThere(by.share) || IsOfType(by.row, kTransformations); });
    return givers;
}

// Once it has moved its fit points anew, too, it has followed them: only what was corrected `since` counts.
QSet<QString> PointGivers::BehindFit(std::int64_t transformation, bool since) {
    const auto isAnew = [](const Given& given) { return given.row.isMovedAnew; };
    platform::Query fit(fJob,
                        "select Nr from DETAIL where Master = (select F3 from MASTER where ID = :task and "
                        "Type = 'TRF') and coalesce(Type, 0) <> -1 and json_extract(State, '$.fromJob.X[0]') = X");
    QSet<QString> behind;
    for (fit.Bind("task", transformation).Open(); !fit.Eof(); fit.Next()) {
        const QString nr = PktNrOf(fit.Text(u"Nr"));
        if (since || std::ranges::none_of(GivenOf({nr}), isAnew)) AddMeasured(nr, behind);
    }
    return behind;
}

// Also over other points.
void PointGivers::AddMeasured(const QString& nr, QSet<QString>& points) {
    for (const Given& by : ComputedOf(nr)) {
        points << nr;
        ForEachStart(by.row.task, [&](const Punkt& taken, bool) {
            if (points.contains(taken.Nr)) return;
            points << taken.Nr;
            AddMeasured(taken.Nr, points);
        });
    }
}

bool PointGivers::IsLevelled(const Punkt& point) {
    return std::ranges::any_of(GivenOf(point), [&](const Given& by) {
        return !kPointParts[kPartXY].IsIn(by.share) && kPointParts[kPartH].IsIn(by.share) &&
               kPointParts[kPartH].Agree(by.share, point, PointPart::kConfirmed);
    });
}

bool PointGivers::HasTypedHeight(std::int64_t point, const Punkt& place) {
    return std::ranges::any_of(WithoutRows(point), [&](const Share& typed) {
        return !typed.isGone && !kPointParts[kPartXY].IsIn(typed) && kPointParts[kPartH].IsIn(typed) &&
               kPointParts[kPartH].Agree(typed, place, PointPart::kConfirmed);
    });
}

bool PointGivers::HaveSighted(const StoredPoint& stored) {
    const std::vector<Row> rows = RowsOf(stored.Nr);  // which is read anew for each of them
    return std::ranges::any_of(rows, [&](const Row& row) {
        return row.table == u"DETAIL" && IsOfType(row, "'STN'") && LayersOf(stored, row.task).IsOwn(kPartXY);
    });
}

// What a transformation has moved is the same point.
std::vector<std::int64_t> PointGivers::OverNamesake(const Punkt& stored) {
    std::vector<std::int64_t> tasks;
    bool hasNamesake = false;
    for (const auto& [row, share] : GivenOf(stored)) {
        if (!kPointParts[kPartXY].IsIn(share) || share.isCleared || IsOfType(row, kMadeOfPoint)) continue;
        if (MayBeOne(share, stored))
            tasks.push_back(row.task);
        else
            hasNamesake = true;
    }
    if (!hasNamesake) tasks.clear();
    return tasks;
}

bool PointGivers::HaveMovedOn(const Punkt& stored) {
    const std::vector<Row>& rows = RowsOf(stored.Nr);
    return !rows.empty() && std::ranges::all_of(rows, [&](const Row& row) {
        if (row.table != u"DETAIL" || !IsOfType(row, "'STN'")) return false;
        platform::Query sight(fJob,
                              "select Nr, json_extract(State, '$.points.Nr[3]') as Former from DETAIL where ID = :id");
        sight.Bind("id", row.id).Open();
        const Share share = ShareOf(row);
        return !sight.Eof() && PktNrOf(sight.Text(u"Nr")) != PktNrOf(sight.Text(u"Former")) &&
               LieTogether(share, stored, RoundingOf(fJob, stored)) && share.kod == stored.kod;
    });
}

bool PointGivers::HasAdjusted(const StoredPoint& stored) {
    const PointPart& place = kPointParts[kPartXY];
    const double rounding = RoundingOf(fJob, stored);
    if (HasNetworkRole(fJob, stored.id)) {
        platform::Query results(fJob,
                                "select X + F1 as X, Y + F2 as Y, H from DETAIL where Nr = :nr and F2 is not null and "
                                "Master in (select ID from MASTER where Type = '+PT')");
        for (results.Bind("nr", stored.Nr).Open(); !results.Eof(); results.Next())
            if (place.IsAt(PointInRow(results), stored, rounding)) return true;
    }
    return std::ranges::any_of(GivenOf(stored), [&](const Given& given) {
        return given.share.layers[kPartXY] > 0 && place.IsAt(given.share, stored, rounding) &&
               IsOfType(given.row, "'PLG'");
    });
}

bool PointGivers::HasPlaced(const PointMaker& maker, const StoredPoint& stored, size_t part) {
    const std::int64_t own = maker.Given(stored.Nr).layers[part];
    const auto isLater = [&](const Share& other) { return kPointParts[part].IsIn(other) && other.layers[part] > own; };
    if (own <= 0 || std::ranges::any_of(WithoutRows(stored.id), isLater) ||
        std::ranges::any_of(GivenOf(stored), [&](const Given& other) {
            return isLater(other.share) && !IsOfType(other.row, kTransformations);
        }))
        return false;
    const std::int64_t task = RowOf(maker).task;
    QStringList starts;
    bool areUpToDate = true;  // or the result lies where they were
    ForEachStart(task, [&](const Punkt& taken, bool) {
        if (std::ranges::any_of(RowsOf(taken.Nr), [&](const Row& row) { return row.task == task; })) return;
        Punkt now{taken.Nr};
        areUpToDate &= !Points::FindIn(fJob, now) || kPointParts[kPartXY].Agree(taken, now, PointPart::kConfirmed);
        starts << taken.Nr;
    });
    return areUpToDate && HasMovedWith(starts, stored, part);
}

bool PointGivers::IsInMean(const PointMaker& maker, const StoredPoint& stored, size_t part) {
    const std::int64_t own = maker.Given(stored.Nr).layers[part];
    std::vector<Share> shares = WithoutRows(stored.id);
    for (const Given& by : GivenOf(stored)) shares.push_back(by.share);
    return std::ranges::count_if(shares, [&](const Share& share) {
               return kPointParts[part].IsIn(share) && share.layers[part] == own;
           }) > 1;
}

// The user may have corrected some points by a transformation of their own, but none into another system. A start that
// he has left, a control point, lies where the transformation found it. So do all once that was taken back, and the
// centre of a rotation, which that has put there.
bool PointGivers::HasMovedWith(const QStringList& starts, const Punkt& stored, size_t i) {
    const PointPart& part = kPointParts[i];
    return std::ranges::all_of(MovesOf(stored, i), [&](const Move& move) {
        const bool isBack = part.Agree(move.before, stored);
        return LieInTwoSystems(move.before, move.made) || std::ranges::any_of(starts, [&](const QString& nr) {
                   Punkt start{nr};
                   Points::FindIn(fJob, start);
                   return std::ranges::any_of(GivenOf(start), [&](const Given& by) {
                       const bool isLeft = part.Agree(SourceOf(by.row), start) && !part.Agree(by.share, start);
                       return by.row.task == move.task && (isBack || !isLeft);
                   });
               });
    });
}

bool PointGivers::CorrectsSights(const PointMaker& maker, const StoredPoint& stored) {
    return IsOfType(RowOf(maker), "'PLG'") && HaveSighted(stored);
}

bool PointGivers::IsCheck(const PointMaker& maker, const StoredPoint& stored) {
    const auto isPicket = [&](const Row& row) {
        return row.table != u"MASTER" && IsOfType(row, "'STN', 'TAH', 'NWR', 'DOM'");
    };
    const Row sight = RowOf(maker);
    if (!isPicket(sight) || !IsOfType(sight, "'STN', 'TAH'")) return false;
    const std::vector<Given> givers = GivenOf(stored);
    // A transformation has only moved what the sight itself had put there, and nobody else. Nor does a level place it.
    const bool hasPlaced =
        std::ranges::any_of(givers,
                            [&](const Given& own) { return own.row == sight && own.share.layers[kPartXY] > 0; }) &&
        std::ranges::none_of(WithoutRows(stored.id),
                             [](const Share& typed) { return kPointParts[kPartXY].IsIn(typed); });
    return std::ranges::any_of(givers, [&](const Given& other) {
        const bool isPlaced = kPointParts[kPartXY].IsIn(other.share) && !IsOfType(other.row, kTransformations);
        return !isPicket(other.row) && (isPlaced || !hasPlaced);
    });
}

bool PointGivers::HasHeightOfPlace(const Punkt& stored) {
    bool isGiven = false;
    const bool isMeasured = std::ranges::any_of(GivenOf(stored), [&](const Given& given) {
        const auto gives = [&](const PointPart& p) { return p.IsIn(given.share) && p.Agree(given.share, stored); };
        isGiven = isGiven || std::ranges::any_of(kPointParts, gives);
        return std::ranges::all_of(kPointParts, gives);
    });
    return isMeasured || !isGiven;
}

// Not what a renumbered row has left: that may be known by now.
static bool IsOfInstrument(const Share& share) { return share.isGone && !share.isDeleted && share.layers == Layers(); }

// Where only a height was levelled, the place is known. So may be that of a renumbered row, but not the height which it
// has measured there.
bool PointGivers::AwaitsTask(const StoredPoint& stored, size_t i, Transformations transformations) {
    const PointPart& part = kPointParts[i];
    const bool areGone = transformations == Transformations::AreGone;
    const std::vector<Given> givers = GivenOf(stored);
    const auto gives = [&](const Given& given) {
        const bool hasMoved = areGone && IsOfType(given.row, kTransformations) && SourceOf(given.row).Nr == stored.Nr;
        return part.IsIn(given.share) && !given.share.isCleared && !given.share.isCopied && !hasMoved;
    };
    if (std::ranges::any_of(givers, gives)) return false;
    std::vector<Punkt> places{stored};
    if (areGone)
        for (const Move& move : MovesOf(stored, i)) places.push_back(move.before);
    const auto hasLainThere = [&](const Punkt& measured) {
        return std::ranges::any_of(places, [&](const Punkt& place) { return part.Agree(measured, place); });
    };
    const auto isMeasured = [&](const Share& share) {
        const bool isOfSight = IsOfInstrument(share) || (i == kPartH && share.isGone && !share.isDeleted);
        return isOfSight && kPointParts[kPartXY].IsIn(share) && hasLainThere(share);
    };
    if (std::ranges::any_of(WithoutRows(stored.id), isMeasured)) return true;
    if (!areGone || givers.empty() || !HasTable(fJob, u"LAYERS")) return false;
    auto& find = fJob.Sql("select X, Y, H from LAYERS where Point = ?1 and Emptied = ?2");
    bool isNoted = false;
    for (find.Bind(1, stored.id).Bind(2, kPicket); find.Step();)
        isNoted |= hasLainThere({.X = find.Number(0), .Y = find.Number(1), .H = find.Number(2)});
    return isNoted;
}

bool PointGivers::IsLeftTo(const QString& station, const StoredPoint& stored, size_t part) {
    return AwaitsTask(stored, part, Transformations::AreGone) && HasMovedWith({station}, stored, part);
}

bool PointGivers::HasShownHeight(const StoredPoint& stored) {
    return stored.HasHeight() && std::ranges::any_of(WithoutRows(stored.id), [&](const Share& share) {
               const bool isLevelled = !kPointParts[kPartXY].IsIn(share);
               return IsOfInstrument(share) && isLevelled && kPointParts[kPartH].Agree(share, stored);
           });
}

bool PointGivers::IsTurningPoint(const Punkt& stored) {
    const auto gives = [&](const Given& given) { return kPointParts[kPartH].Agree(given.share, stored); };
    if (std::ranges::none_of(GivenOf(stored), gives)) return false;
    auto& sights = fJob.Sql(
        "select min(case M.Type when 'NWK' then coalesce(D.NR2, '') not like 'Po%redni' "
        "                       else coalesce(instr(D.State, '\"proposedNr\"'), 0) > 0 and "
        "                            case M.Type when 'NWT' then D.F3 else D.F6 end is null end) "
        "from DETAIL D join MASTER M on M.ID = D.Master where D.Nr1 = ?1 and M.Type in ('NWT', 'NWP', 'NWK') "
        "and (M.Type <> 'NWT' or coalesce(D.F2, D.F3) is not null)");  // a line may only begin there
    const bool isTurningPoint = sights.Bind(1, QStringView(stored.Nr)).Step() && sights.Integer(0) != 0;
    sights.Reset();
    return isTurningPoint;
}

QStringList PointGivers::WithGone() {
    QStringList numbers;
    if (!HasTable(fJob, u"LAYERS")) return numbers;
    platform::Query gone(fJob,
                         "select Nr from POINTS where rowid in (select Point from LAYERS where Emptied = :gone) "
                         "order by NrNum, Nr");
    for (gone.Bind("gone", kNobodys).Open(); !gone.Eof(); gone.Next()) numbers << gone.Text(u"Nr");
    return numbers;
}

bool PointGivers::IsOfType(const Row& row, const QByteArray& types) {
    platform::Query task(fJob, "select 1 from MASTER where ID = :task and Type in (" + types + ")");
    task.Bind("task", row.task).Open();
    return !task.Eof();
}

std::vector<Share> PointGivers::WithoutRows(std::int64_t point, std::int64_t emptied) {
    std::vector<Share> shares;
    if (!HasTable(fJob, u"LAYERS")) return shares;
    auto& find = fJob.Sql("select X, Y, H, Code, Position, Height, Emptied from LAYERS where Point = ?1");
    for (find.Bind(1, point); find.Step();) {
        if (find.Integer(6) <= kCame) continue;
        Share share{{{}, find.Number(0), find.Number(1), find.Number(2), find.Text(3)},
                    {find.Integer(4), find.Integer(5)}};
        share.isDeleted = find.Integer(6) == kDeleted;
        share.isGone =
            !find.IsNull(6) && (share.isDeleted || find.Integer(6) == kNobodys || find.Integer(6) == emptied);
        shares.push_back(share);
    }
    return shares;
}

void PointGivers::Leave(std::int64_t point, const Share& share, std::optional<std::int64_t> emptied) {
    fJob.Writing();
    if (!HasTable(fJob, u"LAYERS")) {
        fJob.Execute(
            "create table LAYERS (Point int, X real, Y real, H real, Code text, Position int, Height int, Emptied "
            "int)");
        fJob.Execute("create index LayersOfPoint on LAYERS (Point)");
    }
    fJob.Sql("insert into LAYERS values (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8)")
        .Bind(1, point)
        .Bind(2, share.X)
        .Bind(3, share.Y)
        .Bind(4, share.H)
        .Bind(5, QStringView(share.kod))
        .Bind(6, share.layers[0])
        .Bind(7, share.layers[1])
        .Bind(8, emptied ? platform::Value(*emptied) : platform::Value())
        .Run();
}

void PointStarts::Add(const Punkt& start, const QString& result) {
    fStarts[result] << QJsonArray{start.Nr, start.X, start.Y, start.H};
}

QString PointStarts::Of(const QString& result) const {
    QJsonArray starts = fStarts.value({});
    for (const QJsonValue& own : fStarts.value(result)) starts << own;
    if (starts.isEmpty()) return {};
    return QString::fromUtf8(QJsonDocument(starts).toJson(QJsonDocument::Compact));
}

static Punkt StartIn(const platform::Query& taken) { return PointInRow(taken, PktNrOf(taken.Text(u"Nr"))); }

PointStarts PointGivers::StartsOf(std::int64_t task) {
    PointStarts starts;
    AddStartsOfAll(task, starts);
    AddOwnStarts(task, starts);
    return starts;
}

void PointGivers::ForEachStart(std::int64_t task, const std::function<void(const Punkt& start, bool isStation)>& look) {
    QByteArrayList known{
        "select State, N1 as Nr, X1 as X, Y1 as Y, H1 as H, Type in ('STN', 'TAH', 'NWR') as IsStation from MASTER "
        "where ID = :task"};
    for (const char* digit : {"2", "3", "4"})
        known << QByteArray("select State, N#, X#, Y#, H#, 0 from MASTER where ID = :task").replace("#", digit);
    known << "select d.State, d.Nr, d.X, d.Y, d.H, 0 from MASTER m join DETAIL d on d.Master = m.ID where m.ID = :task "
             "and iif(m.Type = 'STN', d.Type = 1, m.Type in ('PLG', 'BUS', 'FST', 'FS3', 'SRD'))";
    platform::Query taken(fJob, known.join(" union all "));
    for (taken.Bind("task", task).Open(); !taken.Eof(); taken.Next()) {
        const Punkt start = StartIn(taken);
        const auto isStart = [&](const Share& result) { return result.Nr == start.Nr; };
        if (!start.Nr.isEmpty() && std::ranges::none_of(PointsIn(taken.Text(u"State")), isStart))
            look(start, taken.Integer(u"IsStation") != 0);
    }
}

// What a station of known height looks back to only orients it.
void PointGivers::AddStartsOfAll(std::int64_t task, PointStarts& starts) {
    bool hasHeight = false;
    ForEachStart(task, [&](Punkt start, bool isStation) {
        if (hasHeight) start.H = 0;
        starts.Add(start);
        hasHeight = hasHeight || isStation;
    });
    platform::Query divided(fJob, "select Str from AREA where Master = :task");
    QStringList corners;
    for (divided.Bind("task", task).Open(); !divided.Eof(); divided.Next())
        ReadPointList(divided.Text(u"Str"), corners);
    for (const QString& nr : corners)
        if (Punkt corner{nr}; Points::FindIn(fJob, corner)) starts.Add({nr, corner.X, corner.Y});
}

// Of tasks whose rows each make a new point of known ones: a transformation, say.
void PointGivers::AddOwnStarts(std::int64_t task, PointStarts& starts) {
    platform::Query rows(fJob,
                         "with Row as (select d.*, m.Type as Kind from MASTER m join DETAIL d on d.Master = m.ID where "
                         "             m.ID = :task) "
                         "select State, Nr, X, Y, H from Row where Kind = 'PXY' or "
                         "       Kind in ('TRF', 'TRU') and F4 is null union all "
                         "select State, Nr1, F1, F2, F6 from Row where Kind = 'PXY'");
    for (rows.Bind("task", task).Open(); !rows.Eof(); rows.Next())
        for (const Share& result : PointsIn(rows.Text(u"State"))) starts.Add(StartIn(rows), result.Nr);
    platform::Query header(fJob, "select State from MASTER where ID = :task");
    for (header.Bind("task", task).Open(); !header.Eof(); header.Next())  // a new task has none yet
        for (const auto& [before, now] : MovedPointsIn(header.Text(u"State")))
            if (before.Nr != now.Nr) starts.Add(before, now.Nr);
}

std::int64_t PointGivers::Empty(platform::Table& task) {
    if (!fieldor::StateOf(task, kEmptied).isValid()) SetStateOf(task, kEmptied, qint64(NewLayer()));
    return fieldor::StateOf(task, kEmptied).toLongLong();
}

// Under another number it stays rounded.
void PointGivers::Forget(std::int64_t point) {
    if (HasTable(fJob, u"LAYERS"))
        fJob.Sql("delete from LAYERS where Point = ?1 and Emptied is not ?2").Bind(1, point).Bind(2, kRounded).Run();
}

// Another transformation may have moved it on.
bool PointGivers::IsCorrected(const StoredPoint& stored, std::int64_t task) {
    std::vector<Punkt> places{stored};
    for (const Move& move : MovesOf(stored, kPartXY)) places.push_back(move.before);
    return std::ranges::any_of(places, [&](const Punkt& place) {
        return IsNoted(stored.id, {.X = place.X, .Y = place.Y, .H = double(task)}, kCorrected);
    });
}

void PointGivers::ForgetCorrected(std::int64_t point, std::int64_t task, const QString& former) {
    if (!HasTable(fJob, u"LAYERS")) return;
    fJob.Writing();
    fJob.Sql("delete from LAYERS where Point = ?1 and Emptied = ?2 and H = ?3 and Code = ?4")
        .Bind(1, point)
        .Bind(2, kCorrected)
        .Bind(3, task)
        .Bind(4, QStringView(former))
        .Run();
}

bool PointGivers::IsNoted(std::int64_t point, const Punkt& place, std::int64_t as) {
    if (!HasTable(fJob, u"LAYERS")) return false;
    auto& find = fJob.Sql("select 1 from LAYERS where Point = ?1 and Emptied = ?2 and X = ?3 and Y = ?4 and H = ?5");
    const bool isNoted = find.Bind(1, point).Bind(2, as).Bind(3, place.X).Bind(4, place.Y).Bind(5, place.H).Step();
    find.Reset();
    return isNoted;
}

QString PointGivers::UsersCode(std::int64_t point) {
    if (!HasTable(fJob, u"LAYERS")) return {};
    auto& find = fJob.Sql("select Code from LAYERS where Point = ?1 and Emptied = ?2 order by rowid desc limit 1");
    const QString code = find.Bind(1, point).Bind(2, kCoded).Step() ? find.Text(0) : QString();
    find.Reset();
    return code;
}

bool PointGivers::IsRecoded(std::int64_t point, const QString& code) {
    if (code.isEmpty() || !HasTable(fJob, u"LAYERS")) return false;
    auto& find = fJob.Sql("select 1 from LAYERS where Point = ?1 and Emptied = ?2 and Code = ?3");
    const bool isRecoded = find.Bind(1, point).Bind(2, kRecoded).Bind(3, QStringView(code)).Step();
    find.Reset();
    return isRecoded;
}

// Not as deleted rows have left it.
Punkt PointGivers::KnownBefore(std::int64_t point) {
    Punkt known;
    if (!HasTable(fJob, u"LAYERS")) return known;
    auto& find = fJob.Sql(
        "select X, Y, H, Emptied from LAYERS where Point = ?1 and coalesce(Emptied, ?2) = ?2 "
        "order by Emptied is null, rowid");
    std::vector<Punkt> left;
    for (find.Bind(1, point).Bind(2, kLeft); find.Step();) {
        const Punkt place{{}, find.Number(0), find.Number(1), find.Number(2)};
        if (!find.IsNull(3)) left.push_back(place);
        for (const PointPart& part : kPointParts)
            if (part.IsIn(place) && std::ranges::none_of(left, [&](const Punkt& p) { return part.Agree(p, place); }))
                part.Copy(place, known);
    }
    return known;
}

QString PointGivers::CodeWithout(const StoredPoint& stored, const Punkt& gone) {
    if (stored.kod != gone.kod) return stored.kod;  // the user has given it another one since
    QString code = UsersCode(stored.id);
    if (!code.isEmpty()) return code;
    for (const auto& [row, share] : GivenOf(stored)) code = share.kod;
    return code;
}

void PointGivers::ForgetGone(const PointMaker& maker, std::int64_t point, size_t fromPart) {
    if (!HasTable(fJob, u"LAYERS")) return;  // a transformation is gone without a note
    fJob.Writing();
    fJob.Sql(QByteArray(fromPart == kPartXY ? "delete from LAYERS" : "update LAYERS set H = 0") +
             " where Point = ?1 and Emptied in (?2, ?3, ?4)")
        .Bind(1, point)
        .Bind(2, kNobodys)
        .Bind(3, kDeleted)
        .Bind(4, WhenEmptied(maker))
        .Run();
}

}  // namespace fieldor
