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

// With no platform chosen, runs CadInitialize and closes its connection; `silent` forbids the not-running window.
void CadEnsureInitialized();
void CadEnsureInitializedEx(bool silent);

bool CadConnect();  // true when this call opened the connection and so owes a CadDisconnect; LinkOk tells the rest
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
