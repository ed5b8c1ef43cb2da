#include "COMMON/CAD/bridge/OneByteText.h"

#include "PLATFORM/text/CodePage.h"

namespace cad {
namespace {

constexpr QStringView kMark = u"\\U+";
constexpr qsizetype kDigits = 4;

bool NeedsCode(QStringView text, qsizetype i) {
    const QChar c = text[i];
    if (c == u'\\') return text.sliced(i).startsWith(kMark);
    if (c.unicode() < 32 || (c.isSpace() && (i == 0 || i == text.size() - 1))) return true;
    return c.unicode() > 126 && !platform::Encode(text.sliced(i, 1));
}

std::optional<QChar> CodeAt(QStringView line) {
    if (!line.startsWith(kMark) || line.size() < kMark.size() + kDigits) return std::nullopt;
    const QStringView digits = line.sliced(kMark.size(), kDigits);
    const auto isDigit = [](QChar c) { return c.unicode() < 128 && std::isxdigit(c.unicode()); };
    if (!std::ranges::all_of(digits, isDigit)) return std::nullopt;
    return QChar(digits.toUShort(nullptr, 16));
}

}  // namespace

QString ToOneByteLine(QStringView text) {
    const auto isPlain = [](QChar c) { return c.unicode() >= 32 && c.unicode() <= 126 && c != u'\\'; };
    if (text.trimmed().size() == text.size() && std::ranges::all_of(text, isPlain)) return text.toString();
    QString line;
    line.reserve(text.size());
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (NeedsCode(text, i))
            line += QString::asprintf("\\U+%04X", text[i].unicode());
        else
            line += text[i];
    }
    return line;
}

QString FromOneByteLine(QStringView line) {
    QString text;
    text.reserve(line.size());
    for (qsizetype i = 0; i < line.size(); ++i) {
        const auto coded = line[i] == u'\\' ? CodeAt(line.sliced(i)) : std::nullopt;
        text += coded.value_or(line[i]);
        if (coded) i += kMark.size() + kDigits - 1;
    }
    return text;
}

}  // namespace cad
