#include "APPS/Fieldor/sketch/tools/LineTool.h"

#include <stdexcept>

#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace fieldor {
namespace {

const Angle kRight = Angle::FromGon(100);

// Nothing: the user has cancelled or typed nothing.
std::optional<double> AskDistance(const QString& prompt) {
    const auto text = Prompts::The().Input(u"Domknięcie wcięciem"_s, prompt);
    if (!text || text->trimmed().isEmpty()) return {};
    const auto distance = platform::ReadNumber(*text, platform::DecimalMark::Either);
    if (!distance) throw std::runtime_error(u"\"%1\" nie jest liczbą"_s.arg(*text).toStdString());
    return distance;
}

}  // namespace

PointXY LineTool::Vertex(int index) const {
    const T_Real_Point p = GBLine->GetPoint(index < 0 ? Vertices() + index : index);
    return {p.X, p.Y};
}

void LineTool::Press(const Mouse& mouse) {
    if (mouse.button == Qt::RightButton)
        fRightPress = mouse.at;
    else
        SnappingTool::Press(mouse);
}

// Dragging with that button moves the picture.
void LineTool::Release(const Mouse& mouse) {
    if (mouse.button != Qt::RightButton || !GBLine || !OnMenu) return;
    if (IsStill(fRightPress, mouse.at)) OnMenu();
}

void LineTool::DrawFigure(QPainter& canvas) const {
    if (!GBLine) return;
    GBLine->DrawShape(canvas, fPaper.Viewport);
    for (int i = 0; i < Vertices(); ++i) DrawHandle(canvas, Vertex(i));
    DrawLineToCursor(canvas, Vertex(-1));
}

void LineTool::AddLinePoint(double X, double Y) {
    constexpr double kSamePlace = 1e-5;  // metres
    if (GBLine && DistXY(X, Y, Vertex(-1).X, Vertex(-1).Y) < kSamePlace) return;
    const SketchStyle& style = fPaper.Style;
    if (!GBLine)
        GBLine =
            std::make_unique<T_Line>(X, Y, style.ActiveLayer, style.ActiveColor, style.ActiveLine, style.ActiveWidth);
    GBLine->AddPoint(X, Y);
    MovePt.reset();
    fPaper.update();
}

void LineTool::EndLine() {
    if (Vertices() < 2) return ResignLine();
    fPaper.ObjectList.Add(std::move(GBLine));
    fPaper.ValidateObjects();
}

void LineTool::ResignLine() {
    GBLine.reset();
    fPaper.update();
}

void LineTool::CloseLine() {
    if (Vertices() < 3) return;
    const PointXY first = Vertex(0);
    AddLinePoint(first.X, first.Y);
    EndLine();
}

void LineTool::DelFirstVertex() {
    if (Vertices() < 2) return;
    GBLine->RemoveVertex(0);
    fPaper.update();
}

void LineTool::DelLastVertex() {
    if (Vertices() < 2) return;
    GBLine->RemoveVertex(Vertices() - 1);
    fPaper.update();
}

void LineTool::ClosePerLine() {
    if (Vertices() < 3) return;
    const PointXY A = Vertex(0), B = Vertex(1), Y = Vertex(-2), Z = Vertex(-1);
    const auto C = LineIntersection(A.X, A.Y, AzimuthXY(A.X, A.Y, B.X, B.Y) + kRight, Z.X, Z.Y,
                                    AzimuthXY(Y.X, Y.Y, Z.X, Z.Y) + kRight);
    if (!C) return Prompts::The().Tell(u"Zamknięcie prostopadłe jest niemożliwe"_s);
    AddLinePoint(C->X, C->Y);
    CloseLine();
}

void LineTool::CloseCalcLine() {
    if (Vertices() < 2) return;
    const auto dA = AskDistance(u"Podaj odległość od punktu początkowego"_s);
    if (!dA) return;
    const auto dB = AskDistance(u"Podaj odległość od punktu końcowego"_s);
    if (!dB) return;

    const PointXY A = Vertex(0), B = Vertex(-1);
    // On the outer side of the figure.
    const bool leftwards = LineEnclosedArea(*GBLine) < 0;
    const auto C =
        leftwards ? CircleCircleXY(A.X, A.Y, *dA, B.X, B.Y, *dB) : CircleCircleXY(B.X, B.Y, *dB, A.X, A.Y, *dA);
    if (!C) return Prompts::The().Tell(u"Podane odległości nie tworzą wcięcia"_s, Prompts::Icon::Warning);
    AddLinePoint(C->X, C->Y);
    CloseLine();
}

}  // namespace fieldor
