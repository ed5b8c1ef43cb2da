#pragma once
#include "COMMON/GisCommons/tables/GeoTableAbstract.h"

namespace pointra {

bool IsPhoto(const QString& path);

// Where the photo was taken, named after its file: X is the latitude and Y the longitude. Nothing when it doesn't say.
std::optional<gis::TGeoPoint> ReadGPSExif(const QString& path);

}  // namespace pointra
