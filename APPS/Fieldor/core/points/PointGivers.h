#pragma once
#include <QHash>
#include <vector>

#include "APPS/Fieldor/core/points/PointMaker.h"

namespace fieldor {

// The tasks and their rows by the numbers of the points that they give.
class PointGivers {
public:
    explicit PointGivers(platform::Database& job) : fJob(job) {}

    // What other results give under the number, the oldest first: later ones may have checked it.
    std::vector<Punkt> Others(const PointMaker& than, const QString& nr);

private:
    void Read();

    platform::Database& fJob;
    // Read once in a command, which may give many rows other numbers: these store their points themselves.
    QHash<QString, std::vector<std::pair<QString, std::int64_t>>> fRows;  // table and key
    std::uint64_t fReadIn = 0;
};

}  // namespace fieldor
