#include "APPS/Fieldor/measurements/stations/StationPlace.h"

#include "APPS/Fieldor/levelling/stations/FreeStation.h"

namespace fieldor {

bool LeadsTo(const StationTask& station, const Punkt& known) {
    const MessageMode silent(station.session.Mesg(), TMsgType::mtBrak);
    const auto height = ComputeStationHeight(station);
    if (height && known.HasHeight() && std::abs(height->H - known.H) >= kOtherPlace) return false;
    const auto place = station.session.Points().IsPlaced(known) ? ComputeFreeStation(station) : std::nullopt;
    return !place || !place->fits || DistXY(place->X, place->Y, known.X, known.Y) < kOtherPlace;
}

}  // namespace fieldor
