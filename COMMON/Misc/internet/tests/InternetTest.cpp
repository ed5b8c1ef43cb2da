#include "COMMON/Misc/internet/Internet.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>

using namespace misc;
using namespace Qt::StringLiterals;

TEST(Internet, DownloadsWithHeadersAndCredentials) {
    QTcpServer server;
    server.listen(QHostAddress::LocalHost);
    QByteArray heard, status = "200 OK";
    QObject::connect(&server, &QTcpServer::newConnection, &server, [&] {
        QTcpSocket* socket = server.nextPendingConnection();
        QObject::connect(socket, &QTcpSocket::readyRead, &server, [&, socket] {
            heard += socket->readAll();
            if (heard.endsWith("\r\n\r\n")) socket->write("HTTP/1.1 " + status + "\r\nContent-Length: 4\r\n\r\ngrid");
        });
    });
    const QString address = u"http://127.0.0.1:%1/grid"_s.arg(server.serverPort());
    QTemporaryDir folder;
    const QString path = folder.filePath(u"grid.bin"_s);
    const auto contents = [&] {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "none";
    };

    status = "404 Not Found";
    EXPECT_FALSE(DownloadFile(address, path));
    EXPECT_EQ(contents(), "none");

    heard.clear();
    status = "200 OK";
    const QString credentials = QString::fromLatin1(QByteArray("jan:a:b").toBase64());
    EXPECT_TRUE(DownloadFile(address, path, {u"Authorization: Basic "_s + credentials, u"Accept: text/xml"_s}));
    EXPECT_EQ(contents(), "grid");
    EXPECT_EQ(heard.count("Authorization: "), 1);
    EXPECT_TRUE(heard.contains("Authorization: Basic " + credentials.toLatin1())) << heard.toStdString();
    EXPECT_TRUE(heard.contains("Accept: text/xml\r\n"));
    EXPECT_TRUE(heard.contains("User-Agent: Mozilla/4.0 (compatible; MSIE 7.0;"));
}
