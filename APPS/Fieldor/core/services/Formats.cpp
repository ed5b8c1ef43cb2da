#include "APPS/Fieldor/core/services/Formats.h"

#include <QLocale>
#include <QRegularExpression>
#include <algorithm>

#include "PLATFORM/text/DecimalRound.h"

namespace fieldor {

QString DecimalMask(int decimals) { return QStringLiteral("0.") + QString(decimals, u'0'); }

QChar Formats::DecimalSep() const {
    const QChar chosen = fSetup.DecimalSeparator;
    return chosen == u'.' || chosen == u',' ? chosen : QLocale::system().decimalPoint().at(0);
}

int Formats::Decimals(int tag) const {
    switch (tag) {
        case 0:
        case 4:
            return fSetup.ndig;
        case 1:
            return fSetup.ndigkt;
        case 2:
            return fSetup.ndigh;
        case 3:
            return fSetup.ndigpl;
        case 5:
            return fSetup.ndigwsp;
        default:
            return 2;
    }
}

QString Formats::FloatToStrRound(int decimals, double value) const {
    double rounded = platform::DecimalRound(decimals, value);
    if (rounded == 0) rounded = 0;  // no "-0.00"
    return QString::number(rounded, 'f', std::max(decimals, 0)).replace(u'.', DecimalSep());
}

QString Formats::FloatToStrMask(const QString& mask, double value) const {
    if (const auto point = mask.indexOf(u'.'); point >= 0 && point + 1 < mask.size())
        return FloatToStrRound(int(mask.size() - point - 1), value);
    static const QRegularExpression digits(QStringLiteral("[0#]+\\.?"));
    const auto number = digits.match(mask);
    if (!number.hasMatch()) return QString::number(value, 'g', 15).replace(u'.', DecimalSep());
    return mask.left(number.capturedStart()) + FloatToStrRound(0, value) + mask.mid(number.capturedEnd());
}

QString Formats::FieldToStrMask(const platform::Field& field) const {
    const auto value = field.Number();
    if (!value) return {};
    return field.Tag == -1 ? FloatToStrMask(field.DisplayFormat, *value) : FloatToStrRound(Decimals(field.Tag), *value);
}

QString Formats::FieldToStr(const platform::Field& field, int decimals) const {
    const auto value = field.Number();
    return value ? FloatToStrRound(decimals, *value) : QString();
}

}  // namespace fieldor
