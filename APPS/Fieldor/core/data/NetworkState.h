#pragma once
#include <limits>

#include "PLATFORM/data/Database.h"

// The results of an adjustment know the observations that they belong to by a number that changes with them.
namespace fieldor {

// `results`: the type of the results, "+PT" of the plane network and "+PH" of the levelling one. Only rows before `end`
// count: later ones have greater keys.
double StateOfObservations(platform::Database& job, const QString& results,
                           std::int64_t end = std::numeric_limits<std::int64_t>::max());
// The key of the first one that takes part; 0: there is none.
std::int64_t FirstObservation(platform::Database& job, const QString& results);
// All observations were entered after these results had been written, which are the task with this key.
bool HaveAllComeSince(platform::Database& job, const QString& results, std::int64_t task);
double StateOfTraverse(platform::Database& job, std::int64_t task);
// The traverse of the job that is in this state, or 0 for the whole network. Nothing: they have changed since.
std::optional<std::int64_t> FindObservations(platform::Database& job, const QString& results, double state);

// Where a point is adjusted in one network only, a table of its own says so (see NetworkRoles). Older jobs have none.
bool HasNetworkRoles(platform::Database& job);
void MakeNetworkRoles(platform::Database& job);
bool HasNetworkRole(platform::Database& job, std::int64_t point);  // an adjustment has placed it, say
// The point is about to get this type from somebody who doesn't know its place (network 0) or its height (1): there it
// stays adjusted or fixed.
void KeepRole(platform::Database& job, std::int64_t point, int network, int type);
// A task, or a change of many points, has given this one other values than these: it stays adjusted in the networks
// where it was.
void KeepAdjusted(platform::Database& job, std::int64_t point, double X, double Y, double H);
void ForgetNetworkRoles(platform::Database& job, std::int64_t point);  // the user has decided by the type

// While one of these lives, the observations are only written in another way: in another unit of angles, or with the
// new numbers of their points. Results that knew them before go on knowing them.
class SameObservations {
public:
    explicit SameObservations(platform::Database& job);
    void Written();  // they are

private:
    struct Results {
        std::int64_t task;
        QString type;
        std::int64_t traverse;
    };
    struct Former {
        QString type;
        std::int64_t end;
        double state;
        std::int64_t traverse;  // that was adjusted by itself; 0: the observations before `end`
    };
    double StateNow(const Former& of) const;
    platform::Database& fJob;
    std::vector<Results> fKnown;
    std::vector<Former> fFormer;  // on which fixed points rest, or those of deleted results
};

}  // namespace fieldor
