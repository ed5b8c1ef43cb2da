#include "PLATFORM/text/Tokenizer.h"

#include <algorithm>

namespace platform {
namespace {

void SkipBlanks(QStringView& text) {
    while (text.startsWith(u' ')) text = text.sliced(1);
}

// Takes the next field off `rest`. Nothing is copied.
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

}  // namespace

QString Tokenizer::NextToken(QStringView delimiters) {
    QStringView rest(fRest.constData(), fRest.size());
    const QStringView field = TakeField(rest, delimiters);
    const QString token(field.data(), field.size());
    fRest.remove(0, fRest.size() - rest.size());
    return token;
}

}  // namespace platform
