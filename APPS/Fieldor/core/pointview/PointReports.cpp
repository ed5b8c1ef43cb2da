#include "APPS/Fieldor/core/pointview/PointReports.h"

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/PointTexts.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "PLATFORM/system/Progress.h"

namespace fieldor {
namespace {

const QString kTitle = QStringLiteral("Wykaz współrzędnych punktów");

struct Known {
    QString nr;
    PointTexts texts{};
    double h = 0, h2 = 0;
};

// Of a point that is not in view only the number is known.
std::vector<Known> LookUp(const Formats& format, platform::Table& view, std::span<const Punkt> points) {
    const platform::ControlsDisabled still(view);
    const platform::KeptRow row(view);
    platform::Progress progress(kTitle, std::ssize(points));
    std::vector<Known> known;
    for (const Punkt& point : points) {
        progress.Step();
        known.push_back({point.Nr});
        if (!view.FindKey({{u"NrNum", PktNrNum(point.Nr)}, {u"Nr", point.Nr}})) continue;
        const Punkt shown = CurrentPoint(view);
        known.back() = {point.Nr, {format, shown}, shown.H, view[u"H2"].Number().value_or(0)};
    }
    return known;
}

}  // namespace

void ReportInTwoColumns(Report& report, const Formats& format, platform::Table& view, std::span<const Punkt> points,
                        bool withHeights) {
    const std::vector<Known> known = LookUp(format, view, points);
    const QString frame = u'+' + QString(withHeights ? 87 : 77, u'-') + u'+';
    report.ReportBegin();
    report.ReportLine(kTitle);
    report.ReportLine(frame);
    report.ReportLine(
        withHeights
            ? QStringLiteral(
                  "|   Nr   |      X     |      Y     |   H    |   Nr   |      X     |      Y     |   H    |")
            : QStringLiteral("|     Nr     |      X     |      Y     |     Nr     |      X     |      Y     |"));
    report.ReportLine(frame);
    platform::Progress progress(kTitle, (std::ssize(known) + 1) / 2);
    for (size_t i = 0; i < known.size(); i += 2) {
        progress.Step();
        const Known a = known[i], b = i + 1 < known.size() ? known[i + 1] : Known();
        if (withHeights)
            report.ReportLineFmt(u"|%8s|%12s|%12s|%8s|%8s|%12s|%12s|%8s|",
                                 {a.nr, a.texts.X, a.texts.Y, a.texts.H, b.nr, b.texts.X, b.texts.Y, b.texts.H});
        else
            report.ReportLineFmt(u"|%12s|%12s|%12s|%12s|%12s|%12s|",
                                 {a.nr, a.texts.X, a.texts.Y, b.nr, b.texts.X, b.texts.Y});
    }
    report.ReportLine(frame);
    report.ReportEnd();
}

void ReportHeightDifferences(Report& report, const Formats& format, platform::Table& view,
                             std::span<const Punkt> points) {
    const std::vector<Known> known = LookUp(format, view, points);
    const QString frame = u'+' + QString(47, u'-') + u'+';
    report.ReportBegin();
    for (const QString& line : {QStringLiteral("Raport dH"), frame,
                                QStringLiteral("|   Nr   |      H1    |      H2    |    H2-H1   |"), frame})
        report.ReportLine(line);
    platform::Progress progress(kTitle, std::ssize(known));
    for (const Known& p : known) {
        progress.Step();
        const auto text = [&](bool isKnown, double h) { return isKnown ? format.FloatToStrH(h) : QString(); };
        report.ReportLineFmt(u"|%8s|%12s|%12s|%12s|",
                             {p.nr, p.texts.H, text(p.h2 != 0, p.h2), text(p.h != 0 && p.h2 != 0, p.h2 - p.h)});
    }
    report.ReportLine(frame);
    report.ReportEnd();
}

// --- the form

namespace {

constexpr int kLastRow = 20;
constexpr char16_t kEmptyRow[] = u"|    |      |      | %12s|%12s|%12s|               |          |";
const QString kFrame = u'+' + QString(85, u'-') + u'+';

void WriteHeading(Report& report) {
    const QString right(61, u' '), middle(33, u' ');
    for (const QString& line :
         {QStringLiteral(" "),
          right + QStringLiteral("Ark. mapy zasadniczej"),
          QString(),
          right + QStringLiteral("nr..................."),
          QString(),
          middle + QStringLiteral("WYKAZ WSPÓŁRZĘDNYCH"),
          middle + QStringLiteral("punktów granicznych "),
          QString(),
          QStringLiteral("Nr ewidencyjny              układ              strefa"),
          QStringLiteral("Operaty (zasób użytkowy)"),
          QString(),
          QString(),
          kFrame,
          QStringLiteral("|Nr statystyczny   |     Nr      |       WSPÓŁRZĘDNE       |Nr ewid opera- |  Uwagi   |"),
          QStringLiteral("|------------------|             |-------------------------|tu i nr karty  |Data wpisu|"),
          QStringLiteral("|woj |miasta|obrebu|   punktu    |      X     |     Y      |na podst której|          |"),
          QStringLiteral("|    |gminy |      |             |  m       cm|   m      cm|   obl.współrz.|          |"),
          QStringLiteral("|-------------------------------------------------------------------------------------|"),
          QStringLiteral("|  1 |   2  |   3  |      4      |      5     |     6      |       7       |     8    |"),
          kFrame})
        report.ReportLine(line);
}

void WriteFooter(Report& report) {
    for (const QString& line :
         {kFrame, QStringLiteral("Sporządził dnia             Sprawdził dnia                  Kopie wydał dnia"),
          QString(), QString(),
          QStringLiteral("imię nazwisko podpis        imię nazwisko podpis            imię nazwisko podpis"),
          QString()})
        report.ReportLine(line);
    report.ReportPageBreak();
}

}  // namespace

void ReportBoundaryForm(Report& report, const TSetup& setup, std::span<const ViewPoint> points) {
    const auto emptyRow = [&](const QString& nr = {}) { report.ReportLineFmt(kEmptyRow, {nr, QString(), QString()}); };
    report.ReportBegin();
    platform::Progress progress(kTitle, std::ssize(points));
    for (auto point = points.begin(); point != points.end();) {
        WriteHeading(report);
        std::int64_t last = PktNrNum(point->Nr);
        const int first = int(last % 10);
        for (int row = 1; row < first; ++row) emptyRow();
        for (int row = first; row <= kLastRow; ++row) {
            if (point == points.end() || PktNrNum(point->Nr) - last > 1) {
                emptyRow();
                ++last;
                continue;
            }
            if (IsPlaced(setup, *point))
                report.ReportLineFmt(u"|    |      |      | %12s|%12.2f|%12.2f|               |          |",
                                     {point->Nr, point->X, point->Y});
            else
                emptyRow(point->Nr);
            last = PktNrNum(point->Nr);
            ++point;
            progress.Step();
        }
        WriteFooter(report);
    }
    report.ReportEnd();
}

}  // namespace fieldor
