#pragma once
#include <QHash>

#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/windows/PressInTasks.h"

namespace fieldor {

QString Numbered(const TaskIds& tasks);  // "3, 12"

// "Przelicz". The tasks are computed in their order, and each notes which points it looks up and changes. Who has
// looked up a point that another one changes later is outdated, and is computed once more in the next round. That ends,
// unless tasks move each other's starts.
class Recalculation {
public:
    using Numbers = QSet<QString>;

    // `leftOut`: those that stay as they are, though they should be among the tasks.
    Recalculation(Session& session, QWidget* owner, platform::Table& all, const TaskIds& tasks, const TaskIds& leftOut,
                  Answers answers);
    void Compute();

    bool GoesOn = true;  // the user hasn't stopped it
    bool LacksAnswers = false;
    bool HasBegunEarly = false;  // a task has spoken before the points that it starts from were in place
    TaskIds Circle;              // those that would move each other's points for ever

    QString TextOfCircle();
    TaskIds InOrder();  // each one after those that it starts from
    // These points of a task (0: of none), and all that others have computed from them.
    Numbers WithThoseThatRestOn(std::int64_t task, Numbers points);
    QString SaidBy(std::int64_t task) const { return fSaid.value(task).join(u'\n'); }
    const QMap<std::int64_t, Numbers>& Apart() const { return fApart; }
    void Tell();  // each task in its place, and once what it has said in several rounds

private:
    using TaskSet = QSet<std::int64_t>;

    Numbers GivenBy(std::int64_t task);
    Numbers MovedBy(std::int64_t task);
    std::function<Numbers(std::int64_t task)> ChangedBy() const;
    bool StartsFrom(std::int64_t task, const QString& nr);
    TaskSet RestingOn(const TaskSet& tasks, const std::function<Numbers(std::int64_t task)>& pointsOf);
    TaskIds FindCircle(const TaskIds& due);
    bool Walk(const TaskIds& due);
    void ComputeOne(std::int64_t id);
    TaskIds Among(const TaskSet& some) const;
    void TellWhatWasSaid();

    Session& fSession;
    QWidget* const fOwner;
    platform::Table& fAll;
    const TaskIds fTasks;
    const Answers fAnswers;
    QHash<QString, TaskSet> fUsersOf, fFollowersOf;  // by point
    QHash<std::int64_t, Numbers> fChanged, fGiven, fMoved;
    QMap<std::int64_t, Numbers> fApart;  // see PointUse
    DeletedResults fDeleted;
    TaskSet fFailed, fOutdated;
    TaskSet fFollowing;  // due only since others give something else at their points
    QHash<std::int64_t, QStringList> fSaid;
};

}  // namespace fieldor
