/*
 * Converts between plane coordinates and distances along and across a measuring line, and
 * evaluates typed sums of lengths.
 */
#include "APPS/Fieldor/measurements/MeasuringLine.h"

#include "PLATFORM/text/Numbers.h"

namespace fieldor {

PointXY PointOf(const MeasuringLine& line, const RectangularOffset& measured) {
    // Plane metres per terrain metre, not a unit vector: a line of 100 in the plane measured as
    // 100.02 puts chainage 50.01 at 50 from its start. The length must not be 0.
    const double sX = (line.end.X - line.start.X) / line.length, sY = (line.end.Y - line.start.Y) / line.length;
    const double f = measured.chainage - line.startChainage, h = measured.offset;
    return {line.origin.X + f * sX - h * sY, line.origin.Y + f * sY + h * sX};
}

RectangularOffset OffsetOf(const MeasuringLine& line, PointXY point) {
    const double dX = line.end.X - line.start.X, dY = line.end.Y - line.start.Y;
    const double x = point.X - line.origin.X, y = point.Y - line.origin.Y;
    // One division by the plane length projects the point on the line, the other turns plane
    // metres into terrain metres, which makes this the inverse of PointOf.
    const double scale = line.length / (dX * dX + dY * dY);
    return {line.startChainage + (x * dX + y * dY) * scale, (y * dX - x * dY) * scale};
}

double AllowedLengthDifference(double length) { return 0.07 + 0.05 * length / 1000; }

std::optional<double> SumOfTerms(const QString& typed) {
    const QString text = typed.trimmed();  // two numbers with a blank between them are not one
    if (text.isEmpty()) return {};
    double sum = 0;
    for (qsizetype from = 0; from < text.size();) {
        const bool negative = text[from] == u'-', isSigned = negative || text[from] == u'+';
        if (isSigned) ++from;
        qsizetype to = from;
        while (to < text.size() && text[to] != u'+' && text[to] != u'-') ++to;
        // The sign is already taken off and belongs to the whole term: "12.5+3-0.5" gives 12.5, 3
        // and -0.5, together 15.
        const auto term = platform::ReadNumber(QStringView(text).mid(from, to - from), platform::DecimalMark::Either);
        if (!term) return {};
        sum += negative ? -*term : *term;
        from = to;
    }
    return sum;
}

}  // namespace fieldor
