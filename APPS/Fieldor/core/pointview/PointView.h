#pragma once
#include <span>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

class Formats;

// A point with the key of its record.
struct ViewPoint : Punkt {
    std::int64_t id = 0;
};

Punkt CurrentPoint(platform::Table& points);
// A mean error (MP, MH) belongs to where the current point lay `before`, unless it is a `new` one.
void ForgetErrors(platform::Table& points, const Punkt& before, const std::function<bool(const QString& error)>& isNew);

// Those that the table shows, in its order.
std::vector<ViewPoint> ViewPoints(platform::Table& points);
// Runs `work` with each of them as the current one, and returns to the one that was. The user may stop it: Abort.
void WalkView(platform::Table& points, const QString& title, const std::function<void()>& work);

// Extent, means and standard deviations, line by line: of the positions and heights that are known.
QStringList PointStatistics(const TSetup& setup, std::span<const ViewPoint> points, const Formats& format);

// Points that lie close to each other: under each one those that follow it in the list, so that every pair stands there
// once. A position or height that isn't known is close to none. A list without end would help nobody: it stops after
// `most` pairs and says so.
constexpr size_t kMostPairs = 100'000;
QStringList ClosePoints(const TSetup& setup, std::span<const ViewPoint> points, double radius,
                        size_t most = kMostPairs);
QStringList CloseHeights(std::span<const ViewPoint> points, double tolerance, size_t most = kMostPairs);

}  // namespace fieldor
