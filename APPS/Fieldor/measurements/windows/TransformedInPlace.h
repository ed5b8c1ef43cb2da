#pragma once
#include <QHash>
#include <QSet>
#include <functional>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/measurements/PlaneTransformation.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// What the tasks of a type have transformed: the source as it lay before, and the new point.
// `onlyInPlace`: what has kept its number.
void ForEachTransformed(platform::Database& job, const QString& type,
                        const std::function<void(const Punkt& before, const Punkt& made, std::int64_t task)>& look,
                        bool onlyInPlace = false);

// The points that transformations have moved in their place, under their own numbers, as one of these tasks sees them:
// in which system each lies now, where it has come from, and whether this task has moved it already.
class TransformedInPlace {
public:
    // The point as the transformation would store it now. Nothing: it can't be transformed.
    using Transform = std::function<std::optional<Punkt>(const Punkt& source)>;
    using FitPoints = std::function<std::vector<FitPoint>()>;  // by which it leads from system to system
    TransformedInPlace(Session& session, platform::Table& task, Transform transform, FitPoints fitPoints);

    struct Move {
        Punkt before, made;
        std::int64_t task = 0;
    };

    // --- where the point lies now

    static constexpr double kFar = 10000;  // metres, between two systems that can't be confused
    // Of the two systems between which it was moved from `before` to `made`.
    static bool IsInFirst(const Punkt& now, const Punkt& before, const Punkt& made) {
        return SystemOf(now, before, made) == System::First;
    }
    static bool IsInSecond(const Punkt& now, const Punkt& before, const Punkt& made) {
        return SystemOf(now, before, made) == System::Second;
    }
    // Or `within` so many metres in the plan.
    bool LiesWhereMoved(const Punkt& before, const Punkt& made, const Punkt& now, double within = 0);
    // Others have put the point that this task has moved back into the first system: its station was computed anew,
    // say.
    bool IsBack(const Punkt& before, const Punkt& made);
    // Its tasks are to be computed in the first system before the point is transformed anew.
    bool AwaitsOthers(const QString& nr);
    // A transformation has taken the source on to a third system, and not the fit points of this one.
    bool HasGoneOn(const Punkt& source, const Punkt& now);
    // Another one has led the point on from where this task still puts it, or since it was corrected.
    bool WasLedOn(const Punkt& source, const Punkt& made, const Punkt& now);
    bool WasLedOn(const Punkt& made, const Punkt& now);  // a new one, from where this task had put it

    // Others have led it on from where this move had put it, and not only back.
    bool HasLeft(const Move& moved, const Punkt& now);

    // --- where it has come from

    // What a moved point would be without that task: it follows its measurement, which may have been corrected since.
    Punkt SourceOf(const Move& moved);
    // The source of a new point, in the system in which this task has found it `before`, though others have moved both
    // on together since.
    Punkt SourceOfNew(const Punkt& before, const Punkt& made, const Punkt& now);
    // Where others are to find a point that this task had `made`, to lead it to where it belongs. Fitted to points that
    // they have moved, this one would make it there `again`.
    using Other = std::function<std::optional<Punkt>(std::int64_t task, const Punkt& source)>;
    Punkt SourceOfNext(const Punkt& made, Punkt again, const Other& transform);
    // The move by which this transformation, in whatever task, has put the point there.
    std::optional<Move> MoveTo(const Punkt& now);
    // The same, however much its parameters have changed since.
    bool HasMoved(const Move& moved, const Punkt& now);
    // What tasks have measured from where this transformation had put their known points, and from there on.
    QSet<QString> MeasuredThere(const QHash<QString, Punkt>& points);

    // --- what this task knows of its own

    // One of its rows has put the point where it lies.
    bool IsResult(const Punkt& point);
    void AddResult(const QString& nr, PointXY place);
    // Those that have moved without a row, and whose measurements are known.
    QSet<QString> Measured();
    void SetMeasured(const QSet<QString>& numbers);
    struct MovedNow {
        std::int64_t point;   // its key
        Punkt source, found;  // where it lay in the first system, and where until now
    };
    void KeepMeasured(const std::vector<MovedNow>& points);

    // What the job has of all this is kept until then.
    void Forget();
    void ForgetOthers();  // what depends on other tasks, and on the parameters
    void Read();          // now, before rows are computed that change it

private:
    enum class System { First, Second, Neither };
    static System SystemOf(const Punkt& now, const Punkt& before, const Punkt& made);
    System SystemOfMeasured(const Punkt& now, const Punkt& before, const Punkt& made);
    void ReadMeasured();
    QList<Move> MovesInForce(const QString& nr);
    const Move& FarthestFrom(const Move& by);
    Punkt TakenBack(Punkt point, const Move& by, const Move& other);
    const QSet<std::int64_t>& FittedBehind(PointXY FitPoint::*system);
    bool IsRaiseTakenBack();
    bool IsFollowed(const QString& nr, std::int64_t task);
    bool KnowsMeasured(const QString& nr);
    bool IsThisOne(std::int64_t task);

    Session& fSession;
    platform::Database& fJob;
    platform::Table& fTask;
    Transform fTransform;
    FitPoints fFitPoints;
    // Each is read when it is needed.
    std::optional<QHash<QString, PointXY>> fResults;                           // of all rows, by their numbers
    QMultiHash<QString, Move> fMoves;                                          // of all transformations; with them
    std::optional<QMultiHash<QString, std::pair<Punkt, System>>> fMeasuredIn;  // by earlier tasks
    std::optional<QSet<QString>> fMeasured;
    std::optional<QSet<QString>> fAwaiting;                    // see AwaitsOthers
    std::optional<QSet<std::int64_t>> fFollowed, fFollowedTo;  // see FittedBehind
    std::optional<bool> fIsTakenBack;                          // see IsRaiseTakenBack
    std::optional<QHash<std::int64_t, int>> fAlike;            // see IsThisOne
};

}  // namespace fieldor
