#include "APPS/Fieldor/areas/Boundary.h"

#include <algorithm>

#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr int kMostNumbers = 2000;  // a slip in a range must not name millions of points

QString TooMany() { return QStringLiteral("Obwodnica ma za dużo punktów (najwięcej %1)").arg(kMostNumbers - 1); }

qsizetype CommonLetters(const QString& a, const QString& b) {
    qsizetype n = 0;
    while (n < a.size() && n < b.size() && a[n] == b[n] && !a[n].isDigit()) ++n;
    return n;
}

QString AddRange(const QString& to, QStringList& numbers) {
    const QString from = numbers.back();
    const qsizetype letters = CommonLetters(from, to);
    const QString first = from.mid(letters), last = to.mid(letters), prefix = from.left(letters);
    const auto start = platform::ReadInteger(first), end = platform::ReadInteger(last);
    if (!start || !end) return QStringLiteral("Niewłaściwie podany przedział punktów: [%1,-%2]").arg(first, last);
    for (qint64 n = *start; n != *end;) {
        n += n < *end ? 1 : -1;
        numbers << (prefix + QString::number(n)).left(kKeySize);
        if (numbers.size() == kMostNumbers) return TooMany();
    }
    return {};
}

QString AddItem(const QString& item, QStringList& numbers) {
    if (item.startsWith(u'-') && !numbers.isEmpty()) return AddRange(item.mid(1), numbers);
    numbers << item.left(kKeySize);
    return numbers.size() == kMostNumbers ? TooMany() : QString();
}

// Positive when c lies to the right of the way from a to b.
double Turn(const Punkt& a, const Punkt& b, const Punkt& c) {
    return (b.X - a.X) * (c.Y - a.Y) - (b.Y - a.Y) * (c.X - a.X);
}

bool Opposite(double a, double b) { return (a > 0 && b < 0) || (a < 0 && b > 0); }

}  // namespace

QString ReadPointList(const QString& list, QStringList& numbers) {
    for (const QString& part : list.split(u',')) {
        const QString items = part.simplified();
        if (items.isEmpty()) break;
        for (const QString& item : items.split(u' '))
            if (const QString error = AddItem(item, numbers); !error.isEmpty()) return error;
    }
    return {};
}

double BoundaryArea(const TSetup& setup, std::span<const Punkt> ring) {
    std::vector<Punkt> printed(ring.begin(), ring.end());
    RoundVertices(printed, setup.ndig);
    const PointXY middle = MeanVertexPkt(printed);
    return GridToGroundArea(setup, std::abs(PolygonAreaPkt(printed)), middle.X, middle.Y);
}

double BoundaryPerimeter(const TSetup& setup, std::span<const Punkt> ring) {
    if (ring.empty()) return 0;
    double sum = 0;
    for (size_t i = 1; i < ring.size(); ++i) sum += GroundDistPkt(setup, ring[i - 1], ring[i]);
    if (ring.front().Nr != ring.back().Nr) sum += GroundDistPkt(setup, ring.back(), ring.front());
    return sum;
}

bool SegmentsCross(const Punkt& p1, const Punkt& p2, const Punkt& p3, const Punkt& p4) {
    return Opposite(Turn(p1, p2, p3), Turn(p1, p2, p4)) && Opposite(Turn(p3, p4, p1), Turn(p3, p4, p2));
}

// From south to north: only sides that overlap in X are compared.
bool PolygonSelfIntersects(std::span<const Punkt> ring) {
    struct Side {
        const Punkt *from, *to;
        double south, north;
    };
    std::vector<Side> sides;
    for (size_t i = 0; i < ring.size(); ++i) {
        const Punkt &from = ring[i], &to = ring[(i + 1) % ring.size()];
        sides.push_back({&from, &to, std::min(from.X, to.X), std::max(from.X, to.X)});
    }
    std::ranges::sort(sides, {}, &Side::south);
    for (size_t i = 0; i < sides.size(); ++i)
        for (size_t j = i + 1; j < sides.size() && sides[j].south <= sides[i].north; ++j)
            if (SegmentsCross(*sides[i].from, *sides[i].to, *sides[j].from, *sides[j].to)) return true;
    return false;
}

}  // namespace fieldor
