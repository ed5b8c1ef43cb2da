#pragma once
#include <QSet>
#include <map>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/points/PointGivers.h"

namespace fieldor {

// What transformations have done to the points that tasks give.
class PointMoves {
public:
    explicit PointMoves(PointGivers& givers) : fJob(givers.Job()), fGivers(givers) {}

    // Where a transformation found the point, if one has put it where it lies now. Only the parts that `stored` knows
    // count.
    Punkt BeforeTransformed(const Punkt& stored);
    // The transformations that have brought this part of the point to where it lies now, the last one first.
    struct Move {
        std::int64_t task;
        Punkt before, made;
    };
    std::vector<Move> MovesOf(const Punkt& stored, size_t part);
    // The point has left the system in which a task has `taken` it over, be it by a small shift. `isAlone`: other
    // points of the task have not, so one that no transformation has moved was corrected, however far.
    bool HasLeftSystem(const Punkt& taken, const Punkt& now, bool isAlone);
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
    // A result of the task, before transformations have moved it together with known points of the task that were
    // corrected since.
    Punkt BeforeMovedWithStarts(std::int64_t task, const Punkt& stored);

    // One has raised the point by mistake, together with the known points of the task, and these have their former
    // heights again: as it found the point. Nothing: it hasn't.
    Punkt BeforeMistakenRaise(const PointMaker& maker, const Punkt& stored);

    // The result has put the point there, and nobody else since. Transformations only move it in its place, together
    // with what the task starts from.
    bool HasPlaced(const PointMaker& maker, const StoredPoint& stored, size_t part = kPartXY);
    // It only stands in until a task gives it. One that has moved it in its place has settled where it lies.
    using Transformations = PointGivers::Transformations;
    bool AwaitsTask(const StoredPoint& stored, size_t part, Transformations transformations = Transformations::Count);
    // Nobody but an instrument and transformations of all points, also of the station, has put the picket there.
    bool IsLeftTo(const QString& station, const StoredPoint& stored, size_t part);

    // --- corrections since

    bool IsCorrected(const StoredPoint& stored, std::int64_t task);  // see PointNotes::kCorrected
    // A known point of the task was corrected since a transformation has moved it and this point in their place.
    bool HasCorrectedPlace(const PointMaker& maker, const Punkt& stored);
    bool HasCorrectedHeight(const PointMaker& maker, const Punkt& stored);
    // A known point was corrected in the system into which a transformation has moved it. If that was fitted to points
    // measured from there, it has taken over a part of the error: where the point lay before. Nothing: it hasn't.
    Punkt BeforeSpoiltFit(const Punkt& stored);
    // The same of points that moved when the readings of their tasks were corrected: where the known points lay from
    // which the fit was measured.
    std::vector<Punkt> BeforeCorrectedFit(const QSet<QString>& moved);

private:
    using Row = PointGivers::Row;
    using Given = PointGivers::Given;
    std::vector<Given> ComputedOf(const QString& nr);  // not by transformations
    // The points that tasks have measured for it, and all from which they did.
    QSet<QString> BehindFit(std::int64_t transformation, bool since = true);
    void AddMeasured(const QString& nr, QSet<QString>& points);
    QSet<std::int64_t> CorrectedFits(const std::optional<QSet<QString>>& points = {});
    bool HasMovedWith(const QStringList& starts, const Punkt& stored, size_t part);
    bool HasPutThere(const Row& row, const QString& nr);

    platform::Database& fJob;
    PointGivers& fGivers;
    PointNotes fNotes{fJob};
    // What transformations have moved in its place, by their tasks. Read once in a command.
    std::map<std::int64_t, QSet<QString>> fMeasured;
    std::uint64_t fMeasuredIn = 0;
};

}  // namespace fieldor
