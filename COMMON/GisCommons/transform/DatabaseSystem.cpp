#include "COMMON/GisCommons/transform/DatabaseSystem.h"

#include <limits>

#include "COMMON/GisCommons/geodesy/Corrections1965.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

const QString kGeographic = u"+proj=longlat +ellps=WGS84 +datum=WGS84 +no_defs"_s;
constexpr double kNone = std::numeric_limits<double>::quiet_NaN();
constexpr double kDegree = std::numbers::pi / 180;

// Grids of latitudes and longitudes count in radians.
void Shift(const TGridShift& grid, bool (TGridShift::*shift)(double&, double&) const, GeoPoint& place) {
    double longitude = place.longitude * kDegree, latitude = place.latitude * kDegree;
    if ((grid.*shift)(longitude, latitude)) place = {latitude / kDegree, longitude / kDegree};
}

}  // namespace

std::expected<DatabaseSystem, QString> DatabaseSystem::Create(const misc::TProjectionData& data,
                                                              const QString& gridFolder) {
    const auto way = ProjTransformation::Create(data.Proj4definition, kGeographic, gridFolder);
    if (!way) return std::unexpected(way.error());
    DatabaseSystem system;
    system.fToWgs84 = *way;
    system.ReadLocalTransformation(misc::GetXDataValue(data.CustomParams, u"localtrans"_s));
    system.fZone1965 = platform::ReadInt(misc::GetXDataValue(data.CustomParams, u"kor65"_s)).value_or(0);
    if (const auto grid = misc::FindXDataValue(data.CustomParams, u"gridshift"_s))
        if (const auto read = system.ReadGrid(*grid, gridFolder); !read) return std::unexpected(read.error());
    return system;
}

// Any text, the number of coefficients n, and two blocks: for the way to the map and for the way back. Each has scale,
// centre X and Y, offset X and Y, and n coefficients of two numbers. A list of another length doesn't count.
void DatabaseSystem::ReadLocalTransformation(const QString& list) {
    const QStringList items = list.split(u',');
    const qsizetype n = platform::ReadInt(items.value(1)).value_or(0);
    if (n < 1 || items.size() != 4 * n + 12) return;
    const auto block = [&](qsizetype first) {
        const auto number = [&](qsizetype i) { return Real(misc::StrToFloatInv(items[first + i])); };
        Polynomial p{{number(1), number(2)}, number(0), {number(3), number(4)}, {}};
        for (qsizetype k = 0; k < n; ++k) p.c.emplace_back(number(5 + 2 * k), number(6 + 2 * k));
        return p;
    };
    fToMap = block(2);
    fFromMap = block(2 * n + 7);
}

std::expected<void, QString> DatabaseSystem::ReadGrid(const QString& value, const QString& folder) {
    const int kind = platform::ReadInt(value.section(u',', 0, 0)).value_or(0);
    if (kind != 1 && kind != 2) return std::unexpected(u"Nieznany rodzaj gridu: "_s + value);
    auto grid = TGridShift::Create(platform::ExistingPath(folder + u'/' + value.section(u',', 1)));
    if (!grid) return std::unexpected(grid.error().Message());
    fGridKind = Grid(kind);
    fGrid = std::move(*grid);
    return {};
}

std::expected<PlaneXY, GeoError> DatabaseSystem::Uncorrected(MapPoint point) const {
    if (fGridKind == Grid::OnMap) fGrid.SubstractShift(point.Y, point.X);
    PlaneXY onMap{point.X, point.Y};
    if (fToMap) onMap = (*fToMap)(onMap);
    return fZone1965 ? Apply1965Correction(onMap, fZone1965, Direction1965::StoredToFormula) : onMap;
}

std::expected<PlaneXY, GeoError> DatabaseSystem::Corrected(const PlaneXY& point) const {
    std::expected<PlaneXY, GeoError> stored = point;
    if (fZone1965) stored = Apply1965Correction(point, fZone1965, Direction1965::FormulaToStored);
    if (stored && fFromMap) stored = (*fFromMap)(*stored);
    if (!stored || fGridKind != Grid::OnMap) return stored;
    double x = double(stored->Y), y = double(stored->X);
    fGrid.AddShift(x, y);
    return PlaneXY{y, x};
}

void DatabaseSystem::ToWgs84(std::span<const MapPoint> points, std::span<GeoPoint> places) const {
    if (points.empty()) return;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const auto p = Uncorrected(points[i]);
        places[i] = p ? GeoPoint{double(p->X), double(p->Y)} : GeoPoint{kNone, kNone};
    }
    fToWgs84->Forward(&places[0].longitude, &places[0].latitude, sizeof(GeoPoint), points.size());
    if (fGridKind != Grid::Geographic) return;
    for (GeoPoint& place : places.first(points.size())) Shift(fGrid, &TGridShift::SubstractShift, place);
}

void DatabaseSystem::FromWgs84(std::span<const GeoPoint> places, std::span<MapPoint> points) const {
    if (places.empty()) return;
    for (std::size_t i = 0; i < places.size(); ++i) {
        GeoPoint place = places[i];
        if (fGridKind == Grid::Geographic) Shift(fGrid, &TGridShift::AddShift, place);
        points[i] = {place.latitude, place.longitude};
    }
    fToWgs84->Back(&points[0].Y, &points[0].X, sizeof(MapPoint), places.size());
    for (MapPoint& point : points.first(places.size())) {
        const auto p = Corrected({point.X, point.Y});
        point = p ? MapPoint{double(p->X), double(p->Y)} : MapPoint{kNone, kNone};
    }
}

}  // namespace gis
