// Known points as chainages and offsets from a line, to set them out.
#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "APPS/Fieldor/measurements/windows/MeasuringLineFields.h"

namespace fieldor {
namespace {

constexpr TaskResult kFoot{"Nr1", "", "F3", "F4"};
constexpr QStringView kStartChainage = u"F2";  // of the header

std::expected<TaskOutcome, QString> Check(const TaskValues& task) {
    if (const auto line = LineOfTask(task, kStartChainage); !line) return std::unexpected(line.error());
    return TaskOutcome{{"D", ComputedLength(task)}};
}

TaskOutcome Project(const TaskValues& header, const TaskValues& row) {
    const auto line = LineOfTask(header, kStartChainage);
    const auto X = row.Number("X"), Y = row.Number("Y"), H = row.Number("H");
    if (!line || !X || !Y) return {{"F1", {}}, {"F2", {}}, {"F3", {}}, {"F4", {}}, {"F5", {}}, {"F6", {}}};
    const RectangularOffset measured = OffsetOf(*line, {*X, *Y});
    const PointXY foot = PointOf(*line, {measured.chainage, 0});
    std::optional<double> footH, dH;
    if (const auto H1 = header.Number("H1"), H2 = header.Number("H2"); H1 && H2)
        footH = *H1 + (*H2 - *H1) * (measured.chainage - line->startChainage) / line->length;
    if (footH && H) dH = *footH - *H;
    return {
        {"F1", measured.chainage}, {"F2", measured.offset}, {"F3", foot.X}, {"F4", foot.Y}, {"F5", footH}, {"F6", dH}};
}

class TFRzutowanie : public TaskWindow {
public:
    TFRzutowanie(Session& session, QWidget* owner, const TaskDescription& what);
    void AskForChainages() { fieldor::AskForChainages(*this, kStartChainage); }
    void ExportToOffsets();
    void SendToTopcon();

    void SBCalcClick() override {
        TaskWindow::SBCalcClick();
        WarnOfLength(*this);
    }

protected:
    void GridEnter() override {
        TaskWindow::GridEnter();
        WarnOfLength(*this);
    }
    void DtBeforePost() override;
    void ShowColumns() override;
    void WriteReport() override;

private:
    QLabel* MsOffsetStr;
};

TFRzutowanie::TFRzutowanie(Session& session, QWidget* owner, const TaskDescription& what)
    : TaskWindow(session, owner, what), MsOffsetStr(new QLabel) {
    MsOffsetStr->setObjectName(QStringLiteral("MsOffsetStr"));
    AddLineAboveGrid().addWidget(MsOffsetStr);
}

void TFRzutowanie::ShowColumns() {
    TaskWindow::ShowColumns();
    for (const char* height : {"H1", "H2"}) ShowInput(height, IsOn("CB3D"));
    const platform::Field& start = Ms[kStartChainage];
    MsOffsetStr->setText(QStringLiteral("Off: ") + Program().Format().FieldToStrDist(start));
    MsOffsetStr->setVisible(!start.IsNull());
}

void TFRzutowanie::DtBeforePost() {
    if (ComputeRow() && IsOn("CBZrzutowane")) StorePoint(Dt, kFoot);
}

// The offsets task computes each point by its own rules, and by the reductions of today. None of them moves for it:
// they are the job's.
void TFRzutowanie::ExportToOffsets() {
    Ms.PostIfModified();
    if (Refused()) return;
    constexpr QStringView kRow[] = {u"Nr", kChainage, kOffset};
    std::vector<std::array<platform::Value, std::size(kRow)>> rows;
    ComputeIfChanged();
    ForEachRow([&] {
        if (Dt[kChainage].IsNull()) return;
        std::ranges::transform(kRow, rows.emplace_back().begin(), [&](QStringView name) { return Dt[name].Get(); });
    });
    auto& offsets = dynamic_cast<TaskWindow&>(*OpenWindow(Program(), parentWidget(), QStringLiteral("TFDomiar")));
    const auto copy = [](platform::Table& from, QStringView column, platform::Table& to, QStringView as) {
        to[as].Set(from[column].Get());
    };
    for (const QStringView column : {u"N1", u"X1", u"Y1", u"N2", u"X2", u"Y2"}) copy(Ms, column, offsets.Ms, column);
    if (Ms[kMeasuredLength].Number().value_or(0) > 0) copy(Ms, kMeasuredLength, offsets.Ms, kMeasuredLength);
    copy(Ms, kStartChainage, offsets.Ms, u"F3");
    offsets.Ms.Post();
    const platform::ControlsDisabled stillThere(offsets.Dt);
    const MessageMode collected(Program().Mesg(), TMsgType::mtWsad);
    offsets.RunAs({.asks = false}, [&] {
        for (const auto& row : rows) {
            offsets.Dt.Append();
            for (size_t i = 0; i < row.size(); ++i) offsets.Dt[kRow[i]].Set(row[i]);
            offsets.Dt.Post();
        }
    });
}

// The points with the ends of their line, from which the instrument sets them out.
void TFRzutowanie::SendToTopcon() {
    Ms.PostIfModified();
    const QString start = PktNrOf(Ms[kLineStart].Text()), end = PktNrOf(Ms[kLineEnd].Text());
    QString text;
    const auto write = [&] {
        const QString item = Dt[u"Nr"].Text();
        if (const auto X = Dt[u"X"].Number(), Y = Dt[u"Y"].Number(); X && Y)
            text += platform::Format(u"%s,%0.4f,%0.4f,%0.4f,%s,%s,%s\n",
                                     {PktNrOf(item), *X, *Y, 0.0, PktKodOf(item), start, end});
    };
    ComputeIfChanged();
    ForEachRow(write);
    if (text.isEmpty()) throw platform::DataError(QStringLiteral("Nie ma punktów do wysłania"));
    if (const auto send = KnownRoutine::Find(QStringLiteral("ExportGeneric")))
        send({Program(), this, {text + QStringLiteral("\x04\n")}});
}

void TFRzutowanie::WriteReport() {
    Report& report = Program().Report();
    const Formats& format = Program().Format();
    const TaskValues task = HeaderValues();
    report.ReportLine(QStringLiteral("Obliczenie danych do wyniesienia punktów metodą ortogonalną"));
    ReportPoint(u"Początek prostej:$%5s  $X=%10s $Y=%10s", 1);
    ReportPoint(u"Koniec prostej:  $%5s  $X=%10s $Y=%10s", 2);
    report.ReportLineFmt(u"Długość prostej ze współrzędnych: %s", {format.FloatToStrDist(ComputedLength(task))});
    if (const auto start = task.Number(kStartChainage))
        report.ReportLineFmt(u"Bieżąca punktu początkowego: %s", {format.FloatToStrDist(*start)});
    if (const auto measured = task.Positive(kMeasuredLength))
        report.ReportLineFmt(u"Długość prostej pomierzona:       %s", {format.FloatToStrDist(*measured)});
    report.ReportGrid(Dt, Grid->ReportColumns());
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    const auto line = LineOfTask(window.HeaderValues(), kStartChainage);
    if (!line) return;
    TaskSketch sketch(szkic, window.Ms);
    sketch.Line(1, 2);
    sketch.Point(1);
    sketch.Point(2);
    szkic.OpisBiezacej(line->start.X, line->start.Y, line->startChainage, line->Azimuth(), true);
    szkic.SetPen(Qt::DotLine);
    for (rows.First(); !rows.Eof(); rows.Next()) {
        if (rows[kChainage].IsNull()) continue;
        szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 0);
        TaskSketch(szkic, rows).Result(kFoot);
        DrawOffset(szkic, *line, {*rows[kChainage].Number(), *rows[kOffset].Number()});
    }
    szkic.SetPen(Qt::SolidLine);
}

const TaskDescription kRzutowanie = {
    .window = "TFRzutowanie",
    .code = "RZT",
    .caption = "Miary ortogonalne",
    .menu = "&Miary ortogonalne",
    .header = {{"Prosta", {{"N1", "Pocz. prostej", kPointXYH}, {"N2", "Koniec prostej", kPointXYH}}},
               {"",
                {{"F1", "Pom.dł.prostej:"},
                 {.name = "D", .caption = "Obliczona dł.prostej:", .readOnly = true, .computed = true}},
                {{"CBZrzutowane", "Pokaż punkty zrzutowane", "", nullptr, {"Nr1", "F3", "F4"}, false, {"Nr1"}}}},
               {"", {}, {{"CB3D", "3D", "", nullptr, {"H", "F5", "F6"}}}}},
    .stored = {{"F2"}},
    .compute = Check,
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
             {"X", "X", kDist, true, 12},
             {"Y", "Y", kDist, true, 12},
             {"H", "H", kHeight, true},
             {"F1", "Bieżąca", kDist, true},
             {"F2", "Domiar", kDist, true},
             {.name = "Nr1", .caption = "Nr rzutu", .kind = kNumber},
             {"F3", "X rzutu", kDist, true, 12},
             {"F4", "Y rzutu", kDist, true, 12},
             {"F5", "H rzutu", kHeight, true},
             {"F6", "dH", kHeight, true}},
    .computeRow = Project,
    .rowNumber = "Nr",
    .rowsKnown = true,
    .list = {{"N1", "Pkt.pocz"}, {"N2", "Pkt.końc"}},
    .buttons = {{"SBMas", "Z listy...", "Masowe przeliczenie punktów", Call<&TaskWindow::SBMas1Click>}},
    .menuItems = {{"Offsetbiezacej1", "Offset bieżącej:", "", Call<&TFRzutowanie::AskForChainages>},
                  {"WyslijdoTopcon1", "Wyślij do Topcon", "", Call<&TFRzutowanie::SendToTopcon>},
                  {"Eksportdodomiarow1", "&Eksport do domiarów", "", Call<&TFRzutowanie::ExportToOffsets>}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<TFRzutowanie>(kRzutowanie);

}  // namespace
}  // namespace fieldor
