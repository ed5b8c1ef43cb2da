#pragma once
#include <QVariantMap>

#include "APPS/Fieldor/network/adjustment/NetworkObservations.h"

namespace fieldor {

// A point that was computed stands fixed like a known one, but the network may be there to settle its place: the user
// is asked once. About a point that was adjusted he is asked again when the results are outdated.
// Returns those that he wants adjusted: their types, by their numbers. In `points` they are so by now.
QVariantMap AskForComputedPoints(Session& session, NetworkKind kind, NetworkPoints& points);

}  // namespace fieldor
