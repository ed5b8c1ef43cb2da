// Distances, azimuths and slopes between points of the job, a row each.
#include <QCheckBox>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/measurements/Side.h"
#include "APPS/Fieldor/measurements/windows/SummingWindow.h"

namespace fieldor {
namespace {

constexpr QStringView kFrom = u"N1", kTo = u"N2";

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    platform::Table& t = window.Ms;
    TaskSketch sketch(szkic, t);
    for (t.First(); !t.Eof(); t.Next()) {
        sketch.Line(1, 2, kResult);
        sketch.Point(1);
        sketch.Point(2);
    }
}

const TaskDescription kOdlAz = {
    .window = "TFOdlAz",
    .code = "ODL",
    .caption = "Odległości",
    .menu = "&Odległości",
    .rowsAreTasks = true,
    .rows = {{.name = "N1", .caption = "Pkt początk.", .kind = kPointXYH, .width = 12},
             {.name = "N2", .caption = "Pkt końcowy", .kind = kPointXYH, .width = 12},
             {"F1", "Odległość", kDist, true},
             {"F2", "Azymut", kAngle, true},
             {.name = "F3", .caption = "Spadek (%)", .readOnly = true, .visible = false},
             {.name = "F5", .caption = "Spadek H2 (%)", .readOnly = true, .width = 13, .visible = false},
             {.name = "F4", .caption = "dH", .readOnly = true, .visible = false}},
    .menuItems = {{"Azymut1", "Azymut", "", nullptr, {"F2"}},
                  {"Spadki1", "Spadki", "", nullptr, {"F3", "F5", "F4"}},
                  {"Zaokraglenie1", "Zaokrąglenie do 5cm", "", nullptr}},
    .report = {{"Obliczenia odległości i azymutów"}, kReportGrid},
    .draw = DrawSketch,
};

class TFOdlAz : public SummingWindow {
public:
    TFOdlAz(Session& session, QWidget* owner, const TaskDescription& what);
    void FormCreate() override;

protected:
    void DtBeforeInsert() override;
    void DtNewRecord() override;
    TaskOutcome CalcRow(const TaskValues& header, const TaskValues& row) override;
    double Summand(double f1) override { return StrToFloatComma(Program().Format().FloatToStrDist(f1)); }
    QString Shown(double sum) const override { return Program().Format().FloatToStrDist(sum); }

private:
    std::optional<double> SlopeOfSecondHeights(const Punkt& from, const Punkt& to);
    void LearnOptions(const Punkt& from, const Punkt& to);

    static inline bool fAzimuthShown = true;  // by the window closed last
    QCheckBox* fSlope;
    QString nr;  // the end point of the last row
};

TFOdlAz::TFOdlAz(Session& session, QWidget* owner, const TaskDescription& what)
    : SummingWindow(session, owner, what, QStringLiteral("Suma odl:")),
      fSlope(new QCheckBox(QStringLiteral("Skośne"))) {
    fSlope->setObjectName(QStringLiteral("SkosneCB"));
    fBelow->insertWidget(2, fSlope);
    findChild<QAction*>(QStringLiteral("Azymut1"))->setChecked(fAzimuthShown);
}

void TFOdlAz::FormCreate() {
    SummingWindow::FormCreate();
    OnClose = [this, before = OnClose] {
        fAzimuthShown = IsOn("Azymut1");
        before();
    };
}

// Pairs follow each other: a new one starts where the last one ends.
void TFOdlAz::DtBeforeInsert() {
    nr.clear();
    if (Ms.Count() > 0) Ms.Peek(Ms.Count() - 1, [this] { nr = Ms[kTo].Text(); });
}

void TFOdlAz::DtNewRecord() {
    if (Punkt point; Program().Points().FindPkt(nr, point)) Ms[kFrom].Set(nr);
}

std::optional<double> TFOdlAz::SlopeOfSecondHeights(const Punkt& from, const Punkt& to) {
    const auto height = [this](const Punkt& p) {
        return platform::ReadNumber(Program().Points().GetPktField(p.Nr, u"H2"), platform::DecimalMark::Either);
    };
    const auto h1 = height(from), h2 = height(to);
    const double level = GroundDistPkt(Program().Setup(), from, to);
    if (!h1 || !h2 || level == 0) return {};
    return (*h2 - *h1) / level * 100;
}

// A row of an older version has no record of them. They are those that give its distance.
void TFOdlAz::LearnOptions(const Punkt& from, const Punkt& to) {
    if (!IsUnattended() || State("switches").isValid() || Ms[kResult].IsNull()) return;
    for (const SideOptions options : {SideOptions{}, {true, false}, {false, true}, {true, true}}) {
        const Side side = SideBetween(Program().Setup(), from, to, options);
        if (std::abs(side.distance - *Ms[kResult].Number()) > 1e-6) continue;
        fSlope->setChecked(options.slope);
        return findChild<QAction*>(QStringLiteral("Zaokraglenie1"))->setChecked(options.roundTo5cm);
    }
}

TaskOutcome TFOdlAz::CalcRow(const TaskValues&, const TaskValues& row) {
    const auto p1 = row.Point(1), p2 = row.Point(2);
    if (!p1 || !p2) return {{"F1", {}}, {"F2", {}}, {"F3", {}}, {"F4", {}}, {"F5", {}}};
    const Punkt from{row.Text(kFrom), p1->X, p1->Y, row.Height("H1")},
        to{row.Text(kTo), p2->X, p2->Y, row.Height("H2")};
    LearnOptions(from, to);
    const Side side = SideBetween(row.Setup(), from, to, {fSlope->isChecked(), IsOn("Zaokraglenie1")});
    return {{"F1", side.distance},
            {"F2", RadToAngle(row.Setup(), side.azimuth)},
            {"F3", side.slope},
            {"F4", side.dH},
            {"F5", SlopeOfSecondHeights(from, to)}};
}

const KnownWindow kThis = Known<TFOdlAz>(kOdlAz);

}  // namespace
}  // namespace fieldor
