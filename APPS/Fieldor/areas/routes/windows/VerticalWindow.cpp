#include "APPS/Fieldor/areas/routes/windows/VerticalWindow.h"

#include "APPS/Fieldor/areas/routes/RouteAxis.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {
namespace {

using ChainagePoint = VerticalWindow::ChainagePoint;

ChainagePoint PointIn(platform::Table& row) {
    const QString nr = PktNrOf(row[u"Nr"].Text());
    const auto chainage = row[kPicketChainage].Number();
    return chainage && !nr.isEmpty() ? ChainagePoint{nr, *chainage, PlaceOnRoute(row.Data(), nr)} : ChainagePoint();
}

// As they were set out.
std::optional<double> DistanceOnRoute(const ChainagePoint& from, const ChainagePoint& to) {
    if (!from.onRoute || !to.onRoute) return {};
    const double along = to.onRoute->chainage - from.onRoute->chainage;
    const bool countsAnew = to.onRoute->element != 0 && to.onRoute->element != from.onRoute->element && along < 0;
    return countsAnew ? std::nullopt : std::optional(along);
}

void TellDistance(Session& session, const ChainagePoint& from, const ChainagePoint& to) {
    constexpr double kNamedChainage = 1;  // "0+115" is any in this metre
    const auto onRoute = DistanceOnRoute(from, to);
    const double here = to.chainage - from.chainage;
    if (!onRoute || std::abs(*onRoute - here) < kNamedChainage) return;
    const Formats& format = session.Format();
    session.Mesg().log(QStringLiteral("Punkty %1 i %2 dzieli na trasie %3 m, a tutaj %4 m. Sprawdź ich numery")
                           .arg(from.nr, to.nr, format.FloatToStrDist(*onRoute), format.FloatToStrDist(here)));
}

}  // namespace

VerticalWindow::VerticalWindow(Session& session, QWidget* owner, const TaskDescription& what)
    : SteppedWindow(session, owner, what, {"F4", "F5"}) {}

void VerticalWindow::RowNumberChanged() {
    if (Dt.state() == platform::Table::State::Insert && Grid->SelectedField() == u"Nr") ProposeChainage();
}

// A slope that begins at 0 may count from there.
auto VerticalWindow::LastOnRoute() -> ChainagePoint {
    ChainagePoint last;
    for (int row = Dt.Row(); row-- > 0 && !last.onRoute;) Dt.Peek(row, [&] { last = PointIn(Dt); });
    const double start = HeaderValues().OrZero("F5");
    return last.onRoute || start == 0 ? last : ChainagePoint{ChainageText(start, true), start, RoutePlace{start}};
}

void VerticalWindow::DtNewRecord() {
    SteppedWindow::DtNewRecord();
    ProposePicket();
    ProposeChainage();
}

// On the route of the last point or, if that was its end, on one that lacks heights. There, the slope before may have
// come too far, and what was corrected has heights already.
QString VerticalWindow::FirstPicket() {
    const Points& points = Program().Points();
    const double start = HeaderValues().OrZero("F5");
    auto place = PlaceOnRoute(Dt.Data(), points.LastSavedPktNr);
    if (place && points.LastSaved.position) place->suffix.clear();  // an edge that was only set out
    const auto setOut = points.LastSaved.position ? place : std::nullopt;
    QString next = place ? NextOnRoute(Dt.Data(), *place) : QString();
    if (const QString other = next.isEmpty() ? NextWithoutHeight(Dt.Data(), start) : QString(); !other.isEmpty()) {
        next = other;
        place = PlaceOnRoute(Dt.Data(), other);
    }
    const auto firstBehind = [this](const RoutePlace& picket, double chainage) {
        return FirstOnRoute(Dt.Data(), picket, chainage);
    };
    // A route that was set out anew begins at 0 with pickets that have heights, of their former places.
    const bool isAnew =
        setOut && firstBehind(*place, 0) == firstBehind(*setOut, 0) && firstBehind(*place, place->start) != next;
    return place && (start != 0 || isAnew) ? firstBehind(*place, start) : next;
}

// The next number of the job may be none of the route's, as "12" is none where the curve begins at "12-PKP".
void VerticalWindow::ProposePicket() {
    if (Program().Setup().autonr != 1 || HeaderValues().OrZero("F4") < 0) return;
    QString next;
    if (Dt.Row() == 0) {
        next = FirstPicket();
    } else {
        QString before;
        Dt.Peek(Dt.Row() - 1, [&] { before = PktNrOf(Dt[u"Nr"].Text()); });
        const auto last = PlaceOnRoute(Dt.Data(), before);
        if (!last && !before.isEmpty()) return;  // the user types other points
        if (last) next = NextOnRoute(Dt.Data(), *last);
    }
    const bool isElsewhere =
        !PlaceOnRoute(Dt.Data(), PktNrOf(Dt[u"Nr"].Text())) && !NextOnRoute(Dt.Data(), {}).isEmpty();
    if (!next.isEmpty() || isElsewhere) Dt[u"Nr"].Set(next);
}

// Pickets are often closer on curves than the step, and slopes begin between them. Nobody knows where one begins that
// counts from its own start, unless it is the route's first.
void VerticalWindow::ProposeChainage() {
    constexpr double kFarthest = 250;  // behind it, another route may go on with the numbers
    const QString nr = PktNrOf(Dt[u"Nr"].Text());
    const ChainagePoint next = {.nr = nr, .onRoute = PlaceOnRoute(Dt.Data(), nr)};
    if (!next.onRoute || HeaderValues().OrZero("F4") < 0) return;
    ChainagePoint last = LastOnRoute();
    if (!last.onRoute) {
        const RoutePlace& place = *next.onRoute;
        const QString first = place.element == 0 ? FirstOnRoute(Dt.Data(), place, -HUGE_VAL)
                                                 : NextOnRoute(Dt.Data(), {.suffix = place.suffix});
        if (nr == first) last.onRoute = RoutePlace{place.start, place.element};
    }
    const auto along = last.onRoute ? DistanceOnRoute(last, next) : std::nullopt;
    const bool isKnown = along && *along <= kFarthest && (*along >= 0 || next.onRoute->element != 0);
    const double chainage = last.chainage + along.value_or(0);
    Dt[kPicketChainage].Set(isKnown && DoubtAbout(chainage).isEmpty() ? std::optional(chainage) : std::nullopt);
}

// The user may have typed another number or chainage, or the route's pickets have other places since.
void VerticalWindow::DoubtNumber() {
    const ChainagePoint now = PointIn(Dt);
    if (!now.onRoute) return;
    TellDistance(Program(), LastOnRoute(), now);
    if (!HasOtherChainage() && !HasOtherNumber()) return;
    // The next ones may have been proposed from a wrong place.
    ChainagePoint next;
    for (int row = Dt.Row(); ++row < Dt.Count() && !next.onRoute;) Dt.Peek(row, [&] { next = PointIn(Dt); });
    TellDistance(Program(), now, next);
}

void VerticalWindow::DtBeforePost() {
    ComputeRow();
    DoubtNumber();
    Points& points = Program().Points();
    const auto height = Dt[kPicketHeight].Number();
    if (!height) return;
    if (Dt.state() == platform::Table::State::Insert && PktNrOf(Dt[u"Nr"].Text()).isEmpty()) return;
    points.SaveHeight({&Dt, QStringLiteral("Nr"), PointMaker::KeepsNumber}, Dt[u"Nr"].Text(), *height,
                      {.run = CurrentRun()});
    Punkt point;
    if (*height == 0 || !points.FindPkt(PktNrOf(Dt[u"Nr"].Text()), point)) return;
    const Formats& format = Program().Format();
    const bool isMean = Program().Setup().kolizja == kAverage && std::abs(point.H - *height) > kSameHeight;
    if (isMean && !IsUnattended())
        Program().Mesg().log(QStringLiteral("Punkt %1 ma średnią wysokość %2, a z trasy wynika %3. Wybierz \"Zapisz\" "
                                            "przy \"Kolizja numeracji\" i użyj \"Oblicz\"")
                                 .arg(point.Nr, format.FloatToStrH(point.H), format.FloatToStrH(*height)));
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
    constexpr QStringView kStartHeight = u"H1", kStartChainage = u"F5";
    platform::Table& rows = window.Dt;
    point(window.Ms[kStartHeight], window.Ms[kStartChainage].Number().value_or(0));
    for (rows.First(); !rows.Eof(); rows.Next()) point(rows[kPicketHeight], rows[kPicketChainage].Number().value_or(0));
}

}  // namespace fieldor
