#pragma once
#include "APPS/Fieldor/exchange/points/PointTextImport.h"
#include "PLATFORM/text/Xml.h"

// Point files of the registers and map systems of Polish offices.
namespace fieldor {

PointFile ReadTangoPoints(platform::TextReader& file);
PointFile ReadOdgikWarsawPoints(platform::TextReader& file);  // the last three fields together are the type
// Only attributes, of points that the job has.
PointFile ReadEwmapaAttributes(platform::TextReader& file);

// Full identifiers of points (146501_1.0001.123) are long: without the code of the commune, or only what follows the
// last dot.
enum class Identifiers { Long, Short };
PointFile ReadSwdePoints(platform::TextReader& file, Identifiers identifiers);
// The features of boundary points, counted in `line`. A document of another kind is an error.
std::expected<PointFile, platform::ReadError> ReadGmlBoundaryPoints(const platform::XmlNode& document,
                                                                    Identifiers identifiers);

}  // namespace fieldor
