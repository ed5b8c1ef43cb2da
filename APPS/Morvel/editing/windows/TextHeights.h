#pragma once
#include <QHash>

#include "APPS/Morvel/gml/Identity.h"
#include "COMMON/CAD/maptools/ElevationTexts.h"

namespace cad {
class TMorvelService;
}

// Texts that show the heights of objects. Where an object has its height as a number of its own, changing the text
// alone would leave the former height in the register.
namespace morvel {

using ShownTexts = QHash<QString, gml::Text>;  // by handle
ShownTexts SelectedTexts();

// Once the elevation texts that were selected are changed, so are the heights of their objects. They rise by the shift,
// or become those that are listed where the object stands; what isn't listed there stays, and what would change by more
// than a correction does only when the user wants it, also a text without an object. A height that has no text, as
// often a chamber's bottom, goes with the others of its object. Then each text says what its object does.
void HeightsFollowTexts(const ShownTexts& before, const cad::ElevationChange& change, const cad::TMorvelService& list);

}  // namespace morvel
