#include "COMMON/CAD/dxf/TextCodes.h"

#include <QRegularExpression>

#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/text/CodePage.h"

namespace cad {
namespace {

QString CharacterOf(const QString& code) {
    if (const int number = code.toInt(); number > 0)
        return number < 256 ? platform::Decode(QByteArray(1, char(number))) : QString(QChar(number));
    if (code == u"c") return u"0"_qs;
    if (code == u"d") return u"°"_qs;
    if (code == u"p") return u"±"_qs;
    return code == u"%" ? code : QString();
}

// "1^2", "1/2" and "1#2" stand above each other.
QString Unstacked(QStringView stack) {
    QString text = stack.toString().replace(u"^ "_qs, u"^"_qs);
    if (text.startsWith(u'^') || text.endsWith(u'^')) return text.remove(u'^');
    return text.replace(u'^', u'/').replace(u'#', u'/');
}

}  // namespace

QString ResolvePercentCodes(const QString& text) {
    if (!text.contains(u"%%")) return text;
    static const QRegularExpression kCode(uR"(%%((?!000)[0-9]{3}|[cdpiuo%]))"_qs,
                                          QRegularExpression::CaseInsensitiveOption);
    QString plain;
    qsizetype done = 0;
    for (const QRegularExpressionMatch& match : kCode.globalMatch(text)) {
        plain += QStringView(text).mid(done, match.capturedStart() - done);
        plain += CharacterOf(match.captured(1).toLower());
        done = match.capturedEnd();
    }
    return plain += QStringView(text).mid(done);
}

QString PlainMText(QStringView text) {
    constexpr QStringView kBreaks = u"PNX~", kSwitches = u"LlOoKk", kWithArgument = u"fFHWQTACcpS", kQuoted = u"\\{}";
    QString plain;
    const qsizetype lastEnd = text.lastIndexOf(u';');
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == u'{' || text[i] == u'}') continue;
        if (text[i] != u'\\' || i + 1 == text.size()) {
            plain += text[i];
            continue;
        }
        const QChar code = text[++i];
        if (kBreaks.contains(code)) {
            plain += u' ';
        } else if (kWithArgument.contains(code) && i < lastEnd) {
            const qsizetype end = text.indexOf(u';', i);
            if (code == u'S') plain += Unstacked(text.mid(i + 1, end - i - 1));
            i = end;
        } else if (!kSwitches.contains(code)) {
            plain += kQuoted.contains(code) ? text.mid(i, 1) : text.mid(i - 1, 2);
        }
    }
    return plain;
}

QString QuoteMText(QString text) {
    return text.replace(u'\\', u"\\\\"_qs).replace(u'{', u"\\{"_qs).replace(u'}', u"\\}"_qs);
}

QString WidthCodeOfMText(double factor) {
    return factor == 1 ? QString() : u"\\W%1;"_qs.arg(misc::FloatToStrInv(factor));
}

double WidthFactorOfMText(QStringView text) {
    static const QRegularExpression kWidth(uR"(^\{?\\W([0-9.]+)x?;)"_qs);
    const double factor = kWidth.match(text.toString()).captured(1).toDouble();
    return factor > 0 ? factor : 1;
}

}  // namespace cad
