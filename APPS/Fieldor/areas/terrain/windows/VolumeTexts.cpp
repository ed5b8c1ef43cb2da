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

NewNumbers NewNumbersOf(const PointKeys& before, const PointKeys& now) {
    NewNumbers numbers;
    for (const auto& [key, nr] : before.asKeyValueRange())
        if (const QString other = now.value(key, nr); other != nr) numbers[nr] = other;
    return numbers;
}

// Half of the last decimal that they were written with, and a little more.
static double RoundingOf(const std::vector<Punkt>& points) {
    const auto isWhole = [](double number) { return std::abs(number - std::round(number)) < 0.01; };
    for (const double perMetre : {100, 1000})
        if (std::ranges::all_of(points,
                                [&](const Punkt& p) { return isWhole(p.X * perMetre) && isWhole(p.Y * perMetre); }))
            return 0.6 / perMetre;
    return kSamePlace;
}

// Points of another survey may lie where these did. So the majority decides whether they were renumbered or corrected.
NewNumbers NewNumbersOf(const std::vector<Punkt>& before, const std::vector<Punkt>& now, const QStringList& known) {
    constexpr double kReach = 1;  // metres: a number that is further off in the plan was given to another point
    const auto placeOf = [](const Punkt& p) { return PointXY{p.X, p.Y}; };
    const auto index = IndexOf(now, placeOf);
    QHash<QString, const Punkt*> job;
    for (const Punkt& point : now) job[point.Nr] = &point;
    const QSet former(known.begin(), known.end());
    const double rounding = RoundingOf(before);
    NewNumbers numbers;
    QSet<QString> corrected;
    for (const Punkt& point : before) {
        const Punkt* own = job.value(point.Nr);
        if (own && LieWithinACentimetre(*own, point)) continue;
        double nearest = kSame;
        index.Within({point.X - rounding, point.Y - rounding, point.X + rounding, point.Y + rounding}, [&](int i) {
            const double apart = Apart(now[i], point);
            if (apart > nearest || !IsAt(placeOf(now[i]), placeOf(point), rounding)) return;
            if (apart == nearest && former.contains(now[i].Nr)) return;
            nearest = apart;
            numbers[point.Nr] = now[i].Nr;
        });
        const auto found = numbers.constFind(point.Nr);
        const bool isFound = found != numbers.cend(), isNew = isFound && !former.isEmpty() && !former.contains(*found);
        if (own && !isNew && (!isFound || IsAt(placeOf(*own), placeOf(point), kReach))) corrected << point.Nr;
    }
    const auto isRenumbered = [&](const QString& nr) { return !corrected.contains(nr); };
    return corrected.size() > std::ranges::count_if(numbers.keys(), isRenumbered) ? NewNumbers() : numbers;
}

void Renumber(QStringList& list, const NewNumbers& numbers) {
    for (QString& nr : list) nr = numbers.value(nr, nr);
}

QStringList LaterBeside(const QStringList& counted, const QStringList& before, const QStringList& now) {
    const QSet known(before.begin(), before.end()), counts(counted.begin(), counted.end());
    QStringList found, later;
    QString last;
    // Many of them behind a gap in the numbers are another survey.
    const auto continues = [&](const QString& from, const QString& to) {
        constexpr int kGap = 10;
        return later.size() <= counts.size() / 2 || PktNrNum(to) - PktNrNum(from) <= kGap;
    };
    const auto end = [&](const QString& next) {
        const bool isBehind = counts.contains(last), isBefore = counts.contains(next);
        if (!later.isEmpty() && ((isBehind && isBefore) || (isBehind && continues(last, later.front())) ||
                                 (isBefore && continues(later.back(), next))))
            found << later;
        later.clear();
        last = next;
    };
    for (const QString& nr : now)
        if (known.contains(nr))
            end(nr);
        else
            later << nr;
    end({});
    return found;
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
