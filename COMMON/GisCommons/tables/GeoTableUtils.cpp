#include "COMMON/GisCommons/tables/GeoTableUtils.h"

#include <cmath>

namespace gis {
namespace {

double Distance(const TGeoPoint& point, const NearestQuery& to) { return std::hypot(point.X - to.X, point.Y - to.Y); }

void Include(GeoTableStatistics::Range& range, double value) {
    if (value == kEmptyCoordinate) return;
    if (++range.count == 1) range.min = range.max = value;
    range.min = std::min(range.min, value);
    range.max = std::max(range.max, value);
    range.mean += (value - range.mean) / range.count;
}

}  // namespace

std::optional<TGeoPoint> TAbstractGeoTable::Nearest(const NearestQuery& query) {
    std::optional<TGeoPoint> best;
    ForEachGeoPoint(*this, [&](const TGeoPoint& point) {
        if (!point.IsPlaced() || (query.requireHeight && !point.HasZ())) return;
        if (!query.name.isEmpty() && point.name != query.name) return;
        if (!best || Distance(point, query) < Distance(*best, query)) best = point;
    });
    return best;
}

std::unique_ptr<TGeoTable> CreateMemoryGeoTable() {
    auto table = std::make_unique<TGeoTable>();
    table->GeoTableType = gttMemory;
    table->SetActive(true);
    return table;
}

std::vector<TGeoPoint> GetGeoPointList(TAbstractGeoTable& table) {
    std::vector<TGeoPoint> points;
    ForEachGeoPoint(table, [&](const TGeoPoint& point) { points.push_back(point); });
    return points;
}

std::optional<TGeoPoint> FindGeoPointByName(TAbstractGeoTable& table, const QString& name) {
    for (bool more = table.First(); more; more = table.Next())
        if (auto point = table.GetPoint(); point && point->name == name) return point;
    return {};
}

std::optional<TGeoPoint> FindNearestGeoPoint(TAbstractGeoTable& table, const NearestQuery& query, double maxDistance) {
    const auto nearest = table.Nearest(query);
    return nearest && Distance(*nearest, query) <= maxDistance ? nearest : std::nullopt;
}

std::optional<GeoTableStatistics> GetGeoTableStatistics(TAbstractGeoTable& table) {
    if (!table.First()) return {};
    GeoTableStatistics statistics;
    ForEachGeoPoint(table, [&](const TGeoPoint& point) {
        Include(statistics.N, point.X);
        Include(statistics.E, point.Y);
        Include(statistics.Z, point.H);
    });
    return statistics;
}

}  // namespace gis
