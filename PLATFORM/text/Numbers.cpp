#include "PLATFORM/text/Numbers.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <limits>

using namespace Qt::StringLiterals;

namespace platform {
namespace {

// Enough for every finite double with all its places.
constexpr int kMaxDecimals = 60;

QString Fixed(long double value, int decimals) {
    char text[400];
    const int size = std::snprintf(text, sizeof text, "%.*Lf", decimals, value);
    return QString::fromLatin1(text, size);
}

QString WithoutMinusZero(QString text) {
    const bool zero =
        std::all_of(text.cbegin(), text.cend(), [](QChar c) { return c == u'-' || c == u'0' || c == u'.'; });
    return zero && text.startsWith(u'-') ? text.mid(1) : text;
}

long double PowerOfTen(int exponent) {
    long double power = 1;
    for (int i = 0; i < exponent; ++i) power *= 10;
    return power;
}

// nearbyint() follows the rounding mode in force; the even neighbour is asked whatever that is.
long double ToNearestEven(long double value) { return value - std::remainder(value, 1.0L); }

}  // namespace

// Digits around a decimal point, as files hold them by the million. Nothing: it is written in another way.
static std::optional<double> ReadPlainNumber(QStringView text) {
    std::array<char, 32> ascii;
    if (text.isEmpty() || text.size() > std::ssize(ascii) || text.endsWith(u'.')) return std::nullopt;
    char* end = ascii.data();
    for (const QChar c : text) {
        if ((c < u'0' || c > u'9') && c != u'.' && c != u'-') return std::nullopt;
        *end++ = char(c.unicode());
    }
    double value = 0;
    const auto read = std::from_chars(ascii.data(), end, value);
    return read.ec == std::errc() && read.ptr == end ? std::optional(value) : std::nullopt;
}

std::optional<double> ReadNumber(QStringView text, DecimalMark mark) {
    if (mark != DecimalMark::Comma)
        if (const auto plain = ReadPlainNumber(text)) return plain;
    QString number = text.trimmed().toString();
    const bool other =
        mark == DecimalMark::Comma ? number.contains(u'.') : mark == DecimalMark::Point && number.contains(u',');
    if (other) return std::nullopt;
    number.replace(u',', u'.');
    bool ok = false;
    const double value = number.toDouble(&ok);
    if (!ok || !std::isfinite(value)) return std::nullopt;
    return value;
}

std::optional<qint64> ReadInteger(QStringView text) {
    bool ok = false;
    const qint64 value = text.trimmed().toLongLong(&ok);
    return ok ? std::optional(value) : std::nullopt;
}

std::optional<int> ReadInt(QStringView text) {
    const auto value = ReadInteger(text);
    if (!value || *value != int(*value)) return std::nullopt;
    return int(*value);
}

long double DecimalRound(long double value, int decimals, long double allowance) {
    if (!std::isfinite(value)) return value;
    const long double power = PowerOfTen(std::abs(decimals));
    const long double scaled = decimals >= 0 ? value * power : value / power;
    const long double error = std::abs(scaled * allowance);
    // From here on the allowance alone would move the last digit.
    if (!(error < 0.5L)) return value;
    long double whole = ToNearestEven(scaled - error);
    if (std::fmod(whole, 2.0L) != 0) whole = ToNearestEven(scaled + error);
    return decimals >= 0 ? whole / power : whole * power;
}

QString FixedNumber(double value, int decimals, NumberStyle style) {
    decimals = std::clamp(decimals, 0, kMaxDecimals);
    QString text = WithoutMinusZero(Fixed(DecimalRound(value, decimals), decimals));
    return text.replace(u'.', style.separator);
}

double RoundAsShown(double value, int decimals) {
    return std::isfinite(value) ? FixedNumber(value, decimals).toDouble() : value;
}

QString GeneralNumber(double value, int digits, NumberStyle style) {
    if (!std::isfinite(value)) return QString::number(value);
    if (value == 0) return u"0"_s;
    digits = std::clamp(digits, 1, std::numeric_limits<long double>::digits10);
    const QString scientific = QString::number(value, 'e', digits - 1);
    const qsizetype e = scientific.indexOf(u'e');
    const int exponent = scientific.mid(e + 1).toInt();
    const auto trimmed = [](QString number) {
        if (!number.contains(u'.')) return number;
        while (number.endsWith(u'0')) number.chop(1);
        if (number.endsWith(u'.')) number.chop(1);
        return number;
    };
    const bool plain = exponent < digits && exponent >= -5;
    QString text = plain ? trimmed(QString::number(value, 'f', digits - 1 - exponent))
                         : trimmed(scientific.left(e)) + u'E' + QString::number(exponent);
    return text.replace(u'.', style.separator);
}

QString MaskedNumber(double value, QStringView mask, NumberStyle style) {
    const auto isMask = [](QChar c) { return c == u'0' || c == u'#' || c == u'.'; };
    const auto begin = std::find_if(mask.begin(), mask.end(), isMask);
    const auto end = std::find_if_not(begin, mask.end(), isMask);
    const QString digits = QStringView(begin, end).toString();
    const QString whole = digits.section(u'.', 0, 0), places = digits.section(u'.', 1);

    QString number = FixedNumber(value, int(places.size()), style);
    for (auto place = places.crbegin(); place != places.crend() && *place == u'#' && number.endsWith(u'0'); ++place)
        number.chop(1);
    if (number.endsWith(style.separator)) number.chop(1);

    const qsizetype sign = number.startsWith(u'-');
    const qsizetype wholeDigits = number.section(style.separator, 0, 0).size() - sign;
    number.insert(sign, QString(std::max<qsizetype>(0, whole.count(u'0') - wholeDigits), u'0'));
    return QStringView(mask.begin(), begin).toString() + number + QStringView(end, mask.end()).toString();
}

}  // namespace platform
