#include "PLATFORM/system/Http.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"

using namespace platform;
using namespace Qt::StringLiterals;

namespace {

// Answers every request with the same bytes and keeps what it was asked.
class Server : public QTcpServer {
public:
    explicit Server(QByteArray reply) : answer(std::move(reply)) {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket* socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, this, [this, socket] {
                heard += socket->readAll();
                if (answer.isEmpty() || !heard.endsWith(end)) return;
                socket->write(answer);
                socket->disconnectFromHost();
            });
        });
    }
    QString Address() const { return u"http://127.0.0.1:%1/grid.bin"_s.arg(serverPort()); }

    QByteArray answer, heard, end = "\r\n\r\n";
};

QByteArray Ok(const QByteArray& body) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n\r\n" + body;
}

QByteArray Contents(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : "unreadable";
}

}  // namespace

TEST(Http, DownloadsAWholeFile) {
    QTemporaryDir folder;
    const QString path = folder.filePath(u"grid.bin"_s);
    Server server(Ok(QByteArray(2'000'000, 'g')));
    const auto done = HttpDownload(
        {.address = server.Address(), .headers = {{"X-Key", "7"}}, .user = u"jan"_s, .password = u"a:b"_s}, path);
    ASSERT_TRUE(done) << done.error().toStdString();
    EXPECT_EQ(Contents(path).size(), 2'000'000);
    EXPECT_TRUE(server.heard.contains("X-Key: 7\r\n")) << server.heard.toStdString();
    EXPECT_TRUE(server.heard.contains("Authorization: Basic " + QByteArray("jan:a:b").toBase64()));
    EXPECT_TRUE(server.heard.contains("Cache-Control: no-cache"));
}

TEST(Http, AFailureLeavesTheOldFile) {
    Server elsewhere(Ok("stolen"));
    const struct {
        const char* name;
        QByteArray answer;
    } cases[] = {
        {"not found", "HTTP/1.1 404 Not Found\r\nContent-Length: 5\r\n\r\nsorry"},
        {"broken off", "HTTP/1.1 200 OK\r\nContent-Length: 500\r\n\r\nhalf"},
        {"credentials would go to another server",
         "HTTP/1.1 302 Found\r\nContent-Length: 0\r\nLocation: " + elsewhere.Address().toUtf8() + "\r\n\r\n"},
        {"silence", ""},
    };
    QTemporaryDir folder;
    const QString path = folder.filePath(u"grid.bin"_s);
    ASSERT_TRUE(WriteFile(path, "old"));
    for (const auto& c : cases) {
        Server server(c.answer);
        EXPECT_FALSE(HttpDownload({.address = server.Address(), .user = u"jan"_s, .timeoutSeconds = 1}, path))
            << c.name;
        EXPECT_EQ(Contents(path), "old") << c.name;
    }
    EXPECT_TRUE(elsewhere.heard.isEmpty());
}

TEST(Http, AnAnswerThatIsKeptHasAnEnd) {
    Server talkative(Ok(QByteArray(2'000, 'x'))), silent("");
    EXPECT_EQ(HttpGet({.address = talkative.Address(), .longestAnswer = 2'000}).value().size(), 2'000);
    EXPECT_EQ(HttpGet({.address = talkative.Address(), .longestAnswer = 1'999}).error(),
              u"Odpowiedź serwera jest za długa."_s);
    EXPECT_EQ(HttpPostBody({.address = silent.Address(), .wholeSeconds = 1}, "x").error(),
              u"Serwer odpowiada zbyt długo."_s);
    EXPECT_EQ(HttpPostBody({.address = silent.Address(), .goOn = [] { return false; }}, "x").error(), u"Przerwano."_s);
}

TEST(Http, PostsForms) {
    Server server(Ok("thanks"));
    server.end = "--\r\n";
    const auto answer = HttpPost(
        {.address = server.Address()},
        {{.name = u"opis"_s, .body = "tekst"},
         {.name = u"plik"_s, .body = "\x01\x02", .fileName = u"a\"b.dxf"_s, .contentType = "application/dxf"}});
    ASSERT_TRUE(answer) << answer.error().toStdString();
    EXPECT_EQ(*answer, "thanks");
    EXPECT_TRUE(server.heard.contains("name=\"opis\"\r\n\r\ntekst\r\n")) << server.heard.toStdString();
    EXPECT_TRUE(server.heard.contains("name=\"plik\"; filename=\"a%22b.dxf\"")) << server.heard.toStdString();
}
