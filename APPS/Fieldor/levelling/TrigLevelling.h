#pragma once
#include <cmath>
#include <expected>

#include "APPS/Fieldor/levelling/LevelLine.h"
#include "APPS/Fieldor/levelling/RowFault.h"

// Heights from vertical angles and slope distances.
namespace fieldor {

// The line that a task holds leg by leg. Legs that weren't measured may follow the last one; before it they fail, since
// nothing is known of the heights behind them. One without a number is an empty row. One that was measured in part
// fails wherever it stands: left out, its whole rise would pass for a misclosure.
struct Leg {
    QString nr;
    std::optional<double> dH;
    bool hasReadings = false;
};
std::expected<LevelSights, RowFault> SightsOf(const std::vector<Leg>& legs);

inline double AllowedTrigMisclosure(int legs) { return 0.1 * std::sqrt(legs); }

}  // namespace fieldor
