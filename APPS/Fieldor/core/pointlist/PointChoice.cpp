#include "APPS/Fieldor/core/pointlist/PointChoice.h"

#include <QHash>
#include <algorithm>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/data/Database.h"

namespace fieldor {
namespace {

// Where each number stands; the first one of equals counts.
QHash<QString, qsizetype> PlacesOf(const PointChoice::Points& points) {
    QHash<QString, qsizetype> places;
    places.reserve(qsizetype(points.size()));
    for (size_t i = points.size(); i-- > 0;) places.insert(points[i].Nr, qsizetype(i));
    return places;
}

}  // namespace

std::vector<Punkt> AllPoints(platform::Database& job) {
    std::vector<Punkt> points;
    platform::Statement& rows = job.Sql("select Nr, X, Y, H, Code, Type from POINTS order by NrNum, Nr");
    while (rows.Step())
        points.push_back({.Nr = rows.Text(0).left(kKeySize),
                          .X = rows.Number(1),
                          .Y = rows.Number(2),
                          .H = rows.Number(3),
                          .kod = rows.Text(4).left(kCodeSize),
                          .typ = int(rows.Integer(5))});
    return points;
}

void PointChoice::Load(Points all) {
    QStringList numbers;
    for (const Punkt& point : chosen) numbers << point.Nr;
    chosen.clear();
    source = std::move(all);
    Choose(numbers);
}

void PointChoice::Move(Points& from, Points& to, const Test& moves) {
    Points stay;
    for (Punkt& point : from) (moves(point) ? to : stay).push_back(std::move(point));
    from = std::move(stay);
}

void PointChoice::MoveAll(Points& from, Points& to) {
    Move(from, to, [](const Punkt&) { return true; });
}

void PointChoice::Choose(const QStringList& numbers) {
    if (numbers.isEmpty()) return;
    QHash<QString, qsizetype> places = PlacesOf(source);
    std::vector<bool> taken(source.size());
    for (const QString& nr : numbers)
        if (const auto place = places.constFind(nr); place != places.constEnd()) {
            chosen.push_back(source[*place]);
            taken[*place] = true;
            places.erase(place);
        }
    Points stay;
    for (size_t i = 0; i < source.size(); ++i)
        if (!taken[i]) stay.push_back(std::move(source[i]));
    source = std::move(stay);
}

void PointChoice::Keep(const Test& stays) {
    for (Points* points : {&source, &chosen}) std::erase_if(*points, [&](const Punkt& p) { return !stays(p); });
}

void PointChoice::Sort(Points& points) {
    std::ranges::stable_sort(points, [](const Punkt& a, const Punkt& b) { return ComparePktNr(a.Nr, b.Nr) < 0; });
}

}  // namespace fieldor
