#pragma once
#include "COMMON/CAD/bridge/State.h"

namespace cad {

// The bracket round every operation: has a host chosen, connects, and closes only what it opened. Brackets nest, so
// one held round a loop saves the loop its connects. When the host is not there the user is told once, and the host's
// objects throw HostError.
class Connection {
public:
    Connection();
    Connection(const Connection&) = delete;
    ~Connection();

    explicit operator bool() const { return Bridge().LinkOk && !Bridge().HostMissed; }  // the host was reached
    bool Opened() const { return fOpened; }                                             // by this one

private:
    bool fOpened = false, fMissed = false;
};

// No window of the bridge opens while it lives.
class QuietBridge {
public:
    QuietBridge();
    QuietBridge(const QuietBridge&) = delete;
    ~QuietBridge();

private:
    const bool fWasQuiet;
};

// While it lives, the bridge works only in the drawing that is open now. Once the user has gone to another one, the
// host counts as missed: versions of a map have the same handles, so what was read here would be written there.
class KeptDrawing {
public:
    KeptDrawing();
    KeptDrawing(const KeptDrawing&) = delete;
    ~KeptDrawing();

    static bool WasLeft() { return Bridge().DrawingLeft; }
};

// Misses the host if another drawing is open than the kept one. Every connection does so, and whatever finds elements
// by their handles within one.
void CadStayInDrawing();

void CadKeepDrawing();  // from here on it is the open one

// What tells the open drawing from others: its path, or, where no object model knows that, the file in the host's
// title. Nothing when the host doesn't answer.
std::optional<QString> CadIdentifyDrawing();

HostValue CadOpenDocument();  // the open drawing's object, in the AutoCAD family
// Whether no other drawing is open than `drawing`, whose object is `document`. When it was saved under a new name,
// `drawing` becomes that.
bool CadIsStillOpen(std::optional<QString>& drawing, const HostValue& document);

enum class HostAnswer { Yes, Busy, Gone };
HostAnswer CadAskHost();  // in the caller's connection

// With no platform chosen, runs CadInitialize and closes its connection; `silent` forbids the not-running window.
void CadEnsureInitialized();
void CadEnsureInitializedEx(bool silent);

// A host that was not reached before, or is another one than before, is examined first, as by CadInitialize.
// True when this call opened the connection and so owes a CadDisconnect; LinkOk tells the rest.
bool CadConnect();
void CadDisconnect();
void CadReconnect();

// A new object of the host, unless the last try at this class never came back and the user would rather not repeat it.
// Throws HostError.
HostValue CreateCadOleObjectGuarded(const QString& className);

// Find out which MicroStation runs and by which channel it answers, and set the state so. False when none does.
bool UstnAutoConfigV8First(bool version7Allowed);
bool UstnAutoConfigV7First(bool version8Allowed);

// Loads the settings, has a platform detected or chosen if there is none, connects and finds out which product
// answered. True when the connection that it made is still open.
bool CadInitialize();

}  // namespace cad
