#include "PLATFORM/text/Tokenizer.h"

#include <algorithm>

namespace platform {
namespace {

qsizetype LeadingBlanks(QStringView text) {
    return std::find_if_not(text.begin(), text.end(), [](QChar c) { return c == u' '; }) - text.begin();
}

}  // namespace

QString Tokenizer::NextToken(QStringView delimiters) {
    if (delimiters.contains(u' ')) fRest.remove(0, LeadingBlanks(fRest));
    const auto at = std::find_if(fRest.cbegin(), fRest.cend(), [&](QChar c) { return delimiters.contains(c); });
    const QString token(fRest.cbegin(), at - fRest.cbegin());
    const bool blank = at != fRest.cend() && *at == u' ';
    fRest.remove(0, token.size() + 1);
    if (blank) {
        fRest.remove(0, LeadingBlanks(fRest));
        if (!fRest.isEmpty() && delimiters.contains(fRest[0])) fRest.remove(0, 1);
    }
    return token;
}

}  // namespace platform
