#include "APPS/Fieldor/network/adjustment/Network.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/network/adjustment/NarrowOrder.h"

namespace fieldor {
namespace {

double HalfTurn(Angle angle) { return std::remainder(angle.Radians(), 2 * std::numbers::pi); }

class RowWriter {
public:
    explicit RowWriter(double error) : fError(error) {}
    void Add(int unknown, double coefficient) {
        if (unknown >= 0) fRow.coefficients[size_t(fRow.count++)] = {unknown, coefficient / fError};
    }
    void Add(const Network::Point& point, double x, double y) {
        Add(point.xi, x);
        Add(point.yi, y);
    }
    // How the azimuth from `from` to `to` changes with both.
    void AddAzimuth(const Network::Point& from, const Network::Point& to, double sign = 1) {
        const DirCoeff d = DirCoeffPkt(from.at, to.at).value_or(DirCoeff{});
        Add(from, sign * d.b, -sign * d.a);
        Add(to, -sign * d.b, sign * d.a);
    }
    DesignRow Done(double misclosure) {
        fRow.free = misclosure / fError;
        return fRow;
    }

private:
    DesignRow fRow;
    const double fError;
};

}  // namespace

DesignRow Network::Row(int number) const {
    const Equation& e = fEquations[size_t(number)];
    const auto at = [&](size_t i) -> const Point& { return fPoints[size_t(std::max(e.points[i], 0))]; };
    const Point &p = at(0), &q = at(1), &r = at(2);
    RowWriter row(e.error);
    switch (e.kind) {
        case Kind::X:
            row.Add(p.xi, 1);
            return row.Done(e.value - p.at.X);
        case Kind::Y:
            row.Add(p.yi, 1);
            return row.Done(e.value - p.at.Y);
        case Kind::DX:
            row.Add(q.xi, 1);
            row.Add(p.xi, -1);
            return row.Done(e.value - (q.at.X - p.at.X));
        case Kind::DY:
            row.Add(q.yi, 1);
            row.Add(p.yi, -1);
            return row.Done(e.value - (q.at.Y - p.at.Y));
        case Kind::Height:
            row.Add(p.yi, -1);
            row.Add(q.yi, 1);
            return row.Done(e.value - (q.at.H - p.at.H));
        case Kind::Side: {
            const double azimuth = AzimuthPkt(p.at, q.at).Radians();
            row.Add(p, -std::cos(azimuth), -std::sin(azimuth));
            row.Add(q, std::cos(azimuth), std::sin(azimuth));
            return row.Done(e.value - DistPkt(p.at, q.at));
        }
        case Kind::Azimuth:
            row.AddAzimuth(p, q);
            return row.Done(HalfTurn(Angle::FromRadians(e.value) - AzimuthPkt(p.at, q.at)));
        case Kind::Direction: {
            const Orientation& o = fOrientations[size_t(e.orientation)];
            row.AddAzimuth(p, q);
            row.Add(o.unknown, -1);
            return row.Done(HalfTurn(Angle::FromRadians(e.value + o.z) - AzimuthPkt(p.at, q.at)));
        }
        case Kind::Angle: {  // left target, station, right target
            const DirCoeff l = DirCoeffPkt(q.at, p.at).value_or(DirCoeff{}),
                           t = DirCoeffPkt(q.at, r.at).value_or(DirCoeff{});
            row.Add(p, l.b, -l.a);
            row.Add(q, t.b - l.b, l.a - t.a);
            row.Add(r, -t.b, t.a);
            return row.Done(HalfTurn(Angle::FromRadians(e.value) - AnglePkt(q.at, p.at, r.at)));
        }
    }
    return {};
}

void Network::Move(const std::function<double(int)>& corrections) {
    for (Point& point : fPoints) {
        const bool isBenchmark = point.xi < 0;
        if (!isBenchmark) point.at.X += corrections(point.xi);
        if (point.yi >= 0) (isBenchmark ? point.at.H : point.at.Y) += corrections(point.yi);
    }
    for (Orientation& orientation : fOrientations) orientation.z += corrections(orientation.unknown);
}

void Network::Renumber() {
    const int points = int(fPoints.size());  // orientations stand behind them
    Neighbours neighbours(fPoints.size() + fOrientations.size());
    for (const Equation& e : fEquations) {
        std::vector<int> items;
        for (int place : e.points)
            if (place >= 0 && !fPoints[size_t(place)].isFixed) items.push_back(place);
        if (e.orientation >= 0) items.push_back(points + e.orientation);
        for (int a : items)
            for (int b : items)
                if (a != b && !std::ranges::count(neighbours[size_t(a)], b)) neighbours[size_t(a)].push_back(b);
    }
    fUnknowns = 0;
    for (int item : NarrowOrder(neighbours)) {
        if (item >= points) {
            fOrientations[size_t(item - points)].unknown = fUnknowns++;
            continue;
        }
        Point& point = fPoints[size_t(item)];
        if (point.xi >= 0) point.xi = fUnknowns++;
        if (point.yi >= 0) point.yi = fUnknowns++;
    }
}

std::vector<Network::Point> Network::AdjustedPoints() const {
    std::vector<Point> adjusted;
    std::ranges::copy_if(fPoints, std::back_inserter(adjusted), [](const Point& p) { return p.yi >= 0; });
    std::ranges::sort(adjusted, {}, &Point::yi);
    return adjusted;
}

// --- from observations

class NetworkBuilder {
public:
    NetworkBuilder(const NetworkPoints& points, bool isPlane) : fKnown(points), fIsPlane(isPlane) {}

    std::expected<Network, QString> Done() {
        constexpr int kLarge = 1000;
        if (!fError.isEmpty()) return std::unexpected(fError);
        if (fNetwork.Unknowns() > kLarge) fNetwork.Renumber();
        return std::move(fNetwork);
    }

    void AddUncertainPointEquations(const UncertainPointObs& obs) {
        const Seen seen{QStringLiteral("Punkt %1:").arg(obs.nr), {obs.nr}, false};
        const auto points = Meet(seen);
        if (!points) return;
        const Punkt at = fNetwork.fPoints[size_t((*points)[0])].at;
        Add(seen, Network::Kind::X, *points, at.X, obs.mx);
        Add(seen, Network::Kind::Y, *points, at.Y, obs.my);
    }
    void AddGpsVectorEquations(const GpsVectorObs& obs) {
        const Seen seen{QStringLiteral("Wektor %1 - %2 :").arg(obs.from, obs.to), {obs.from, obs.to}, false};
        const auto points = Meet(seen);
        if (!points) return;
        Add(seen, Network::Kind::DX, *points, obs.dx, obs.mx);
        Add(seen, Network::Kind::DY, *points, obs.dy, obs.my);
    }
    void AddSideEquation(const TSetup& setup, const SideObs& obs) {
        if (!(obs.d > 0)) return;
        const Seen seen{QStringLiteral("Bok %1 - %2 :").arg(obs.from, obs.to), {obs.from, obs.to}};
        const auto points = Meet(seen);
        if (!points) return;
        const Punkt& from = fNetwork.fPoints[size_t((*points)[0])].at;
        Add(seen, Network::Kind::Side, *points, GroundToGridDist(setup, obs.d, from.X, from.Y), obs.md);
    }
    void AddAngleEquation(const AngleObs& obs) {
        const Seen seen{QStringLiteral("Kąt %1 - %2 - %3 :").arg(obs.station, obs.left, obs.right),
                        {obs.left, obs.station, obs.right}};
        if (const auto points = Meet(seen))
            Add(seen, Network::Kind::Angle, *points, obs.angle.Radians(), obs.mk.Radians());
    }
    void AddAzimuthEquation(const AzimuthObs& obs) {
        const Seen seen{QStringLiteral("Azymut %1 - %2 :").arg(obs.from, obs.to), {obs.from, obs.to}};
        if (const auto points = Meet(seen))
            Add(seen, Network::Kind::Azimuth, *points, obs.az.Radians(), obs.maz.Radians());
    }
    void AddHeightDiffEquation(const HeightDiffObs& obs) {
        const Seen seen{QStringLiteral("Przewyższenie %1 - %2 :").arg(obs.from, obs.to), {obs.from, obs.to}};
        if (const auto points = Meet(seen)) Add(seen, Network::Kind::Height, *points, obs.dh, obs.mh);
    }
    void AddDirectionSet(const TSetup& setup, const DirectionSet& set) {
        if (!set.station) {
            fNetwork.fWarnings << QStringLiteral("Brak danych dla stanowiska %1").arg(set.nr);
            return;
        }
        int orientation = -1;
        for (const DirectionObs& obs : set.directions) {
            AddSideEquation(setup, obs.side);
            if (obs.dir) AddDirectionEquation(set, obs, orientation);
        }
    }
    void HasMeasurements() { fNetwork.fHasMeasurements = true; }

private:
    struct Seen {
        QString name;         // of the observation
        QStringList numbers;  // of its points
        bool isNamedForMissingPoints = true;
    };

    void AddDirectionEquation(const DirectionSet& set, const DirectionObs& obs, int& orientation) {
        const Seen seen{QStringLiteral("Kierunek %1 - %2:").arg(set.nr, obs.target), {set.nr, obs.target}};
        const auto points = Meet(seen, Fixed::Count);
        if (!points) return;
        if (orientation < 0) orientation = DopiszKier(*set.station);
        Add(seen, Network::Kind::Direction, *points, obs.dir->Radians(), obs.mdir.Radians(), orientation);
    }

    int DopiszKier(const StanT& station) {
        fNetwork.fOrientations.push_back({station.zp.Radians(), fNetwork.fUnknowns++});
        return int(fNetwork.fOrientations.size()) - 1;
    }

    // Nothing: the observation says nothing about the network, or can't be used.
    enum class Fixed { DontCount, Count };
    std::optional<std::array<int, 3>> Meet(const Seen& seen, Fixed fixed = Fixed::DontCount) {
        std::vector<const Punkt*> known;
        for (const QString& nr : seen.numbers) {
            const auto found = fKnown.constFind(nr);
            if (found == fKnown.constEnd() || (!fIsPlane && !found->HasHeight())) return LeaveOutFor(seen, nr);
            known.push_back(&*found);
        }
        for (size_t i = 1; i < known.size(); ++i)
            if (known[i]->Nr == known[i - 1]->Nr || (fIsPlane && DistPkt(*known[i], *known[i - 1]) == 0))
                return LeaveOut(seen,
                                QStringLiteral("Punkty %1 i %2 pokrywają się").arg(known[i - 1]->Nr, known[i]->Nr));

        const bool allFixed = std::ranges::all_of(known, [](const Punkt* p) { return p->typ >= 0; });
        std::array<int, 3> places{-1, -1, -1};
        for (size_t i = 0; i < known.size(); ++i) places[i] = dopiszPkt(*known[i]);
        if (allFixed && fixed == Fixed::DontCount) return {};
        return places;
    }

    std::nullopt_t LeaveOutFor(const Seen& seen, const QString& missing) {
        const QString why = fIsPlane ? QStringLiteral("Brak punktu ") : QStringLiteral("Brak wysokości punktu ");
        return LeaveOut(seen.isNamedForMissingPoints ? seen : Seen(), why + missing);
    }

    std::nullopt_t LeaveOut(const Seen& seen, const QString& why) {
        fNetwork.fWarnings << seen.name + why;
        return std::nullopt;
    }

    int dopiszPkt(const Punkt& point) {
        if (const auto place = fPlaces.constFind(point.Nr); place != fPlaces.constEnd()) return *place;
        Network::Point added{point};
        added.isFixed = point.typ >= 0;
        if (!added.isFixed && fIsPlane) added.xi = fNetwork.fUnknowns++;
        if (!added.isFixed) added.yi = fNetwork.fUnknowns++;
        fNetwork.fPoints.push_back(added);
        return fPlaces[point.Nr] = int(fNetwork.fPoints.size()) - 1;
    }

    void Add(const Seen& seen, Network::Kind kind, const std::array<int, 3>& points, double value, double error,
             int orientation = -1) {
        if (!fError.isEmpty()) return;
        if (error == 0 || !std::isfinite(error))
            fError = QStringLiteral("Dzielenie przez zero! Sprawdź w Opcjach wartości błędów\n%1 błąd średni 0")
                         .arg(seen.name);
        fNetwork.fEquations.push_back({kind, points, value, std::abs(error), orientation});
        if (fNetwork.Equations() >= Network::kMaxEquations)
            fError = QStringLiteral("Za dużo pomiarów - max. pojemność programu to %1").arg(Network::kMaxEquations);
    }

    const NetworkPoints& fKnown;
    const bool fIsPlane;
    Network fNetwork;
    QHash<QString, int> fPlaces;
    QString fError;
};

std::expected<Network, QString> BuildPlaneNetworkEquations(const TSetup& setup, const PlaneObservations& observations,
                                                           NetworkPoints points) {
    points.removeIf([&](NetworkPoints::iterator point) { return !IsPlaced(setup, *point); });
    for (const auto& obs : observations.uncertain)
        if (const auto point = points.find(obs.nr); point != points.end()) point->typ = -1;

    NetworkBuilder builder(points, true);
    for (const auto& obs : observations.uncertain) builder.AddUncertainPointEquations(obs);
    for (const auto& obs : observations.vectors) builder.AddGpsVectorEquations(obs);
    for (const auto& obs : observations.sides) builder.AddSideEquation(setup, obs);
    for (const auto& obs : observations.angles) builder.AddAngleEquation(obs);
    for (const auto& obs : observations.azimuths) builder.AddAzimuthEquation(obs);
    for (const auto& set : observations.sets) builder.AddDirectionSet(setup, set);
    const bool hasSet =
        std::ranges::any_of(observations.sets, [](const DirectionSet& s) { return s.station.has_value(); });
    if (hasSet || !observations.sides.empty() || !observations.angles.empty() || !observations.azimuths.empty())
        builder.HasMeasurements();
    return builder.Done();
}

std::expected<Network, QString> BuildLevellingNetworkEquations(const HeightDiffs& observations,
                                                               const NetworkPoints& points) {
    NetworkBuilder builder(points, false);
    for (const auto& obs : observations) builder.AddHeightDiffEquation(obs);
    if (!observations.empty()) builder.HasMeasurements();
    return builder.Done();
}

}  // namespace fieldor
