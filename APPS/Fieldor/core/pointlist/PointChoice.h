#pragma once
#include <QStringList>
#include <functional>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"

namespace platform {
class Database;
}

namespace fieldor {

// All points of a job, by their numbers.
std::vector<Punkt> AllPoints(platform::Database& job);

// Points to choose from, and the chosen ones in the order in which they will be processed.
struct PointChoice {
    using Points = std::vector<Punkt>;
    using Test = std::function<bool(const Punkt&)>;
    Points source, chosen;

    // The points as they are now. Those chosen before stay chosen, without the ones that are gone.
    void Load(Points all);

    // Whatever moves, moves in its order to the end of the other list.
    static void Move(Points& from, Points& to, const Test& moves);
    static void MoveAll(Points& from, Points& to);
    void Choose(const QStringList& numbers);  // in this order; those that aren't there are passed over

    void Keep(const Test& stays);  // in both lists
    static void Sort(Points& points);
};

}  // namespace fieldor
