#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"

#include "APPS/Fieldor/areas/terrain/PlanIndex.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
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

// Half of the last decimal that they were written with, and a little more.
static double RoundingOf(const std::vector<Punkt>& points) {
    const auto isWhole = [](double number) { return std::abs(number - std::round(number)) < 0.01; };
    for (const double perMetre : {100, 1000})
        if (std::ranges::all_of(points,
                                [&](const Punkt& p) { return isWhole(p.X * perMetre) && isWhole(p.Y * perMetre); }))
            return 0.6 / perMetre;
    return kSamePlace;
}

static PointXY PlanOf(const Punkt& p) { return {p.X, p.Y}; }

using PointsByNumber = QHash<QString, const Punkt*>;
static PointsByNumber ByNumber(const std::vector<Punkt>& points) {
    PointsByNumber found;
    for (const Punkt& point : points) found[point.Nr] = &point;
    return found;
}

static constexpr double kReach = 1;  // metres: a number that is further off in the plan was given to another point

// Of points that were read anew. Those of another survey may lie there, too. So the majority decides whether they have
// other numbers or other coordinates.
static NewNumbers NumbersAtTheirPlaces(const std::vector<Punkt>& before, const std::vector<Punkt>& now,
                                       double rounding) {
    const auto index = IndexOf(now, PlanOf);
    const PointsByNumber job = ByNumber(now);
    NewNumbers numbers;
    QSet<QString> corrected;
    for (const Punkt& point : before) {
        double nearest = kSame;
        index.Within({point.X - rounding, point.Y - rounding, point.X + rounding, point.Y + rounding}, [&](int i) {
            const double apart = Apart(now[i], point);
            if (apart > nearest || !IsAt(PlanOf(now[i]), PlanOf(point), rounding)) return;
            nearest = apart;
            numbers[point.Nr] = now[i].Nr;
        });
        const Punkt* own = job.value(point.Nr);
        if (own && (!numbers.contains(point.Nr) || IsAt(PlanOf(*own), PlanOf(point), kReach))) corrected << point.Nr;
    }
    const auto isRenumbered = [&](const QString& nr) { return !corrected.contains(nr); };
    return corrected.size() > std::ranges::count_if(numbers.keys(), isRenumbered) ? NewNumbers() : numbers;
}

NewNumbers NewNumbersOf(const KeyedPoints& before, const KeyedPoints& now, const QStringList& known) {
    const PointsByNumber job = ByNumber(now.points);
    PointsByNumber byKey;
    for (const auto& [key, nr] : before.keys.asKeyValueRange()) byKey[nr] = job.value(now.keys.value(key));
    QSet others(known.begin(), known.end());  // no lost point has become one of these
    for (const Punkt& point : before.points) others.remove(point.Nr);
    NewNumbers numbers;
    std::vector<Punkt> lost, free;
    for (const Punkt& point : before.points) {
        const Punkt* own = job.value(point.Nr);
        // A job that was made anew has the same points under other keys.
        const Punkt* same = own && LieWithinACentimetre(*own, point) ? own : byKey.value(point.Nr);
        // A file with other numbers may have been read over it.
        if (!same || (same == own && !IsAt(PlanOf(*own), PlanOf(point), kReach)))
            lost.push_back(point);
        else if (others << same->Nr; same != own)
            numbers[point.Nr] = same->Nr;
    }
    std::ranges::copy_if(now.points, std::back_inserter(free), [&](const Punkt& p) { return !others.contains(p.Nr); });
    numbers.insert(NumbersAtTheirPlaces(lost, free, RoundingOf(before.points)));
    for (const QString& nr : numbers) others << nr;
    for (const Punkt& point : lost)  // deleted, and another one has got its number
        for (int i = 1; !numbers.contains(point.Nr) && others.contains(point.Nr); ++i)
            if (const QString nr = NumberedAnew(point.Nr, i); !job.contains(nr)) numbers[point.Nr] = nr;
    return numbers;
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
