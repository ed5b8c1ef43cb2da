#pragma once
#include <QHash>
#include <vector>

#include "APPS/Fieldor/core/points/PointLayers.h"
#include "APPS/Fieldor/core/points/PointNotes.h"

namespace fieldor {

// The tasks and their rows by the numbers of the points that they give.
class PointGivers {
public:
    explicit PointGivers(platform::Database& job) : fJob(job) {}
    platform::Database& Job() const { return fJob; }

    void Add(const PointMaker& maker, const QString& nr);
    bool IsGiven(const QString& nr, std::optional<size_t> part = {});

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
    struct Given {
        Row row;
        Share share;
    };
    static Row RowOf(const PointMaker& maker);
    const std::vector<Row>& RowsOf(const QString& nr);
    std::vector<Given> GivenOf(const Punkt& stored);  // what rows give of the point
    bool IsOfType(const Row& row, const QByteArray& types);
    bool IsTransformation(const Row& row);
    Punkt SourceOf(const Row& row);  // of a transformation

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
    bool HaveSighted(const StoredPoint& stored);
    bool IsLevelled(const Punkt& point);  // a task that knows no positions gives its height
    std::vector<std::int64_t> OverNamesake(const Punkt& stored);
    // One that is still there has measured the point in this place, hardly the one where it lies `now`.
    bool HaveMeasured(const Punkt& place, const Punkt& now, const Row* except = nullptr);
    bool HasAdjusted(const StoredPoint& stored);  // a network or a traverse, and nobody has moved it since
    // The result is a picket, and the point none: a traverse or a division has given it, say.
    bool IsCheck(const PointMaker& maker, const StoredPoint& stored);
    // One row has given its position and its height, or it has come with both, as from a file.
    bool HasHeightOfPlace(const Punkt& stored);
    // Only sights of stations have given the point as it is, and these have other numbers by now: a forgotten one was
    // put in.
    bool HaveMovedOn(const Punkt& stored);
    // Others were averaged with the result, before a transformation has moved the point, say.
    bool IsInMean(const PointMaker& maker, const StoredPoint& stored, size_t part);
    // The result is that of a traverse, and only sights of stations have put the point where it lies.
    bool CorrectsSights(const PointMaker& maker, const StoredPoint& stored);
    bool IsTurningPoint(const Punkt& stored);  // levelling lines have given its height, and not beside the line
    // Of the point, once the result that has given it so is gone.
    QString CodeWithout(const StoredPoint& stored, const Punkt& gone);

private:
    void Add(const Row& row, const QString& nr);
    void Read(const QString& nr = {});
    Share ShareOf(const Row& row);

    platform::Database& fJob;
    PointNotes fNotes{fJob};
    // Read once in a command, which may compute many rows.
    QHash<QString, std::vector<Row>> fRows;
    std::uint64_t fReadIn = 0;
    QHash<QString, std::int64_t> fLastRead;  // by table
    bool fHasNewRow = false;                 // it gets its key once it is stored
    int fLookUps = 0;
};

}  // namespace fieldor
