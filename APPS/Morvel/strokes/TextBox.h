#pragma once
#include <QString>

#include "COMMON/CAD/geometry/Vectors.h"

// Where a leader underlines a text. Points are the drawing's; `rotation` is in radians and, as the pick of a text gives
// it, clockwise.
namespace morvel {

struct LeaderBox {
    cad::TCadPoint3D LB, RB, RT, LT;
};
// Estimated from the number of characters and the size of one.
LeaderBox TextBoxCorners(const QString& text, double width, double height, double rotation,
                         const cad::TCadPoint3D& centre);

enum LeaderMode { kLeaderNearerEdge = 0, kLeaderLowerEdge = 1, kLeaderUpperEdge = 2 };
// The lower or upper edge of that box, running towards the side of `picked`.
cad::TCadVector3D LeaderAnchorOnTextBox(const QString& text, int mode, double width, double height, double rotation,
                                        const cad::TCadPoint3D& centre, const cad::TCadPoint3D& picked);

}  // namespace morvel
