#pragma once
#include "COMMON/CAD/bridge/State.h"

// Finding the running host's objects and its window.
namespace cad {

// Takes the application, the document and the further objects of the state anew.
//     -4 they can't be read    -1 the channel is DDE    0 no host runs (the user is told)
//      1 the old ones still answered    2 they were dead    3 it is another drawing
int CadRefreshAutomationObjects();

// The running host of the chosen platform, under `progId` if one is given; empty when there is none. It may set the
// product's name and version code, and for ZwCAD+ the platform.
void GetCadApplicationObject(const QString& progId, HostValue& app);

void GetCadActiveObject(const QString& progId, HostValue& app);  // the handed-over one if any; throws HostError

void CadDetectIndexBase();  // sets ItemIndexBase; in the caller's connection

// Sets AngleBaseCorrection: what is added to angles on the AutoCAD family's command line, in the drawing's unit.
void CadUpdateAngleBase();

void CadActivateWindow();
std::optional<QString> CadHostTitle();  // of its window

void CadShowNotRunningDialog();  // and the settings, if the user asks for them there
void CadReportNotRunning();      // the same, if dialogs are allowed and this operation has not shown it yet

void CadReleaseAutomationObjects();  // ends the connection too

QString UstnClassName(TCadPlatformCode code);
bool HasUstnWindow();
bool HasAcadWindow();

}  // namespace cad
