#pragma once
#include <QString>
#include <optional>

// Numbers as they travel between the programs, the CAD host and the exchange files: always with a decimal point,
// whatever the user's settings say.
namespace misc {

// The number that the text begins with; its first comma counts as a point. 0 for a text that begins with none: where a
// wrong text must not pass for a number, ask IsFloatText() or platform::ReadNumber() first.
double StrToFloatInv(QStringView text);

// The same for texts that users type and foreign files hold: everything but digits, signs, exponents and the first
// separator is passed over ("1 234,5 m" is 1234.5, but "1.234,56" is 1.23456).
double StrToFloatLoose(QStringView text);

// At most 15 significant digits (18 for the long form) without trailing zeros: "0.1", "-12.5", "1.5E-6".
QString FloatToStrInv(double value);
QString ExtToStrInv(long double value);

// Exactly `decimals` places (0 to 18), rounded once with halves away from zero. Places beyond the 15th significant
// digit (the 18th) are written as 0; a longer integer part gives the form "1.5E20".
QString FloatToStrFixedInv(double value, int decimals);
QString ExtToStrFixedInv(long double value, int decimals);

// As ExtToStrFixedInv(), but never with an exponent.
QString FloatToStrDec(long double value, int decimals);

// A multiple of 10^`digit`, halves to the even neighbour. Throws std::invalid_argument for a digit outside -20 to 20.
double RoundToDigit(double value, int digit);

// RoundToDigit(), then FloatToStrFixedInv(): 2.5 without decimals is "2" here and "3" there.
QString FloatToStrRoundedInv(double value, int decimals);

bool IsFloatText(QStringView text);  // point and comma are both taken

// A 64-bit integer in decimal or hexadecimal digits ("12", "FF", "$1A"), as handles are. -1 counts as none.
bool IsIntOrHexText(QStringView text);

struct XYZ {
    double X = 0, Y = 0, Z = 0;
    bool operator==(const XYZ&) const = default;
};

// "X Y" or "X Y Z", single blanks between them; a text with more parts has no Z. Nothing for fewer than two parts.
std::optional<XYZ> ParseXYZText(const QString& text);

}  // namespace misc
