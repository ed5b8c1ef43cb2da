#pragma once
#include <QString>
#include <functional>
#include <optional>

#include "APPS/Morvel/strokes/Hatches.h"

// Drawing in the host that is never left half done by a failure.
namespace morvel {

// Runs `draw` in a HostBatch. When it fails, all that it has drawn is taken back and the error goes on; what was drawn
// before the user stopped it stays.
void DrawWhole(const std::optional<QString>& group, const std::function<void()>& draw);

// Throws unless this result of a bridge's placing operation says that the element was drawn.
void CheckPlaced(int result);

void PlaceStrokes(const Strokes& strokes);

// As one group of that description when "Grupuj wypełnienia" is on.
void DrawFill(const Strokes& strokes, const QString& group);

}  // namespace morvel
