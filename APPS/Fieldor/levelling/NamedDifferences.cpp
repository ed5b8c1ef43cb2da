#include "APPS/Fieldor/levelling/NamedDifferences.h"

namespace fieldor {

std::vector<NamedDifference> NamedDifferences(QString from, const std::vector<NamedSight>& sights, const QString& end) {
    std::vector<NamedDifference> differences;
    std::optional<double> carried;  // from `from` to the turning point without a number
    for (const NamedSight& sight : sights) {
        if (!sight.from.isEmpty()) from = sight.from, carried.reset();
        const double dH = carried.value_or(0) + sight.dH.value_or(0);
        if (sight.dH && !from.isEmpty() && !sight.to.isEmpty()) differences.push_back({from, sight.to, dH});
        if (!sight.ahead) continue;
        if (sight.dH && sight.to.isEmpty())
            carried = dH;
        else
            from = sight.to, carried.reset();
    }
    if (carried && !from.isEmpty() && !end.isEmpty()) differences.push_back({from, end, *carried});
    return differences;
}

}  // namespace fieldor
