// Horizontal angles, each read towards its left and its right point in one face or in both.
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

namespace fieldor {
namespace {

constexpr QStringView kLeftOne = u"F1", kRightOne = u"F2", kLeftTwo = u"F3", kRightTwo = u"F4";  // by faces

class TFDziennikKatow : public TaskWindow {
public:
    using TaskWindow::TaskWindow;
    void SBNowyClick() override {
        TaskWindow::SBNowyClick();
        findChild<QWidget*>(QStringLiteral("CBKolo"))->setFocus(Qt::TabFocusReason);
    }

protected:
    void ShowColumns() override;
    void DtCalcFields() override;

private:
    std::optional<Angle> AngleIn(QStringView left, QStringView right);
};

void TFDziennikKatow::ShowColumns() {
    for (const QStringView column : {kLeftTwo, kRightTwo}) (*Grid)[column].visible = !IsOn("CBKolo");
    Grid->Redraw();
}

std::optional<Angle> TFDziennikKatow::AngleIn(QStringView left, QStringView right) {
    const TaskValues row = RowValues();
    const auto to = row.AngleOf(right);
    return to ? std::optional(FullCircle(*to - row.AngleOrZero(left))) : std::nullopt;  // the circle was set to 0 there
}

void TFDziennikKatow::DtCalcFields() {
    const auto first = AngleIn(kLeftOne, kRightOne);
    if (!first) return;
    const auto second = IsOn("CBKolo") || Dt[kLeftTwo].IsNull() ? std::nullopt : AngleIn(kLeftTwo, kRightTwo);
    const AzimuthMean mean = MeanAzimuth(*first, second.value_or(*first));  // also of angles around 0
    Dt[u"Kat"].Set(RadToAngle(TaskSetup(), mean.mean));
    if (second) Dt[u"Fk"].Set(RadToAngle(TaskSetup(), mean.difference));  // a 0 would read as a check
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& rows = window.Dt;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const auto find = [&](QStringView column) { return window.Program().Points().FindPlaced(rows[column].Text()); };
        const auto at = find(u"Nr"), from = find(u"Nr1"), to = find(u"NR2");
        if (!at || !from || !to) continue;
        const Punkt &station = *at, &left = *from, &right = *to;
        for (const Punkt& p : {station, left, right}) szkic.Pkt(p.Nr, p.X, p.Y, p.H, 1);
        szkic.Line(station.X, station.Y, left.X, left.Y, {});
        szkic.Line(station.X, station.Y, right.X, right.Y, {});
        szkic.Luk(station.X, station.Y, left.X, left.Y, right.X, right.Y, rows[u"Kat"].DisplayText());
    }
}

const TaskDescription kDziennikKatow = {
    .window = "TFDziennikKatow",
    .code = "DZK",
    .caption = "Dziennik kątów",
    .menu = "&Dziennik kątów",
    .header = {{"", {}, {{"CBKolo", "Tylko koło I", "", nullptr}}}},
    .rows = {{.name = "Nr", .caption = "Stanowisko", .kind = kNumber, .width = 12},
             {.name = "Nr1", .caption = "Pkt lewy", .kind = kText, .width = 12},
             {.name = "NR2", .caption = "Pkt prawy", .kind = kText, .width = 12},
             {"F1", "Kier. lewy I", kAngle},
             {"F2", "Kier.prawy I", kAngle},
             {"F3", "Kier.lewy II", kAngle},
             {"F4", "Kier.prawy II", kAngle, false, 11},
             {.name = "Kat", .caption = "Kąt", .kind = kAngle, .computed = true},
             {.name = "Fk", .caption = "Odchyłka fk", .kind = kAngle, .computed = true}},
    .list = {{"ID", "ID"}},
    .report = {{"Dziennik kątów"}, kReportGrid},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<TFDziennikKatow>(kDziennikKatow);

}  // namespace
}  // namespace fieldor
