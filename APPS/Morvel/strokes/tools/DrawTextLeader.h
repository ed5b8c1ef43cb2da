#pragma once
#include "APPS/Morvel/strokes/TextBox.h"

namespace morvel {

// The user picks a text and the point to which its leader runs; with `repeat`, until he cancels. The leader has the
// active properties unless `LeaderTakesTextProperties`. 1 when a text was picked.
int DrawTextLeader(int mode, bool repeat, bool LeaderTakesTextProperties = false);

}  // namespace morvel
