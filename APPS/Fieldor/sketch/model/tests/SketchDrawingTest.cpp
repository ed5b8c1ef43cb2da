#include "APPS/Fieldor/sketch/model/tests/Sketch.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

// Where the middle of a label stands on the canvas, from `point`.
QPointF FromPoint(const Sketch& s, const T_Text& label, double X, double Y) {
    const QPolygonF frame = label.Frame(s.view);
    return (frame[0] + frame[2]) / 2 - s.view.ToCanvas(X, Y);
}

TEST(SketchDrawing, DrawsAPointOnce) {
    Sketch s;
    s.drawing.SetSzkic([](SketchCalls& szkic) {
        szkic.Pkt(u"12,gr,x"_s, 10, 20, 0, 1);
        szkic.Pkt(u"12"_s, 10, 20, 0, 0);
        szkic.Pkt(u"12"_s, 10, 20, 5, 0);  // another height: another point
        szkic.Pkt(u"12"_s, 10, 21, 0, 0);
    });
    EXPECT_EQ(s.Numbers().size(), 3);
    EXPECT_EQ(s.objects.All<T_Free_Point>().at(0)->Code, u"gr");
    EXPECT_FALSE(s.objects.Modified || s.objects.CanUndo());

    // What the user removes or moves is no longer there.
    s.objects.RemoveWhere([](const T_Node& node) { return node.Y == 21; });
    s.drawing.Pkt(u"12"_s, 10, 21, 0, 0);
    EXPECT_EQ(s.Numbers().size(), 3);
    EXPECT_TRUE(s.objects.Modified && s.objects.CanUndo());
}

TEST(SketchDrawing, LengthStandsAboveTheMiddleOfItsSide) {
    for (const int system : {0, 9}) {
        struct {
            double x, y;
        } ends[] = {{0, 40}, {0, -40}, {30, 30}, {-30, 30}, {30, -30}, {40, 0}, {-40, 0}, {10, -35}};
        for (const auto& end : ends) {
            Sketch s;
            s.setup.nr_strefy = system;
            s.drawing.Line(50, 50, 50 + end.x, 50 + end.y, u"12.34"_s);
            s.drawing.Line(50 + end.x, 50 + end.y, 50, 50, u"12.34"_s);
            ASSERT_EQ(s.objects.All<T_Text>().size(), 1u) << "the way back has the same label";
            const T_Text& label = *s.objects.All<T_Text>().at(0);
            const double angle = label.Angle.Radians(),
                         height = QLineF(label.Frame(s.view)[0], label.Frame(s.view)[3]).length();
            const QPointF off = FromPoint(s, label, 50 + end.x / 2, 50 + end.y / 2);
            EXPECT_NEAR(off.x(), -std::sin(angle) * height / 2, 1e-6) << end.x << ' ' << end.y << ' ' << system;
            EXPECT_NEAR(off.y(), -std::cos(angle) * height / 2, 1e-6);
            EXPECT_GT(label.Angle.Degrees(), -90 + 1e-9);
            EXPECT_LE(label.Angle.Degrees(), 90 + 1e-9);
        }
    }
}

TEST(SketchDrawing, DirectionsAndAnglesAreWrittenAlongTheirRay) {
    struct {
        double x, y;
    } rays[] = {{0, 30}, {20, 20}, {20, -20}, {0, -30}, {-20, -20}, {-20, 20}, {30, 0}, {-30, 0}};
    for (const int system : {0, 9}) {
        for (const auto& ray : rays) {
            Sketch s;
            s.setup.nr_strefy = system;
            s.drawing.OpisKierunku(50, 50, 50 + ray.x, 50 + ray.y, u"123.4567"_s, AngleUnit::Gon);
            const T_Text& label = *s.objects.All<T_Text>().at(0);
            EXPECT_EQ(label.Text, u"123.4567^g");
            EXPECT_LE(std::abs(label.Angle.Degrees()), 90 + 1e-9) << "reads from left to right";
            const QPointF middle = FromPoint(s, label, 50, 50);
            const QPointF way = s.view.ToCanvas(50 + ray.x, 50 + ray.y) - s.view.ToCanvas(50, 50);
            const double length = std::hypot(way.x(), way.y());
            const double along = QPointF::dotProduct(middle, way) / length;
            const double half = s.view.t2v(s.drawing.TextLengthInTerrain(label.Text)) / 2;
            EXPECT_NEAR(along, s.view.t2v(5) + half, 1e-6) << ray.x << ' ' << ray.y << ' ' << system;
            EXPECT_LT(std::abs(middle.x() * way.y() - middle.y() * way.x()) / length, 4) << "on the ray";
        }
    }
}

TEST(SketchDrawing, ChainageAndOffsetAreUprightOnTheirSide) {
    for (const int system : {0, 9}) {
        for (int gon = 0; gon < 400; gon += 50) {
            SCOPED_TRACE(testing::Message() << gon << " gon in system " << system);
            Sketch s;
            s.setup.nr_strefy = system;
            const Angle az = Angle::FromGon(gon);
            const PointXY right{50 - 10 * std::sin(az.Radians()), 50 + 10 * std::cos(az.Radians())};
            s.drawing.OpisBiezacej(50, 50, 12.34, az, true);
            s.drawing.OpisBiezacej(50, 50, 12.34, az, false);
            s.drawing.OpisDomiaru(50, 50, right.X, right.Y, 10);
            const auto texts = s.objects.All<T_Text>();
            for (const T_Text* text : texts) EXPECT_LE(std::abs(text->Angle.Degrees()), 90 + 1e-6);

            const QPointF way = (s.view.ToCanvas(right.X, right.Y) - s.view.ToCanvas(50, 50)) / s.view.t2v(10);
            const auto toTheRight = [&](int i) {
                return s.view.v2t(QPointF::dotProduct(FromPoint(s, *texts[i], 50, 50), way));
            };
            const double half = s.drawing.TextLengthInTerrain(u"o12.34"_s) / 2;  // and a gap
            EXPECT_NEAR(toTheRight(0), half, 1e-6);
            EXPECT_NEAR(toTheRight(1), -half, 1e-6);
            EXPECT_NEAR(toTheRight(2), 5, 1e-6) << "in the middle of its line";
        }
    }
}

TEST(SketchDrawing, PolygonHasSidesPointsAndName) {
    Sketch s;
    const std::vector<Punkt> plot{{u"1"_s, 10, 10}, {u"2"_s, 10, 40}, {u"3"_s, 40, 25}};
    s.drawing.Polygon(plot, u"123/4"_s);
    const T_Line& border = *s.objects.All<T_Line>().at(0);
    EXPECT_EQ(border.VertexList().size(), 4u);
    EXPECT_TRUE(border.Closed());
    EXPECT_EQ(border.Name, u"123/4");
    QStringList texts;
    for (const T_Text* text : s.objects.All<T_Text>()) texts << text->Text;
    texts.sort();
    EXPECT_EQ(texts, QStringList({u"-30.00-"_s, u"-33.54-"_s, u"-33.54-"_s, u"1"_s, u"123/4"_s, u"2"_s, u"3"_s}));
}

TEST(SketchDrawing, NothingIsDrawnWhereThereIsNothing) {
    Sketch s;
    s.drawing.Luk(0, 0, 5, 5, 5, 5, u"x"_s);
    s.drawing.Luk(0, 0, 5, 5, 9, 9, {});
    s.drawing.LukOkr(0, 0, 5, 5, 5, 5, u"x"_s);
    s.drawing.OpisKat(0, 0, 5, 5, 5, 5, u"x"_s);
    s.drawing.OpisKierunku(5, 5, 5, 5, u"x"_s, AngleUnit::Gon);
    s.drawing.czolowka(5, 5, 5, 5, u"x"_s);
    s.drawing.OpisDomiaru(0, 0, 5, 5, 0.00005);
    s.drawing.Polygon({}, u"x"_s);
    s.drawing.Line(0, 0, std::nan(""), 5, u"x"_s);
    s.drawing.Pkt(u"x"_s, INFINITY, 5, 0, 0);
    s.drawing.Okrag(5, 5, std::nan(""));
    EXPECT_EQ(s.objects.Count(), 0);
}

TEST(SketchDrawing, LabelOfAShortOffsetKeepsClearOfItsChainage) {
    for (const double offset : {1.1, -1.1}) {
        Sketch s;
        s.drawing.OpisBiezacej(20, 20, 12.34, Angle(), offset < 0);
        s.drawing.OpisDomiaru(20, 20 + std::min(offset, 0.0), 20, 20 + std::max(offset, 0.0), offset);
        const auto texts = s.objects.All<T_Text>();
        EXPECT_FALSE(texts.at(0)->Box(s.view).intersects(texts.at(1)->Box(s.view))) << offset;
    }
}

TEST(SketchDrawing, EllipseIsDrawnAsLargeAsOnPaper) {
    Sketch s;
    s.drawing.elipsa(100, 100, 0.01, 0.005, Angle::FromGon(100));
    const T_Line& ellipse = *s.objects.All<T_Line>().at(0);
    EXPECT_TRUE(ellipse.Closed());
    TerrainRect extent;
    ellipse.GetMax(extent);
    EXPECT_NEAR(extent.maxy, 105, 1e-9) << "the longer axis to the east";
    EXPECT_NEAR(extent.maxx, 102.5, 1e-9);
}

}  // namespace
}  // namespace fieldor
