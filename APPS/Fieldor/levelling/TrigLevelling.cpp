#include "APPS/Fieldor/levelling/TrigLevelling.h"

namespace fieldor {

std::expected<LevelSights, RowFault> SightsOf(const std::vector<Leg>& legs) {
    LevelSights sights(legs.size());
    int stations = 0, missing = -1;
    for (int i = 0; i < int(legs.size()); ++i) {
        const Leg& leg = legs[i];
        if (missing < 0 && !leg.dH && (leg.hasReadings || !leg.nr.isEmpty())) missing = i;
        if (!leg.dH && !leg.hasReadings) continue;
        if (missing >= 0) return std::unexpected(RowFault{missing, QStringLiteral("Brak pomiaru")});
        sights[i] = {stations++, true, *leg.dH};
    }
    return sights;
}

}  // namespace fieldor
