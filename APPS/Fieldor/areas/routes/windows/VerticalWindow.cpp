#include "APPS/Fieldor/areas/routes/windows/VerticalWindow.h"

#include "APPS/Fieldor/areas/routes/RouteAxis.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

struct ChainagePoint {
    QString nr;
    std::optional<double> chainage;
};

ChainagePoint PointIn(platform::Table& row) { return {PktNrOf(row[u"Nr"].Text()), row[u"F1"].Number()}; }

std::optional<double> ChainageOnRoute(platform::Database& job, const QString& nr) {
    platform::Query picket(job,
                           "select DETAIL.F1 as F1 from DETAIL join MASTER on MASTER.ID = DETAIL.Master "
                           "where MASTER.Type = 'PGL' and instr(DETAIL.Nr || ',', :nr || ',') = 1");
    picket.Bind("nr", nr).Open();
    return picket.Eof() ? std::nullopt : picket.Number(u"F1");
}

}  // namespace

// The route may have other steps, or its pickets other places since. A slope that begins at 0 may count from there.
void VerticalWindow::DoubtNumber() {
    constexpr double kNamedChainage = 1;  // "0+115" is any in this metre
    const int row = Dt.Row();
    const double start = HeaderValues().OrZero("F5");
    if (row < 1 && start == 0) return;
    const ChainagePoint now = PointIn(Dt);
    ChainagePoint before = {ChainageText(start, true), start};
    if (row > 0) Dt.Peek(row - 1, [&] { before = PointIn(Dt); });
    if (!now.chainage || !before.chainage || now.nr.isEmpty() || before.nr.isEmpty()) return;
    const auto from = row > 0 ? ChainageOnRoute(Dt.Data(), before.nr) : start, to = ChainageOnRoute(Dt.Data(), now.nr);
    const double here = *now.chainage - *before.chainage;
    if (!from || !to || std::abs(*to - *from - here) < kNamedChainage) return;
    const Formats& format = Program().Format();
    Program().Mesg().log(QStringLiteral("Punkty %1 i %2 dzieli na trasie %3 m, a tutaj %4 m. Sprawdź ich numery")
                             .arg(before.nr, now.nr, format.FloatToStrDist(*to - *from), format.FloatToStrDist(here)));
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
