#pragma once
#include <QStringList>

#include "APPS/Fieldor/sketch/SketchCalls.h"

namespace fieldor {

// A sketch as the list of its calls: "Line 0 0 10 10 14.14", "Pkt 1 0 0 0 1".
class RecordedSketch : public SketchCalls {
public:
    QStringList Calls;

    void SetSzkic(const TDrawProc& proc) override { proc(*this); }
    void SetPen(Qt::PenStyle style) override { Add(style == Qt::SolidLine ? "solid" : "dotted", {}); }
    void SetColor(int color) override { Add("color", {double(color)}); }
    void Line(double x1, double y1, double x2, double y2, const QString& txt) override {
        Add("Line", {x1, y1, x2, y2}, txt);
    }
    void LineAz(double x1, double y1, Angle az) override { Add("LineAz", {x1, y1, az.Gon()}); }
    void Solid(double x1, double y1, double x2, double y2, double x3, double y3, int col) override {
        Add("Solid", {x1, y1, x2, y2, x3, y3, double(col)});
    }
    void Polygon(std::span<const Punkt> tab, const QString& txt) override { Add("Polygon", {double(tab.size())}, txt); }
    void Pkt(const QString& name, double x, double y, double h, int typ) override {
        Add("Pkt", {x, y, h, double(typ)}, name);
    }
    void Luk(double xc, double yc, double xl, double yl, double xp, double yp, const QString& Opis) override {
        Add("Luk", {xc, yc, xl, yl, xp, yp}, Opis);
    }
    void LukOkr(double xc, double yc, double xl, double yl, double xp, double yp, const QString& opis) override {
        Add("LukOkr", {xc, yc, xl, yl, xp, yp}, opis);
    }
    void Okrag(double xc, double yc, double R) override { Add("Okrag", {xc, yc, R}); }
    void elipsa(double xc, double yc, double a0, double b0, Angle fi) override {
        Add("elipsa", {xc, yc, a0, b0, fi.Gon()});
    }
    void TextOut(double x1, double y1, const QString& tekst) override { Add("TextOut", {x1, y1}, tekst); }
    void OpisKierunku(double x1, double y1, double x2, double y2, const QString& txt, AngleUnit unit) override {
        Add("OpisKierunku", {x1, y1, x2, y2}, unit == AngleUnit::Gon ? txt + u'g' : txt);
    }
    void OpisKat(double xc, double yc, double xl, double yl, double xp, double yp, const QString& txt) override {
        Add("OpisKat", {xc, yc, xl, yl, xp, yp}, txt);
    }
    void OpisBiezacej(double x0, double y0, double biezaca, Angle az, bool zPrawej) override {
        Add("OpisBiezacej", {x0, y0, biezaca, az.Gon(), double(zPrawej)});
    }
    void OpisDomiaru(double x1, double y1, double x2, double y2, double domiar) override {
        Add("OpisDomiaru", {x1, y1, x2, y2, domiar});
    }
    void czolowka(double x1, double y1, double x2, double y2, const QString& txt) override {
        Add("czolowka", {x1, y1, x2, y2}, txt);
    }

private:
    // Numbers to the millimetre.
    void Add(const char* call, std::initializer_list<double> numbers, const QString& text = {}) {
        QStringList parts{QString::fromLatin1(call)};
        for (double v : numbers) parts << QString::number(std::round(v * 1000) / 1000 + 0.0, 'g', 12);
        if (!text.isEmpty()) parts << text;
        Calls << parts.join(u' ');
    }
};

}  // namespace fieldor
