#pragma once
#include "APPS/Morvel/frames/FrameProject.h"

namespace morvel::frames {

// Attaches the drawing of a row of references to the sheet's, and moves, scales, clips and merges it as the row asks.
// Passes over the sheet's own file; throws for an expression without a value. False: there is no such file, or the host
// did not take it.
bool AttachReference(const FrameProject& project, const TFrameSheet& sheet, const QStringList& row);

}  // namespace morvel::frames
