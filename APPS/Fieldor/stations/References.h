#pragma once
#include <QSet>

#include "APPS/Fieldor/stations/Station.h"

namespace fieldor {

// Which sights of a station go to references. One rule that holds is enough.
struct ReferenceRules {
    bool first = false, second = false, last = false;  // of what was measured at the station
    bool withoutDistance = false;
    std::optional<QString> code = {};                       // behind the number, or in the column of codes
    std::optional<std::pair<QString, QString>> range = {};  // of numbers, both included
    std::optional<QString> pattern = {};                    // "12*"; an empty one holds for none
    std::optional<QSet<QString>> numbers = {};
};

// Marks those of one station. What is marked already stays. Returns whether a rule holds for any.
bool MarkReferences(const StationTask& task, const ReferenceRules& rules);

}  // namespace fieldor
