/*
 * Checks the input of a terrain measurement, judges its result and words the warnings, and also
 * reckons volumes from cross sections. PrepareSurface readies the points and the boundary in place
 * before the count, and Judged turns the counted volume into a Measurement. What makes a result
 * impossible comes back as an error text, while lesser troubles gather in a list of doubts that
 * goes along with the result. The functions share no state. Those for sections work on their own:
 * areas above a level are averaged between neighbours, and two checks tell whether the points suit
 * that.
 */
#include "APPS/Fieldor/areas/terrain/Measurement.h"

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace fieldor::terrain {

std::expected<QStringList, QString> PrepareSurface(TTriangulation& T, const Ring& ogr) {
    if (CrossesItself(ogr)) return std::unexpected(u"Boki obwodnicy się przecinają!"_s);
    QStringList doubts;
    // Has to come before Enclose, which works on the same T, so that the boundary is compared with
    // the points as they were handed in.
    if (LeavesSurvey(ogr, T.Punkty))
        doubts << u"Obwodnica wychodzi poza punkty o znanej wysokości - objętość jest tylko przybliżona!"_s;
    // Only this pass reports differing heights; the result of the one after Enclose is dropped.
    if (const double apart = T.RemoveDuplicates(); apart > kBlunder)
        doubts << u"Punkty w tym samym miejscu mają wysokości różne o %1 m: liczy się tylko pierwsza z nich"_s.arg(
            platform::FixedNumber(apart, 2));
    T.Enclose(ogr);
    T.RemoveDuplicates();  // a boundary that two surfaces share has the heights of one of them
    if (T.Punkty.empty()) return std::unexpected(u"Musi być co najmniej jeden punkt pomiarowy."_s);
    return doubts;
}

double ApartFromBoundary(const TTriangulation& surveyed, const Ring& ogr) {
    TTriangulation T = surveyed;
    T.RemoveDuplicates();
    // T has no duplicates left, so the next pass over the copy should drop corners only. What then
    // follows the first T.Punkty.size() points is the corners at new places, which relies on the
    // first point of each place staying, in its order.
    TTriangulation enclosed = T;
    // A corner without a height takes that of each surface.
    std::ranges::copy_if(ogr, std::back_inserter(enclosed.Punkty), [](const TerrainPoint& p) { return p.z != 0; });
    enclosed.RemoveDuplicates();
    const auto corners = std::span(enclosed.Punkty).subspan(T.Punkty.size());  // without those that were surveyed
    if (!corners.empty()) T.Make();
    double apart = 0;
    for (const TerrainPoint& corner : corners)
        apart = std::max(apart, std::abs(T.HeightAt(corner.Plan()).value_or(corner.z) - corner.z));
    return apart;
}

bool GoesBeyond(const TTriangulation& surveyed, Ring ogr) {
    // Zero stands for a missing height, so only corners that have one are tested. The ring is a
    // copy, and the caller's stays as it was.
    std::erase_if(ogr, [](const TerrainPoint& p) { return p.z == 0; });
    for (TerrainPoint& p : ogr) p.z = 0;  // unknown here
    return LeavesSurvey(ogr, surveyed.Punkty);
}

std::expected<Measurement, QString> Judged(const Volume& counted, const Ring& ogr, QStringList doubts) {
    if (counted.polepoz == 0)
        return std::unexpected(
            u"Brak trójkątów do obliczenia objętości: potrzebne są co najmniej trzy punkty nieleżące na jednej prostej."_s);
    if (!IsCovered(ogr, counted))
        doubts << u"Pole obwodnicy różni się od sumy pól trójkatów - obliczenia są niegodne zaufania. "
                  "Skontaktuj się z firmą OSTREL"_s;
    if (const QString leftOut = LeavesOutBelow(counted.below, counted.vol); !leftOut.isEmpty()) doubts << leftOut;
    return Measurement{counted, std::move(doubts)};
}

QString NoHeight(const QStringList& numbers) {
    return numbers.size() == 1 ? u"Brak wysokości punktu "_s + numbers[0]
                               : NamePoints(u"Brak wysokości punktów", numbers);
}

QString HoldsRenumbered(const QStringList& numbers) {
    const QSet known(numbers.begin(), numbers.end());
    QStringList renumbered = numbers;
    renumbered.removeIf(
        [&](const QString& nr) { return !nr.contains(u'^') || !known.contains(nr.section(u'^', 0, 0)); });
    return renumbered.isEmpty() ? QString()
                                : NamePoints(
                                      u"Liczą się też punkty, które przy kolizji dostały nowe numery. Jeżeli są z "
                                      "innego pomiaru, objętość jest fałszywa",
                                      renumbered);
}

QString LeavesOutBelow(double below, double above) {
    // Up to one percent of the volume above, or 1 m3 if that is more, goes unmentioned: for 5000
    // m3 the limit is 50, for 20 m3 it is 1.
    if (below <= std::max(above / 100, 1.0)) return {};
    return u"Część terenu leży pod poziomem odniesienia. Podano tylko objętość nad nim, a pod nim brakuje %1 m3"_s.arg(
        platform::FixedNumber(below, 2));
}

double SectionArea(std::span<const Punkt> points, double PP) {
    if (points.empty()) return 0;
    std::vector<PointXY> outline{{0, 0}};
    double before = 0;  // height above the level
    for (const Punkt& p : points) {
        const double now = p.H - PP, along = DistPkt(points.front(), p);
        // The outline has heights as X and distances from the first point as Y. Where the ground
        // passes the level, a corner at height 0 is put in: from 2 m above at 0 to 2 m below at 4
        // m it lies at 2 m, and the area is 2. Ground below the level adds nothing.
        if ((before < 0) != (now < 0))
            outline.push_back({0, std::lerp(outline.back().Y, along, before / (before - now))});
        outline.push_back({std::max(now, 0.0), along});
        before = now;
    }
    outline.push_back({0, outline.back().Y});
    return std::abs(PolygonAreaXY(outline));
}

constexpr double kSame = 0.1;  // metres: a wall may lean

bool RunAlongLine(std::span<const Punkt> points) {
    if (points.empty()) return true;
    const Punkt &first = points.front(), &last = points.back();
    const double length = DistPkt(first, last);
    const auto along = [&](const Punkt& p) {
        return ((p.X - first.X) * (last.X - first.X) + (p.Y - first.Y) * (last.Y - first.Y)) / length;
    };
    const auto isBehind = [&](const Punkt& p, const Punkt& next) { return along(next) < along(p) - kSame; };
    // The length is tested first, because along() divides by it. A step back of 0.05 m passes, one
    // of 0.15 m doesn't.
    return length < kSame || std::ranges::adjacent_find(points, isBehind) == points.end();
}

bool StandApart(std::span<const Punkt> from, std::span<const Punkt> to, double by) {
    constexpr double kSlack = 1;  // metres: sections lean
    // If both outlines are closed nothing is measured, and `most` stays 0, which lets the pair
    // pass. Neither span may be empty.
    double least = HUGE_VAL, most = 0;
    const auto measure = [&](std::span<const Punkt> points, const Punkt& A, const Punkt& B) {
        for (const Punkt& p : points) {
            const double apart = std::abs((B.X - A.X) * (p.Y - A.Y) - (B.Y - A.Y) * (p.X - A.X)) / DistPkt(A, B);
            least = std::min(least, apart);
            most = std::max(most, apart);
        }
    };
    // An outline that comes back to its first point has no direction.
    if (DistPkt(from.front(), from.back()) > kSame) measure(to, from.front(), from.back());
    if (DistPkt(to.front(), to.back()) > kSame) measure(from, to.front(), to.back());
    // Around a bend of more than 45 degrees, the way is longer than any distance between them.
    const double X1 = from.back().X - from.front().X, Y1 = from.back().Y - from.front().Y;
    const double X2 = to.back().X - to.front().X, Y2 = to.back().Y - to.front().Y;
    const bool isBend = std::abs(X1 * Y2 - Y1 * X2) > std::abs(X1 * X2 + Y1 * Y2);
    // With distances from 18 to 22 m, `by` must lie between 15.2 and 25.2 m; at a bend only the
    // lower limit holds.
    return most < kSlack || (by > 0.9 * least - kSlack && (isBend || by < 1.1 * most + kSlack));
}

// The mean of two neighbouring areas times the way between them: 10 and 14 m2 at 20 m give 240 m3.
// Chainages must ascend, or a step counts as negative; fewer than two sections give 0.
double VolumeOfSections(std::span<const CrossSection> sections) {
    double volume = 0;
    for (size_t i = 1; i < sections.size(); ++i)
        volume += (sections[i].chainage - sections[i - 1].chainage) * (sections[i].area + sections[i - 1].area) / 2;
    return volume;
}

}  // namespace fieldor::terrain
