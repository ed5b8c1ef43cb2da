#pragma once
#include "APPS/Morvel/frames/FrameProject.h"

namespace morvel::frames {

// Attaches the drawing of a row of references to the sheet's, and moves, scales, clips and merges it as the row asks.
// Passes over a file that is missing or is the sheet's own; throws for an expression without a value.
void AttachReference(const FrameProject& project, const TFrameSheet& sheet, const QStringList& row);

}  // namespace morvel::frames
