#pragma once
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/DrawingHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Interactive.h"
#include "COMMON/CAD/bridge/LastElement.h"
#include "COMMON/CAD/bridge/TextSettings.h"

// What the interactive placements share. All in the caller's connection.
namespace cad::interactive {

// MicroStation.
inline HostValue InputQueue() { return Bridge().CadApplication["CadInputQueue"]; }
inline void SendKeyin(const Keyins& keyins) { InputQueue()("SendKeyin", keyins.text); }
QString UstnLastElement();  // its ID; empty without an object model

// Makes the active angle 0. Where the user's placing is waited for, he has his own angle and scale again at its end.
// Else he still holds the tool that needs them, and the host doesn't tell when he lets it go.
class UstnPlacing {
public:
    UstnPlacing(const ByUser& how, bool macroWaits, bool scales);
    ~UstnPlacing();
    Q_DISABLE_COPY_MOVE(UstnPlacing)
};

// The AutoCAD family.
bool InsertsByLisp();  // most of the IntelliCAD family have no "_-INSERT"
// Up to the insertion point. Unless the user gives the rotation, it is 0 whatever the drawing's ANGBASE.
CommandLine InsertCommand(const QString& block, const CommandLine& scale, bool userRotates, bool isMultiple = false);
void LetHostFinish();  // one product counts a new object only a little later

// Without an object model a program in the host waits for the end of the tool. True when that has left a new entity,
// which is registered then.
bool IsWatchedByLisp(const ByUser& how);
bool AcadDrawWatched(const CommandLine& tool, const ByUser& how = {});
bool AcadRegisterNewest(const ByUser& how);  // what the bridge itself has drawn

// Gives a system variable a value while it lives, if there is an object model.
class VariableForNow {
public:
    VariableForNow(const char* name, const HostValue& value);
    ~VariableForNow();
    Q_DISABLE_COPY_MOVE(VariableForNow)
    bool IsSet() const { return fIsSet; }

private:
    const char* fName;
    HostValue fBefore;
    bool fIsSet = false;
};

struct TextRequest {
    QString text;
    bool asks;  // the user types it, or changes it
    int mode;
    bool repeats;
    ByUser how;
};
int AcadStartText(const TextRequest& request);

}  // namespace cad::interactive
