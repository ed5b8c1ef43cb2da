#pragma once
#include <QString>

namespace platform {
class HostValue;
}

// Joins the elements drawn between a begin and an end: into a group or a block on the AutoCAD family, into a cell on
// MicroStation V8. Needs automation. Lines and symbols join by themselves; on MicroStation they show only at the end.
// Corners are north, east, height.
namespace cad {

int CadBeginObjectGroup();  // always 1; the elements of a collection that is still open stay single
bool CadAddObjectToGroup(const platform::HostValue& Obj, double X1, double Y1, double Z1, double X2, double Y2,
                         double Z2);
// Adds all that the drawing has gained since the begin, each with this box.
void CadCollectNewObjectsIntoGroup(double X1, double Y1, double Z1, double X2, double Y2, double Z2);

// `Name` is "*" for a group without one. `CopyElements` is for MicroStation's elements that are in the model still.
// 1 joined, or nothing to join; 0 no collection was open, or the elements had to stay single.
int CadEndObjectGroup(const QString& Name, const QString& Description, bool CopyElements);

}  // namespace cad
