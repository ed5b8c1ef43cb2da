#pragma once
#include <QSet>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "PLATFORM/data/Database.h"

// Which tasks start from a point: they are due when it has moved.
namespace fieldor {

class Session;

// A transformation has moved the known points of a task in their place, but some have stayed in the first system, or
// were corrected there since: they would be connected over kilometres. Says which to transform, or to type there, too.
// Empty: they lie in one system.
QString WhyStartsAreApart(Session& session, std::int64_t task);
QSet<QString> StartsThatAwaitOthers(Session& session);  // those that were corrected there

// Rows have got other numbers. Names the former ones from which other tasks go on: a station that stands on a picket,
// say. Nothing corrects the point any more that lies there. Names the reports that show them, too.
void TellWhoStartsFrom(Session& session, QSet<QString> formerNumbers, std::int64_t task);
QStringList UsedAmong(Session& session, const QSet<QString>& numbers);  // that tasks start from, or plots have
// Two points have exchanged their numbers, and the tasks have followed. Some may have had the right ones before.
void TellWhereExchanged(Session& session, const QSet<QString>& numbers);

using RowNumbers = QHash<std::int64_t, QString>;  // by the IDs of the rows
// Those that rows have left. Another row may have taken them over, for its own point. Where the rows have `made` none
// under such a number, but the job has one, the others mean that.
QSet<QString> FormerNumbers(Session& session, const RowNumbers& before, const RowNumbers& now,
                            const QSet<QString>& made);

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

// Points of a network whose results were deleted or replaced, and then an observation or a point was corrected on which
// they rest. The observations are still there. `part`: kPartXY or kPartH.
QStringList AdjustedFromFormer(Session& session, size_t part);
// They and those of traverses that were adjusted by themselves, behind what to do.
std::vector<std::pair<QStringView, QStringList>> PointsToAdjustAgain(Session& session);

// In words for the user. Pickets come first, unless other tasks are about to move their stations.
QString HowToCompute(bool picketsFirst);
QString HowToComputeAll(Session& session);  // as far as stations stay where they are

// Points that tasks have taken over and the job lacks: deleted since, or never stored. The tasks go on from where the
// points lay. `which` tasks: a condition on MASTER. Of benchmarks, only those `justDeleted`: the user may have typed
// the heights of others.
QStringList DeletedStarts(Session& session, const QByteArray& which = "true", const QSet<QString>& justDeleted = {});
inline constexpr QStringView kDeletedStarts =
    u"Tych punktów nie ma w bazie. Zadania wychodzą ze współrzędnych, które mają zapisane";
// Those that only an auxiliary base has, and elsewhere than tasks have taken them over.
QStringList StartsElsewhereInBases(Session& session);

}  // namespace fieldor
