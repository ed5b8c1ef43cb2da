#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"

#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

using namespace Qt::StringLiterals;

namespace fieldor::terrain {

double NumberIn(const QString& text) {
    const auto number = platform::ReadNumber(text, platform::DecimalMark::Either);
    if (!number) throw std::runtime_error(u"\"%1\" nie jest liczbą"_s.arg(text).toStdString());
    return *number;
}

QStringList LaterBeside(const QStringList& counted, const QStringList& before, const QStringList& now) {
    const QSet known(before.begin(), before.end()), counts(counted.begin(), counted.end());
    QStringList found, later;
    bool isBeside = false;
    for (const QString& nr : now) {
        if (!known.contains(nr)) {
            later << nr;
            continue;
        }
        const bool wasBeside = std::exchange(isBeside, counts.contains(nr));
        if (wasBeside || isBeside) found << later;
        later.clear();
    }
    return isBeside ? found + later : found;
}

void TellVolume(Session& session, QStringView format, double vol, const QStringList& doubts) {
    session.Mesg().msg(platform::Format(format, {vol}, session.Format().Style()));
    for (const QString& doubt : doubts) session.Mesg().warning(doubt);
}

void ReportPoints(Session& session, std::span<const Punkt> points, const QString& frame) {
    Report& report = session.Report();
    const Formats& format = session.Format();
    report.ReportLine(frame);
    report.ReportLine(u"|      Nr     |       X     |      Y      |       H     |"_s);
    report.ReportLine(frame);
    for (const Punkt& p : points) {
        const bool isPlaced = IsPlaced(session.Setup(), p);
        report.ReportLineFmt(
            u"|%12s |%12s |%12s |%12s |",
            {p.Nr, isPlaced ? format.FloatToStrXY(p.X) : QString(), isPlaced ? format.FloatToStrXY(p.Y) : QString(),
             p.HasHeight() ? format.FloatToStrH(p.H) : QString()},
            &p == &points.back());
    }
    report.ReportLine(frame);
}

void ReportMeanHeight(Session& session, double Hsr, double area) {
    session.Report().ReportLineFmt(u"H średnie = %s Przybliżona objętość (Hśr*powierzchnia) = %0.2f",
                                   {session.Format().FloatToStrH(Hsr), Hsr * area});
    session.Report().ReportLine({});
}

}  // namespace fieldor::terrain
