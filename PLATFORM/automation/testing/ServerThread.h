#pragma once
#include <QEventLoop>
#include <QSemaphore>
#include <QThread>

#include "PLATFORM/automation/Socket.h"

namespace platform {

// Another program for a test: a `Served` made of `arguments` answers at the user's socket, from a thread of its own,
// until this goes. That is as sudden for its callers as if it were killed.
template <class Served>
class ServerThread {
public:
    explicit ServerThread(const auto&... arguments)
        : fThread(QThread::create([=, this] {
              Served served(arguments...);
              AutomationServer server(served, dynamic_cast<HostWindows*>(&served));
              server.Listen(SocketPath());
              fListens.release();
              QEventLoop().exec();
          })) {
        fThread->start();
        fListens.acquire();
    }
    ~ServerThread() {
        fThread->quit();
        fThread->wait();
    }

private:
    QSemaphore fListens;
    std::unique_ptr<QThread> fThread;
};

}  // namespace platform
