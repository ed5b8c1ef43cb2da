#include "COMMON/GisCommons/tables/PointRow.h"

#include <array>
#include <charconv>

#include "COMMON/Misc/text/InvariantNumbers.h"

namespace gis {
namespace {

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// The text of misc::FloatToStrDec(). Tables have millions of coordinates, and those of the usual size are written by
// whole-number arithmetic.
class CoordinateText {
public:
    CoordinateText(double value, int decimals) {
        if (value == kEmptyCoordinate) return;
        constexpr double kPowers[] = {1, 1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e9};
        if (decimals >= 0 && decimals < std::ssize(kPowers) && std::abs(value) * kPowers[decimals] < 1e15)
            Write(Rounded(std::abs(value), kPowers[decimals]), decimals, value < 0);
        else
            fView = fLong = misc::FloatToStrDec(value, decimals).toStdString();
    }
    CoordinateText(const CoordinateText&) = delete;
    operator std::string_view() const { return fView; }

private:
    static quint64 Rounded(double magnitude, double power) {
        const double scaled = magnitude * power;
        const auto whole = qint64(scaled);
        const double rest = scaled - double(whole);
        // A half may have come of rounding the product.
        return whole + (rest > 0.5 || (rest == 0.5 && std::fma(magnitude, power, -scaled) >= 0));
    }

    void Write(quint64 units, int decimals, bool negative) {
        char* first = fDigits.end();
        negative = negative && units != 0;
        for (int place = 0; place < decimals; ++place, units /= 10) *--first = char('0' + units % 10);
        if (decimals > 0) *--first = '.';
        do *--first = char('0' + units % 10);
        while (units /= 10);
        if (negative) *--first = '-';
        fView = {first, fDigits.end()};
    }

    std::array<char, 24> fDigits;
    std::string fLong;
    std::string_view fView;
};

}  // namespace

double LooseNumber(std::string_view cell) {
    if (cell.empty()) return 0;
    double value = 0;
    const auto [end, error] = std::from_chars(cell.begin(), cell.end(), value, std::chars_format::fixed);
    if (end == cell.end() && error == std::errc() && std::isfinite(value)) return value;
    return misc::StrToFloatLoose(QString::fromUtf8(QByteArrayView(cell)));
}

double CoordinateOf(const misc::GridRow& row, int column) {
    const std::string_view cell = row.Utf8(column);
    return std::ranges::any_of(cell, IsDigit) ? LooseNumber(cell) : kEmptyCoordinate;
}

TGeoPoint PointOf(const misc::GridRow& row) {
    return {row.Text(kColNr), row.Text(kColCode), CoordinateOf(row, kColX), CoordinateOf(row, kColY),
            CoordinateOf(row, kColH)};
}

void SetCoordinate(misc::GridRow& row, int column, double value, int decimals) {
    row.SetUtf8(column, CoordinateText(value, decimals));
}

misc::GridRow RowOf(const misc::PointRecord& point, Decimals decimals) {
    return {{},
            point.number,
            CoordinateText(point.X, decimals.XY),
            CoordinateText(point.Y, decimals.XY),
            CoordinateText(point.H, decimals.H),
            point.code};
}

misc::GridRow RowOf(const TGeoPoint& point, Decimals decimals) {
    return RowOf(misc::PointRecord{point.name.toStdString(), point.code.toStdString(), point.X, point.Y, point.H},
                 decimals);
}

}  // namespace gis
