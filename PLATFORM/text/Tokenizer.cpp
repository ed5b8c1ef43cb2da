#include "PLATFORM/text/Tokenizer.h"

#include "PLATFORM/text/LineFields.h"

namespace platform {

QString Tokenizer::NextToken(QStringView delimiters) {
    QStringView rest(fRest.constData(), fRest.size());
    const QStringView field = TakeField(rest, delimiters);
    const QString token(field.data(), field.size());
    fRest.remove(0, fRest.size() - rest.size());
    return token;
}

}  // namespace platform
