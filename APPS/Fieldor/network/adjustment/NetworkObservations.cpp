#include "APPS/Fieldor/network/adjustment/NetworkObservations.h"

#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

template <class Obs>
void ReadAll(ObservationReader& reader, std::optional<Obs> (ObservationReader::*next)(), std::vector<Obs>& all) {
    while (auto obs = (reader.*next)()) all.push_back(*std::move(obs));
}

ObservationReader ReaderOf(Session& session) { return {session.Database(), session.Points(), session.Setup()}; }

class Finder {
public:
    explicit Finder(Session& session) : fPoints(session.Points()) {}
    void Find(std::initializer_list<QString> numbers) {
        Punkt point;
        for (const QString& nr : numbers)
            if (!found.contains(nr) && fPoints.FindPkt(nr, point)) found[nr] = point;
    }
    NetworkPoints found;

private:
    Points& fPoints;
};

}  // namespace

NetworkPoints FindUncertainPoints(Session& session) {
    ObservationReader reader = ReaderOf(session);
    PlaneObservations observations;
    ReadAll(reader, &ObservationReader::ReadNextUncertainPoint, observations.uncertain);
    return FindPointsOf(session, observations);
}

PlaneObservations ReadPlaneObservations(Session& session) {
    using Reader = ObservationReader;
    Reader reader = ReaderOf(session);
    PlaneObservations all;
    ReadAll(reader, &Reader::ReadNextUncertainPoint, all.uncertain);
    ReadAll(reader, &Reader::ReadNextGpsVector, all.vectors);
    ReadAll(reader, &Reader::ReadNextSideObs, all.sides);
    ReadAll(reader, &Reader::ReadNextAngleObs, all.angles);
    ReadAll(reader, &Reader::ReadNextAzimuthObs, all.azimuths);
    while (reader.SeekNextDirectionSet()) {
        DirectionSet& set = all.sets.emplace_back();
        set.nr = reader.DirectionSetNr();
        set.station = reader.ReadDirectionSetStation();
        ReadAll(reader, &Reader::ReadNextDirectionObs, set.directions);
    }
    return all;
}

HeightDiffs ReadHeightDiffs(Session& session) {
    ObservationReader reader = ReaderOf(session);
    HeightDiffs all;
    ReadAll(reader, &ObservationReader::ReadNextHeightDiffObs, all);
    return all;
}

NetworkPoints FindPointsOf(Session& session, const PlaneObservations& observations) {
    Finder finder(session);
    for (const auto& point : observations.uncertain) {
        finder.Find({point.nr});
        if (const auto found = finder.found.find(point.nr); found != finder.found.end() && point.given)
            std::tie(found->X, found->Y, found->typ) = std::tuple(point.given->X, point.given->Y, 0);
    }
    for (const auto& vector : observations.vectors) finder.Find({vector.from, vector.to});
    for (const auto& side : observations.sides) finder.Find({side.from, side.to});
    for (const auto& angle : observations.angles) finder.Find({angle.left, angle.station, angle.right});
    for (const auto& azimuth : observations.azimuths) finder.Find({azimuth.from, azimuth.to});
    for (const auto& set : observations.sets) {
        finder.Find({set.nr});
        for (const auto& direction : set.directions) finder.Find({direction.target});
    }
    return finder.found;
}

NetworkPoints FindPointsOf(Session& session, const HeightDiffs& observations) {
    Finder finder(session);
    for (const auto& difference : observations) finder.Find({difference.from, difference.to});
    return finder.found;
}

}  // namespace fieldor
