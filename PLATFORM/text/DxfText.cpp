#include "PLATFORM/text/DxfText.h"

#include <algorithm>

#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

// Without a backslash a name can hold no escape either.
bool FitsInName(QChar c) {
    constexpr QStringView kForbidden = u"<>/\\\":;,?*=`";
    if (c.unicode() >= 0x80) return Encode(QStringView(&c, 1)).has_value();
    return c >= u' ' && !kForbidden.contains(c);
}

}  // namespace

QString DxfName(QStringView name) {
    QString written;
    for (const QChar c : name)
        written += FitsInName(c) ? QString(c) : QString::asprintf("_%04X_", unsigned(c.unicode()));
    return written;
}

bool IsDxfName(QStringView name) { return std::ranges::all_of(name, FitsInName); }

void DxfText::Add(int code, const QString& value) {
    QString line = value;
    line.replace(u'^', u"^ "_s);  // alone it begins a control character
    line.replace(u"\r\n"_s, u" "_s).replace(u'\n', u' ').replace(u'\r', u' ');
    fText += QString::number(code).rightJustified(3) + u"\r\n"_s + line + u"\r\n"_s;
}

void DxfText::Header() {
    Section("HEADER");
    Add(9, "$ACADVER"), Add(1, "AC1009");
    Add(9, "$DWGCODEPAGE"), Add(3, "ANSI_1250");
    Add(0, "ENDSEC");
}

void DxfText::Name(int code, const QString& name) {
    if (!IsDxfName(name) && !ChangedNames.contains(name)) ChangedNames << name;
    Add(code, DxfName(name));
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
