#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/network/adjustment/NetworkObservations.h"

namespace fieldor {
namespace {

struct TraversePoint {
    QString nr;
    double angle, side;  // 0: not measured
};

struct TraverseTask {
    AngleUnit unit;
    QString start, end;  // the references
    bool hasRightAngles;
    std::vector<TraversePoint> points;
};

TraverseTask ReadTask(platform::Database& job, std::int64_t id, const TSetup& setup) {
    auto& header = job.Sql("select N1, N2, Typ1, State from MASTER where ID = ?1");
    TraverseTask task{};
    if (!header.Bind(1, id).Step()) return task;
    task = {UnitOfTask(header.Text(3), setup),
            PktNrOf(header.Text(0)),
            PktNrOf(header.Text(1)),
            header.Integer(2) == 1,
            {}};
    header.Reset();
    auto& rows = job.Sql("select Nr, F1, F2 from DETAIL where Master = ?1 order by ID");
    for (rows.Bind(1, id); rows.Step();) task.points.push_back({PktNrOf(rows.Text(0)), rows.Number(1), rows.Number(2)});
    return task;
}

}  // namespace

TraverseObservations ReadTraverse(Session& session, std::int64_t id) {
    const TSetup& setup = session.Setup();
    const TraverseTask task = ReadTask(session.Database(), id, setup);
    if (task.points.size() < 2) return {};
    const QStringList known{task.start, task.end, task.points.front().nr, task.points.back().nr};
    PlaneObservations observations;
    const auto find = [&](const QString& nr) { return session.Points().FindPlaced(nr); };
    for (size_t i = 0; i < task.points.size(); ++i) {
        const auto& [nr, angle, side] = task.points[i];
        const bool isLast = i + 1 == task.points.size();
        QString left = i == 0 ? task.start : task.points[i - 1].nr, right = isLast ? task.end : task.points[i + 1].nr;
        if (task.hasRightAngles) std::swap(left, right);
        if (angle != 0 && !nr.isEmpty() && !left.isEmpty() && !right.isEmpty())
            observations.angles.push_back({nr, left, right, AngleToRad(task.unit, angle),
                                           AngleErrorAt(setup, find(nr), find(left), find(right))});
        if (side > 0 && !isLast)
            observations.sides.push_back({nr, task.points[i + 1].nr, side, DistanceErrorAt(setup, side)});
    }
    return {std::move(observations), known};
}

}  // namespace fieldor
