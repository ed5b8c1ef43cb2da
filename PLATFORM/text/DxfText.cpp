#include "PLATFORM/text/DxfText.h"

#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace platform {

void DxfText::Add(int code, const QString& value) {
    QString line = value;
    line.replace(u"\r\n"_s, u" "_s).replace(u'\n', u' ').replace(u'\r', u' ');
    fText += QString::number(code).rightJustified(3) + u"\r\n"_s + line + u"\r\n"_s;
}

void DxfText::Add(int code, double value, int decimals) { Add(code, FixedNumber(value, decimals)); }

QByteArray DxfText::Bytes() const {
    const auto bytes = Encode(fText);
    if (bytes) return *bytes;
    QString text = fText;
    for (const QChar c : bytes.error()) text.replace(c, u"\\U+%1"_s.arg(c.unicode(), 4, 16, QChar(u'0')).toUpper());
    return EncodeReplacing(text);
}

}  // namespace platform
