#include "APPS/Fieldor/sketch/model/SketchDrawing.h"

#include "APPS/Fieldor/core/geometry/Reductions.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

constexpr double kMark = 5;  // metres: the radius of the mark of an angle, behind which its label begins
const PointXY kNowhere;

}  // namespace

SketchDrawing::SketchDrawing(T_Object_List& objects, T_Viewport& view)
    : Font(view.Setup().SzkicFont), fObjects(objects), fView(view) {}

void SketchDrawing::SetSzkic(const TDrawProc& proc) {
    const bool modified = fObjects.Modified;
    {
        const UndoOff off(fObjects);
        proc(*this);
    }
    fObjects.Modified = modified;
    fView.SetAllObjects(fObjects);
    if (OnDrawn) OnDrawn();
}

void SketchDrawing::SetPen(Qt::PenStyle style) { DrawStyle = style == Qt::SolidLine ? 0 : 1; }
void SketchDrawing::SetColor(int color) { DrawColor = color; }

// What is drawn already

// As a file keeps it: what comes back from there is no other object.
SketchDrawing::Drawn SketchDrawing::KeyOf(const T_Free_Point& point) {
    using platform::RoundAsShown;
    return {point.Number, RoundAsShown(point.X, 4), RoundAsShown(point.Y, 4), RoundAsShown(point.Height, 3)};
}

SketchDrawing::Drawn SketchDrawing::KeyOf(const T_Text& text) {
    using platform::RoundAsShown;
    return {text.Text, RoundAsShown(text.X, 4), RoundAsShown(text.Y, 4), RoundAsShown(text.Angle.Degrees(), 4)};
}

// The objects may have been changed since the last call.
void SketchDrawing::Remember() {
    if (fKnown == fObjects.Revision()) return;
    fPoints.clear(), fTexts.clear();
    for (const auto& node : fObjects) Note(*node);
    fKnown = fObjects.Revision();
}

void SketchDrawing::Note(const T_Node& node) {
    if (const auto* p = dynamic_cast<const T_Free_Point*>(&node)) fPoints.insert(KeyOf(*p));
    if (const auto* t = dynamic_cast<const T_Text*>(&node)) fTexts.insert(KeyOf(*t));
}

bool SketchDrawing::OnList(const T_Text& Text) {
    Remember();
    return fTexts.contains(KeyOf(Text));
}

bool SketchDrawing::OnList(const T_Free_Point& Point) {
    Remember();
    return fPoints.contains(KeyOf(Point));
}

// What a failed calculation has left without a place can be neither shown nor stored.
void SketchDrawing::Add(const T_Node& node) {
    if (!IsSound(node)) return;
    Remember();
    Note(fObjects.Add(node.Duplicate()));
    fKnown = fObjects.Revision();
}

// Lines and points

T_Line SketchDrawing::LineThrough(std::initializer_list<PointXY> points) const {
    T_Line line(0, 0, kDrawing, DrawColor, DrawStyle);
    for (const PointXY& p : points) line.AddPoint(p.X, p.Y);
    return line;
}

void SketchDrawing::Line(double x1, double y1, double x2, double y2, const QString& txt) {
    Add(LineThrough({{x1, y1}, {x2, y2}}));
    if (!txt.isEmpty()) czolowka(x1, y1, x2, y2, txt);
}

void SketchDrawing::LineAz(double x1, double y1, Angle az) {
    constexpr double kHalf = 50;
    const double dx = kHalf * std::cos(az.Radians()), dy = kHalf * std::sin(az.Radians());
    T_Line line(x1, y1, kDrawing, DrawColor, DrawStyle);
    line.SetVertices({{-dx, -dy}, {dx, dy}});
    Add(line);
}

void SketchDrawing::Solid(double x1, double y1, double x2, double y2, double x3, double y3, int col) {
    T_Line triangle = LineThrough({{x1, y1}, {x2, y2}, {x3, y3}, {x1, y1}});
    triangle.BrushColor = col;
    Add(triangle);
}

void SketchDrawing::Polygon(std::span<const Punkt> tab, const QString& txt) {
    if (tab.empty()) return;
    T_Line border(0, 0, kDrawing, DrawColor, DrawStyle);
    border.Name = txt;
    for (const Punkt& p : tab) border.AddPoint(p.X, p.Y);
    border.AddPoint(tab[0].X, tab[0].Y);
    Add(border);

    const Formats format(fView.Setup());
    PointXY sum;
    for (size_t i = 0; i < tab.size(); ++i) {
        const Punkt &p = tab[i], &next = tab[(i + 1) % tab.size()];
        czolowka(p.X, p.Y, next.X, next.Y, format.FloatToStrDist(GroundDistPkt(fView.Setup(), p, next)));
        Pkt(p.Nr, p.X, p.Y, p.H, 1);
        sum.X += p.X, sum.Y += p.Y;
    }
    if (!txt.isEmpty()) AddText({sum.X / tab.size(), sum.Y / tab.size()}, {}, txt, {.layer = kDrawing});
}

void SketchDrawing::Pkt(const QString& name, double x, double y, double h, int typ) {
    const T_Free_Point point(name.section(u',', 0, 0), x, y, h, name.section(u',', 1, 1), kDrawing, DrawColor,
                             typ != 0);
    if (OnList(point)) return;
    Add(point);
    AddText({x, y}, {}, point.Number, {.look = T_Text::Background::FixedSize, .layer = kNumbers});
}

void SketchDrawing::elipsa(double xc, double yc, double a0, double b0, Angle fi) {
    const double a = a0 * fView.Scale(), b = b0 * fView.Scale();
    const double cosFi = std::cos(fi.Radians()), sinFi = std::sin(fi.Radians());
    T_Line ellipse(xc, yc, kDrawing, DrawColor, 1);
    for (int degrees = 0; degrees <= 360; degrees += 10) {
        const double t = Angle::FromDegrees(degrees % 360).Radians();
        const double along = a * std::cos(t), across = b * std::sin(t);
        ellipse.AddVertex({along * cosFi - across * sinFi, along * sinFi + across * cosFi});
    }
    Add(ellipse);
}

// Arcs

void SketchDrawing::AddArc(const PointXY& centre, double radius, const PointXY& left, const PointXY& right) {
    const Angle start = AzimuthXY(centre.X, centre.Y, right.X, right.Y),
                end = AzimuthXY(centre.X, centre.Y, left.X, left.Y);
    if (start == end) return;  // an angle of zero is no whole circle
    const auto onCircle = [&](Angle azimuth) {
        return PointXY{centre.X + radius * std::cos(azimuth.Radians()),
                       centre.Y + radius * std::sin(azimuth.Radians())};
    };
    Add(T_Arc(centre, radius, onCircle(start), onCircle(end), kDrawing, DrawColor));
}

void SketchDrawing::Luk(double xc, double yc, double xl, double yl, double xp, double yp, const QString& Opis) {
    AddArc({xc, yc}, kMark, {xl, yl}, {xp, yp});
    OpisKat(xc, yc, xl, yl, xp, yp, Opis);
}

void SketchDrawing::LukOkr(double xc, double yc, double xl, double yl, double xp, double yp, const QString& opis) {
    AddArc({xc, yc}, DistXY(xc, yc, xp, yp), {xl, yl}, {xp, yp});
    OpisKat(xc, yc, xl, yl, xp, yp, opis);
}

void SketchDrawing::Okrag(double xc, double yc, double R) {
    Add(T_Arc({xc, yc}, R, kNowhere, kNowhere, kDrawing, DrawColor));
}

// Labels

// Counter-clockwise from the right edge of the canvas.
Angle SketchDrawing::OnCanvas(Angle azimuth) const {
    return Angle::FromDegrees(fView.Setup().MirrorRows() ? 270 : 90) - azimuth;
}

double SketchDrawing::TextLengthInTerrain(const QString& str) const {
    return fView.LettersOf(Font).PaperSize(str).width() * fView.Scale();
}

// A text that would stand on its head is turned over, and covers the same stretch.
void SketchDrawing::AddText(const PointXY& anchor, Angle angle, const QString& text, const Label& label) {
    constexpr double kUpright = 1e-6;  // degrees: both ways along a meridian are read from below
    const double degrees = FullCircle(angle).Degrees() - kUpright;
    const bool over = degrees > 90 && degrees <= 270;
    const double along = over ? -(label.along + TextLengthInTerrain(text)) : label.along;
    T_Text made(anchor.X, anchor.Y, over ? angle - Angle::FromDegrees(180) : angle, label.look, Font, text, label.layer,
                Font.color);
    made.Font.underline |= label.underlined;
    made.Grip = {over ? 1 - label.grip.x() : label.grip.x(), label.grip.y()};
    const double north = fView.Setup().MirrorRows() ? -1 : 1;
    made.MoveXY(made.X, made.Y, north * label.up, north * along);
    if (!label.once || !OnList(made)) Add(made);
}

void SketchDrawing::AddAlongRay(const PointXY& vertex, Angle azimuth, const QString& text, T_Text::Background look) {
    AddText(vertex, OnCanvas(azimuth), text,
            {.along = kMark, .up = TextLengthInTerrain(u"o"_s), .grip = {0, 0.5}, .look = look});
}

void SketchDrawing::AddAboveSide(PointXY from, PointXY to, const QString& text, bool once) {
    if (std::tie(to.Y, to.X) < std::tie(from.Y, from.X)) std::swap(from, to);  // the way back gets the very same label
    const QSizeF size = fView.LettersOf(Font).PaperSize(text) * fView.Scale();
    AddText({(from.X + to.X) / 2, (from.Y + to.Y) / 2}, OnCanvas(AzimuthXY(from.X, from.Y, to.X, to.Y)), text,
            {.along = -size.width() / 2, .up = size.height(), .grip = {0.5, 1}, .once = once});
}

void SketchDrawing::TextOut(double x1, double y1, const QString& tekst) { AddText({x1, y1}, {}, tekst, {}); }

void SketchDrawing::OpisKierunku(double x1, double y1, double x2, double y2, const QString& txt, AngleUnit unit) {
    if (x1 == x2 && y1 == y2) return;
    constexpr QStringView kUnits[] = {u"^o", u"^g", u"^o", u""};
    AddAlongRay({x1, y1}, AzimuthXY(x1, y1, x2, y2), txt + kUnits[int(unit)].toString(), T_Text::Background::Opaque);
}

void SketchDrawing::OpisKat(double xc, double yc, double xl, double yl, double xp, double yp, const QString& txt) {
    if ((xl == xp && yl == yp) || txt.isEmpty()) return;
    const Angle bisector = AzimuthXY(xc, yc, xl, yl) + AngleXY(xc, yc, xl, yl, xp, yp) * 0.5;
    AddAlongRay({xc, yc}, bisector, txt, T_Text::Background::Plain);
}

void SketchDrawing::OpisBiezacej(double x0, double y0, double biezaca, Angle az, bool zPrawej) {
    const QString text = Formats(fView.Setup()).FloatToStrDist(biezaca);
    const Angle angle = OnCanvas(az + Angle::FromDegrees(90));
    // On the line of the offset, clear of the symbol and the number of a point at its foot.
    const QSizeF size = fView.LettersOf(Font).PaperSize(text) * fView.Scale();
    const double gap = TextLengthInTerrain(u"o"_s) / 2;
    AddText({x0, y0}, angle, text,
            {.along = zPrawej ? gap : -gap - size.width(),
             .up = size.height(),
             .grip = {zPrawej ? 0.0 : 1.0, 1},
             .underlined = true});
}

void SketchDrawing::OpisDomiaru(double x1, double y1, double x2, double y2, double domiar) {
    if (std::abs(domiar) < 0.0001) return;
    const QString digits = Formats(fView.Setup()).FloatToStrDist(domiar), text = u"- "_s + digits + u" -"_s;
    if (DistXY(x1, y1, x2, y2) > TextLengthInTerrain(digits + u'o'))
        return AddAboveSide({x1, y1}, {x2, y2}, text, false);
    // On a short offset it would run into the chainage at its foot: it stands beyond the point and its number.
    if (domiar < 0) std::swap(x1, x2), std::swap(y1, y2);  // offsets are given from left to right
    AddText({x2, y2}, OnCanvas(AzimuthXY(x1, y1, x2, y2)), text,
            {.along = TextLengthInTerrain(u"oo"_s), .up = TextLengthInTerrain(u"o"_s), .grip = {0, 0.5}});
}

void SketchDrawing::czolowka(double x1, double y1, double x2, double y2, const QString& txt) {
    if (x1 != x2 || y1 != y2) AddAboveSide({x1, y1}, {x2, y2}, u'-' + txt + u'-', true);
}

}  // namespace fieldor
