// Where a line crosses the frame of a map sheet.
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/geodesy/sheets/MapSheets.h"
#include "APPS/Fieldor/measurements/FrameCrossing.h"

namespace fieldor {
namespace {

LineFields CuttingLine(const TaskValues& task) { return task.Line(3, 4, "F3", "F4"); }

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const auto found = CrossFrame(task.Setup(), task.Point(1), task.Point(2), CuttingLine(task));
    if (!found) return std::unexpected(found.error());
    TaskOutcome crossings{{"X5", found->front().X}, {"Y5", found->front().Y}};
    if (found->size() > 1) crossings.insert(crossings.end(), {{"H1", found->back().X}, {"H2", found->back().Y}});
    return crossings;
}

void TakeSheet(TaskWindow& window) {
    const auto name = platform::Prompts::The().Input(QStringLiteral("Obliczanie narożników"),
                                                     QStringLiteral("Podaj godło arkusza (np. 343.434.4)"));
    if (!name) return;
    const auto sheet = SheetCorners(window.Program().Setup().nr_strefy, *name);
    if (!sheet)
        return platform::Prompts::The().Tell(QStringLiteral("Niepoprawne godło"), platform::Prompts::Icon::Error);
    platform::Table& task = window.Ms;
    for (const char16_t* corner : {u"N1", u"N2"}) task[corner].Clear();
    task[u"X1"].Set(sheet->Xmax);
    task[u"Y1"].Set(sheet->Ymin);
    task[u"X2"].Set(sheet->Xmin);
    task[u"Y2"].Set(sheet->Ymax);
}

void DrawFrame(SketchCalls& szkic, platform::Table& task) {
    const char16_t* const corners[][2] = {{u"X1", u"Y1"}, {u"X1", u"Y2"}, {u"X2", u"Y2"}, {u"X2", u"Y1"}};
    for (int i = 0; i < 4; ++i) {
        const auto &from = corners[i], &to = corners[(i + 1) % 4];
        szkic.LineXY(task[from[0]], task[from[1]], task[to[0]], task[to[1]]);
    }
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& task = window.Ms;
    window.DrawPoints(szkic);
    szkic.SetPen(Qt::DotLine);
    DrawFrame(szkic, task);
    const TSetup& setup = window.Program().Setup();
    if (const auto line = LineFromFields(setup, CuttingLine(window.HeaderValues())))
        for (const auto& [x, y] : {std::pair{u"X5", u"Y5"}, std::pair{u"H1", u"H2"}})
            if (const auto X = task[x].Number(), Y = task[y].Number(); X && Y) szkic.Line(line->X, line->Y, *X, *Y);
    szkic.SetPen(Qt::SolidLine);
    TaskSketch(szkic, task).Line(4, 3);
}

const TaskDescription kPrzecRm = {
    .window = "TFPrzecRm",
    .code = "PRM",
    .caption = "Przecięcie z ramką sekcyjną",
    .menu = "&Przecięcie",
    .calcCaption = "&Oblicz",
    .header = {{"Narożniki ramki",
                {{"N1", "Lewy górny", kPoint}, {"N2", "Prawy dolny", kPoint}},
                {{"SB65", "Arkusz 65...", "Ramka mapy 65 wg. godła", TakeSheet}}},
               {"Prosta tnąca",
                {{"N3", "Pocz. prostej", kPoint},
                 {"N4", "Koniec prostej", kPoint},
                 {"F3", "Przesunięcie"},
                 {"F4", "Obrót", kAngle}}}},
    // The second crossing bears names of height columns, which this task doesn't have.
    .computed = {{"X5"}, {"Y5"}, {"H1"}, {"H2"}},
    .compute = Compute,
    .results = {{"Nr1", "Pkt przecięcia 1", "X5", "Y5"}, {"Nr2", "Pkt przecięcia 2", "H1", "H2"}},
    .noNumber = "Pusty numer punktu",
    .next = "OK, Następne przecięcie ?",
    .keep = {"X1", "Y1", "X2", "Y2", "N1", "N2"},
    .list = {{"N1", "Nar.1"}, {"N2", "Nar.2"}, {"N3", "Początek"}, {"N4", "Koniec"}},
    .report = {{"Przecięcie prostej z ramką sekcyjną"},
               {""},
               Framed("| NUMERY  PUNKTÓW |    WSP. X    |    WSP. Y    |PRZESUN./OBRÓT |",
                      {{"|Nar.1 %10s |%13s |%13s |               |", {"N1", "X1", "Y1"}},
                       {"|Nar.2 %10s |%13s |%13s |               |", {"N2", "X2", "Y2"}},
                       kReportRule,
                       {"|Pr.1  %10s |%13s |%13s |%14s |", {"N3", "X3", "Y3", "F3"}},
                       {"|Pr.2  %10s |%13s |%13s |%14s |", {"N4", "X4", "Y4", "F4"}},
                       kReportRule,
                       {"|Wynik %10s |%13s |%13s |               |", {"#Nr1", "X5", "Y5"}},
                       {"|Wynik %10s |%13s |%13s |               |", {"#Nr2", "H1", "H2"}}}),
               {""}},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kPrzecRm);

}  // namespace
}  // namespace fieldor
