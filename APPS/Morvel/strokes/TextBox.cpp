#include "APPS/Morvel/strokes/TextBox.h"

namespace morvel {

using cad::TCadPoint3D;

LeaderBox TextBoxCorners(const QString& text, double width, double height, double rotation, const TCadPoint3D& centre) {
    const qsizetype characters = QString(text).remove(QStringLiteral("%%u")).size();
    const double u = width / 2 * double(characters) * 0.75, w = height / 2 * 1.4;
    const auto corner = [&](double x, double y) { return TCadPoint3D{x, y}.RotateAboutOrigin(-rotation).Add(centre); };
    return {corner(-u, -w), corner(u, -w), corner(u, w), corner(-u, w)};
}

cad::TCadVector3D LeaderAnchorOnTextBox(const QString& text, int mode, double width, double height, double rotation,
                                        const TCadPoint3D& centre, const TCadPoint3D& picked) {
    const LeaderBox box = TextBoxCorners(text, width, height, rotation, centre);
    const TCadPoint3D inText = TCadPoint3D(picked).Subtract(centre).RotateAboutOrigin(rotation);
    const bool lower = mode == kLeaderNearerEdge ? inText.Y < 0 : mode == kLeaderLowerEdge;
    const TCadPoint3D &left = lower ? box.LB : box.LT, &right = lower ? box.RB : box.RT;
    return inText.X > 0 ? cad::TCadVector3D{left, right} : cad::TCadVector3D{right, left};
}

}  // namespace morvel
