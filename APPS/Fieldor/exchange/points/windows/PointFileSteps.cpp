// Points as text files.
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "APPS/Fieldor/exchange/points/PointTables.h"
#include "APPS/Fieldor/exchange/points/windows/PointExportDialog.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {

using platform::Prompts;

std::optional<int> AskSheetScale(const QString& title) {
    const auto answer =
        platform::Prompts::The().Input(title, QStringLiteral("Podaj skalę arkusza mapy"), QStringLiteral("1000"));
    if (!answer) return {};
    const auto scale = platform::ReadInt(*answer);
    if (!scale) throw platform::DataError(QStringLiteral("\"%1\" nie jest liczbą całkowitą").arg(*answer));
    return scale;
}

namespace {

std::optional<QString> AskForTextFile(Session& session) { return AskFileToSave(session, QStringLiteral("txt")); }

// As many columns as there are letters, but not more than four: what follows them isn't padded.
QString PaddedLine(const QString& columns) {
    return QStringList(std::min<qsizetype>(columns.size(), 4), QStringLiteral("%12s")).join(u' ');
}

void ExportTextPoints(Session& session) {
    auto& dialog = session.The<TDlgExport>();
    auto format = dialog.Ask();
    if (!format) return;
    if (format->line.isEmpty())
        format->line = dialog.IsOwnFormat() ? PaddedLine(format->columns) : QStringLiteral("%s");
    SaveFormattedPointFile(session, *format);
}

void ExportG5Points(Session& session) {
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return;
    const auto file = AskForTextFile(session);
    if (!file) return;
    const QStringList lines = OrTell(
        FormatPoints(session.Database(), session.Setup(), points,
                     {.line = "%12s %12s %12s %12s %2s %2s %s %s", .columns = "nnxyzpai", .zeroForEmpty = true}));
    QString text;
    for (qint64 i = 0; i < lines.size(); ++i) text += platform::Format(u"%4d ", {i + 1}) + lines[i] + u'\n';
    OrTell(platform::WriteTextFile(*file, text));
}

void TellOfChanges(Session& session, const std::vector<Punkt>& points, const PointFormat& format) {
    const qsizetype code = format.columns.indexOf(u'k');
    QStringList codes, heights, lines;
    for (const Punkt& point : points) {
        if (code >= 0 && !point.kod.isEmpty() && TextInLine(format, point.kod, code) != point.kod) codes << point.Nr;
        if (!point.HasHeight() && HasZeroHeights(format)) heights << point.Nr;
    }
    if (!codes.isEmpty()) lines << NamePoints(u"W kodach punktów kropka zastąpiła znak, który rozdziela pola", codes);
    if (!heights.isEmpty()) lines << NamePoints(kZeroHeights, heights);
    if (!lines.isEmpty()) session.Mesg().warning(lines.join(u'\n'));
}

void ExportPointsBySheet(Session& session) {
    const auto scale = AskSheetScale(QStringLiteral("Eksport z podziałem na arkusze"));
    if (!scale) return;
    auto format = session.The<TDlgExport>().Ask();
    if (!format) return;
    if (format->line.isEmpty()) format->line = PaddedLine(format->columns);
    const std::vector<Punkt> points = session.The<TDlgListPkt>().ChoosePlaced();
    if (points.empty()) return;
    const auto file = AskForTextFile(session);
    if (!file) return;
    QString text;
    for (const SheetPoints& sheet : SplitBySheets(session.Setup().nr_strefy, *scale, points)) {
        format->header = QStringLiteral("Arkusz: ") + sheet.sheet;
        format->trailer.clear();
        text += OrTell(PointFileText(session.Database(), session.Setup(), sheet.points, *format));
    }
    OrTell(platform::WriteTextFile(*file, text));
    TellOfChanges(session, points, *format);
}

using Call = KnownRoutine::Call;
const KnownRoutine kKnown[] = {
    {"ExportTextPoints", [](const Call& call) { ExportTextPoints(call.session); }},
    {"SaveFormattedPointFile",
     [](const Call& call) {
         const QStringList& a = call.arguments;
         SaveFormattedPointFile(call.session, {a.value(0), a.value(1), a.value(2), a.value(3)});
     }},
    {"ExportG5Points", [](const Call& call) { ExportG5Points(call.session); }},
    {"ExportPointsBySheet", [](const Call& call) { ExportPointsBySheet(call.session); }},
};

}  // namespace

void WritePointsBySpec(Session& session, const QString& file, const PointFormat& format, QChar decimalSeparator) {
    auto& list = session.The<TDlgListPkt>();
    const std::vector<Punkt> points = HoldsPosition(format.columns) ? list.ChoosePlaced() : list.ChooseToHandOver();
    if (points.empty()) return;
    const QString text = OrTell(PointFileText(session.Database(), session.Setup(), points, format, {decimalSeparator}));
    OrTell(platform::WriteTextFile(file, text));
    TellOfChanges(session, points, format);
}

void SaveFormattedPointFile(Session& session, const PointFormat& format) {
    if (const auto file = AskForTextFile(session)) WritePointsBySpec(session, *file, format);
}

}  // namespace fieldor
