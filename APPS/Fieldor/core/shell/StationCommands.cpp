// The menu commands that work on recorded stations: the tasks of type STN with their observations.
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "APPS/Fieldor/core/tasks/TaskStore.h"
#include "APPS/Fieldor/core/tasks/windows/DlgWyborSt.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {

using platform::Table;

void TMainForm::ForStations(const std::vector<std::int64_t>& ids, const QString& message, const StationWork& work) {
    Table &stations = fSession.Job().TabSt, &rows = fSession.Job().TabObs;
    const MessageMode collecting(fSession.Mesg(), TMsgType::mtWsad);
    for (const std::int64_t id : ids) {
        if (!stations.GoTo(id)) continue;
        if (!message.isEmpty()) fSession.Mesg().msg(message + stations[u"N1"].Text());
        work(stations, rows);
    }
}

void TMainForm::ObliczPikiety() {
    ForStations(ChooseStations(fSession), QStringLiteral("* Obliczam pikiety pomierzone ze stanowiska: "),
                [this](Table& station, Table& rows) {
                    StationRoutines::Known().ComputePicketCoordinates(fSession, station, rows,
                                                                      StationRoutines::kPickets);
                });
}

void TMainForm::ObliczStanowiska() {
    std::vector<std::int64_t> all;
    platform::Query stations(fSession.Database(), "select ID from MASTER where Type = 'STN' order by ID");
    for (stations.Open(); !stations.Eof(); stations.Next()) all.push_back(stations.Integer(u"ID"));
    ForStations(
        all, QStringLiteral("* Obliczam punkty pomierzone ze stanowiska: "), [this](Table& station, Table& rows) {
            StationRoutines::Known().ComputePicketCoordinates(fSession, station, rows, StationRoutines::kReferences);
        });
}

void TMainForm::StanowiskaSwobodne() {
    ForStations(
        ChooseStations(fSession), QStringLiteral("* Obliczam współrzędne stanowiska: "),
        [this](Table& station, Table& rows) {
            const auto free = StationRoutines::Known().ComputeFreeStationXYH(fSession, station, rows);
            if (!free) return;
            const QString item = station[u"N1"].Text();
            const QString nr = fSession.Points().SavePkt({PktNrOf(item), free->x, free->y, free->h, PktKodOf(item), 0});
            station.Edit();
            station[u"X1"].Set(free->x);
            station[u"Y1"].Set(free->y);
            station[u"F2"].Set(free->mp);
            station[u"Nr5"].Set(QString::number(free->m0, 'f', 2));
            if (free->h != 0) station[u"H1"].Set(free->h);
            if (!nr.isEmpty()) station[u"N1"].Set(nr);
            station.Post();
        });
}

void TMainForm::UsunStanowiska() {
    for (const std::int64_t id : ChooseStations(fSession)) DeleteTask(fSession.Database(), id);
}

void TMainForm::DziennikTachimetryczny() {
    const auto ids = ChooseStations(fSession);
    Report& report = fSession.Report();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Dziennik tachimetryczny"));
    ForStations(ids, {}, [this](Table& station, Table& rows) {
        StationRoutines::Known().PrintTacheoJournal(fSession, station, rows);
    });
    report.ReportEnd();
    UpdateMenuItems();
}

// The file is written once all its lines are there.
void TMainForm::ExportStations(const StationLines& lines, const QString& end) {
    const auto file = AskForFile(Asks::FileToSave);
    if (!file) return;
    QString text;
    ForStations(ChooseStations(fSession), {},
                [&](Table& station, Table& rows) { text += lines(fSession, station, rows); });
    const auto written = platform::WriteTextFile(*file, text + end);
    if (!written) throw platform::DataError(written.error());
}

void TMainForm::EksportTachyra() { ExportStations(StationRoutines::Known().ExportTacheoStaText, {}); }

void TMainForm::EksportGeonet() {
    ExportStations(StationRoutines::Known().ExportTacheoGeonet,
                   QStringLiteral("         0    0          0         0         0\n"));
}

}  // namespace fieldor
