// The calculation of TFMasy, with its report, sketch and view.
#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/areas/terrain/windows/TerrainViewDialog.h"
#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"
#include "APPS/Fieldor/areas/terrain/windows/VolumeWindow.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/SketchCalls.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace fieldor {

using namespace terrain;

std::expected<Ring, QString> TFMasy::TakeBoundary(std::vector<Punkt>& tab) {
    if (!Obwodnica->text().trimmed().isEmpty() && !ParseBoundaryDescription(fSession, Obwodnica->text(), tab))
        return std::unexpected(u"Brak obwodnicy w bazie działek"_s);
    WarnOfPartialPlot(fSession, PartialPlotWith(fSession, tab));
    WarnOfMissingCorners(fSession, Obwodnica->text());
    const bool closed = tab.size() > 1 && tab.front().Nr == tab.back().Nr;
    const auto corners = std::span(tab).first(tab.size() - closed);
    QSet<QString> numbers;
    for (const Punkt& p : corners) numbers << p.Nr;
    if (numbers.size() < std::ssize(corners))
        fSession.Mesg().warning(u"W obrysie są powtarzające się punkty - może to powodować błędy!"_s);

    Ring ogr;
    for (const Punkt& p : corners) ogr.push_back({p.X, p.Y, p.H});
    DropRepeatedBoundaryPoints(ogr);
    if (ogr.size() == 1 || ogr.size() == 2)
        return std::unexpected(u"Muszą być co najmniej trzy punkty ograniczające albo wcale."_s);
    return ogr;
}

// `flatCorners`: those of the boundary without heights, which are told by themselves.
TFMasy::Surface TFMasy::LoadListIntoTriangulation(Which which, const QStringList& flatCorners) {
    Surface surface;
    const QStringList numbers = Chosen(which);
    QStringList flat, unplaced;
    for (const QString& nr : platform::Stepping(u"Odczyt punktów"_s, numbers)) {
        Punkt p;
        if (!fSession.Points().FindPkt(nr, p)) {
            fSession.Mesg().warning(u"Brak punktu %1 w bazie"_s.arg(nr));
            continue;
        }
        surface.points.push_back(p);
        if (!p.HasHeight())
            flat << nr;
        else if (!fSession.Points().IsPlaced(p))
            unplaced << nr;
        else
            surface.T.Punkty.push_back({p.X, p.Y, p.H});
    }
    flat.removeIf([&](const QString& nr) { return flatCorners.contains(nr); });
    if (!flat.isEmpty()) fSession.Mesg().warning(NoHeight(flat));
    fSession.Mesg().warning(u"Pominięto punkty bez współrzędnych X, Y", unplaced);
    return surface;
}

// Where the upper surface lies under the lower one, once both were counted from `level`. Empty: nowhere.
QString TFMasy::Overlap(const Surface& upper, const Surface& lower, double level) {
    QStringList beyond;
    double depth = 0;
    const auto add = [&](const Surface& surface, const Surface& other, int sign) {
        std::vector<TerrainPoint> points;
        QStringList numbers;
        for (const Punkt& p : surface.points) {
            if (!p.HasHeight() || !fSession.Points().IsPlaced(p)) continue;
            points.push_back({p.X, p.Y, p.H - level});
            numbers << p.Nr;
        }
        const std::vector<double> above = other.T.Above(points);
        for (size_t i = 0; i < above.size(); ++i)
            if (sign * above[i] > kBlunder) beyond << numbers[i], depth = std::max(depth, std::abs(above[i]));
    };
    add(upper, lower, -1);
    add(lower, upper, 1);
    if (beyond.isEmpty()) return {};
    return NamePoints(u"Górna powierzchnia leży do %1 m pod dolną i objętość jest tam ujemna. Punkty"_s.arg(
                          platform::FixedNumber(depth, 2)),
                      beyond);
}

// How far the boundary lies off one of the surveyed surfaces. 0: the volume is much the same without its heights, as on
// ground that rises and falls between the surveyed points.
static double ApartWithEffect(const Ring& ogr, std::vector<TTriangulation> surveyed, double level, double volume) {
    double apart = 0;
    for (const TTriangulation& T : surveyed) apart = std::max(apart, ApartFromBoundary(T, ogr));
    if (apart <= kBlunder) return 0;
    for (TTriangulation& T : surveyed) T.RemoveDuplicates(), T.PoziomOdniesienia(level);
    const double without = IterateVolume(surveyed[0], ogr).vol - IterateVolume(surveyed[1], ogr).vol;
    return std::abs(without - volume) > std::abs(volume) / 50 ? apart : 0;
}

std::expected<TFMasy::Result, QString> TFMasy::Measure() {
    FillSourceList();  // a dialog may have changed the job while this window stayed in front
    Result result;
    const auto ogr = TakeBoundary(result.boundary);
    if (!ogr) return std::unexpected(ogr.error());
    QStringList flat;
    for (const Punkt& p : result.boundary)
        if (!p.HasHeight()) flat << p.Nr;
    flat.removeDuplicates();
    if (!flat.isEmpty()) result.doubts << NoHeight(flat) + u": przyjęto wysokość terenu"_s;
    const platform::Progress phases(windowTitle());
    auto& [upper, lower] = result.surfaces;
    upper = LoadListIntoTriangulation(kUpper, flat);
    if (IsDifferenceMode()) lower = LoadListIntoTriangulation(kLower, flat);

    const auto used = std::span(result.surfaces).first(IsDifferenceMode() ? 2 : 1);
    std::vector<TTriangulation> surveyed;
    for (Surface& surface : used) {
        surface.T.MeetCorners(*ogr);
        surveyed.push_back(surface.T);
        if (IsDifferenceMode() && GoesBeyond(surface.T, *ogr))
            result.doubts
                << u"Obwodnica wychodzi poza punkty jednej z powierzchni: objętość jest właściwa tylko wtedy, gdy obie "
                   "powierzchnie stykają się tam na obwodnicy"_s;
        if (const QString renumbered = HoldsRenumbered(NumbersOf(surface.points)); !renumbered.isEmpty())
            result.doubts << renumbered;
        const auto doubts = PrepareSurface(surface.T, *ogr);
        if (!doubts) return std::unexpected(doubts.error());
        result.doubts << *doubts;
    }
    result.poziomOdn = IsDifferenceMode() ? std::min(upper.T.Hmin(), lower.T.Hmin()) : NumberIn(Poziom->text());
    for (Surface& surface : used) {
        surface.T.PoziomOdniesienia(result.poziomOdn);
        const auto found = Judged(IterateVolume(surface.T, *ogr), *ogr, {});
        if (!found) return std::unexpected(found.error());
        surface.found = *found;
        result.doubts << found->doubts;
    }
    result.vol = upper.found.vol - lower.found.vol;
    if (const double apart = IsDifferenceMode() ? ApartWithEffect(*ogr, surveyed, result.poziomOdn, result.vol) : 0;
        apart > 0)
        result.doubts << u"Obwodnica leży do %1 m nad lub pod jedną z powierzchni, a jej wysokości liczą się w obu: "
                         "objętość może być fałszywa. Obrysuj obszar punktami bez wysokości"_s.arg(
                             platform::FixedNumber(apart, 2));
    if (const QString overlap = Overlap(upper, lower, result.poziomOdn); !overlap.isEmpty()) result.doubts << overlap;
    if (const double gap = std::abs(upper.found.polepoz - lower.found.polepoz); IsDifferenceMode() && gap > 0.01)
        result.doubts << platform::Format(u"Uwaga! pole powierzchni górnej i dolnej rózni się o %0.2f m2", {gap},
                                          fSession.Format().Style())
                      << u"Rzuty górnej i dolnej powierzchni muszą się pokrywać!"_s
                      << u"Radzimy użyć wspólny Obrys obszaru"_s;
    result.doubts.removeDuplicates();
    return result;
}

bool TFMasy::Calculate() {
    const MessageMode logged(fSession.Mesg(), TMsgType::mtWsad);
    const platform::BusyCursor busy;
    fResult.reset();
    auto result = Measure();
    if (!result) {
        fSession.Mesg().error(result.error());
        return false;
    }
    fResult = std::move(*result);
    TellVolume(fSession, u"Objętość = %0.2f", fResult->vol, fResult->doubts);
    return true;
}

// Reports and views are calculated anew, so that they show the volume of their own points and level.
void TFMasy::PrintReport() {
    NeedComputed(fSession);
    if (!Calculate()) return;
    const Result result = *fResult;
    const auto& [upper, lower] = result.surfaces;
    Report& report = fSession.Report();
    report.ReportBegin();
    report.ReportLine(u"Obliczenie objętości mas ziemi"_s);
    report.ReportLine({});
    report.ReportLineFmt(u"Objętość: %0.2f m3", {result.vol});
    for (const QString& doubt : result.doubts) report.ReportLine(doubt);
    ReportPartialPlot(fSession, PartialPlotWith(fSession, result.boundary));
    report.ReportLineFmt(
        u"Poziom odniesienia: %s",
        {IsDifferenceMode() ? fSession.Format().FloatToStrRound(2, result.poziomOdn) : Poziom->text()});
    report.ReportLine({});
    report.ReportLine(u"Obwodnica ograniczająca obszar obliczeń:"_s);
    if (!result.boundary.empty())
        ReportPoints(fSession, result.boundary, u"+-------------------------------------------------------+"_s);
    report.ReportLine({});

    const double boundaryArea = EnclosedArea(result.boundary);
    const double area = boundaryArea > 0 ? boundaryArea : upper.found.polepoz;
    report.ReportLine(IsDifferenceMode() ? u"Punkty górne"_s : u"Pomierzone punkty:"_s);
    ReportPointBlock(upper, boundaryArea);
    if (IsDifferenceMode()) {
        report.ReportLine(u"Punkty dolne"_s);
        ReportPointBlock(lower, boundaryArea);
    }
    report.ReportLine(u"Przybliżona kontrola:"_s);
    if (const double dH = upper.found.hsr - lower.found.hsr; IsDifferenceMode())
        report.ReportLineFmt(u"Średnia miąższość dHśr = %s Przybliżona objętość (dHśr*powierzchnia) = %0.2f",
                             {fSession.Format().FloatToStrH(dH), dH * area});
    else
        ReportMeanHeight(fSession, upper.found.hsr, area);
    report.ReportEnd();
}

void TFMasy::ReportPointBlock(const Surface& surface, double boundaryArea) {
    Report& report = fSession.Report();
    const Formats& format = fSession.Format();
    report.ReportLine({});
    ReportPoints(fSession, surface.points);
    report.ReportLine({});
    report.ReportLineFmt(u"Pole pow. skośne: %s m2", {format.FloatToStrArea(surface.found.polec)});
    report.ReportLine({});
    if (boundaryArea > 0) report.ReportLineFmt(u"Pole obwodnicy: %s m2", {format.FloatToStrArea(boundaryArea)});
    report.ReportLineFmt(u"Suma pól trójkątów: %s m2", {format.FloatToStrArea(surface.found.polepoz)});
}

void TFMasy::ShowSketch() {
    if (!Calculate()) return;
    KnownSketchEditor::Now()(fSession, *this).SetSzkic([this](SketchCalls& szkic) { DrawVolumeSketch(szkic); });
}

// The fills come first, or they would hide the sides of their neighbours.
void TFMasy::DrawVolumeSketch(SketchCalls& szkic) {
    constexpr int kYellow = 0x00FFFF;
    const TTriangulation& T = fResult->surfaces[fShown].T;
    szkic.SetPen(Qt::DotLine);
    for (const Trojkat& t : T.Trojkaty) {
        const TerrainPoint &a = T.Punkty[t.a], &b = T.Punkty[t.b], &c = T.Punkty[t.c];
        if (t.inside) szkic.Solid(a.x, a.y, b.x, b.y, c.x, c.y, kYellow);
    }
    for (const Trojkat& t : T.Trojkaty) {
        for (const auto& [from, to] : {std::pair(t.a, t.b), {t.a, t.c}, {t.c, t.b}})
            szkic.Line(T.Punkty[from].x, T.Punkty[from].y, T.Punkty[to].x, T.Punkty[to].y);
        const TerrainPoint middle = T.Centroid(t);
        szkic.TextOut(middle.x, middle.y, platform::FixedNumber(T.TrianVol(t), 0));
    }
    for (const TerrainPoint& p : T.Punkty) szkic.TextOut(p.x, p.y, fSession.Format().FloatToStrH(p.z));
    szkic.SetPen(Qt::SolidLine);
    if (!fResult->boundary.empty()) szkic.Polygon(fResult->boundary, {});
}

void TFMasy::Show3D() {
    if (Calculate()) TDlg3D(fSession, fResult->surfaces[fShown].T).ShowModal();
}

}  // namespace fieldor
