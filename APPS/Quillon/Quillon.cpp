// The library by which a program that carries no CAD code reaches the drawing of the running host.
#include <QCoreApplication>

#include "COMMON/CAD/bridge/windows/BridgeSession.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "COMMON/Misc/settings/ProgramRun.h"
#include "PLATFORM/ui/GuiProgress.h"
#include "PLATFORM/ui/GuiPrompts.h"

namespace {

// The library has its own copy of all that a program sets up at its start. It does so at its first use, since programs
// load it merely to see that it is there, and it ends with the caller's application object.
class Session : public QObject {
public:
    static void Ensure() {
        static QPointer<Session> session;
        if (!session) session = new Session;
    }

private:
    Session() : QObject(QCoreApplication::instance()) { platform::Prompts::Use(&fPrompts); }
    ~Session() override { platform::Prompts::Use(nullptr); }

    misc::ProgramRun fRun;
    platform::GuiPrompts fPrompts;
    platform::GuiProgress fProgress;
    cad::BridgeSession fBridge;
};

}  // namespace

// In the thread of the windows. True when `App` is connected to a host; else the user has been told, or has cancelled
// the choice of one. The choice is kept for later calls.
extern "C" Q_DECL_EXPORT bool f17(cad::Ref<cad::ICadModelApplication>& App) {
    Session::Ensure();
    return cad::CreateCadModelApplication(App, cad::capAutomatic);
}
