#pragma once
#include <QHash>
#include <QSet>
#include <QStringList>
#include <functional>

#include "APPS/Fieldor/core/points/PointParts.h"

namespace platform {
class Database;
}

namespace fieldor {

class Points;
class Session;

enum class NetworkKind { Plane = 0, Levelling = 1 };
constexpr size_t PartOf(NetworkKind network) { return network == NetworkKind::Plane ? kPartXY : kPartH; }

// By its type. A control point of the plane is no benchmark: a levelling network may have given it its height.
bool IsControl(const Punkt& point, NetworkKind network);
// Not a station that only has that type because it was computed, once a network has settled its place.
bool IsGivenControl(platform::Database& job, const Punkt& point, NetworkKind network);

// Whether a point is adjusted or stands fixed: in plan and in height by itself. The point's type speaks for both (-1:
// to be adjusted), so whoever changes it for one network notes here what the point is in each. A note holds while the
// point keeps its type and the values of that network, or has others from a task or a change of many points
// (KeepAdjusted). Without one the type decides.
class NetworkRoles {
public:
    enum Role { Fixed, Adjusted, Computed };  // as the job keeps it. The last one is fixed, but of another job's making

    explicit NetworkRoles(Session& session);

    bool IsAdjusted(const Punkt& point, NetworkKind network) { return RoleOf(point, network) == Adjusted; }
    // Which of these stand fixed because another job had computed them, from which they were taken or are looked up.
    QSet<QString> ComputedElsewhere(const QHash<QString, Punkt>& points, NetworkKind network);
    // `store` writes the point's values or type, and returns the number under which it lies then (empty: nothing was
    // stored). In the other network it stays what it was.
    void Change(const QString& nr, NetworkKind network, bool adjusted, const std::function<QString()>& store);
    // A point that stands fixed in the other network keeps a fixed type, so that it does so when its value is
    // corrected.
    void ChangeType(const QString& nr, NetworkKind network, int type);
    // Of the points that a traverse passes through, those that are no control points. Control points keep their type:
    // benchmarks are adjusted in plan, and the others if the user says so: stations that were computed are among them.
    QStringList WithoutControlPoints(const QStringList& within);
    // Those that levelling lines have computed on their way. The network settles them from the same differences.
    void AdjustLevelled(const QStringList& within);
    void Forget(const QString& nr);  // the user has decided by the type
    // Points of another job were stored here. `taken`: the number of each there, and then that here. It is here what it
    // was there, in all that it has brought with it.
    void TakeFrom(platform::Database& other, const QStringList& taken);

private:
    Role RoleOf(const Punkt& point, NetworkKind network);
    void Note(const QString& nr, NetworkKind network, Role role);

    Session& fSession;
    platform::Database& fJob;
    fieldor::Points& fPoints;
};

}  // namespace fieldor
