#include "APPS/Fieldor/sketch/model/Grids.h"
#include "APPS/Fieldor/sketch/model/tests/Sketch.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

TEST(Viewport, ShowsTheTerrainAtItsScale) {
    Sketch s;
    EXPECT_NEAR(s.view.t2v(1), 20, 1e-9);
    EXPECT_EQ(s.view.ToCanvas(0, 0), QPointF(0, 800));
    EXPECT_NEAR(s.view.ToCanvas(1, 2).x(), 40, 1e-9);
    EXPECT_NEAR(s.view.ToCanvas(1, 2).y(), 780, 1e-9);
    s.setup.nr_strefy = kSystemKrakow;  // turned
    EXPECT_NEAR(s.view.ToCanvas(1, 2).x(), 960, 1e-9);
    EXPECT_NEAR(s.view.ToCanvas(1, 2).y(), 20, 1e-9);
    EXPECT_NEAR(s.view.v2tx(20), 1, 1e-9);
    EXPECT_NEAR(s.view.v2ty(960), 2, 1e-9);
}

TEST(Viewport, ZoomKeepsItsPointAndItsLimits) {
    platform::ScriptedPrompts prompts;
    Sketch s;
    s.view.SetWindow(100, 200, 1);
    const QPointF at = s.view.ToCanvas(110, 230);
    EXPECT_TRUE(s.view.ZoomAt(1.24, 110, 230));
    EXPECT_NEAR(s.view.ToCanvas(110, 230).x(), at.x(), 1e-6);
    EXPECT_NEAR(s.view.ToCanvas(110, 230).y(), at.y(), 1e-6);
    const double before = s.view.Enlargement();
    EXPECT_FALSE(s.view.Zoom(1e-4));
    EXPECT_FALSE(s.view.Zoom(1e10));
    EXPECT_FALSE(s.view.SetNewWindow({0, 0, 0.001, 10}));
    EXPECT_FALSE(s.view.SetScale(0));
    EXPECT_EQ(s.view.Enlargement(), before);
    EXPECT_EQ(prompts.Told(),
              QStringList({u"Zbyt duże powiększenie !"_s, u"Zbyt duże oddalenie !"_s, u"Zbyt duże powiększenie !"_s}));
}

TEST(Viewport, ShowsAllObjects) {
    Sketch s;
    s.AddPoint(u"without position"_s, 0, 0);
    s.view.Resize({0, 0});  // a window that is not shown yet
    s.view.SetAllObjects(s.objects);
    EXPECT_EQ(s.view.Enlargement(), 1);
    s.AddLine({{5500000, 6500000}, {5500400, 6500100}});
    s.view.SetAllObjects(s.objects);
    const TerrainRect shown = s.view.Window();
    EXPECT_TRUE(shown.Holds(5500000, 6500000) && shown.Holds(5500400, 6500100));
    EXPECT_NEAR(shown.Height(), 400 + 16 + 16 / 1.5, 1e-6);
    EXPECT_NEAR((shown.miny + shown.maxy) / 2, 6500050, 2) << "centred";
}

TEST(Viewport, ShowsTheLabelsAtTheEdgeWhole) {
    for (const int system : {0, 9}) {
        Sketch s;
        s.setup.nr_strefy = system;
        s.drawing.SetSzkic([](SketchCalls& szkic) {
            szkic.Pkt(u"1201-5003"_s, 100, 100, 0, 1);
            szkic.Pkt(u"1201-5004"_s, 100, 900, 0, 1);
        });
        for (const T_Text* number : s.objects.All<T_Text>())
            EXPECT_TRUE(QRectF(0, 0, 1000, 800).contains(number->Box(s.view))) << system;
    }
}

TEST(Grid, HasNoMoreCrossesThanCanBeSeen) {
    Sketch s;
    s.view.SetWindow(-60, 10, 1);  // 40 × 50 metres
    const auto [crosses, arm] = CrossesInView(s.view);
    ASSERT_EQ(crosses.size(), 1u);
    EXPECT_NEAR(crosses[0].X, -50, 1e-9);
    EXPECT_NEAR(crosses[0].Y, 50, 1e-9);
    EXPECT_NEAR(arm, 2.5, 1e-9);
    s.view.SetWindow(0, 0, 1e9);
    EXPECT_TRUE(CrossesInView(s.view).crosses.empty());
}

bool HasInk(const QImage& image, const QRect& where) {
    const QImage part = image.copy(where);
    for (int y = 0; y < part.height(); ++y)
        for (int x = 0; x < part.width(); ++x)
            if (part.pixelColor(x, y).lightness() < 128) return true;
    return false;
}

TEST(Grid, DrawsTheSheetsOfTheSystem) {
    struct {
        int system;
        double X, Y;  // a corner of sheets at 1:500
        bool drawn = true;
    } cases[] = {{7, 5500000, 6500000},
                 {3, 6120000 - 250, 3328000 + 400},
                 {3, 6120000 + 250, 3328000 + 400, false},
                 {8, 300, -400},
                 {9, 1000, 300800},
                 {0, 300, 400, false}};
    for (const auto& c : cases) {
        Sketch s;
        s.setup.nr_strefy = c.system;
        s.view.SetWindow(c.X - 20, c.Y - 20, 1);
        QImage image = s.Picture();
        {
            QPainter painter(&image);
            DrawGrid65(painter, s.view);
        }
        const QPoint corner = s.view.ToCanvas(c.X, c.Y).toPoint();
        EXPECT_EQ(HasInk(image, QRect(corner - QPoint(200, 2), QSize(2, 5))), c.drawn) << c.system << ' ' << c.X;
        EXPECT_EQ(HasInk(image, QRect(corner + QPoint(5, 5), QSize(60, 30))), c.drawn) << "name " << c.system;
    }
}

}  // namespace
}  // namespace fieldor
