#include "APPS/Fieldor/stations/StationTexts.h"

#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/stations/StationBook.h"

namespace fieldor {

namespace book = station_book;

namespace {

const QString kFrame = u'+' + QString(96, u'-') + u'+';
constexpr double kNoDirection = -999999;

QString OrZero(const QString& nr) { return nr.isEmpty() ? QStringLiteral("0") : nr; }
QString CommasToPoints(QString text) { return text.replace(u',', u'.'); }

// A sight without a vertical reading becomes a level one without a target height: it still gives a place and no height.
TargetReading WithVertical(const TSetup& setup, const TargetReading& measured) {
    TargetReading reading = ToThePoint(setup, measured);
    const auto d = GetHorizontalDistance(setup, reading);
    if (!d || reading.vertical) return reading;
    reading.targetHeight.reset();
    reading.vertical = reading.isHeightDifference ? 0 : VerticalReadingTo(setup, 0, *d);
    return reading;
}

// For a file that can't name what was measured: its readers take slope distances and readings of the vertical circle.
TargetReading AlongTheSlope(const TSetup& setup, const TargetReading& measured) {
    TargetReading reading = WithVertical(setup, measured);
    const auto d = GetHorizontalDistance(setup, reading);
    if (reading.isHeightDifference)
        reading.vertical = d ? std::optional(VerticalReadingTo(setup, *reading.vertical, *d)) : std::nullopt;
    reading.isHorizontal = reading.isHeightDifference = false;
    reading.distance = d ? std::optional(SlopeDistance(setup, reading, *d)) : std::nullopt;
    return reading;
}

// A file has one unit and one zero, whatever those of its stations, and no place for what lies beside a sight.
TargetReading InFile(const TSetup& setup, const TSetup& file, const TargetReading& measured) {
    TargetReading reading = WithVertical(setup, measured);
    if (reading.direction && reading.direction != kNoDirection && UnitOfAngles(file) != UnitOfAngles(setup))
        reading.direction = RadToAngle(file, AngleToRad(setup, *reading.direction));
    if (reading.vertical && !reading.isHeightDifference) reading.vertical = VertAngleIn(file, setup, *reading.vertical);
    return reading;
}

// X, Y and H: where the job has the point now, or as they stand in the table.
QStringList TextsOf(const Formats& format, const std::optional<Punkt>& point, platform::Table& table,
                    std::array<QStringView, 3> columns) {
    const auto [X, Y, H] = columns;
    if (!point) return {format.FieldToStrXY(table[X]), format.FieldToStrXY(table[Y]), format.FieldToStrH(table[H])};
    return {format.FloatToStrXY(point->X), format.FloatToStrXY(point->Y),
            point->HasHeight() ? format.FloatToStrH(point->H) : QString()};
}

void PrintRow(const StationTask& task, bool last) {
    const Formats format = task.Format();
    const TargetReading reading = task.CheckedReading();
    platform::Table& row = task.rows;
    QString mp, mh;
    if (reading.distance > 0.0) {
        const double dh = GetObservedHeightDifference(task.Setup(), reading).value_or(0);
        const PicketErrors errors = ComputePicketErrors(task.session.Setup(), *reading.distance, dh);
        mp = format.FloatToStrDist(errors.mp);
        mh = format.FloatToStrH(errors.mh);
    }
    const bool isReference = task.TypeOfRow() == StationTask::kReference;
    const QStringList place =
        TextsOf(format, isReference ? task.session.Points().FindPlaced(row[book::kTarget].Text()) : std::nullopt, row,
                {u"X", u"Y", u"H"});
    const platform::Field& vertical = row[book::kVertical];
    task.session.Report().ReportLineFmt(
        u"|%11s|%10s|%9s|%10s|%5s|%5s|%5s|%12s|%12s|%8s|",
        {row[book::kTarget].Text(), format.FieldToStrAngle(row[book::kDirection]),
         format.FieldToStrDist(row[book::kDistance]),
         reading.isHeightDifference ? format.FieldToStrH(vertical) : format.FieldToStrAngle(vertical),
         format.FieldToStrH(row[book::kTargetHeight]), mp, mh, place[0], place[1], place[2]},
        last);
}

// What its angles are, unless they are those of the job's other reports.
void ReportReadings(const StationTask& task) {
    const QString readings = OtherReadings(task.header, task.session.Setup());
    if (!readings.isEmpty()) task.session.Report().ReportLine(readings);
}

// A table with a row for each reference that the job knows.
void PrintReferences(const StationTask& task, const char* titles,
                     const std::function<QStringList(const Punkt& point)>& values) {
    Report& report = task.session.Report();
    const QString title = QString::fromUtf8(titles);
    const QString frame = u'+' + (QString(12, u'-') + u'+').repeated(int(title.count(u'|')) - 1);
    report.ReportLine(frame);
    report.ReportLine(title);
    report.ReportLine(frame);
    std::vector<QString> lines;
    task.ForEachRow([&] {
        Punkt point;
        if (task.TypeOfRow() != StationTask::kReference) return;
        if (!task.session.Points().FindPkt(task.rows[book::kTarget].Text(), point)) return;
        QString line = QStringLiteral("|");
        QStringList cells = {point.Nr};
        for (const double coordinate : {point.X, point.Y})
            cells << (task.session.Points().IsPlaced(point) ? task.session.Format().FloatToStrXY(coordinate)
                                                            : QString());
        for (const QString& value : cells + values(point)) line += AsData(value).rightJustified(12) + u'|';
        lines.push_back(line);
    });
    for (const QString& line : lines) report.ReportLine(line, &line == &lines.back());
    report.ReportLine(frame);
}

}  // namespace

void PrintFreeStationReport(const StationTask& task) {
    const Formats format = task.Format();
    const TSetup setup = task.Setup();
    platform::Table& station = task.header;
    Report& report = task.session.Report();
    report.ReportBegin(UnitOfAngles(task.Setup()));
    report.ReportLine(QStringLiteral("Obliczenie współrzędnych stanowiska swobodnego"));
    report.ReportLine({});
    report.ReportLineFmt(u"Stanowisko: %5s   X: %10s  Y: %10s",
                         {task.Nr(), format.FieldToStrXY(station[book::kX]), format.FieldToStrXY(station[book::kY])});
    report.ReportLineFmt(u"Błąd punktu po wyrównaniu: mp=%5s (m0=%s)",
                         {format.FieldToStrXY(station[book::kPositionError]), station[book::kUnitError].Text()});
    report.ReportLine(QStringLiteral("Pomiary:"));
    PrintReferences(task, "|     Nr     |      X     |      Y     |      Hz    | Długość zr.|", [&](const Punkt&) {
        const auto direction = GetObservedDirection(setup, task.Reading());
        const auto distance = GetHorizontalDistance(setup, task.Reading());
        return QStringList{direction ? format.FloatToStrAngle(FullCircle(*direction)) : QString(),
                           distance ? format.FloatToStrDist(*distance) : QString()};
    });
    ReportReadings(task);
    report.ReportEnd();
}

void PrintStationHeightReport(const StationTask& task) {
    const Formats format = task.Format();
    platform::Table& station = task.header;
    Report& report = task.session.Report();
    report.ReportBegin(UnitOfAngles(task.Setup()));
    report.ReportLineFmt(u"Obliczenie H stanowiska (Stanowisko %s)", {task.Nr()});
    report.ReportLine({});
    report.ReportLineFmt(u"Stanowisko: %5s   H: %10s Hi:%10s", {task.Nr(), format.FieldToStrH(station[book::kH]),
                                                                format.FieldToStrH(station[book::kInstrumentHeight])});
    if (station[book::kHeightError].Number().value_or(0) > 0)
        report.ReportLine(QStringLiteral("Błąd wyliczenia H mh=") + format.FieldToStrH(station[book::kHeightError]));
    for (const QString& line : DeviationLines(task, 10, StationHeader(station).GivesHeights()))
        report.ReportLine(AsData(line));
    report.ReportLine({});
    report.ReportLine(QStringLiteral("Pomiary"));
    PrintReferences(task, "|     Nr     |      X     |      Y     |      H     |      dH    |     Ht     |",
                    [&](const Punkt& p) {
                        const auto dh = GetObservedHeightDifference(task.Setup(), task.Reading());
                        return QStringList{p.HasHeight() ? format.FloatToStrH(p.H) : QString(),
                                           dh ? format.FloatToStrH(*dh) : QString(),
                                           format.FieldToStrH(task.rows[book::kTargetHeight])};
                    });
    ReportReadings(task);
    report.ReportEnd();
}

void PrintTacheoJournal(const StationTask& task) {
    Report& report = task.session.Report();
    const Formats format = task.Format();
    platform::Table& header = task.header;
    const auto station = OrientStation(task, {.asks = false, .verbose = false});
    report.ReportLine({});
    report.ReportLineFmt(u"Stanowisko: %s Wysokość instrumentu: %s",
                         {task.Nr(), format.FieldToStrH(header[book::kInstrumentHeight])});
    ReportReadings(task);
    const QStringList place =
        TextsOf(format, task.session.Points().FindPlaced(task.Nr()), header, {book::kX, book::kY, book::kH});
    report.ReportLineFmt(u"X = %s  Y = %s H = %s", {place[0], place[1], place[2]});
    if (station) ReportDoubt(report, station->doubt);
    report.ReportLine({});
    ShowReferenceDeviations(task);
    report.ReportLine(kFrame);
    report.ReportLine(QStringLiteral(
        "| Nr Punktu | Kierunek |Odleg.   | Kąt Pion |H cel| mp  | mh  |     X      |      Y     |    H   |"));
    report.ReportLine(QStringLiteral(
        "+-----------+----------+---------+----------+-----+-----+-----+------------+------------+--------|"));
    int left = task.rows.Count();
    task.ForEachRow([&] { PrintRow(task, --left == 0); });
    report.ReportLine(kFrame);
    report.ReportLine({});
}

void ReportDoubt(Report& report, const QString& doubt) {
    if (!doubt.isEmpty()) report.ReportLine(AsData(QStringLiteral("UWAGA! ") + doubt));
}

void ReportAssumedErrors(Session& session, bool withHeights) {
    const TSetup& setup = session.Setup();
    Report& report = session.Report();
    const double ma = DirectionErrorAt(setup, 10000).Gon();
    if (setup.WyrTypBledow != 0)
        report.ReportLineFmt(u"Do wyznaczenia błędów mp przyjęto ma=%0.4fg md=%0.3fm + %0.3fm/km",
                             {ma, setup.WyrMD1, setup.WyrMD2});
    else
        report.ReportLineFmt(u"Do wyznaczenia błędów mp przyjęto md= %0.3fm, ma=%0.4fg",
                             {DistanceErrorAt(setup, 100), ma});
    if (withHeights)
        report.ReportLineFmt(u"Do wyznaczenia błędów mh przyjęto mV=%0.3fg mHi=%0.3fm mHc=%0.3fm",
                             {kVerticalError.Gon(), kInstrumentHeightError, kTargetHeightError});
}

QString ExportTacheoStaText(const StationTask& task) {
    const Formats format = task.Format();
    const TSetup setup = task.Setup();
    const TSetup& file = task.session.Setup();
    // An instrument height of 0 would give heights there.
    QString lines =
        platform::Format(u"STA %s %s\n", {OrZero(task.Nr()), format.FieldToStrH(task.header[book::kInstrumentHeight])});
    QStringList withoutTarget;
    task.ForEachRow([&] {
        const TargetReading slope = AlongTheSlope(setup, task.CheckedReading()), reading = InFile(setup, file, slope);
        if (setup.ObliczHt0 && !slope.targetHeight && GetObservedHeightDifference(setup, slope))
            withoutTarget << PktNrOf(task.rows[book::kTarget].Text());
        lines += platform::Format(
            u"%s %s %2.3f %3.4f %3.4f %3.4f %s\n",
            {task.TypeOfRow() == StationTask::kReference ? QStringLiteral("NAW") : QStringLiteral("PIK"),
             OrZero(PktNrOf(task.rows[book::kTarget].Text())), reading.targetHeight.value_or(0),
             reading.direction.value_or(0), reading.vertical.value_or(0), reading.distance.value_or(0),
             task.rows[book::kCode].Text()});
    });
    if (!task.header[book::kInstrumentHeight].IsNull())
        task.session.Mesg().warning(u"W pliku stoi 0 zamiast nieznanej wysokości celu", withoutTarget);
    return CommasToPoints(lines);
}

QString ExportTacheoGeonet(const StationTask& task) {
    platform::Table &header = task.header, &row = task.rows;
    const bool horizontal = StationHeader(header).IsHorizontal(),
               differences = StationHeader(header).HasHeightDifferences();
    const qint64 kind = differences ? 43 : horizontal ? 41 : 42;
    const double Hi = header[book::kInstrumentHeight].Number().value_or(0);
    const TSetup setup = task.Setup();
    const TSetup& file = task.session.Setup();
    QString lines = platform::Format(u"%10s  %d %11.4f\n", {OrZero(task.Nr()), kind, Hi});
    bool givesHeights = false;
    task.ForEachRow([&] {
        const TargetReading measured = task.CheckedReading(), reading = InFile(setup, file, measured);
        const double direction = reading.direction.value_or(kNoDirection);
        givesHeights |= GivesHeight(setup, reading) && GetObservedHeightDifference(setup, measured);
        const auto distance = kind == 42 ? reading.distance : GetHorizontalDistance(setup, measured);
        lines +=
            platform::Format(u"%10s %9.4f %9.3f %9.4f %9.3f %s\n",
                             {OrZero(PktNrOf(row[book::kTarget].Text())), direction == kNoDirection ? -1 : direction,
                              distance.value_or(0) == 0 ? -1 : *distance, reading.vertical.value_or(0),
                              GivesHeight(setup, reading) ? *reading.targetHeight : -1, row[book::kCode].Text()});
    });
    if (givesHeights && header[book::kInstrumentHeight].IsNull())
        task.session.Mesg().warning(
            QStringLiteral("Stanowisko %1 nie ma wysokości instrumentu, a w pliku stoi 0").arg(task.Nr()));
    return lines + platform::Format(u"         0    0.0000     0.000    0.0000 %9.3f\n", {Hi});
}

}  // namespace fieldor
