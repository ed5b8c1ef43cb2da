#pragma once
#include "PLATFORM/data/Database.h"

// The results of an adjustment know the observations that they belong to by a number that changes with them.
namespace fieldor {

enum class NetworkKind { Plane = 0, Levelling = 1 };
QString ResultsTask(NetworkKind kind);  // the type of the task that holds its results

double StateOfObservations(platform::Database& job, NetworkKind kind);  // 0: none takes part
double StateOfTraverse(platform::Database& job, std::int64_t task);
// The traverse of the job that is in this state, or 0 for the whole network. Nothing: they have changed since.
std::optional<std::int64_t> FindObservations(platform::Database& job, NetworkKind kind, double state);

// While one of these lives, the observations are only written in another way: in another unit of angles, or with the
// new numbers of their points. Results that knew them before go on knowing them.
class SameObservations {
public:
    explicit SameObservations(platform::Database& job);
    void Written();  // they are

private:
    struct Results {
        std::int64_t task;
        NetworkKind kind;
        std::int64_t traverse;
    };
    platform::Database& fJob;
    std::vector<Results> fKnown;
};

}  // namespace fieldor
