#pragma once
#include <QHash>
#include <functional>
#include <optional>

#include "COMMON/CAD/geometry/CadPoint.h"

// Texts that show the heights of objects. Where an object has its height as a number of its own, changing the text
// alone would leave the former height in the register.
namespace morvel {

using ShownTexts = QHash<QString, QString>;  // by handle
ShownTexts SelectedTexts();

// The objects' heights follow the texts that say something else than `before`. `change` gives the new height for the
// former one, and the place of its text. Heights of the same objects that no text shows rise by `shift`.
using HeightChange = std::function<std::optional<double>(double height, const cad::TCadPoint3D& place)>;
void HeightsFollowTexts(const ShownTexts& before, const HeightChange& change, double shift);

}  // namespace morvel
