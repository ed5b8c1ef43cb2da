#pragma once
#include <QSet>

#include "APPS/Fieldor/levelling/stations/Station.h"

namespace fieldor {

// Which observations of a station are sights to references. One rule that holds is enough.
struct ReferenceRules {
    bool first = false, second = false, last = false;  // of the station's observations
    bool withoutDistance = false;
    std::optional<QString> code = {};                       // behind the number, or in the column of codes
    std::optional<std::pair<QString, QString>> range = {};  // of numbers, both included
    std::optional<QString> pattern = {};                    // "12*"; an empty one holds for none
    std::optional<QSet<QString>> numbers = {};

    bool Hold(int row, int count, const QString& item, const QString& code, double distance) const;
};

// Marks those of one station. What is marked already stays. Returns whether a rule holds for any.
bool MarkReferences(const StationTask& task, const ReferenceRules& rules);

}  // namespace fieldor
