#pragma once
#include <vector>

#include "COMMON/CAD/bridge/State.h"

// The user shows something in the host. X is north and Y east. Each of these connects by itself and gives 1 picked,
// 0 cancelled or failed, kNoSuchOperation; without a pick no coordinate is written.
namespace cad {

int CadGetPoint(const QString& prompt, double& X, double& Y, double& Z);

int CadPickRectangle(const QString& prompt, double& X1, double& Y1, double& X2, double& Y2);  // X1 <= X2, Y1 <= Y2

// At least three vertices, in the host's order: `xs` east, `ys` north. MicroStation's macro repeats the first at the
// end, and the AutoCAD family gives the last click first.
int CadGetShape(const QString& prompt, std::vector<double>& ys, int& count, std::vector<double>& xs);

// The handle is empty when nothing was picked. The state's LastPick has the height and the model as well.
void CadPickElement(const QString& prompt, double& X, double& Y, QString& handle);
void CadPickElementPoint(const QString& prompt, double& X, double& Y, QString& handle);
void CadPickElementHandle(const QString& prompt, QString& handle);
void CadNotePick(const TCadLastPick& pick);  // as the last one, and its element as the last element

}  // namespace cad
