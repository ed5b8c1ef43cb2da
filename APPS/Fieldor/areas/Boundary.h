#pragma once
#include <QStringList>
#include <span>

#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/points/Outline.h"

// Boundaries of plots: rings of points that may or may not repeat the first one at their end. An enclave is cut out by
// going on to it, around it and back: 1,2,3,4,1,11,12,13,11.
namespace fieldor {

// A side by the numbers of its ends, whichever way it is walked.
using BoundarySide = std::pair<QString, QString>;
inline BoundarySide SideOf(const QString& a, const QString& b) { return std::minmax(a, b); }

double BoundaryPerimeter(const TSetup& setup, std::span<const Punkt> ring);

// Whether the segments cross inside both of them; touching isn't crossing.
bool SegmentsCross(const Punkt& p1, const Punkt& p2, const Punkt& p3, const Punkt& p4);
bool PolygonSelfIntersects(std::span<const Punkt> ring);
// Whose ways to enclaves may cross anything. A plot doesn't go to a corner and the same way back, either.
bool PlotSelfIntersects(std::span<const Punkt> ring);

}  // namespace fieldor
