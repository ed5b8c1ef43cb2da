// What the station editor computes, stores and reports.
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/data/OwnSetup.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointParts.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/AskNumber.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/HandedOver.h"
#include "APPS/Fieldor/core/tasks/TaskResults.h"
#include "APPS/Fieldor/core/tasks/TaskStarts.h"
#include "APPS/Fieldor/core/tasks/windows/QuietRun.h"
#include "APPS/Fieldor/levelling/stations/FreeStation.h"
#include "APPS/Fieldor/levelling/stations/StationTexts.h"
#include "APPS/Fieldor/measurements/stations/StationDue.h"
#include "APPS/Fieldor/measurements/stations/StationPlace.h"
#include "APPS/Fieldor/measurements/stations/TFPomiary.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

// --- the station

bool TFPomiary::IsKnown(Punkt& station) {
    return !Station().Nr().isEmpty() && Program().Points().FindPkt(Ms[u"N1"].Text(), station);
}

// Where another station has its number, the user may have kept that one before. He is asked again, and can give this
// one a number of its own.
static void AskAgain(platform::Table& station, const Punkt& known, const Punkt& now) {
    if (LieApart(known, now)) PointMaker{&station, QStringLiteral("N1")}.NoteMoved();
}

// The height that the job has stays that of its levelling.
void TFPomiary::StoreStation() {
    Punkt known;
    const bool hasHeight = IsKnown(known) && known.HasHeight() && known.H == Ms[u"H1"].Number();
    AskAgain(Ms, known, {.X = Ms[u"X1"].Number().value_or(0), .Y = Ms[u"Y1"].Number().value_or(0)});
    const auto rule =
        RuleForStation(Program(), hasHeight && !Program().Points().IsPlaced(known) && LeadsTo(Station(), known));
    const Share given = PointMaker{&Ms, QStringLiteral("N1")}.Given(known.Nr);
    const bool isOfOthers = hasHeight && !kPointParts[kPartH].Agree(given, known);
    StorePoint(Ms, {"N1", "", "X1", "Y1", isOfOthers ? nullptr : "H1"});
    Ms.PostIfModified();
}

void TFPomiary::StoreHeight(double H) {
    Punkt known;
    if (!IsKnown(known)) return;
    AskAgain(Ms, known, {.H = H});
    const auto rule = RuleForStation(Program(), !known.HasHeight() && LeadsTo(Station(), known));
    TakeStoredNr(Ms[u"N1"], Program().Points().SavePktFieldH(Ms[u"N1"], H));
}

void TFPomiary::Recompute() {
    if (Dt.Count() == 0) return;
    for (const auto type : {StationTask::kPicket, StationTask::kCheckPoint})
        ComputePicketCoordinates(Station(), type, false);
}

void TFPomiary::SBCalcClick() {
    Ms.PostIfModified();
    Dt.PostIfModified();
    if (Ms.Id() == 0) return Program().Mesg().error(QStringLiteral("Za mało danych"));
    const bool isBatch = IsUnattended();  // it asks WhatIsDue
    if (!Program().Points().FindPlaced(Ms[u"N1"].Text())) {
        const Punkt typed{Station().Nr(), Ms[u"X1"].Number().value_or(0), Ms[u"Y1"].Number().value_or(0)};
        if (!isBatch && !Points::IsMeant(Program().Database(), typed)) return;
        StoreStation();
    }
    const MessageMode collecting(Program().Mesg(), TMsgType::mtWsad);
    if (const auto due = isBatch ? StationDue() : WhatIsDueOf(Station()); !due.advice.isEmpty())
        Program().Mesg().warning(due.advice);
    ComputePicketCoordinates(Station(), StationTask::kPicket, true);
    ComputePicketCoordinates(Station(), StationTask::kCheckPoint, false);
    if (!isBatch) TellLeftOfInstruments(Program());
}

// The station is computed by the reductions of today, as from the main menu.
void TFPomiary::ObliczXYstanowiska1Click() {
    Ms.PostIfModified();
    const OwnSetup own(Program().Setup(), Ms);
    const auto free = ComputeFreeStation(Station());
    if (!free) return;
    Ms[u"X1"].Set(free->X);
    Ms[u"Y1"].Set(free->Y);
    Ms[u"F2"].Set(free->mp);
    Ms[u"Nr5"].Set(platform::Format(u"%0.2f", {free->m0}, Program().Format().Style()));
    if (Punkt known; IsKnown(known) && known.HasHeight()) Ms[u"H1"].Set(known.H);
    StoreStation();
    if (platform::Prompts::The().AskYesNo(QStringLiteral("Drukować raport ?"))) PrintFreeStationReport(Station());
}

void TFPomiary::ObliczHstanowiska1Click() {
    Ms.PostIfModified();
    const OwnSetup own(Program().Setup(), Ms);
    const auto height = ComputeStationHeight(Station());
    if (!height) return Program().Mesg().error(QStringLiteral("Za mało danych do obliczenia H stanowiska"));
    if (height->mH >= kOtherPlace) return TellNotStored(Program());
    Ms[u"H1"].Set(height->H);
    Ms[u"F3"].Set(height->mH);
    StoreHeight(height->H);
    Ms.PostIfModified();
    if (platform::Prompts::The().AskYesNo(QStringLiteral("Drukować raport ?"))) PrintStationHeightReport(Station());
}

static QStringView CommandBeforePickets(const StationTask& task) {
    Points& points = task.session.Points();
    bool hasReferences = false, awaitsThem = false;
    task.ForEachRow([&] {
        if (task.TypeOfRow() != StationTask::kReference) return;
        hasReferences = true;
        awaitsThem |= !points.FindPlaced(task.rows[u"Nr"].Text());
    });
    if (!hasReferences) return u"\"Znajdź Nawiązania\" i ";
    return awaitsThem ? u"\"Oblicz Stanowiska\" i " : u"";
}

static QSet<QString> LackingPickets(const StationTask& station) {
    QSet<QString> lacking;
    station.ForEachRow([&] {
        Punkt stored;
        const QString nr = PktNrOf(station.rows[u"Nr"].Text());
        if (station.TypeOfRow() == StationTask::kPicket && !station.session.Points().FindPkt(nr, stored)) lacking << nr;
    });
    return lacking;
}

// It has given its sights to a traverse or a line, and nothing to the job.
static bool OnlyServesOthers(const StationTask& station) {
    return StateIn(station.header[u"State"].Text(), kHandedOver).isValid() && LackingPickets(station).isEmpty() &&
           PointsOf(station.session.Database(), station.header.Id()).isEmpty();
}

// Until the pickets are computed, the job has them as the instrument has.
std::vector<Punkt> TFPomiary::AwaitedPickets() {
    std::vector<Punkt> awaited;
    Station().ForEachRow([&] {
        Punkt stored;
        if (Station().TypeOfRow() == StationTask::kPicket && Program().Points().FindPkt(Dt[u"Nr"].Text(), stored) &&
            Program().Points().AwaitsTask(stored.Nr))
            awaited.push_back(stored);
    });
    return awaited;
}

// Also under the numbers that they had until now.
bool TFPomiary::HasInstrumentsPickets() { return !AwaitedPickets().empty() || HasNewlyLeftOfInstruments(Program()); }

QString TFPomiary::WhatElseIsDue() {
    const QString due = WhatIsDueOf(Station()).advice;
    if (!due.isEmpty() || !HasInstrumentsPickets() || Oriented()) return due;
    return QStringLiteral(
               "Baza ma pikiety stanowiska %1 tak, jak obliczył je instrument. Aby uwzględnić poprawki, użyj \"Znajdź "
               "Nawiązania\" i \"Oblicz Pikiety\"")
        .arg(Station().Nr());
}

// Who has only marked references needn't hear of pickets that lie where the instrument has them.
QSet<QString> TFPomiary::PointsToGive(bool) {
    if (!HasInstrumentsPickets()) return {};
    const std::vector<Punkt> awaited = AwaitedPickets();
    const auto isAnother = [&](const Punkt& was) {
        Punkt now;
        return Program().Points().FindPkt(was.Nr, now) &&
               (DistXY(was.X, was.Y, now.X, now.Y) > 0.005 || std::abs(was.H - now.H) > 0.005 || was.kod != now.kod);
    };
    const QSet<QString> lacking = LackingPickets(Station());
    bool matters = !lacking.isEmpty();
    if (!matters) ComputeAside([&] { matters = std::ranges::any_of(awaited, isAnother); });
    QSet<QString> numbers;
    if (HasNewlyLeftOfInstruments(Program())) numbers = lacking;  // under new numbers, not deleted by the user
    if (matters)
        for (const Punkt& point : awaited) numbers << point.Nr;
    return numbers;
}

QString TFPomiary::WhatIsDue() {
    QString due = WhatIsDueOf(Station()).advice;
    if (due.isEmpty()) {
        if (OnlyServesOthers(Station()) && AwaitedPickets().empty()) return {};
        const QString isOutdated = TaskWindow::WhatIsDue();
        const bool isInHeaderAlone = !Ms[u"X1"].IsNull() && !Program().Points().FindPlaced(Station().Nr());
        if (isOutdated.isEmpty() || isInHeaderAlone) return isOutdated;  // only "Oblicz" stores it
        due = QStringLiteral("Stanowiska nie przeliczono. Użyj %1\"Oblicz Pikiety\"")
                  .arg(CommandBeforePickets(Station()));
    } else if (!Program().Points().Use->changed.isEmpty()) {
        ComputeAside([] {});  // it moves references. Its pickets may stay
    }
    return due + QStringLiteral(", a potem ponownie \"Zaznacz wszystko\" i \"Przelicz\"");
}

// --- one row

void TFPomiary::ObliczXYHtejpikiety1Click() {
    if (const QString why = WhyStartsAreApart(Program(), Ms.Id()); !why.isEmpty()) return Program().Mesg().error(why);
    const auto station = OrientStation(Station(), {.asks = true, .verbose = false});
    if (!station) return;
    ComputePicket(Station(), *station, PicketRun::Alone);
    if (Station().Reading().IsTakenAsLevel()) TellTakenAsLevel(Program(), {PktNrOf(Dt[u"Nr"].Text())});
}

// From the ground at the station to the ground at the row's point. Nothing, and told: a reading is missing.
std::optional<double> TFPomiary::RiseToRow() {
    const TargetReading reading = Station().Reading();
    const auto dh = GetObservedHeightDifference(Program().Setup(), reading), Hi = HeaderValues().Number("F1");
    if (dh && Hi) return *Hi + *dh - reading.targetHeight.value_or(0);  // none: sighted itself
    Program().Mesg().error((dh ? QStringLiteral("Brak wysokości instrumentu, nie obliczono przewyższenia do pikiety ")
                               : QStringLiteral("Brak danych do obliczenia przewyższenia do pikiety ")) +
                           Dt[u"Nr"].Text());
    return {};
}

void TFPomiary::ObliczHnawizania1Click() {
    const auto rise = RiseToRow();
    auto stationH = Ms[u"H1"].Number();
    if (Punkt known; !stationH && IsKnown(known) && known.HasHeight()) stationH = known.H;
    if (!rise) return;
    if (!stationH)
        return Program().Mesg().error(QStringLiteral("Brak współrzędnych stanowiska ") + PktNrOf(Ms[u"N1"].Text()));
    Dt[u"H"].Set(*stationH + *rise);
    // A result of its own, which stays when the pickets are computed without heights. It replaces theirs unasked.
    const PointMaker maker{&Dt, QStringLiteral("H")}, picket{&Dt, QStringLiteral("Nr")};
    const QString nr = PktNrOf(Dt[u"Nr"].Text());
    Punkt known;
    const double given = picket.Given(nr).H;
    const bool isOwn = given != 0 && Program().Points().FindPkt(nr, known) && LiesWhereGiven({.H = given}, known);
    const QScopedValueRollback rule(Program().Setup().kolizja, isOwn ? 0 : Program().Setup().kolizja);
    TakeStoredNr(Dt[u"Nr"], Program().Points().SavePktH(nr, *stationH + *rise, maker));
    Dt.PostIfModified();
}

void TFPomiary::Obliczwysokostan1Click() {
    const auto rise = RiseToRow();
    if (!rise) return;
    const auto H = AskNumber(QStringLiteral("H odniesienia"), QStringLiteral("Podaj H pikiety ") + Dt[u"Nr"].Text(),
                             Dt[u"H"].DisplayText());
    if (!H) return;
    Ms[u"H1"].Set(*H - *rise);
    Ms[u"F3"].Clear();  // the references have no part in it
    StoreHeight(*H - *rise);
    Ms.PostIfModified();
}

void TFPomiary::Ustawjakopunktkontrolny1Click() {
    Dt[u"Type"].Set(int(StationTask::kCheckPoint));
    Dt.PostIfModified();
}

void TFPomiary::Obliczktodpunktu1Click() {
    NrKat1 = Dt[u"Nr"].Text();
    fFirstSight = Station().Reading();
}

void TFPomiary::Obliczktdopunktu1Click() {
    const TSetup& setup = Program().Setup();
    const Formats& format = Program().Format();
    const TargetReading reading = Station().Reading();
    const auto from = GetObservedDirection(setup, fFirstSight), to = GetObservedDirection(setup, reading);
    const auto d1 = GetHorizontalDistance(setup, fFirstSight), d2 = GetHorizontalDistance(setup, reading);
    if (!from || !to) return;
    const auto shown = [&](Angle angle) { return format.FloatToStrAngle(RadToAngle(setup, FullCircle(angle))); };
    const Angle angle = *to - *from;
    const MessageMode collecting(Program().Mesg(), TMsgType::mtWsad);
    TMesg& mesg = Program().Mesg();
    mesg.msg(platform::Format(u"Kąt między kierunkami %s i %s = %s", {NrKat1, Dt[u"Nr"].Text(), shown(angle)}));
    if (d1 && d2) {
        const double front = DistXY(*d1, 0, *d2 * std::cos(angle.Radians()), *d2 * std::sin(angle.Radians()));
        mesg.msg(platform::Format(u"Czołówka = %s m", {format.FloatToStrDist(front)}));
    }
    mesg.msg(platform::Format(u"Średni kierunek Hz = %s", {shown(MeanAzimuth(*from, *to).mean)}));
}

// --- report

void TFPomiary::WriteReport() {
    Report& report = Program().Report();
    const bool heights = !WithoutH();
    const QString nr = Station().Nr();
    const auto text = [this](QStringView column) { return Ms[column].DisplayText(); };
    report.ReportLineFmt(u"Raport punktów pomierzonych metodą biegunową (Stanowisko %s)", {nr});
    report.ReportLine({});
    const QString height = heights ? platform::Format(u" H=%7s", {text(u"H1")}) : QString();
    report.ReportLine(ReportFormat(u"Stanowisko:  %5s    X=%7s Y=%7s", {nr, text(u"X1"), text(u"Y1")}) + height);
    if (heights) report.ReportLineFmt(u"Wysokość instrumentu = %5s", {text(u"F1")});
    for (const QString& line : DeviationLines(Station(), 10, heights)) report.ReportLine(AsData(line));
    if (const auto station = Oriented()) ReportApart(report, station->apart);
    // A known station may have kept its place. The error of the one computed for it isn't its own.
    const Share computed = PointMaker{&Ms, QStringLiteral("N1")}.Given(nr);
    const bool isKept = !KnowsNothing(computed) && !IsPutThere(computed);
    if (!isKept && Ms[u"F2"].Number().value_or(0) > 0)
        report.ReportLineFmt(u"Błąd stanowiska po wyrównaniu: %5s", {text(u"F2")});
    ReportAssumedErrors(Program(), heights);
    auto columns = Grid->ReportColumns();
    for (platform::GridColumn& column : columns)
        if (column.field == &Dt[u"Type"]) column.title = QStringLiteral("N"), column.width = 2;
    report.ReportGrid(Dt, columns);
}

}  // namespace fieldor
