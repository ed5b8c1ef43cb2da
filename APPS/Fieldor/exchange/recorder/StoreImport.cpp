#include <cmath>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"
#include "PLATFORM/text/Format.h"

namespace fieldor {
namespace {

using platform::Format;
using platform::Table;

// As measured, without the shifts of an eccentric point.
std::optional<double> LevelDistance(const TSetup& setup, TargetReading reading) {
    reading.aside = reading.along = 0;
    return GetHorizontalDistance(setup, reading);
}

Angle Elevation(const TSetup& setup, const TargetReading& r, double level) {
    return r.isHeightDifference ? Angle::FromRadians(std::atan2(*r.vertical, level))
                                : VertAngleToElev(setup, *r.vertical);
}

void MakeSlope(const TSetup& setup, TargetReading& r) {
    if (!r.isHorizontal) return;
    const auto level = LevelDistance(setup, r);
    if (level && r.vertical) r.distance = *level / std::cos(Elevation(setup, r, *level).Radians());
    r.isHorizontal = false;
}

// The calculations will add to the angle what the earth's curvature does, which a height difference has already.
// False: without a distance there is no angle.
bool MakeAngle(const TSetup& setup, TargetReading& r) {
    if (!r.isHeightDifference) return true;
    const auto level = LevelDistance(setup, r);
    r.isHeightDifference = false;
    if (!r.vertical) return true;
    if (!level) {
        r.vertical.reset();
        return false;
    }
    const Angle rough = Angle::FromRadians(std::atan2(*r.vertical, *level));
    const Angle elevation = Angle::FromRadians(std::atan2(*r.vertical - CurvRefrCorr(setup, rough, *level), *level));
    if (!r.isHorizontal) r.distance = *level / std::cos(elevation.Radians());
    r.vertical = ElevToVertAngle(setup, elevation);
    return true;
}

template <class Has>
bool Differ(const ImportedStation& station, Has kind) {
    std::optional<bool> first;
    for (const ImportedSight& sight : station.sights)
        if (const std::optional<bool> one = kind(sight.reading); one && one != first) {
            if (first) return true;
            first = one;
        }
    return false;
}

std::optional<bool> KindOfDistance(const TargetReading& r) {
    return r.distance ? std::optional(r.isHorizontal) : std::nullopt;
}
std::optional<bool> KindOfVertical(const TargetReading& r) {
    return r.vertical ? std::optional(r.isHeightDifference) : std::nullopt;
}

void MakeAlike(const TSetup& setup, ImportedStation& station, std::vector<platform::ReadError>& remarks) {
    if (Differ(station, KindOfVertical))
        for (ImportedSight& sight : station.sights)
            if (!MakeAngle(setup, sight.reading))
                remarks.push_back({QStringLiteral("przewyższenie bez odległości pominięto"), sight.line});
    if (Differ(station, KindOfDistance))
        for (ImportedSight& sight : station.sights) MakeSlope(setup, sight.reading);
}

void StoreSight(Table& rows, const ImportedSight& sight) {
    const TargetReading& r = sight.reading;
    rows.Append();
    rows[u"Nr"].Set(sight.nr);
    if (!sight.code.isEmpty()) rows[u"Nr1"].Set(sight.code);
    rows[u"F1"].Set(r.direction);
    rows[u"F2"].Set(r.distance);
    rows[u"F3"].Set(r.vertical);
    rows[u"F4"].Set(r.targetHeight);
    if (r.aside != 0) rows[u"F5"].Set(r.aside);
    if (r.along != 0) rows[u"F6"].Set(r.along);
    rows[u"Type"].Set(int(sight.isReference));
    rows.Post();
}

void StoreStation(Job& job, const ImportedStation& station) {
    Table& task = job.TabSt;
    const auto any = [&](auto kind) {
        return std::ranges::any_of(station.sights, [&](const ImportedSight& s) { return kind(s.reading) == true; });
    };
    task.Append();
    task[u"N1"].Set(station.nr);
    task[u"F1"].Set(station.instrumentHeight);
    task[u"X1"].Set(station.X);
    task[u"Y1"].Set(station.Y);
    task[u"H1"].Set(station.H);
    task[u"Typ1"].Set(int(any(KindOfDistance)));
    task[u"Typ2"].Set(int(any(KindOfVertical)));
    task.Post();
    for (const ImportedSight& sight : station.sights) StoreSight(job.TabObs, sight);
}

void Tell(TMesg& mesg, const ImportedStation& station) {
    if (!station.nr.isEmpty()) mesg.msg(QStringLiteral("Stanowisko ") + station.nr);
    if (!station.sights.empty()) mesg.msg(Format(u"%d pikiet(y)", {qint64(station.sights.size())}));
}

}  // namespace

void StoreImport(Session& session, FieldImport import) {
    TMesg& mesg = session.Mesg();
    Job& job = session.Job();
    platform::Command command(session.Database());
    {
        const platform::ControlsDisabled still(job.TabSt), stillRows(job.TabObs);
        for (ImportedStation& station : import.stations) {
            MakeAlike(session.Setup(), station, import.remarks);
            StoreStation(job, station);
        }
    }
    for (const ImportedStation& station : import.stations) Tell(mesg, station);
    // Told before the points: the user may break off at one whose number is taken.
    for (const platform::ReadError& remark : import.remarks) mesg.warning(remark.Message());
    TellPoints(session, StorePoints(session.Points(), import.points));
    command.Commit();
}

void TellPoints(Session& session, const StoredPoints& stored) {
    TMesg& mesg = session.Mesg();
    if (stored.count > 0) mesg.msg(Format(u"%d punktów", {qint64(stored.count)}));
    for (const platform::ReadError& remark : stored.remarks) mesg.warning(remark.Message());
    mesg.msg(QStringLiteral("Koniec"));
}

}  // namespace fieldor
