#include "PLATFORM/system/Http.h"

#include <QBuffer>
#include <QEventLoop>
#include <QHttpMultiPart>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSaveFile>
#include <QSslConfiguration>
#include <QTimer>
#include <memory>

using namespace Qt::StringLiterals;

namespace platform {
namespace {

constexpr int kRoundMilliseconds = 50;

QNetworkRequest Prepared(const HttpRequest& asked) {
    QNetworkRequest request{QUrl(asked.address)};
    request.setAttribute(QNetworkRequest::CacheLoadControlAttribute, QNetworkRequest::AlwaysNetwork);
    request.setAttribute(QNetworkRequest::CacheSaveControlAttribute, false);
    request.setRawHeader("Cache-Control", "no-cache");
    request.setRawHeader("Pragma", "no-cache");
    for (const auto& [name, value] : asked.headers) request.setRawHeader(name, value);
    if (!asked.user.isEmpty())
        request.setRawHeader("Authorization", "Basic " + (asked.user + u':' + asked.password).toUtf8().toBase64());
    // Qt sends the headers on to wherever it is redirected.
    const bool secret = request.hasRawHeader("Authorization");
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute, secret ? QNetworkRequest::SameOriginRedirectPolicy
                                                                          : QNetworkRequest::NoLessSafeRedirectPolicy);
    request.setTransferTimeout(asked.timeoutSeconds * 1000);

    QSslConfiguration tls = QSslConfiguration::defaultConfiguration();
    tls.setProtocol(QSsl::TlsV1_2OrLater);
    tls.setPeerVerifyMode(QSslSocket::VerifyPeer);
    request.setSslConfiguration(tls);
    return request;
}

// Writes the answer to `sink` as it arrives. Who owns the sink throws it away on failure.
std::expected<void, QString> Receive(QNetworkReply& reply, QIODevice& sink, const HttpRequest& request) {
    const auto status = [&] { return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); };
    bool written = true;
    const auto take = [&] {
        const QByteArray bytes = reply.readAll();
        written = written && sink.write(bytes) == bytes.size();
        if (!written) reply.abort();
    };
    QEventLoop loop;
    if (request.accepts)
        QObject::connect(&reply, &QNetworkReply::metaDataChanged, &loop, [&] {
            if (!request.accepts(status(), reply.url())) reply.abort();
        });
    QObject::connect(&reply, &QNetworkReply::readyRead, &loop, take);
    QObject::connect(&reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    // `goOn` runs between the rounds, not from a timer: it may ask the user, and may throw.
    QTimer round;
    QObject::connect(&round, &QTimer::timeout, &loop, &QEventLoop::quit);
    if (request.goOn) round.start(kRoundMilliseconds);
    while (!reply.isFinished()) {
        if (loop.exec(QEventLoop::ExcludeUserInputEvents) < 0) reply.abort();  // the thread is ending
        if (!reply.isFinished() && request.goOn && !request.goOn()) return std::unexpected(u"Przerwano."_s);
    }
    if (!written) return std::unexpected(sink.errorString());
    if (reply.error() != QNetworkReply::NoError) return std::unexpected(reply.errorString());
    if (status() < 200 || status() > 299) return std::unexpected(u"HTTP %1"_s.arg(status()));
    take();
    if (!written) return std::unexpected(sink.errorString());
    return {};
}

// Takes no more than it was made for.
class ShortBuffer : public QBuffer {
public:
    explicit ShortBuffer(qint64 longest) : fLongest(longest) { open(QIODevice::WriteOnly); }

protected:
    qint64 writeData(const char* bytes, qint64 size) override {
        if (pos() + size <= fLongest) return QBuffer::writeData(bytes, size);
        setErrorString(u"Odpowiedź serwera jest za długa."_s);
        return -1;
    }

private:
    const qint64 fLongest;
};

std::expected<QByteArray, QString> ReceiveAll(QNetworkReply& reply, const HttpRequest& request) {
    ShortBuffer buffer(request.longestAnswer);
    bool late = false;
    QTimer::singleShot(request.wholeSeconds * 1000, &reply, [&] { late = true, reply.abort(); });
    const auto done = Receive(reply, buffer, request);
    if (late) return std::unexpected(u"Serwer odpowiada zbyt długo."_s);
    if (!done) return std::unexpected(done.error());
    return buffer.data();
}

QHttpPart PartOf(const HttpFormPart& part) {
    const auto quoted = [](QString text) {
        return u'"' + text.replace(u'"', u"%22"_s).replace(u'\r', u"%0D"_s).replace(u'\n', u"%0A"_s) + u'"';
    };
    QString disposition = u"form-data; name="_s + quoted(part.name);
    if (!part.fileName.isEmpty()) disposition += u"; filename="_s + quoted(part.fileName);
    QHttpPart made;
    made.setRawHeader("Content-Disposition", disposition.toUtf8());
    if (!part.contentType.isEmpty()) made.setRawHeader("Content-Type", part.contentType);
    made.setBody(part.body);
    return made;
}

}  // namespace

std::expected<QByteArray, QString> HttpGet(const HttpRequest& request) {
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.get(Prepared(request)));
    return ReceiveAll(*reply, request);
}

std::expected<void, QString> HttpDownload(const HttpRequest& request, const QString& path) {
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly)) return std::unexpected(file.errorString());
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.get(Prepared(request)));
    if (const auto done = Receive(*reply, file, request); !done) return done;
    if (!file.flush() || !file.commit()) return std::unexpected(file.errorString());
    return {};
}

std::expected<QByteArray, QString> HttpPost(const HttpRequest& request, const std::vector<HttpFormPart>& parts) {
    QHttpMultiPart form(QHttpMultiPart::FormDataType);
    for (const HttpFormPart& part : parts) form.append(PartOf(part));
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.post(Prepared(request), &form));
    return ReceiveAll(*reply, request);
}

std::expected<QByteArray, QString> HttpPostBody(const HttpRequest& request, const QByteArray& body) {
    QNetworkRequest prepared = Prepared(request);
    prepared.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::SameOriginRedirectPolicy);
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.post(prepared, body));
    return ReceiveAll(*reply, request);
}

}  // namespace platform
