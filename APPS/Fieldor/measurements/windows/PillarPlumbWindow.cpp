// How far the points of a column lie from where its axis should be.
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"
#include "APPS/Fieldor/measurements/ColumnAxis.h"

namespace fieldor {
namespace {

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const auto axis = ColumnAxis({task.Point(1), task.Point(2), task.Point(3), task.Point(4)});
    if (!axis) return std::unexpected(axis.error());
    return TaskOutcome{{"Xs", axis->X}, {"Ys", axis->Y}};
}

TaskOutcome Deviations(const TaskValues& header, const TaskValues& row) {
    TaskOutcome deviations;
    for (const auto& [deviation, axis, value] : {std::tuple{"F1", "Xs", "X"}, {"F2", "Ys", "Y"}})
        if (const auto should = header.Number(axis), is = row.Number(value); should && is)
            deviations.push_back({deviation, *should - *is});
    return deviations;
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    TaskSketch sketch(szkic, window.Ms);
    for (const int end : {1, 2, 3, 4}) sketch.Point(end);
    sketch.Line(1, 2);
    sketch.Line(3, 4);
    platform::Table& rows = window.Dt;
    for (rows.First(); !rows.Eof(); rows.Next()) szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 0);
}

constexpr char kAxisPoint[] = "$%5s  $X=%7s $Y=%7s";

const TaskDescription kPions = {
    .window = "TFPions",
    .code = "PNS",
    .caption = "Badanie pionowości słupa",
    .menu = "&Pionowość",
    .header = {{"Punkty definiujące osie konstrukcyjne (na stropie):",
                {{"N1", "Oś 1, początek", kPoint},
                 {"N2", "Oś 1, koniec", kPoint},
                 {"N3", "Oś 2, początek", kPoint},
                 {"N4", "Oś 2, koniec", kPoint}}},
               {"Punkt Przecięcia:",
                {{.name = "Xs", .caption = "X", .readOnly = true, .computed = true},
                 {.name = "Ys", .caption = "Y", .readOnly = true, .computed = true}}}},
    .compute = Compute,
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 14},
             {"X", "X", kDist, true, 14},
             {"Y", "Y", kDist, true, 14},
             {.name = "F1", .caption = "dX", .width = 8, .computed = true},
             {.name = "F2", .caption = "dY", .width = 8, .computed = true}},
    .rowNumber = "Nr",
    .rowsKnown = true,
    .deriveRow = Deviations,
    .list = {{"N1", "Oś 1"}, {"N2", "-"}, {"N3", "Oś 2"}, {"N4", "-"}},
    .report = {{"Badanie pionowości słupa"},
               {"Oś 1"},
               {kAxisPoint, {"N1", "X1", "Y1"}},
               {kAxisPoint, {"N2", "X2", "Y2"}},
               {"Oś 2"},
               {kAxisPoint, {"N3", "X3", "Y3"}},
               {kAxisPoint, {"N4", "X4", "Y4"}},
               kReportGrid},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known(kPions);

}  // namespace
}  // namespace fieldor
