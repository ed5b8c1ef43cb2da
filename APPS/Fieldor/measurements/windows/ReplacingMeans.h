#pragma once
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

// Where a result takes the place of a point that it comes from, their mean would be false: a mean would count that
// point twice, and a transformed point would lie in neither system. The new one replaces the old, by rule or when the
// user is asked. Any other rule stays, and so does one that he chooses for all points when he is asked about this one.
class ReplacingMeans {
public:
    std::optional<CollisionRule> existing;  // to store it by

    ReplacingMeans(Session& session, bool comesFromIt) {
        if (!comesFromIt) return;
        if (session.Setup().kolizja == kAverage) existing = kOverwrite;
        auto& question = session.Points().Questions.Collision;
        fAsking.emplace(question, [ask = question](const Punkt& old, const Punkt& now) {
            const CollisionAnswer answer = ask(old, now);
            const bool isOther = answer.point.Nr != now.Nr;  // the user has turned to another point
            return answer.averages && !isOther ? CollisionAnswer{now} : answer;
        });
    }

private:
    std::optional<QScopedValueRollback<decltype(PointQuestions::Collision)>> fAsking;
};

}  // namespace fieldor
