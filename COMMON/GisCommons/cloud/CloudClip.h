#pragma once
#include <QString>
#include <expected>

// The client of the service that passes files between a user's machines. Its address is the setting [Cloud] Address;
// while that is empty nothing is sent. Keys and tokens travel over TLS, or stay on this machine. Errors are texts for
// the user.
namespace gis {

std::expected<QString, QString> CloudAddress();  // with "/" at its end

// The setting [Cloud] Key. A settings file that holds one is closed to other users of the machine.
QString CloudUserKey();

// Items such as "token=…" between "|"; the names of the stored files are among them.
std::expected<QString, QString> CloudGetInfo(const QString& appName, const QString& userKey);
QString CloudTokenOf(const QString& info);  // empty: there is no such account
std::expected<QString, QString> CloudGetToken(const QString& appName, const QString& userKey);

std::expected<QString, QString> CloudUploadFile(const QString& token, const QString& path);  // "ok": it is stored
std::expected<QString, QString> CloudDownloadText(const QString& token, const QString& fileName);
std::expected<void, QString> CloudDownloadFile(const QString& token, const QString& fileName, const QString& localPath);

QByteArray Base64EncodeText(const QString& text);  // of its UTF-8, in rows of 76 characters
QString Base64DecodeText(const QByteArray& text);  // also of several encodings one after another

}  // namespace gis
