#include "APPS/Fieldor/areas/routes/windows/RouteBase.h"

#include "APPS/Fieldor/areas/routes/windows/SteppedWindow.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

std::expected<RouteBase, QString> RouteBaseOf(const TaskValues& task) {
    const auto first = task.Point(1), second = task.Point(2);
    if (!first || !second) return std::unexpected(QStringLiteral("Za mało danych"));
    const double onMap = DistXY(first->X, first->Y, second->X, second->Y);
    if (onMap == 0) return std::unexpected(QStringLiteral("Punkty osnowy pokrywają się"));
    return RouteBase{*first, *second, GroundDistXY(task.Setup(), first->X, first->Y, second->X, second->Y), onMap};
}

std::expected<TaskOutcome, QString> CheckArc(const TaskValues& task) {
    const auto base = RouteBaseOf(task);
    if (!base) return std::unexpected(base.error());
    return TaskOutcome{{"R", base->length}};
}

std::expected<TaskOutcome, QString> CheckClothoid(const TaskValues& task) {
    if (!task.Positive("F1") || !task.Positive("F2")) return std::unexpected(QStringLiteral("Za mało danych"));
    if (const auto base = RouteBaseOf(task); !base) return std::unexpected(base.error());
    return TaskOutcome();
}

std::optional<AlignmentElement> ClothoidOf(const TaskValues& task) {
    if (!CheckClothoid(task)) return {};
    const PointXY start = *task.Point(1), ahead = *task.Point(2);
    const auto onMap = [&](const char* column) {
        return GroundToGridDist(task.Setup(), *task.Number(column), start.X, start.Y);
    };
    return AlignmentElement::Clothoid(start, ahead, onMap("F1"), onMap("F2"), TurnOf(task));
}

// None that the task has set out there itself.
static QString KnownPointAt(platform::Table& task, PointXY place) {
    platform::Query point(task.Data(),
                          "select Nr from POINTS where max(abs(X - :X), abs(Y - :Y)) < 0.05 and not exists "
                          "(select 1 from DETAIL join MASTER on MASTER.ID = DETAIL.Master where MASTER.ID = :task "
                          "and MASTER.Type = 'KLO' and instr(DETAIL.Nr || ',', POINTS.Nr || ',') = 1)");
    point.Bind("X", place.X).Bind("Y", place.Y).Bind("task", task.Id()).Open();
    return point.Eof() ? QString() : point.Text(u"Nr");
}

QString DoubtAboutClothoid(TaskWindow& window) {
    const TaskValues task = window.HeaderValues();
    const PointXY start = *task.Point(1);
    const auto tangent = AlignmentElement::Straight(start, *task.Point(2));
    const double length = GroundToGridDist(task.Setup(), *task.Number("F1"), start.X, start.Y);
    const PointXY end = ClothoidOf(task)->PointAt({length, 0});
    const auto [along, right] = tangent.Project(end);
    const QString known = KnownPointAt(window.Ms, tangent.PointAt({along, -right}));
    if (known.isEmpty() || !KnownPointAt(window.Ms, end).isEmpty()) return {};
    return QStringLiteral("W drugą stronę klotoida kończy się w punkcie %1. Sprawdź zwrot").arg(known);
}

std::vector<TaskReportLine> ClothoidReport(const char* title) {
    return {{title},
            {"Początek klotoidy:$%5s  $X=%7s $Y=%7s", {"N1", "X1", "Y1"}},
            {"Kierunek stycznej:$%5s  $X=%7s $Y=%7s", {"N2", "X2", "Y2"}},
            {"Promień krzywizny w końcu klotoidy:  %s", {"F2"}},
            {"Długość klotoidy:  %s", {"F1"}},
            {.text = "Zwrot klotoidy: w lewo od stycznej", .when = TurnsLeft},
            {.text = "Zwrot klotoidy: w prawo od stycznej", .when = TurnsRight},
            {.text = "Kilometraż początku klotoidy: %s", .columns = {"F4"}, .when = HasStartChainage<'4'>},
            {"Domiary są dodatnie w prawo, patrząc od początku klotoidy ku łukowi"},  // also against the route
            kReportGrid};
}

void DrawPoints(SketchCalls& szkic, TaskWindow& window, int typeOfFirst) {
    platform::Table& rows = window.Dt;
    TaskSketch sketch(szkic, window.Ms);
    sketch.Point(1, typeOfFirst);
    sketch.Point(2);
    for (rows.First(); !rows.Eof(); rows.Next()) szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 0);
}

void DrawArc(SketchCalls& szkic, TaskWindow& window) {
    if (const auto base = RouteBaseOf(window.HeaderValues())) {
        szkic.SetPen(Qt::DotLine);
        szkic.Okrag(base->first.X, base->first.Y, base->planeLength);
        szkic.SetPen(Qt::SolidLine);
    }
    DrawPoints(szkic, window, 0);
}

void DrawClothoid(SketchCalls& szkic, TaskWindow& window) {
    szkic.SetPen(Qt::DotLine);
    TaskSketch(szkic, window.Ms).Line(1, 2);
    szkic.SetPen(Qt::SolidLine);
    DrawPoints(szkic, window, 1);
}

}  // namespace fieldor
