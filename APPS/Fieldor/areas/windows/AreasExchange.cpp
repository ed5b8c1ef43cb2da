// How the plots of a complex leave for files and come from them.
#include <QCheckBox>
#include <QMenu>
#include <QToolButton>
#include <ranges>

#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/exchange/ImportedCorners.h"
#include "APPS/Fieldor/areas/windows/AreasWindow.h"
#include "APPS/Fieldor/core/pointlist/AllPoints.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Counted.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/RowContents.h"
#include "APPS/Fieldor/exchange/points/RegisterPoints.h"
#include "APPS/Fieldor/exchange/points/windows/EwmapaExportDialog.h"
#include "APPS/Fieldor/measurements/NearPoints.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using namespace Qt::StringLiterals;
using platform::Stepping;
using platform::TextReader;
using platform::Value;

namespace {

const QString kImporting = u"Import działek"_s;

// These end the command quietly when the user cancels.
QString Chosen(const std::optional<QString>& file) {
    if (!file) throw platform::Abort();
    return *file;
}

TextReader Opened(const QString& path) {
    auto file = TextReader::Open(path);
    if (!file) throw platform::DataError(file.error().Message());
    return std::move(*file);
}

TextReader AskTextFile(Session& session) { return Opened(Chosen(AskFileToOpen(session))); }

void WriteExport(const QString& path, const QString& text) {
    if (const auto written = platform::WriteTextFile(path, text); !written) throw platform::DataError(written.error());
}

void ExportPlots(Session& session, const QString& path, const OutlinedPlots& plots,
                 const std::function<QString(const OutlinedPlots&)>& text) {
    WriteExport(path, text(plots));
    QStringList numbers;
    for (const OutlinedPlot& plot : plots) numbers << plot.nr;
    WarnOfExportedPartialPlots(session, numbers);
}

// Longer numbers keep their end, which tells neighbours apart.
QString PlotNr(const QString& written, QStringList& remarks) {
    const QString nr = written.right(kKeySize);
    if (nr != written) remarks << u"Numer działki %1 skrócono do %2"_s.arg(written, nr);
    return nr;
}

QString OuterRingOnly(const FilePlot& plot) {
    return u"Działka %1 ma enklawę, łuk lub kilka części. Wczytano tylko punkty obwodnicy zewnętrznej: pole "
           "obliczone z nich nie jest polem działki"_s.arg(plot.nr);
}

void TellEnd(TMesg& mesg, const PlotFile& file, const QStringList& remarks) {
    if (!remarks.isEmpty()) {
        const MessageMode collecting(mesg, TMsgType::mtWsad);
        for (const QString& remark : remarks) mesg.warning(remark);
    }
    if (file.error) return mesg.error(file.error->Message());
    if (file.plots.empty()) mesg.warning(u"Nie znaleziono działek w pliku"_s);
}

// Returns how many it has stored.
int ImportEwmapaTextPoints(Session& session, const QString& path) {
    TextReader reader = Opened(path);
    const PointFile file = ReadEwmapaPoints(reader);
    const StoredPoints stored = StorePoints(session.Points(), file.points);
    if (!stored.remarks.empty()) {
        const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
        for (const platform::ReadError& remark : stored.remarks) session.Mesg().warning(remark.Message());
    }
    for (const platform::ReadError& error : file.errors) session.Mesg().error(error.Message());
    return stored.count;
}

const KnownRoutine kEwmapaPoints("ImportEwmapaTextPoints", [](const KnownRoutine::Call& call) -> std::optional<int> {
    return ImportEwmapaTextPoints(call.session, call.arguments.last());
});

// The points of the job by where they lie.
class PointsByPlace {
public:
    explicit PointsByPlace(platform::Database& job) : fPoints(AllPoints(job)), fNear(fPoints, 2 * kSame) {}

    // Empty: none.
    QString FindPointNrByXY(double X, double Y) const {
        for (const size_t i : fNear.Around(X, Y))
            if (std::abs(fPoints[i].X - X) < kSame && std::abs(fPoints[i].Y - Y) < kSame) return fPoints[i].Nr;
        return {};
    }

private:
    static constexpr double kSame = 0.001;
    const std::vector<Punkt> fPoints;
    const NearPoints fNear;
};

}  // namespace

void TFPole::MakeExchangeMenus() {
    struct Item {
        const char *name, *caption;
        void (TFPole::*run)();
    };
    const auto menu = [this](const char* button, std::initializer_list<Item> items) {
        auto* popup = new QMenu(this);
        for (const Item& item : items)
            if (item.run)
                platform::AddItem(*popup, QString::fromLatin1(item.name), QString::fromUtf8(item.caption), {},
                                  [this, run = item.run] { (this->*run)(); });
            else
                popup->addSeparator();
        auto* opens = findChild<QToolButton*>(QString::fromLatin1(button));
        opens->setMenu(popup);
        opens->setPopupMode(QToolButton::InstantPopup);
    };
    menu("RxSpeedButton1", {{"EksportEWmapa2", "Eksport EWMAPA", &TFPole::EksportEWmapa1Click},
                            {"EksportPOLAEwmapa1", "Eksport Ewmapa POLA", &TFPole::EksportPOLAEwmapa1Click},
                            {"EksportDXF2", "Eksport DXF", &TFPole::EksportDXF1Click},
                            {"EksportSWDE1", "Eksport SWDE", &TFPole::EksportSWDE1Click},
                            {"EksportCSV1", "Eksport CSV (Excel)", &TFPole::EksportCSV1Click}});
    menu("RxSpeedButton2", {{"ImportEWMAPApunty1", "Import EWMAPA punkty", &TFPole::ImportEWMAPApunty1Click},
                            {"ImportEWMAAP1", "Import EWMAPA działki", &TFPole::ImportEWMAAP1Click},
                            {"ImportEWAobwodnice1", "Import EWA obwodnice", &TFPole::ImportEWAobwodnice1Click},
                            {"ImportSWDEdziaki1", "Import SWDE działki", &TFPole::ImportSWDEdziaki1Click},
                            {"ImportGMLdziaki1", "Import GML działki", &TFPole::ImportGMLdziaki1Click},
                            {"ImportGIVdziaki1", "Import GIV działki", &TFPole::ImportGIVdziaki1Click},
                            {},
                            {"PorwnaniezSWDE1", "Porównanie z danymi z SWDE", &TFPole::PorwnaniezSWDE1Click}});
}

// --- exports

OutlinedPlots TFPole::Outlined() {
    NeedComputed(Program());
    ComputeIfChanged();
    OutlinedPlots plots;
    QStringList others;
    ForEachRow([&] {
        const QString nr = Dt[u"Name"].Text();
        if (const auto boundary = FindBoundary(Program(), Dt[u"Str"].Text()); boundary && !boundary->empty())
            plots.push_back({nr, *boundary});
        else
            others << nr;
    });
    if (plots.empty()) throw platform::DataError(u"Żadna działka nie ma obwodnicy, pliku nie zapisano"_s);
    if (!others.isEmpty())
        Program().Mesg().warning(u"W pliku nie będzie działek bez obwodnicy lub jej punktów: "_s +
                                 others.join(u", "_s));
    TellOtherInBase();
    return plots;
}

void TFPole::EksportSWDE1Click() {
    const QString path = Chosen(AskFileToSave(Program()));
    ExportPlots(Program(), path, Outlined(), SwdePlotsText);
}

void TFPole::EksportCSV1Click() {
    const QString path = Chosen(AskFileToSave(Program(), u"csv"_s));
    ExportPlots(Program(), path, Outlined(),
                [this](const OutlinedPlots& plots) { return CsvPlotsText(plots, Program().Points()); });
}

void TFPole::EksportDXF1Click() {
    const QString path = Chosen(AskFileToSave(Program(), u"dxf"_s));
    ExportPlots(Program(), path, Outlined(), DxfPlotsText);
}

void TFPole::EksportEWmapa1Click() {
    auto& dialog = Program().The<TDlgExportEwmapa>();
    const auto format = dialog.Ask();
    if (!format) return;
    const QString path = Chosen(AskFileToSave(Program()));
    // Readers know the second pair of coordinates by its decimal point.
    const int decimals = std::max(Program().Setup().ndig, 1);
    ExportPlots(Program(), path, Outlined(), [&](const OutlinedPlots& plots) {
        return EwmapaPlotsText(plots, dialog.PlotPrefix(), *format, decimals);
    });
}

void TFPole::EksportPOLAEwmapa1Click() {
    const QString path = Chosen(AskFileToSave(Program()));
    QString text;
    QStringList computed;  // an area that came from the register is the whole plot's
    ComputeIfChanged();
    ForEachRow([&] {
        if (!Dt[u"AreaCalc"].IsNull()) computed << Dt[u"Name"].Text();
        const auto area = Dt[u"Area"].Number();
        text += Dt[u"Name"].Text() + u' ' + (area ? platform::FixedNumber(*area, Scale().decimals) : QString()) + u'\n';
    });
    WriteExport(path, text);
    TellOtherInBase();
    TellOtherSum();
    WarnOfExportedPartialPlots(Program(), computed);
}

void TFPole::PorwnaniezSWDE1Click() {
    const QString kRule = u"+------------------------------------------------------------+"_s;
    constexpr const char* kAttributes[] = {"ZRD", "BPP", "STB", "RZG"};
    TextReader reader = AskTextFile(Program());
    const PointFile file = ReadSwdePoints(reader, Identifiers::Short);
    const MessageMode collecting(Program().Mesg(), TMsgType::mtWsad);
    for (const platform::ReadError& error : file.errors) Program().Mesg().error(error.Message());
    QHash<QString, const PointLine*> old;
    QSet<QString> ambiguous;  // numbers of two districts that end alike
    for (const PointLine& point : file.points | std::views::reverse) {
        const PointLine*& known = old[point.point.Nr];
        if (known && LieApart(known->point, point.point)) ambiguous << point.point.Nr;
        known = &point;
    }
    if (old.isEmpty()) Program().Mesg().warning(u"Nie znaleziono punktów w pliku"_s);
    QStringList doubtful;

    Report& report = Program().Report();
    const auto print = [&](const Punkt& point, const QString& state, const auto& attribute) {
        const Formats& format = Program().Format();
        QString line = ReportFormat(u"| %10s |%13s |%13s |",
                                    {point.Nr, format.FloatToStrXY(point.X), format.FloatToStrXY(point.Y)});
        for (const char* column : kAttributes) line += ReportFormat(u"%3s|", {attribute(column)});
        report.ReportLine(line + state + u'|');
    };
    const auto printBoth = [&](const Punkt& now) {
        print(now, u"N"_s,
              [&](const char* column) { return Program().Points().GetPktField(now.Nr, QString::fromLatin1(column)); });
        const QString nr = AfterLastDot(now.Nr);
        if (ambiguous.contains(nr) && !doubtful.contains(now.Nr)) doubtful << now.Nr;
        if (const PointLine* before = old.value(nr))
            print(before->point, u"S"_s, [&](const char* column) {
                const auto found =
                    std::ranges::find_if(before->others, [&](const auto& o) { return qstrcmp(o.first, column) == 0; });
                return found == before->others.end() ? QString() : found->second;
            });
    };
    report.ReportBegin();
    report.ReportLine(u"Porównanie punktów granicznych, stan nowy (N) i stary (S)"_s);
    ForEachRow([&] {
        report.ReportLineFmt(u"Działka nr: %s", {Dt[u"Name"].Text()});
        report.ReportLine(kRule);
        report.ReportLine(u"| Nr punktu  |       X      |       Y      |ZRD|BPP|STB|RZG| |"_s);
        report.ReportLine(kRule);
        if (const auto boundary = FindBoundary(Program(), Dt[u"Str"].Text()))
            std::ranges::for_each(*boundary, printBoth);
        report.ReportLine(kRule);
    });
    TellOtherInBase();
    report.ReportEnd();
    Program().Mesg().warning(u"Plik ma pod tym samym numerem punkty w różnych miejscach, porównano pierwszy z nich",
                             doubtful);
}

// --- imports

void TFPole::BeginImport() {
    Dt.Cancel();
    KeepUnit();
    if (Ms.state() != platform::Table::State::Browse) Ms.Post();
}

// Past the events of typing, which would compute the area and look into the plot base.
void TFPole::AddPlotRow(const TDzialka& plot, bool isComputed) {
    const Value area = plot.pole > 0 ? Value(Scale().InUnit(plot.pole)) : Value();
    AddRow(Dt.Data(), Dt.Name(),
           {{u"Master"_s, Ms.Id()},
            {u"Name"_s, plot.nr},
            {u"Str"_s, plot.all ? plot.obwodnica : PlotReferenceText(plot.nr)},
            {u"Area"_s, area},
            {u"AreaCalc"_s, isComputed ? area : Value()}});
}

// A boundary that a row can't hold goes into the plot base whether the box is ticked or not.
void TFPole::AddDescribedPlot(TDzialka plot) {
    plot.all = plot.obwodnica.size() <= kLongestBoundary;
    const bool isStored = (!plot.all || AutoSave->isChecked()) && SavePlotRecord(Program(), plot, CurrentRun());
    if (!plot.all && !isStored) plot.all = true, plot.obwodnica.clear();
    AddPlotRow(plot, false);
}

// Into the job's points, its plot base and this task. A plot is stored whole or not at all.
void TFPole::ImportPlots(const PlotFile& file, const std::function<bool(const QString& message)>& goesOnWithout) {
    const platform::KeptRow here(Dt);
    BeginImport();
    ImportedCorners corners(Program().Points(), Program().Setup());
    QStringList remarks;
    const QString brokenOff = RunImport(Program().Points(), [&] {
        for (const FilePlot& plot : Stepping(kImporting, file.plots)) {
            std::vector<Punkt> boundary;
            std::optional<QString> missing;
            for (auto corner = plot.corners.begin(); corner != plot.corners.end() && !missing; ++corner)
                if (const auto point = corners.Store(*corner))
                    boundary.push_back(*point);
                else
                    missing = corners.Missing(*corner);
            const QString nr = PlotNr(StripSpaces(plot.nr), remarks);
            if (missing && goesOnWithout && !goesOnWithout(u"Brak punktu "_s + *missing)) break;
            if (nr.isEmpty() || (missing && goesOnWithout)) continue;
            if (missing || !plot.lacks.isEmpty()) {
                remarks << u"Pominięto działkę %1. Brak punktu %2"_s.arg(nr, missing.value_or(plot.lacks));
                continue;
            }
            const auto former = FindPlotByNumber(Program(), nr);
            if (boundary.size() < 3 ||
                !SavePlotBoundary(Program(), nr, boundary, BoundaryArea(Program().Setup(), boundary)))
                continue;
            AutoSave->setChecked(true);
            AddPlotRow(*FindPlotByNumber(Program(), nr), true);
            if (const QString lost = LostGiven(former); !lost.isEmpty()) remarks << lost;
            if (!plot.isPartial) continue;  // a mark stays: some of these formats can't tell of a hole
            MarkPartialPlot(Program(), nr, true);
            remarks << OuterRingOnly(plot);
        }
    });
    if (!brokenOff.isEmpty()) remarks.prepend(brokenOff);
    TellEnd(Program().Mesg(), file, remarks);
}

void TFPole::ImportSWDEdziaki1Click() {
    TextReader file = AskTextFile(Program());
    ImportPlots(ReadSwdePlots(file));
}

void TFPole::ImportEWMAPApunty1Click() {
    const int count = ImportEwmapaTextPoints(Program(), Chosen(AskFileToOpen(Program())));
    Program().Mesg().msg(u"Wczytano "_s + Counted(count, kPoints));
}

void TFPole::ImportEWMAAP1Click() {
    TextReader file = AskTextFile(Program());
    ImportPlots(ReadEwmapaPlots(file), [this](const QString& message) { return !Program().Mesg().errorAsk(message); });
}

void TFPole::ImportEWAobwodnice1Click() { ImportEwaBoundaries(Chosen(AskFileToOpen(Program()))); }

void TFPole::ImportEwaBoundaries(const QString& path) {
    TextReader reader = Opened(path);
    const auto file = ReadEwaBoundaries(reader);
    if (!file) return Program().Mesg().error(u"To nie jest plik obwodnic w formacie EWA"_s);
    ImportPlots(*file, [this](const QString& message) {
        Program().Mesg().error(message);
        return false;
    });
}

void TFPole::ImportEWA1Click() {
    TextReader reader = AskTextFile(Program());
    const auto file = ReadEwaBoundaries(reader);
    if (!file) return Program().Mesg().error(u"To nie jest plik obwodnic"_s);
    SBNowyClick();
    Ms[kComplexNr].Set(file->name.left(kKeySize));
    const platform::KeptRow here(Dt);
    BeginImport();
    QStringList remarks;
    for (const FilePlot& plot : Stepping(kImporting, file->plots)) {
        QString description;
        for (const PointLine& corner : plot.corners) description += corner.point.Nr + u' ';
        AddDescribedPlot({PlotNr(plot.nr.trimmed(), remarks), description});
    }
    TellEnd(Program().Mesg(), *file, remarks);
}

void TFPole::ImportGIVdziaki1Click() {
    TextReader reader = AskTextFile(Program());
    auto file = ReadTangoPlots(reader);
    if (!file) return Program().Mesg().error(u"To nie jest plik w formacie TANGO"_s);
    const PointsByPlace known(Program().Database());
    for (FilePlot& plot : file->plots)
        for (PointLine& corner : plot.corners) {
            Punkt& point = corner.point;
            if (point.Nr.isEmpty())
                corner.hasCoordinates = (point.Nr = known.FindPointNrByXY(point.X, point.Y)).isEmpty();
        }
    ImportPlots(*file);
}

void TFPole::ImportGMLdziaki1Click() {
    const auto document = platform::LoadXml(Chosen(AskFileToOpen(Program())));
    if (!document) throw platform::DataError(document.error().Message());
    const auto file = ReadGmlPlots(*document);
    if (!file) return Program().Mesg().error(u"To nie jest zbiór obiektów GML"_s);
    const platform::KeptRow here(Dt);
    BeginImport();
    const PointsByPlace known(Program().Database());
    QStringList remarks;
    const auto isEastFirst = [&](const PointLine& corner) {
        return !known.FindPointNrByXY(corner.point.Y, corner.point.X).isEmpty();
    };
    const auto numberOf = [&](const Punkt& at) {
        const QString nr = known.FindPointNrByXY(at.X, at.Y);
        if (!nr.isEmpty()) return nr;
        remarks << u"Brak w bazie punktu o wsp. %1 %2"_s.arg(platform::GeneralNumber(at.X),
                                                             platform::GeneralNumber(at.Y));
        return NumberOfPlace(at);  // without it the other corners would give a false area
    };
    for (const FilePlot& plot : Stepping(kImporting, file->plots)) {
        const bool isTurned = std::ranges::any_of(plot.corners, isEastFirst);
        QString description;
        for (const PointLine& corner : plot.corners)
            description += numberOf(isTurned ? Punkt{.X = corner.point.Y, .Y = corner.point.X} : corner.point) + u' ';
        const TDzialka described{.nr = PlotNr(StripSpaces(plot.nr), remarks),
                                 .obwodnica = description,
                                 .pole = plot.area.value_or(0),
                                 .given = true};
        AddDescribedPlot(described);
        if (plot.isPartial) {
            // The plot base keeps the mark, whether the box is ticked or not.
            if (!FindPlotByNumber(Program(), described.nr)) SavePlotRecord(Program(), described, CurrentRun());
            remarks << OuterRingOnly(plot);
        }
        MarkPartialPlot(Program(), described.nr, plot.isPartial);
    }
    TellEnd(Program().Mesg(), *file, remarks);
}

}  // namespace fieldor
