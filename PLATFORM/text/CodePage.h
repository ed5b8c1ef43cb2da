#pragma once
#include <QByteArray>
#include <QString>
#include <expected>

namespace platform {

// One-byte texts of Polish programs and instruments.
enum class CodePage { Windows1250, Dos852 };

QString Decode(QByteArrayView bytes, CodePage page = CodePage::Windows1250);

// The same for a whole file, which may begin with the mark of another encoding.
QString DecodeFile(const QByteArray& bytes, CodePage page = CodePage::Windows1250);

// For files that people write and read, as they may hold any character ("500 m²"): in the page, or marked as UTF-8 when
// the page lacks one. DecodeFile reads both.
QByteArray EncodeFile(QStringView text, CodePage page = CodePage::Windows1250);

// The error holds the characters that the page lacks, each once.
std::expected<QByteArray, QString> Encode(QStringView text, CodePage page = CodePage::Windows1250);

// For formats that must be written whatever happens: what the page lacks becomes `substitute`.
QByteArray EncodeReplacing(QStringView text, CodePage page = CodePage::Windows1250, char substitute = '?');

}  // namespace platform
