// The commands of TFMasyGr that change its model.
#include <QApplication>
#include <QStatusTipEvent>

#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/areas/terrain/windows/ModelTools.h"
#include "APPS/Fieldor/areas/terrain/windows/TerrainModelWindow.h"
#include "APPS/Fieldor/areas/terrain/windows/VolumeTexts.h"
#include "APPS/Fieldor/areas/windows/PlotListDialog.h"
#include "APPS/Fieldor/core/pointlist/AllPoints.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/sketch/tools/RectTools.h"
#include "PLATFORM/system/Stepping.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace fieldor {

using namespace terrain;

// A file keeps so many. With more, a row of points could bend the other way once it is opened, and triangles cross.
constexpr int kDecimals = 4;

// A model takes no others from the job.
QStringList TFMasyGr::PossiblePoints() {
    std::vector<Punkt> points = AllPoints(fSession.Database());
    std::erase_if(points, [this](const Punkt& p) { return !p.HasHeight() || !IsPlaced(fSession.Setup(), p); });
    return NumbersOf(points);
}

void TFMasyGr::AddPoints() {
    if (ObjectList.Count() > 0 && Prompts::The().AskToLose(u"Usunąć poprzednią zawartość rysunku?"_s))
        ObjectList.RemoveWhere([](const T_Node&) { return true; });
    RedrawModel();
    std::vector<Punkt> chosen = fSession.The<TDlgListPkt>().Choose();
    if (chosen.empty()) return;
    TakeNewNumbers();
    const MessageMode logged(fSession.Mesg(), TMsgType::mtWsad);  // what is left out stays above the volume
    const auto flat = std::ranges::stable_partition(chosen, &Punkt::HasHeight);
    if (!flat.empty()) fSession.Mesg().warning(NoHeight(NumbersOf({flat.begin(), flat.end()})));
    chosen.erase(flat.begin(), flat.end());
    KeepPlaced(chosen, fSession.Setup(), fSession.Mesg());
    fKnown = PossiblePoints();
    QSet<QString> known;  // the list still holds what was added before
    for (const T_Free_Point* point : ObjectList.All<T_Free_Point>()) known << point->Number;
    std::erase_if(chosen, [&](const Punkt& point) { return known.contains(point.Nr); });
    RoundVertices(chosen, kDecimals);
    {
        const UndoStep step(ObjectList);
        for (const Punkt& p : chosen)
            AddModelPoint(ObjectList, p, fSession.Format().FloatToStrH(p.H), fSession.Setup().SzkicFont);
    }
    ShowAll();
    OfferTriangulation();
}

void TFMasyGr::RemovePoints() {
    const auto nr = Prompts::The().Input(u"Usuwanie punktu"_s, u"Podaj nr punktu do usunięcia"_s);
    if (!nr) return;
    const T_Free_Point* point = ObjectList.FindPoint(nr->trimmed());
    const PointXY at = point ? PointXY{point->X, point->Y} : PointXY();
    if (!RemoveModelPoints(ObjectList, nr->trimmed(), [this](double h) { return fSession.Format().FloatToStrH(h); }))
        return Prompts::The().Tell(u"Nie znaleziono"_s, Prompts::Icon::Error);
    const MessageMode logged(fSession.Mesg(), TMsgType::mtWsad);  // stays above the volume
    if (IsDrawnTo(ObjectList, at) && !ModelPoints(ObjectList).At(at))
        fSession.Mesg().warning(
            u"Połączenia narysowane do punktu %1 nie liczą się już do objętości. Linie nieciągłości terenu utwórz "
            "ponownie"_s.arg(nr->trimmed()));
    RedrawModel();
    OfferTriangulation();
}

void TFMasyGr::OfferTriangulation() {
    if (Prompts::The().AskYesNo(u"Czy przeprowadzić od razu podział na trókąty?"_s)) Calculate(Triangles::Anew);
}

void TFMasyGr::UseConnectionTool() {
    const auto join = [this](double x1, double y1, double x2, double y2) {
        AddConnection(ObjectList, {x1, y1}, {x2, y2});
        RedrawModel();
        const ModelPoints points(ObjectList);
        QStatusTipEvent status(points.FreePointNumberAt({x1, y1}) + u" - "_s + points.FreePointNumberAt({x2, y2}));
        QApplication::sendEvent(this, &status);
    };
    Paper->Use<SegmentTool>(join, true);
}

void TFMasyGr::ConnectByNumbers() {
    const auto ask = [this](const QString& prompt) {
        const auto nr = Prompts::The().Input(u"Tworzenie połączenia nr-nr"_s, prompt);
        return nr ? ObjectList.FindPoint(nr->trimmed()) : nullptr;
    };
    const T_Free_Point* from = ask(u"Podaj nr punktu początkowego"_s);
    const T_Free_Point* to = from ? ask(u"Podaj nr punktu końcowego"_s) : nullptr;
    if (to) AddConnection(ObjectList, {from->X, from->Y}, {to->X, to->Y});
}

bool TFMasyGr::MayReplaceBoundary() {
    UseArrow();
    return !FindBoundaryLine(ObjectList) ||
           Prompts::The().AskToLose(u"Na tym rysunku już wprowadzono obwodnicę, usunąć ją?"_s);
}

void TFMasyGr::UseBoundaryTool() {
    if (!MayReplaceBoundary()) return;
    ObjectList.RemoveWhere(IsBoundaryLine);
    Paper->Use<BoundaryTool>([this] { PopupMLine->popup(QCursor::pos()); });
    Paper->setFocus();
}

void TFMasyGr::BoundaryFromPlot() {
    if (!MayReplaceBoundary()) return;
    const std::vector<TDzialka> plots = TDlgArea(fSession).Choose();
    std::vector<Punkt> corners;
    if (plots.empty() || !LoadPlotBoundaryPoints(fSession, plots.front().nr, corners) || corners.empty()) return;
    TakeNewNumbers();
    WarnOfPartialPlot(fSession, plots.front().nr);
    RoundVertices(corners, kDecimals);
    Ring ogr;
    for (const Punkt& p : corners) ogr.push_back({p.X, p.Y, p.H});
    const std::vector<TerrainPoint> points = LoadModelIntoTriangulation(ObjectList).T.Punkty;
    const std::vector<int> measured = MeasuredAtCorners(ogr, points);
    auto line = std::make_unique<T_Line>(0, 0, 0, 0, 0, 3.5);
    const auto add = [&](size_t i) {
        const TerrainPoint& at = measured[i] < 0 ? ogr[i] : points[measured[i]];
        line->AddPoint(at.x, at.y, at.z);
        line->Name += corners[i].Nr + u' ';
    };
    for (size_t i = 0; i < corners.size(); ++i) add(i);
    if (!line->Closed()) add(0);
    const UndoStep step(ObjectList);
    ObjectList.RemoveWhere(IsBoundaryLine);
    ObjectList.Add(std::move(line));
}

// The boundary names the corners that it has taken from a plot.
void TFMasyGr::TakeNewNumbers() {
    const std::vector<T_Free_Point*> points = ObjectList.All<T_Free_Point>();
    const std::vector<T_Line*> lines = ObjectList.All<T_Line>();
    std::vector<Punkt> before;
    for (const T_Free_Point* p : points) before.push_back({p->Number, p->X, p->Y, p->Height});
    for (const T_Line* line : lines) {
        const QStringList corners = line->Name.split(u' ', Qt::SkipEmptyParts);
        for (int i = 0; i < corners.size() && i < std::ssize(line->VertexList()); ++i) {
            const T_Real_Point at = line->GetPoint(i);
            before.push_back({corners[i], at.X, at.Y, at.Z});
        }
    }
    const PointKeys keys = std::exchange(fKeys, KeysOfPoints(fSession.Database()));
    const NewNumbers numbers = NewNumbersOf({before, keys}, {AllPoints(fSession.Database()), fKeys}, fKnown);
    if (numbers.isEmpty()) return;
    const UndoStep step(ObjectList);
    const auto renumber = [&](T_Node& node, QString& text) {
        QStringList list = text.split(u' ');
        Renumber(list, numbers);
        ObjectList.AddUndo(node, udModify);
        text = list.join(u' ');
    };
    for (T_Free_Point* point : points) renumber(*point, point->Number);
    for (T_Text* label : ObjectList.All<T_Text>())
        if (label->LayerNumber == kNumbers) renumber(*label, label->Text);
    for (T_Line* line : lines)
        if (!line->Name.isEmpty()) renumber(*line, line->Name);
    Renumber(fKnown, numbers);
}

std::vector<ModelMove> TFMasyGr::PointsMoved(QStringList& gone) {
    constexpr double kSameHeight = 0.0006;  // a file keeps millimetres
    std::vector<ModelMove> moves;
    const auto look = [&](const QString& nr, const T_Real_Point& at, T_Free_Point* point = nullptr) {
        auto now = fSession.Points().FindPlaced(nr);
        if (!now) return void(gone << nr);
        RoundVertices({&*now, 1}, kDecimals);
        if (!IsAt({now->X, now->Y}, {at.X, at.Y}, 0.001) || std::abs(now->H - at.Z) > kSameHeight)
            moves.push_back({{at.X, at.Y}, *now, point});
    };
    const std::vector<T_Free_Point*> points = ObjectList.All<T_Free_Point>();
    for (T_Free_Point* point : platform::Stepping(u"Odczyt punktów"_s, points))
        look(point->Number, {point->X, point->Y, point->Height}, point);
    const T_Line* boundary = FindBoundaryLine(ObjectList);
    const QStringList corners = boundary ? boundary->Name.split(u' ', Qt::SkipEmptyParts) : QStringList();
    const ModelPoints known(ObjectList);
    for (int i = 0; i < corners.size() && i < std::ssize(boundary->VertexList()); ++i)
        if (const T_Real_Point at = boundary->GetPoint(i); !known.At({at.X, at.Y})) look(corners[i], at);
    return moves;
}

// Corners of the boundary count without being added.
QStringList TFMasyGr::LaterPoints() {
    const T_Line* boundary = FindBoundaryLine(ObjectList);
    QStringList counted = boundary ? boundary->Name.split(u' ', Qt::SkipEmptyParts) : QStringList();
    const QStringList before = fKnown + counted;
    for (const T_Free_Point* point : ObjectList.All<T_Free_Point>()) counted << point->Number;
    return LaterBeside(counted, before, PossiblePoints());
}

void TFMasyGr::RefreshPointsFromTable() {
    TakeNewNumbers();
    if (fKnown.isEmpty()) fKnown = PossiblePoints();  // a file of an older version names none
    QStringList gone;
    const std::vector<ModelMove> moves = PointsMoved(gone);
    gone.removeDuplicates();
    fGone = gone.isEmpty() ? QString() : NamePoints(u"Model liczy się też z punktów, których nie ma w bazie", gone);
    if (!gone.isEmpty()) fSession.Mesg().warning(fGone);
    fSession.Mesg().warning(u"Nowych punktów nie ma w modelu i nie liczą się do objętości", LaterPoints());
    if (const T_Line* boundary = FindBoundaryLine(ObjectList)) WarnOfMissingCorners(fSession, boundary->Name);
    if (!moves.empty() &&
        Prompts::The().AskYesNo(u"Współrzędne niektórych punktów uległy zmianie w bazie, odświeżyć?"_s))
        MoveModelPoints(ObjectList, moves, [this](double h) { return fSession.Format().FloatToStrH(h); });
}

}  // namespace fieldor
