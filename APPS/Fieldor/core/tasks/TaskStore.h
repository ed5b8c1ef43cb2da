#pragma once
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/tasks/RowContents.h"
#include "PLATFORM/data/Table.h"

// Stored tasks and their rows, moved as wholes.
namespace fieldor {

class Session;
struct TSetup;

// What a job had of an adjustment before: the same directions of stations, the points of the same observations and of
// others between the same points, and results, which stay its own.
struct MetObservations {
    QStringList stations, same, others;
    std::vector<RowContents> repeated;  // the observations of `same`, to be added if they were measured again
    bool results = false;
};

// With its rows and plots. Returns the key of the new task, the last one of all; 0: there is no such task.
std::int64_t CopyTask(platform::Database& job, std::int64_t id);
// From another job. Of the adjustment's kinds a job has one task each: that one is written over, and the rows join
// those that it has. Observations that are there already stay away; 0: all directions of this station are, or results.
// A transformation comes without the link to its fit points, which is a key of the other job. `layer`: see
// MadeElsewhere.
std::int64_t CopyTask(platform::Database& from, std::int64_t id, platform::Database& to, MetObservations& met,
                      std::int64_t layer = NewLayer());
// Gives the link back to those whose fit points were copied too. `copies`: by the keys of their originals.
void LinkCopies(platform::Database& from, const std::map<std::int64_t, std::int64_t>& copies, platform::Database& to);
// Of a copy: points of the same numbers are another task's. One of an older version, without a record of them, is
// marked by the state kCopied: it has yet to learn how it was computed, but makes none of those points its own.
enum CopiedFrom { kThisJob = 1, kOtherJob };
void ForgetMadePoints(RowContents& row, CopiedFrom from = kOtherJob,
                      const std::function<QVariantMap(const QString& state)>& but = {});
inline constexpr char kCopied[] = "copied";
// What a task has taken from those beside it. A copy stands elsewhere and keeps it as its own.
inline constexpr char kFromNeighbours[] = "neighbours";
// Which points its lines are led through, with what that has given. Its texts are point numbers. Another job may have
// others under them: the copy there keeps what was given.
inline constexpr char kThrough[] = "through";
// Under which numbers the parts of a divided plot have gone into the plot base. In another job none has.
inline constexpr char kStoredPlots[] = "plots";
void DeleteTask(platform::Database& job, std::int64_t id);

// The task of an adjustment kind ("+BK") that collects observations: a job has one of each. 0: not yet.
std::int64_t OnlyTaskOf(platform::Database& job, const QString& code);
// Whether a set of directions of the station ("+KR") holds these rows, to the last reading: they would count twice.
bool HasDirections(platform::Database& job, const QString& station, const std::vector<RowContents>& rows);
QStringList StationsWithDirections(platform::Database& job);  // one for each set, the newest last
// Of the sets added since: who has corrected a set would have the former one beside it.
void TellMoreDirections(Session& session, const QStringList& stationsBefore);
// Asks about observations that a job has already, to the last digit: mostly they would count twice. `what`: "boki".
bool WasMeasuredAgain(QStringView what, const QStringList& points);
// Angles ("+KT"), sides ("+BK"), height differences ("+DH"), vectors ("+GP") or uncertain points ("+NP") that tasks or
// files give; what is there already, only if it was measured again. The user hears of others between the same points.
void AddObservations(Session& session, const QString& code, const std::vector<RowContents>& observations);

// Deletes all rows that the table shows; asks first, if there are any. `before` is done at each of them.
void ClearTableAsk(platform::Table& table, const std::function<void()>& before = {});

// Header columns N1 to N4 hold point numbers; the columns X, Y and H of the same digit take over the point's
// coordinates. The Tag of the number field says how.
enum : int { kLookUp = 0, kLookUpHeight = -1, kNoLookUp = 1 };
struct TaskPoint {
    platform::Field *nr, *x, *y, *h;  // nullptr: the task has no such column
    void Take(const TSetup& setup, const Punkt& point) const;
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

// Rows have got other numbers. Names the former ones from which other tasks go on: a station that stands on a picket,
// say. Nothing corrects the point any more that lies there.
void TellWhoStartsFrom(Session& session, QSet<QString> formerNumbers, std::int64_t task);
using RowNumbers = QHash<std::int64_t, QString>;  // by the IDs of the rows
// Those that rows have left. Another row may have taken them over, for its own point.
QSet<QString> FormerNumbers(const RowNumbers& before, const RowNumbers& now);
// This point has got other coordinates: the results of tasks that have taken it over are those of the former one. The
// user hears of them at the end of his command, which may compute them too.
void TellWhatIsDue(Session& session, const QString& corrected);
void NamedAsDue(Session& session, std::int64_t task);  // it has told so itself, in the same command
QString HowToComputeAll(Session& session);             // in words for the user
// Points that tasks have taken over and the job lacks: deleted since, or never stored. The tasks go on from where the
// points lay.
QStringList DeletedStarts(Session& session);

// Those of the current task that the job has moved since it took them over, with what they are now.
struct MovedPoint {
    TaskPoint copy;
    Punkt now;
    bool inPlan;  // not only in height, which the user may have typed over
};
std::vector<MovedPoint> MovedPoints(Session& session, platform::Table& tasks);

// What the rows of a task hold. In a task that differs in it, the same numbers are other angles or lengths.
struct RowReadings {
    QStringList meanings;    // header columns that tell it
    bool hasAngles = false;  // in the task's unit, from its zero
};

// The clipboard for rows of tasks: one for the run, session.The<TaskRowClipboard>(). Rows keep their order by keeping
// their keys: what is inserted moves the contents of this task's later rows on by one. A row always joins the task
// that `rows` shows, and only one that reads it alike: otherwise it stays in the clipboard, and the user hears of it.
class TaskRowClipboard {
public:
    explicit TaskRowClipboard(Session& session) : fSession(session) {}

    void CutDetailRow(platform::Table& rows, const RowReadings& readings = {});
    // A row before the current one: the cut one, which then leaves the clipboard, or an empty one. True: it is empty.
    bool InsertDetailRow(platform::Table& rows);
    void PasteDetailRow(platform::Table& rows);  // behind the last row; the clipboard stays

private:
    void ForgetPointsOutside(const QString& job);
    QStringList MeaningIn(platform::Table& task);
    bool IsReadAlike(platform::Table& task);

    Session& fSession;
    RowContents fRow;
    RowReadings fReadings;
    QString fKind;         // of the task that the row was cut from
    QStringList fMeaning;  // there
    QString fJob;          // whose points the row has made
};

}  // namespace fieldor
