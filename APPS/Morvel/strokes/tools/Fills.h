#pragma once
#include <QString>

#include "APPS/Morvel/strokes/Hatches.h"
#include "COMMON/CAD/model/ICadModel.h"

// The fills of slopes, walls, stairs, tracks and ditches: the user shows their lines in the host, and the strokes are
// drawn there with the active properties. A cancelled pick draws nothing and gives 0.
namespace morvel {

// The vertices of a line, without its arcs; a closed one ends where it began. Nothing when the user cancels or picks
// something else.
std::optional<cad::TCadPoint3DArray> PickLine(const QString& prompt);

// ------------------------------------------------------------------------------- of elements that are there already

// None unless the outline's attributes tell where its crest begins and ends.
Strokes SlopeOfOutline(const cad::ICadModelEntity& outline, double spacing, int mode);
// Across a wall's outline, or across the line that stands for a narrow wall. `isLine`: even when it is closed.
Strokes WallOfElement(const cad::ICadModelEntity& wall, bool triple, double spacing, bool isLine = false);
// Without a walking line they follow the outline's "poliliniaKierunkowa", or else its shape.
Strokes StairsOfOutline(const cad::ICadModelEntity& outline, double stepSpacing,
                        cad::TCadPoint3DArray walkingLine = {});

// --------------------------------------------------------------------------------------------------------- commands

int DrawSlopeHatching(cad::Vertices crest, cad::Vertices toe, double spacing, int mode);
// From a crest and a toe, whose handles it gives, or from one outline.
int DrawSlopeHatchingInteractive(int mode, QString& topHandle, QString& footHandle, double spacing);
void DrawSlopeHatchingCommand(int mode, double spacing);

// A group of strokes between two lines at each click. MicroStation's BASIC goes on with it after the call has returned.
int DrawRetainingWallHatchStrokes(bool triple, double spacing);

int DrawTrackFoulingMarks(double distance);  // gives their number

// 1 when it drew a chevron. The centre line is there whenever both banks were picked; the caller draws it.
int DrawDitchFillAndCenterLine(cad::TCadPoint3DArray& centreLine, double coefficient);
QString& FillFirstLineHandle();  // of the left bank; the right one is the bridge's last pick

}  // namespace morvel
