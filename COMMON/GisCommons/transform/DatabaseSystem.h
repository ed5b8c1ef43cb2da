#pragma once
#include <optional>
#include <vector>

#include "COMMON/GisCommons/geodesy/GridShift.h"
#include "COMMON/GisCommons/kernel/Bulk.h"
#include "COMMON/GisCommons/kernel/ConformalPolynomial.h"
#include "COMMON/GisCommons/transform/ProjLibrary.h"
#include "COMMON/Misc/projections/ProjectionData.h"

namespace gis {

// A coordinate system of the projections database. PROJ computes its map; its extra parameters may add
//   localtrans=…     a polynomial between the map and local coordinates, one for each direction
//   kor65=zone       the corrections of the system 1965
//   gridshift=1,…    a grid of shifts on the map, or (2,…) between latitudes and longitudes
class DatabaseSystem {
public:
    static std::expected<DatabaseSystem, QString> Create(const misc::TProjectionData& data, const QString& gridFolder);

    // What can't be converted becomes NaN. Points outside a grid are not shifted.
    void ToWgs84(std::span<const MapPoint> points, std::span<GeoPoint> places) const;
    void FromWgs84(std::span<const GeoPoint> places, std::span<MapPoint> points) const;

private:
    using Polynomial = ConformalPolynomial<std::vector<Complex>>;
    enum class Grid { None, OnMap, Geographic };

    void ReadLocalTransformation(const QString& list);
    std::expected<void, QString> ReadGrid(const QString& value, const QString& folder);
    std::expected<PlaneXY, GeoError> Uncorrected(MapPoint point) const;
    std::expected<PlaneXY, GeoError> Corrected(const PlaneXY& point) const;

    std::optional<ProjTransformation> fToWgs84;
    std::optional<Polynomial> fToMap, fFromMap;
    int fZone1965 = 0;
    Grid fGridKind = Grid::None;
    TGridShift fGrid;
};

}  // namespace gis
