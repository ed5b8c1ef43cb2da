#include "APPS/Fieldor/sketch/model/tests/Sketch.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

// How much of a row or column of the picture is dark, in pixels.
double Ink(const QImage& image, const QLine& line) {
    double ink = 0;
    const int steps = std::max(line.dx(), line.dy());
    for (int i = 0; i <= steps; ++i)
        ink += 1 - image.pixelColor(line.p1() + QPoint(line.dx(), line.dy()) * i / std::max(1, steps)).lightnessF();
    return ink;
}

TEST(Picture, LinesKeepTheirWidthOnPaper) {
    Sketch s;
    s.AddLine({{20, 0}, {20, 1e7}}).Width = 20;  // 2 mm, and it leaves the window far away
    for (const double zoom : {1.0, 0.25, 4.0}) {
        s.view.SetWindow(20 - 20 * zoom, 1000, zoom);
        EXPECT_NEAR(Ink(s.Picture(), {500, 0, 500, 799}), 20, 0.1) << zoom;
    }
    s.objects.All<T_Line>().at(0)->Width = 0.1;
    EXPECT_NEAR(Ink(s.Picture(), {500, 0, 500, 799}), 1, 0.1) << "never thinner than a pixel";
    s.objects.All<T_Line>().at(0)->LineCode = 1;
    const double dotted = Ink(s.Picture(), {0, 400, 999, 400}) + Ink(s.Picture(), {0, 399, 999, 399});
    EXPECT_GT(dotted, 250);
    EXPECT_LT(dotted, 600);
}

TEST(Picture, AreasAreFilledWhole) {
    Sketch s;
    T_Line& circle = s.AddLine({});
    constexpr int kSides = 5000;
    for (int i = 0; i <= kSides; ++i) {
        const double angle = i % kSides * 2 * std::numbers::pi / kSides;
        circle.AddPoint(20 + 10 * std::cos(angle), 25 + 10 * std::sin(angle));
    }
    circle.BrushColor = 0x010101;
    const QImage image = s.Picture();
    EXPECT_NEAR(Ink(image, {0, 400, 999, 400}), 400, 5);
    EXPECT_NEAR(Ink(image, {500, 0, 500, 799}), 400, 5);
    s.view.SetWindow(30 - 0.02, 25 - 0.025, 0.001);  // about its northern edge
    EXPECT_NEAR(Ink(s.Picture(), {500, 0, 500, 799}), 400, 5);
    EXPECT_NEAR(Ink(s.Picture(), {0, 799, 999, 799}), 1000, 5);
}

TEST(Picture, ArcRunsCounterClockwiseFromItsStart) {
    Sketch s;
    s.objects.Add(std::make_unique<T_Arc>(PointXY{20, 25}, 10, PointXY{20, 35}, PointXY{30, 25}, kDrawing, 0));
    const QImage image = s.Picture();
    EXPECT_GT(Ink(image, {500, 400, 800, 100}), 0.5) << "from east to north";
    EXPECT_EQ(Ink(image, {500, 400, 500, 799}), 0);
    EXPECT_EQ(Ink(image, {0, 400, 499, 400}), 0);
}

TEST(Picture, TextShrinksHidesAndRises) {
    Sketch s;
    s.drawing.Font = {.name = u"Arial"_s, .size = 36};
    const auto add = [&](T_Text::Background look, const QString& text) -> T_Text& {
        return s.objects.Add(std::make_unique<T_Text>(30, 10, Angle(), look, s.drawing.Font, text, kDescriptions, 0));
    };
    T_Text& plain = add(T_Text::Background::Plain, u"H"_s);
    plain.LayerNumber = kDrawing;
    const T_Text& fixed = add(T_Text::Background::FixedSize, u"H"_s);
    const double width = plain.Frame(s.view).boundingRect().width();
    s.view.SetWindow(0, 0, 2);
    EXPECT_NEAR(plain.Frame(s.view).boundingRect().width(), width / 2, 1e-9);
    EXPECT_NEAR(fixed.Frame(s.view).boundingRect().width(), width, 1e-9);

    s.objects.RemoveList();
    s.view.SetWindow(0, 0, 1);
    s.AddLine({{29, 0}, {29, 50}});
    const double before = Ink(s.Picture(), {0, 220, 999, 220});
    T_Text& label = add(T_Text::Background::Opaque, u"  "_s);
    EXPECT_LT(Ink(s.Picture(), {0, 220, 999, 220}), before - 40);
    s.view.OpisyOn = false;
    EXPECT_EQ(Ink(s.Picture(), {0, 220, 999, 220}), before);
    EXPECT_FALSE(label.Selection(s.view, {10, 10}));
    EXPECT_TRUE(label.Selection(s.view, label.Frame(s.view).boundingRect().center()));
}

TEST(Picture, SymbolIsAsLargeOnEveryDevice) {
    for (const int dots : {96, 600, 2400}) {
        Sketch s;
        T_Viewport view(s.setup, dots, dots);
        view.Resize({1000, 800});
        s.AddPoint(u"1"_s, view.v2tx(400.5), view.v2ty(500.5), 0, true);
        QImage image(view.Canvas(), QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        s.objects.DrawObjects(painter, view);
        const int radius = 3 * dots / 96;
        for (const int side : {-1, 1}) {
            EXPECT_LT(image.pixelColor(500 + side * radius, 400).lightness(), 128) << dots;
            EXPECT_EQ(image.pixelColor(500, 400 + side * radius * 4 / 3).lightness(), 255) << dots;
        }
    }
}

// Small letters are drawn in another way than large ones, and the smallest are a line.
TEST(Picture, TurnedTextFillsItsFrameAtEveryZoom) {
    for (const double zoom : {1.0, 4.0, 5.0, 7.0, 20.0}) {
        Sketch s;
        s.view.SetWindow(0, 0, zoom);
        const T_Text& text = s.objects.Add(std::make_unique<T_Text>(
            20, 20, Angle::FromDegrees(30), T_Text::Background::Plain, FontSetup(), u"HHHHHHHH"_s, kDrawing, 0xFF));
        const QImage image = s.Picture();
        const QRect box = text.Box(s.view).toAlignedRect(), around = box.adjusted(-10, -10, 10, 10);
        QRect red;
        for (int y = around.top(); y <= around.bottom(); ++y)
            for (int x = around.left(); x <= around.right(); ++x)
                if (qRed(image.pixel(x, y)) - qBlue(image.pixel(x, y)) > 40) red |= QRect(x, y, 1, 1);
        EXPECT_TRUE(box.contains(red)) << zoom;
        EXPECT_GT(red.width(), 0.85 * box.width()) << zoom;
    }
}

TEST(Picture, DescriptionsStayReadableAtTheirLines) {
    Sketch s;
    s.drawing.czolowka(20, 10, 20, 30, u"20.00"_s);
    s.drawing.OpisKierunku(20, 20, 20, 0, u"300"_s, AngleUnit::Gon);
    const T_Text &length = *s.objects.All<T_Text>().at(0), &direction = *s.objects.All<T_Text>().at(1);
    const double onPaper = length.Box(s.view).width();
    for (const double zoom : {0.1, 1.0, 30.0}) {
        SCOPED_TRACE(zoom);
        s.view.SetWindow(0, 0, zoom);
        const QRectF box = length.Box(s.view);
        EXPECT_NEAR(box.width(), onPaper, 0.26 * onPaper);
        EXPECT_NEAR(box.center().x(), s.view.t2vy(20), 0.01);
        EXPECT_NEAR(box.bottom(), s.view.t2vx(20), 0.01);
        EXPECT_NEAR(direction.Box(s.view).right(), s.view.t2vy(15), 0.01);
    }
}

TEST(Picture, TextsThatCouldNotBeReadAreLeftOut) {
    Sketch s;
    s.drawing.Pkt(u"first"_s, 20, 20, 0, 0);
    s.drawing.Pkt(u"second"_s, 20, 21, 0, 0);
    s.drawing.TextOut(10, 10, u"note"_s);
    s.objects.All<T_Text>().back()->LayerNumber = kDrawing;
    s.drawing.TextOut(20, 0, u"description"_s);
    s.drawing.TextOut(20, 200, u"far"_s);
    const auto shown = [&](double zoom) {
        s.view.SetWindow(20 - 20 * zoom, 0, zoom);
        const Scene scene(std::span(s.objects.begin(), s.objects.end()), s.view);
        QStringList texts;
        for (const Scene::Item& item : scene.Items())
            if (const auto* text = dynamic_cast<T_Text*>(s.objects.GetItems(item.index))) texts << text->Text;
        return texts.join(u' ');
    };
    EXPECT_EQ(shown(1), u"first second note description") << "as it will be printed";
    EXPECT_EQ(shown(2), u"first note description");
    EXPECT_EQ(shown(20), u"first note far") << "a description gives way to a number";
    const QImage before = s.Picture();
    s.objects.All<T_Text>().at(2)->Selected = true;
    EXPECT_NE(s.Picture(), before) << "what is selected is marked all the same";
}

}  // namespace
}  // namespace fieldor
