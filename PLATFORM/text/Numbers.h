#pragma once
#include <QString>
#include <optional>

#include "PLATFORM/text/Format.h"

namespace platform {

enum class DecimalMark { Point, Comma, Either };

// The whole text must be one finite number or integer; blanks around it are allowed. Nothing otherwise, so that a
// damaged field is never taken for 0.
std::optional<double> ReadNumber(QStringView text, DecimalMark mark = DecimalMark::Point);
std::optional<qint64> ReadInteger(QStringView text);
std::optional<int> ReadInt(QStringView text);  // and one that fits in 32 bits

// `value` rounded to `decimals` (below 0: to tens, hundreds), halves to the even neighbour. `allowance` is the relative
// error that the binary form of a decimal number may have: 2.135 counts as a half though it is stored as
// 2.13499999999999978. Values too long for the digits asked come back unchanged.
constexpr long double kDoubleAllowance = 5.481726184209375e-16L;
long double DecimalRound(long double value, int decimals, long double allowance = kDoubleAllowance);

// Exactly `decimals` places, rounded as above. All of the program's fixed texts go through here, so a number never
// looks different in a grid and in a report. No "-0.00".
QString FixedNumber(double value, int decimals, NumberStyle style = {});

// The number that is read back from that text.
double RoundAsShown(double value, int decimals);

// The shortest text with at most `digits` significant ones: "0.1", "1250", "1E20".
QString GeneralNumber(double value, int digits = 15, NumberStyle style = {});

// By a mask of "0" and "#": "0.000" has always three places, "0.0##" one to three; other characters stand as they are.
QString MaskedNumber(double value, QStringView mask, NumberStyle style = {});

}  // namespace platform
