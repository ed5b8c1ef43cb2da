#pragma once
#include <QHash>
#include <QJsonArray>
#include <functional>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Database.h"

namespace fieldor {

// The known points from which a task has measured its results, as it has taken them over.
class PointStarts {
public:
    void Add(const Punkt& start, const QString& result = {});  // without one: of all
    QString Of(const QString& result) const;                   // [[Nr, X, Y, H], ...]

private:
    QHash<QString, QJsonArray> fStarts;
};

PointStarts StartsOf(platform::Database& job, std::int64_t task);
// Those from which all its results are measured.
void ForEachStart(platform::Database& job, std::int64_t task,
                  const std::function<void(const Punkt& start, bool isStation)>& look);

}  // namespace fieldor
