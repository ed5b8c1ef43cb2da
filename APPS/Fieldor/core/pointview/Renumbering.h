#pragma once
#include <QStringList>
#include <functional>

#include "APPS/Fieldor/core/pointview/PointView.h"
#include "APPS/Fieldor/core/tasks/TaskNumbers.h"

// New numbers for many points of a job at once: 1 to 2, 2 to 3 and 3 to 1 give what they say. A point's record stays
// the same one, with everything that it holds.
namespace fieldor {

// The file whose points get new numbers, and that of the open job. They are two for an auxiliary base: its points serve
// its own tasks, and those of the job where the job has no point of that number.
struct PointFiles {
    platform::Database &points, &job;
};

struct NewNumber {
    std::int64_t id;
    QString from, to;
};

struct Renumbering {
    std::vector<NewNumber> changes;
    QStringList refused;  // a sentence for each point that keeps its number
};

NewNumbers NumbersOf(const Renumbering& plan);

bool HasPoint(platform::Database& file, const QString& nr);
QString Refusal(const QString& nr, const QString& why = QStringLiteral("punkt o tym nr już jest w bazie"));

// Refuses a wrong number, and one that a point would share with another one.
Renumbering PlanRenumbering(PointFiles files, std::vector<NewNumber> wanted);

// All or nothing, the stored tasks too if asked. The old number goes into NR2. The user may stop it: Abort.
void Renumber(PointFiles files, const Renumbering& plan, bool inTasks);
void FollowNumbers(PointFiles files, NewNumbers numbers, bool inTasks);  // after the points have got them

// Numbers from `start` that no point has, as a list of ranges; none if `start` itself is free. `next` steps to the
// number that follows.
QStringList FreeNumbers(QString start, const std::function<QString(const QString&)>& next,
                        const std::function<bool(const QString&)>& isTaken);

// The letters a to z only: the numbers of other programs know no others.
QString InCase(QString text, bool upper);

}  // namespace fieldor
