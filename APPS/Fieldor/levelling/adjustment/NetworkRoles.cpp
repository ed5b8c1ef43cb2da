#include "APPS/Fieldor/levelling/adjustment/NetworkRoles.h"

#include "APPS/Fieldor/core/data/NetworkState.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

// What a note is about: X and Y, or the height.
const QByteArray kValues = "ifnull(case ?3 when 0 then p.X else p.H end, 0), ifnull(case ?3 when 0 then p.Y end, 0)";
const QByteArray kPoint = " p.NrNum = ?1 and p.Nr = ?2";
const QByteArray kIsKnown = " and (r.A, r.B) <> (0, 0)";

platform::Statement& Of(platform::Statement& statement, const QString& nr) {
    return statement.Bind(1, PktNrNum(nr)).Bind(2, QStringView(nr));
}

NetworkKind Other(NetworkKind network) {
    return network == NetworkKind::Plane ? NetworkKind::Levelling : NetworkKind::Plane;
}

// Whether the point is adjusted, where a note tells.
std::optional<bool> NoteOf(platform::Database& job, const QString& nr, NetworkKind network,
                           const QByteArray& condition = {}) {
    if (!HasNetworkRoles(job)) return {};
    auto& note =
        job.Sql("select r.Adjusted from POINTS p join ROLES r on r.Point = p.rowid where" + kPoint +
                " and r.Network = ?3 and r.Type = ifnull(p.Type, 0) and (r.A, r.B) = (" + kValues + ")" + condition);
    std::optional<bool> adjusted;
    if (Of(note, nr).Bind(3, std::int64_t(network)).Step()) adjusted = note.Integer(0) != 0;
    note.Reset();
    return adjusted;
}

}  // namespace

NetworkRoles::NetworkRoles(Session& session) : fJob(session.Database()), fPoints(session.Points()) {}

bool NetworkRoles::IsAdjusted(const Punkt& point, NetworkKind network) {
    return NoteOf(fJob, point.Nr, network).value_or(point.typ < 0);
}

void NetworkRoles::Change(const QString& nr, NetworkKind network, bool adjusted,
                          const std::function<QString()>& store) {
    Punkt point;
    const bool otherwise = fPoints.FindPkt(nr, point) ? IsAdjusted(point, Other(network)) : adjusted;
    const QString stored = store();
    if (stored.isEmpty()) return;
    Note(stored, network, adjusted);
    Note(stored, Other(network), otherwise);
}

void NetworkRoles::ChangeType(const QString& nr, NetworkKind network, int type) {
    Punkt point;
    fPoints.FindPkt(nr, point);
    const bool isKnownElsewhere = network == NetworkKind::Plane ? point.HasHeight() : fPoints.IsPlaced(point);
    const bool isFixedElsewhere = isKnownElsewhere && !IsAdjusted(point, Other(network));
    Change(nr, network, type < 0, [&] {
        fPoints.SetPktType(nr, isFixedElsewhere ? std::max(type, 0) : type);
        return nr;
    });
}

QStringList NetworkRoles::WithoutControlPoints(const QStringList& within) {
    constexpr int kBenchmark = 2;
    QStringList others, adjusted, fixed;
    for (const QString& nr : within) {
        Punkt point;
        if (!fPoints.FindPkt(nr, point) || point.typ <= 0)
            others << nr;
        else if (point.typ == kBenchmark)
            adjusted << nr;
        else if (!IsAdjusted(point, NetworkKind::Plane))
            fixed << nr;
    }
    if (AskToLoseChosen(u"Wyrównać także punkty osnowy w ciągu", fixed)) adjusted += fixed;
    for (const QString& nr : adjusted) Change(nr, NetworkKind::Plane, true, [&] { return nr; });
    return others;
}

void NetworkRoles::Note(const QString& nr, NetworkKind network, bool adjusted) {
    MakeNetworkRoles(fJob);
    auto& note = fJob.Sql("insert or replace into ROLES select p.rowid, ?3, ?4, ifnull(p.Type, 0), " + kValues +
                          " from POINTS p where" + kPoint);
    fJob.Writing();
    Of(note, nr).Bind(3, std::int64_t(network)).Bind(4, std::int64_t(adjusted)).Run();
}

void NetworkRoles::Forget(const QString& nr) { ForgetNetworkRoles(fJob, fPoints.GetPktField(nr, u"ID").toLongLong()); }

void NetworkRoles::TakeFrom(platform::Database& other, const QString& nr, const QString& stored) {
    for (const NetworkKind network : {NetworkKind::Plane, NetworkKind::Levelling})
        if (const auto adjusted = NoteOf(other, nr, network, kIsKnown)) Note(stored, network, *adjusted);
}

}  // namespace fieldor
