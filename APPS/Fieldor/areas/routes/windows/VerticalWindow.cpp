#include "APPS/Fieldor/areas/routes/windows/VerticalWindow.h"

#include "APPS/Fieldor/areas/routes/RouteAxis.h"
#include "APPS/Fieldor/areas/routes/windows/SettingOutWindow.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

struct ChainagePoint {
    QString nr;
    double chainage = 0;
    std::optional<double> onRoute;
};

ChainagePoint PointIn(platform::Table& row) {
    const QString nr = PktNrOf(row[u"Nr"].Text());
    const auto chainage = row[u"F1"].Number();
    return chainage && !nr.isEmpty() ? ChainagePoint{nr, *chainage, ChainageOnRoute(row.Data(), nr)} : ChainagePoint();
}

void TellDistance(Session& session, const ChainagePoint& from, const ChainagePoint& to) {
    constexpr double kNamedChainage = 1;  // "0+115" is any in this metre
    if (!from.onRoute || !to.onRoute) return;
    const double onRoute = *to.onRoute - *from.onRoute, here = to.chainage - from.chainage;
    if (std::abs(onRoute - here) < kNamedChainage) return;
    const Formats& format = session.Format();
    session.Mesg().log(QStringLiteral("Punkty %1 i %2 dzieli na trasie %3 m, a tutaj %4 m. Sprawdź ich numery")
                           .arg(from.nr, to.nr, format.FloatToStrDist(onRoute), format.FloatToStrDist(here)));
}

}  // namespace

// The route may have other steps, or its pickets other places since. A slope that begins at 0 may count from there.
void VerticalWindow::DoubtNumber() {
    const ChainagePoint now = PointIn(Dt);
    if (!now.onRoute) return;
    ChainagePoint before, next;
    for (int row = Dt.Row(); row-- > 0 && !before.onRoute;) Dt.Peek(row, [&] { before = PointIn(Dt); });
    if (const double start = HeaderValues().OrZero("F5"); !before.onRoute && start != 0)
        before = {ChainageText(start, true), start, start};
    TellDistance(Program(), before, now);
    if (!HasOtherChainage()) return;
    // The next ones may have been proposed from a wrong chainage.
    for (int row = Dt.Row(); ++row < Dt.Count() && !next.onRoute;) Dt.Peek(row, [&] { next = PointIn(Dt); });
    TellDistance(Program(), now, next);
}

void VerticalWindow::DtBeforePost() {
    ComputeRow();
    DoubtNumber();
    if (const auto height = Dt[u"F2"].Number())
        Program().Points().SavePktFieldH(Dt[u"Nr"], *height, PointMaker::KeepsNumber);
    else
        Program().Points().NoteUnmeasured({&Dt, QStringLiteral("Nr")});
}

std::vector<TaskColumn> HeightRows(const char* caption) {
    return {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
            {"F1", "Bieżąca"},
            {"F2", caption, kHeight, true, 12}};
}

void DrawProfile(SketchCalls& szkic, TaskWindow& window) {
    const Formats& format = window.Program().Format();
    const auto point = [&](const platform::Field& height, double chainage) {
        // A comma would begin a code.
        const QString label = format.FieldToStrH(height).replace(u',', u'.');
        if (const auto h = height.Number()) szkic.Pkt(label, *h, chainage, 0, 0);
    };
    platform::Table& rows = window.Dt;
    point(window.Ms[u"H1"], window.Ms[u"F5"].Number().value_or(0));
    for (rows.First(); !rows.Eof(); rows.Next()) point(rows[u"F2"], rows[u"F1"].Number().value_or(0));
}

}  // namespace fieldor
