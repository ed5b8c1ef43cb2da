#pragma once
#include <QRegularExpression>
#include <QSslServer>
#include <QTcpSocket>
#include <functional>
#include <memory>
#include <optional>

namespace platform {

// A web server on this machine, served by the event loop of the test.
class LocalServer {
public:
    struct Request {
        QString path;  // with its query
        QByteArray head, body;
    };
    std::function<std::optional<QByteArray>(const Request&)> Answer;  // nothing: 404
    std::vector<Request> heard;

    LocalServer() : fServer(std::make_unique<QTcpServer>()) { Listen(); }
    explicit LocalServer(const QSslConfiguration& tls) : fScheme("https") {
        auto server = std::make_unique<QSslServer>();
        server->setSslConfiguration(tls);
        fServer = std::move(server);
        Listen();
    }
    QString Address() const { return QStringLiteral("%1://127.0.0.1:%2").arg(fScheme).arg(fServer->serverPort()); }

private:
    void Listen() {
        fServer->listen(QHostAddress::LocalHost);
        QObject::connect(fServer.get(), &QTcpServer::pendingConnectionAvailable, fServer.get(), [this] {
            QTcpSocket* socket = fServer->nextPendingConnection();
            const auto bytes = std::make_shared<QByteArray>();
            QObject::connect(socket, &QTcpSocket::readyRead, socket, [=, this] { Serve(*socket, *bytes); });
        });
    }

    void Serve(QTcpSocket& socket, QByteArray& bytes) {
        bytes += socket.readAll();
        const qsizetype end = bytes.indexOf("\r\n\r\n");
        if (end < 0) return;
        const Request request{QString::fromUtf8(bytes.split(' ').value(1)), bytes.left(end), bytes.mid(end + 4)};
        const QRegularExpression length("Content-Length: (\\d+)", QRegularExpression::CaseInsensitiveOption);
        if (request.body.size() < length.match(QString::fromLatin1(request.head)).captured(1).toInt()) return;
        heard.push_back(request);
        const auto answer = Answer ? Answer(request) : std::nullopt;
        socket.write(answer ? "HTTP/1.1 200 OK" : "HTTP/1.1 404 Not Found");
        socket.write("\r\nConnection: close\r\nContent-Length: " + QByteArray::number(answer ? answer->size() : 0) +
                     "\r\n\r\n" + answer.value_or(""));
        socket.disconnectFromHost();
    }

    const char* const fScheme = "http";
    std::unique_ptr<QTcpServer> fServer;
};

}  // namespace platform
