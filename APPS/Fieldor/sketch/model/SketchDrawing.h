#pragma once
#include <QSet>
#include <functional>

#include "APPS/Fieldor/sketch/SketchCalls.h"
#include "APPS/Fieldor/sketch/model/ObjectList.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"

namespace fieldor {

// Turns the calls of calculations into objects of a sketch. Labels read from left to right and stand beside what they
// describe, as large as they are on paper at the scale of the view.
class SketchDrawing : public SketchCalls {
public:
    FontSetup Font;                 // of all labels, with its colour
    std::function<void()> OnDrawn;  // the window shows the view again

    SketchDrawing(T_Object_List& objects, T_Viewport& view);

    void SetSzkic(const TDrawProc& proc) override;
    void SetPen(Qt::PenStyle style) override;
    void SetColor(int color) override;
    void Line(double x1, double y1, double x2, double y2, const QString& txt = {}) override;
    void LineAz(double x1, double y1, Angle az) override;
    void Solid(double x1, double y1, double x2, double y2, double x3, double y3, int col) override;
    void Polygon(std::span<const Punkt> tab, const QString& txt) override;
    void Pkt(const QString& name, double x, double y, double h, int typ) override;
    void Luk(double xc, double yc, double xl, double yl, double xp, double yp, const QString& Opis) override;
    void LukOkr(double xc, double yc, double xl, double yl, double xp, double yp, const QString& opis) override;
    void Okrag(double xc, double yc, double R) override;
    void elipsa(double xc, double yc, double a0, double b0, Angle fi) override;
    void TextOut(double x1, double y1, const QString& tekst) override;
    void OpisKierunku(double x1, double y1, double x2, double y2, const QString& txt, AngleUnit unit) override;
    void OpisKat(double xc, double yc, double xl, double yl, double xp, double yp, const QString& txt) override;
    void OpisBiezacej(double x0, double y0, double biezaca, Angle az, bool zPrawej) override;
    void OpisDomiaru(double x1, double y1, double x2, double y2, double domiar) override;
    void czolowka(double x1, double y1, double x2, double y2, const QString& txt) override;

    bool OnList(const T_Text& Text);         // the same words stand at the same place and angle
    bool OnList(const T_Free_Point& Point);  // and height
    // As long as it is when the sketch is printed at its scale.
    double TextLengthInTerrain(const QString& str) const;

private:
    struct Drawn {
        QString text;
        double X, Y, other;  // the height of a point, the angle of a text
        bool operator==(const Drawn&) const = default;
        friend size_t qHash(const Drawn& d, size_t seed = 0) { return qHashMulti(seed, d.text, d.X, d.Y, d.other); }
    };
    struct Label {
        double along = 0, up = 0;  // from the anchor to its near end, and to its upper edge; terrain metres
        QPointF grip = {};         // as if it were not turned over
        T_Text::Background look = T_Text::Background::Plain;
        Layer layer = kDescriptions;
        bool underlined = false;
        bool once = false;  // not a second time at the same place
    };

    static Drawn KeyOf(const T_Free_Point& point);
    static Drawn KeyOf(const T_Text& text);
    void Remember();
    void Note(const T_Node& node);
    void Add(const T_Node& node);
    T_Line LineThrough(std::initializer_list<PointXY> points) const;
    void AddArc(const PointXY& centre, double radius, const PointXY& left, const PointXY& right);
    void AddText(const PointXY& anchor, Angle angle, const QString& text, const Label& label);
    void AddAboveSide(PointXY from, PointXY to, const QString& text, bool once);
    void AddAlongRay(const PointXY& vertex, Angle azimuth, const QString& text, T_Text::Background look);
    Angle OnCanvas(Angle azimuth) const;

    T_Object_List& fObjects;
    T_Viewport& fView;
    int DrawStyle = 0, DrawColor = 0;
    QSet<Drawn> fPoints, fTexts;
    int fKnown = -1;  // the revision of the objects that these two know
};

}  // namespace fieldor
