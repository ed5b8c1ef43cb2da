#pragma once
#include <QString>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "PLATFORM/data/Table.h"
#include "PLATFORM/text/Format.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

// The display format with that many decimals: "0.00".
QString DecimalMask(int decimals);

// Tags of fields: shown by their own display format, read off a staff (the same), height of an instrument or a target.
enum : int { kOwnFormat = -1, kStaffReading = -3, kHeightOverPoint = 6 };

// Numbers as the options want them shown: decimals, separator, angle unit. What is read back from such a text has
// just the digits that were shown.
class Formats {
public:
    explicit Formats(const TSetup& setup) : fSetup(setup) {}
    explicit Formats(const TSetup&&) = delete;
    Formats(const TSetup& setup, AngleUnit angles) : fSetup(setup), fAngles(angles) {}  // in another unit
    const TSetup& Setup() const { return fSetup; }

    QChar DecimalSep() const;
    platform::NumberStyle Style() const { return {DecimalSep()}; }

    QString FloatToStrRound(int decimals, double value) const;
    QString FloatToStrExact(int decimals, double value) const;  // with more of them where the value has more
    QString FloatToStrMask(const QString& mask, double value) const;
    QString FloatToStrXY(double value) const { return FloatToStrRound(fSetup.ndig, value); }
    QString FloatToStrDist(double value) const { return FloatToStrRound(fSetup.ndig, value); }
    QString FloatToStrAngle(double inAngleUnit) const;
    QString FloatToStrAngle(Angle angle) const { return FloatToStrAngle(RadToAngle(Unit(), angle)); }
    QString FloatToStrH(double value) const { return FloatToStrRound(fSetup.ndigh, value); }
    QString FloatToStrArea(double value) const { return FloatToStrRound(fSetup.ndigpl, value); }

    // Empty for an empty field.
    QString FieldToStrXY(const platform::Field& field) const { return FieldToStr(field, fSetup.ndig); }
    QString FieldToStrDist(const platform::Field& field) const { return FieldToStr(field, fSetup.ndig); }
    QString FieldToStrAngle(const platform::Field& field) const;
    QString FieldToStrH(const platform::Field& field) const { return FieldToStr(field, fSetup.ndigh); }
    QString FieldToStrArea(const platform::Field& field) const { return FieldToStr(field, fSetup.ndigpl); }
    // With the decimals that its `Tag` asks for.
    QString FieldToStrMask(const platform::Field& field) const;

    // The decimals of the fields with that `Tag`: 0 and 4 coordinates and lengths, 1 angles, 2 and 6 heights, 3 areas,
    // 5 factors, others two.
    int Decimals(int tag) const;

private:
    QString FieldToStr(const platform::Field& field, int decimals) const;
    AngleUnit Unit() const { return fAngles.value_or(UnitOfAngles(fSetup)); }

    const TSetup& fSetup;
    const std::optional<AngleUnit> fAngles = {};
};

// The number in a text of a file or a field, with a point or a comma; 0 for anything else.
inline double StrToFloatComma(QStringView text) {
    return platform::ReadNumber(text, platform::DecimalMark::Either).value_or(0);
}

// Files of instruments pad and group their numbers.
inline QString DelSpacesTabs(QString text) { return text.remove(u' ').remove(u'\t'); }
inline double StrToFloatBlank(const QString& text) { return StrToFloatComma(DelSpacesTabs(text)); }

}  // namespace fieldor
