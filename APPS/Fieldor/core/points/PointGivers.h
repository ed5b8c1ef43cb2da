#pragma once
#include <QHash>
#include <QJsonArray>
#include <QSet>
#include <vector>

#include "APPS/Fieldor/core/points/PointLayers.h"

namespace fieldor {

// With its key in the job. 0: it isn't there.
struct StoredPoint : Punkt {
    std::int64_t id = 0;
};

// The known points from which a task has measured its results, as it has taken them over.
class PointStarts {
public:
    void Add(const Punkt& start, const QString& result = {});  // without one: of all
    QString Of(const QString& result) const;                   // [[Nr, X, Y, H], ...]

private:
    QHash<QString, QJsonArray> fStarts;
};

// The tasks and their rows by the numbers of the points that they give.
class PointGivers {
public:
    explicit PointGivers(platform::Database& job) : fJob(job) {}

    void Add(const PointMaker& maker, const QString& nr);
    bool IsGiven(const QString& nr, std::optional<size_t> part = {});

    enum class Transformations { Count, AreGone };  // those that have moved the point in its place
    PointLayers LayersOf(const PointMaker& maker, const StoredPoint& stored,
                         Transformations transformations = Transformations::Count);
    struct Origin {
        Punkt given;   // what the tasks give of the point, as it is stored
        Punkt others;  // of that, what others have put there instead
    };
    Origin OriginOf(const StoredPoint& stored);
    // What it would be if the task gave nothing. Later ones may start from what it gives: they count only for what is
    // `known` and no earlier one gives. What was typed since stays, and `known` what nobody else has ever given.
    Punkt WithoutTask(const StoredPoint& stored, std::int64_t task, const Punkt& known);
    bool HaveComputed(const StoredPoint& stored, size_t part);
    // With what the task has given last.
    PointLayers LayersOf(const StoredPoint& stored, std::int64_t task, size_t part = kPartXY);
    bool IsMeanWith(const Punkt& stored, const Punkt& given);  // a task has put it in the place of `given`
    // Where a transformation found it, if one has put it where it lies now. Only the parts that `stored` knows count.
    Punkt BeforeTransformed(const Punkt& stored);
    // The transformations that have brought this part of the point to where it lies now, the last one first.
    struct Move {
        std::int64_t task;
        Punkt before, made;
    };
    std::vector<Move> MovesOf(const Punkt& stored, size_t part);
    // Where one has put it from a distant system, wherever it lies there now.
    Punkt MovedTo(const Punkt& stored);
    // The known points of a task that a transformation has moved in their place between distant systems, as it found
    // them. Some may lie in the first system again, since the user has corrected them there. Control points may never
    // have left it, since he was asked: these lie exactly where it found them.
    struct MovedStarts {
        std::vector<Punkt> back, moved;
        bool isCorrected = false;  // one of those that are back, or a measurement to which it was fitted
        bool AreBack() const { return isCorrected && moved.empty(); }
    };
    MovedStarts StartsMovedInPlace(std::int64_t task);
    bool HasMovedAnew(const QString& nr, std::int64_t transformation);  // in its place, and not from where it was first
    bool HasMovedStart(std::int64_t task, std::int64_t transformation);  // a known point of the task, or was to
    // A known point of the task was corrected since a transformation has moved it and this point in their place.
    bool HasCorrectedStart(const PointMaker& maker, const Punkt& stored);
    // A known point was corrected in the system into which a transformation has moved it. If that was fitted to points
    // measured from there, it has taken over a part of the error: where the point lay before. Nothing: it hasn't.
    Punkt BeforeSpoiltFit(const Punkt& stored);
    // The same of points that moved when the readings of their tasks were corrected: where the known points lay from
    // which the fit was measured.
    std::vector<Punkt> BeforeCorrectedFit(const QSet<QString>& moved);
    bool HaveSighted(const StoredPoint& stored);
    bool IsLevelled(const Punkt& point);  // a task that knows no positions gives its height
    // It was typed over that of a task, whose position has stayed.
    bool HasTypedHeight(std::int64_t point, const Punkt& place);
    std::vector<std::int64_t> OverNamesake(const Punkt& stored);
    bool HasAdjusted(const StoredPoint& stored);  // a network or a traverse, and nobody has moved it since
    // The result is a picket, and the point none: a traverse or a division has given it, say.
    bool IsCheck(const PointMaker& maker, const StoredPoint& stored);
    // One row has given its position and its height, or it has come with both, as from a file.
    bool HasHeightOfPlace(const Punkt& stored);
    // Only sights of stations have given the point as it is, and these have other numbers by now: a forgotten one was
    // put in.
    bool HaveMovedOn(const Punkt& stored);
    // The result has put the point there, and nobody else since. Transformations only move it in its place, together
    // with what the task starts from.
    bool HasPlaced(const PointMaker& maker, const StoredPoint& stored, size_t part = kPartXY);
    // Others were averaged with the result, before a transformation has moved the point, say.
    bool IsInMean(const PointMaker& maker, const StoredPoint& stored, size_t part);
    // The result is that of a traverse, and only sights of stations have put the point where it lies.
    bool CorrectsSights(const PointMaker& maker, const StoredPoint& stored);
    // It only stands in until a task gives it. One that has moved it in its place has settled where it lies.
    bool AwaitsTask(const StoredPoint& stored, size_t part, Transformations transformations = Transformations::Count);
    // Nobody but an instrument and transformations of all points, also of the station, has put the picket there.
    bool IsLeftTo(const QString& station, const StoredPoint& stored, size_t part);
    bool HasShownHeight(const StoredPoint& stored);  // a level, whose line is yet to be computed
    bool IsTurningPoint(const Punkt& stored);        // levelling lines have given its height, and not beside the line
    QStringList WithGone();                          // the numbers of all points that rows or an instrument have left

    // What is noted of a point beside the rows that give it stands in the table LAYERS, and why in its column Emptied.
    // Layers that others than tasks have put there have nothing in it. Those of a table that has been emptied have the
    // time of that (see Empty).
    enum Noted : std::int64_t {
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
    };
    void Leave(std::int64_t point, const Share& share, std::optional<std::int64_t> emptied = {});
    PointStarts StartsOf(std::int64_t task);
    std::int64_t Empty(platform::Table& task);  // marks it, so that its new rows find what former ones have left
    void ForgetGone(const PointMaker& maker, std::int64_t point, size_t fromPart);
    void Forget(std::int64_t point);
    bool IsCorrected(const StoredPoint& stored, std::int64_t task);  // see kCorrected
    void ForgetCorrected(std::int64_t point, std::int64_t task, const QString& former);
    bool HasCome(std::int64_t point, const Punkt& from) { return IsNoted(point, from, kCame); }
    bool IsNoted(std::int64_t point, const Punkt& place, std::int64_t as);
    QString UsersCode(std::int64_t point);                    // the last one that was noted
    bool IsRecoded(std::int64_t point, const QString& code);  // see kRecoded
    Punkt KnownBefore(std::int64_t point);  // where others had put it; nothing: only results have given it
    // Of the point, once the result that has given it so is gone.
    QString CodeWithout(const StoredPoint& stored, const Punkt& gone);

private:
    struct Row {
        QString table;
        std::int64_t id, task;
        QString result;
        // Of a point without a row, one of thousands that a task has transformed: it stays as it is.
        Punkt moved = {}, before = {};
        bool isMovedAnew = false;  // from elsewhere than the first time
        bool isCorrected = false;  // and by more than a known point differs that was typed back as it is shown
        bool operator==(const Row& other) const {
            return id == other.id && table == other.table && result == other.result;
        }
    };
    static Row RowOf(const PointMaker& maker);
    void Add(const Row& row, const QString& nr);
    void Read(const QString& nr = {});
    const std::vector<Row>& RowsOf(const QString& nr);
    Share ShareOf(const Row& row);
    Punkt SourceOf(const Row& row);  // of a transformation
    struct Given {
        Row row;
        Share share;
    };
    std::vector<Given> GivenOf(const Punkt& stored);  // what rows give of the point
    bool IsOfType(const Row& row, const QByteArray& types);
    std::vector<Given> ComputedOf(const QString& nr);  // not by transformations
    // The points that tasks have measured for it, and all from which they did.
    QSet<QString> BehindFit(std::int64_t transformation, bool since = true);
    void AddMeasured(const QString& nr, QSet<QString>& points);
    QSet<std::int64_t> CorrectedFits(const std::optional<QSet<QString>>& points = {});
    bool HasMovedWith(const QStringList& starts, const Punkt& stored, size_t part);
    void ForEachStart(std::int64_t task, const std::function<void(const Punkt& start, bool isStation)>& look);
    void AddStartsOfAll(std::int64_t task, PointStarts& starts);
    void AddOwnStarts(std::int64_t task, PointStarts& starts);
    std::vector<Share> WithoutRows(std::int64_t point, std::int64_t emptied = kNobodys);

    platform::Database& fJob;
    // Read once in a command, which may compute many rows.
    QHash<QString, std::vector<Row>> fRows;
    std::uint64_t fReadIn = 0;
    QHash<QString, std::int64_t> fLastRead;  // by table
    bool fHasNewRow = false;                 // it gets its key once it is stored
    int fLookUps = 0;
};

}  // namespace fieldor
