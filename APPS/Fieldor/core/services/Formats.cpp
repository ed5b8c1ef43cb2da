#include "APPS/Fieldor/core/services/Formats.h"

#include <QLocale>

#include "PLATFORM/text/Numbers.h"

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
        case kHeightOverPoint:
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
    return platform::FixedNumber(value, decimals, Style());
}

QString Formats::FloatToStrExact(int decimals, double value) const {
    return platform::RoundAsShown(value, decimals) == value ? FloatToStrRound(decimals, value)
                                                            : platform::GeneralNumber(value, 15, Style());
}

QString Formats::FloatToStrAngle(double inAngleUnit) const {
    const bool packed = Unit() == AngleUnit::Dms;
    return FloatToStrRound(fSetup.ndigkt, packed ? RoundDms(fSetup.ndigkt, inAngleUnit) : inAngleUnit);
}

QString Formats::FloatToStrMask(const QString& mask, double value) const {
    if (mask.isEmpty()) return platform::GeneralNumber(value, 15, Style());
    const auto point = mask.indexOf(u'.');
    const auto decimals = mask.size() - point - 1;
    return point >= 0 && decimals > 0 ? FloatToStrRound(int(decimals), value)
                                      : platform::MaskedNumber(value, mask, Style());
}

QString Formats::FieldToStrMask(const platform::Field& field) const {
    const auto value = field.Number();
    if (!value) return {};
    if (field.Tag == 1) return FloatToStrAngle(*value);
    const bool isOwn = field.Tag == kOwnFormat || field.Tag == kStaffReading;
    return isOwn ? FloatToStrMask(field.DisplayFormat, *value) : FloatToStrRound(Decimals(field.Tag), *value);
}

QString Formats::FieldToStrAngle(const platform::Field& field) const {
    const auto value = field.Number();
    return value ? FloatToStrAngle(*value) : QString();
}

QString Formats::FieldToStr(const platform::Field& field, int decimals) const {
    const auto value = field.Number();
    return value ? FloatToStrRound(decimals, *value) : QString();
}

}  // namespace fieldor
