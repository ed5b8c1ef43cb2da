#include "COMMON/GisCommons/cloud/CloudClip.h"

#include <QHostAddress>
#include <QUrl>

#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/text/WindowsFiles.h"
#include "PLATFORM/system/Http.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Random.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

const QByteArray kBoundary = "1294857483934urufjwijgskrifgtyk4949494945jktueirue339549494";
const QByteArray kErrorMark = "!!!%%%";

QByteArray Part(const QByteArray& disposition, const char* encoding, const QByteArray& value) {
    return "--" + kBoundary + "\r\nContent-Disposition: form-data; " + disposition +
           "\r\nContent-Type: text/plain\r\nContent-Transfer-Encoding: " + encoding + "\r\n\r\n" + value + "\r\n";
}

QByteArray Field(const QByteArray& name, QString value) {
    return Part("name=\"" + name + '"', "quoted-printable",
                platform::EncodeReplacing(value.remove(u'\r').remove(u'\n')));
}

QByteArray FilePart(const QString& path, const QString& text) {
    QByteArray content;
    for (qsizetype at = 0, end = 0; (end = text.indexOf(u'\n', at)) >= 0; at = end + 1)
        content += Base64EncodeText(text.mid(at, end + 1 - at));
    const QString name = QFileInfo(path).fileName().simplified().replace(u'"', u'_');
    return Part("name=\"file\"; filename=\"" + platform::EncodeReplacing(name) + '"', "binary", content);
}

std::expected<QByteArray, QString> Post(const QString& script, const QByteArray& parts) {
    const auto base = CloudAddress();
    if (!base) return std::unexpected(base.error());
    platform::Progress progress(u"Halvane Cloud"_s);
    const platform::HttpRequest request{
        .address = *base + script,
        .headers = {{"User-Agent", "Mozilla/5.0 (Windows NT 6.1; WOW64; rv:12.0) Gecko/20100101 Firefox/12.0"},
                    {"Content-Type", "multipart/form-data; boundary=" + kBoundary}},
        .goOn = [&] { return progress.Step(), true; }};
    const QString againstCaches = QString::number(platform::Random().Below(9'999'999));
    return platform::HttpPostBody(request, parts + Field("rnd", againstCaches) + "--" + kBoundary + "--\r\n");
}

std::expected<QString, QString> AsText(const std::expected<QByteArray, QString>& answer) {
    if (!answer) return std::unexpected(answer.error());
    return platform::DecodeFile(*answer).trimmed();
}

}  // namespace

std::expected<QString, QString> CloudAddress() {
    QString address = misc::AppIniReadString(u"Cloud"_s, u"Address"_s).trimmed();
    if (address.isEmpty())
        return std::unexpected(u"Nie ustawiono adresu usługi Halvane Cloud ([Cloud] Address w pliku %1)."_s.arg(
            misc::GetAppIniFileName()));
    if (!address.contains("://"_L1)) address.prepend("https://"_L1);
    const QUrl url(address);
    const bool onThisMachine = url.host() == u"localhost" || QHostAddress(url.host()).isLoopback();
    if (url.scheme() != u"https" && !(url.scheme() == u"http" && onThisMachine))
        return std::unexpected(u"Adres usługi Halvane Cloud musi zaczynać się od https://"_s);
    return address.endsWith(u'/') ? address : address + u'/';
}

QString CloudUserKey() {
    const QString key = misc::AppIniReadString(u"Cloud"_s, u"Key"_s);
    if (!key.isEmpty()) QFile::setPermissions(misc::GetAppIniFileName(), QFile::ReadOwner | QFile::WriteOwner);
    return key;
}

std::expected<QString, QString> CloudGetInfo(const QString& appName, const QString& userKey) {
    return AsText(Post(u"info.php"_s, Field("app", appName) + Field("key", userKey)));
}

QString CloudTokenOf(const QString& info) {
    const auto name = "token="_L1;
    for (const QString& item : info.split(u'|'))
        if (item.startsWith(name)) return item.mid(name.size());
    return {};
}

std::expected<QString, QString> CloudGetToken(const QString& appName, const QString& userKey) {
    const auto info = CloudGetInfo(appName, userKey);
    return info ? CloudTokenOf(*info) : info;
}

std::expected<QString, QString> CloudUploadFile(const QString& token, const QString& path) {
    if (!QFileInfo(path).isFile()) return std::unexpected(u"Nie ma pliku "_s + path);
    const auto text = misc::LoadTextFileToStr(path);
    return text ? AsText(Post(u"upload.php"_s, Field("token", token) + FilePart(path, *text))) : text;
}

std::expected<QString, QString> CloudDownloadText(const QString& token, const QString& fileName) {
    const auto answer = Post(u"download.php"_s, Field("token", token) + Field("filename", fileName));
    if (!answer) return std::unexpected(answer.error());
    if (answer->startsWith(kErrorMark))
        return std::unexpected(u"Halvane Cloud: "_s + platform::DecodeFile(answer->mid(kErrorMark.size())));
    return Base64DecodeText(*answer);
}

std::expected<void, QString> CloudDownloadFile(const QString& token, const QString& fileName,
                                               const QString& localPath) {
    const auto text = CloudDownloadText(token, fileName);
    if (!text) return std::unexpected(text.error());
    return platform::WriteNotes(localPath, *text);
}

QByteArray Base64EncodeText(const QString& text) {
    constexpr qsizetype kRow = 76;
    QByteArray encoded = text.toUtf8().toBase64();
    for (qsizetype at = kRow; at < encoded.size(); at += kRow + 2) encoded.insert(at, "\r\n");
    return encoded;
}

QString Base64DecodeText(const QByteArray& text) {
    QByteArray bytes;
    for (const QByteArray& run : text.split('=')) bytes += QByteArray::fromBase64(run);
    return QString::fromUtf8(bytes);
}

}  // namespace gis
