#include <QApplication>
#include <QClipboard>
#include <set>

#include "APPS/Fieldor/areas/Boundary.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/windows/FontChoice.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/sketch/tools/TextTools.h"
#include "APPS/Fieldor/sketch/windows/LineLookDialog.h"
#include "APPS/Fieldor/sketch/windows/SketchTextDialog.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;
using platform::Prompts;

namespace fieldor {
namespace {

void Refuse(const QString& why) { Prompts::The().Tell(why, Prompts::Icon::Error); }

}  // namespace

void SketchClipboard::Take(T_Object_List::Nodes objects) {
    fObjects = std::move(objects);
    emit Changed();
}

// A line that is being drawn is the last step.
void TFSzkic::Undo() {
    const bool begunOnly = LineInUse() && LineInUse()->Vertices() == 1;
    CMMouseLeave();
    Paper->CancelTool();
    if (!begunOnly) ObjectList.Undo();
    ValidateObjects();
}

void TFSzkic::Redo() {
    ObjectList.Redo();
    ValidateObjects();
}

// --- the selection

// The first selected line, arc or text decides what is changed: all lines, all arcs or all texts. A user who declines
// arcs or texts is offered the next kind.
void TFSzkic::EditSelection() {
    std::set declined{T_Node::Kind::FreePoint};
    for (const auto& node : ObjectList) {
        if (!node->Selected || !declined.insert(node->kind).second) continue;
        if (const auto* line = dynamic_cast<T_Line*>(node.get())) {
            EditLook(*line, line->LineCode, line->Width);
            return;
        }
        const auto* arc = dynamic_cast<T_Arc*>(node.get());
        if (arc ? EditLook(*arc, arc->Code, arc->Width) : EditTexts(static_cast<T_Text&>(*node))) return;
    }
}

// False: cancelled.
bool TFSzkic::EditLook(const T_Node& first, int code, double width) {
    const auto look = fSession.The<TLineEditDlg>().Edit(first.Color, code, width);
    if (look) ChangeLook(ObjectList, first.kind, *look);
    ValidateObjects();
    return look.has_value();
}

bool TFSzkic::EditTexts(T_Text& first) {
    T_Text edited = first;
    edited.Color = Paper->Style.ActiveColor;
    const ModalResult result = fSession.The<TTextDlg>().Edit(edited);
    if (result == ModalResult::Ok) ChangeTexts(ObjectList, first, edited);
    if (result == ModalResult::Yes) {
        CMMouseLeave();
        Use<ObliqueTextTool>(TextBtn, edited, &first);
    }
    ValidateObjects();
    return result != ModalResult::Cancel;
}

void TFSzkic::Copy() {
    T_Object_List::Nodes copies;
    for (const auto& node : ObjectList)
        if (node->Selected) copies.push_back(node->Duplicate());
    fSession.The<SketchClipboard>().Take(std::move(copies));
}

void TFSzkic::Cut() {
    Copy();
    DeleteSelection();
}

void TFSzkic::DeleteSelection() {
    ObjectList.RemoveSelectedNode();
    ValidateObjects();
}

void TFSzkic::Paste() {
    UnselectObjects(ObjectList);
    const int before = ObjectList.Count();
    const UndoStep step(ObjectList);
    for (const auto& node : fSession.The<SketchClipboard>().Objects())
        ObjectList.Add(node->Duplicate()).Selected = true;
    ShowAddedSince(before);
}

void TFSzkic::SelectAll() {
    for (const auto& node : ObjectList) node->Selected = node->Selected || node->Showed(Viewport);
    ValidateObjects();
}

void TFSzkic::SelectBy(bool inside) {
    const bool closed = SelectByLines(ObjectList, Viewport, inside);
    ValidateObjects();
    if (!closed) Refuse(u"Linia musi być domknięta"_s);
}

void TFSzkic::PlotInfo() {
    const auto lines = ObjectList.All<T_Line>();
    const auto plot = std::ranges::find_if(
        lines, [&](T_Line* line) { return line->Selected && line->Showed(Viewport) && !line->VertexList().empty(); });
    if (plot == lines.end()) return Refuse(u"Najpierw zaznacz działkę"_s);
    TellMovedPoints();
    std::vector<Punkt> boundary;
    for (const T_Line_Point& v : (*plot)->VertexList()) boundary.push_back({{}, (*plot)->X + v.x, (*plot)->Y + v.y});
    const double area = AreaInUnit(fSession.Setup(), BoundaryArea(fSession.Setup(), boundary));
    fSession.Mesg().msg(u"Działka nr: [%1] Pole = %2"_s.arg((*plot)->Name, fSession.Format().FloatToStrArea(area)));
}

// --- points

void TFSzkic::FindPoint() {
    const auto typed = Prompts::The().Input(u"Szukanie punktu"_s, u"Podaj nr punktu"_s);
    if (!typed) return;
    const QString number = DelSpacesTabs(*typed);
    UnselectObjects(ObjectList);
    bool found = false, inView = true;
    for (T_Free_Point* point : ObjectList.All<T_Free_Point>()) {
        if (point->Number != number || !point->Showed(Viewport)) continue;
        point->Selected = found = true;
        inView = inView && point->Visible(Viewport);
    }
    if (!inView) Viewport.SetAllObjects(ObjectList);
    ValidateObjects();
    if (!found) Refuse(u"Nie znaleziono punktu "_s + *typed);
}

QSet<QString> TFSzkic::Texts() const {
    QSet<QString> texts;
    for (const T_Text* text : ObjectList.All<T_Text>()) texts << text->Text;
    return texts;
}

bool TFSzkic::IsLabelledOtherwise(const T_Free_Point& point, double now, const QSet<QString>& texts) const {
    const QString height = fSession.Format().FloatToStrH(point.Height);
    return height != fSession.Format().FloatToStrH(now) && texts.contains(height);
}

void TFSzkic::TellOutdated(const QStringList& numbers) {
    fSession.Mesg().warning(u"Linie i opisy szkicu pozostały takie, jak przed zmianą punktów", numbers);
}

// A point that the job has changed since comes in the place of the former one.
void TFSzkic::AddPointsOfJob() {
    const std::vector<Punkt> chosen = fSession.The<TDlgListPkt>().ChoosePlaced();
    QHash<QString, QList<const T_Free_Point*>> drawn;
    if (ShowsJob())
        for (const T_Free_Point* point : ObjectList.All<T_Free_Point>()) drawn[point->Number] << point;
    const QSet<QString> texts = Texts();
    QSet<QString> former;
    QStringList outdated;
    for (const Punkt& point : chosen) {
        const auto known = drawn.value(point.Nr);
        if (known.size() != 1) continue;  // a transformation draws a point in both systems
        if (fDrawing.OnList(T_Free_Point(point.Nr, point.X, point.Y, point.H, {}, 0, 0, true))) continue;
        former << point.Nr;
        if (IsLabelledOtherwise(*known[0], point.H, texts) ||
            DistXY(known[0]->X, known[0]->Y, point.X, point.Y) > SamePlace())
            outdated << point.Nr;
    }
    const UndoStep step(ObjectList);
    RemovePoints(ObjectList, former);
    const int before = ObjectList.Count();
    for (const Punkt& point : chosen) fDrawing.Pkt(point.Nr, point.X, point.Y, point.H, 1);
    ShowAddedSince(before);
    TellOutdated(outdated);
}

void TFSzkic::RemovePointsByNumber() {
    while (const auto number = Prompts::The().Input(u"Usuń punkt ze szkicu"_s, u"Numer punktu"_s)) {
        RemovePoints(ObjectList, {*number});
        ValidateObjects();
    }
}

void TFSzkic::ShowInPointTable() {
    QString numbers;
    for (const T_Free_Point* point : ObjectList.All<T_Free_Point>())
        if (point->Selected && !point->Number.isEmpty()) numbers += point->Number + u',';
    if (numbers.isEmpty()) return fSession.Mesg().error(u"Zaznacz jakieś punkty na rysunku"_s);
    QApplication::clipboard()->setText(numbers);
    fSession.The<TDlgListPkt>().WybierzListePkt(numbers);
    KnownRoutine::Find(kPointTable)({fSession, window(), {numbers}});
}

// Where the sketch shows a point of the job, its height may have been corrected there.
void TFSzkic::AddHeightLabels() {
    const QSet<QString> texts = Texts();
    QStringList outdated;
    AddHeights(ObjectList, Viewport, Labels(), fSession.Format(), [&](const T_Free_Point& point) {
        Punkt now;
        const bool isKnown = fSession.Points().FindPkt(point.Number, now) && now.HasHeight();
        const bool isThere = point.Height == 0 || DistXY(now.X, now.Y, point.X, point.Y) <= SamePlace();
        if (!isKnown || !isThere) return point.Height;
        if (IsLabelledOtherwise(point, now.H, texts)) outdated << now.Nr;
        return now.H;
    });
    ValidateObjects();
    TellOutdated(outdated);
}

void TFSzkic::AddXYLabels() {
    AddCoordinates(ObjectList, Viewport, Labels(), fSession.Format());
    ValidateObjects();
}

// --- the rest

void TFSzkic::AddGrid() {
    if (!InsertGrid(ObjectList, Viewport)) Refuse(u"Za dużo krzyży siatki, powiększ rysunek"_s);
    ValidateObjects();
}

void TFSzkic::Explode() {
    ExplodeLines(ObjectList);
    ValidateObjects();
}

void TFSzkic::ChooseSketchFont() {
    if (ChooseFont(fDrawing.Font)) fLabelFont = fDrawing.Font;
}

}  // namespace fieldor
