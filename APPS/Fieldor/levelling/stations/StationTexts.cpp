#include "APPS/Fieldor/levelling/stations/StationTexts.h"

#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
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

using Place = std::array<std::optional<double>, 3>;  // X, Y and H

// A picket that was computed before lies where its reading puts it now. It keeps a height that was asked for by itself.
Place PlaceOfRow(const StationTask& task, const std::optional<TachStation>& station, const Place& stored) {
    if (!station || task.TypeOfRow() == StationTask::kReference || !stored[0]) return stored;
    const auto now = PointOfRow(task, *station, task.Reading());
    if (!now) return {};
    const bool isAskedFor = PointMaker{&task.rows, QStringLiteral("H")}.Given(PktNrOf(task.rows[u"Nr"].Text())).H != 0;
    return {now->X, now->Y, now->HasHeight() ? std::optional(now->H) : isAskedFor ? stored[2] : std::nullopt};
}

bool AreApart(const Place& a, const Place& b) {
    constexpr double kSame = 0.002;  // instruments round what they put into the rows
    return !std::ranges::equal(a, b, [](const auto& one, const auto& other) {
        return one.has_value() == other.has_value() && (!one || std::abs(*one - *other) < kSame);
    });
}

// False: the row has given another point.
bool PrintRow(const StationTask& task, const std::optional<TachStation>& station, bool last) {
    const Formats& format = task.session.Format();
    const TargetReading reading = task.CheckedReading();
    platform::Table& row = task.rows;
    QString mp, mh;
    if (reading.distance > 0.0) {
        const double dh = GetObservedHeightDifference(task.session.Setup(), reading).value_or(0);
        const PicketErrors errors = ComputePicketErrors(task.session.Setup(), *reading.distance, dh);
        mp = format.FloatToStrDist(errors.mp);
        mh = format.FloatToStrH(errors.mh);
    }
    const QString vertical =
        reading.isHeightDifference ? format.FieldToStrH(row[u"F3"]) : format.FieldToStrAngle(row[u"F3"]);
    const Place stored{row[u"X"].Number(), row[u"Y"].Number(), row[u"H"].Number()};
    const Place place = PlaceOfRow(task, station, stored);
    const auto text = [](std::optional<double> value, const auto& shown) { return value ? shown(*value) : QString(); };
    const auto xy = [&](double value) { return format.FloatToStrXY(value); };
    task.session.Report().ReportLineFmt(
        u"|%11s|%10s|%9s|%10s|%5s|%5s|%5s|%12s|%12s|%8s|",
        {row[u"Nr"].Text(), format.FieldToStrAngle(row[u"F1"]), format.FieldToStrDist(row[u"F2"]), vertical,
         format.FieldToStrH(row[u"F4"]), mp, mh, text(place[0], xy), text(place[1], xy),
         text(place[2], [&](double value) { return format.FloatToStrH(value); })},
        last);
    Punkt known;
    return !AreApart(place, stored) || !task.session.Points().FindPkt(row[u"Nr"].Text(), known);
}

// What its angles are, unless they are those of the job's other reports.
void ReportReadings(const StationTask& task) {
    const QString readings = OtherReadings(task.header, OwnSetup::OfJob(task.session.Setup()));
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
        if (!task.session.Points().FindPkt(task.rows[u"Nr"].Text(), point)) return;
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
    const Formats& format = task.session.Format();
    const TSetup& setup = task.session.Setup();
    platform::Table& station = task.header;
    Report& report = task.session.Report();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Obliczenie współrzędnych stanowiska swobodnego"));
    report.ReportLine({});
    report.ReportLineFmt(u"Stanowisko: %5s   X: %10s  Y: %10s",
                         {task.Nr(), format.FieldToStrXY(station[u"X1"]), format.FieldToStrXY(station[u"Y1"])});
    report.ReportLineFmt(u"Błąd punktu po wyrównaniu: mp=%5s (m0=%s)",
                         {format.FieldToStrXY(station[u"F2"]), station[u"Nr5"].Text()});
    report.ReportLine(QStringLiteral("Pomiary:"));
    PrintReferences(task, "|     Nr     |      X     |      Y     |      Hz    | Długość zr.|", [&](const Punkt&) {
        const auto direction = GetObservedDirection(setup, task.Reading());
        const auto distance = GetHorizontalDistance(setup, task.Reading());
        return QStringList{direction ? format.FloatToStrAngle(RadToAngle(setup, FullCircle(*direction))) : QString(),
                           distance ? format.FloatToStrDist(*distance) : QString()};
    });
    ReportReadings(task);
    report.ReportEnd();
}

void PrintStationHeightReport(const StationTask& task) {
    const Formats& format = task.session.Format();
    platform::Table& station = task.header;
    Report& report = task.session.Report();
    report.ReportBegin();
    report.ReportLineFmt(u"Obliczenie H stanowiska (Stanowisko %s)", {task.Nr()});
    report.ReportLine({});
    report.ReportLineFmt(u"Stanowisko: %5s   H: %10s Hi:%10s",
                         {task.Nr(), format.FieldToStrH(station[u"H1"]), format.FieldToStrH(station[u"F1"])});
    if (station[u"F3"].Number().value_or(0) > 0)
        report.ReportLine(QStringLiteral("Błąd wyliczenia H mh=") + format.FieldToStrH(station[u"F3"]));
    for (const QString& line : DeviationLines(task, 10, station[u"Nr4"].Text() != u"1"))
        report.ReportLine(AsData(line));
    report.ReportLine({});
    report.ReportLine(QStringLiteral("Pomiary"));
    PrintReferences(
        task, "|     Nr     |      X     |      Y     |      H     |      dH    |     Ht     |", [&](const Punkt& p) {
            const auto dh = GetObservedHeightDifference(task.session.Setup(), task.Reading());
            return QStringList{p.HasHeight() ? format.FloatToStrH(p.H) : QString(),
                               dh ? format.FloatToStrH(*dh) : QString(), format.FieldToStrH(task.rows[u"F4"])};
        });
    ReportReadings(task);
    report.ReportEnd();
}

void PrintTacheoJournal(const StationTask& task) {
    Report& report = task.session.Report();
    const Formats& format = task.session.Format();
    platform::Table& header = task.header;
    auto station = OrientStation(task, {.asks = false, .verbose = false});
    const QString apart = station ? station->apart : QString();
    if (station && station->isContradicted) {
        task.session.Mesg().warning(station->doubts.first());
        station.reset();  // what was computed before stands in the rows
    }
    report.ReportLine({});
    report.ReportLineFmt(u"Stanowisko: %s Wysokość instrumentu: %s", {task.Nr(), format.FieldToStrH(header[u"F1"])});
    ReportReadings(task);
    report.ReportLineFmt(
        u"X = %s  Y = %s H = %s",
        {format.FieldToStrXY(header[u"X1"]), format.FieldToStrXY(header[u"Y1"]), format.FieldToStrH(header[u"H1"])});
    ReportApart(report, apart);
    report.ReportLine({});
    ShowReferenceDeviations(task);
    report.ReportLine(kFrame);
    report.ReportLine(QStringLiteral(
        "| Nr Punktu | Kierunek |Odleg.   | Kąt Pion |H cel| mp  | mh  |     X      |      Y     |    H   |"));
    report.ReportLine(QStringLiteral(
        "+-----------+----------+---------+----------+-----+-----+-----+------------+------------+--------|"));
    int left = task.rows.Count();
    bool isStored = true;
    task.ForEachRow([&] { isStored &= PrintRow(task, station, --left == 0); });
    report.ReportLine(kFrame);
    report.ReportLine({});
    if (!isStored)
        task.session.Mesg().warning(
            QStringLiteral("Stanowisko %1: punkty w dzienniku obliczono z aktualnych danych, ale w bazie są jeszcze "
                           "dawne: użyj \"Oblicz pikiety\"")
                .arg(task.Nr()));
}

void ReportApart(Report& report, const QString& apart) {
    if (!apart.isEmpty()) report.ReportLine(AsData(QStringLiteral("UWAGA! ") + apart));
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
    const Formats& format = task.session.Format();
    const TSetup& setup = task.session.Setup();
    const TSetup file = OwnSetup::OfJob(setup);
    // An instrument height of 0 would give heights there.
    QString lines = platform::Format(u"STA %s %s\n", {OrZero(task.Nr()), format.FieldToStrH(task.header[u"F1"])});
    QStringList withoutTarget;
    task.ForEachRow([&] {
        const TargetReading slope = AlongTheSlope(setup, task.CheckedReading()), reading = InFile(setup, file, slope);
        if (setup.ObliczHt0 && !slope.targetHeight && GetObservedHeightDifference(setup, slope))
            withoutTarget << PktNrOf(task.rows[u"Nr"].Text());
        lines += platform::Format(
            u"%s %s %2.3f %3.4f %3.4f %3.4f %s\n",
            {task.TypeOfRow() == StationTask::kReference ? QStringLiteral("NAW") : QStringLiteral("PIK"),
             OrZero(PktNrOf(task.rows[u"Nr"].Text())), reading.targetHeight.value_or(0), reading.direction.value_or(0),
             reading.vertical.value_or(0), reading.distance.value_or(0), task.rows[u"Nr1"].Text()});
    });
    if (!task.header[u"F1"].IsNull())
        task.session.Mesg().warning(u"W pliku stoi 0 zamiast nieznanej wysokości celu", withoutTarget);
    return CommasToPoints(lines);
}

QString ExportTacheoGeonet(const StationTask& task) {
    platform::Table &header = task.header, &row = task.rows;
    const bool horizontal = header[u"Typ1"].Integer() == 1, differences = header[u"Typ2"].Integer() == 1;
    const qint64 kind = differences ? 43 : horizontal ? 41 : 42;
    const double Hi = header[u"F1"].Number().value_or(0);
    const TSetup& setup = task.session.Setup();
    const TSetup file = OwnSetup::OfJob(setup);
    QString lines = platform::Format(u"%10s  %d %11.4f\n", {OrZero(task.Nr()), kind, Hi});
    bool givesHeights = false;
    task.ForEachRow([&] {
        const TargetReading measured = task.CheckedReading(), reading = InFile(setup, file, measured);
        const double direction = reading.direction.value_or(kNoDirection);
        givesHeights |= GivesHeight(setup, reading) && GetObservedHeightDifference(setup, measured);
        const auto distance = kind == 42 ? reading.distance : GetHorizontalDistance(setup, measured);
        lines += platform::Format(u"%10s %9.4f %9.3f %9.4f %9.3f %s\n",
                                  {OrZero(PktNrOf(row[u"Nr"].Text())), direction == kNoDirection ? -1 : direction,
                                   distance.value_or(0) == 0 ? -1 : *distance, reading.vertical.value_or(0),
                                   GivesHeight(setup, reading) ? *reading.targetHeight : -1, row[u"Nr1"].Text()});
    });
    if (givesHeights && header[u"F1"].IsNull())
        task.session.Mesg().warning(
            QStringLiteral("Stanowisko %1 nie ma wysokości instrumentu, a w pliku stoi 0").arg(task.Nr()));
    return lines + platform::Format(u"         0    0.0000     0.000    0.0000 %9.3f\n", {Hi});
}

}  // namespace fieldor
