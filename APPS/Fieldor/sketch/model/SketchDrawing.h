#pragma once
#include <functional>
#include <unordered_set>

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
    void OpisKierunku(double x1, double y1, double x2, double y2, const QString& txt) override;
    void OpisKat(double xc, double yc, double xl, double yl, double xp, double yp, const QString& txt) override;
    void OpisBiezacej(double x0, double y0, double biezaca, Angle az, bool zPrawej) override;
    void OpisDomiaru(double x1, double y1, double x2, double y2, double domiar) override;
    void czolowka(double x1, double y1, double x2, double y2, const QString& txt) override;

private:
    T_Object_List& fObjects;
    T_Viewport& fView;
    int fStyle = 0, fColor = 0;
};

}  // namespace fieldor
