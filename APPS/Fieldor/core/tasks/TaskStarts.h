#pragma once
#include <QSet>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/data/Table.h"

// The known points that tasks start from. A task goes on from where they lay when it took them over.
namespace fieldor {

class Session;

// Header columns N1 to N4 hold point numbers; the columns X, Y and H of the same digit take over the point's
// coordinates. The Tag of the number field says how.
enum : int { kLookUp = 0, kLookUpHeight = -1, kNoLookUp = 1 };
struct TaskPoint {
    platform::Field *nr, *x, *y, *h;  // nullptr: the task has no such column
    void Take(const TSetup& setup, const Punkt& point) const;
    Punkt Taken() const;  // what isn't known is 0
};
std::vector<TaskPoint> TaskPoints(platform::Table& tasks);
bool HasTakenPoints(platform::Table& tasks);  // one that was read from a file may only name them

// The stored point as the current task has found it: without what its header and its rows have made of it, which gets
// `before` in its place.
Punkt WithoutOwnResults(platform::Table& tasks, Punkt stored, const Punkt& before = {});
// A row, whose point `nr` names, measures once more what its task starts from. That checks it: it would move by what
// was measured to it, and the task with it. It takes at most a height that it lacks. The user hears of a check that
// fails.
void CheckGivenPoint(Session& session, const platform::Field& nr, const Punkt& measured);

// What a task has taken from a main point of a route, and that the route has changed since.
struct RouteValue {
    platform::Field* field;
    QStringView name;
    double now;
};
// Those of the current task that the job has moved since it took them over, with what they are now.
struct MovedPoint {
    TaskPoint copy;
    Punkt now;
    bool inPlan;  // not only in height, which the user may have typed over
    std::vector<RouteValue> values = {};
    void Take(const TSetup& setup) const;
};
std::vector<MovedPoint> MovedPoints(Session& session, platform::Table& tasks);
// A task that begins at a main point of a curve holds its chainage, and a clothoid its length and radius, as the user
// has read them there. When the curve gives others, the task takes them as soon as it is computed. But where the user
// counts the route from another chainage, nobody knows from where those of the task's rows are counted: it goes on in
// the former count, and the curve names the main point (TFPktGl::TellOtherStarts). A measuring line always keeps its
// own, for its readings may be no chainages.
// For that, the state of a curve has all values that its main points have had, by their columns: their chainages, and
// with these suffixes the lengths and radii of the clothoids. The last ones hold. The chainages are as the route is
// counted now. What the former counts have more is kept beside them. An example:
//     {"start": "T1", "from": 100, "Nr2": [163.86, 170.1], "formerCounts": [-100]}
// The route is counted from 100 at T1, and was from 0 before. Its first clothoid began at 163.86, and begins at 170.1
// since the curve was corrected. A task that has taken 163.86 gets 170.1, and one that took 63.86 before gets 70.1.
inline constexpr char kMainChainages[] = "chainages";
inline constexpr QStringView kClothoidLength = u"L", kClothoidRadius = u"R";
inline const QString kFormerCounts = QStringLiteral("formerCounts");
// What the routes of the job give to this main point by now, if `taken` is a former value of it.
std::optional<double> ChainageSince(platform::Database& job, const QString& nr, double taken, QStringView suffix = {});
// Those that a task of a route has set out by their chainage. Main points and projected ones lie where they are.
QSet<QString> PointsSetOut(platform::Database& job, std::int64_t task);
// By the tasks that go on from this main point with its chainage.
QSet<QString> PointsCountedFrom(platform::Database& job, const QString& nr);
// Whether a task that begins at this point gives it another chainage, and keeps that when it is computed. 0 is none.
bool HasOtherStart(platform::Database& job, const QString& nr, double chainage);
// Whether the point lies elsewhere by now than where a row has `taken` it over, in its columns X, Y and H. What is
// empty there matters to no task.
bool HasMovedSince(Session& session, const platform::Query& taken, const Punkt& now);

// A transformation has moved the known points of a task in their place, but some have stayed in the first system, or
// were corrected there since: they would be connected over kilometres. Says which to transform, or to type there, too.
// Empty: they lie in one system.
QString WhyStartsAreApart(Session& session, std::int64_t task);
QSet<QString> StartsThatAwaitOthers(Session& session);  // those that were corrected there

// Rows have got other numbers. Names the former ones from which other tasks go on: a station that stands on a picket,
// say. Nothing corrects the point any more that lies there. Names the reports that show them, too.
void TellWhoStartsFrom(Session& session, QSet<QString> formerNumbers, std::int64_t task);
// Two points have exchanged their numbers, and the tasks have followed. Some may have had the right ones before.
void TellWhereExchanged(Session& session, const QSet<QString>& numbers);
using RowNumbers = QHash<std::int64_t, QString>;  // by the IDs of the rows
// Those that rows have left. Another row may have taken them over, for its own point.
QSet<QString> FormerNumbers(const RowNumbers& before, const RowNumbers& now);
// This point has got other coordinates: the results of tasks that have taken it over are those of the former one. The
// user hears of them at the end of his command, which may compute them too. Not `isInPlan`: only its height is another.
void TellWhatIsDue(Session& session, const QString& corrected, bool isInPlan = true);
// All points are about to be moved in their place. The tasks that have yet to follow a corrected known point, also by
// their height, are still to do so afterwards.
void NoteWhatIsDue(Session& session);
// This command has moved these in their place, or left them there, as the centre of a rotation: tasks that have moved
// with them are not due.
void NoteTransformed(Session& session, const std::vector<MovedFrom>& points);
void NamedAsDue(Session& session, std::int64_t task);  // it has told so itself, in the same command
// Points that their task would put elsewhere now, but leaves in a batch, for the user has to compute it.
void NoteElsewhere(Session& session, std::int64_t task, const QSet<QString>& points, bool onlyInHeight = false);
bool IsElsewhereInHeightAlone(Session& session, std::int64_t task);
QMap<std::int64_t, QSet<QString>> TakeElsewhere(Session& session);  // all that were noted since the last time
// In words for the user. Pickets come first, unless other tasks are about to move their stations.
QString HowToCompute(bool picketsFirst);
QString HowToComputeAll(Session& session);  // as far as stations stay where they are
// Points that tasks have taken over and the job lacks: deleted since, or never stored. The tasks go on from where the
// points lay. `which` tasks: a condition on MASTER. Of benchmarks, only those `justDeleted`: the user may have typed
// the heights of others.
QStringList DeletedStarts(Session& session, const QByteArray& which = "true", const QSet<QString>& justDeleted = {});
inline constexpr QStringView kDeletedStarts =
    u"Tych punktów nie ma w bazie. Zadania wychodzą ze współrzędnych, które mają zapisane";

}  // namespace fieldor
