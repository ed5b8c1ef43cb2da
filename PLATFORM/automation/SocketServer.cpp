#include <QDeadlineTimer>
#include <QHash>

#include "PLATFORM/automation/HostColumn.h"
#include "PLATFORM/automation/Socket.h"
#include "PLATFORM/automation/Wire.h"

namespace platform {
namespace {

constexpr int kLongestBurstMs = 20, kBetweenCallsMs = 1;

HostValue Described(const HostWindows::Window& window) {
    return HostArray{qint64(window.id), window.title, window.className, window.program, window.outOfReach};
}

// Object 0 of every caller.
class ServedDesktop : public HostObject {
public:
    ServedDesktop(Automation& served, HostWindows* windows) : fServed(served), fWindows(windows) {}

    HostValue Invoke(Access, const QString& member, HostArray& arguments, unsigned) override {
        if (member == u"Answer") return HostCallCarrier::Answer(std::move(arguments));
        if (member == u"Running") return fServed.Running(arguments.at(0).Text());
        if (member == u"Create") return fServed.Create(arguments.at(0).Text());
        if (member == u"IsRegistered") return fServed.IsRegistered(arguments.at(0).Text());
        if (member == u"DdeLink") return fServed.DdeLink(arguments.at(0).Text(), arguments.at(1).Text());
        if (!fWindows) throw HostError("no windows");
        return OfWindows(member, arguments);
    }

private:
    HostValue OfWindows(const QString& member, const HostArray& arguments) {
        if (member == u"TopWindows") {
            HostArray windows;
            std::ranges::transform(fWindows->TopWindows(), std::back_inserter(windows), Described);
            return windows;
        }
        if (member == u"Foreground") {
            const auto window = fWindows->Foreground();
            return HostArray(window ? 1 : 0, window ? Described(*window) : HostValue());
        }
        const auto id = arguments.at(0).IsEmpty() ? std::nullopt : std::optional(HostWindows::Id(arguments[0].Int64()));
        if (member == u"BringToForeground") return fWindows->BringToForeground(id.value());
        if (member == u"SetStayOnTop") return fWindows->SetStayOnTop(id.value(), arguments.at(1).Bool());
        if (member == u"TypeText") return fWindows->TypeText(id, arguments.at(1).Text());
        throw HostError("no member " + member);
    }

    Automation& fServed;
    HostWindows* fWindows;
};

// One connected program, with the objects that it holds. It goes with its socket.
class Caller : public QObject, wire::Numbering {
public:
    Caller(QLocalSocket& socket, wire::Object desktop, AutomationServer& server) : QObject(&socket), fSocket(socket) {
        fObjects[wire::kDesktop] = std::move(desktop);
        // Queued, since a call may run an event loop of its own, in which the socket must go on signalling.
        connect(&socket, &QLocalSocket::readyRead, this, &Caller::Serve, Qt::QueuedConnection);
        connect(&socket, &QLocalSocket::disconnected, this, [this, &server] {
            if (!fServing)
                fSocket.deleteLater();
            else if (server.OnCallerGone && fInCall)
                server.OnCallerGone();
        });
    }

private:
    qint64 NumberOf(const wire::Object& object) override {
        fObjects[++fLastNumber] = object;
        return fLastNumber;
    }
    wire::Object ObjectOf(qint64 number) override { return fObjects.value(number); }

    void Serve() {
        if (std::exchange(fServing, true)) return;
        const QDeadlineTimer burst(kLongestBurstMs);
        while (auto call = wire::Receive(fSocket, wire::kCallSize, *this)) {
            fInCall = true;
            const HostArray reply = ReplyTo(*std::move(call));
            fInCall = false;
            wire::Send(fSocket, reply, *this);
            if (!burst.hasExpired()) AwaitNextCall();
        }
        fServing = false;
        if (fSocket.state() != QLocalSocket::ConnectedState) fSocket.deleteLater();
    }

    // Calls come in long runs, and the way round the event loop takes longer than most of them.
    void AwaitNextCall() {
        const QSignalBlocker quiet(fSocket);
        if (fSocket.state() == QLocalSocket::ConnectedState && fSocket.bytesAvailable() == 0)
            fSocket.waitForReadyRead(kBetweenCallsMs);
    }

    HostArray ReplyTo(HostArray call) {
        try {
            for (const HostValue& number : call[wire::kReleased].Array()) fObjects.remove(number.Int64());
            const HostValue object = ObjectOf(call[wire::kObject].Int64());
            const auto access = HostObject::Access(std::clamp<int>(call[wire::kAccess].Int(), 0, HostObject::Call));
            const unsigned outBits = call[wire::kOutBits].Int();
            HostArray arguments = std::get<HostArray>(std::move(call[wire::kArguments].v));
            HostValue result = object.Object().Invoke(access, call[wire::kMember].Text(), arguments, outBits);
            return wire::MessageOf(wire::kSuccess, std::move(result), outBits ? arguments : HostArray());
        } catch (const std::exception& error) {
            const auto known = dynamic_cast<const HostError*>(&error);
            return {int(known ? known->kind : HostError::Refused), error.what(), {}};
        }
    }

    QLocalSocket& fSocket;
    QHash<qint64, wire::Object> fObjects;
    qint64 fLastNumber = wire::kDesktop;
    bool fServing = false, fInCall = false;
};

}  // namespace

AutomationServer::AutomationServer(Automation& served, HostWindows* windows) {
    const auto desktop = std::make_shared<ServedDesktop>(served, windows);
    connect(this, &QLocalServer::newConnection, this, [this, desktop] {
        while (QLocalSocket* socket = nextPendingConnection()) new Caller(*socket, desktop, *this);
    });
}

bool AutomationServer::Listen(const QString& path) {
    QLocalSocket probe;
    probe.connectToServer(path);
    if (probe.waitForConnected(1000)) return false;
    removeServer(path);  // left by one that was killed
    return listen(path);
}

}  // namespace platform
