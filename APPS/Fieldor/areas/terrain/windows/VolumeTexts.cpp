#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"

#include "APPS/Fieldor/areas/terrain/PlanIndex.h"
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

static constexpr double kSame = 0.01;  // metres

static double Apart(const Punkt& a, const Punkt& b) {
    return std::max({std::abs(a.X - b.X), std::abs(a.Y - b.Y), std::abs(a.H - b.H)});
}

bool LieWithinACentimetre(const Punkt& a, const Punkt& b) { return Apart(a, b) <= kSame; }

NewNumbers NewNumbersOf(const std::vector<Punkt>& before, const std::vector<Punkt>& now) {
    const auto index = IndexOf(now, [](const Punkt& p) { return PointXY{p.X, p.Y}; });
    NewNumbers numbers;
    constexpr double kReach = 1;  // metres: a number that is further off in the plan was given to another point
    QSet<QString> inPlace;
    for (const Punkt& point : before) {
        double nearest = kSame;  // points of another survey may lie there, too
        index.Within({point.X - kReach, point.Y - kReach, point.X + kReach, point.Y + kReach}, [&](int i) {
            const bool isOwn = now[i].Nr == point.Nr;
            if (isOwn && IsAt({now[i].X, now[i].Y}, {point.X, point.Y}, kReach)) inPlace << point.Nr;
            if (!LieWithinACentimetre(now[i], point)) return;
            const double apart = isOwn ? -1 : Apart(now[i], point);
            if (apart > nearest) return;
            nearest = apart;
            numbers[point.Nr] = now[i].Nr;
        });
    }
    numbers.removeIf([](const auto& number) { return number.key() == number.value(); });
    // They were corrected, and points of another survey lie where these did.
    if (std::ranges::all_of(numbers.keys(), [&](const QString& nr) { return inPlace.contains(nr); })) return {};
    return numbers;
}

void Renumber(QStringList& list, const NewNumbers& numbers) {
    for (QString& nr : list) nr = numbers.value(nr, nr);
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
