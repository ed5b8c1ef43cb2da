#include "APPS/Fieldor/measurements/PointLines.h"

#include "PLATFORM/text/Numbers.h"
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

LinePoint ReadXyh(Tokenizer& line) {
    const auto next = [&] { return line.NextToken(u" \t,;"); };
    LinePoint point;
    point.Nr = next();
    point.X = Number(next());
    point.Y = Number(next());
    point.H = platform::ReadNumber(next(), platform::DecimalMark::Either);  // or the point's code
    return point;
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

LinePoint ReadDegrees(Tokenizer& line) {
    const auto next = [&] { return line.NextToken(u" \t,"); };
    next();
    LinePoint point;
    point.Y = Number(next());
    point.X = Number(next());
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

LinePoint Read(PointLines kind, const QString& text) {
    Tokenizer line(text);
    switch (kind) {
        case PointLines::Xyh:
            return ReadXyh(line);
        case PointLines::BlhDms:
            return ReadDms(line);
        case PointLines::BlhDeg:
            return ReadDegrees(line);
        case PointLines::GpsuDmm:
            return ReadGpsu(line);
    }
    return {};
}

}  // namespace

std::expected<std::vector<LinePoint>, ReadError> ReadPointLines(PointLines kind, platform::TextReader reader,
                                                                bool decimalDegrees) {
    std::vector<LinePoint> points;
    while (!reader.AtEnd()) {
        const int number = reader.LineNumber();
        const QString line = reader.ReadLine().trimmed();
        if (line.isEmpty() || (kind == PointLines::GpsuDmm && line.section(u' ', 0, 0) != u"T")) continue;
        try {
            LinePoint point = Read(kind, line);
            if (kind != PointLines::Xyh)
                for (double* angle : {&point.X, &point.Y}) *angle = PackedDegrees(decimalDegrees, *angle);
            points.push_back(std::move(point));
        } catch (const NotANumber& error) {
            return std::unexpected(ReadError{QStringLiteral("błędna liczba \"%1\"").arg(error.token), number});
        }
    }
    return points;
}

}  // namespace fieldor
