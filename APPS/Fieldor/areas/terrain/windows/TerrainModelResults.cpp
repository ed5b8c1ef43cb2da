// The volume of the model in TFMasyGr, with its report and view.
#include "APPS/Fieldor/areas/terrain/windows/TerrainModelWindow.h"
#include "APPS/Fieldor/areas/terrain/windows/TerrainViewDialog.h"
#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/reports/Report.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace fieldor {

using namespace terrain;

namespace {

std::vector<Punkt> CornersOf(const T_Line& boundary, const ModelPoints& points) {
    const QStringList ofPlot = boundary.Name.split(u' ', Qt::SkipEmptyParts);
    std::vector<Punkt> corners;
    for (int i = 0; i < int(boundary.VertexList().size()); ++i) {
        const T_Real_Point v = boundary.GetPoint(i);
        const T_Free_Point* point = points.At({v.X, v.Y});
        corners.push_back({point ? point->Number : ofPlot.value(i), v.X, v.Y, point ? point->Height : v.Z});
    }
    return corners;
}

// By the numbers of their points.
QStringList DrawnConnections(const T_Object_List& model, std::span<const Connection> sides) {
    const ModelPoints points(model);
    QStringList names;
    for (const auto& [P, Q] : DrawnAcross(model, sides)) {
        const QString from = points.FreePointNumberAt(P), to = points.FreePointNumberAt(Q);
        if (!from.isEmpty() && !to.isEmpty()) names << from + u'-' + to;  // the others have lost a point
    }
    return names;
}

// They were added, or have lost their connections, since the triangles were made.
QStringList NotInTriangles(const TTriangulation& T, const ModelPoints& points) {
    std::vector<bool> isCorner(T.Punkty.size());
    for (const Trojkat& t : T.Trojkaty)
        for (const int corner : {t.a, t.b, t.c}) isCorner[corner] = true;
    QStringList names;
    for (size_t i = 0; i < isCorner.size(); ++i)
        if (!isCorner[i]) names << points.FreePointNumberAt(T.Punkty[i].Plan());
    names.removeAll(QString());  // corners of the boundary
    return names;
}

}  // namespace

// Its warnings speak against the volume.
std::expected<ModelSurface, QString> TFMasyGr::Surface(double level, Triangles triangles) {
    const platform::Progress phases(windowTitle());
    ModelSurface surface = LoadModelIntoTriangulation(ObjectList);
    const auto doubts = PrepareSurface(surface.T, surface.ogr);
    if (!doubts) return std::unexpected(doubts.error());
    surface.warnings << *doubts;
    surface.T.PoziomOdniesienia(level);
    if (triangles == Triangles::Anew) {
        surface.T.Make();
        return surface;
    }
    surface.T.AddCorners(surface.ogr);  // connections of older versions end there
    const auto missing = TrianglesFromConnections(surface.T, ObjectList);
    if (!missing) return std::unexpected(missing.error());
    const ModelPoints points(ObjectList);
    for (const auto& [P, Q] : *missing)
        surface.warnings << u"Uwaga! brak połączenia [%1] - [%2]"_s.arg(points.FreePointNumberAt(P),
                                                                        points.FreePointNumberAt(Q));
    if (const QStringList left = NotInTriangles(surface.T, points); !left.isEmpty())
        surface.warnings << NamePoints(u"Punkty, które nie mają trójkątów, nie liczą się do objętości", left);
    return surface;
}

// New triangles have only points of the model and corners of the boundary, so their connections give the same volume.
bool TFMasyGr::Calculate(Triangles triangles) {
    if (DelSpacesTabs(Poziom->text()).isEmpty()) Poziom->setText(u"0"_s);
    const double level = NumberIn(Poziom->text());
    if (Paper->DrawingTool() == dtLine) UseArrow();
    const MessageMode logged(fSession.Mesg(), TMsgType::mtWsad);
    RefreshPointsFromTable();
    const platform::BusyCursor busy;
    fResult.reset();
    auto surface = Surface(level, triangles);
    auto found = surface ? Judged(surface->T.CountVolume(surface->ogr), surface->ogr, surface->warnings)
                         : std::unexpected(surface.error());
    if (!found) {
        fSession.Mesg().error(found.error());
        return false;
    }

    const bool modified = ObjectList.Modified || triangles == Triangles::Anew;
    const UndoStep step(ObjectList);
    if (triangles == Triangles::Anew) {
        const std::vector<Connection> sides = SidesOf(surface->T);
        if (const QStringList drawn = DrawnConnections(ObjectList, sides); !drawn.isEmpty())
            found->doubts << NamePoints(
                u"Nowe trójkąty zastąpiły narysowane połączenia. Linie nieciągłości terenu utwórz ponownie", drawn);
        AddConnections(ObjectList, sides);
    }
    LabelVolumes(ObjectList, surface->T, fSession.Setup().SzkicFont);
    ObjectList.Modified = modified;
    fResult = Result{*found, ObjectList.Revision(), Poziom->text()};
    RedrawModel();
    TellVolume(fSession, u"Objętość = %0.2f m3", found->vol, found->doubts);
    return true;
}

bool TFMasyGr::BringUpToDate() {
    const auto isCurrent = [this] {
        return fResult && fResult->revision == ObjectList.Revision() && fResult->level == Poziom->text();
    };
    if (isCurrent()) RefreshPointsFromTable();
    return isCurrent() || Calculate(Triangles::FromConnections);
}

void TFMasyGr::PrintReport() {
    NeedComputed(fSession);
    if (!BringUpToDate()) return;
    Report& report = fSession.Report();
    report.ReportBegin();
    report.ReportLine(u"Obliczenie objętości mas ziemi"_s);
    report.ReportLineFmt(u"Poziom odniesienia: %s", {fResult->level});
    report.ReportLineFmt(u"Objętość: %0.2f", {fResult->vol});
    for (const QString& doubt : fResult->doubts) report.ReportLine(doubt);
    if (!fGone.isEmpty()) report.ReportLine(AsData(fGone));
    report.ReportLineFmt(u"Pole pow. skośne: %s m2", {fSession.Format().FloatToStrArea(fResult->polec)});
    const T_Line* boundary = FindBoundaryLine(ObjectList);
    if (boundary) {
        report.ReportLine({});
        report.ReportLine(u"Obwodnica ograniczająca obszar obliczeń:"_s);
        ReportPoints(fSession, CornersOf(*boundary, ModelPoints(ObjectList)));
    }
    for (const QString& line : {QString(), u"Pomierzone punkty:"_s, QString()}) report.ReportLine(line);
    std::vector<Punkt> points;
    for (const T_Free_Point* p : ObjectList.All<T_Free_Point>()) points.push_back({p->Number, p->X, p->Y, p->Height});
    ReportPoints(fSession, points);
    report.ReportLine({});
    ReportMeanHeight(fSession, fResult->hsr, boundary ? std::abs(LineEnclosedArea(*boundary)) : fResult->polepoz);
    report.ReportEnd();
}

void TFMasyGr::Show3D() {
    RefreshPointsFromTable();
    TTriangulation T;
    {
        const MessageMode logged(fSession.Mesg(), TMsgType::mtWsad);
        const platform::BusyCursor busy;
        auto surface = Surface(0, Triangles::FromConnections);
        if (!surface) return fSession.Mesg().error(surface.error());
        for (const QString& warning : surface->warnings) fSession.Mesg().warning(warning);
        T = std::move(surface->T);
    }
    TDlg3D(fSession, std::move(T)).ShowModal();
}

}  // namespace fieldor
