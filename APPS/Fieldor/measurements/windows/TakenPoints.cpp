#include "APPS/Fieldor/measurements/windows/TakenPoints.h"

#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/PointBase.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

static constexpr char kTaken[] = "taken";  // X, Y, H, number and job of each side

void NoteTaken(platform::Table& row, QStringView side, const QString& folder, const Punkt& point) {
    QVariantMap taken = StateOf(row, kTaken).toMap();
    taken[side.toString()] = QVariantList{point.X, point.Y, point.H, point.Nr, folder};
    SetStateOf(row, kTaken, taken);
}

QHash<QString, std::int64_t> RowsTaken(platform::Table& rows, QStringView numbers, const QString& folder) {
    QHash<QString, std::int64_t> found;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const QString nr = PktNrOf(rows[numbers].Text());
        for (const QVariant& side : StateOf(rows, kTaken).toMap())
            if (const QVariantList taken = side.toList(); taken[3] == nr && taken[4] == folder) found[nr] = rows.Id();
    }
    return found;
}

static bool Differ(const QVariant& then, std::optional<double> now) {
    return then != 0.0 && std::abs(now.value_or(0) - then.toDouble()) > 0.001;
}

// The user may have typed something else over it.
static bool IsShown(const platform::Query& row, const QVariantList& taken) {
    const auto shows = [&](int i, QStringView column) {
        return taken[i] != 0.0 && !Differ(taken[i], row.Number(column));
    };
    return shows(0, u"X") || shows(0, u"F1") || shows(2, u"H") || shows(2, u"F6");
}

void TellMovedThere(Session& session, std::int64_t task) {
    std::map<QString, std::vector<QVariantList>> jobs;
    platform::Query rows(session.Database(), "select State, X, F1, H, F6 from DETAIL where Master = :task order by ID");
    for (rows.Bind("task", task).Open(); !rows.Eof(); rows.Next())
        for (const QVariant& side : StateIn(rows.Text(u"State"), kTaken).toMap())
            if (const QVariantList taken = side.toList(); IsShown(rows, taken))
                jobs[taken[4].toString()].push_back(taken);
    QStringList moved;
    for (const auto& [folder, points] : jobs) try {
            PointBase job(folder);
            for (const QVariantList& taken : points) {
                const QString nr = taken[3].toString();
                if (!job.Points().FindKey({{u"NrNum", PktNrNum(nr)}, {u"Nr", nr}})) continue;
                for (const auto& [i, column] : {std::pair(0, u"X"), {1, u"Y"}, {2, u"H"}})
                    if (Differ(taken[i], job.Points()[column].Number())) moved << nr;
            }
        } catch (const platform::DataError&) {  // the job has another name by now, or is gone
        }
    moved.removeDuplicates();
    session.Mesg().warning(u"Punkty wczytane z innego obiektu leżą w nim teraz gdzie indziej. Wczytaj je ponownie",
                           moved);
}

}  // namespace fieldor
