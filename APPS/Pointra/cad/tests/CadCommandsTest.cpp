#include <gtest/gtest.h>

#include "APPS/Pointra/cad/CadCommands.h"
#include "APPS/Pointra/testing/Viewer.h"
#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/CAD/standin/core/Geometry.h"
#include "COMMON/CAD/standin/testing/HostileTexts.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "COMMON/Misc/controls/NvGrid.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

using namespace Qt::StringLiterals;
using namespace cad::standin;

namespace pointra {
namespace {

const QStringList kPoints = {u"12a|5612345.67|7412345.89|123.45|ST"_s, u"żuk|5612300.01|7412399.10||ST"_s};

struct Desk : PointWindow {
    explicit Desk(const Road& road, const QStringList& rows = kPoints) : host(road) {
        grid.SetColCount(6);
        Fill(rows);
        host.drawing.AddEntry(u"BLOCK"_s, u"ST"_s)->parts = {
            std::make_shared<Record>(u"CIRCLE"_s, Groups{{10, ValueOf({})}, {40, 0.1}})};
    }
    misc::TNvGrid& Grid() override { return grid; }
    CadOptions Options() const override { return options; }
    void ShowStatus(const QString& text) override { status = text; }
    void ApplySelectionMode(const std::vector<int>& rows) override {
        for (const int row : rows) grid.InvertRowSelection(row);
    }

    void Fill(const QStringList& rows) {
        grid.ClearGrid();
        grid.SetRowCount(std::max<int>(2, rows.size() + 1));
        for (int row = 0; row < rows.size(); ++row)
            for (int column = 0; column < 5; ++column)
                grid.SetCell(column + 1, row + 1, rows[row].section(u'|', column, column));
        grid.GoTo(1, 1);
    }
    QStringList Rows() const {
        QStringList rows;
        for (int row = 1; row < grid.RowCount(); ++row) {
            QStringList cells;
            for (int column = 1; column <= 5; ++column) cells << grid.Cell(column, row);
            if (!cells.join(u"").isEmpty()) rows << cells.join(u'|');
        }
        return rows;
    }
    QStringList ReadBack(ElmType kind) {
        host.drawing.selection = host.drawing.entities;
        Fill({});
        ReadPointsFromCad(*this, kind);
        return Rows();
    }
    QString Selected() const {
        QString numbers;
        for (int row = 1; row < grid.RowCount(); ++row)
            numbers += grid.RowSelected(row) ? grid.Cell(1, row) : QString();
        return numbers;
    }
    void AddLine(std::initializer_list<Point> vertices) {
        Groups groups;
        for (const Point& p : vertices) groups.push_back({10, HostArray{p.x, p.y}});
        host.drawing.Add(u"LWPOLYLINE"_s, groups);
    }

    TestHost host;
    platform::ScriptedPrompts prompts;
    misc::TNvGrid grid;
    CadOptions options;
    QString status;
};

const Road kReadable[] = {kAcad, kIcad, kUstn10, kUstn8, kUstn8Dde, kUstn7, kTcad, kDcad, kCorel};

TEST(RoundTrip, NumbersComeBackAsTheyWent) {
    for (const Road& road : kReadable) {
        Desk desk(road);
        SendPointsToCAD(desk, SendMode::Numbers);
        EXPECT_TRUE(desk.status.startsWith(u"Zakończono wysyłanie punktów do CAD (00:00:")) << road.name;
        const QString height = road.type == cad::kCadCorel ? QString() : u"123.45"_s;
        EXPECT_EQ(desk.ReadBack(ElmType::Texts),
                  (QStringList{u"12a|5612345.67|7412345.89|%1|"_s.arg(height), u"żuk|5612300.01|7412399.10||"_s}))
            << road.name;
    }
}

TEST(RoundTrip, PointsAndSymbolsComeBackAsTheyWent) {
    for (const Road& road : kReadable)
        for (const bool symbols : {false, true}) {
            if (road.type == cad::kCadCorel || (symbols && road.type == cad::kCadDcad)) continue;
            SCOPED_TRACE(road.name);
            Desk desk(road);
            cad::ChangeBridge().Resources.SymbolLibraryPath = u"/none/"_s;
            SendPointsToCAD(desk, symbols ? SendMode::SymbolsByCode : SendMode::Points);
            desk.prompts.ReplyInput(u"pierwszego punktu"_s, u"9"_s);
            const QString code = symbols ? u"ST"_s : QString();
            EXPECT_EQ(
                desk.ReadBack(symbols ? ElmType::Symbols : ElmType::Points),
                (QStringList{u"9|5612345.67|7412345.89|123.45|"_s + code, u"10|5612300.01|7412399.10||"_s + code}));
        }
}

TEST(Reading, VerticesAreTakenOnceOnEveryHost) {
    for (const Road& road : kReadable) {
        Desk desk(road);
        desk.AddLine({{10, 1}, {20, 2}, {30, 3}});
        desk.AddLine({{30, 3}, {40, 4}, {10, 1}});
        desk.options.SkipDuplicateCoordinates = true;
        desk.prompts.ReplyInput(u"pierwszego punktu"_s, u"v1"_s);
        EXPECT_EQ(desk.ReadBack(ElmType::Lines).join(u' '),
                  u"v1|1.00|10.00|| v2|2.00|20.00|| v3|3.00|30.00|| v4|4.00|40.00||"_s)
            << road.name;
    }
}

TEST(Reading, WhoHasSelectedNothingIsToldSo) {
    for (const Road& road : kReadable) {
        Desk desk(road);
        ReadPointsFromCad(desk, ElmType::Symbols);
        EXPECT_TRUE(desk.status.startsWith(u"Nie znaleziono zaznaczonych elementów"_s)) << road.name;
        desk.status.clear();
        SelectBySelectedCadElements(desk);
        EXPECT_TRUE(desk.status.startsWith(u"Nie znaleziono zaznaczonych elementów"_s)) << road.name;
    }
}

TEST(Reading, ACancelledNumberEndsItAndKeepsWhatWasAppended) {
    Desk desk(kAcad);
    desk.AddLine({{10, 1}, {20, 2}, {30, 3}});
    desk.host.drawing.selection = desk.host.drawing.entities;
    desk.options = {.CADdx = 0.5, .Numbers = CadOptions::Numbering::AskEach, .Overwrite = false, .PlaceNumber = true};
    desk.prompts.ReplyInput(u"mumer punktu"_s, u"A"_s);
    desk.prompts.ReplyInput(u"mumer punktu"_s, std::nullopt);
    ReadPointsFromCad(desk, ElmType::WithVertices);
    EXPECT_EQ(desk.Rows(), kPoints + QStringList(u"A|1.00|10.00||"_s));
    EXPECT_EQ(desk.host.Shown().last(), u"TEXT 10,1.5 A"_s);
}

TEST(Reading, ClicksReplaceRowsFromTheCurrentOne) {
    Desk desk(kAcad);
    desk.grid.GoTo(1, 2);
    desk.host.user = {Click(10, 1), Click(20, 2), kEscape, Click(30, 3)};
    GetPointsFromCAD(desk, false);
    GetPointsFromCAD(desk, true);
    EXPECT_EQ(desk.Rows(),
              (QStringList{kPoints[0], u"żuk|1.00|10.00||"_s, u"żuk2|2.00|20.00||"_s, u"żuk3|3.00|30.00||"_s}));
    EXPECT_EQ(desk.grid.Row(), 4);
}

TEST(Reading, APointDoesNotInheritTheHeightOfTheOneItReplaces) {
    Desk desk(kAcad, {u"a|10|20||"_s, u"b|11|21||"_s});
    SendPointsToCAD(desk, SendMode::Numbers);
    desk.host.drawing.selection = desk.host.drawing.entities;
    desk.Fill({u"a|1|2|3.00|"_s, u"other|1|2|4.00|"_s});
    ReadPointsFromCad(desk, ElmType::Texts);
    EXPECT_EQ(desk.Rows(), (QStringList{u"a|10.00|20.00|3.00|"_s, u"b|11.00|21.00||"_s}));
}

TEST(Reading, AClickedPointTakesNoHeightFromARowWithoutANumber) {
    Desk desk(kAcad, {u"|10|20|99.5|"_s});
    desk.options.Numbers = CadOptions::Numbering::None;
    desk.host.user = {Click(77, 78)};
    GetPointsFromCAD(desk, true);
    EXPECT_EQ(desk.Rows(), QStringList(u"|78.00|77.00||"_s));
}

TEST(LocalSystem, ARowWithoutCoordinatesIsNotAtItsOrigin) {
    Desk desk(kAcad, {u"Rp|||5|"_s, u"a|0|3||"_s});
    desk.options.SkipZeroXY = false;
    SendPointsToCAD(desk, SendMode::Numbers);
    EXPECT_EQ(desk.host.Shown(), QStringList(u"TEXT 3,0 a"_s));
    desk.host.user = {Click(-5, -5), Click(5, 5), Click(0, 0)};
    SelectRectOnCadDrawing(desk);
    EXPECT_EQ(desk.Selected(), u"a"_s);
    FindClosestPointInTable(desk);
    EXPECT_EQ(desk.grid.Row(), 2);
}

TEST(Sending, Release14DrawsCirclesAndAdmitsThatItTakesNoTexts) {
    Desk desk(kAcad14, {u"1|10|20|2.46|"_s});
    SendPointsToCAD(desk, SendMode::Radii);
    EXPECT_EQ(desk.host.Shown(), QStringList(u"CIRCLE 20,10"_s));
    SendPointsToCAD(desk, SendMode::Heights);
    EXPECT_EQ(desk.prompts.Told(), QStringList(u"Program CAD nie przyjął 1 z 1 punktów"_s));
}

TEST(Sending, HeightsAndCirclesFollowTheOptions) {
    for (const Road& road : {kAcad, kAcadDde, kUstn10, kUstn7}) {
        Desk desk(road, {u"1|10|20|2.46|"_s, u"2|11|21||"_s, u"3|12||5|"_s});
        desk.options = {.CadHeightDecimals = 1, .Layer = u"Punkty"_s, .CADdx = 0.5, .CADdy = 1};
        SendPointsToCAD(desk, SendMode::Heights);
        SendPointsToCAD(desk, SendMode::Diameters);
        ASSERT_EQ(desk.host.drawing.entities.size(), 2u) << road.name;
        EXPECT_EQ(desk.host.Shown()[0], u"TEXT 21,10.5 2.5"_s) << road.name;
        EXPECT_NEAR(BoxOf(desk.host.drawing, *desk.host.drawing.Last())->max.x, 21.23, 0.01) << road.name;
    }
}

TEST(Sending, HostileTextsRunNothing) {
    for (const Road& road : {kAcad, kAcadDde, kIcad, kUstn8, kUstn8Dde, kUstn7}) {
        QStringList rows = {u"null|10|20||"_s, u"xy=1,2|10|20||"_s, u"place point|10|20||"_s, u"a;b|10|20||"_s};
        for (const HostileText& hostile : HostileTexts()) rows << hostile.text.left(300) + u"|10|20||"_s;
        Desk desk(road, rows);
        SendPointsToCAD(desk, SendMode::Numbers);
        EXPECT_GE(std::ssize(desk.host.drawing.entities), rows.size()) << road.name;
        for (const QString& shown : desk.host.Shown())
            EXPECT_TRUE(shown.contains(u"TEXT 20,")) << road.name << shown.toStdString();
        EXPECT_TRUE(desk.host.Shown().contains(u"TEXT 20,10 a;b"_s)) << road.name;
    }
}

TEST(Sending, BlocksGetTheirAttributesFromTheTemplate) {
    const QTemporaryDir folder;
    QFile answers(folder.filePath(u"ST.dwg.txt"_s));
    ASSERT_TRUE(answers.open(QIODevice::WriteOnly) && answers.write("h=$H$E\r\n$NR$E\r\n") && answers.flush());
    for (const Road& road : {kAcad, kIcad, kAcadDde}) {
        SCOPED_TRACE(road.name);
        Desk desk(road, {u"$H\r_POINT 1,2|10|20|3.5|"_s});
        for (const QString& tag : {u"H"_s, u"NR"_s})
            desk.host.drawing.Entry(u"BLOCK"_s, u"ST"_s)
                ->parts.push_back(std::make_shared<Record>(
                    u"ATTDEF"_s, Groups{{10, ValueOf({})}, {40, 1.0}, {1, ""}, {2, tag}, {70, 0}}));
        desk.host.drawing.variables[u"ATTREQ"_s] = 0;
        desk.options = {.BlocksFolder = folder.path(), .CurrentBlockName = u"ST"_s};
        SendPointsToCAD(desk, SendMode::BlockWithAttributes);
        ASSERT_EQ(desk.host.Shown(), QStringList(u"INSERT 20,10"_s));
        EXPECT_EQ(desk.host.drawing.Last()->parts.at(0)->Get(1).Text(), u"h=3.50"_s);
        EXPECT_EQ(desk.host.drawing.variables[u"ATTREQ"_s].Int(), 0);
        EXPECT_EQ(desk.ReadBack(ElmType::Symbols), QStringList(u"$H _POINT 1,2|10.00|20.00|3.50|ST"_s));
    }
}

TEST(Sending, ANumberThatNoAttributeTakesIsNoCommand) {
    for (const Road& road : {kAcad, kIcad, kAcadDde}) {
        Desk desk(road, {u"u|10|20||"_s});
        desk.options = {.BlocksFolder = u"/none/"_s, .CurrentBlockName = u"ST"_s};
        cad::ChangeBridge().CommandPrefix.clear();  // as in new versions
        desk.host.Type(u"_TEXT\r1,1\r2\r0\r"_s);
        SendPointsToCAD(desk, SendMode::BlockWithAttributes);
        EXPECT_EQ(desk.host.Shown(), QStringList(u"INSERT 20,10"_s)) << road.name << ": it was undone";
    }
}

TEST(Sending, SymbolsThatTheHostLacksAreTold) {
    for (const Road& road : {kUstn7, kUstn8, kUstn10, kAcadDde}) {
        Desk desk(road, {u"1|10|20||ST"_s, u"2|11|20||NONE"_s});
        cad::ChangeBridge().Resources.SymbolLibraryPath = u"/none/"_s;
        SendPointsToCAD(desk, SendMode::SymbolsByCode);
        EXPECT_EQ(desk.prompts.Told(), QStringList(u"Program CAD nie przyjął 1 z 2 punktów"_s)) << road.name;
        EXPECT_FALSE(desk.host.AsksUser()) << road.name << ": the next click would draw";
    }
}

TEST(Sending, ABlockThatTheDrawingLacksIsTold) {
    for (const Road& road : {kAcad, kIcad, kAcadDde}) {
        Desk desk(road, {u"1|10|20||"_s});
        desk.options = {.BlocksFolder = u"/none/"_s, .CurrentBlockName = u"NONE"_s};
        SendPointsToCAD(desk, SendMode::BlockWithAttributes);
        EXPECT_EQ(desk.prompts.Told(), QStringList(u"Program CAD nie przyjął 1 z 1 punktów"_s)) << road.name;
    }
}

TEST(Sending, LongListsGoInPortionsAndCanBeStopped) {
    for (const auto& [road, steps, drawn] : {std::tuple{kUstn7, -1, 450u}, {kUstn7, 1, 200u}, {kAcad, 7, 7u}}) {
        Desk desk(road, QStringList(450, u"1|10|20||"_s));
        platform::ScriptedProgress user;
        user.StopAfter(steps);
        SendPointsToCAD(desk, SendMode::Points);
        EXPECT_EQ(desk.host.drawing.entities.size(), drawn);
        EXPECT_FALSE(cad::Bridge().BatchMode);
    }
}

TEST(Sending, WhatTheHostDoesNotTakeIsTold) {
    Desk desk(kCorel);
    desk.grid.SelectRow(2);
    SendPointsToCAD(desk, SendMode::Points);
    EXPECT_EQ(desk.prompts.Told(), QStringList(u"Program CAD nie przyjął 1 z 1 punktów"_s));
    SendPointsToCAD(desk, SendMode::Heights);
    EXPECT_TRUE(desk.status.startsWith(u"Żaden z punktów"_s)) << "the second has no height";
}

const QStringList kThree = {u"a|10.00|20.00|1.234|"_s, u"b|10.00|30.00||"_s, u"c|20.000|10.00||"_s};

TEST(OnASheet, NoPointGoesOrComes) {
    Desk desk(kAcad);
    desk.host.drawing.variables[u"TILEMODE"_s] = 0;
    desk.host.drawing.variables[u"CVPORT"_s] = 1;
    desk.options.CadIsAllowed = true;
    EXPECT_THROW(SendPointsToCAD(desk, SendMode::BlockWithAttributes), std::runtime_error);
    EXPECT_THROW(GetPointsFromCAD(desk, true), std::runtime_error);
    EXPECT_THROW(ReadPointsFromCad(desk, ElmType::Texts), std::runtime_error);
    EXPECT_EQ(desk.Rows(), kPoints);
}

TEST(Pointing, SelectsRows) {
    for (const Road& road : {kAcad, kUstn8}) {
        Desk desk(road, kThree);
        desk.host.user = {Click(15, 5), Click(30, 10)};
        SelectRectOnCadDrawing(desk);
        EXPECT_EQ(desk.Selected() + desk.status, u"abW zaznaczonym obszarze znalazło się 2 punktów"_s);
        desk.host.user = {Click(25, 0), Click(40, 0), Click(25, 20), cad::Bridge().IsUstn() ? Click(25, 0) : kReset};
        SelectShapeOnCadDrawing(desk);
        EXPECT_EQ(desk.Selected(), u"a"_s) << road.name;
        desk.AddLine({{30, 10}, {10, 20}, {30.001, 10}});
        desk.host.drawing.selection = {desk.host.drawing.Last()};
        SelectBySelectedCadElements(desk);
        EXPECT_EQ(desk.Selected(), u"ab"_s) << road.name;
        desk.host.user = {kReset};
        SelectRectOnCadDrawing(desk);
        EXPECT_EQ(desk.status, u"Anulowano zaznaczanie"_s);
    }
}

TEST(Pointing, FindsTheNearestRowAndDrawsItsHeight) {
    Desk desk(kUstn7, kThree);
    desk.grid.GoTo(1, 3);
    desk.host.user = {Click(25, 10), Click(31, 10), Click(21, 10)};
    FindClosestPointInTable(desk);
    EXPECT_EQ(desk.grid.Row(), 1);
    EXPECT_EQ(desk.status, u"Znaleziono najbliższy punkt w odległości 5.00"_s);
    ClickAndDrawClosestHeight(desk);
    EXPECT_EQ(desk.status, u"Najbliższy punkt nie ma rzędnej"_s);
    desk.host.Type(u"ar=ST"_s);
    ClickAndDrawClosestHeight(desk);
    desk.host.FromUser(Click(22, 11));
    EXPECT_EQ(desk.host.Shown(), (QStringList{u"INSERT 21,10"_s, u"TEXT 22,11 1.23"_s}));
}

TEST(Pointing, TheNearestHeightIsPlacedAlsoWhereNothingCanBeDragged) {
    Desk desk(kAcadDde, kThree);
    desk.host.user = {Click(21, 10), Click(22, 11)};
    ClickAndDrawClosestHeight(desk);
    EXPECT_EQ(desk.host.Shown(), QStringList(u"TEXT 22,11 1.23"_s));
}

TEST_F(Viewer, ItsMenuSendsPointsAndReadsThemBack) {
    TestHost host(kAcad);
    SetRows({u"7;5612345.67;7412345.89;1.234"_s});
    Give(u"MenuItemCADSendNumbers"_s);
    host.drawing.selection = host.drawing.entities;
    Give(u"MenuItemCADGetPtOverwrite"_s);
    Main().SetTableModified(false);
    Give(u"MenuItemCADReadTexts"_s);
    EXPECT_EQ(Rows(), QStringList(2, u"7;5612345.67;7412345.89;1.234"_s));
    EXPECT_TRUE(Main().TableModified());
    Give(u"MenuItemCADGetPtNoNr"_s);
    Give(u"MenuItemCADGetPtPlaceDesc"_s);
    EXPECT_TRUE(driver.Told().value(0).endsWith(u"Zobacz: CAD->U&stawienia pobierania->&Numer punktu"));
}

TEST(ChoosingTheHost, FallsBackToDdeAndToNone) {
    for (const auto& [road, code] :
         {std::pair{kAcad, cad::kCadAcad}, {kAcadDde, cad::kCadAcad}, {kTcad, cad::kCadNone}}) {
        Desk desk(road);
        if (!road.automation) desk.host.product.className.clear();
        cad::ChangeBridge().Settings.UseOleAutomation = true;
        ChooseHost(cad::kCadAcad);
        EXPECT_EQ(cad::Bridge().CadType, code) << road.name;
        EXPECT_TRUE(code == cad::kCadNone || cad::Bridge().Settings.UseOleAutomation == road.automation) << road.name;
        EXPECT_FALSE(cad::Bridge().ConnectionOpen);
        desk.prompts.Told();
    }
}

}  // namespace
}  // namespace pointra
