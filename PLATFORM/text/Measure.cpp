#include "PLATFORM/text/Measure.h"

#include <QRegularExpression>
#include <algorithm>
#include <array>
#include <charconv>

using namespace Qt::StringLiterals;
using std::string_view;

namespace platform {
namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Plain digits with a decimal point, and an exponent if need be.
std::optional<Measure> ReadPlain(string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    const string_view digits = text.substr(text.starts_with('-'));
    if (digits.empty() || (!IsDigit(digits[0]) && digits[0] != '.')) return {};  // "inf", "nan"
    Measure read;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), read.value);
    if (end != text.end() || error != std::errc()) return {};
    const std::size_t point = text.find('.'),
                      exponent = std::ranges::find_if(text, [](char c) { return c == 'e' || c == 'E'; }) - text.begin();
    if (point != text.npos) read = {read.value, int(exponent - point - 1), '.'};
    if (exponent == text.size()) return read;
    string_view power = text.substr(exponent + 1);
    if (power.starts_with('+')) power.remove_prefix(1);
    int shift = 0;
    std::from_chars(power.begin(), power.end(), shift);
    read.decimals -= shift;
    return read.decimals >= 2 ? std::optional(read) : std::nullopt;
}

// The usual number with a decimal comma.
std::optional<Measure> ReadWithComma(string_view text) {
    std::array<char, 64> pointed;
    if (text.size() > pointed.size() || std::ranges::count(text, ',') != 1 || text.contains('.')) return {};
    std::ranges::replace_copy(text, pointed.begin(), ',', '.');
    auto read = ReadPlain({pointed.data(), text.size()});
    if (read) read->mark = ',';
    return read;
}

// Without what parts the thousands; empty where nothing does.
QString Ungrouped(QString text) {
    static const struct {
        QRegularExpression number;
        QRegularExpression between;
    } kGroupings[] = {
        {QRegularExpression(uR"(^[-+]?\d{1,3}(?:[\s']\d{3})+(?:[.,]\d*)?$)"_s), QRegularExpression(u"[\\s']"_s)},
        {QRegularExpression(uR"(^[5-8]\s\d{6}(?:[.,]\d*)?$)"_s), QRegularExpression(u"\\s"_s)},
        {QRegularExpression(uR"(^[-+]?\d{1,3}(?:,\d{3})+\.\d*$|^[-+]?\d{1,3}(?:,\d{3}){2,}$)"_s),
         QRegularExpression(u","_s)},
        {QRegularExpression(uR"(^[-+]?\d{1,3}(?:\.\d{3})+,\d*$|^[-+]?\d{1,3}(?:\.\d{3}){2,}$)"_s),
         QRegularExpression(u"\\."_s)},
    };
    for (const auto& grouping : kGroupings)
        if (grouping.number.match(text).hasMatch()) return text.remove(grouping.between);
    return {};
}

std::optional<Measure> ReadEither(string_view text) {
    const auto read = ReadPlain(text);
    return read ? read : ReadWithComma(text);
}

std::optional<Measure> ReadAny(string_view text) {
    if (const auto read = ReadEither(text)) return read;
    const auto mayStand = [](char c) { return IsDigit(c) || string_view(" \t.,'+-").contains(c) || (c & 0x80); };
    if (std::ranges::none_of(text, IsDigit) || !std::ranges::all_of(text, mayStand)) return {};
    const QString shown = QString::fromUtf8(QByteArrayView(text)).replace(QChar(0x2212), u'-').simplified();
    const QString ungrouped = Ungrouped(shown);
    return ReadEither((ungrouped.isEmpty() ? shown : ungrouped).toStdString());
}

}  // namespace

std::optional<Measure> ReadMeasure(string_view utf8, DecimalMark mark) {
    const auto read = ReadAny(utf8);
    const char other = mark == DecimalMark::Point ? ',' : mark == DecimalMark::Comma ? '.' : '\0';
    return read && other != '\0' && read->mark == other ? std::nullopt : read;
}

}  // namespace platform
