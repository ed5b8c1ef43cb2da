#include "COMMON/Misc/controls/ColumnFormat.h"

#include <QLocale>
#include <algorithm>

#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

bool HasDigit(const QString& text) {
    return std::ranges::any_of(text, [](QChar c) { return c.isDigit(); });
}

}  // namespace

QString WithFormat(const QString& header) {
    const bool has = header.size() >= kFormat && (header[1].isDigit() || header[1] == u' ') &&
                     (header[2] == u'z' || header[2] == u' ');
    return has ? header : u"t    "_s + header;
}

// A text without any digit is no number: it stays, so that nobody takes it for 0.
QString Formatted(const QString& text, const QString& header) {
    const bool number = u"XYZxyzf"_s.contains(header[0]);
    if ((!number && header[0] != u'i') || !HasDigit(text)) return text;
    const double value = StrToFloatLoose(text);
    if (!number) return FloatToStrRoundedInv(value, 0);
    return FloatToStrFixedInv(value, std::max(header[1].digitValue(), 0)).replace(u'.', QLocale().decimalPoint());
}

Qt::Alignment AlignmentOf(const QString& header) {
    const QChar align = header[kFormat - 1];
    return Qt::AlignVCenter | (align == u'l' ? Qt::AlignLeft : align == u'c' ? Qt::AlignHCenter : Qt::AlignRight);
}

}  // namespace misc
