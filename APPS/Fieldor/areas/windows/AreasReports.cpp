// What the plot-area window prints.
#include "APPS/Fieldor/areas/BoundaryTable.h"
#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/windows/AreasWindow.h"
#include "APPS/Fieldor/core/geometry/Misclosure.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

using namespace Qt::StringLiterals;

namespace {

// As the register rounds it.
QString FormatAreaForUnit(int unit, double area, platform::NumberStyle style) {
    // Twice the unit gives the decimals: 0 for metres, 2 for ares, 4 for hectares, so the last
    // digit is a whole square metre in each. Any other unit gives an empty text, not a number.
    return unit >= 0 && unit <= 2 ? platform::FixedNumber(area, 2 * unit, style) : QString();
}

QString Unreadable(const QString& plot) { return QStringLiteral("Działka %1: nie można odczytać obwodnicy").arg(plot); }

}  // namespace

// An empty title field counts as "Działka". TellOtherInBase compares with that same word, so it
// also checks tasks where nobody chose a title.
QString TFPole::PlotWord() {
    const QString word = Ms[kPlotWord].Text();
    return word.isEmpty() ? QStringLiteral("Działka") : word;
}

// No area gives an empty text, which keeps it apart from a computed 0. IsAdjusted compares these
// texts, so a difference too small to be shown doesn't count there.
QString TFPole::ShownArea(const std::optional<double>& area) { return area ? FormatArea(*area) : QString(); }

// The decimals follow from the unit alone here, while ShownArea uses those set in the task. With
// hectares and 2 decimals in the task, the adjusted area has 2 and this one 4.
QString TFPole::RoundedArea() {
    const auto area = Dt[u"Area"].Number();
    return area ? FormatAreaForUnit(Scale().unit, *area, Program().Format().Style()) : QString();
}

void TFPole::WriteReport() {
    Report& report = Program().Report();
    const QString complex = Ms[kComplexNr].Text();
    // The number brings its own leading space and brackets, so that the heading has no gap at its
    // end when the complex has no name.
    report.ReportLineFmt(u"Wykaz obliczonych pól powierzchni%s",
                         {complex.isEmpty() ? QString() : QStringLiteral(" (%1)").arg(complex)});
    report.ReportLineFmt(u"Jednostka powierzchni: %s", {AreaUnitName(Scale().unit)});
    // PrintPlot takes no row: it reads the current one, which ForEachRow moves.
    ForEachRow([this] { PrintPlot(); });
    PrintComplex();
}

void TFPole::PrintPlot() {
    Report& report = Program().Report();
    const TSetup& setup = Program().Setup();
    const QString plot = Dt[u"Name"].Text();
    report.ReportLine(QStringLiteral(" "));
    report.ReportLineFmt(u"%s nr %s", {PlotWord(), plot});
    // An empty total and a 0 are treated alike: there is nothing to adjust to, so only the area
    // from the present corners is printed. PrintMapArea makes the same choice, and the two should
    // stay in step.
    if (Ms[kWholeArea].Number().value_or(0) <= 0)
        report.ReportLineFmt(u"Pole powierzchni: %s", {ShownArea(AreaNow())});
    else
        report.ReportLineFmt(u"Pole powierzchni: obliczone %s; wyrównane %s (po zaokrągleniu %s)",
                             {ShownArea(AreaNow()), ShownArea(Dt[u"Area"].Number()), RoundedArea()});
    ReportPartialPlot(Program(), plot);

    const auto boundary = FindBoundary(Program(), Dt[u"Str"].Text());
    // The areas are printed before this, so a plot with an unreadable boundary still has its
    // heading and the lines above. The boundary is dereferenced from here on, which needs this
    // return.
    if (!boundary) return report.ReportLine(AsData(Unreadable(plot) + u" (%1)"_s.arg(boundary.error())));
    if (boundary->empty()) return;
    TellLackOfCorrection(Program(), Scale(), *boundary);
    // The whole plot is converted at one place, the mean of its corners. That mean needs at least
    // one corner, which the return for an empty boundary ensures.
    if (setup.nr_strefy != kNoSystem) PrintMapArea(MeanVertexPkt(*boundary));
    report.ReportLineFmt(u"Obwód: %s", {Program().Format().FloatToStrDist(BoundaryPerimeter(setup, *boundary))});
    report.ReportLine({});
    report.ReportLine(QStringLiteral("Obwodnica:"));
    const MeasuredFrontages measured(Program(), plot);
    if (measured.IsEmpty())
        PrintBoundaryTable(Program(), *boundary);
    else
        PrintBoundaryTableWithFrontages(Program(), *boundary, measured);
}

// The areas in the map plane.
void TFPole::PrintMapArea(const PointXY& middle) {
    Report& report = Program().Report();
    const TSetup& setup = Program().Setup();
    const auto onMap = [&](double area) { return GroundToGridArea(setup, area, middle.X, middle.Y); };
    // AreaNow has no value for fewer than three corners, and such a plot goes on with 0.
    const double onGround = AreaNow().value_or(0), computed = onMap(onGround);
    if (Ms[kWholeArea].Number().value_or(0) <= 0)
        report.ReportLineFmt(u"Bez poprawki na układ: %s", {FormatArea(computed)});
    else
        report.ReportLineFmt(u"Bez poprawki na układ: obliczone %s; wyrównane %s",
                             {FormatArea(computed), FormatArea(onMap(Dt[u"Area"].Number().value_or(0)))});
    // Map minus ground, so the sign tells the direction: 1000 on the ground and 999.8 on the map
    // give -0.2.
    if (setup.nr_strefy == kSystem2000)
        report.ReportLineFmt(u"Poprawka odwzorowawcza na układ 2000 = %s", {FormatArea(computed - onGround)});
}

void TFPole::PrintComplex() {
    Report& report = Program().Report();
    const QString complex = Ms[kComplexNr].Text();
    const double given = Ms[kWholeArea].Number().value_or(0);
    std::vector<double> areas;
    QStringList withoutCorners;
    ForEachRow([&] {
        // The area comes from the corners as they lie now, not from the stored column. Each row
        // adds one entry, even if it is 0, and the names without a computed area are kept for the
        // remark below.
        const auto now = AreaNow();
        if (!now) withoutCorners << Dt[u"Name"].Text();
        areas.push_back(now.value_or(AreaToAdjust().value_or(0)));  // of the register, for a plot without a boundary
    });
    // Sum rounds each area before adding, so the total agrees with the printed figures. Without
    // decimals, 10.4 and 10.4 make 20, not 21.
    const double computed = Sum(areas);
    report.ReportLine({});
    report.ReportLine(QStringLiteral("WYKAZ PÓL W KOMPLEKSIE"));
    report.ReportLine({});
    if (!complex.isEmpty()) report.ReportLineFmt(u"Kompleks nr %s", {complex});
    if (given != 0) {
        report.ReportLineFmt(u"Pole kompleksu: obliczone %s; ewidencyjne %s",
                             {FormatArea(computed), FormatArea(given)});
        report.ReportLineFmt(u"Odchyłka dp=%s", {FormatArea(computed - given)});
        // The allowed deviation is worked out from the boundaries that can be read. Once a plot
        // enters the sum without corners, the limit no longer covers the same plots, so the
        // warning is left out.
        if (const auto [deviation, isOverLimit] = Deviation(computed - given); isOverLimit && withoutCorners.isEmpty())
            report.ReportLine(QStringLiteral("UWAGA! ") + OverLimit(deviation));
    } else {
        report.ReportLineFmt(u"Pole kompleksu obliczone: %s", {FormatArea(computed)});
    }
    if (!withoutCorners.isEmpty())
        report.ReportLine(AsData(NamePoints(
            u"Nie wszystkie pola w kompleksie obliczono z punktów. Działki z polem podanym, dawnym lub bez pola",
            withoutCorners)));
    const QString frame = QStringLiteral("+----------------------------------------------------------+");
    report.ReportLine(frame);
    report.ReportLineFmt(u"| %10s |Pow.obliczona |Pow.wyrównana |Po zaokrągleniu|", {PlotWord()});
    report.ReportLine(QStringLiteral("+------------+--------------+--------------+---------------+"));
    // Counts down to mark the last row: with three rows the value after each step is 2, 1, 0, and
    // only the third passes true.
    int left = Dt.Count();
    ForEachRow([&] {
        // The widths with their spaces fill the 12, 14, 14 and 15 dashes of the line under the
        // heading, so both must change together.
        report.ReportLineFmt(u"| %10s |%13s |%13s |%14s |",
                             {Dt[u"Name"].Text(), ShownArea(AreaNow()), ShownArea(Dt[u"Area"].Number()), RoundedArea()},
                             --left == 0);
    });
    report.ReportLine(frame);
    report.ReportLine({});
}

void TFPole::PrintWithAttributes() {
    Report& report = Program().Report();
    Points& points = Program().Points();
    const Formats& format = Program().Format();
    const QString line = QStringLiteral("|------------+--------------+--------------+------------------------|");
    QStringList unreadable;
    NeedComputed(Program());
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Wykaz działek"));
    ForEachRow([&] {
        QStringList numbers;
        // This return leaves only the current row. The other plots still get their tables, and the
        // unreadable ones are named after them.
        if (!ParseBoundaryNumbers(Program(), Dt[u"Str"].Text(), numbers)) {
            unreadable << Unreadable(Dt[u"Name"].Text());
            return;
        }
        report.ReportLine({});
        report.ReportLine(AsData(Dt[u"Name"].Text()));
        report.ReportLine(QStringLiteral("+-------------------------------------------------------------------+"));
        report.ReportLine(QStringLiteral("| NR PUNKTU  |    WSP. X    |    WSP. Y    |ZRD|BPP|STB|RZG| Operat |"));
        report.ReportLine(line);
        for (const QString& nr : numbers) {
            Punkt p;
            // FindPkt fills p before IsPlaced looks at it, so the order matters. The coordinates
            // of p are used only when both hold; otherwise their columns stay blank.
            const bool known = points.FindPkt(nr, p) && points.IsPlaced(p);
            // Read by number and not from p, so the attributes don't depend on whether the point
            // is placed.
            const auto field = [&](QStringView name) { return points.GetPktField(nr, name); };
            report.ReportLineFmt(
                u"| %10s |%13s |%13s |%3s|%3s|%3s|%3s|%8s|",
                {nr, known ? format.FloatToStrXY(p.X) : QString(), known ? format.FloatToStrXY(p.Y) : QString(),
                 field(u"ZRD"), field(u"BPP"), field(u"STB"), field(u"RZG"), field(u"Operat")});
        }
        report.ReportLine(line);
    });
    for (const QString& plot : unreadable) report.ReportLine(AsData(plot));
    TellOtherInBase();
    report.ReportEnd();
}

void TFPole::PrintBoundaryPoints() {
    NeedComputed(Program());
    // A set, because neighbouring plots share corners: a point on two boundaries is printed once.
    QSet<QString> listed;
    QString unreadable;
    ForEachRow([&] {
        QStringList numbers;
        if (!ParseBoundaryNumbers(Program(), Dt[u"Str"].Text(), numbers)) unreadable = Dt[u"Name"].Text();
        for (const QString& nr : numbers) listed << nr;
    });
    // Unlike the report with attributes, one unreadable boundary stops this one, since the list
    // would lack its points. The check stands before ReportBegin, so no report is left open. With
    // several such plots, the message names the last.
    if (!unreadable.isNull()) return Program().Mesg().error(Unreadable(unreadable));

    Report& report = Program().Report();
    const Formats& format = Program().Format();
    report.ReportBegin();
    report.ReportLine(QStringLiteral("Wykaz punktów granicznych"));
    report.ReportLine({});
    report.ReportLine(QStringLiteral("+----------------------------------------------------------+"));
    report.ReportLine(QStringLiteral("| NR PUNKTU  |    WSP. X    |    WSP. Y    |ZRD|BPP|STB|RZG|"));
    report.ReportLine(QStringLiteral("|------------+--------------+--------------+---------------|"));
    // The order of the columns sets the indexes used below: 0 is the number, 1 and 2 the
    // coordinates, 3 to 6 the attributes.
    platform::Statement& points =
        Program().Database().Sql("select Nr, X, Y, ZRD, BPP, STB, RZG from POINTS order by NrNum, Nr");
    while (points.Step()) {
        const QString nr = points.Text(0);
        // The walk goes through the table and not the set, which gives the order of the query. A
        // corner number that has no record in the table gets no line.
        if (!listed.contains(nr)) continue;
        const bool isPlaced = Program().Points().FindPlaced(nr).has_value();
        const auto coordinate = [&](int column) {
            return isPlaced ? format.FloatToStrXY(points.Number(column)) : QString();
        };
        report.ReportLineFmt(u"| %10s |%13s |%13s |%3s|%3s|%3s|%3s|", {nr, coordinate(1), coordinate(2), points.Text(3),
                                                                       points.Text(4), points.Text(5), points.Text(6)});
    }
    report.ReportLine(QStringLiteral("|------------+--------------+--------------+---------------|"));
    TellOtherInBase();
    report.ReportEnd();
}

}  // namespace fieldor
