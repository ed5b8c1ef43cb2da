#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/tools/SplitPolyline.h"

// Lines and areas of the base map are cut in two and put together, with all that refers to them.
namespace morvel {

void BreakElement(const QString& handle);  // an empty one: the user picks the element
void JoinElements();

// The parts from `a` to `b` and from `b` back to `a`; areas if `closeParts`, each with the holes that lie in it.
std::optional<cad::SplitParts> SplitOutline(const cad::ICadModelPolylineEntity& outline, const cad::TCadPoint3D& a,
                                            const cad::TCadPoint3D& b, bool closeParts);

// One area, clockwise, with the look and the attributes of `main`. Null unless the two have a side in common.
cad::Ref<cad::ICadModelPolylineEntity> JoinSurfaces(const cad::ICadModelPolylineEntity& main,
                                                    const cad::ICadModelPolylineEntity& joined);

// The vertices that the main line gains, from the common end outwards.
struct LineExtension {
    bool AtStart = false;
    cad::TCadPoint3DArray Points;
};
std::optional<LineExtension> ExtensionByLine(cad::Vertices main, cad::Vertices joined);  // none unless two ends meet

// The main attribute string, its lists of references lengthened by those of the other.
QString MergeReferenceLists(QString main, const QString& joined);

}  // namespace morvel
