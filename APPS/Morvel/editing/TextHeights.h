#pragma once
#include <QHash>
#include <functional>
#include <optional>

#include "APPS/Morvel/gml/Identity.h"

// Texts that show the heights of objects. Where an object has its height as a number of its own, changing the text
// alone would leave the former height in the register.
namespace morvel {

using ShownTexts = QHash<QString, gml::Text>;  // by handle
ShownTexts SelectedTexts();

// The objects' heights follow the texts that say something else than `before`: they rise by `shift`, also those of the
// same objects that no text shows. Without one they are what was measured where the object stands, whatever lies nearer
// to the text, and however far away it was written; one that wasn't, as often a chamber's bottom, stays, and its text
// says that again. Texts that were moved to their new heights get the object's.
using MeasuredHeight = std::function<std::optional<double>(const cad::TCadPoint3D& place, const QString& before)>;
void HeightsFollowTexts(const ShownTexts& before, std::optional<double> shift, const MeasuredHeight& measured);

}  // namespace morvel
