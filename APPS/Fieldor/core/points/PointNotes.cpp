/*
 * Stores and queries the rows of the table LAYERS, in which the column Emptied decides how the
 * others are read: X, Y and H may be a place, while in a correction note H is the key of a task.
 * Leave writes the rows and creates the table with the first of them, so the methods that read or
 * delete test for it and treat a job without it as one where nothing is noted. Empty stamps a task
 * with a key, and WithoutRows and ForgetGone use that key to find the layers its former rows have
 * left.
 */
#include "APPS/Fieldor/core/points/PointNotes.h"

#include <algorithm>

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

// Adds a row and keeps the earlier ones, except for kAdjusted. Without `why` the column Emptied
// becomes null, which the queries below tell apart from kNobodys, a real zero.
void PointNotes::Leave(std::int64_t point, const Share& share, std::optional<std::int64_t> why) {
    fJob.Writing();
    if (!HasTable(fJob, u"LAYERS")) {
        fJob.Execute(
            "create table LAYERS (Point int, X real, Y real, H real, Code text, Position int, Height int, Emptied "
            "int)");
        fJob.Execute("create index LayersOfPoint on LAYERS (Point)");
    }
    // The third condition pairs like with like: a note with a height replaces the former one that
    // has a height, and a note without one leaves that alone.
    if (why == kAdjusted)  // the same network has confirmed it since, from where its fixed points lie now
        fJob.Sql("delete from LAYERS where Point = ?1 and Emptied = ?2 and (H = 0) = ?3")
            .Bind(1, point)
            .Bind(2, kAdjusted)
            .Bind(3, std::int64_t(!share.HasHeight()))
            .Run();
    fJob.Sql("insert into LAYERS values (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?8)")
        .Bind(1, point)
        .Bind(2, share.X)
        .Bind(3, share.Y)
        .Bind(4, share.H)
        .Bind(5, QStringView(share.kod))
        .Bind(6, share.layers[0])
        .Bind(7, share.layers[1])
        .Bind(8, why ? platform::Value(*why) : platform::Value())
        .Run();
}

// A null in Emptied gives a share that is not gone, 0 one that is gone, and -1 one that is both
// gone and deleted. A layer stamped 57 is gone only when `emptied` is 57; otherwise it is returned
// as still standing.
std::vector<Share> PointNotes::WithoutRows(std::int64_t point, std::int64_t emptied) {
    std::vector<Share> shares;
    if (!HasTable(fJob, u"LAYERS")) return shares;
    auto& find = fJob.Sql("select X, Y, H, Code, Position, Height, Emptied from LAYERS where Point = ?1");
    for (find.Bind(1, point); find.Step();) {
        // The reasons from kCame downwards are notes and no layers, and some keep other things in
        // H and Code, so they must not come out as places.
        if (find.Integer(6) <= kCame) continue;
        Share share{{{}, find.Number(0), find.Number(1), find.Number(2), find.Text(3)},
                    {find.Integer(4), find.Integer(5)}};
        share.isDeleted = find.Integer(6) == kDeleted;
        // The test for null comes first, since a layer without a reason must not pass for
        // kNobodys.
        share.isGone =
            !find.IsNull(6) && (share.isDeleted || find.Integer(6) == kNobodys || find.Integer(6) == emptied);
        shares.push_back(share);
    }
    return shares;
}

// A typed height shows as a layer that has a height but no position and is not gone. It must also
// agree with `place` within kConfirmed, so a height that was replaced since doesn't count.
bool PointNotes::HasTypedHeight(std::int64_t point, const Punkt& place) {
    return std::ranges::any_of(WithoutRows(point), [&](const Share& typed) {
        return !typed.isGone && !kPointParts[kPartXY].IsIn(typed) && kPointParts[kPartH].IsIn(typed) &&
               kPointParts[kPartH].Agree(typed, place, PointPart::kConfirmed);
    });
}

bool PointNotes::HasShownHeight(const StoredPoint& stored) {
    return stored.HasHeight() && std::ranges::any_of(WithoutRows(stored.id), [&](const Share& share) {
               const bool isLevelled = !kPointParts[kPartXY].IsIn(share);
               return IsOfInstrument(share) && isLevelled && kPointParts[kPartH].Agree(share, stored);
           });
}

QStringList PointNotes::WithGone() {
    QStringList numbers;
    if (!HasTable(fJob, u"LAYERS")) return numbers;
    platform::Query gone(fJob,
                         "select Nr from POINTS where rowid in (select Point from LAYERS where Emptied = :gone) "
                         "order by NrNum, Nr");
    for (gone.Bind("gone", kNobodys).Open(); !gone.Eof(); gone.Next()) numbers << gone.Text(u"Nr");
    return numbers;
}

constexpr char kEmptied[] = "emptied";  // kept with a task: when its table was

// A task that was never emptied has no such state, and the invalid value converts to 0. That
// equals kNobodys, so callers can pass the result on without a case of its own.
std::int64_t PointNotes::WhenEmptied(const PointMaker& maker) {
    return fieldor::StateOf(maker.Task(), kEmptied).toLongLong();
}

// The key is set once and then kept, so emptying the same task again still finds the layers noted
// under the first key.
std::int64_t PointNotes::Empty(platform::Table& task) {
    if (!fieldor::StateOf(task, kEmptied).isValid()) SetStateOf(task, kEmptied, qint64(NewLayer()));
    return fieldor::StateOf(task, kEmptied).toLongLong();
}

// Under another number it stays rounded.
void PointNotes::Forget(std::int64_t point) {
    // "is not" also holds for null, where "<>" would yield null and leave the layers without a
    // reason behind.
    if (HasTable(fJob, u"LAYERS"))
        fJob.Sql("delete from LAYERS where Point = ?1 and Emptied is not ?2").Bind(1, point).Bind(2, kRounded).Run();
}

// All four conditions are needed: a point can have correction notes of several tasks, told apart
// by the key in H and the former code.
void PointNotes::ForgetCorrected(std::int64_t point, std::int64_t task, const QString& former) {
    if (!HasTable(fJob, u"LAYERS")) return;
    fJob.Writing();
    fJob.Sql("delete from LAYERS where Point = ?1 and Emptied = ?2 and H = ?3 and Code = ?4")
        .Bind(1, point)
        .Bind(2, kCorrected)
        .Bind(3, task)
        .Bind(4, QStringView(former))
        .Run();
}

// The coordinates are compared exactly, without a tolerance, so `place` must carry the very
// numbers that were noted.
bool PointNotes::IsNoted(std::int64_t point, const Punkt& place, std::int64_t why) {
    if (!HasTable(fJob, u"LAYERS")) return false;
    auto& find = fJob.Sql("select 1 from LAYERS where Point = ?1 and Emptied = ?2 and X = ?3 and Y = ?4 and H = ?5");
    const bool isNoted = find.Bind(1, point).Bind(2, why).Bind(3, place.X).Bind(4, place.Y).Bind(5, place.H).Step();
    // Only one row is fetched, so the statement is reset here rather than left in the middle of
    // its result.
    find.Reset();
    return isNoted;
}

QString PointNotes::UsersCode(std::int64_t point) {
    if (!HasTable(fJob, u"LAYERS")) return {};
    // Leave doesn't replace older notes of this kind, so the highest rowid picks the latest.
    auto& find = fJob.Sql("select Code from LAYERS where Point = ?1 and Emptied = ?2 order by rowid desc limit 1");
    const QString code = find.Bind(1, point).Bind(2, kCoded).Step() ? find.Text(0) : QString();
    find.Reset();
    return code;
}

bool PointNotes::IsRecoded(std::int64_t point, const QString& code) {
    // An empty code is no evidence, though it could equal an empty one in a note.
    if (code.isEmpty() || !HasTable(fJob, u"LAYERS")) return false;
    auto& find = fJob.Sql("select 1 from LAYERS where Point = ?1 and Emptied = ?2 and Code = ?3");
    const bool isRecoded = find.Bind(1, point).Bind(2, kRecoded).Bind(3, QStringView(code)).Step();
    find.Reset();
    return isRecoded;
}

// Not as deleted rows have left it.
Punkt PointNotes::KnownBefore(std::int64_t point) {
    Punkt known;
    if (!HasTable(fJob, u"LAYERS")) return known;
    // The places left by deleted rows sort first, so `left` is complete before the first layer
    // without a reason is compared with it.
    auto& find = fJob.Sql(
        "select X, Y, H, Emptied from LAYERS where Point = ?1 and coalesce(Emptied, ?2) = ?2 "
        "order by Emptied is null, rowid");
    std::vector<Punkt> left;
    for (find.Bind(1, point).Bind(2, kLeft); find.Step();) {
        const Punkt place{{}, find.Number(0), find.Number(1), find.Number(2)};
        if (!find.IsNull(3)) left.push_back(place);
        // Position and height are judged apart and may come from different layers, the later one
        // winning. If deleted rows left the height 102.50 and the layers have 101.00 and then
        // 102.50, the last agrees with what was left and 101.00 stays. A place in `left` agrees
        // with itself, so it is never copied.
        for (const PointPart& part : kPointParts)
            if (part.IsIn(place) && std::ranges::none_of(left, [&](const Punkt& p) { return part.Agree(p, place); }))
                part.Copy(place, known);
    }
    return known;
}

// From the position on, the whole rows go. When only the height is replaced, H becomes 0, which
// stands for no height, and the position in the same row remains available.
void PointNotes::ForgetGone(const PointMaker& maker, std::int64_t point, size_t fromPart) {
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
