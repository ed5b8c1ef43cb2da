#include "APPS/Fieldor/core/points/PointGivers.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <algorithm>

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointStarts.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

// Tasks that store under the number of a point what they have made of it.
constexpr char kMadeOfPoint[] = "'SRD', 'PXY', 'TRF', 'TRU', 'RZT', 'RZL', 'RZK'";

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
    std::vector<Share> others = fNotes.WithoutRows(stored.id, PointNotes::WhenEmptied(maker));
    const auto add = [&](const Row& row, const Share& share) {
        if (!Gives(share, stored)) return;
        others.push_back(share);
        others.back().isEarlier = row.task < own.task;
        if (!row.moved.Nr.isEmpty()) others.back().kod = stored.kod;  // moving it has left that alone
        if (transformations != Transformations::AreGone || !IsTransformation(row)) return;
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
    std::ranges::copy(fNotes.WithoutRows(stored.id), std::back_inserter(shares));
    return {given, PointLayers(stored.id, given, {}, std::move(shares), RoundingOf(fJob, stored)).Found()};
}

// Not one that a transformation has given from a point of another number.
static bool IsMadeOf(const Punkt& point, PointGivers& givers, const PointGivers::Row& row) {
    return givers.IsOfType(row, kMadeOfPoint) && (!givers.IsTransformation(row) || givers.SourceOf(row).Nr == point.Nr);
}

Punkt PointGivers::WithoutTask(const StoredPoint& stored, std::int64_t task, const Punkt& known) {
    std::vector<Share> others = fNotes.WithoutRows(stored.id), all = others, laterOnes;
    bool isGiven = false;
    for (const auto& [row, share] : GivenOf(stored)) {
        all.push_back(share);
        isGiven |= row.task == task;
        if (row.task < task) others.push_back(share);
        if (row.task > task && IsPutThere(share) && !IsMadeOf(stored, *this, row)) laterOnes.push_back(share);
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
        return part.IsIn(given.share) && given.share.layers[i] >= 0 && !IsTransformation(given.row);
    };
    return std::ranges::any_of(GivenOf(stored), computes) && !part.IsIn(OriginOf(stored).others) &&
           std::ranges::none_of(fNotes.WithoutRows(stored.id), [&](const Share& share) {
               return !share.isGone && part.IsIn(share) && part.Agree(share, stored);
           });
}

PointLayers PointGivers::LayersOf(const StoredPoint& stored, std::int64_t task, size_t part) {
    Share own;
    std::vector<Share> others = fNotes.WithoutRows(stored.id);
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

Punkt PointGivers::SourceOf(const Row& row) {
    if (row.table != u"DETAIL") return row.before;
    platform::Query source(fJob, "select Nr, X, Y, H from DETAIL where ID = :id");
    source.Bind("id", row.id).Open();
    return source.Eof() ? Punkt() : PointInRow(source, PktNrOf(source.Text(u"Nr")));
}

bool PointGivers::IsLevelled(const Punkt& point) {
    return std::ranges::any_of(GivenOf(point), [&](const Given& by) {
        return !kPointParts[kPartXY].IsIn(by.share) && kPointParts[kPartH].IsIn(by.share) &&
               kPointParts[kPartH].Agree(by.share, point, PointPart::kConfirmed);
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

// Its results are yet to follow.
static bool HasFormerStart(platform::Database& job, std::int64_t task) {
    bool hasMoved = false;
    ForEachStart(job, task, [&](const Punkt& taken, bool) {
        Punkt now{taken.Nr};
        hasMoved = hasMoved || (Points::FindIn(job, now) && LieApart(taken, now));
    });
    return hasMoved;
}

bool PointGivers::HaveMeasured(const Punkt& place, const Punkt& now, const Row* except) {
    return std::ranges::any_of(GivenOf(now), [&](const Given& by) {
        if (except && by.row == *except) return false;
        return kPointParts[kPartXY].IsIn(by.share) && !by.share.isCleared && !by.share.isCopied &&
               !LieApart(by.share, place) && LieApart(by.share, now) && !IsOfType(by.row, kMadeOfPoint) &&
               !HasFormerStart(fJob, by.row.task);
    });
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

bool PointGivers::IsInMean(const PointMaker& maker, const StoredPoint& stored, size_t part) {
    const std::int64_t own = maker.Given(stored.Nr).layers[part];
    std::vector<Share> shares = fNotes.WithoutRows(stored.id);
    for (const Given& by : GivenOf(stored)) shares.push_back(by.share);
    return std::ranges::count_if(shares, [&](const Share& share) {
               return kPointParts[part].IsIn(share) && share.layers[part] == own;
           }) > 1;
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
        std::ranges::none_of(fNotes.WithoutRows(stored.id),
                             [](const Share& typed) { return kPointParts[kPartXY].IsIn(typed); });
    return std::ranges::any_of(givers, [&](const Given& other) {
        const bool isPlaced = kPointParts[kPartXY].IsIn(other.share) && !IsTransformation(other.row);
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

// They bring known points into the system of the job, as well as computed ones.
bool PointGivers::IsTransformation(const Row& row) { return IsOfType(row, "'TRF', 'TRU'"); }

bool PointGivers::IsOfType(const Row& row, const QByteArray& types) {
    platform::Query task(fJob, "select 1 from MASTER where ID = :task and Type in (" + types + ")");
    task.Bind("task", row.task).Open();
    return !task.Eof();
}

QString PointGivers::CodeWithout(const StoredPoint& stored, const Punkt& gone) {
    if (stored.kod != gone.kod) return stored.kod;  // the user has given it another one since
    QString code = fNotes.UsersCode(stored.id);
    if (!code.isEmpty()) return code;
    for (const auto& [row, share] : GivenOf(stored)) code = share.kod;
    return code;
}

}  // namespace fieldor
