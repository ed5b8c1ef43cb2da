#include "COMMON/Misc/text/InvariantNumbers.h"

#include <array>
#include <charconv>
#include <stdexcept>

#include "PLATFORM/text/Numbers.h"

namespace misc {
namespace {

constexpr int kDoubleDigits = 15, kExtendedDigits = 18, kMaxDecimals = 18;

// 10^0 to 10^27: all of them are exact in this type.
constexpr auto kPowersOfTen = [] {
    std::array<long double, 28> powers{1};
    for (size_t i = 1; i < powers.size(); ++i) powers[i] = powers[i - 1] * 10;
    return powers;
}();

// Whether `magnitude` lies exactly between two neighbours with `decimals` places (below 0: between tens, hundreds).
template <typename T>
bool IsHalf(T magnitude, int decimals) {
    if (decimals >= 0) return std::fmod(std::ldexp(magnitude, decimals + 1), T(2)) == 1;
    if (size_t(-decimals) >= kPowersOfTen.size()) return false;
    const long double unit = kPowersOfTen[-decimals];
    return std::fmod((long double)magnitude, unit) == unit / 2;
}

// to_chars() rounds the exact value, but takes halves to the even neighbour. A half is moved up a hair first.
template <typename T>
T HalfUp(T magnitude, int decimals) {
    return IsHalf(magnitude, decimals) ? std::nextafter(magnitude, std::numeric_limits<T>::infinity()) : magnitude;
}

template <typename T>
QByteArray Chars(T magnitude, std::chars_format format, int precision) {
    std::array<char, 64> text;
    const auto end = std::to_chars(text.data(), text.data() + text.size(), magnitude, format, precision).ptr;
    return QByteArray(text.data(), end - text.data());
}

// d.ddd × 10^exponent
struct Decimal {
    QByteArray digits;
    int exponent = 0;
};

template <typename T>
Decimal ToDecimal(T magnitude, int precision) {
    const auto split = [&](T value) {
        const QByteArray text = Chars(value, std::chars_format::scientific, precision - 1);
        const qsizetype e = text.indexOf('e');
        return Decimal{text.left(e).replace(".", ""), text.mid(e + 1).toInt()};
    };
    const Decimal decimal = split(magnitude);
    const int decimals = precision - 1 - decimal.exponent;
    return IsHalf(magnitude, decimals) ? split(HalfUp(magnitude, decimals)) : decimal;
}

QByteArray WithoutEndingZeros(QByteArray digits) {
    while (digits.size() > 1 && digits.endsWith('0')) digits.chop(1);
    return digits;
}

QByteArray Scientific(const Decimal& value) {
    QByteArray text = WithoutEndingZeros(value.digits);
    if (text.size() > 1) text.insert(1, '.');
    return text + 'E' + QByteArray::number(value.exponent);
}

QByteArray Plain(const Decimal& value, int decimals) {
    QByteArray digits = QByteArray(std::max(0, -value.exponent), '0') + value.digits;
    const int whole = std::max(0, value.exponent) + 1;
    digits = digits.leftJustified(whole + decimals, '0', true);
    return decimals > 0 ? digits.insert(whole, '.') : digits;
}

QString Signed(bool negative, const QByteArray& text) {
    const bool zero = std::ranges::all_of(text, [](char c) { return c == '0' || c == '.'; });
    return QString::fromLatin1(negative && !zero ? '-' + text : text);
}

QString NotFinite(long double value) { return std::isnan(value) ? u"NAN"_qs : value < 0 ? u"-INF"_qs : u"INF"_qs; }

template <typename T>
QString General(T value, int precision) {
    if (!std::isfinite(value)) return NotFinite(value);
    const Decimal decimal = ToDecimal(std::abs(value), precision);
    if (decimal.exponent < -5 || decimal.exponent >= precision) return Signed(value < 0, Scientific(decimal));
    const Decimal brief{WithoutEndingZeros(decimal.digits), decimal.exponent};
    return Signed(value < 0, Plain(brief, std::max(0, int(brief.digits.size()) - 1 - brief.exponent)));
}

enum class Long { Scientific, Plain };

template <typename T>
QString Fixed(T value, int decimals, int precision, Long ifLong = Long::Scientific) {
    if (!std::isfinite(value)) return NotFinite(value);
    decimals = std::clamp(decimals, 0, kMaxDecimals);
    const T magnitude = std::abs(value);
    const auto allPlaces = [&] { return Chars(HalfUp(magnitude, decimals), std::chars_format::fixed, decimals); };
    // Nearly every number has room for its places, which a glance at its size tells.
    if (decimals < precision && magnitude < kPowersOfTen[precision - 1 - decimals])
        return Signed(value < 0, allPlaces());
    const Decimal decimal = ToDecimal(magnitude, precision);
    if (decimal.exponent >= precision && ifLong == Long::Scientific) return Signed(value < 0, Scientific(decimal));
    const bool allPlacesCount = decimals <= precision - 1 - decimal.exponent;
    return Signed(value < 0, allPlacesCount ? allPlaces() : Plain(decimal, decimals));
}

// Also where more follows: "12.5 m" begins with 12.5.
double LeadingNumber(const QByteArray& text) {
    const char *begin = text.data(), *end = begin + text.size();
    while (begin != end && *begin == ' ') ++begin;
    if (begin != end && *begin == '+') ++begin;
    const char* first = begin != end && *begin == '-' ? begin + 1 : begin;
    if (first == end || !(std::isdigit(uchar(*first)) || *first == '.')) return 0;  // no "inf", no "+-1"
    double value = 0;
    std::from_chars(begin, end, value);
    return value;
}

}  // namespace

double StrToFloatInv(QStringView text) {
    QByteArray number = text.toLatin1();
    if (const qsizetype comma = number.indexOf(','); comma >= 0) number[comma] = '.';
    return LeadingNumber(number);
}

double StrToFloatLoose(QStringView text) {
    QByteArray number;
    bool hasPoint = false;
    for (const char c : text.toLatin1()) {
        const bool separator = c == '.' || c == ',';
        if (separator && !std::exchange(hasPoint, true)) number += '.';
        const bool exponent = (c == 'E' || c == 'e') && !number.isEmpty();
        if (std::isdigit(uchar(c)) || c == '-' || exponent) number += c;
    }
    return LeadingNumber(number);
}

QString FloatToStrInv(double value) { return General(value, kDoubleDigits); }
QString ExtToStrInv(long double value) { return General(value, kExtendedDigits); }

QString FloatToStrFixedInv(double value, int decimals) { return Fixed(value, decimals, kDoubleDigits); }
QString ExtToStrFixedInv(long double value, int decimals) { return Fixed(value, decimals, kExtendedDigits); }
QString FloatToStrDec(long double value, int decimals) { return Fixed(value, decimals, kExtendedDigits, Long::Plain); }

double RoundToDigit(double value, int digit) {
    if (digit < -20 || digit > 20) throw std::invalid_argument("Invalid argument");
    // Only powers above 1 are exact: a tenth is divided by 10, not multiplied by 0.1.
    const long double power = kPowersOfTen[std::abs(digit)];
    const long double whole = std::nearbyint(digit < 0 ? value * power : value / power);
    return double(digit < 0 ? whole / power : whole * power);
}

QString FloatToStrRoundedInv(double value, int decimals) {
    return FloatToStrFixedInv(RoundToDigit(value, -decimals), decimals);
}

bool IsFloatText(QStringView text) { return platform::ReadNumber(text, platform::DecimalMark::Either).has_value(); }

bool IsIntOrHexText(QStringView text) {
    bool decimal = false, hexadecimal = false;
    const qint64 number = text.toLongLong(&decimal);
    if (decimal) return number != -1;
    const QStringView digits = text.startsWith(u'$') ? text.mid(1) : text;
    const bool onlyDigits = std::ranges::all_of(digits, [](QChar c) { return c < u'\x80' && std::isxdigit(c.cell()); });
    return onlyDigits && qint64(digits.toULongLong(&hexadecimal, 16)) != -1 && hexadecimal;
}

std::optional<XYZ> ParseXYZText(const QString& text) {
    const QStringList parts = text.split(u' ');
    if (parts.size() < 2) return std::nullopt;
    return XYZ{StrToFloatInv(parts[0]), StrToFloatInv(parts[1]), parts.size() == 3 ? StrToFloatInv(parts[2]) : 0};
}

}  // namespace misc
