#include "COMMON/Misc/text/Fields.h"

namespace misc {
namespace {

bool Separates(QChar c, int options) {
    return c.unicode() <= 30 || c == u'|' || (c == u' ' && !(options & KeepBlanks)) ||
           (c > u'|' && options & LettersSeparate);
}

}  // namespace

QStringList SplitFields(QStringView line, int options, int maxIndex) {
    QStringList fields;
    QString field;
    bool quoted = false;
    for (const QChar c : line) {
        if (c == u'"') {
            quoted = !quoted;
        } else if ((quoted && !(options & QuotesDontProtect)) || !Separates(c, options)) {
            field += c;
        } else if (!field.isEmpty() || options & CountEmptyFields) {
            fields += std::exchange(field, {});
            if (fields.size() > maxIndex) return fields;
        }
    }
    if (!field.isEmpty()) fields += field;
    return fields;
}

QString GetField(QStringView line, int options, int index) { return SplitFields(line, options).value(index - 1); }

int CountFields(QStringView line, int options) { return int(SplitFields(line, options).size()); }

}  // namespace misc
