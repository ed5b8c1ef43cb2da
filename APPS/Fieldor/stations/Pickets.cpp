#include "APPS/Fieldor/stations/Pickets.h"

#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HeaderPoints.h"
#include "APPS/Fieldor/stations/RecordedStation.h"
#include "APPS/Fieldor/stations/StationBook.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

namespace book = station_book;

namespace {

// What the user corrects the computed point by.
void Correct(Punkt& point, platform::Table& row) {
    point.X += row[book::kCorrectionX].Number().value_or(0);
    point.Y += row[book::kCorrectionY].Number().value_or(0);
    if (point.HasHeight()) point.H += row[book::kCorrectionH].Number().value_or(0);
}

std::optional<Punkt> PointOfRow(const StationTask& task, const TachStation& station, const TargetReading& reading,
                                PicketRun how = PicketRun::WithItsStation) {
    const TSetup setup = task.Setup();
    const auto direction = GetObservedDirection(setup, reading);
    if (!direction) return {};
    auto point = PointTowards(setup, station, *direction - station.turned.value(task.rows.Id()), reading);
    if (!point) return {};
    if (how == PicketRun::WithItsStation) {
        Correct(*point, task.rows);
        point->typ = task.TypeOfRow() == StationTask::kReference ? 1 : 0;
    }
    if (!StationHeader(task.header).GivesHeights()) point->H = 0;
    return point;
}

// Of the point that has just been stored.
void NoteErrors(const StationTask& task, const Punkt& point, const TargetReading& reading) {
    const TSetup setup = task.Setup();
    const double d = GetHorizontalDistance(setup, reading).value_or(0);
    const auto errors = ComputePicketErrors(setup, d, GetObservedHeightDifference(setup, reading).value_or(0));
    const auto shown = [](double error) { return std::round(error * 1e6) / 1e6; };
    task.session.Points().SetLastErrors(shown(errors.mp),
                                        point.HasHeight() ? std::optional(shown(errors.mh)) : std::nullopt);
}

QString CodeOfRow(platform::Table& row) {
    const QString code = row[book::kCode].Text().left(kCodeSize);
    return code.isEmpty() ? PktKodOf(row[book::kTarget].Text()) : code;
}

// A reference that the station places is the mean of its sights, whatever the rule for existing points: only that of
// both faces is free of the index error. One that was levelled keeps its height, unless it is to be averaged.
void StorePicket(const StationTask& task, Punkt point) {
    Points& points = task.session.Points();
    platform::Table& row = task.rows;
    point.Nr = PktNrOf(row[book::kTarget].Text());
    point.kod = CodeOfRow(row);
    Storing how{.run = task.run};
    if (Punkt known; task.TypeOfRow() == StationTask::kReference && points.FindPkt(point.Nr, known)) {
        const std::int64_t station = task.header.Id();
        const bool isLevelled = known.HasHeight() && !points.IsPlacedBy(point.Nr, station, kPartH);
        if (isLevelled && task.session.Setup().kolizja != kAverage) how.heights = Heights::KeepOld;
        if (points.IsPlacedBy(point.Nr, station)) how.existing = kAverage;
    }
    TakeStoredNr(row[book::kTarget], points.SaveResult({&row, row[book::kTarget].Name()}, point, how));
}

// The sight goes to a point on which the station rests, or to another station: these were placed with more care. But a
// reference that only sights have placed may become their mean.
bool IsCheck(const StationTask& task, const TachStation& station) {
    Points& points = task.session.Points();
    const QString nr = PktNrOf(task.rows[book::kTarget].Text());
    const bool isStation = station.others.contains(nr);
    switch (task.TypeOfRow()) {
        case StationTask::kReference:
            return station.restsOn.contains(nr) && !station.gives.contains(nr) &&
                   (isStation || task.session.Setup().kolizja != kAverage || !points.IsComputed(nr, kPartXY));
        case StationTask::kPicket:
            return station.restsOn.contains(nr) ||
                   (isStation && points.FindPlaced(nr) && !points.IsPlacedBy(nr, task.header.Id()));
        default:
            return true;
    }
}

// It gives at most a height that is missing.
void CheckPoint(const StationTask& task, const Punkt& measured) {
    Points& points = task.session.Points();
    const platform::Field& item = task.rows[book::kTarget];
    const PointMaker maker{&task.rows, item.Name()};
    const QString nr = PktNrOf(item.Text());
    points.LeaveFormerNumber(maker, {nr});
    points.LastSavedPktNr.clear();
    Punkt known;
    if (task.TypeOfRow() == StationTask::kCheckPoint || !points.FindPkt(nr, known)) return;
    if (task.TypeOfRow() == StationTask::kPicket) return CheckGivenPoint(task.session, item, measured, task.run);
    // The deviations of references tell the rest.
    if (DistPkt(known, measured) > kBlunder)
        points.NoteLeft({{.Nr = nr, .X = measured.X, .Y = measured.Y}, {}, {true, false}});
    if (!measured.HasHeight()) return;
    if (!known.HasHeight())
        CheckGivenPoint(task.session, item, measured, task.run);
    else if (points.IsPlacedBy(nr, task.header.Id(), kPartH))  // by the other face, say
        points.SaveHeight(maker, item.Text(), measured.H, {.existing = kAverage, .run = task.run});
}

void Write(platform::Table& row, const std::optional<Punkt>& point) {
    const std::optional<double> none;
    row[u"X"].Set(point ? point->X : none);
    row[u"Y"].Set(point ? point->Y : none);
    row[u"H"].Set(point && point->HasHeight() ? point->H : none);
}

// The station and its references, where they lie now that it is computed.
void KeepWhatItRestsOn(const StationTask& task, const TachStation& station) {
    task.header[book::kX].Set(station.point.X);
    task.header[book::kY].Set(station.point.Y);
    task.header[book::kH].Set(station.point.HasHeight() ? std::optional(station.point.H) : std::nullopt);
    task.header.PostIfModified();
    task.ForEachReference([&] {
        Punkt reference;
        const bool isKnown = task.session.Points().FindPkt(task.rows[book::kTarget].Text(), reference);
        const bool orients = isKnown && task.session.Points().IsPlaced(reference) && task.Reading().direction;
        Write(task.rows, orients ? std::optional(reference) : std::nullopt);
        if (isKnown && !orients && reference.HasHeight()) task.rows[u"H"].Set(reference.H);  // a benchmark
        task.rows.PostIfModified();
    });
}

}  // namespace

void ComputePicket(const StationTask& task, const TachStation& station, PicketRun how) {
    const TargetReading reading = task.CheckedReading();
    const auto point = PointOfRow(task, station, reading, how);
    if (point) {
        IsCheck(task, station) ? CheckPoint(task, *point) : StorePicket(task, *point);
        NoteErrors(task, *point, reading);
    }
    Write(task.rows, point);
    task.rows.PostIfModified();
}

std::expected<TachStation, QString> ComputePicketCoordinates(const StationTask& task, StationTask::RowType type,
                                                             Consent consent) {
    const auto station = OrientStation(task, {.asks = consent == Consent::Asked});
    if (!station) return std::unexpected(QString());
    if (consent == Consent::None && !station->doubt.isEmpty()) {
        task.session.Mesg().error(QStringLiteral("Nie policzono punktów ze stanowiska ") + task.Nr());
        return std::unexpected(station->doubt);
    }
    const bool givesHeights = station->Hi && station->point.HasHeight() && StationHeader(task.header).GivesHeights();
    QStringList lost, withoutHeight, unreduced;
    task.ForEachRow([&] {
        const auto here = task.TypeOfRow();
        if (here != type && !(here == StationTask::kCheckPoint && type == StationTask::kPicket)) return;
        ComputePicket(task, *station, PicketRun::WithItsStation);
        const TargetReading reading = task.Reading();
        if (here == StationTask::kCheckPoint || !reading.direction || !(reading.distance > 0)) return;
        const QString nr = PktNrOf(task.rows[book::kTarget].Text());
        const bool isLost = task.rows[u"X"].IsNull(), isPicket = type == StationTask::kPicket;
        if (isLost && isPicket) lost << nr;
        if (!isLost && reading.IsTakenAsLevel()) unreduced << nr;
        Punkt stored;  // it may have been levelled
        if (isPicket && givesHeights && !reading.targetHeight && GetObservedHeightDifference(task.Setup(), reading) &&
            task.session.Points().FindPkt(nr, stored) && !stored.HasHeight())
            withoutHeight << nr;
    });
    KeepWhatItRestsOn(task, *station);
    task.session.Mesg().warning(kNotReduced, lost);
    task.session.Mesg().warning(u"Nie policzono wysokości pikiet, bo brak wysokości celu", withoutHeight);
    TellTakenAsLevel(task.session, unreduced);
    return *station;
}

QStringList MovedReferences(const StationTask& task, const TachStation& station) {
    QStringList moved;
    task.ForEachReference([&] {
        const QString nr = PktNrOf(task.rows[book::kTarget].Text());
        if (!station.gives.contains(nr)) return;
        const Share before = PointMaker{&task.rows, task.rows[book::kTarget].Name()}.Given(nr);
        const auto now = PointOfRow(task, station, task.Reading());
        const auto hasMoved = [&](size_t i) {
            const PointPart& part = kPointParts[i];
            return part.IsIn(before) && !before.isLeft[i] && part.IsIn(*now) && !part.Agree(before, *now, 0.001);
        };
        if (now && (hasMoved(kPartXY) || hasMoved(kPartH))) moved << nr;
    });
    moved.removeDuplicates();
    return moved;
}

}  // namespace fieldor
