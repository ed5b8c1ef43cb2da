// The operations that take a text and draw nothing, on all roads. Those that draw, store or name something are tested
// beside their other cases.
#include "COMMON/CAD/bridge/ActiveProperties.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/DrawingFiles.h"
#include "COMMON/CAD/bridge/DrawingLists.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Groups.h"
#include "COMMON/CAD/bridge/HostHelpers.h"
#include "COMMON/CAD/bridge/Interactive.h"
#include "COMMON/CAD/bridge/LastElement.h"
#include "COMMON/CAD/bridge/ObjectProperties.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Placing.h"
#include "COMMON/CAD/bridge/Server.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/CAD/bridge/tests/WatchedWindows.h"
#include "COMMON/CAD/standin/acad/AcadTables.h"
#include "COMMON/CAD/standin/core/Geometry.h"
#include "COMMON/CAD/standin/testing/HostileTexts.h"

namespace cad::standin {
namespace {

using Text = const QString&;

// The stand-in has no VBA; these only take their arguments.
const Members kVbaMembers("AcadApplication",
                          {{"LoadDVB", Constant({})}, {"RunMacro", Constant({})}, {"UnloadDVB", Constant({})}});
const Commands kVbaCommands(Family::Acad, {{"VBARUN", AskName}, {"VBAUNLOAD", AskName}});

// The user cancels whatever he is asked.
class CancellingHost : public TestHost {
public:
    explicit CancellingHost(const Road& road) : TestHost(road) {
        AwaitUser = [this] { Cancel(); };
    }
    void Wait(int milliseconds) override {
        TestHost::Wait(milliseconds);
        if (AsksUser()) Cancel();
    }

private:
    void Cancel() { FromUser(product.family == Family::Ustn ? kReset : kEscape); }
};

void Pick(Text prompt) {
    double a, b, c, d;
    std::vector<double> xs, ys;
    int count;
    QString handle;
    CadGetPoint(prompt, a, b, c);
    CadPickRectangle(prompt, a, b, c, d);
    CadGetShape(prompt, ys, count, xs);
    CadPickElementHandle(prompt, handle);
}

void Prompt(Text text) {
    CadShowCommandPrompt(text, text);
    CadZoomToPoint(text, 1, 2, 0);
}

void UseAsHandle(Text handle) {
    CadZoomToElementAndSelect(handle);
    CadSelectElementsByHandles({handle});
    CadDeleteElementsByHandles({handle});
    CadRegisterLastElement(handle);
    EXPECT_TRUE(CadGetElementByHandleInModel(handle, handle).IsEmpty());
    EXPECT_EQ(CadElementIdToFilePos(handle), 0);
    EXPECT_FALSE(CadWriteElementXDataByHandle(handle, "A=1"));
    EXPECT_EQ(CadWriteElementsXData(kXDataAppName, {handle}, {"A=1"}), 0);
}

void UseAsApplication(Text name) {
    QString read;
    CadWriteElementsXData(name, {CadGetLastElementHandle()}, {"A=1"});
    CadReadElementXData(CadGetLastElement(), name, read);
}

void UseAsPath(Text path) {
    ChangeBridge().Resources.LinetypeFile = ChangeBridge().Resources.SymbolLibraryPath =
        ChangeBridge().Resources.CellLibraryPath = path;
    CadSetLineStyle("MISSING");
    CadPlaceCell("MISSING", 1, 2, 0, 1);
    CadOpenDrawing(path);
    CadSwitchDrawing(path);
    CadAttachReference(path);
    CadImportDxfFile(path, true);
    UstnMergeDxfByObjectModel(path, {});
    UstnImportLineStyles(path, path);
    CadRunTandemLibraryFunction(path, path, path);
    ChangeBridge().Resources.LinetypeFile = ChangeBridge().Resources.SymbolLibraryPath =
        ChangeBridge().Resources.CellLibraryPath = QString();
}

void UseAsName(Text name) {
    CadSetColor(CadColorSpecToIndex(name) & 0xFF);
    CadGetSystemVariable(name);
    if (Bridge().IsAcadFamily()) EXPECT_FALSE(CadBlockExists(name));
}

void RunAsMacro(Text text) {
    ChangeBridge().VbaProjectFile = text;
    CadRunVbaMacro(text);
    ChangeBridge().VbaProjectFile.clear();
}

void StartTexts(Text text) {
    for (const bool waits : {false, true}) {
        const ByUser how{.isAwaited = waits, .isDragged = waits};
        CadStartTextCommand(text, kTextOnElement, true, how);
        if (Bridge().IsUstn()) CadStartTextCommand("$?" + text, kTextAtPoint, false, how);
    }
}

void StartOtherTools(Text name) {
    CadStartCellCommand(name, true, true, 1, 0, {.isAwaited = true});
    CadStartMultilineCommand(0, name, 1, {.isAwaited = true});
}

const std::pair<const char*, void (*)(Text)> kUses[] = {{"pick", Pick},
                                                        {"prompt", Prompt},
                                                        {"handle", UseAsHandle},
                                                        {"application", UseAsApplication},
                                                        {"path", UseAsPath},
                                                        {"name", UseAsName},
                                                        {"macro", RunAsMacro},
                                                        {"text tool", StartTexts},
                                                        {"other tools", StartOtherTools}};

struct OnEveryRoad : testing::TestWithParam<Road> {};

TEST_P(OnEveryRoad, AHostileTextIsNoCommand) {
    for (const auto& [use, operations] : kUses) {
        CancellingHost host(GetParam());
        AddLineTo(host.drawing, {1, 2}, {3, 4});
        const Connection connection;
        ASSERT_TRUE(connection);
        for (const auto& [name, text] : HostileTexts()) {
            SCOPED_TRACE(std::string(use) + ": " + name);
            operations(text);
            CadCancelCommandEx(false);
            host.gaps.removeAll("variable " + text);  // it was taken for a name, as it should
            EXPECT_THAT(host.Shown(), testing::ElementsAre("LINE 1,2 3,4"));
            EXPECT_EQ(std::exchange(host.gaps, {}).join('|').left(200).toStdString(), "");
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Hosts, OnEveryRoad,
                         testing::Values(kAcad, kAcadDde, kAcad14, kIcad, kUstn10, kUstn8, kUstn8Dde, kUstn7, kUstn7Ole,
                                         kTcad, kDcad, kCorel),
                         [](const auto& row) { return row.param.name; });

TEST(SmallHosts, DrawAHostileTextAsItIs) {
    for (const Road& road : {kTcad, kDcad, kCorel})
        for (const auto& [name, text] : HostileTexts()) {
            TestHost host(road);
            EXPECT_EQ(CadPlaceText(text, 5812345.678, 7500000.123, 0), 1) << road.name << ' ' << name;
            EXPECT_EQ(host.Shown(), QStringList{"TEXT 7500000.123,5812345.678 " + text}) << road.name << ' ' << name;
        }
}

}  // namespace
}  // namespace cad::standin
