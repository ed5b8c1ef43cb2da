#include <QDebug>

#include "APPS/Fieldor/sketch/windows/tests/SketchFixture.h"

using namespace fieldor;
using namespace Qt::StringLiterals;
using platform::Driver;
using platform::Prompts;

namespace {

void Describe(QDebug& out, const T_Line& line) {
    out << line.LineCode << line.Width << line.ContourHeight << line.Name << line.BrushColor;
    for (const T_Line_Point& v : line.VertexList()) out << v.x << v.y << v.h;
}
void Describe(QDebug& out, const T_Arc& a) {
    out << a.X1 << a.Y1 << a.X2 << a.Y2 << a.X3 << a.Y3 << a.X4 << a.Y4 << a.Width << a.Code;
}
void Describe(QDebug& out, const T_Free_Point& p) { out << p.Number << p.Code << p.Height << p.Typ; }
void Describe(QDebug& out, const T_Text& t) {
    out << t.Text << t.Angle.Radians() << int(t.HideBackground) << t.Font.name << t.Font.size << t.Font.italic;
}

struct Steps : Szkic {
    struct Case {
        const char* name;
        std::function<void()> work;
    };

    // The plot with a filled triangle beside it. Its sides are hit at kPlot and kTriangle, the name at kText.
    static constexpr PointXY kPlot{1030, 2000}, kTriangle{1010, 2035}, kText{1035, 2010}, kArc{1000.782, 2025.062};
    void Begin() {
        szkic->ObjectList.RemoveList();
        driver.Check("EdycjaBtn");
        driver.Check("OpisyCB");
        driver.Press("ArrowBtn");
        DrawPlot();
        szkic->Calls().SetSzkic([](SketchCalls& calls) {
            calls.Solid(1000, 2035, 1020, 2035, 1010, 2045, 0xC0FFC0);
            calls.TextOut(kText.X + 1, kText.Y - 1, u"budynek"_s);
        });
        szkic->ShowState();
    }

    // Every field of every object to the last bit, in their order.
    std::string All() {
        QString all;
        for (const auto& node : szkic->ObjectList) {
            QDebug out(&all);
            out << qSetRealNumberPrecision(17) << node->X << node->Y << node->LayerNumber << node->Color;
            Visit(*node, [&](const auto& object) { Describe(out, object); });
            out << '\n';
        }
        return all.toStdString();
    }

    void Pick(std::initializer_list<PointXY> objects) {
        for (const PointXY& p : objects) Click(p.X, p.Y, Qt::LeftButton, Qt::ShiftModifier);
        ASSERT_EQ(Selected(), objects.size());
    }
    void Draw(const char* tool, std::initializer_list<PointXY> clicks) {
        driver.Press(tool);
        for (const PointXY& p : clicks) Click(p.X, p.Y);
    }
    void Corner() { Draw("LineBtn", {{1005, 2005}, {1015, 2005}, {1015, 2010}}); }
    void InDialog(const char* dialog, const char* button, std::function<void(Driver&)> fill = {}) {
        driver.OnDialog(dialog, [=](Driver& d) {
            if (fill) fill(d);
            d.Press(button);
        });
    }
    void NewText(const char* type) {
        InDialog("TTextDlg", "OKBtn", [=](Driver& d) { d.Fill("TextEd", u"staw"_s), d.Choose("Typ", type); });
    }
};

void Red(Driver& d) { d.Choose("ColorCb", u"Czerwony"_s); }

}  // namespace

TEST_F(Steps, EveryEditIsOneThatIsTakenBackAndRepeatedExactly) {
    AddPoints({{"7", 1010, 2010, 100}, {"8", 1012, 2012, 100}});
    const Case cases[] = {
        {"a line", [&] { Corner(), Key(Qt::Key_Enter); }},
        {"ended by another tool", [&] { Corner(), driver.Press("ArcBtn"); }},
        {"closed", [&] { Corner(), Key(Qt::Key_End); }},
        {"with right angles", [&] { Corner(), driver.Press("DomknijProstopadle"); }},
        {"by two distances",
         [&] {
             Corner();
             for (const char* end : {"początkowego", "końcowego"}) driver.ReplyInput(end, u"8,5"_s);
             driver.Press("DomknijWcieciem");
         }},
        {"by numbers",
         [&] {
             driver.Press("NumLineBtn");
             for (const char* number : {"1", "3"}) driver.Type("NumPntEd", number), driver.Press("NextBtn");
             driver.Press("EndLineBtn");
         }},
        {"an arc",
         [&] {
             Draw("ArcBtn", {{1005, 2005}, {1015, 2005}, {1010, 2008}});
         }},
        {"a circle",
         [&] {
             Draw("CircleBtn", {{1005, 2005}, {1007, 2005}});
         }},
        {"a text",
         [&] {
             NewText("Normalny"), Draw("TextBtn", {{1005, 2005}});
         }},
        {"an oblique one",
         [&] {
             NewText("Pod kątem"), Draw("TextBtn", {{1005, 2005}, {1010, 2010}});
         }},
        {"a measured length",
         [&] {
             driver.Reply("Wstawić czołówkę?", Prompts::Answer::Yes);
             Draw("MeasBtn", {{1005, 2005}, {1015, 2005}});
         }},
        {"dragging",
         [&] {
             Pick({kTriangle, kText, kArc});
             Drag(kPlot, {1031.1, 2003.3}, Qt::LeftButton, kSlow, Qt::ShiftModifier);
         }},
        {"nudging",
         [&] {
             Pick({kTriangle});
             QTest::mouseClick(&driver.Find("MoverBtn"), Qt::LeftButton, {}, {15, 3});
         }},
        {"the look of lines",
         [&] {
             Pick({kPlot, kTriangle}), InDialog("TLineEditDlg", "OKBtn", Red), driver.Press("EditBtn");
         }},
        {"of an arc", [&] { InDialog("TLineEditDlg", "OKBtn", Red), DoubleClick(kArc.X, kArc.Y); }},
        {"of a text, after the arc was declined",
         [&] {
             Pick({kArc, kText});
             InDialog("TLineEditDlg", "CancelBtn");
             InDialog("TTextDlg", "OKBtn", [](Driver& d) { d.Check("HideTextCb"), d.Fill("Angle", u"20"_s); });
             Key(Qt::Key_D, Qt::ControlModifier);
         }},
        {"a turned text",
         [&] { InDialog("TTextDlg", "RotateButton"), DoubleClick(kText.X, kText.Y), Click(1039, 2020); }},
        {"deleting",
         [&] {
             Pick({kPlot, kTriangle}), Key(Qt::Key_Delete);
         }},
        {"what a rectangle marks",
         [&] {
             driver.Press("MarkBtn"), Drag({999, 2020}, {1015, 2040}), driver.Press("DeleteBtn");
         }},
        {"cutting", [&] { Key(Qt::Key_A, Qt::ControlModifier), Key(Qt::Key_X, Qt::ControlModifier); }},
        {"pasting", [&] { Key(Qt::Key_V, Qt::ControlModifier); }},
        {"points of the job",
         [&] { InDialog("TDlgListPkt", "OK", [](Driver& d) { d.Press(">>"); }), driver.Press("DodajPunkty"); }},
        {"a point removed",
         [&] {
             driver.ReplyInput(u"Numer punktu"_s, u"2"_s);
             driver.ReplyInput(u"Numer punktu"_s, std::nullopt);
             driver.Press("UsunPunkty");
         }},
        {"heights", [&] { driver.Press("DodajRzedne"); }},
        {"coordinates", [&] { driver.Press("DodajXY"); }},
        {"a grid", [&] { driver.Press("WrysujSiatke"); }},
        {"exploded lines", [&] { driver.Press("RozbijLinie"); }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Begin();
        const std::string before = All();
        c.work();
        const std::string after = All();
        EXPECT_NE(after, before);
        EXPECT_TRUE(szkic->ObjectList.Modified);
        for (int again = 0; again < 2; ++again) {
            driver.Press("UndoButton");
            EXPECT_EQ(All(), before);
            EXPECT_FALSE(driver.Find("UndoButton").isEnabled());
            Key(Qt::Key_Y, Qt::ControlModifier);
            EXPECT_EQ(All(), after);
        }
    }
}

TEST_F(Steps, WhatChangesNothingIsNone) {
    const Case cases[] = {
        {"a click on a plot", [&] { Click(kPlot.X, kPlot.Y); }},
        {"a slip",
         [&] {
             Drag(kTriangle, {1011, 2036}, Qt::LeftButton, 250);
         }},
        {"dragged there and back", [&] { Drag(kTriangle, kTriangle); }},
        {"a slow click of a hand that trembles",
         [&] {
             const QPointF end = Pixel(kTriangle) + QPointF(1, 1);
             Drag(kTriangle, {Paper->Viewport.v2tx(end.y()), Paper->Viewport.v2ty(end.x())});
         }},
        {"a dragged point",
         [&] {
             Drag({1040.1, 2029.9}, {1030, 2020});
         }},
        {"a drag given up",
         [&] {
             Mouse(QEvent::MouseButtonPress, Pixel(kPlot), Qt::LeftButton);
             Mouse(QEvent::MouseMove, Pixel(kText), Qt::LeftButton);
             Key(Qt::Key_Escape);
             Drag(kText, kArc, Qt::MiddleButton);
         }},
        {"a double click beside everything", [&] { DoubleClick(1010, 2005); }},
        {"a line given up", [&] { Corner(), Key(Qt::Key_Escape), driver.Press("ArrowBtn"); }},
        {"a line of one point",
         [&] {
             Draw("LineBtn", {{1005, 2005}, {1005, 2005}}), Key(Qt::Key_Return);
         }},
        {"half an arc",
         [&] {
             Draw("ArcBtn", {{1005, 2005}, {1015, 2005}}), Key(Qt::Key_Escape), Click(1010, 2008);
         }},
        {"a circle without a radius",
         [&] {
             Draw("CircleBtn", {{1005, 2005}, {1005, 2005}});
         }},
        {"a text not placed",
         [&] { NewText("Normalny"), driver.Press("TextBtn"), Click(1005, 2005, Qt::RightButton); }},
        {"a look confirmed", [&] { InDialog("TLineEditDlg", "OKBtn"), DoubleClick(kPlot.X, kPlot.Y); }},
        {"a text confirmed", [&] { InDialog("TTextDlg", "OKBtn"), DoubleClick(kText.X, kText.Y); }},
        {"a text not turned",
         [&] {
             InDialog("TTextDlg", "RotateButton"), DoubleClick(kText.X, kText.Y), Click(1039, 2020, Qt::RightButton);
         }},
        {"an unknown point removed",
         [&] {
             driver.ReplyInput(u"Numer punktu"_s, u"99"_s);
             driver.ReplyInput(u"Numer punktu"_s, std::nullopt);
             driver.Press("UsunPunkty");
         }},
        {"selecting by a line", [&] { Pick({kPlot}), driver.Press("ZaznaczLinia"), driver.Press("Kopiuj"); }},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        Begin();
        c.work();
        EXPECT_FALSE(szkic->ObjectList.CanUndo());
        EXPECT_FALSE(szkic->ObjectList.Modified);
    }
}

TEST_F(Steps, ALineThatIsBeingDrawnIsTheLastOne) {
    Begin();
    driver.Press("DodajXY");
    const std::string before = All();
    Draw("LineBtn", {{1005, 2005}});
    Key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(All(), before);
    Corner();
    Key(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(All(), before);
    driver.Press("RedoButton");
    EXPECT_EQ(szkic->ObjectList.All<T_Line>().back()->VertexList().size(), 3);
}
