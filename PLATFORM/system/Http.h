#pragma once
#include <QByteArray>
#include <QString>
#include <QUrl>
#include <expected>
#include <functional>
#include <utility>
#include <vector>

namespace platform {

struct HttpRequest {
    QString address;
    std::vector<std::pair<QByteArray, QByteArray>> headers = {};
    QString user = {}, password = {};  // basic credentials; they go to no other server than that of the address
    int timeoutSeconds = 60;           // without any progress
    // An answer that is kept in memory has an end, whatever its server sends. Files on disk may be long.
    int wholeSeconds = 300;
    qint64 longestAnswer = 64 * 1024 * 1024;
    std::function<bool()> goOn = {};  // asked many times a second while the answer is awaited; false gives it up
    // Asked before an answer is read, with its status and where it comes from after redirects; false gives it up.
    std::function<bool(int status, const QUrl& from)> accepts = {};
};

// The calls return when the answer is complete; windows are drawn meanwhile but take no clicks. Caches are passed by,
// servers must prove who they are, and only a status of success counts. The error is a text for the user.
std::expected<QByteArray, QString> HttpGet(const HttpRequest& request);

// The file is written once the answer is complete; on failure nothing changes.
std::expected<void, QString> HttpDownload(const HttpRequest& request, const QString& path);

struct HttpFormPart {
    QString name;
    QByteArray body;
    QString fileName = {};  // of a part that is a file
    QByteArray contentType = {};
};
std::expected<QByteArray, QString> HttpPost(const HttpRequest& request, const std::vector<HttpFormPart>& parts);
// A body that the caller has laid out, with its "Content-Type" among the headers. It goes to no other server.
std::expected<QByteArray, QString> HttpPostBody(const HttpRequest& request, const QByteArray& body);

}  // namespace platform
