#pragma once
#include <QHash>
#include <QSet>
#include <vector>

#include "APPS/Fieldor/core/points/PointMaker.h"

namespace fieldor {

// The tasks and their rows by the numbers of the points that they give.
class PointGivers {
public:
    explicit PointGivers(platform::Database& job) : fJob(job) {}

    void Add(const PointMaker& maker, const QString& nr);

    // What other results give under the number, the oldest first: later ones may have checked it.
    std::vector<Punkt> Others(const PointMaker& than, const QString& nr);

    // What lay under the number before others gave it (see OriginalIn).
    std::optional<Punkt> Original(const PointMaker& than, const QString& nr);

    bool IsGiven(const QString& nr) { return !RowsOf(nr).empty(); }
    QSet<std::int64_t> TasksOf(const QString& nr);

    // What the row has given, but for what an earlier task gives as well.
    Punkt WithoutEarlier(const PointMaker& maker, Punkt given);

private:
    struct Row {
        QString table;
        std::int64_t id, task;
        bool operator==(const Row&) const = default;
    };
    static Row RowOf(const PointMaker& maker);
    void Add(const Row& row, const QString& nr);
    void Read();
    const std::vector<Row>& RowsOf(const QString& nr);
    QString StateOf(const Row& row);
    void ForOthers(const PointMaker& than, const QString& nr,
                   const std::function<void(const QString& state, const QString& result, const Punkt& given)>& see);

    platform::Database& fJob;
    // Read once in a command, which may compute many rows.
    QHash<QString, std::vector<Row>> fRows;
    std::uint64_t fReadIn = 0;
    QHash<QString, std::int64_t> fLastRead;  // by table
    bool fHasNewRow = false;                 // it gets its key once it is stored
};

}  // namespace fieldor
