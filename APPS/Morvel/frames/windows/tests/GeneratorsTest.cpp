#include <gmock/gmock.h>

#include <QDir>
#include <QLineEdit>
#include <QTemporaryDir>

#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "APPS/Morvel/frames/FrameRun.h"
#include "APPS/Morvel/frames/windows/CrossGridWindow.h"
#include "APPS/Morvel/frames/windows/FrameGeneratorWindow.h"
#include "COMMON/CAD/standin/core/Geometry.h"
#include "COMMON/Misc/controls/NvGrid.h"
#include "COMMON/Misc/text/WindowsFiles.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace cad::standin;
using namespace morvel::frames;
using platform::Driver;
using Answer = platform::Prompts::Answer;

namespace morvel {
namespace {

std::string Row(const misc::TNvGrid& grid, int row, int first = 0) {
    QStringList cells;
    for (int column = first; column < grid.ColCount(); ++column) cells << grid.Cell(column, row);
    while (!cells.isEmpty() && cells.last().isEmpty()) cells.removeLast();
    return cells.join('|').toStdString();
}

QStringList Texts(const Drawing& drawing) {
    QStringList texts;
    for (const Ref& entity : drawing.entities)
        if (IsText(*entity)) texts << entity->Get(1).Text();
    return texts;
}

std::string BoxText(const Drawing& drawing, const Record& record) {
    const Box box = BoxOf(drawing, record).value();
    return QString::asprintf("%.0f,%.0f %.0f,%.0f", box.min.x, box.min.y, box.max.x, box.max.y).toStdString();
}

QString SavedDrawing(const QString& path, int lines) {
    Drawing drawing;
    for (int i = 0; i < lines; ++i) drawing.Add("LINE", {{10, ValueOf({7000, 5000})}, {11, ValueOf({7010, 5020})}});
    drawing.Save(path);
    return path;
}

QStringList CornerRow(const QString& name) { return {"", name, "5000", "7000"}; }

class Generators : public testing::TestWithParam<Road> {
protected:
    TestMorvel morvel{GetParam()};
    Drawing& drawing = morvel.host.drawing;
    QTemporaryDir folder;
};
INSTANTIATE_TEST_SUITE_P(Hosts, Generators, testing::Values(kAcad, kAcadDde, kUstn10, kUstn8, kUstn7),
                         [](const auto& info) { return info.param.name; });

TEST_P(Generators, ShippedTemplateFramesASheet) {
    Driver driver;
    const auto activeLayer = drawing.New("LINE", {})->Get(8).Text();
    driver.OnDialog("Form", [](Driver& d) { d.Press("OK"); });
    driver.OnDialog("TGeRaMainFrm", [](Driver& d) {
        d.Find<misc::TNvGrid>("MLG").SetCell(1, 1, "6.115.27.12.1");
        d.Press("Start");
        EXPECT_EQ(d.Text("LabelDone"), "Wykonane arkusze: 1");
        d.Reply("Nie zapisano zmian", Answer::No);
        d.Press("BtnClose");
    });
    const QString programFolder = platform::ProgramFolder();
    QFile::copy(ShippedFolder() + "/_new.pg_", folder.filePath("_new.pg_"));
    platform::SetProgramFolder(folder.path());
    Commands::Named("Generatorramek1").Run();
    platform::SetProgramFolder(programFolder);
    ASSERT_GT(drawing.entities.size(), 140u);
    EXPECT_EQ(BoxText(drawing, *drawing.entities[0]), "6549600,5497500 6550400,5498000");
    EXPECT_EQ(BoxText(drawing, *drawing.entities[1]), "6549580,5497435 6550421,5498029");
    EXPECT_EQ(Texts(drawing).first(5), (QStringList{"6.115.27.07.3", "3", "6.115.27.11.2", "2", "MAPA ZASADNICZA"}));
    EXPECT_THAT(Texts(drawing), testing::IsSupersetOf({"Skala 1:1000", "6550400", "Stan na dzień 17.05.2024"}));
    if (GetParam().type == 2 || GetParam().automation) {
        EXPECT_EQ(drawing.New("LINE", {})->Get(8).Text(), activeLayer);
    }
}

TEST_P(Generators, ReferenceIsMovedScaledClippedAndMerged) {
    SavedDrawing(folder.filePath("mapa.dxf"), 1);
    KreslRamki({.Sheets = {CornerRow("A"), {"", "B"}, {}},
                .References = {{"brak.dxf"}, {"mapa.dxf", "$2", "(LGX-LDX)/5", "-2,5*4", "T", "T"}},
                .GeRaWorkDir = folder.path()},
               {});
    ASSERT_EQ(drawing.entities.size(), 1u);
    // The host attaches it at its own coordinates; it is then moved by (-10, 100) and doubled about the corner.
    EXPECT_EQ(BoxText(drawing, *drawing.Last()), "6990,5100 7010,5140");
    EXPECT_TRUE(drawing.Table("REFERENCE").empty());
    EXPECT_EQ(morvel.prompts.Told(), QStringList({"Nie narysowano arkuszy o nieznanym godle i bez narożnika: B",
                                                  "Nie dołączono odnośników: brak.dxf"}));
}

TEST_P(Generators, SheetDrawingIsReplacedOnlyWhenAllowedAndPossible) {
    const auto linesOf = [&](const char* name) { return Drawing::Read(folder.filePath(name)).entities.size(); };
    for (const char* name : {"A.dxf", "B.dxf", "C.dxf", "D.dxf"}) SavedDrawing(folder.filePath(name), 5);
    morvel.host.Open(SavedDrawing(folder.filePath("mapa.dxf"), 0));
    FrameProject project{.Sheets = {CornerRow("A"), CornerRow("B"), CornerRow("wzor"), CornerRow("C"), CornerRow("")},
                         .MapRect = Pen(),
                         .MultiFiles = true,
                         .SeedFile = SavedDrawing(folder.filePath("wzor.dxf"), 1),
                         .GeRaWorkDir = folder.path()};
    const std::array answers{FileQuestions::No, FileQuestions::All, FileQuestions::Yes};
    int asked = 0, refusals = 0;
    const FileQuestions questions{[&](const QString&) { return answers.at(asked++); },
                                  [&](const QString&) { return ++refusals < 0; }};
    KreslRamki(project, questions);
    EXPECT_EQ((std::array{linesOf("A.dxf"), linesOf("B.dxf"), linesOf("wzor.dxf"), linesOf("C.dxf")}),
              (std::array<size_t, 4>{6, 2, 1, 2}));
    EXPECT_EQ(drawing.path, folder.filePath("arkusz5.dxf"));
    EXPECT_EQ(refusals, 1);
    // Going back after a failure in a drawing without a mark would take back all the user's work in it.
    if (GetParam().type == 12) {
        EXPECT_EQ(morvel.host.received.join("").count("_.UNDO _MARK"), 4);
    }

    project.SeedFile = folder.filePath("usuniety.dxf");
    project.Sheets = {CornerRow("D")};
    KreslRamki(project, questions);
    EXPECT_EQ(refusals, 2);
    EXPECT_EQ(linesOf("D.dxf"), 5u);
}

TEST_P(Generators, GridHasItsKinds) {
    const CrossGrid grid = CrossGrid{-150, 7020, -10, 7100, 100, 1000, "K"}.RoundedOutwards();
    DrawCrossGrid(grid, GridKind::Crosses);
    ASSERT_EQ(drawing.entities.size(), 3u * 2 * 4);
    EXPECT_EQ(ExtentOf(drawing)->min, (Point{6995, -205}));
    EXPECT_EQ(ExtentOf(drawing)->max, (Point{7105, 5}));
    DrawCrossGrid(grid, GridKind::Numbers);
    EXPECT_EQ(Texts(drawing).join(' '), "K1 K2 K4 K5 K7 K8");  // as in the file of the same points
    DrawCrossGrid({5497500, 6549600, 5498000, 6551200}, GridKind::SheetDivision);
    EXPECT_EQ(Texts(drawing).mid(6).join(' '), "6.115.27.12.1 6.115.27.12.2");
    EXPECT_THROW(DrawCrossGrid({.Step = 0}, GridKind::Crosses), std::runtime_error);
    if (GetParam().type == 12 && !GetParam().automation) return;  // it can't tell its blocks

    drawing.Adopt(drawing.New("LINE", {{10, ValueOf({})}, {11, ValueOf({1, 0})}}), drawing.AddEntry("BLOCK", "KRZYZ"));
    if (GetParam().type != 12) morvel.host.Type("ar=KRZYZ");
    DrawCrossGrid({0, 0, 0, 100, 100, 1000, {}, "KRZYZ"}, GridKind::Symbols);
    EXPECT_EQ(drawing.Last()->kind, "INSERT");
    EXPECT_EQ(drawing.Last()->PointAt(10), (Point{100, 0}));
}

TEST(FrameRun, NamesOnlyNeighboursOfTheSheetsOwnSystem) {
    const std::pair<const char*, const char*> cases[] = {
        {"445", "435 455 444 446 lokalny Gromnik"},
        {"10-01 XIII b", "lokalny Szczecin"},  // its coordinates are Gromnik's too
        {"143.333.12", "07 17 11 13 1965/1"},
        {"103.331.12", "1965"},  // where zone 2 overlaps zone 1
    };
    for (const auto& [emblem, texts] : cases) {
        TestMorvel morvel(kAcad);
        KreslRamki({.Sheets = {{"", emblem}}, .Texts = {{"$UKŁAD"}}, .Sketch = Pen()}, {});
        EXPECT_EQ(Texts(morvel.host.drawing).join(' ').toStdString(), texts);
    }
}

TEST(FrameRun, ASheetOfItsOwnSizeKeepsAllInside) {
    TestMorvel morvel(kAcad);
    KreslRamki({.Sheets = {{"", "A", "5000", "7000", "250", "300"}},
                .SheetRect = Pen(),
                .Grid = Pen(),
                .Sketch = Pen(),
                .SketchX = -20,
                .SketchY = 400},
               {});
    ASSERT_EQ(morvel.host.drawing.entities.size(), 1u + 12 + 10 + 1);
    EXPECT_EQ(ExtentOf(morvel.host.drawing)->max, (Point{7321, 5279}));
}

TEST(FrameRun, CrossesStandAtRoundCoordinates) {
    TestMorvel morvel(kAcad);
    KreslRamki({.Sheets = {{"", "A", "5037.38", "7012.6", "250", "300"}}, .Grid = Pen()}, {});
    EXPECT_EQ(morvel.host.drawing.entities.size(), 2u * 3 * 4);
    EXPECT_EQ(ExtentOf(morvel.host.drawing)->min, (Point{7095, 5095}));
    EXPECT_EQ(ExtentOf(morvel.host.drawing)->max, (Point{7305, 5205}));
}

TEST(FrameRun, StopsAtTheBreakFile) {
    TestMorvel morvel(kAcad);
    struct : platform::Progress::Display {
        bool Show(const platform::Progress&) override {
            return misc::SaveTextFile(".", platform::TemporaryFolder() + "/Tandem_br.tmp").has_value();
        }
    } outsideWindow;
    EXPECT_THROW(KreslRamki({.Sheets = Rows(100, CornerRow("A")), .MapRect = Pen()}, {}), platform::Abort);
    EXPECT_EQ(morvel.host.drawing.entities.size(), 29u);
    EXPECT_FALSE(QFile::exists(platform::TemporaryFolder() + "/Tandem_op.tmp"));
}

TEST(FrameTexts, HaveTheirPlaceholdersFilled) {
    const TFrameSheet sheet{
        .X = 5000.004, .Y = 7000.5, .H = 250, .W = 400, .Scale = 500, .Constants = {"a=1", "b=2=3"}};
    const std::pair<const char*, const char*> cases[] = {{"1:$SKALA $LDX $PGX $PDY", "1:500 5000 5250 7400.5"},
                                                         {"$MCS $MC $ROK $UKŁAD", "maj 05 2024 2000/6"},
                                                         {"$a $b", "x y 2=3"},
                                                         {"firma $c", ""}};
    for (const auto& [text, filled] : cases)
        EXPECT_EQ(FillPlaceholders(text, sheet, {"a=x y", "c=$del", "=z"}, "2000/6", QDate(2024, 5, 17)), filled);
    EXPECT_EQ(EvaluateExpression("2 + 3*(4--1)/1e1"), 3.5);
    for (const char* wrong : {"", "1/0", "2+", "(1", "1)", "x"}) EXPECT_FALSE(EvaluateExpression(wrong)) << wrong;
}

TEST(FrameWindow, KeepsAProject) {
    TestMorvel morvel(kAcad);
    Driver driver;
    const QTemporaryDir folder;
    auto& form = driver.Open(new TGeRaMainFrm);
    auto& sheets = driver.Find<misc::TNvGrid>("MLG");
    morvel.host.user = {Click(6549700, 5497600), Click(7000, 5000), Click(7800, 5400), kReset};
    driver.Press("Dodaj sekcję przez kliknięcie punktu");
    driver.Press("Dodaj arkusz jednostkowy przez kliknięcie obszaru");
    driver.Press("Dodaj arkusz jednostkowy o standardowych wymiarach przez kliknięcie punktu");
    driver.Fill("ValEditWAH", "400");
    sheets.setFocus();
    sheets.GoTo(1, 2);
    driver.Key(Qt::Key_Return);
    dynamic_cast<QLineEdit&>(*QApplication::focusWidget()).setText("\"Łąka\"");  // no Enter follows
    driver.ReplyFiles("Zapisz projekt", QStringList{folder.filePath("a.pgr")});
    driver.Press("Zapisz");
    EXPECT_EQ(form.windowTitle(), "Generator ramek v1.4 [a.pgr]");
    EXPECT_TRUE(form.SaveProject());
    ASSERT_TRUE(QFile::rename(folder.filePath("a.pgr"), folder.filePath("b.pgr")));
    driver.Reply("Nie zapisano zmian", Answer::Cancel);
    EXPECT_FALSE(form.SaveProject());
    ASSERT_TRUE(QFile::rename(folder.filePath("b.pgr"), folder.filePath("a.pgr")));

    form.ReadFile(ShippedFolder() + "/_new.pg_");
    EXPECT_TRUE(sheets.IsEmpty());
    driver.Reply("Nie zapisano zmian", Answer::Cancel);
    EXPECT_FALSE(driver.Close());
    form.ReadFile(folder.filePath("a.pgr"));
    EXPECT_EQ(Row(sheets, 1, 1), "6.115.27.12.1");
    EXPECT_EQ(Row(sheets, 2, 1), "\"Łąka\"|5000|7000|400|800");
    EXPECT_EQ(sheets.RowCount(), 3);
    EXPECT_EQ(driver.Text("ValEditWAH"), "400");

    ASSERT_TRUE(misc::SaveStrToTextFile(folder.filePath("a.csv"), "Nr;X;Y\nB;5000;7000\n"));
    driver.ReplyFiles("Otwórz", QStringList{folder.filePath("a.csv")});
    driver.Press("MLGImport");
    EXPECT_EQ(Row(sheets, 1, 1), "B|5000|7000");
    EXPECT_EQ(sheets.ColCount(), 13);

    driver.Check("RadioButtonMultiFiles");
    driver.Press("Start");
    EXPECT_EQ(driver.Told(), QStringList("Nie określono pliku prototypowego lub nie znaleziono ścieżki"));
    driver.Check("RadioButtonActiveFile");
}

TEST(FrameWindow, ImportsAFormAndPicksTexts) {
    TestMorvel morvel(kUstn8);
    Driver driver;
    const QTemporaryDir folder;
    driver.Open(new TGeRaMainFrm);
    ASSERT_TRUE(misc::SaveStrToTextFile(folder.filePath("a.FRM"),
                                        "POLE_ROBOCZE 10 20 110 220\nPOLE_ROBOCZE 0 0 200 100\n"
                                        "\nLINIA 10 20 30,5 40 3 2 0\n"
                                        "TEKST 10 20 30 60 2 4 0 10 Mapa do  celów\n"));
    driver.ReplyFiles("Wczytaj szablon", QStringList{folder.filePath("a.FRM")});
    driver.Press("Wczytaj szablon...");
    const auto &lines = driver.Find<misc::TNvGrid>("NvGridLines"), &texts = driver.Find<misc::TNvGrid>("NvGridFixTxt");
    EXPECT_EQ(driver.Text("ValEditYROfs") + ' ' + driver.Text("ValEditWAW"), "20 200");
    EXPECT_EQ(Row(lines, 1), "0.0|0.0|100.0|0.0||0");
    EXPECT_EQ(Row(lines, 9), "0.0|0.0|20.5|20.0||0|4|2");
    EXPECT_THAT(Row(texts, 1), testing::StartsWith("Mapa do celów|20.0|20.0|LD|10|7.3|SG|"));

    morvel.host.drawing.Add("TEXT", {{1, "Napis"}, {10, ValueOf({110, 55})}, {40, 2.0}, {50, -30.0}});
    morvel.host.user = {Click(110, 55), Click(100, 50)};
    driver.Press("Dodaj tekst przez wskazanie");
    EXPECT_THAT(Row(texts, 2), testing::MatchesRegex("Napis.5.0000.10.0000.LD.2.0000.*LD.30.0000"));
}

TEST(GridWindow, TakesASheetAndExportsItsPoints) {
    TestMorvel morvel(kAcad);
    Driver driver;
    const QTemporaryDir folder;
    driver.Open(new TGenSiatkiF(1000));
    driver.Press("BtnDraw");
    EXPECT_EQ(driver.Told(), QStringList("Podaj zakres siatki."));
    EXPECT_TRUE(morvel.host.drawing.entities.empty());
    morvel.host.user = {Click(7020, 5010.3), Click(7400, 5290)};
    driver.Press("SizeByPick");
    driver.Fill("Edtprzedr", "K");
    driver.ReplyFiles("Eksport TXT", QStringList{folder.filePath("a.txt")});
    driver.Press("BtnTxt");
    const QStringList lines = misc::LoadTextFileToStr(folder.filePath("a.txt"))->trimmed().split("\r\n");
    ASSERT_EQ(lines.size(), 20);
    EXPECT_EQ(lines[0], "K1 5000.000 7000.000");
    EXPECT_EQ(lines[5], "K7 5100.000 7000.000");

    for (const char* emblem : {"3E45", "6.115.27.12.1.4"}) {
        driver.ReplyInput("Wpisz godło mapy", emblem);
        driver.Press("SizeOfSheet");
    }
    EXPECT_EQ(driver.Told(), QStringList("Nie rozpoznano numeru sekcji"));
    EXPECT_EQ(driver.Text("CBsc"), "500");
    driver.Press("BtnDraw");
    EXPECT_EQ(morvel.host.drawing.entities.size(), 6u * 9 * 4);
}

TEST(ScaleLists, TakeAScaleAsItIsTyped) {
    TestMorvel morvel(kAcad);
    Driver driver;
    driver.Open(new TGenSiatkiF(1000));
    driver.Fill("CBsc", "200");
    EXPECT_EQ(driver.Text("CBsc"), "200");
    driver.Open(new TGeRaMainFrm);
    driver.Fill("ComboBoxScale", "200");
    EXPECT_EQ(driver.Text("ComboBoxScale"), "200");
}

}  // namespace
}  // namespace morvel
