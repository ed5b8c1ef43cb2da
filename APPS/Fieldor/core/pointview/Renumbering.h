#pragma once
#include <QStringList>
#include <functional>

#include "APPS/Fieldor/core/pointview/PointView.h"

// New numbers for many points of a job at once: 1 to 2, 2 to 3 and 3 to 1 give what they say. A point's record stays
// the same one, with everything that it holds.
namespace fieldor {

struct NewNumber {
    std::int64_t id;
    QString from, to;
};

struct Renumbering {
    std::vector<NewNumber> changes;
    QStringList refused;  // a sentence for each point that keeps its number
};

// Refuses a number that a point would share with another one, and one that can't be stored or looked up as it is.
Renumbering PlanRenumbering(platform::Database& job, std::vector<NewNumber> wanted);

// `number` gives each point's new one. Points that keep theirs are no change.
Renumbering PlanRenumbering(platform::Database& job, std::span<const ViewPoint> points,
                            const std::function<QString(const ViewPoint&)>& number);

// All or nothing, the stored tasks too if asked. The old number goes into NR2.
void Renumber(platform::Database& job, const Renumbering& plan, bool inTasks);

// Numbers from `start` that no point has, as a list of ranges; none if `start` itself is free. `next` steps to the
// number that follows.
QStringList FreeNumbers(QString start, const std::function<QString(const QString&)>& next,
                        const std::function<bool(const QString&)>& isTaken);

// The letters a to z only: the numbers of other programs know no others.
QString InCase(QString text, bool upper);

}  // namespace fieldor
