#pragma once
#include <functional>
#include <span>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Table.h"

class QWidget;

namespace fieldor {

class Session;

// What calculations draw their sketches with. Terrain coordinates in metres, X north, Y east; azimuths clockwise from
// north. The editor implements it, tests record the calls.
//
// A call with fields instead of numbers draws nothing when one of them is empty.
class SketchCalls {
public:
    using TDrawProc = std::function<void(SketchCalls&)>;
    using Field = platform::Field;
    virtual ~SketchCalls() = default;

    // Runs the routine once, then shows all that it has drawn.
    virtual void SetSzkic(const TDrawProc& proc) = 0;

    virtual void SetPen(Qt::PenStyle style) = 0;  // solid, or dotted for every other one
    virtual void SetColor(int color) = 0;         // 0xBBGGRR

    virtual void Line(double x1, double y1, double x2, double y2, const QString& txt = {}) = 0;
    void LineXY(const Field& x1, const Field& y1, const Field& x2, const Field& y2, const QString& txt = {});
    virtual void LineAz(double x1, double y1, Angle az) = 0;  // 100 metres through the point
    virtual void Solid(double x1, double y1, double x2, double y2, double x3, double y3, int col) = 0;
    virtual void Polygon(std::span<const Punkt> tab, const QString& txt) = 0;

    // `typ`: 1 a known point, 0 a computed one. `name` may carry a code after a comma.
    virtual void Pkt(const QString& name, double x, double y, double h, int typ) = 0;
    void PktXY(const Field& name, const Field& x, const Field& y, int typ);

    // The angle at (xc, yc), clockwise from the left point to the right one. LukOkr: through the right point.
    virtual void Luk(double xc, double yc, double xl, double yl, double xp, double yp, const QString& Opis) = 0;
    void LukXY(const Field& xc, const Field& yc, const Field& xl, const Field& yl, const Field& xp, const Field& yp,
               const QString& txt);
    virtual void LukOkr(double xc, double yc, double xl, double yl, double xp, double yp, const QString& opis) = 0;
    virtual void Okrag(double xc, double yc, double R) = 0;
    void OkragXY(const Field& xc, const Field& yc, const Field& R);
    virtual void elipsa(double xc, double yc, double a0, double b0, Angle fi) = 0;

    virtual void TextOut(double x1, double y1, const QString& tekst) = 0;
    virtual void OpisKierunku(double x1, double y1, double x2, double y2, const QString& txt, AngleUnit unit) = 0;
    virtual void OpisKat(double xc, double yc, double xl, double yl, double xp, double yp, const QString& txt) = 0;
    virtual void OpisBiezacej(double x0, double y0, double biezaca, Angle az, bool zPrawej) = 0;
    virtual void OpisDomiaru(double x1, double y1, double x2, double y2, double domiar) = 0;
    virtual void czolowka(double x1, double y1, double x2, double y2, const QString& txt) = 0;
};

// The editor makes itself known from its own file; while there is none, no window offers a sketch. A test puts its own
// in place for as long as the object lives.
class KnownSketchEditor {
public:
    // A new sketch window that belongs to `owner`.
    using Maker = std::function<SketchCalls&(Session& session, QWidget& owner)>;
    explicit KnownSketchEditor(Maker maker);
    ~KnownSketchEditor();
    KnownSketchEditor(const KnownSketchEditor&) = delete;
    KnownSketchEditor& operator=(const KnownSketchEditor&) = delete;

    static const Maker& Now();  // empty: there is none

private:
    Maker fBefore;
};

}  // namespace fieldor
