#include "APPS/Fieldor/areas/PartialPlots.h"

#include <QSet>
#include <map>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

struct PlotMark {
    std::int64_t plot = 0;  // 0: not in the base
    bool isPartial = false;
};

PlotMark FindMark(Session& session, const QString& nr) {
    platform::Statement& plot = session.Database()
                                    .Sql("select ID, F2 from MASTER where Type = 'PL1' and N1 = ?1 order by ID limit 1")
                                    .Bind(1, QStringView(nr));
    if (!plot.Step()) return {};
    const PlotMark mark{plot.Integer(0), plot.Number(1) == 1};
    plot.Reset();
    return mark;
}

QString WhatPlotHas(const QString& nr) {
    return QStringLiteral("Działka %1 ma enklawę, łuk lub kilka części:").arg(nr);
}
const QString kNotItsArea = QStringLiteral("pole obliczone z punktów obwodnicy zewnętrznej nie jest polem działki");

}  // namespace

void MarkPartialPlot(Session& session, const QString& nr, bool isPartial) {
    const PlotMark mark = FindMark(session, nr);
    if (mark.plot == 0 || mark.isPartial == isPartial) return;
    platform::Database& job = session.Database();
    job.Writing();
    job.Sql("update MASTER set F2 = nullif(?2, 0) where ID = ?1")
        .Bind(1, mark.plot)
        .Bind(2, std::int64_t(isPartial))
        .Run();
    job.Changed(QStringLiteral("MASTER"), mark.plot, false);
}

QString PartialPlotWith(Session& session, std::span<const Punkt> corners) {
    QSet<QString> wanted;
    for (const Punkt& corner : corners) wanted << corner.Nr;
    std::map<QString, QSet<QString>> marked;
    platform::Statement& rows = session.Database().Sql(
        "select m.N1, d.Nr from MASTER m join DETAIL d on d.Master = m.ID where m.Type = 'PL1' and m.F2 = 1");
    while (rows.Step()) marked[rows.Text(0)] << PktNrOf(rows.Text(1));
    const auto found = std::ranges::find_if(marked, [&](const auto& plot) { return plot.second == wanted; });
    return found == marked.end() ? QString() : found->first;
}

void WarnOfPartialPlot(Session& session, const QString& nr) {
    if (FindMark(session, nr).isPartial) session.Mesg().warning(WhatPlotHas(nr) + u' ' + kNotItsArea);
}

void ReportPartialPlot(Session& session, const QString& nr) {
    if (!FindMark(session, nr).isPartial) return;
    session.Report().ReportLineFmt(u"UWAGA! %s", {WhatPlotHas(nr)});
    session.Report().ReportLine(kNotItsArea);
}

void WarnOfExportedPartialPlots(Session& session, const QStringList& numbers) {
    const auto isPartial = [&](const QString& nr) { return FindMark(session, nr).isPartial; };
    if (std::ranges::none_of(numbers, isPartial)) return;
    const MessageMode collecting(session.Mesg(), TMsgType::mtWsad);
    for (const QString& nr : numbers)
        if (isPartial(nr))
            session.Mesg().warning(WhatPlotHas(nr) +
                                   QStringLiteral(" eksport uwzględnia tylko punkty obwodnicy zewnętrznej"));
}

}  // namespace fieldor
