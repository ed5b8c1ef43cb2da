// Heights on an even slope of a route.
#include "APPS/Fieldor/areas/routes/windows/VerticalWindow.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

struct Slope {
    double startHeight, grade;
};

std::expected<Slope, QString> SlopeOf(const TaskValues& task) {
    const auto start = task.Number("H1"), end = task.Number("H2");
    const auto length = task.Positive("F1");
    if (!start || !end || !length) return std::unexpected(QStringLiteral("Za mało danych"));
    return Slope{*start, (*end - *start) / *length};
}

std::expected<TaskOutcome, QString> Compute(const TaskValues& task) {
    const auto slope = SlopeOf(task);
    if (!slope) return std::unexpected(slope.error());
    return TaskOutcome{{"Spadek", slope->grade * 1000}};
}

TaskOutcome HeightOf(const TaskValues& task, const TaskValues& row) {
    const auto slope = SlopeOf(task);
    const auto chainage = row.Number("F1");
    if (!slope || !chainage) return {{"F2", {}}};
    const double along = *chainage - task.OrZero("F5");
    return {{"F2", slope->startHeight + slope->grade * (task.OrZero("F4") < 0 ? -along : along)}};
}

class TFOdcTrPion : public VerticalWindow {
    using VerticalWindow::VerticalWindow;
    // Another slope or a curve begins there.
    QString DoubtAbout(double chainage) override {
        const auto length = HeaderValues().Positive("F1");
        return length && FromStart(chainage) > *length + kRounded ? QStringLiteral("Przekroczono długość odcinka")
                                                                  : QString();
    }
    // A slope is often typed from vertex to vertex, after the curve at its start.
    void DtBeforePost() override {
        VerticalWindow::DtBeforePost();
        Punkt point;
        const QString nr = PktNrOf(Dt[u"Nr"].Text());
        const auto height = Dt[kPicketHeight].Number(), onCurve = HeightOnCurve(Dt.Data(), nr);
        if (!height || !onCurve || !Program().Points().FindPkt(nr, point)) return;
        if (std::abs(point.H - *height) < kSameHeight && std::abs(*onCurve - *height) > kSameHeight)
            Program().Mesg().log(
                QStringLiteral(
                    "Punkt %1 leży na łuku pionowym i miał wysokość %2. Jeżeli ma ją zachować, usuń ten wiersz")
                    .arg(nr, Program().Format().FloatToStrH(*onCurve)));
    }
};

const TaskDescription kOdcTrPion = {
    .window = "TFOdcTrPion",
    .code = "TKP",
    .caption = "Rzędne odcinka trasy",
    .menu = "&Trasa",
    .header = {{"Odcinek trasy",
                {{"H1", "H początku", kHeight},
                 {"H2", "H końca trasy", kHeight},
                 {"F1", "Długość odcinka trasy"},
                 {.name = "Spadek", .caption = "%%", .readOnly = true, .computed = true},
                 {"F4", "Krok bieżącej"},
                 {"F5", "Kilometraż pocz."}}}},
    .compute = Compute,
    .rows = HeightRows("H"),
    .computeRow = HeightOf,
    .rowNumber = "Nr",
    .report = {{"Obliczenie rzędnych odcinka trasy"},
               {"Początek trasy:$H=%s", {"H1"}},
               {"Koniec trasy  :$H=%s", {"H2"}},
               {"Długość odcinka=%s", {"F1"}},
               {.text = "Kilometraż początku łuku:  %s", .columns = {"F5"}, .when = HasStartChainage<'5'>},
               kReportGrid},
    .draw = DrawProfile,
};
const KnownWindow kThis = Known<TFOdcTrPion>(kOdcTrPion);

}  // namespace
}  // namespace fieldor
