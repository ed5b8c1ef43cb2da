#include "APPS/Fieldor/core/data/NetworkState.h"

#include <QCryptographicHash>

namespace fieldor {

static double StateOfRows(platform::Statement& rows, int columns) {
    QCryptographicHash hash(QCryptographicHash::Sha1);
    bool isEmpty = true;
    for (; rows.Step(); isEmpty = false)
        for (int i = 0; i < columns; ++i)
            hash.addData(QByteArray::number(rows.IsNull(i)) + rows.Text(i).toUtf8() + '\0');
    constexpr int kExactly = 6;  // bytes that a double keeps
    return isEmpty ? 0 : double(hash.result().first(kExactly).toHex().toLongLong(nullptr, 16));
}

QString ResultsTask(NetworkKind kind) {
    return kind == NetworkKind::Plane ? QStringLiteral("+PT") : QStringLiteral("+PH");
}

double StateOfObservations(platform::Database& job, NetworkKind kind) {
    const QByteArray observations =
        kind == NetworkKind::Plane ? "('+BK', '+KT', '+KR', '+AZ', '+NP', '+GP')" : "('+DH')";
    return StateOfRows(job.Sql("select m.Type, m.N1, d.Nr, d.Nr1, d.Nr2, d.X, d.Y, d.H, d.F1, d.F2, "
                               "case m.Type when '+DH' then d.F3 end from DETAIL d join MASTER m on d.Master = m.ID "
                               "where iif(m.Type = '+KR', d.Type = 1, d.Type is not -1) and m.Type in " +
                               observations + " order by d.ID"),
                       11);
}

double StateOfTraverse(platform::Database& job, std::int64_t task) {
    return StateOfRows(job.Sql("select m.N1, m.N2, m.Typ1, d.Nr, d.F1, d.F2 from DETAIL d join MASTER m "
                               "on d.Master = m.ID where m.ID = ?1 order by d.ID")
                           .Bind(1, task),
                       6);
}

// Tasks change their keys when others are put before them: a traverse is known by what it holds.
std::optional<std::int64_t> FindObservations(platform::Database& job, NetworkKind kind, double state) {
    if (state == StateOfObservations(job, kind)) return 0;
    if (kind != NetworkKind::Plane) return {};
    std::vector<std::int64_t> traverses;
    auto& find = job.Sql("select ID from MASTER where Type = 'PLG'");
    while (find.Step()) traverses.push_back(find.Integer(0));
    const auto found =
        std::ranges::find_if(traverses, [&](std::int64_t task) { return state == StateOfTraverse(job, task); });
    return found == traverses.end() ? std::nullopt : std::optional(*found);
}

SameObservations::SameObservations(platform::Database& job) : fJob(job) {
    for (const NetworkKind kind : {NetworkKind::Plane, NetworkKind::Levelling}) {
        std::vector<std::pair<std::int64_t, double>> results;
        auto& find = job.Sql("select ID, F2 from MASTER where Type = ?1 and F2 <> 0");
        for (find.Bind(1, QStringView(ResultsTask(kind))); find.Step();)
            results.emplace_back(find.Integer(0), find.Number(1));
        for (const auto& [task, state] : results)
            if (const auto traverse = FindObservations(job, kind, state)) fKnown.push_back({task, kind, *traverse});
    }
}

void SameObservations::Written() {
    for (const auto& [task, kind, traverse] : fKnown) {
        const double state = traverse ? StateOfTraverse(fJob, traverse) : StateOfObservations(fJob, kind);
        fJob.Writing();
        fJob.Sql("update MASTER set F2 = ?2 where ID = ?1").Bind(1, task).Bind(2, state).Run();
        fJob.Changed(u"MASTER", task, false);
    }
}

}  // namespace fieldor
