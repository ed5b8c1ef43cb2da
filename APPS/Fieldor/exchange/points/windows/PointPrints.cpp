// Points as lists in the report editor.
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/exchange/points/PointTables.h"
#include "APPS/Fieldor/exchange/points/windows/PointExportDialog.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "PLATFORM/system/Progress.h"

namespace fieldor {
namespace {

void PrintTable(Report& report, const PointTable& table, const QStringList& lines) {
    const auto frame = [&](const QString& line) {
        if (!line.isEmpty()) report.ReportLine(line);
    };
    for (const QString& line : {table.frame, table.title, table.frame}) frame(line);
    platform::Progress progress(QStringLiteral("Wykaz punktów"), lines.size());
    for (qsizetype i = 0; i < lines.size(); ++i) {
        progress.Step();
        report.ReportLine(lines[i], i + 1 == lines.size());
    }
    frame(table.frame);
}

void PrintPointListXYH(Session& session) {
    auto format = session.The<TDlgExport>().Ask();
    if (!format) return;
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChooseToHandOver();
    if (points.empty()) return;
    const PointTable table = PrintTableHeader(format->columns, format->line);
    format->line = table.row;
    format->asData = AsData;
    const QStringList lines =
        OrTell(FormatPoints(session.Database(), session.Setup(), points, *format, session.Format().Style()));
    Report& report = session.Report();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Wykaz współrzędnych"));
    PrintTable(report, table, lines);
    report.ReportEnd();
}

void PrintG5BoundaryPointList(Session& session) {
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChooseToHandOver();
    if (points.empty()) return;
    QStringList lines = OrTell(FormatPoints(
        session.Database(), session.Setup(), points,
        {.line = "%12s|%12s|%12s|%12s|  %3s |  %3s |  %3s |%12s|%12s|", .columns = "nnxyzpqai", .asData = AsData},
        session.Format().Style()));
    for (qint64 i = 0; i < lines.size(); ++i) lines[i].prepend(platform::Format(u"|%4d|", {i + 1}));
    Report& report = session.Report();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("WYKAZ WSPÓŁRZĘDNYCH PUNKTÓW GRANICZNYCH Z ATRYBUTAMI"));
    report.ReportLine({});
    PrintTable(report,
               {.frame = u'+' + QString(96, u'-') + u'+',
                .title = QStringLiteral("| Lp.| Identyf.pkt| Roboczy nr |      X     |      Y     |  SPD |  ISD |  "
                                        "STB | SPD słownie| ISD słownie|"),
                .row = {}},
               lines);
    report.ReportEnd();
}

void PrintPointsBySheet(Session& session) {
    const auto scale = AskSheetScale(QStringLiteral("Wydruk z podziałem na arkusze"));
    if (!scale) return;
    auto format = session.The<TDlgExport>().Ask();
    if (!format) return;
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return;
    const PointTable table = PrintTableHeader(format->columns, format->line);
    format->line = table.row;
    format->asData = AsData;
    Report& report = session.Report();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("WYKAZ WSPÓŁRZĘDNYCH PUNKTÓW"));
    for (const SheetPoints& sheet : SplitBySheets(session.Setup().nr_strefy, *scale, points)) {
        const QStringList lines =
            OrTell(FormatPoints(session.Database(), session.Setup(), sheet.points, *format, session.Format().Style()));
        report.ReportLine({});
        report.ReportLine(QStringLiteral("Arkusz: ") + sheet.sheet);
        PrintTable(report, table, lines);
    }
    report.ReportEnd();
}

using Call = KnownRoutine::Call;
const KnownRoutine kKnown[] = {
    {"PrintPointListXYH", [](const Call& call) { PrintPointListXYH(call.session); }},
    {"PrintG5BoundaryPointList", [](const Call& call) { PrintG5BoundaryPointList(call.session); }},
    {"PrintPointsBySheet", [](const Call& call) { PrintPointsBySheet(call.session); }},
};

}  // namespace
}  // namespace fieldor
