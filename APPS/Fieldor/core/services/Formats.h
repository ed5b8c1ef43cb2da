#pragma once
#include <QString>

#include "APPS/Fieldor/core/services/Setup.h"
#include "PLATFORM/data/Table.h"
#include "PLATFORM/text/Angle.h"
#include "PLATFORM/text/Format.h"

namespace fieldor {

// Numbers as the options want them shown: decimals, separator, angle unit. What is read back from such a text has
// just the digits that were shown.
class Formats {
public:
    explicit Formats(const TSetup& setup) : fSetup(setup) {}

    QChar DecimalSep() const;
    platform::NumberStyle Style() const { return {DecimalSep()}; }

    QString FloatToStrRound(int decimals, double value) const;
    QString FloatToStrMask(const QString& mask, double value) const;
    QString FloatToStrXY(double value) const { return FloatToStrRound(fSetup.ndig, value); }
    QString FloatToStrDist(double value) const { return FloatToStrRound(fSetup.ndig, value); }
    QString FloatToStrAngle(double inAngleUnit) const { return FloatToStrRound(fSetup.ndigkt, inAngleUnit); }
    QString FloatToStrH(double value) const { return FloatToStrRound(fSetup.ndigh, value); }
    QString FloatToStrArea(double value) const { return FloatToStrRound(fSetup.ndigpl, value); }

    // Empty for an empty field.
    QString FieldToStrMask(const platform::Field& field) const;
    QString FieldToStrXY(const platform::Field& field) const;
    QString FieldToStrDist(const platform::Field& field) const;
    QString FieldToStrAngle(const platform::Field& field) const;
    QString FieldToStrH(const platform::Field& field) const;
    QString FieldToStrArea(const platform::Field& field) const;

private:
    const TSetup& fSetup;
};

}  // namespace fieldor
