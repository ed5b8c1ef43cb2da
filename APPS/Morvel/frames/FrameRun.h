#pragma once
#include <functional>

#include "APPS/Morvel/frames/FrameProject.h"

namespace morvel::frames {

// What the run asks about the sheets' own drawings, beyond the usual buttons.
struct FileQuestions {
    enum Replace { Yes, No, Abort, All };
    std::function<Replace(const QString& question)> AskReplace;
    std::function<bool(const QString& question)> AskRetry;
};

// Draws the frames of all sheets in the host, and attaches their references. Gives how many sheets it has done. The
// user's stop is an Abort, and what was drawn stays. A sheet's existing drawing is replaced only by a complete copy of
// the seed.
int KreslRamki(const FrameProject& project, const FileQuestions& questions);

}  // namespace morvel::frames
