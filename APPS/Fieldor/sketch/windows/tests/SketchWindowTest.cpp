#include <QPrintDialog>
#include <QWindow>

#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/windows/DrawingPrinter.h"
#include "APPS/Fieldor/sketch/windows/SketchPage.h"
#include "APPS/Fieldor/sketch/windows/tests/SketchFixture.h"

using namespace fieldor;
using namespace Qt::StringLiterals;
using platform::Driver;
using platform::Prompts;

namespace {

constexpr char kSave[] = "zmienił się. Czy zapisać zmiany ?";

}  // namespace

TEST_F(Szkic, ShowsACalculationWithItsBars) {
    DrawPlot();
    EXPECT_FALSE(szkic->ObjectList.Modified);
    driver.Check("OpisyCB");
    driver.Check("EdycjaBtn");
    driver.Press("ZoomAllObjectsBtn");
    Click(1020, 2000);
    EXPECT_EQ(Selected(), 1);
    EXPECT_TRUE(driver.Find<QWidget>("SelectNextBtn").isVisible());
    for (const auto& [typed, scale] : {std::pair("abc", 500), {"0", 500}, {"50", 50}, {"250", 250}}) {
        driver.Type("ScaleCB", typed);
        driver.Key(Qt::Key_Return);
        EXPECT_EQ(szkic->Viewport.Scale(), scale) << typed;
        EXPECT_EQ(driver.Text("ScaleCB"), QString::number(scale));
        EXPECT_TRUE(Paper->hasFocus());
    }
    driver.Press("ZoomAllObjectsBtn");
}

TEST_F(Szkic, KeysAndButtonsMoveThePicture) {
    const struct {
        Qt::Key key;
        const char* button;
        double right, down, zoom;  // where what was in the middle goes, in widths and heights
    } cases[] = {{Qt::Key_Left, "LeftBtn", -0.2, 0, 1},
                 {Qt::Key_Right, "RightBtn", 0.2, 0, 1},
                 {Qt::Key_Up, "UpBtn", 0, -0.2, 1},
                 {Qt::Key_Down, "DownBtn", 0, 0.2, 1},
                 {Qt::Key_PageDown, "ZoomOutBtn", 0, 0, 2}};
    T_Viewport& view = szkic->Viewport;
    for (const int zone : {0, 9})  // north up, and down
        for (const auto& c : cases)
            for (const bool byKey : {true, false}) {
                SCOPED_TRACE(c.button);
                session.Setup().nr_strefy = zone;
                view.SetWindow(1000, 2000, 1);
                const PointXY middle{view.v2tx(Paper->height() / 2.0), view.v2ty(Paper->width() / 2.0)};
                byKey ? Key(c.key) : driver.Press(c.button);
                EXPECT_NEAR(Pixel(middle).x(), (0.5 + c.right) * Paper->width(), 1e-6);
                EXPECT_NEAR(Pixel(middle).y(), (0.5 + c.down) * Paper->height(), 1e-6);
                EXPECT_EQ(view.Enlargement(), c.zoom);
            }
}

TEST_F(Szkic, ALineBelowAnotherIsFoundAndNudged) {
    DrawPlot();
    szkic->Calls().SetSzkic([](SketchCalls& calls) { calls.Line(1000, 2000, 1040, 2000); });
    Click(1030, 2000);
    driver.Press("SelectNextBtn");
    const T_Line& plot = *szkic->ObjectList.All<T_Line>().front();
    ASSERT_TRUE(plot.Selected);
    QWidget& mover = driver.Find("MoverBtn");
    ASSERT_TRUE(mover.isVisible());
    for (const QPoint side : {QPoint(0, -1), QPoint(1, 0), QPoint(0, 1), QPoint(-1, 0)}) {
        const QPointF before = Pixel({plot.X, plot.Y});
        QTest::mouseClick(&mover, Qt::LeftButton, {}, mover.rect().center() + 10 * side);
        EXPECT_EQ((Pixel({plot.X, plot.Y}) - before).toPoint(), 5 * side);
    }
    driver.Press("SelectNextBtn");
    EXPECT_FALSE(mover.isVisible()) << "nothing lies deeper";
}

TEST_F(Szkic, AFileIsAskedForOnceAndThenKept) {
    DrawPlot();
    driver.ReplyFiles(u"Zapisz jako"_s, std::nullopt);
    driver.Press("SaveBtn");
    EXPECT_EQ(szkic->windowTitle(), u"szkic.tsp");
    driver.ReplyFiles(u"Zapisz jako"_s, {{file}});
    driver.Press("SaveBtn");
    EXPECT_EQ(szkic->windowTitle(), u"mapa.tsp");
    Change();
    driver.Press("SaveBtn");
    EXPECT_FALSE(szkic->ObjectList.Modified);

    const int count = szkic->ObjectList.Count();
    driver.Reply("Aktualna mapa zostanie usunięta !", Prompts::Answer::Ok);
    driver.Press("Nowy");
    EXPECT_EQ(szkic->ObjectList.Count(), 0);
    driver.ReplyFiles(u"Otwórz"_s, {{file}});
    driver.Press("Otworz");
    EXPECT_EQ(szkic->ObjectList.Count(), count);
    EXPECT_EQ(szkic->windowTitle(), u"mapa.tsp");
}

TEST_F(Szkic, ADamagedFileLeavesTheDrawingAndItsName) {
    DrawPlot();
    driver.ReplyFiles(u"Zapisz jako"_s, {{file}});
    driver.Press("SaveBtn");
    const int count = szkic->ObjectList.Count();
    QFile damaged(fDir.filePath(u"zła.tsp"_s));
    ASSERT_TRUE(damaged.open(QIODevice::WriteOnly));
    damaged.write("[PARAMETERS]\r\n500\r\n0\r\n0\r\n0\r\n0\r\n[OBJECTS]\r\n0\r\n7\r\nniska\r\n");
    damaged.close();
    driver.ReplyFiles(u"Otwórz"_s, {{damaged.fileName()}});
    driver.Press("Otworz");
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(szkic->ObjectList.Count(), count);
    EXPECT_EQ(szkic->windowTitle(), u"mapa.tsp");
}

TEST_F(Szkic, ADrawingForOtherProgramsIsNotTheMap) {
    DrawPlot();
    Change();
    const QString drawing = fDir.filePath(u"szkic.dxf"_s);
    driver.ReplyFiles(u"Zapisz jako"_s, {{drawing}});
    driver.Press("ZapiszJako");
    QFile written(drawing);
    ASSERT_TRUE(written.open(QIODevice::ReadOnly));
    EXPECT_TRUE(written.readLine().trimmed() == "0" && written.readLine().trimmed() == "SECTION");
    EXPECT_TRUE(szkic->ObjectList.Modified);
    EXPECT_EQ(szkic->windowTitle(), u"szkic.tsp");
}

TEST_F(Szkic, AnotherFileIsOpenedOnlyWhenTheChangesAreSafe) {
    DrawPlot();
    driver.ReplyFiles(u"Zapisz jako"_s, {{file}});
    driver.Press("SaveBtn");
    Change();
    driver.ReplyFiles(u"Zapisz jako"_s, {{fDir.filePath(u"nie ma/inna.tsp"_s)}});
    driver.Press("ZapiszJako");
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_EQ(szkic->windowTitle(), u"mapa.tsp");
    driver.Reply(file + u' ' + kSave, Prompts::Answer::Cancel);
    driver.Press("Otworz");

    const int count = szkic->ObjectList.Count();
    driver.Reply(kSave, Prompts::Answer::Yes);
    driver.ReplyFiles(u"Otwórz"_s, {{file}});
    driver.Press("Otworz");
    EXPECT_EQ(szkic->ObjectList.Count(), count);
    EXPECT_FALSE(driver.Find<QAction>("Cofnij").isEnabled());
}

TEST_F(Szkic, ClosingLosesNothingUnasked) {
    using enum Prompts::Answer;
    Change();
    driver.Reply(kSave, Cancel);
    EXPECT_FALSE(driver.Close());
    driver.Reply(kSave, Yes);
    driver.ReplyFiles(u"Zapisz jako"_s, std::nullopt);
    EXPECT_FALSE(driver.Close());
    driver.Reply(kSave, Yes);
    driver.ReplyFiles(u"Zapisz jako"_s, {{fDir.filePath(u"nie ma/mapa.tsp"_s)}});
    EXPECT_FALSE(driver.Close()) << "it can't be written";
    EXPECT_EQ(driver.Told().size(), 1);
    EXPECT_TRUE(szkic->ObjectList.Modified);
    driver.Reply(kSave, Yes);
    driver.ReplyFiles(u"Zapisz jako"_s, {{file}});
    EXPECT_TRUE(driver.Close());
    EXPECT_TRUE(QFile::exists(file));
}

TEST_F(Szkic, LinesGetANewLookAndTextsKeepTheirAngles) {
    DrawPlot();
    driver.Check("OpisyCB");
    const auto lines = szkic->ObjectList.All<T_Line>();
    lines[0]->Selected = lines[1]->Selected = true;
    szkic->ShowState();
    driver.OnDialog(u"TLineEditDlg"_s, [](Driver& d) {
        EXPECT_EQ(d.Text("ColorCb"), "Czarny");
        d.Choose("ColorCb", u"Czerwony"_s);
        d.Choose("WidthCb", u"0.50 mm"_s);
        d.Press("OK");
    });
    driver.Press("Edytuj");
    EXPECT_EQ(lines[1]->Color, 0xFF);
    EXPECT_EQ(lines[1]->Width, 5);

    driver.Press("ZaznaczWszystko");
    for (T_Line* line : lines) line->Selected = false;
    for (T_Arc* arc : szkic->ObjectList.All<T_Arc>()) arc->Selected = false;
    const auto texts = szkic->ObjectList.All<T_Text>();
    std::vector<double> angles;
    for (const T_Text* text : texts) angles.push_back(text->Angle.Gon());
    for (const char* angle : {"", "50,5"}) {
        driver.OnDialog(u"TTextDlg"_s, [&](Driver& d) {
            if (*angle) d.Fill("Angle", angle);
            d.Fill("TextEd", u"nowy"_s);
            d.Press("OK");
        });
        driver.Press("Edytuj");
        for (size_t i = 0; i < texts.size(); ++i)
            EXPECT_NEAR(texts[i]->Angle.Gon(), *angle ? 50.5 : angles[i], 1e-9) << i;
    }
    EXPECT_EQ(texts[0]->Text, u"nowy");
    EXPECT_NE(texts[1]->Text, u"nowy");
}

TEST_F(Szkic, ObjectsGoFromOneSketchToAnother) {
    DrawPlot();
    EXPECT_FALSE(driver.Find<QAction>("Wstaw").isEnabled());
    driver.Press("ZaznaczWszystko");
    driver.Press("Kopiuj");
    const int copied = Selected();
    OpenSketch();
    driver.Press("Wstaw");
    EXPECT_TRUE(szkic->ObjectList.FindPoint(u"3"_s)->Visible(szkic->Viewport));
    EXPECT_EQ(szkic->ObjectList.Count(), copied);
    EXPECT_EQ(Selected(), copied);
    EXPECT_EQ(szkic->ObjectList.FindPoint(u"3"_s)->Y, 2030);
    driver.Press("Wytnij");
    EXPECT_EQ(szkic->ObjectList.Count(), 0);
    driver.Press("Cofnij");
    EXPECT_EQ(szkic->ObjectList.Count(), copied);
}

TEST_F(Szkic, WhatIsHiddenIsNotDeleted) {
    DrawPlot();
    driver.Check("OpisyCB");
    driver.Press("ZaznaczWszystko");
    driver.Check("OpisyCB", false);
    const int all = szkic->ObjectList.Count(), shown = Selected();
    driver.Press("Kasuj");
    EXPECT_EQ(szkic->ObjectList.Count(), all - shown);
    EXPECT_LT(shown, all);
}

TEST_F(Szkic, PointsAndPlotsAreFound) {
    DrawPlot();
    driver.ReplyInput(u"Podaj nr punktu"_s, u" 3 "_s);
    driver.Press("ZnajdzPunkt");
    EXPECT_EQ(Selected(), 1);
    EXPECT_TRUE(szkic->ObjectList.FindPoint(u"3"_s)->Selected);
    driver.Press("InfoODzialce");
    driver.ReplyInput(u"Podaj nr punktu"_s, u"33"_s);
    driver.Press("ZnajdzPunkt");
    EXPECT_EQ(driver.Told(), QStringList({u"Najpierw zaznacz działkę"_s, u"Nie znaleziono punktu 33"_s}));

    szkic->ObjectList.All<T_Line>()[0]->Selected = true;
    driver.Press("InfoODzialce");
    EXPECT_EQ(driver.Told(), QStringList(u"Działka nr: [A1] Pole = 1200"_s));
    session.Setup().ndig = 0;  // areas are those of printed corners
    for (const auto& [X, Y] : {std::pair(1010.0, 2010), {1020.4, 2010}, {1020.4, 2020}, {1010, 2020}, {1010, 2010}})
        szkic->ObjectList.All<T_Line>()[0]->AddPoint(X, Y);  // an enclave, walked round like the plot
    driver.Press("InfoODzialce");
    EXPECT_EQ(driver.Told(), QStringList(u"Działka nr: [A1] Pole = 1100"_s));

    const int before = szkic->ObjectList.Count();
    driver.ReplyInput(u"Numer punktu"_s, u"3"_s);
    driver.ReplyInput(u"Numer punktu"_s, std::nullopt);
    driver.Press("UsunPunkty");
    EXPECT_EQ(szkic->ObjectList.Count(), before - 2) << "the point and its number";
}

TEST_F(Szkic, ALineIsDrawnByNumbersAndKeys) {
    DrawPlot();
    driver.Check("EdycjaBtn");
    driver.Press("NumLineBtn");
    const auto lines = szkic->ObjectList.All<T_Line>().size();
    for (const char* number : {"1", "2", "9", "3"}) {
        driver.Type("NumPntEd", number);
        driver.Press("NextBtn");
    }
    EXPECT_EQ(driver.Told(), QStringList(u"Nie znalazłem punktu o takim numerze"_s));
    EXPECT_EQ(szkic->Line().Vertices(), 3);

    // While a line is drawn, Del takes back its last vertex and nothing else.
    szkic->ObjectList.All<T_Line>()[0]->Selected = true;
    szkic->ShowState();
    EXPECT_TRUE(driver.Find("DeleteBtn").isEnabled());
    driver.Press("LineBtn");
    Key(Qt::Key_Delete);
    EXPECT_EQ(szkic->Line().Vertices(), 2);
    Key(Qt::Key_Return);
    EXPECT_EQ(szkic->Line().Vertices(), 0);
    EXPECT_EQ(szkic->ObjectList.All<T_Line>().size(), lines + 1);
    Key(Qt::Key_Delete);
    EXPECT_EQ(szkic->ObjectList.All<T_Line>().size(), lines);
}

TEST_F(Szkic, TheButtonThatIsDownIsThatOfTheTool) {
    driver.Check("EdycjaBtn");
    const auto text = [&](const char* button) {
        driver.OnDialog(u"TTextDlg"_s, [button](Driver& d) { d.Fill("TextEd", u"dom"_s), d.Press(button); });
        driver.Press("TextBtn");
    };
    const auto press = [&](const char* button) { return [&, button] { driver.Press(button); }; };
    const struct {
        const char* name;
        std::function<void()> work;
        T_DrawingTool tool;
        QString down;
    } steps[] = {
        {"zoom", press("ZoomWndBtn"), dtZoom, "ZoomWndBtn"},
        {"stays",
         [&] {
             Drag({10, 10}, {20, 20});
         },
         dtZoom, "ZoomWndBtn"},
        {"until it is released", press("ZoomWndBtn"), dtArrow, "ArrowBtn"},
        {"panning", press("PanBtn"), dtOdcinek, "PanBtn"},
        {"printing", press("PrintBtn"), dtConstRect, ""},
        {"given up", [&] { Key(Qt::Key_Escape); }, dtArrow, "ArrowBtn"},
        {"an arc", press("ArcBtn"), dtArc, "ArcBtn"},
        {"once more", press("ArcBtn"), dtArc, "ArcBtn"},
        {"no text after all", [&] { text("CancelBtn"); }, dtArc, "ArcBtn"},
        {"a text", [&] { text("OKBtn"); }, dtStraightText, "TextBtn"},
        {"placed", [&] { Click(15, 15); }, dtText, "TextBtn"},
        {"the bars go", press("EdycjaBtn"), dtArrow, "ArrowBtn"},
    };
    for (const auto& step : steps) {
        SCOPED_TRACE(step.name);
        step.work();
        EXPECT_EQ(Paper->DrawingTool(), step.tool);
        for (const char* button : {"ZoomWndBtn", "PanBtn", "ArrowBtn", "ArcBtn", "TextBtn"})
            EXPECT_EQ(driver.Find<QAbstractButton>(button).isChecked(), step.down == button) << button;
    }
}

TEST_F(Szkic, SnappingIsSwitchedInThreePlaces) {
    using enum SnapLevel;
    driver.Check("EdycjaBtn");
    driver.Press("NumLineBtn");
    const struct {
        std::function<void()> work;
        SnapLevel level;
    } steps[] = {{[&] { driver.Press("SnapLineBtn"); }, PointsAndLines},
                 {[&] { driver.Press("SnapLineBtn"); }, Points},
                 {[&] { driver.Choose("SnapRB", u"do linii i pkt."_s); }, PointsAndLines},
                 {[&] { driver.Press("SnapBtn"); }, Off},
                 {[&] { Key(Qt::Key_Insert); }, Points}};
    for (const auto& step : steps) {
        step.work();
        EXPECT_EQ(Paper->Snap, step.level);
        EXPECT_EQ(driver.Find<QAction>("Przyciaganie").isChecked(), step.level != Off);
        EXPECT_EQ(driver.Find<QAbstractButton>("SnapLineBtn").isChecked(), step.level == PointsAndLines);
    }
}

TEST_F(Szkic, MeasuredDistancesAreSummedUntilTheButtonIsPressedAgain) {
    DrawPlot();
    driver.Check("EdycjaBtn");
    driver.Press("SnapBtn");
    for (const auto& [pressed, sum] : {std::pair(true, "50.00"), {false, "100.00"}, {true, "50.00"}}) {
        if (pressed) driver.Press("MeasBtn");
        driver.Reply(u"Odległość = 50.00, Suma odl = %1 dx=40.00 dy=30.00\n"_s.arg(sum), Prompts::Answer::No);
        Click(1000.1, 2000.1);
        Click(1030, 2010);  // beside all points
        Click(1040.1, 2029.9);
    }
}

TEST_F(Szkic, APageIsLaidOverTheSketchAndPrinted) {
    DrawPlot();
    driver.Check("OpisyCB");
    driver.Press("GridBtn");
    const QString pdf = fDir.filePath(u"szkic.pdf"_s);
    session.The<DrawingPrinter>().setOutputFileName(pdf);
    session.Setup().PrinterCalibX = 0;
    driver.Press("PrintBtn");
    QWidget pinned;  // the report editor may be
    pinned.setWindowFlag(Qt::WindowStaysOnTopHint);
    pinned.show();
    driver.OnDialog(u"QPrintDialog"_s, [&pinned](Driver& d) {
        EXPECT_FALSE(pinned.windowHandle()->flags().testFlag(Qt::WindowStaysOnTopHint)) << "it would hide the dialog";
        static_cast<QDialog&>(d.Window()).reject();
    });
    Click(1060, 1980);
    EXPECT_FALSE(QFile::exists(pdf));
    driver.Press("PrintBtn");
    driver.OnDialog(u"QPrintDialog"_s, [](Driver& d) { static_cast<QDialog&>(d.Window()).accept(); });
    Click(1060, 1980);
    QFile printed(pdf);
    ASSERT_TRUE(printed.open(QIODevice::ReadOnly));
    EXPECT_TRUE(printed.readAll().startsWith("%PDF"));
    EXPECT_EQ(session.Setup().PrinterCalibX, 1);
    EXPECT_TRUE(driver.Find<QAbstractButton>("ArrowBtn").isChecked());

    session.The<DrawingPrinter>().setOutputFileName(fDir.filePath(u"nie ma/szkic.pdf"_s));
    EXPECT_THROW(PrintPage(session.The<DrawingPrinter>(), *Paper, session.Setup(), {}), std::runtime_error);
}

TEST_F(Szkic, BeforePrintingNamesPointsThatWereCorrectedSinceItWasDrawn) {
    DrawPlot();
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"1", 1200, 2000.5}, {"3", 1240, 2031}});
    driver.Press("PrintBtn");
    EXPECT_EQ(driver.Told(), QStringList()) << "another system";
    session.Setup().RoundCoordinates = true;
    session.Setup().ndig = 1;
    szkic->Calls().Pkt("5", 1010.04, 2010.04, 0, 1);
    // 1 and 3 were measured from a corrected station.
    AddPoints({{"1", 1000, 2000.2}, {"3", 1040, 2030.2}, {"5", 1010.04, 2010.04}});
    driver.Press("PrintBtn");
    EXPECT_EQ(driver.Told(), QStringList("Szkic ma inne położenie punktów niż obiekt (2): 1 3"));
    AddPoints({{"1", 1010, 2000}, {"3", 1050, 2030}, {"5", 1020.04, 2010.04}});
    driver.Press("PrintBtn");
    EXPECT_EQ(driver.Told(), QStringList("Szkic ma inne położenie punktów niż obiekt (3): 1 3 5")) << "by 10 m";
}

TEST_F(Szkic, PointsWhoseHeightWasCorrectedAreNamedBeforeItLeaves) {
    AddPoints({{"1", 1000, 2000, 118.204}, {"2", 1040, 2000, 117}, {"3", 1040, 2030}});
    szkic->Calls().Pkt("1", 1000, 2000, 118.2, 1);
    szkic->Calls().Pkt("2", 1040, 2000, 117.0004, 1);
    szkic->Calls().Pkt("3", 1040, 2030, 116, 1);
    driver.Press("BMPDoSchowka");
    EXPECT_EQ(driver.Told(), QStringList("Szkic ma inne wysokości punktów niż obiekt (1): 1"));

    // Most calculations draw no heights: the labels are the job's.
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"4", 1000, 2030, 115}});
    szkic->Calls().Pkt("4", 1000, 2030, 0, 1);
    driver.Press("DodajRzedne");
    AddPoints({{"4", 1000, 2030, 116}});
    driver.Press("BMPDoSchowka");
    EXPECT_EQ(driver.Told(), QStringList("Szkic ma inne wysokości punktów niż obiekt (1): 4"));
    driver.Press("DodajRzedne");
    EXPECT_EQ(driver.Told(), QStringList("Linie i opisy szkicu pozostały takie, jak przed zmianą punktów (1): 4"));
    driver.Press("BMPDoSchowka");
    EXPECT_EQ(driver.Told(), QStringList());
}

TEST_F(Szkic, PointsAddedOnAnotherDayReplaceTheFormerOnes) {
    const auto add = [&] {
        session.The<TDlgListPkt>().MakeSelected({"1", "2", "3"});
        driver.OnDialog("TDlgListPkt", [](Driver& d) { d.Press("OK"); });
        driver.Press("DodajPunkty");
        QStringList points;
        for (const T_Free_Point* p : szkic->ObjectList.All<T_Free_Point>())
            points << u"%1 %2 %3"_s.arg(p->Number).arg(p->X).arg(p->Height);
        return points.join(u", ").toStdString();
    };
    session.Setup().kolizja = kOverwrite;
    AddPoints({{"1", 100.00004, 200, 7.0004}, {"2", 110, 200, 7}, {"3", 120, 200, 7}});
    add();
    driver.Press("DodajRzedne");
    driver.ReplyFiles(u"Zapisz jako"_s, {{file}});
    driver.Press("Zapisz");
    driver.ReplyFiles(u"Otwórz"_s, {{file}});
    driver.Press("Otworz");
    AddPoints({{"2", 115, 200, 7}, {"3", 120, 200, 8}});
    EXPECT_EQ(add(), "1 100 7, 2 115 7, 3 120 8");
    EXPECT_EQ(szkic->ObjectList.Count(), 9) << "with their numbers and heights";
    EXPECT_EQ(driver.Told(), QStringList("Linie i opisy szkicu pozostały takie, jak przed zmianą punktów (2): 2 3"));
    AddPoints({{"1", 500, 200, 7}, {"2", 510, 200, 7}, {"3", 520, 200, 7}});
    EXPECT_EQ(add(), "1 100 7, 2 115 7, 3 120 8, 1 500 7, 2 510 7, 3 520 7") << "those of another job stay";
}

TEST_F(Szkic, TheSecondPrintIsLikeTheFirst) {
    DrawPlot();
    driver.Check("GridBtn");
    QPrinter& printer = session.The<DrawingPrinter>();
    printer.setOutputFileName(fDir.filePath(u"szkic.pdf"_s));
    const auto page = [&] {
        PrintPage(printer, *Paper, session.Setup(), {990, 1990});
        QFile printed(printer.outputFileName());
        EXPECT_TRUE(printed.open(QIODevice::ReadOnly));
        const QByteArray pdf = printed.readAll();
        return pdf.first(pdf.indexOf("endstream")).sliced(pdf.indexOf("stream"));
    };
    const QByteArray first = page();
    EXPECT_GT(first.size(), 500);
    EXPECT_TRUE(page() == first);
}

TEST_F(Szkic, PrintedLengthsAreCorrectedInTheDirectionsOfThePrinter) {
    TSetup setup{.scale = 500};
    setup.PrinterCalibX = 1.02;
    for (const auto turned : {QPageLayout::Portrait, QPageLayout::Landscape}) {
        const QPageLayout page(QPageSize(QPageSize::A4), turned, {});
        const T_Viewport view = ViewOfPage(setup, page, 600);
        const double inch = 600 / 0.0254 / 500, across = view.t2vy(100) - view.t2vy(0),
                     down = view.t2vx(0) - view.t2vx(100);
        const bool portrait = turned == QPageLayout::Portrait;
        EXPECT_NEAR(across, 100 * inch * (portrait ? 1.02 : 1), 1e-6);
        EXPECT_NEAR(down, 100 * inch * (portrait ? 1 : 1.02), 1e-6);
    }
}
