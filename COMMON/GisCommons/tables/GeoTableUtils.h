#pragma once
#include <memory>
#include <vector>

#include "COMMON/GisCommons/tables/GeoTable.h"

namespace gis {

std::unique_ptr<TGeoTable> CreateMemoryGeoTable();  // active and empty

// Walks the table from its first point.
template <class Visit>
void ForEachGeoPoint(TAbstractGeoTable& table, const Visit& visit) {
    for (bool more = table.First(); more; more = table.Next())
        if (const auto point = table.GetPoint()) visit(*point);
}
std::vector<TGeoPoint> GetGeoPointList(TAbstractGeoTable& table);
std::optional<TGeoPoint> FindGeoPointByName(TAbstractGeoTable& table, const QString& name);  // by a walk
// Nothing when the nearest point is farther away than `maxDistance`.
std::optional<TGeoPoint> FindNearestGeoPoint(TAbstractGeoTable& table, const NearestQuery& query, double maxDistance);

// Each over the points that have the coordinate; all 0 when none has it.
struct GeoTableStatistics {
    struct Range {
        double min = 0, max = 0, mean = 0;
        int count = 0;
    } N, E, Z;
};
std::optional<GeoTableStatistics> GetGeoTableStatistics(TAbstractGeoTable& table);  // nothing for an empty table

}  // namespace gis
