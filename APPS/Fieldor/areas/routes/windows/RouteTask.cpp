#include "APPS/Fieldor/areas/routes/windows/RouteTask.h"

#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

std::expected<RouteCurve, QString> CurveOf(const TaskValues& task) {
    const auto before = task.Point(1), vertex = task.Point(2), after = task.Point(3);
    const double radius = task.OrZero("F1"), clothoid = task.OrZero("F2");
    const bool unequal = HasUnequalClothoids(task);
    const double clothoid2 = unequal ? task.OrZero("F5") : clothoid;
    if (!before || !vertex || !after || radius <= 0 || clothoid < 0 || clothoid2 < 0 ||
        (unequal && !task.Positive("H4")))
        return std::unexpected(QStringLiteral("Za mało danych"));
    const auto meet = [](PointXY a, PointXY b) { return DistXY(a.X, a.Y, b.X, b.Y) == 0; };
    if (meet(*before, *vertex) || meet(*before, *after) || meet(*after, *vertex))
        return std::unexpected(QStringLiteral("Punkty osnowy pokrywają się"));
    return RouteCurve{.before = *before,
                      .vertex = *vertex,
                      .after = *after,
                      .radius = radius,
                      .clothoid1 = clothoid,
                      .clothoid2 = clothoid2,
                      .arc = unequal ? task.Number("H4") : std::nullopt,
                      .scale = GroundToGridDist(task.Setup(), 1, vertex->X, vertex->Y)};
}

std::expected<RouteAxis, QString> AxisOf(const TaskValues& task) {
    const QString where = QStringLiteral(" (w wierzchołku [%1])").arg(task.Text("N2"));
    const auto curve = CurveOf(task);
    if (!curve) return std::unexpected(curve.error() + where);
    auto axis = RouteAxis::Past(*curve, task.OrZero("F3"));
    if (!axis) return std::unexpected(axis.error() + where);
    return axis;
}

bool HasCurve(const TaskValues& task) { return task.OrZero("F1") != 0 || task.OrZero("F2") != 0; }

double ChainageFrom(double chainage, const TaskValues& task) {
    const auto before = task.Point(1), vertex = task.Point(2);
    const bool bends = !HasCurve(task) && before && vertex;
    return bends ? chainage + DistXY(before->X, before->Y, vertex->X, vertex->Y) : chainage;
}

std::optional<double> ChainageOfVertex(const TaskValues& task) {
    if (!HasCurve(task)) return task.Number("F3");
    const auto axis = AxisOf(task);
    if (!axis) return {};
    const PointXY vertex = *task.Point(2), after = *task.Point(3);
    return axis->End() - DistXY(vertex.X, vertex.Y, after.X, after.Y);
}

namespace {

constexpr char kFrame[] = "+------------------------------------------------------------------------+";

void PrintMainPoints(Session& session, const TaskValues& task, const RouteAxis& axis) {
    Report& report = session.Report();
    const Formats& format = session.Format();
    const MainPoints& p = axis.Points();
    const PointXY start = *task.Point(1), vertex = *task.Point(2), end = *task.Point(3);
    const auto startOf = [&](RoutePart part) { return axis.StartOf(part); };
    const double toVertex = startOf(RoutePart::Straight1) + DistXY(start.X, start.Y, vertex.X, vertex.Y);
    const struct {
        const char16_t* text;
        const char* number;
        PointXY point;
        std::optional<double> chainage;
    } rows[] = {
        {u"|Początek trasy  %10s |%13s |%13s |%13s |", "N1", start, startOf(RoutePart::Straight1)},
        {u"|Wierzchołek     %10s |%13s |%13s |%13s |", "N2", vertex, toVertex},
        {u"|Koniec trasy    %10s |%13s |%13s |%13s |", "N3", end, axis.End()},
        {u"|Środek okręgu S %10s |%13s |%13s |%13s |", "Nr1", p.centre, {}},
        {u"|Pocz.klotoidy O1%10s |%13s |%13s |%13s |", "Nr2", p.clothoidStart, startOf(RoutePart::Clothoid1)},
        {u"|Początek łuku P1%10s |%13s |%13s |%13s |", "Nr3", p.arcStart, startOf(RoutePart::Arc)},
        {u"|Środek łuku   Sł%10s |%13s |%13s |%13s |", nullptr, p.arcMiddle, startOf(RoutePart::Arc) + p.arcLength / 2},
        {u"|Koniec łuku   P2%10s |%13s |%13s |%13s |", "Nr4", p.arcEnd, startOf(RoutePart::Clothoid2)},
        {u"|Koniec klot.  O2%10s |%13s |%13s |%13s |", "Nr5", p.clothoidEnd, startOf(RoutePart::Straight2)},
    };
    report.ReportLine(QString::fromLatin1(kFrame));
    report.ReportLine(QStringLiteral("| NUMERY  PUNKTÓW           |    WSP. X    |    WSP. Y    |  KILOMETRAŻ  |"));
    report.ReportLine(QStringLiteral("+---------------------------+--------------+--------------+--------------|"));
    for (const auto& row : rows)
        report.ReportLineFmt(
            row.text,
            {row.number ? PktNrOf(task.Text(row.number)) : QString(), format.FloatToStrXY(row.point.X),
             format.FloatToStrXY(row.point.Y), row.chainage ? format.FloatToStrDist(*row.chainage) : QString()},
            &row == std::end(rows) - 1);
    report.ReportLine(QString::fromLatin1(kFrame));
}

}  // namespace

void PrintArcReport(Session& session, const TaskValues& task) {
    Report& report = session.Report();
    const Formats format(task.Setup());
    const auto length = [&](QStringView text, double value) {
        report.ReportLineFmt(text, {format.FloatToStrDist(value)});
    };
    report.ReportLine({});
    report.ReportLineFmt(u"Łuk [%s] - [%s] - [%s]", {task.Text("N1"), task.Text("N2"), task.Text("N3")});
    length(u"Promień łuku:    $%s", task.OrZero("F1"));
    length(u"Długość klotoidy:$%s", task.OrZero("F2"));
    if (HasUnequalClothoids(task)) {
        length(u"Długość klotoidy 2:$%s", task.OrZero("F5"));
        length(u"Długość łuku kołowego:$%s", task.OrZero("H4"));
    }
    if (!task.Positive("F1")) return;
    const auto axis = AxisOf(task);
    if (!axis) return report.ReportLine(axis.error());
    const MainPoints& p = axis->Points();
    const PointXY vertex = *task.Point(2);
    report.ReportLineFmt(u"Kąt zwrotu      :$%s", {format.FloatToStrAngle(p.deflection)});
    length(u"Długość łuku kołowego: %s", p.arcLength);
    length(u"Długość strzałki: %s", DistXY(vertex.X, vertex.Y, p.centre.X, p.centre.Y) - p.radius);
    PrintMainPoints(session, task, *axis);
}

}  // namespace fieldor
