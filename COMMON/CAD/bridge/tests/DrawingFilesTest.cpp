#include "COMMON/CAD/bridge/DrawingFiles.h"

#include <QTemporaryDir>

#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/HostQueries.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/bridge/tests/WatchedWindows.h"
#include "COMMON/CAD/standin/core/View.h"
#include "COMMON/CAD/standin/testing/HostileTexts.h"

namespace cad::standin {
namespace {

using testing::ElementsAre;

// A file with one line and the symbol ZNAK, and the name for the drawing that is open.
struct DrawingFiles : testing::Test {
    DrawingFiles() {
        drawing.Adopt(drawing.New("CIRCLE", {{10, ValueOf({})}, {40, 0.5}}),
                      drawing.AddEntry("BLOCK", "ZNAK", {{10, ValueOf({})}}));
        AddLineTo(drawing, {100, 200}, {110, 200});
        drawing.Save(other);
    }

    const QTemporaryDir folder;
    const QString own = folder.filePath("mapa.dxf"), other = folder.filePath("Łąka za rzeką.dxf");
    Drawing drawing;
};

const std::vector<Road> kFileRoads{kAcad, kAcadDde, kIcad, kUstn8, Refusing(kUstn8, {"OpenDesignFile"}), kUstn7};

TEST_F(DrawingFiles, OpenedOneIsWorkedOnInTheCallersConnection) {
    for (const Road& road : kFileRoads) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        const Connection connection;
        ChangeBridge().Pen.UstnAngleMode = 1;
        EXPECT_EQ(CadOpenDrawing(other), 1);
        EXPECT_THAT(host.Shown(), ElementsAre("LINE 100,200 110,200"));
        EXPECT_EQ(CadGetActiveFileName(), Bridge().IsUstn() || Bridge().HasObjects() ? other : "");
        EXPECT_EQ(Bridge().Pen.UstnAngleMode, -1);
        if (Bridge().HasObjects()) {
            EXPECT_EQ(CadOpenDrawing(folder.filePath("brak.dxf")), 0);
        }
    }
}

TEST_F(DrawingFiles, ACommandGoesOnInTheOpenedOneButNotInAThird) {
    drawing.Save(own);
    for (const Road& road : kFileRoads) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        const Connection connection;
        const KeptDrawing kept;
        EXPECT_EQ(CadOpenDrawing(other), 1);
        EXPECT_EQ(CadPlaceLine(5, 6, 0, 7, 8, 0), 1);
        host.OnOpened = [&] {
            host.OnOpened = {};
            host.Open(own);  // by the user
        };
        CadOpenDrawing(other);
        EXPECT_NE(CadPlaceLine(5, 6, 0, 7, 8, 0), 1);
    }
}

TEST_F(DrawingFiles, SwitchSavesTheOldOneAndKeepsTheView) {
    for (const Road& road : {kAcad, Refusing(kAcad, {"ZoomWindow"}), kAcadDde, kIcad, kUstn8, kUstn7}) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        host.Save(own);
        AddLineTo(host.drawing, {1, 2}, {3, 4});
        CenterView(host, {7000, 5000}, 40);
        EXPECT_EQ(CadSwitchDrawing(other), 1);
        EXPECT_EQ(host.drawing.path, other);
        EXPECT_EQ(Drawing::Read(own).entities.size(), 1u);
        if (Bridge().HasAcadObjects()) {
            EXPECT_EQ(std::pair(ViewCenter(host), ViewSize(host).y), std::pair(Point{7000, 5000}, 40.0));
        }
    }
}

TEST_F(DrawingFiles, ClickOnAReferenceOpensItsFile) {
    for (const Road& road : {kAcad, kIcad, Refusing(kIcad, {"AttachExternalReference"}), kUstn8, kUstn8Dde, kUstn7}) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        AddLineTo(host.drawing, {0, 0}, {10, 0});
        host.Save(own);
        EXPECT_EQ(CadAttachReference(other), 1);
        QString path;
        host.user = {Click(5, 0)};
        if (Bridge().IsUstn()) host.user.push_back(kReset);
        CadOpenFileOfPickedElement(path);
        EXPECT_EQ(path, "");
        if (!Bridge().IsUstn()) {
            EXPECT_EQ(host.prompt, "Wskazany element nie jest odnośnikiem.");
        }
        host.user = {Click(105, 200)};
        CadOpenFileOfPickedElement(path);
        EXPECT_EQ(path, other);
        EXPECT_EQ(host.drawing.path, other);
    }
}

TEST_F(DrawingFiles, PickedElementOfAReferenceIsFoundAgainInItsModel) {
    for (const Road& road : {kUstn8, kUstn7}) {
        TestHost host(road);
        CadAttachReference(other);
        QString handle;
        host.user = {Click(105, 200)};
        CadPickElementHandle("Element", handle);
        EXPECT_EQ(Bridge().LastPick.ModelReference, "1") << road.name;
        const Connection connection;
        if (road.automation) {
            EXPECT_EQ(RecordOf(CadGetElementByHandleInModel(handle, "1"))->PointAt(10), (Point{100, 200}));
        }
    }
}

TEST_F(DrawingFiles, ReferenceIsAttachedOverDdeInBothForms) {
    for (const bool useVba : {true, false}) {
        TestHost host(kAcadDde);
        ChangeBridge().Settings.UseVbaMacro = useVba;
        host.drawing.variables["FILEDIA"] = 0;
        EXPECT_EQ(CadAttachReference(other), 1);
        EXPECT_THAT(host.Shown(), ElementsAre("INSERT 0,0"));
        EXPECT_EQ(host.drawing.variables["FILEDIA"].Int(), 0);
    }
}

TEST_F(DrawingFiles, NoPathBecomesACommand) {
    for (const Road& road : kFileRoads)
        for (const auto& [name, text] : HostileTexts()) {
            SCOPED_TRACE(std::string(road.name) + ' ' + name);
            TestHost host(road);
            AddLineTo(host.drawing, {1, 2}, {3, 4});
            ChangeBridge().Resources.CellLibraryPath = text;
            CadOpenDrawing(text), CadSwitchDrawing(text), CadAttachReference(text), CadAttachCellLibrary();
            UstnImportLineStyles(text, "A");
            EXPECT_THAT(host.Shown(), ElementsAre("LINE 1,2 3,4"));
        }
}

TEST_F(DrawingFiles, CellLibraryIsAttachedOnce) {
    for (const Road& road : {kUstn8, Refusing(kUstn8, {"AttachCellLibrary"}), kUstn7}) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        EXPECT_EQ(CadAttachCellLibrary(), 0);
        ChangeBridge().Resources.CellLibraryPath = other;
        EXPECT_EQ(CadAttachCellLibrary(), 1);
        EXPECT_TRUE(host.drawing.Entry("BLOCK", "ZNAK"));
        if (!road.automation) continue;
        ChangeBridge().Resources.CellLibraryPath = "C:\\Inne\\" + QFileInfo(other).fileName().toUpper();
        EXPECT_EQ(CadAttachCellLibrary(), 1);
        ChangeBridge().Resources.CellLibraryPath = folder.filePath("brak.cel");
        EXPECT_EQ(CadAttachCellLibrary(), 0);
    }
}

TEST_F(DrawingFiles, MergeBringsEveryElementWithItsLevelAndText) {
    for (const char* name : {"POINT_DISPLAY", "OBCY"})
        drawing.Adopt(drawing.New("POINT", {{10, ValueOf({})}}), drawing.AddEntry("BLOCK", name, {{10, ValueOf({})}}));
    drawing.AddEntry("LAYER", "Osnowa"), drawing.AddEntry("LAYER", "Pikiety"), drawing.AddEntry("APPID", "NORVIK");
    drawing.Add("TEXT", {{10, ValueOf({1, 2})}, {40, 2.5}, {1, "#MASK#12"}});
    drawing
        .Add("INSERT", {{2, "ZNAK"}, {10, ValueOf({3, 4})}, {8, "Osnowa"}, {62, 3}, {41, 2.0}, {42, 2.0}, {50, 30.0}})
        ->xdata["NORVIK"] = {{1000, "NR=7"}};
    drawing.Add("INSERT", {{2, "POINT_DISPLAY"}, {10, ValueOf({5, 6})}, {8, "Pikiety"}});
    drawing.Add("INSERT", {{2, "OBCY"}, {10, ValueOf({7, 8})}});  // which the library lacks
    drawing.Save(own);

    TestHost host(kUstn8);
    ChangeBridge().Resources.CellLibraryPath = other;
    CadAttachCellLibrary();
    QStringList ids;
    EXPECT_EQ(UstnMergeDxfByObjectModel(own, {}, &ids), 1);
    ASSERT_THAT(host.Shown(),
                ElementsAre("LINE 100,200 110,200", "TEXT 1,2 12", "INSERT 3,4", "LINE 5,6 5,6", "INSERT 7,8"));
    const std::vector<Ref>& merged = host.drawing.entities;
    for (size_t i = 0; i < merged.size(); ++i) EXPECT_EQ(ids.value(i), QString::number(merged[i]->handle));
    EXPECT_NE(merged[1]->Get(90, 0).Int(), 0);
    EXPECT_EQ(merged[2]->Get(8).Text() + merged[3]->Get(8).Text(), "OsnowaPikiety");
    EXPECT_EQ(std::pair(merged[2]->Get(62).Int(), merged[2]->Get(41).Number()), std::pair(3, 2.0));
    EXPECT_NEAR(merged[2]->Get(50).Number(), 30, 1e-9);
    EXPECT_EQ(merged[2]->xdata["NORVIK"].at(0).value.Text(), "NR=7");
    EXPECT_FALSE(host.drawing.Entry("BLOCK", "POINT_DISPLAY"));
    EXPECT_TRUE(host.drawing.Entry("BLOCK", "OBCY"));

    EXPECT_EQ(UstnMergeDxfByObjectModel(folder.filePath("brak.dxf"), {}), 0);
    host.product.refuses = {"CopyElement"};
    EXPECT_EQ(UstnMergeDxfByObjectModel(own, {}), 0);
}

}  // namespace
}  // namespace cad::standin
