#pragma once
#include <QSet>
#include <QString>
#include <optional>

#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {

// Which part of a point is told where the job has it already. KeepOld: not its height. Alone: nothing but that.
enum class Heights { FromPoint, KeepOld, Alone };

enum class CoordinateKind { Metres, Angles };  // latitudes and longitudes are never rounded as metres are

// Who computes. "Oblicz" may ask the user; "Przelicz", reports and other windows may not.
struct RunMode {
    bool asks = true;
    QSet<QString> agreed = {};  // points that results may take from others: he was asked about all of them at once
};

// How a point comes into the job.
struct Storing {
    Heights heights = Heights::FromPoint;
    CoordinateKind kind = CoordinateKind::Metres;
    std::optional<CollisionRule> existing = {};  // for this point, in place of the user's rule
    RunMode run = {};
    // It brings more than its coordinates. The user may have corrected that in the stored one, so he is asked also
    // where both lie together.
    bool hasAttributes = false;
    // It was made of the very point that it meets: their mean with others, or the same place in another system. It can
    // only take its place, and leaves it there when its row is deleted.
    bool isMadeOfIt = false;
};

}  // namespace fieldor
