#pragma once
#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/points/PointParts.h"

namespace fieldor {

constexpr size_t PartOf(NetworkKind network) { return network == NetworkKind::Plane ? kPartXY : kPartH; }

// Where the last adjustment of a network has put its points, or a former one those that stood fixed since. Observations
// are compared with them there also while that isn't stored: its m0 says nothing about the approximate places.
class AdjustedPlaces {
public:
    AdjustedPlaces(platform::Database& job, NetworkKind network) : fJob(job), fNetwork(network) {}
    Punkt Of(Punkt point);           // as the job has it. One that was changed since the run stays there
    bool Gave(const Punkt& stored);  // the job has it as adjusted
    bool Met(const Punkt& stored);   // or still where it was before
    bool Has(const QString& nr) { return Read(), fMoves.contains(nr); }

private:
    void Read();

    struct Move {
        Punkt before, now;
    };
    platform::Database& fJob;
    const NetworkKind fNetwork;
    std::int64_t fLastRow = -1;  // of the results that were read
    QHash<QString, Move> fMoves;
};

}  // namespace fieldor
