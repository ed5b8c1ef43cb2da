#pragma once
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/levelling/stations/Station.h"

// A station gets the place, or the height, that its sights tell.
namespace fieldor {

// Whether the sights of a station lead to the point that the job has under its number. Metres apart, it is another one.
bool LeadsTo(const StationTask& station, const Punkt& known);

// For existing numbers. Who gives a station its first position, or height, has nothing to choose. Otherwise he may
// choose for all that the command stores.
inline std::optional<CollisionRule> RuleForStation(bool isFirst) {
    return isFirst ? std::optional(kOverwrite) : std::nullopt;
}

// The references contradict each other by metres.
inline void TellNotStored(Session& session) {
    session.Mesg().error(QStringLiteral("Stanowiska nie zapisano. Sprawdź numery, współrzędne i pomiar nawiązań"));
}

}  // namespace fieldor
