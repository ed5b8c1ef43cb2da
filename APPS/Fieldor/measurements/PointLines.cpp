#include "APPS/Fieldor/measurements/PointLines.h"

#include <algorithm>

#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/PointReader.h"
#include "PLATFORM/text/Tokenizer.h"

namespace fieldor {
namespace {

using platform::ReadError, platform::Tokenizer;

struct NotANumber {
    QString token;
};

double Number(const QString& token) {
    const auto value = platform::ReadNumber(token, platform::DecimalMark::Either);
    if (!value) throw NotANumber{token};
    return *value;
}

std::optional<double> Height(const QString& token) {
    if (token.trimmed().isEmpty()) return {};
    return Number(token);
}

double Sixtieth(const QString& token) {
    const double value = Number(token);
    if (value < 0 || value >= 60) throw NotANumber{token};
    return value / 60;
}

// Whole degrees with their sign or the letter of their hemisphere, and what is to be added to them.
double Degrees(QString whole, double rest) {
    const bool negative = whole.startsWith(u'-') || whole.startsWith(u'S') || whole.startsWith(u'W');
    if (!whole.isEmpty() && !whole[0].isDigit()) whole.remove(0, 1);
    const double degrees = Number(whole) + rest;
    return negative ? -degrees : degrees;
}

LinePoint ReadDms(Tokenizer& line) {
    const auto next = [&] { return line.NextToken(u" \t"); };
    const auto angle = [&] {
        const QString whole = next();
        const double minutes = Sixtieth(next());
        return Degrees(whole, minutes + Sixtieth(next()) / 60);
    };
    LinePoint point;
    point.Nr = next();
    point.X = angle();
    point.Y = angle();
    point.H = Height(next());
    return point;
}

LinePoint ReadGpsu(Tokenizer& line) {
    const auto angle = [&] {
        const QString whole = line.NextToken(u" °");
        return Degrees(whole, Sixtieth(line.NextToken(u" '")));
    };
    line.NextToken(u" ");
    LinePoint point;
    point.X = angle();
    point.Y = angle();
    point.H = Height(line.NextToken(u" "));
    return point;
}

std::expected<std::vector<LinePoint>, ReadError> ReadTable(platform::TextReader& file, const char* columns) {
    std::vector<LinePoint> points;
    platform::PointReader reader({.columns = columns});
    while (!file.AtEnd()) {
        const std::string line = file.ReadLine().toStdString();
        const auto read = reader.Read(line);
        if (!read) return std::unexpected(read.error());
        const platform::PointText* point = *read;
        if (!point) continue;
        if (!point->X || !point->Y)
            return std::unexpected(ReadError{QStringLiteral("punkt nie ma X i Y"), reader.LineNumber()});
        const std::size_t Z = std::string_view(columns).find('Z');  // far larger than any height
        const auto H = Z < point->fields.size()
                           ? platform::ReadNumber(QString::fromUtf8(QByteArrayView(point->fields[Z])),
                                                  platform::DecimalMark::Either)
                           : point->H;
        points.push_back({{*point->X, *point->Y, H}, QString::fromUtf8(QByteArrayView(point->number))});
    }
    if (const auto whole = reader.Finish(); !whole) return std::unexpected(whole.error());
    if (points.empty()) return std::unexpected(ReadError{QStringLiteral("plik nie zawiera punktów")});
    return points;
}

}  // namespace

std::expected<std::vector<LinePoint>, ReadError> ReadPointLines(PointLines kind, platform::TextReader reader,
                                                                bool decimalDegrees) {
    if (kind == PointLines::Xyh) return ReadTable(reader, "");
    if (kind == PointLines::Xyz) return ReadTable(reader, "NXYZ");
    const auto pack = [=](LinePoint& point) {
        for (double* angle : {&point.X, &point.Y}) *angle = PackedDegrees(decimalDegrees, *angle);
    };
    if (kind == PointLines::BlhDeg) {
        auto points = ReadTable(reader, "PYXH");
        if (points) std::ranges::for_each(*points, pack);
        return points;
    }
    std::vector<LinePoint> points;
    while (!reader.AtEnd()) {
        const int number = reader.LineNumber();
        const QString line = reader.ReadLine().trimmed();
        if (line.isEmpty() || (kind == PointLines::GpsuDmm && line.section(u' ', 0, 0) != u"T")) continue;
        try {
            Tokenizer tokens(line);
            pack(points.emplace_back(kind == PointLines::BlhDms ? ReadDms(tokens) : ReadGpsu(tokens)));
        } catch (const NotANumber& error) {
            return std::unexpected(ReadError{QStringLiteral("błędna liczba \"%1\"").arg(error.token), number});
        }
    }
    return points;
}

}  // namespace fieldor
