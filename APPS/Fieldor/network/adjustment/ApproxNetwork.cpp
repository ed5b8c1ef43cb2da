#include "APPS/Fieldor/network/adjustment/ApproxNetwork.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <map>

#include "APPS/Fieldor/network/adjustment/MeasuredAngles.h"
#include "APPS/Fieldor/stations/FreeStation.h"

namespace fieldor {
namespace {

constexpr double kOnLine = 0.05;  // metres between a distance and the sum of its two parts

class PlaneApproximation {
public:
    PlaneApproximation(const TSetup& setup, const PlaneObservations& observations, const NetworkPoints& points)
        : fSetup(setup),
          fObservations(observations),
          fBundles(MeasuredAngles(observations).Bundles()),
          fPoints(points) {
        fPoints.removeIf([&](NetworkPoints::iterator point) { return !IsPlaced(setup, *point); });
        for (const SideObs& side : observations.sides) AddSide(side);
        for (const AngleObs& angle : observations.angles)
            for (const QString& nr : {angle.left, angle.station, angle.right}) AddUnknownPoint(nr);
        for (const DirectionSet& set : observations.sets) {
            AddUnknownPoint(set.nr);
            for (const DirectionObs& direction : set.directions) AddSide(direction.side);
        }
    }

    // The strongest way that leads on is taken: the error of each point goes into all that are computed from it.
    Approximation Run() {
        while (!fResult.missing.isEmpty() &&
               (ComputePolarPoints() || ComputeSetStations(Station::ByFit) || IntersectFromAngles() ||
                ComputePointsOnLines() || ComputeSetStations(Station::ByResection)))
            fResult.missing.removeIf([this](const QString& nr) { return Find(nr); });
        return std::move(fResult);
    }

private:
    enum class Station { ByFit, ByResection };

    const Punkt* Find(const QString& nr) const {
        const auto found = fPoints.constFind(nr);
        return found == fPoints.constEnd() ? nullptr : &*found;
    }

    void AddUnknownPoint(const QString& nr) {
        if (nr.isEmpty() || Find(nr) || fListed.contains(nr)) return;
        fListed.insert(nr);
        fResult.missing << nr;
    }

    void AddSide(const SideObs& side) {
        AddUnknownPoint(side.from);
        AddUnknownPoint(side.to);
        if (!(side.d > 0)) return;
        fSides[side.from][side.to] = side.d;
        fSides[side.to][side.from] = side.d;
    }

    void Place(const QString& nr, PointXY at) {
        const Punkt point{.Nr = nr, .X = at.X, .Y = at.Y, .typ = -1};
        fPoints[nr] = point;
        fResult.computed.push_back(point);
    }

    PointXY PolarPoint(const Punkt& from, double distance, Angle azimuth) const {
        const double d = GroundToGridDist(fSetup, distance, from.X, from.Y);
        return {from.X + d * std::cos(azimuth.Radians()), from.Y + d * std::sin(azimuth.Radians())};
    }

    // What turns the directions of a bundle into azimuths: the mean over its known targets, the far ones counting more.
    std::optional<Angle> Orientation(const MeasuredAngles::Bundle& bundle, const Punkt& station) const {
        std::complex<double> sum;
        for (const auto& [target, direction] : bundle.rays)
            if (const Punkt* known = Find(target))
                sum += std::polar(DistPkt(station, *known), (AzimuthPkt(station, *known) - direction).Radians());
        if (sum == 0.0) return {};
        return Angle::FromRadians(std::arg(sum));
    }

    // Each of the following returns whether it has found a point.
    bool ComputeSetStations(Station how) {
        const size_t before = fResult.computed.size();
        for (const DirectionSet& set : fObservations.sets) {
            if (Find(set.nr)) continue;
            StationReferences refs;
            for (const DirectionObs& d : set.directions)
                if (const Punkt* target = Find(d.target))
                    refs.push_back({target->X, target->Y, d.side.d, d.dir, d.side.md, d.mdir});
            if (refs.size() < 2) continue;
            const auto position =
                how == Station::ByFit ? ComputeStationByHelmert(fSetup, refs) : ComputeStationByResection(refs);
            if (position) Place(set.nr, *position);
        }
        return fResult.computed.size() > before;
    }

    bool ComputePolarPoints() {
        const size_t before = fResult.computed.size();
        for (const auto& bundle : fBundles) {
            const Punkt* found = Find(bundle.station);
            if (!found) continue;
            const Punkt station = *found;
            const auto orientation = Orientation(bundle, station);
            if (!orientation) continue;
            const auto& sides = fSides[bundle.station];
            for (const auto& [target, direction] : bundle.rays)
                if (const auto d = sides.constFind(target); d != sides.constEnd() && !Find(target))
                    Place(target, PolarPoint(station, *d, *orientation + direction));
        }
        return fResult.computed.size() > before;
    }

    struct Ray {
        PointXY from;
        Angle azimuth;
    };

    // The two rays that cross at the widest angle fix a point best.
    static std::optional<PointXY> Intersect(const std::vector<Ray>& rays) {
        double widest = 0;
        std::optional<PointXY> best;
        for (size_t i = 0; i < rays.size(); ++i)
            for (size_t j = 0; j < i; ++j) {
                const Ray &a = rays[i], &b = rays[j];
                const double width = std::abs(std::sin((a.azimuth - b.azimuth).Radians()));
                if (width <= widest || (a.from.X == b.from.X && a.from.Y == b.from.Y)) continue;
                widest = width;
                best = LineIntersection(a.from.X, a.from.Y, a.azimuth, b.from.X, b.from.Y, b.azimuth);
            }
        return best;
    }

    bool IntersectFromAngles() {
        const size_t before = fResult.computed.size();
        std::map<QString, std::vector<Ray>> rays;
        for (const auto& bundle : fBundles) {
            const Punkt* station = Find(bundle.station);
            const auto orientation = station ? Orientation(bundle, *station) : std::nullopt;
            if (!orientation) continue;
            for (const auto& [target, direction] : bundle.rays)
                if (!Find(target)) rays[target].push_back({{station->X, station->Y}, *orientation + direction});
        }
        for (const auto& [target, towards] : rays)
            if (const auto point = Intersect(towards)) Place(target, *point);
        return fResult.computed.size() > before;
    }

    std::optional<PointXY> OnLine(const QMap<QString, double>& sides) const {
        for (auto k = sides.begin(); k != sides.end(); ++k)
            for (auto m = std::next(k); m != sides.end(); ++m) {
                const Punkt *K = Find(k.key()), *M = Find(m.key());
                if (!K || !M) continue;
                const double toK = GroundToGridDist(fSetup, *k, K->X, K->Y),
                             toM = GroundToGridDist(fSetup, *m, M->X, M->Y);
                if (std::abs(toK + toM - DistPkt(*K, *M)) <= kOnLine)
                    return OffsetPoint(K->X, K->Y, M->X, M->Y, toK, 0);
            }
        return {};
    }

    bool ComputePointsOnLines() {
        const size_t before = fResult.computed.size();
        for (const QString& nr : fResult.missing)
            if (const auto point = OnLine(fSides[nr])) Place(nr, *point);
        return fResult.computed.size() > before;
    }

    const TSetup& fSetup;
    const PlaneObservations& fObservations;
    const std::vector<MeasuredAngles::Bundle> fBundles;
    NetworkPoints fPoints;
    QSet<QString> fListed;
    QHash<QString, QMap<QString, double>> fSides;  // measured, both ways
    Approximation fResult;
};

}  // namespace

Approximation ApproxCoordinates(const TSetup& setup, const PlaneObservations& observations,
                                const NetworkPoints& points) {
    return PlaneApproximation(setup, observations, points).Run();
}

Approximation ApproxHeights(const HeightDiffs& observations, const NetworkPoints& points) {
    NetworkPoints all = points;
    all.removeIf([](NetworkPoints::iterator point) { return !point->HasHeight(); });
    QHash<QString, std::vector<std::pair<QString, double>>> neighbours;
    QStringList numbers;
    for (const HeightDiffObs& obs : observations) {
        for (const QString& nr : {obs.from, obs.to})
            if (!neighbours.contains(nr)) numbers << nr;
        neighbours[obs.from].push_back({obs.to, obs.dh});
        neighbours[obs.to].push_back({obs.from, -obs.dh});
    }
    Approximation result;
    QStringList reached;
    for (const QString& nr : numbers)
        if (all.contains(nr)) reached << nr;
    for (qsizetype i = 0; i < reached.size(); ++i) {
        const double h = all[reached[i]].H;
        for (const auto& [nr, dh] : neighbours[reached[i]]) {
            if (all.contains(nr)) continue;
            all[nr] = {.Nr = nr, .H = h + dh, .typ = -1};
            result.computed.push_back(all[nr]);
            reached << nr;
        }
    }
    for (const QString& nr : numbers)
        if (!all.contains(nr)) result.missing << nr;
    return result;
}

}  // namespace fieldor
