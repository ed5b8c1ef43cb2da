#include "PLATFORM/text/CodePage.h"

#include <QHash>
#include <QStringConverter>
#include <array>

namespace platform {
namespace {

// The characters of the bytes 0x80 to 0xFF. Five bytes of 1250 have no character; they stand for themselves, as
// Windows has it, so that nothing is lost on the way through.
using UpperHalf = std::array<char16_t, 128>;

// clang-format off
constexpr UpperHalf kWindows1250 = {
    0x20AC, 0x0081, 0x201A, 0x0083, 0x201E, 0x2026, 0x2020, 0x2021,
    0x0088, 0x2030, 0x0160, 0x2039, 0x015A, 0x0164, 0x017D, 0x0179,
    0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
    0x0098, 0x2122, 0x0161, 0x203A, 0x015B, 0x0165, 0x017E, 0x017A,
    0x00A0, 0x02C7, 0x02D8, 0x0141, 0x00A4, 0x0104, 0x00A6, 0x00A7,
    0x00A8, 0x00A9, 0x015E, 0x00AB, 0x00AC, 0x00AD, 0x00AE, 0x017B,
    0x00B0, 0x00B1, 0x02DB, 0x0142, 0x00B4, 0x00B5, 0x00B6, 0x00B7,
    0x00B8, 0x0105, 0x015F, 0x00BB, 0x013D, 0x02DD, 0x013E, 0x017C,
    0x0154, 0x00C1, 0x00C2, 0x0102, 0x00C4, 0x0139, 0x0106, 0x00C7,
    0x010C, 0x00C9, 0x0118, 0x00CB, 0x011A, 0x00CD, 0x00CE, 0x010E,
    0x0110, 0x0143, 0x0147, 0x00D3, 0x00D4, 0x0150, 0x00D6, 0x00D7,
    0x0158, 0x016E, 0x00DA, 0x0170, 0x00DC, 0x00DD, 0x0162, 0x00DF,
    0x0155, 0x00E1, 0x00E2, 0x0103, 0x00E4, 0x013A, 0x0107, 0x00E7,
    0x010D, 0x00E9, 0x0119, 0x00EB, 0x011B, 0x00ED, 0x00EE, 0x010F,
    0x0111, 0x0144, 0x0148, 0x00F3, 0x00F4, 0x0151, 0x00F6, 0x00F7,
    0x0159, 0x016F, 0x00FA, 0x0171, 0x00FC, 0x00FD, 0x0163, 0x02D9,
};

constexpr UpperHalf kDos852 = {
    0x00C7, 0x00FC, 0x00E9, 0x00E2, 0x00E4, 0x016F, 0x0107, 0x00E7,
    0x0142, 0x00EB, 0x0150, 0x0151, 0x00EE, 0x0179, 0x00C4, 0x0106,
    0x00C9, 0x0139, 0x013A, 0x00F4, 0x00F6, 0x013D, 0x013E, 0x015A,
    0x015B, 0x00D6, 0x00DC, 0x0164, 0x0165, 0x0141, 0x00D7, 0x010D,
    0x00E1, 0x00ED, 0x00F3, 0x00FA, 0x0104, 0x0105, 0x017D, 0x017E,
    0x0118, 0x0119, 0x00AC, 0x017A, 0x010C, 0x015F, 0x00AB, 0x00BB,
    0x2591, 0x2592, 0x2593, 0x2502, 0x2524, 0x00C1, 0x00C2, 0x011A,
    0x015E, 0x2563, 0x2551, 0x2557, 0x255D, 0x017B, 0x017C, 0x2510,
    0x2514, 0x2534, 0x252C, 0x251C, 0x2500, 0x253C, 0x0102, 0x0103,
    0x255A, 0x2554, 0x2569, 0x2566, 0x2560, 0x2550, 0x256C, 0x00A4,
    0x0111, 0x0110, 0x010E, 0x00CB, 0x010F, 0x0147, 0x00CD, 0x00CE,
    0x011B, 0x2518, 0x250C, 0x2588, 0x2584, 0x0162, 0x016E, 0x2580,
    0x00D3, 0x00DF, 0x00D4, 0x0143, 0x0144, 0x0148, 0x0160, 0x0161,
    0x0154, 0x00DA, 0x0155, 0x0170, 0x00FD, 0x00DD, 0x0163, 0x00B4,
    0x00AD, 0x02DD, 0x02DB, 0x02C7, 0x02D8, 0x00A7, 0x00F7, 0x00B8,
    0x00B0, 0x00A8, 0x02D9, 0x0171, 0x0158, 0x0159, 0x25A0, 0x00A0,
};
// clang-format on

const UpperHalf& TableOf(CodePage page) { return page == CodePage::Dos852 ? kDos852 : kWindows1250; }

using Bytes = QHash<char16_t, char>;

Bytes Reversed(const UpperHalf& table) {
    Bytes bytes;
    for (size_t i = 0; i < table.size(); ++i) bytes.insert(table[i], char(0x80 + i));
    return bytes;
}

const Bytes& BytesOf(CodePage page) {
    static const Bytes windows = Reversed(kWindows1250), dos = Reversed(kDos852);
    return page == CodePage::Dos852 ? dos : windows;
}

// Calls `lacking` with each character, a surrogate pair being one, that the page does not have.
template <typename Lacking>
QByteArray EncodeWith(QStringView text, CodePage page, Lacking lacking) {
    const Bytes& upper = BytesOf(page);
    QByteArray bytes;
    bytes.reserve(text.size());
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char16_t c = text[i].unicode();
        if (c < 0x80) {
            bytes += char(c);
        } else if (const auto found = upper.constFind(c); found != upper.constEnd()) {
            bytes += *found;
        } else {
            const bool pair = text[i].isHighSurrogate() && i + 1 < text.size() && text[i + 1].isLowSurrogate();
            lacking(text.mid(i, pair ? 2 : 1), bytes);
            i += pair;
        }
    }
    return bytes;
}

}  // namespace

QString Decode(QByteArrayView bytes, CodePage page) {
    const UpperHalf& upper = TableOf(page);
    QString text(bytes.size(), Qt::Uninitialized);
    QChar* next = text.data();
    for (const uchar byte : bytes) *next++ = QChar(byte < 0x80 ? char16_t(byte) : upper[byte - 0x80]);
    return text;
}

QString DecodeFile(const QByteArray& bytes, CodePage page) {
    if (const auto marked = QStringConverter::encodingForData(bytes)) return QStringDecoder(*marked).decode(bytes);
    return bytes.isValidUtf8() ? QString::fromUtf8(bytes) : Decode(bytes, page);
}

QByteArray Utf8OfFile(const QByteArray& bytes) {
    const bool isPlain = !QStringConverter::encodingForData(bytes) && bytes.isValidUtf8();
    return isPlain ? bytes : DecodeFile(bytes).toUtf8();
}

QByteArray EncodeFile(QStringView text, CodePage page) {
    const auto bytes = Encode(text, page);
    return bytes ? *bytes : "\xEF\xBB\xBF" + text.toUtf8();
}

std::expected<QByteArray, QString> Encode(QStringView text, CodePage page) {
    QString lost;
    const QByteArray bytes = EncodeWith(text, page, [&](QStringView c, QByteArray&) {
        if (!lost.contains(c)) lost += c;
    });
    if (!lost.isEmpty()) return std::unexpected(lost);
    return bytes;
}

QByteArray EncodeReplacing(QStringView text, CodePage page, char substitute) {
    return EncodeWith(text, page, [&](QStringView, QByteArray& bytes) { bytes += substitute; });
}

}  // namespace platform
