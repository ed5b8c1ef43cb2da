#pragma once
#include <QString>

// What the next texts and symbols get. The state keeps each value, for hosts that have no such setting. Results are
// those of ActiveProperties.h.
namespace cad {

// "number name" on MicroStation V8, the style's name on the AutoCAD family; empty without automation.
void CadGetActiveFont(QString& Font);
// A font number, a style name, or both with a blank or "|" between them. 2: the style is missing, "Standard" is active.
int CadSetTextStyle(const QString& Spec);

// A negative value leaves that setting as it is. 1 on MicroStation, 0 elsewhere.
int CadSetTextSize(double Height, double Width, double Slant);
int CadSetTextJustification(int Code);  // an alignment code of the model; 1 on MicroStation, 0 elsewhere
int CadSetTextUnderline(bool On);

int CadSetActiveAngle(double Angle);  // degrees, and unlike all other angles of the bridge clockwise

// MicroStation turns and scales by them what the user draws next. Whoever changes one notes it first, unless the user
// still holds the tool that needs the change; the end of a batch restores both.
void NoteUsersAngle();
void NoteUsersScale();
void RestoreUsersAngleAndScale();

}  // namespace cad
