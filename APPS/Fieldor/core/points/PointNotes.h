#pragma once
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "PLATFORM/data/Database.h"

namespace fieldor {

// What is noted of a point beside the rows that give it: the table LAYERS.
class PointNotes {
public:
    explicit PointNotes(platform::Database& job) : fJob(job) {}

    // Why it is noted, in the column Emptied. Layers that others than tasks have put there have nothing in it. Those of
    // a table that has been emptied have the time of that (see Empty).
    enum Why : std::int64_t {
        kNobodys = 0,   // a layer whose row has another number now, or that only an instrument has computed
        kDeleted = -1,  // a layer of a deleted task
        // These are no layers:
        kCame = -2,     // where the point lay when it came from another job with the rows that give it
        kLeft = -3,     // where deleted rows have left it. The code is what they have started from
        kCoded = -4,    // only the code that the user had given it before a result brought its own
        kMoved = -5,    // like kLeft, where a deleted task has transformed it without a row: nobody takes its place
        kRounded = -6,  // see NoteRounded
        kPicket = -7,   // where an instrument had it, until a transformation moved it or another point took its number
        kRecoded = -8,  // only the code of deleted rows, for which the user had given the point another one
        // Where a transformation has put it, and the data of a task were corrected since, or where it lay when that was
        // not computed. The height is the key of that task, the code what it had given before.
        kCorrected = -9,
        // Like kMoved, where a network has put it whose results were deleted. In place of the layers: the key before
        // which its observations were entered (0: a traverse was adjusted by itself), and their state then. Older jobs
        // lack both.
        kAdjusted = -10,
        // Where an auxiliary base has the point that tasks or plots meant by this number until this one got it.
        kHidden = -11,
    };
    static constexpr char kWithStarts[] = "(-3, -5, -10)";  // those whose code is what they have started from
    void Leave(std::int64_t point, const Share& share, std::optional<std::int64_t> why = {});
    void Forget(std::int64_t point);
    void ForgetCorrected(std::int64_t point, std::int64_t task, const QString& former);

    std::int64_t Empty(platform::Table& task);  // marks it, so that its new rows find what former ones have left
    static std::int64_t WhenEmptied(const PointMaker& maker);
    void ForgetGone(const PointMaker& maker, std::int64_t point, size_t fromPart);

    // The layers that no row gives. Those of a table that was `emptied` then are gone, too.
    std::vector<Share> WithoutRows(std::int64_t point, std::int64_t emptied = kNobodys);
    bool IsNoted(std::int64_t point, const Punkt& place, std::int64_t why);
    bool HasCome(std::int64_t point, const Punkt& from) { return IsNoted(point, from, kCame); }
    // The height was typed over that of a task, whose position has stayed.
    bool HasTypedHeight(std::int64_t point, const Punkt& place);
    bool HasShownHeight(const StoredPoint& stored);           // a level, whose line is yet to be computed
    QString UsersCode(std::int64_t point);                    // the last one that was noted
    bool IsRecoded(std::int64_t point, const QString& code);  // see kRecoded
    Punkt KnownBefore(std::int64_t point);  // where others had put it; nothing: only results have given it
    QStringList WithGone();                 // the numbers of all points that rows or an instrument have left

private:
    platform::Database& fJob;
};

// Not what a renumbered row has left: that may be known by now.
inline bool IsOfInstrument(const Share& share) { return share.isGone && !share.isDeleted && share.layers == Layers(); }

}  // namespace fieldor
