#include "PLATFORM/text/LineFields.h"

#include <QRegularExpression>
#include <algorithm>

namespace platform {
namespace {

void SkipBlanks(QStringView& text) {
    while (text.startsWith(u' ')) text = text.sliced(1);
}

}  // namespace

QStringView TakeField(QStringView& rest, QStringView delimiters) {
    const auto delimits = [delimiters](QChar c) { return std::ranges::find(delimiters, c) != delimiters.end(); };
    if (delimits(u' ')) SkipBlanks(rest);
    const QStringView field(rest.begin(), std::ranges::find_if(rest, delimits));
    const bool blank = rest.sliced(field.size()).startsWith(u' ');
    rest = rest.mid(field.size() + 1);
    if (blank) {
        SkipBlanks(rest);
        if (!rest.isEmpty() && delimits(rest[0])) rest = rest.sliced(1);
    }
    return field;
}

QString WithDecimalPoints(QString line) {
    static const QRegularExpression number(QStringLiteral(R"((?<=[\t :;|])([-+]?\d+),(\d+)(?=[\t :;|]|$))"));
    if (line.contains(u',')) line.replace(number, QStringLiteral("\\1.\\2"));
    return line;
}

}  // namespace platform
