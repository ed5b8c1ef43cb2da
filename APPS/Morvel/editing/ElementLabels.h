#pragma once
#include "APPS/Morvel/base/UserCommands.h"
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/templates/ObjTemplate.h"

// Labels of objects, the lengths of their sides, and the heights of utility lines.
namespace morvel {

// For the whole program; they are not stored. The first is a mode of MrvCzolowka().
inline int HeadLinePrecisionMode = -2;
inline bool HeadLineSettingsForAll = true;  // also for the head lines of templates that have a precision of their own

// Asks for one object after another. `alongAxis`: many labels along an outline instead of one that the user places.
void InsertElementLabel(bool alongAxis);
// A spacing of 0 gives each object one label in its middle.
void LabelElements(const cad::ICadModelEntities& source, cad::ICadModelEntities& target, double spacing);
void LabelSelectedElements(double spacing);

struct HeadLine {
    QString Text;
    cad::TCadPoint3D Position;  // of the middle of its lower edge
    double Direction = 0;       // counter-clockwise; it reads from left to right
};
// For the straight segments that have a length.
std::vector<HeadLine> HeadLinesOf(const cad::ICadModelPolylineEntity& line, int precisionMode, double textWidth);
void DrawHeadLinesOnSelectedLines();
void DrawHeadLinesBetweenPicks(int precisionMode);   // of each picked point and the next
void DrawHeadLinesOfTemplate(const UserCall& call);  // the user command CZOLOWKA(precision mode)

bool IsRightwardAngle(double angle);  // a text turned by it reads from left to right

// A symbol and then its text for each vertex that has a height in the coordinate tables and no such symbol yet. Their
// handles are provisional.
cad::Ref<cad::ICadModelEntities> BuildMultiLevelLabel(const cad::ICadModelPolylineEntity& line,
                                                      const cad::TCadObjTemplate& symbolTemplate,
                                                      const cad::TCadObjTemplate& textTemplate);

// A leader of three or more vertices, the shelf first, after its texts went by `shift`: the tip stays, and the end of
// the shelf that is nearer to it leads on.
cad::TCadPoint3DArray MovedLeader(cad::Vertices leader, const cad::TCadPoint3D& shift);
void MoveMultiLevelLabelWithLeader();

}  // namespace morvel
