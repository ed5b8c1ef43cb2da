#pragma once
#include <expected>

#include "COMMON/GisCommons/tables/GeoTableAbstract.h"

// Files for other programs and for instruments. An older file stays until the new one is complete, and errors are texts
// for the user. The writers show their progress, and throw when the user stops them.
namespace gis {

enum TGeoTableGisExportFormat { gtefKML, gtefPCX, gtefWPT, gtefGPX, gtefFugawi, gtefGeoJSON };

struct GeoBounds {
    double MinLat = 0, MinLon = 0, MaxLat = 0, MaxLon = 0;
};

// X is the latitude and Y the longitude, in degrees of WGS 84. Points that lack either are left out.
std::expected<void, QString> ExportGisFile(TAbstractGeoTable& table, TGeoTableGisExportFormat format,
                                           const QString& path);
std::expected<void, QString> WriteGisFile(TAbstractGeoTable& table, TGeoTableGisExportFormat format,
                                          const QString& path, const GeoBounds& bounds);

// Points without a name are left out, and in SDR33 those without X or Y too. A missing coordinate is not written.
// In GSI the easting Y comes first: that is what its word 81 means to instruments and to Fieldor.
std::expected<void, QString> WriteGsiFile(TAbstractGeoTable& table, bool gsi16, const QString& path);
std::expected<void, QString> WriteSokkiaSdrFile(TAbstractGeoTable& table, const QString& path);

// No number and no coordinate is longer than a word of GSI 8: they stay below 100 km.
bool FitsGsi8(TAbstractGeoTable& table);

}  // namespace gis
