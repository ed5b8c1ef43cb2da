#pragma once
#include <QByteArray>
#include <QString>
#include <expected>

namespace platform {

// One-byte texts of Polish programs and instruments.
enum class CodePage { Windows1250, Dos852 };

QString Decode(QByteArrayView bytes, CodePage page = CodePage::Windows1250);

// The same for a file, or a piece of whole lines of it. It may begin with the mark of another encoding. Without a mark,
// what is valid UTF-8 is UTF-8: Polish words in a one-byte page never are.
QString DecodeFile(const QByteArray& bytes, CodePage page = CodePage::Windows1250);
QByteArray Utf8OfFile(const QByteArray& bytes);  // for who takes the bytes apart

// For files that people write and read, as they may hold any character ("500 m²"): in the page, or marked as UTF-8 when
// the page lacks one. DecodeFile reads both.
QByteArray EncodeFile(QStringView text, CodePage page = CodePage::Windows1250);

// The error holds the characters that the page lacks, each once.
std::expected<QByteArray, QString> Encode(QStringView text, CodePage page = CodePage::Windows1250);

// For formats that must be written whatever happens: what the page lacks becomes `substitute`.
QByteArray EncodeReplacing(QStringView text, CodePage page = CodePage::Windows1250, char substitute = '?');

}  // namespace platform
