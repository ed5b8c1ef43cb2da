#pragma once
#include <QPainter>
#include <memory>
#include <vector>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "APPS/Fieldor/core/services/Setup.h"
#include "APPS/Fieldor/sketch/model/Palette.h"
#include "APPS/Fieldor/sketch/model/TerrainRect.h"

// The objects of a sketch, in terrain metres: X points north, Y east.
namespace fieldor {

class T_Viewport;

// Objects with any other layer number are always shown.
enum Layer { kNumbers = 1, kDescriptions = 2, kDrawing = 3 };

class T_Node {
public:
    enum class Kind { Arc, Line, FreePoint, Text };  // in the order in which they are drawn, so texts lie on top

    const Kind kind;
    double X, Y;  // the reference position; moving it moves the object
    int LayerNumber;
    int Color;     // 0xBBGGRR
    QString Name;  // files keep that of a line or a text
    bool Selected = false;
    // Both are the business of the list that holds it.
    int UndoLevel = 0;  // the step in which it was last added or changed
    qint64 Serial = 0;  // rises along the list; an undo copy finds its place by it

    virtual ~T_Node() = default;
    T_Node& operator=(const T_Node&) = delete;

    // On a canvas whose pixels are the viewport's: a window, a picture or a printer.
    virtual void Draw(QPainter& canvas, const T_Viewport& view) const = 0;
    // Its outline in the pen of the canvas, for an object that is being placed or moved.
    virtual void DrawShape(QPainter& canvas, const T_Viewport& view) const = 0;
    // Whether a selection rectangle takes it.
    virtual bool VisibleCut(const TerrainRect& cut) const = 0;
    // Whether a click there hits it.
    virtual bool Selection(const T_Viewport& view, QPointF click) const = 0;
    virtual void GetMax(TerrainRect& extent) const = 0;
    virtual std::unique_ptr<T_Node> Duplicate() const = 0;  // with all fields
    // The rectangle about it on the canvas.
    virtual QRectF Box(const T_Viewport& view) const;

    bool Showed(const T_Viewport& view) const;
    void DrawSelection(QPainter& canvas, const T_Viewport& view) const;  // marks at the corners of its box

protected:
    T_Node(Kind kind, double X0, double Y0, int LayerNumber0, int Color0)
        : kind(kind), X(X0), Y(Y0), LayerNumber(LayerNumber0), Color(Color0) {}
    T_Node(const T_Node&) = default;
};

struct T_Line_Point {
    double x = 0, y = 0;  // from the line's X and Y
    double h = 0;
};

struct T_Real_Point {
    double X = 0, Y = 0, Z = 0;
};

// A polyline, or a polygon whose last vertex repeats the first.
class T_Line : public T_Node {
public:
    static constexpr Kind kKind = Kind::Line;
    static constexpr double kNoHeight = -999999;

    double ContourHeight = kNoHeight;
    int LineCode;        // 0 solid, 1 dotted, any other solid and as thin as the canvas allows
    double Width;        // tenths of a millimetre on paper
    int BrushColor = 0;  // of a filled area; 0: not filled

    T_Line(double X0, double Y0, int LayerNumber0, int Color0, int LineCode0 = 0, double Width0 = kThinLine)
        : T_Node(kKind, X0, Y0, LayerNumber0, Color0), LineCode(LineCode0), Width(Width0) {}

    const std::vector<T_Line_Point>& VertexList() const { return fVertices; }
    void SetVertices(std::vector<T_Line_Point> vertices);
    void AddVertex(const T_Line_Point& vertex);
    void AddPoint(double x, double y, double h = 0) { AddVertex({x - X, y - Y, h}); }  // in terrain coordinates
    void RemoveVertex(int index);
    T_Real_Point GetPoint(int index) const;  // in terrain coordinates

    bool inExtends(double x0, double y0, double tolerance) const;
    bool Closed() const;
    bool Inside(double xx, double yy) const;  // of a closed line; its border belongs to it

    void Draw(QPainter& canvas, const T_Viewport& view) const override;
    void DrawShape(QPainter& canvas, const T_Viewport& view) const override;
    bool VisibleCut(const TerrainRect& cut) const override;
    bool Selection(const T_Viewport& view, QPointF click) const override;
    void GetMax(TerrainRect& extent) const override;
    std::unique_ptr<T_Node> Duplicate() const override { return std::make_unique<T_Line>(*this); }

private:
    void SetExtends();

    std::vector<T_Line_Point> fVertices;
    TerrainRect fExtent;  // of the vertices
};

// Positive when its vertices run clockwise on the map; 0 for fewer than three.
double LineEnclosedArea(const T_Line& Line);

// A text that begins at X, Y with its upper left corner. "^" raises what follows it up to the next blank.
class T_Text : public T_Node {
public:
    static constexpr Kind kKind = Kind::Text;
    enum class Background {
        Opaque = 181,     // hides what lies under the text
        Plain = 182,      // transparent
        FixedSize = 183,  // transparent, and as large at every zoom
    };

    platform::Angle Angle;  // counter-clockwise on the canvas, in (-π, π]
    Background HideBackground;
    FontSetup Font;  // its colour is not used
    QString Text;
    // A description is kept at a readable size whatever the zoom. This point of its frame, from (0, 0) at the upper
    // left to (1, 1), then stays where it is on paper. Files don't keep it.
    QPointF Grip{0.5, 1};

    T_Text(double x0, double y0, platform::Angle Angle0, Background HideBackground0, const FontSetup& Font0,
           const QString& Text0, int LayerNumber0, int Color0);

    // The corners on the canvas, beginning with the upper left one.
    QPolygonF Frame(const T_Viewport& view) const;
    // Moves a terrain position by `dx` towards the top of the text and by `dy` along it, with north up.
    void MoveXY(double& xx, double& yy, double dx, double dy) const;
    bool Drawable(const T_Viewport& view) const;  // larger letters fit no canvas and take seconds
    bool IsNumber() const { return LayerNumber == kNumbers && HideBackground == Background::FixedSize; }
    bool IsDescription() const { return LayerNumber == kDescriptions && HideBackground != Background::FixedSize; }

    void Draw(QPainter& canvas, const T_Viewport& view) const override;
    void DrawShape(QPainter& canvas, const T_Viewport& view) const override;
    bool VisibleCut(const TerrainRect& cut) const override { return cut.Holds(X, Y); }
    bool Selection(const T_Viewport& view, QPointF click) const override;
    void GetMax(TerrainRect& extent) const override { extent.Add(X, Y); }
    std::unique_ptr<T_Node> Duplicate() const override { return std::make_unique<T_Text>(*this); }
    QRectF Box(const T_Viewport& view) const override;
};

class T_Free_Point : public T_Node {
public:
    static constexpr Kind kKind = Kind::FreePoint;

    double Height;
    QString Number, Code;
    bool Typ;  // drawn with a circle

    T_Free_Point(const QString& Number0, double x0, double y0, double Height0, const QString& Code0, int LayerNumber0,
                 int Color0, bool typ0);

    bool Visible(const T_Viewport& view) const;

    void Draw(QPainter& canvas, const T_Viewport& view) const override;
    void DrawShape(QPainter& canvas, const T_Viewport& view) const override;
    bool VisibleCut(const TerrainRect& cut) const override { return cut.Holds(X, Y); }
    bool Selection(const T_Viewport& view, QPointF click) const override;
    void GetMax(TerrainRect& extent) const override { extent.Add(X, Y); }
    std::unique_ptr<T_Node> Duplicate() const override { return std::make_unique<T_Free_Point>(*this); }
    QRectF Box(const T_Viewport& view) const override;
};

// An arc or a circle. It runs counter-clockwise from the ray through its start to that through its end; where the two
// are one, it is a whole circle.
class T_Arc : public T_Node {
public:
    static constexpr Kind kKind = Kind::Arc;

    double X1, Y1, X2, Y2;  // opposite corners of the square about the circle; these and the next from X and Y
    double X3, Y3;          // on the ray through the start
    double X4, Y4;          // and through the end
    double Width;           // tenths of a millimetre on paper
    int Code;               // 0 solid, others dotted

    T_Arc(const PointXY& centre, double radius, const PointXY& start, const PointXY& end, int LayerNumber0, int Color0,
          int Code0 = 0, double Width0 = kThinLine);

    PointXY Centre() const { return {X + (X1 + X2) / 2, Y + (Y1 + Y2) / 2}; }
    double Radius() const { return std::abs(X2 - X1) / 2; }
    platform::Angle StartAzimuth() const;
    platform::Angle EndAzimuth() const;

    void Draw(QPainter& canvas, const T_Viewport& view) const override;
    void DrawShape(QPainter& canvas, const T_Viewport& view) const override;
    bool VisibleCut(const TerrainRect& cut) const override;
    bool Selection(const T_Viewport& view, QPointF click) const override;
    void GetMax(TerrainRect& extent) const override;
    std::unique_ptr<T_Node> Duplicate() const override { return std::make_unique<T_Arc>(*this); }
};

// False for NaN and for numbers that no survey has.
inline bool IsSound(double value) { return std::abs(value) < 1e15; }
bool IsSound(const T_Node& node);  // all its numbers

// Calls `f` with the object as what it is.
template <class F>
void Visit(const T_Node& node, F&& f) {
    switch (node.kind) {
        case T_Node::Kind::Arc:
            return f(static_cast<const T_Arc&>(node));
        case T_Node::Kind::Line:
            return f(static_cast<const T_Line&>(node));
        case T_Node::Kind::FreePoint:
            return f(static_cast<const T_Free_Point&>(node));
        case T_Node::Kind::Text:
            return f(static_cast<const T_Text&>(node));
    }
}

}  // namespace fieldor
