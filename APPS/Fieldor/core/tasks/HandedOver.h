#pragma once
#include "APPS/Fieldor/core/tasks/TaskWalk.h"

// The adjustment has copies of what levelling lines, traverses and stations have measured. It goes on with the former
// ones when such a task is corrected, until that hands over its observations again. `results`: see NetworkState.h.
//
// So does a traverse or a line that was made of stations: "+PT12" stands for task 12 in plan, "+PH12" for its heights.
namespace fieldor {

class Session;

inline constexpr char kHandedOver[] = "handedOver";  // the state of a task that keeps what its readings were then
inline constexpr char kGivenLegs[] = "givenLegs";    // that of a line, which may give itself whole or in parts

// For each levelling line or traverse the points of what it gives now: {{"A", "1"}, {"1", "B"}}, of angles all three.
using GivenLegs = std::map<std::int64_t, QVariantList>;

// `all`: otherwise stations have given their references only, and the network goes on with their other sights as it had
// them.
void HandedOver(Session& session, const QString& results, const TaskIds& tasks, bool all = true,
                const GivenLegs& legs = {});
// Their observations stay in the networks, as in the lines that were made of them: these are named.
void DeleteHandedOver(Session& session, const TaskIds& tasks, const std::function<void()>& erase);
// Tasks have got other keys: these stations go on knowing the traverses and lines that were made of them. `now` is 0
// for one that the job lacks.
void FollowRuns(platform::Database& job, const TaskIds& stations,
                const std::function<std::int64_t(std::int64_t run)>& now);
// Names the tasks of this network that were corrected since.
QStringList CorrectedTasks(Session& session, const QString& results);
QStringList WhatIsCorrected(Session& session, const QString& results);  // they and what to do, in lines
void TellCorrectedTasks(Session& session, const QString& results);
// A text that changes with what these tasks read; empty: there are none.
QString ReadingsOfCorrected(platform::Database& job, const QString& results);
// The state of a results task that keeps which corrected tasks its run has named, by that text.
inline constexpr char kNamedAsCorrected[] = "namedAsCorrected";
// Not where the last run has named them all: the user may have corrected the observations himself.
bool RestsOnFormer(platform::Database& job, const QString& results);
// Names the results, traverses and lines that rest on former readings of the task.
QStringList RestingOnFormer(Session& session, std::int64_t task);

}  // namespace fieldor
