#include <gtest/gtest.h>

#include "APPS/Fieldor/sketch/tools/ArcTools.h"
#include "APPS/Fieldor/sketch/tools/ArrowTool.h"
#include "APPS/Fieldor/sketch/tools/LineTool.h"
#include "APPS/Fieldor/sketch/tools/RectTools.h"
#include "APPS/Fieldor/sketch/tools/SketchEdits.h"
#include "APPS/Fieldor/sketch/tools/TextTools.h"
#include "APPS/Fieldor/sketch/tools/testing/Hand.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

namespace {

// A sheet of paper with 10 pixels to a metre, 60 metres wide and 40 high, its lower left corner at 0, 0.
struct Sketch : testing::Test, Hand {
    platform::Driver driver;
    TSetup setup{.scale = 1000};
    T_Viewport view{setup, 254, 254};
    T_Object_List objects;
    SketchPaper paper{objects, view};
    const FontSetup font{.name = u"Arial"_s, .size = 8};

    Sketch() : Hand(&paper) {
        paper.resize(600, 400);
        paper.show();
    }

    T_Line& AddLine(std::initializer_list<PointXY> points) {
        auto line = std::make_unique<T_Line>(points.begin()->X, points.begin()->Y, kDrawing, 0);
        for (const PointXY& p : points) line->AddPoint(p.X, p.Y);
        return objects.Add(std::move(line));
    }
    T_Free_Point& AddPoint(const QString& number, double X, double Y, double H = 0) {
        return objects.Add(std::make_unique<T_Free_Point>(number, X, Y, H, QString(), kDrawing, 0, true));
    }

    // "10,20 30,40": the vertices of the lines, to the millimetre, one line for each.
    std::string Lines() {
        QStringList lines;
        for (const T_Line* line : objects.All<T_Line>()) {
            QStringList vertices;
            for (int i = 0; i < int(line->VertexList().size()); ++i) {
                const T_Real_Point p = line->GetPoint(i);
                const auto text = [](double v) { return QString::number(std::round(v * 1000) / 1000 + 0.0); };
                vertices << text(p.X) + u',' + text(p.Y);
            }
            lines << vertices.join(u' ');
        }
        return lines.join(u'\n').toStdString();
    }
    std::string Selected() {
        QStringList selected;
        for (int i = 0; i < objects.Count(); ++i)
            if (objects.GetItems(i)->Selected) selected << QString::number(i);
        return selected.join(u' ').toStdString();
    }
};

}  // namespace

TEST_F(Sketch, ThePointerSelectsAndMovesInOneStepButNeverPoints) {
    AddLine({{10, 10}, {10, 20}});
    AddLine({{10, 10}, {20, 10}});
    AddPoint(u"1"_s, 30, 30);
    auto& arrow = paper.Use<ArrowTool>();

    Click(10, 15);
    EXPECT_EQ(Selected(), "0");
    Click(30, 30, Qt::LeftButton, Qt::ShiftModifier);
    Click(15, 10, Qt::LeftButton, Qt::ControlModifier);
    EXPECT_EQ(Selected(), "0 1 2");
    EXPECT_FALSE(arrow.CanFindNextItem());

    Drag({15, 10}, {17, 13}, Qt::LeftButton, 250, Qt::ShiftModifier);
    EXPECT_EQ(Lines(), "10,10 10,20\n10,10 20,10") << "a slip of the hand";
    Drag({15, 10}, {17, 13}, Qt::LeftButton, kSlow, Qt::ShiftModifier);
    EXPECT_EQ(Lines(), "12,13 12,23\n12,13 22,13");
    EXPECT_EQ(objects.FindPoint(u"1"_s)->X, 30);
    objects.Undo();
    EXPECT_EQ(Lines(), "10,10 10,20\n10,10 20,10");

    Click(5, 5);
    EXPECT_EQ(Selected(), "");
    // Both lines begin at 10, 10. The one that was drawn last is found first.
    Click(10, 10);
    EXPECT_EQ(Selected(), "1");
    arrow.ArrowFindNextItem();
    EXPECT_EQ(Selected(), "0");
    arrow.ArrowFindNextItem();
    EXPECT_EQ(Selected(), "0");
    EXPECT_FALSE(arrow.CanFindNextItem());
}

TEST_F(Sketch, LinesAreDrawnAndClosed) {
    const struct {
        const char* name;
        std::vector<PointXY> clicks;
        std::function<void(LineTool&)> end;
        std::string lines;
        const char* told = "";
    } cases[] = {
        {"open", {{1, 1}, {1, 9}}, &LineTool::EndLine, "1,1 1,9"},
        {"a single point", {{1, 1}}, &LineTool::EndLine, ""},
        {"twice the same point", {{1, 1}, {1, 1}}, &LineTool::EndLine, ""},
        {"given up", {{1, 1}, {1, 9}}, &LineTool::ResignLine, ""},
        {"another tool is taken", {{1, 1}, {1, 9}}, [&](LineTool&) { paper.Use<ArrowTool>(); }, "1,1 1,9"},
        {"closed", {{0, 0}, {0, 10}, {10, 10}}, &LineTool::CloseLine, "0,0 0,10 10,10 0,0"},
        {"two points can't be closed", {{0, 0}, {0, 10}}, &LineTool::CloseLine, ""},
        {"closed with right angles", {{0, 0}, {0, 10}, {10, 10}}, &LineTool::ClosePerLine, "0,0 0,10 10,10 10,0 0,0"},
        {"also after a double click",
         {{0, 0}, {10, 0}, {10, 10}, {10, 10}},
         &LineTool::ClosePerLine,
         "0,0 10,0 10,10 0,10 0,0"},
        {"which needs a corner",
         {{0, 0}, {0, 10}, {0, 20}},
         &LineTool::ClosePerLine,
         "",
         "Zamknięcie prostopadłe jest niemożliwe"},
        {"without the first point",
         {{0, 0}, {0, 10}, {10, 10}},
         [](LineTool& tool) { tool.DelFirstVertex(), tool.EndLine(); },
         "0,10 10,10"},
        {"without the last point",
         {{0, 0}, {0, 10}, {10, 10}},
         [](LineTool& tool) { tool.DelLastVertex(), tool.EndLine(); },
         "0,0 0,10"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        auto& tool = paper.Use<LineTool>();
        for (const PointXY& p : c.clicks) Click(p.X, p.Y);
        EXPECT_EQ(objects.Count(), 0);
        c.end(tool);
        EXPECT_EQ(Lines(), c.lines);
        EXPECT_EQ(driver.Told().join(u' ').toStdString(), c.told);
        paper.CancelTool();
        objects.RemoveList();
    }
}

TEST_F(Sketch, ACornerIsComputedFromTwoDistances) {
    const struct {
        const char *name, *first, *last;
        std::string lines;
        const char* told = "";
    } cases[] = {{"on the outer side", "5", "5", "10,10 20,10 20,18 10,18 7,14 10,10"},
                 {"too far apart", "3", "4", "", "Podane odległości nie tworzą wcięcia"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        auto& tool = paper.Use<LineTool>();
        for (const PointXY& p : {PointXY{10, 10}, {20, 10}, {20, 18}, {10, 18}}) Click(p.X, p.Y);
        driver.ReplyInput(u"Podaj odległość od punktu początkowego"_s, QString::fromLatin1(c.first));
        driver.ReplyInput(u"Podaj odległość od punktu końcowego"_s, QString::fromLatin1(c.last));
        tool.CloseCalcLine();
        EXPECT_EQ(Lines(), c.lines);
        EXPECT_EQ(driver.Told().join(u' ').toStdString(), c.told);
        paper.CancelTool();
        objects.RemoveList();
    }
}

TEST_F(Sketch, ClicksSnap) {
    const struct {
        const char* name;
        SnapLevel level;
        double X, Y;
        std::string taken;  // a line that begins at 5,5
    } cases[] = {
        {"off", SnapLevel::Off, 10.2, 10.2, "5,5 10.2,10.2"},
        {"a point", SnapLevel::Points, 30.2, 29.7, "5,5 30,30"},
        {"a vertex 3 pixels away", SnapLevel::Points, 10.3, 10.3, "5,5 10,10"},
        {"and 4", SnapLevel::Points, 10.4, 10, ""},
        {"beside a line", SnapLevel::Points, 15, 10.3, ""},
        {"onto the line", SnapLevel::PointsAndLines, 15, 10.3, "5,5 15,10"},
        {"6 pixels from it", SnapLevel::PointsAndLines, 15, 10.6, ""},
        {"its end before its middle", SnapLevel::PointsAndLines, 19.8, 10.1, "5,5 20,10"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        objects.RemoveList();
        AddPoint(u"1"_s, 30, 30);
        auto& tool = paper.Use<LineTool>();
        paper.Snap = c.level;
        T_Line& other = AddLine({{10, 10}, {20, 10}});
        tool.AddLinePoint(5, 5);
        Click(c.X, c.Y);
        tool.EndLine();
        objects.Remove(other);
        EXPECT_EQ(Lines(), c.taken);
    }
}

TEST_F(Sketch, ALineIsClosedByAClickOnItsFirstPoint) {
    auto& tool = paper.Use<LineTool>();
    for (const PointXY& p : {PointXY{30, 30}, {5, 5}, {5, 30}}) Click(p.X, p.Y);
    paper.Snap = SnapLevel::Points;
    Click(30.1, 30.1);
    tool.EndLine();
    EXPECT_EQ(Lines(), "30,30 5,5 5,30 30,30");
}

TEST_F(Sketch, AnArcRunsThroughItsThirdPoint) {
    const PointXY around[] = {{20, 30}, {27.07106781, 27.07106781}, {30, 20}, {20, 10}, {10, 20}};
    paper.Use<ArcTool>();
    const auto azimuth = [](const PointXY& p) { return AzimuthXY(20, 20, p.X, p.Y).Radians(); };
    for (const PointXY& P1 : around)
        for (const PointXY& P2 : around)
            for (const PointXY& P3 : around) {
                if (&P1 == &P2 || &P1 == &P3 || &P2 == &P3) continue;
                for (const PointXY& p : {P1, P2, P3}) Click(p.X, p.Y);
                const T_Arc arc = *objects.All<T_Arc>().back();
                EXPECT_NEAR(arc.Radius(), 10, 0.05);  // clicks are rounded to pixels
                // Counter-clockwise azimuths fall.
                const auto way = [&](double to) {
                    return std::fmod(arc.StartAzimuth().Radians() - to + 4 * std::numbers::pi, 2 * std::numbers::pi);
                };
                EXPECT_LT(way(azimuth(P3)), way(arc.EndAzimuth().Radians()));
            }
    const int before = objects.Count();
    for (double Y : {10., 20., 30.}) Click(10, Y);
    EXPECT_EQ(objects.Count(), before) << "three points on one line";
}

TEST_F(Sketch, PointsOfOneStraightLineGiveNoArcOnTheMap) {
    const PointXY corner{5'612'345.678, 6'512'345.678};
    view.SetWindow(corner.X, corner.Y, 1);
    AddLine({{corner.X + 1, corner.Y + 1}, {corner.X + 31, corner.Y + 47}});
    paper.Snap = SnapLevel::PointsAndLines;
    paper.Use<ArcTool>();
    for (const double part : {0.13, 0.91, 0.47}) Click(corner.X + 1 + 30 * part, corner.Y + 1.1 + 46 * part);
    EXPECT_EQ(objects.Count(), 1);
}

TEST_F(Sketch, TextsArePlacedAndTurned) {
    const T_Text text(0, 0, {}, T_Text::Background::Plain, font, u"Opis"_s, kDescriptions, 0xFF);
    paper.Use<StraightTextTool>(text);
    Click(10, 10);
    Click(20, 20);
    ASSERT_EQ(objects.Count(), 1) << "one for each command";

    paper.Use<ObliqueTextTool>(text);
    Click(20, 20);
    Click(30, 30);
    ASSERT_EQ(objects.Count(), 2);
    T_Text* placed = objects.All<T_Text>().back();
    EXPECT_EQ(placed->X, 20);
    EXPECT_NEAR(placed->Angle.Gon(), 50, 1e-9);
    EXPECT_TRUE(paper.Tool().IsDone());

    T_Text changed = *placed;
    changed.Text = u"Inny"_s;
    paper.Use<ObliqueTextTool>(changed, placed);
    Click(30, 20, Qt::RightButton);
    EXPECT_EQ(objects.All<T_Text>().back(), placed) << "given up";
    paper.Use<ObliqueTextTool>(changed, placed);
    Click(30, 20);
    ASSERT_EQ(objects.Count(), 2);
    placed = objects.All<T_Text>().back();
    EXPECT_EQ(placed->Text, u"Inny");
    EXPECT_EQ(placed->LayerNumber, kDescriptions);
    EXPECT_NEAR(placed->Angle.Gon(), 100, 1e-9);
    objects.Undo();
    EXPECT_EQ(objects.All<T_Text>().back()->Text, u"Opis");
}

TEST_F(Sketch, FramesAndSegmentsAreHandedOver) {
    std::vector<std::string> given;
    const TActionProc take = [&](double a, double b, double c, double d) {
        given.push_back(u"%1 %2 %3 %4"_s.arg(a).arg(b).arg(c).arg(d).toStdString());
    };
    paper.Use<RectTool>(take);
    Drag({30, 10}, {10, 20});
    Drag({30, 10}, {30, 20});
    Drag({30, 10}, {29.9, 10.1});
    EXPECT_EQ(std::exchange(given, {}), std::vector<std::string>{"10 10 30 20"}) << "not the empty one, nor a click";

    paper.Use<SegmentTool>(take, false);
    Click(10, 10);
    Click(10, 10, Qt::RightButton);
    Click(30, 10);
    Click(10, 20);
    EXPECT_EQ(std::exchange(given, {}), std::vector<std::string>{"30 10 10 20"});

    paper.Use<ConstRectTool>(take, 20, 30);
    Click(35, 10);
    EXPECT_EQ(given, std::vector<std::string>{"35 10 15 40"});
    EXPECT_TRUE(paper.Tool().IsDone());
}

TEST_F(Sketch, ThePictureFollowsTheMouse) {
    Drag({20, 20}, {25, 30}, Qt::LeftButton);
    EXPECT_EQ(view.Window().minx, 0);
    Drag({20, 20}, {25, 30}, Qt::RightButton);
    EXPECT_NEAR(view.Window().minx, -5, 1e-9);
    EXPECT_NEAR(view.Window().miny, -10, 1e-9);

    for (const bool reversed : {false, true}) {
        setup.ZoomDirection = reversed;
        view.SetWindow(0, 0, 1);
        const QPointF at = view.ToCanvas(10, 10);
        Wheel(at, 1);
        EXPECT_NEAR(view.Enlargement(), reversed ? 0.76 : 1.24, 1e-9);
        EXPECT_NEAR(view.v2tx(at.y()), 10, 1e-9);
        EXPECT_NEAR(view.v2ty(at.x()), 10, 1e-9);
    }
}

TEST_F(Sketch, TheWheelMayTurnWhileThePictureIsDragged) {
    const QPointF held = Pixel({20, 20});
    Mouse(QEvent::MouseButtonPress, held, Qt::MiddleButton);
    Wheel(held, 1);
    Mouse(QEvent::MouseMove, held + QPointF(50, 30), Qt::MiddleButton);
    EXPECT_EQ(Pixel({20, 20}), held + QPointF(50, 30));
    Mouse(QEvent::MouseMove, held, Qt::NoButton);
    EXPECT_EQ(Pixel({20, 20}), held + QPointF(50, 30)) << "let go above another window";
}

TEST_F(Sketch, LinesAreExplodedIntoTheirSegments) {
    T_Line& line = AddLine({{0, 0}, {0, 10}, {10, 10}, {10, 0}});
    line.LineCode = 1;
    line.ContourHeight = 101.5;
    AddLine({{1, 1}, {2, 2}});
    ExplodeLines(objects);
    EXPECT_EQ(Lines(), "1,1 2,2\n0,0 0,10\n0,10 10,10\n10,10 10,0");
    EXPECT_EQ(objects.All<T_Line>().back()->LineCode, 1);
    EXPECT_EQ(objects.All<T_Line>().back()->ContourHeight, 101.5);
    objects.Undo();
    EXPECT_EQ(Lines(), "0,0 0,10 10,10 10,0\n1,1 2,2");
}

TEST_F(Sketch, PointsAreLabelled) {
    setup.ndig = setup.ndigh = 2;
    setup.DecimalSeparator = u'.';
    const Formats format(setup);
    const LabelStyle style{font, 0, 0xFF};
    AddPoint(u"1"_s, 10, 10, 101.5);
    AddPoint(u"2"_s, 20, 20);
    AddPoint(u"3"_s, 30, 30);
    AddHeights(objects, view, style, format, [](const T_Free_Point& p) { return p.Number == u"2" ? 102 : p.Height; });
    QStringList labels;
    for (const T_Text* text : objects.All<T_Text>()) labels << u"%1 %2 %3"_s.arg(text->Text).arg(text->X).arg(text->Y);
    EXPECT_EQ(labels.join(u'\n').toStdString(), "101.50 12 11\n102.00 22 21");
    objects.Undo();
    EXPECT_EQ(objects.Count(), 3);

    AddCoordinates(objects, view, style, format);
    EXPECT_EQ(objects.All<T_Text>()[0]->Text, u"10.00");
    EXPECT_EQ(Lines().substr(0, 30), "10,10 4,11.5 4,25.5\n20,20 14,2");
    objects.Undo();
    setup.nr_strefy = kSystemKrakow;
    AddCoordinates(objects, view, style, format);
    EXPECT_EQ(Lines().substr(0, 20), "10,10 16,8.5 16,-5.5") << "under its numbers also where north is down";
}

TEST_F(Sketch, AGridIsInsertedOnlyWhereItCanBeSeen) {
    view.SetWindow(0, 0, 5);
    EXPECT_TRUE(InsertGrid(objects, view));
    const TerrainRect shown = view.Window();
    const int crosses = (int(shown.maxx / 100) + 1) * (int(shown.maxy / 100) + 1);
    EXPECT_EQ(objects.All<T_Line>().size(), 2 * crosses);
    EXPECT_EQ(objects.All<T_Text>().size(), 2);
    objects.Undo();
    view.SetWindow(0, 0, 5000);
    EXPECT_FALSE(InsertGrid(objects, view));
    EXPECT_EQ(objects.Count(), 0);
}

TEST_F(Sketch, AClosedLineSelectsWhatLiesInside) {
    T_Line& border = AddLine({{0, 0}, {0, 20}, {20, 20}, {20, 0}, {0, 0}});
    AddPoint(u"w"_s, 10, 10);
    AddPoint(u"z"_s, 30, 10);
    AddLine({{10, 10}, {30, 30}});
    // As calculations draw them: their own position is 0, 0.
    auto outside = std::make_unique<T_Line>(0, 0, kDrawing, 0);
    outside->SetVertices({{30, 30, 0}, {35, 35, 0}});
    objects.Add(std::move(outside));
    for (const auto& [inside, selected] : {std::pair(true, "1 3"), {false, "2 4"}}) {
        UnselectObjects(objects);
        border.Selected = true;
        EXPECT_TRUE(SelectByLines(objects, view, inside));
        EXPECT_EQ(Selected(), selected);
    }
    UnselectObjects(objects);
    objects.GetItems(3)->Selected = true;
    EXPECT_FALSE(SelectByLines(objects, view, true)) << "it is open";
}
