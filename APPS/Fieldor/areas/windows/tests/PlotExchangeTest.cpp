#include <QFile>

#include "APPS/Fieldor/areas/PartialPlots.h"
#include "APPS/Fieldor/areas/Plots.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "PLATFORM/data/Database.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/TextFile.h"

using namespace fieldor;
using platform::Prompts;

namespace {

struct PlotExchange : TaskFixture {
    const QString path = fDir.filePath("dzialki.txt");

    PlotExchange() {
        AddPoints(
            {{"1", 5600000, 7500000}, {"2", 5600030, 7500000}, {"3", 5600030, 7500040.25}, {"4", 5600000, 7500040.25}});
        session.Setup().kolizja = kOverwrite;
    }
    void TwoPlots() {
        Open("TFPole");
        driver.Check("OpcjeCB");
        driver.Choose("TYP2", "hektary");
        driver.FillRow("Grid", -1, {{"Name", "12/1"}, {"Str", "1 2 3"}});
        driver.FillRow("Grid", -1, {{"Name", "12/2"}, {"Str", "1 3 4 1"}});
    }
    QByteArray Export(const QString& command) {
        if (command == "Eksport EWmapa")
            driver.OnDialog("TDlgExportEwmapa", [](platform::Driver& d) { d.Press("OK"); });
        driver.ReplyFiles("Zapisz", QStringList(path));
        driver.Press(command);
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll().replace("\r", "") : QByteArray();
    }
    void Import(const QString& command, const QString& text) {
        ASSERT_TRUE(platform::WriteTextFile(path, text));
        driver.ReplyFiles("Otwórz", QStringList(path));
        driver.Press(command);
    }
    std::string Rows() {
        QStringList rows;
        for (int row = 0; row < driver.Find<platform::Table>("Dt").Count(); ++row)
            rows << driver.Cell("Grid", row, "Name") + ": " + driver.Cell("Grid", row, "Str").simplified() + " = " +
                        driver.Cell("Grid", row, "Area");
        return rows.join("; ").toStdString();
    }
    QString Heard() { return (driver.Told() + std::exchange(session.Mesg().Lines, {})).join(u'|'); }
};

const QString kExports[] = {"Eksport EWmapa", "Eksport Ewmapa POLA", "Eksport DXF", "Eksport SWDE",
                            "Eksport CSV (Excel)"};

QString Gml(const QString& area, const QString& geometry) {
    return "<gml:FeatureCollection xmlns:gml='g' xmlns:egb='e'><gml:featureMember/><gml:featureMember>"
           "<egb:EGB_DzialkaEwidencyjna><egb:idDzialki>146501_1.0001.7/2</egb:idDzialki>" +
           area + "<egb:geometria>" + geometry +
           "</egb:geometria></egb:EGB_DzialkaEwidencyjna></gml:featureMember></gml:FeatureCollection>";
}

// Its corners give 604.
QString Triangle(const char* area) {
    return Gml(QString("<egb:powierzchniaEwidencyjna>%1</egb:powierzchniaEwidencyjna>").arg(area),
               "<gml:posList>5600000 7500000 5600030 7500000 5600030 7500040.25</gml:posList>");
}

const QString kNoLongerGiven = "Działka 7/2 ma teraz pole obliczone z punktów, a miała podane (%1)";

}  // namespace

TEST_F(PlotExchange, PlotsComeBackAsTheyLeft) {
    const struct {
        const char *out, *in, *rows, *third;
    } formats[] = {
        {"Eksport EWmapa", "Import EWMAPA działki", "12/1: 1 2 3 1 = 0.0604; 12/2: 1 3 4 1 = 0.0604", "3"},
        {"Eksport SWDE", "Import SWDE działki", "12/1: @1 @2 @3 = 0.0604; 12/2: @1 @3 @4 = 0.0604", "@3"},
    };
    for (const auto& format : formats) {
        SCOPED_TRACE(format.out);
        session.Setup().BazaDzialek = false;
        TwoPlots();
        const QByteArray file = Export(format.out);
        driver.Close();
        session.Database().Execute("delete from POINTS; delete from MASTER; delete from DETAIL; delete from AREA");
        TaskWindow& window = Open("TFPole");
        driver.Check("OpcjeCB");
        driver.Choose("TYP2", "hektary");
        Import(format.in, file);
        EXPECT_EQ(window.Dt.Id(), 0);  // what is typed next replaces none of them
        EXPECT_EQ(Rows(), format.rows);
        EXPECT_EQ(Stored(format.third), "5600030 7500040.25 0");
        EXPECT_NEAR(FindPlotByNumber(session, "12/2").value().pole, 603.75, 1e-6);
        EXPECT_TRUE(session.Setup().BazaDzialek);
        EXPECT_EQ(Heard(), "");
        driver.Close();
    }
}

TEST_F(PlotExchange, ListsAndDrawingsHoldEveryCorner) {
    session.Points().SetPktField(u"2", u"BPP", "3");
    TwoPlots();
    EXPECT_EQ(Export("Eksport Ewmapa POLA"), "12/1 0.0604\n12/2 0.0604\n");
    EXPECT_TRUE(
        Export("Eksport CSV (Excel)")
            .startsWith("Nr,X,Y,ZRD,BPP,STB,RZG\n12/1\n1,5600000.00,7500000.00,,,,\n2,5600030.00,7500000.00,,3,,\n"));
    const QByteArray dxf = Export("EksportDXF1");
    EXPECT_EQ(dxf.count("LINE"), 6);
    EXPECT_TRUE(dxf.contains(" 10\n7500000.0000\n 20\n5600000.0000\n 11\n7500000.0000\n 21\n5600030.0000\n"));
    if (qEnvironmentVariableIsSet("PICTURES")) QFile::copy(path, qEnvironmentVariable("PICTURES") + "/plots.dxf");

    Import("Porównanie z danymi z SWDE",
           "RP,,G5PZG,1,a,11;\nP,G,5600030.05,7500000,;\nD,G5NRP,D,1465.0012.2;\nD,G5STB,D,4;\nX;\n");
    EXPECT_EQ(ReportText().filter("|S|").size(), 1);
    EXPECT_TRUE(ReportText().filter("|S|").value(0).remove(u' ').endsWith("|2|5600030.05|7500000.00|||4||S|"));
    EXPECT_EQ(Heard(), "");

    const QString corner = "RP,,G5PZG,1,a,11;\nP,G,%2,7500000,;\nD,G5NRP,D,%1;\nX;\n";
    Import("Porównanie z danymi z SWDE", corner.arg("1465.0012.2", "5600030") + corner.arg("1465.0013.2", "5601030") +
                                             corner.arg("3", "56000x0") + "RP,,G5PZG,1,a,11;\nP,G,56000");
    const QString heard = Heard();
    for (const char* told : {"Linia 9: Błędny format liczby [56000x0]", "Linia 13: plik urywa się",
                             "w różnych miejscach, porównano pierwszy z nich (1): 2"})
        EXPECT_TRUE(heard.contains(told)) << heard.toStdString();
}

TEST_F(PlotExchange, TheWayToAnEnclaveIsDrawnAsNoBorder) {
    AddPoints({{"5", 5600010, 7500010}, {"6", 5600010, 7500020}, {"7", 5600020, 7500020}});
    Open("TFPole");
    driver.FillRow("Grid", -1, {{"Name", "12"}, {"Str", "1 2 3 4 1 5 6 7 5"}});
    EXPECT_EQ(Export("EksportDXF1").count("LINE"), 7);
}

TEST_F(PlotExchange, NoPlotGetsAFalseBoundaryInSilence) {
    const QString ring = "5600000 7500000 5600030 7500000\n5600030 7500040.25 5600000 7500000";
    const QString corners =
        "RP,,G5PZG,a,ra,11;\nP,G,0,10,;\nD,G5NRP,D,146501_1.0012.45;\nX;\nRP,,G5PZG,b,rb,11;\nP,G,10,10,;\nX;\n";
    const QString tango = "[OPCJE]\n[OBIEKTY]\nA,K,1,,\nB,9,1,1,,\nA,K,3,,\nB,t1,10,10,,\nB,t2,20,10,,\nB,t3,20,20,,\n";
    const struct {
        const char* command;
        QString file;
        const char *rows, *heard;
    } cases[] = {
        {"Import SWDE działki",
         corners + "RO,,G5DZE,1,,11;\nGL;\nK,+;\nP,P,G5PZG,a;\nP,K,rb;\nP,G,10,20,;\nGX;\nD,G5IDD,D,1.12X;\nX;\n",
         "12X: 45 rb @1 = 50", ""},
        {"Import SWDE działki",
         corners + "RO,,;\nP,K,ra;\nP,K,rb;\nP,G,10,20,;\nK,-;\nP,G,8,11,;\nGX;\nD,G5IDD,D,5;\nX;\n",
         "5: 45 rb @2 = 50", "Działka 5 ma enklawę"},
        {"Import SWDE działki", corners + "RO,,;\nP,K,ra;\nP,K,rb;\nP,G,10,20,;\nP,K,rc;\nGX;\nD,G5IDD,D,6;\nX;\n", "",
         "Pominięto działkę 6. Brak punktu rc"},
        {"Import SWDE działki",
         corners + "RO,,G5KKL,1,,11;\nP,G,1,2,;\nP,G,3,4,;\nP,G,5,6,;\nGX;\nX;\n"
                   "RO,,;\nP,K,ra;\nP,K,rb;\nP,G,10,20,;\nGX;\nD,G5IDD,D,7\nX;\n",
         "7: 45 rb @4 = 50", ""},
        {"Import SWDE działki", "RO,,;\nP,G,10,2", "", "Linia 2: plik urywa się"},
        {"Import SWDE działki", "obcy plik", "", "Nie znaleziono działek"},
        {"Import GIV działki", tango + "A,K,2,,\nB,,5600000,7500000,,\nB,,5600030,7500000,,\nB,,5600030,7500010,,\n",
         "1: t1 t2 t3 = 50; 2: 1 2 @5 = 150", ""},
        {"Import GIV działki", tango + "B,t4,10,2", "", "Linia 9: plik urywa się"},
        {"Import EWMAPA działki", "7\n0 0\n3\nu1 10 10 0 T\nu2 20 10 0 T\nu3 20 2", "", "Linia 6: plik urywa się"},
        {"Import GIV działki", "[OPCJE]\n", "", "To nie jest plik w formacie TANGO"},
        {"Import EWMAPA działki", "8\n0 0\n3\n1\n2\n3\n\n9\n0 0\n3\n1\n2 56000x0 7500000\n3\n", "8: 1 2 3 = 604",
         "Linia 12: Błędny format liczby [56000x0]"},
        {"Import GIV działki", tango + "A,K,3,,\nB,t3,20.04,20,,\nB,t1,90,10,,\nB,t2,20,10,,\n", "1: t1 t2 t3 = 50",
         "Pominięto działkę 2. Brak punktu t1 (w pliku leży w dwóch miejscach)"},
        {"Import GIV działki", tango + "A,K,3,,\nB,1465011.0001.12-10001,90,10,,\nB,t2,20,10,,\n", "1: t1 t2 t3 = 50",
         "Pominięto działkę 2. Brak punktu 1465011.0001.12-10001 (numer ma więcej niż 20 znaków)"},
        {"Import EWMAPA działki", "146501_1.0012.AR_3.123/45\n\n3\n1465011.0001.12-1001 10 10\n46 20 10\n47 20 20\n\n",
         "1_1.0012.AR_3.123/45: 1465011.0001.12-1001 46 47 = 50", "Numer działki 146501_1.0012.AR_3.123/45 skrócono"},
        {"Import EWA obwodnice", "2\nk\n20\n1\n 2\n3\n0\n21\n1\n99\n3\n0\n22\n1\n2\n4\n0\n", "20: 1 2 3 = 604",
         "Brak punktu 99"},
        {"Import EWA obwodnice", "1\n", "", "To nie jest plik obwodnic w formacie EWA"},
        {"ImportEWA1", " 2\nk\n23\n1\n2\n3\n0\n", "23: 1 2 3 = ", ""},
        {"Import GML działki",
         Gml("<egb:powierzchniaEwidencyjna uom='ha'>0.0605</egb:powierzchniaEwidencyjna>",
             "<gml:posList>" + ring + "</gml:posList>"),
         "7/2: 1 2 3 1 = 605", ""},
        {"Import GML działki",
         Gml("<egb:poleEwidencyjne uom='ha'>0.05</egb:poleEwidencyjne>",
             "<gml:Polygon><gml:exterior><gml:posList>" + ring +
                 "</gml:posList></gml:exterior><gml:interior><gml:posList>1 1 2 2 1 "
                 "2</gml:posList></gml:interior></gml:Polygon>"),
         "7/2: 1 2 3 1 = 500", "Działka 7/2 ma enklawę"},
        {"Import GML działki",
         Gml("",
             "<gml:Polygon srsDimension='3'><gml:pos>7500000 5600000 9</gml:pos><gml:pos>5 6 "
             "9</gml:pos></gml:Polygon>"),
         "7/2: 1 ?600/500 = ", "Brak w bazie punktu o wsp. 6 5"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.file.toStdString());
        session.Setup().BazaDzialek = false;
        Open("TFPole");
        Import(c.command, c.file);
        EXPECT_EQ(Rows(), c.rows);
        const QString heard = Heard();
        EXPECT_TRUE(*c.heard ? heard.startsWith(c.heard) : heard.isEmpty()) << heard.toStdString();
        driver.Close();
    }
}

TEST_F(PlotExchange, APlotWithAHoleIsNeverGivenAnAreaInSilence) {
    const QString outer =
        "<gml:exterior><gml:posList>5600000 7500000 5600030 7500000\n5600030 7500040.25 5600000 "
        "7500000</gml:posList></gml:exterior>";
    const QString hole = "<gml:interior><gml:posList>1 1 2 2 1 2</gml:posList></gml:interior>";
    session.Setup().BazaDzialek = false;
    for (const bool hasHole : {true, false}) {  // then a newer file, in which it has none
        const std::int64_t complex = [&] {
            TaskWindow& window = Open("TFPole");
            Import("Import GML działki", Gml("", "<gml:Polygon>" + outer + (hasHole ? hole : "") + "</gml:Polygon>"));
            return window.Ms.Id();
        }();
        driver.Close();
        const std::pair<const char*, std::int64_t> tasks[] = {
            {"PLP", complex}, {"PL1", Count("select ID from MASTER where Type = 'PL1' and N1 = '7/2'")}};
        for (const auto& [code, id] : tasks) {
            SCOPED_TRACE(code);
            Heard();
            session.Mesg().Lines.clear();
            Open(code, id);
            driver.Press("SBCalc");
            EXPECT_EQ(Heard().contains("Działka 7/2 ma enklawę"), hasHole);
            driver.Press("SBPrint");
            EXPECT_EQ(ReportText().join(u' ').contains("Działka 7/2 ma enklawę"), hasHole);
            driver.Close();
        }
    }
}

TEST_F(PlotExchange, APlotThatCameWithoutItsPointsHasItsArea) {
    session.Database().Execute("delete from POINTS where Nr <> '1'");
    Open("TFPole");
    Import("Import GML działki", Triangle("610"));
    Heard();
    driver.Press("SBCalc");
    EXPECT_EQ(Rows(), "7/2: 1 ?560003000/750000000 ?560003000/750004025 = 604");
    EXPECT_EQ(Heard(), kNoLongerGiven.arg("610"));
}

TEST_F(PlotExchange, APlotWithAHoleIsNotExportedInSilence) {
    session.Setup().BazaDzialek = true;
    TwoPlots();
    MarkPartialPlot(session, "12/2", true);
    for (const QString& command : kExports) {
        SCOPED_TRACE(command.toStdString());
        EXPECT_NE(Export(command), "");
        const QString heard = Heard();
        EXPECT_TRUE(heard.contains("Działka 12/2 ma enklawę") && !heard.contains("12/1")) << heard.toStdString();
    }
}

TEST_F(PlotExchange, APlotWithoutItsBoundaryIsNotLeftOutInSilence) {
    TwoPlots();
    driver.FillRow("Grid", -1, {{"Name", "12/3"}});
    const QByteArray both = Export("Eksport SWDE");
    EXPECT_TRUE(Heard().endsWith("bez obwodnicy lub jej punktów: 12/3"));
    driver.Press("SBPrint");
    EXPECT_TRUE(ReportText().contains("|12/3||||")) << "an unknown area is not 0";
    Heard();
    driver.Close();
    Open("TFPole");
    driver.FillRow("Grid", -1, {{"Name", "12/3"}});
    EXPECT_EQ(Export("Eksport SWDE"), both);
    EXPECT_TRUE(Heard().contains("pliku nie zapisano"));
}

TEST_F(PlotExchange, AreasAreExportedAsTheCornersLieNow) {
    TwoPlots();
    AddPoints({{"4", 5600000, 7500050}});
    driver.ReplyFiles("Zapisz", QStringList(path));
    driver.Reply("są inne niż z obecnych punktów i opcji (12/2), odświeżyć ?", platform::Prompts::Answer::Yes);
    driver.Press("Eksport Ewmapa POLA");
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_EQ(file.readAll().replace("\r", ""), "12/1 0.0604\n12/2 0.0750\n");
}

TEST_F(PlotExchange, AnAreaOfTheRegisterIsReportedBesideTheComputedOne) {
    TaskWindow& window = Open("TFPole");
    for (const char* area : {"610", "600"}) Import("Import GML działki", Triangle(area));
    driver.Fill("F1", "1210");
    const std::int64_t complex = window.Ms.Id();
    for (int batch = 0; batch < 3; ++batch) {
        driver.Press("SBPrint");
        EXPECT_EQ(ReportText().filter("|7/2|604|"), QStringList({"|7/2|604|610|610|", "|7/2|604|600|600|"}));
        driver.Close();
        EXPECT_TRUE(RunInBatch("PLP", complex, "SBCalc"));
        Open("PLP", complex);
    }
    Heard();
    driver.Press("SBCalc");
    EXPECT_EQ(driver.Cell("Grid", 0, "Area"), "604");
    EXPECT_EQ(Heard(), kNoLongerGiven.arg(610) + u'|' + kNoLongerGiven.arg(600));
    driver.Press("SBCalc");
    EXPECT_EQ(Heard(), "");
    Import("Import GML działki", Triangle("610"));
    driver.FillRow("Grid", 2, {{"Str", "1 2 3 4"}});  // with a corner that the file lacked
    EXPECT_EQ(Heard(), kNoLongerGiven.arg(610));
}

TEST_F(PlotExchange, AFileWithoutAreasReplacesThoseOfTheRegisterNotInSilence) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    for (const auto& [area, heard] : {std::pair("604", QString()), {"610", kNoLongerGiven.arg(610)}}) {
        Import("Import GML działki", Triangle(area));
        EXPECT_EQ(FindPlotByNumber(session, "7/2").value().pole, QString(area).toDouble());
        Import("Import EWMAPA działki", "7/2\n0 0\n3\n1\n2\n3\n");
        EXPECT_EQ(Heard(), heard);
    }
}

// The list had no area of its own.
TEST_F(PlotExchange, ABoundaryTypedAnewReplacesTheAreaOfTheRegisterNotInSilence) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    Import("Import GML działki", Triangle("610"));
    driver.FillRow("Grid", 0, {{"Str", ""}});
    Heard();
    for (const QString& heard : {kNoLongerGiven.arg(610), QString()}) {
        driver.FillRow("Grid", 0, {{"Str", "1 2 3"}});
        EXPECT_EQ(Heard(), heard);
        driver.FillRow("Grid", 0, {{"Str", ""}});
    }
}

TEST_F(PlotExchange, AdjustedAreasOfTheRegisterGiveWayNotInSilence) {
    session.Setup().BazaDzialek = true;
    Open("TFPole");
    Import("Import GML działki", Triangle("604"));  // as its corners give it
    driver.Fill("F1", "610");
    driver.Reply("rozrzucić?", Prompts::Answer::Yes);
    driver.Press("SBWyr");
    EXPECT_EQ(driver.Cell("Grid", 0, "Area"), "610");
    for (int times = 0; times < 2; ++times) driver.Press("SBCalc");
    EXPECT_EQ(driver.Cell("Grid", 0, "Area"), "604");
    EXPECT_EQ(Heard(), NamePoints(kNoLongerAdjusted, {"7/2"}));
}

TEST_F(PlotExchange, AStoppedExportLeavesTheOldFile) {
    TwoPlots();
    ASSERT_TRUE(platform::WriteTextFile(path, "stary"));
    for (const QString& command : kExports) {
        platform::ScriptedProgress progress;
        progress.StopAfter(1);
        EXPECT_EQ(Export(command), "stary") << command.toStdString();
        EXPECT_EQ(Heard(), "");
    }
}

TEST_F(PlotExchange, APlotWithAMissingPointIsSkippedOrEndsTheImport) {
    Open("TFPole");
    ASSERT_TRUE(
        platform::WriteTextFile(path, "a\n\n4\n1\n2\n3\n98\n\nb\n\n3\n1\n2\n3\n\nc\n\n1\n99\n\nd\n\n3\n1\n3\n4\n"));
    driver.ReplyFiles("Otwórz", QStringList(path));
    driver.Reply("Brak punktu 98", Prompts::Answer::Ok);
    driver.Reply("Brak punktu 99", Prompts::Answer::Abort);
    driver.Press("Import EWMAPA działki");
    EXPECT_EQ(Rows(), "b: 1 2 3 = 604");
}

TEST_F(PlotExchange, EwmapaPointsKeepTheHeightsThatTheJobHas) {
    AddPoints({{"7", 1, 1, 105}});
    ASSERT_TRUE(platform::WriteTextFile(path, "7 10.5 20.5 10.50 20.50 3 t N 7 P.12\nuwaga\n8 30 40 x K\n"));
    EXPECT_EQ(KnownRoutine::Find("ImportEwmapaTextPoints")({session, &owner, {path}}), 2);
    EXPECT_EQ(Stored("7"), "10.5 20.5 105");
    EXPECT_EQ(Count("select count(*) from POINTS where (Type = 3 and Code = 'T' and Operat = 'P.12') or Code = 'N'"),
              2);
}
