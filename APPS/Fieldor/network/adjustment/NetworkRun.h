#pragma once
#include "APPS/Fieldor/core/data/NetworkState.h"

// The adjustment of the open job: from the tasks that hold its observations to the task that holds the results.
// Progress and faults are told as lines of the message log.
namespace fieldor {

class Session;

enum class RunEnd { Failed, NothingToAdjust, Done };  // NothingToAdjust: all points that were met are fixed
RunEnd RunNetworkAdjustment(Session& session, NetworkKind kind);
// Of one traverse, by the key of its task. It must be tied to known points at both ends. All but the control points
// between them are adjusted, whatever they are in the network.
RunEnd RunTraverseAdjustment(Session& session, std::int64_t task);

// What errors the plane network will have, before anything is measured exactly: the results are the approximate
// coordinates with the errors that follow from those of the observations.
RunEnd RunAccuracyAnalysis(Session& session);

// Adds the errors to the results of the last adjustment. Refused after an analysis, whose results took their place.
void ComputeErrorsFromSavedMatrix(Session& session);

}  // namespace fieldor
