#include "COMMON/CAD/exchange/CopyAndRotate.h"
#include "COMMON/CAD/exchange/SelectionEdits.h"
#include "COMMON/CAD/exchange/TextsAndBlocks.h"
#include "COMMON/CAD/standin/testing/TestHost.h"
#include "COMMON/CAD/standin/ustn/UstnSettings.h"

namespace cad::standin {
namespace {

using testing::ElementsAre;

// A text that stands upright, a symbol and a line, all selected.
struct Selection : TestHost {
    explicit Selection(const Road& road) : TestHost(road) {
        drawing.AddEntry("BLOCK", "ZNAK");
        text = drawing.Add("TEXT", {{10, ValueOf({7500000.123, 5812345.678})}, {1, "a"}, {40, 2.0}, {50, 90.0}});
        symbol = drawing.Add("INSERT", {{2, "ZNAK"}, {10, ValueOf({10, 3})}});
        drawing.Add("LINE", {{10, ValueOf({1, 2})}, {11, ValueOf({3, 5})}});
        drawing.selection = drawing.entities;
    }
    ~Selection() override {
        EXPECT_THAT(Shown(), ElementsAre("TEXT 7500000.123,5812345.678 a", "INSERT 10,3", "LINE 1,2 3,5"));
    }

    Ref text, symbol;
};

double Of(const Ref& record, int code, double ifMissing = 0) { return record->Get(code, ifMissing).Number(); }

const std::vector<Road> kRoads = {
    kAcad,  kIcad, Refusing(kAcad, {"ScaleEntity", "Rotate"}), Refusing(kIcad, {"ScaleEntity", "Rotate"}),
    kUstn8, kUstn7};

TEST(SelectionEdits, ElementsOfTheKindGrowAboutTheirOrigins) {
    for (const Road& road : kRoads)
        for (const int kind : {kAnyWithOrigin, kTextsOnly, kSymbolsOnly, kTextsAndSymbols}) {
            SCOPED_TRACE(road.name + std::to_string(kind));
            Selection host(road);
            SettingsOf(host).scale = 4;
            host.drawing.variables["YSCALE"] = -4;
            EXPECT_EQ(CadScaleElementsAboutOrigin(kind, 3), 0);
            EXPECT_EQ(ScaleOfAxes(host), (Point{4, -4, 4}));
            EXPECT_NEAR(Of(host.text, 40), kind == kSymbolsOnly ? 2 : 6, 1e-9);
            EXPECT_NEAR(Of(host.symbol, 41, 1), kind == kTextsOnly ? 1 : 3, 1e-9);
        }
}

TEST(SelectionEdits, AFactorOfZeroShrinksNothing) {
    for (const Road& road : {kAcad, kUstn7}) {
        Selection host(road);
        SettingsOf(host).scale = 4;
        CadScaleElementsAboutOrigin(kTextsOnly, 0);
        EXPECT_NEAR(Of(host.text, 40), Bridge().IsUstn() ? 8 : 2, 1e-9);
    }
}

TEST(SelectionEdits, ElementsTurnClockwiseAboutTheirOrigins) {
    for (const Road& road : kRoads)
        for (const int kind : {kAnyWithOrigin, kTextsOnly}) {
            SCOPED_TRACE(road.name + std::to_string(kind));
            Selection host(road);
            CadRotateElementsAboutOrigin(kind, false, 30);
            EXPECT_NEAR(Of(host.text, 50), 60, 1e-4);
            EXPECT_NEAR(Of(host.symbol, 50), kind == kTextsOnly ? 0 : 330, 1e-4);
        }
    Selection host(kUstn7);
    CadRotateElementsAboutOrigin(kTextsAndSymbols, true, 30);
    EXPECT_NEAR(Of(host.text, 50), 330, 1e-4);
    EXPECT_NEAR(Of(host.symbol, 50), 330, 1e-4);
}

TEST(SelectionEdits, UndoTakesBackTheChangeAlone) {
    const std::pair<const char*, int (*)()> changes[] = {
        {"scaled", [] { return CadScaleElementsAboutOrigin(kAnyWithOrigin, 3); }},
        {"turned", [] { return CadRotateElementsAboutOrigin(kAnyWithOrigin, false, 30); }},
        {"masked", [] { return CadSetMTextMasks(true); }},
        {"shown", CadShowHiddenObjects}};
    for (const Road& road : {kAcad, kIcad})
        for (const auto& [name, change] : changes) {
            SCOPED_TRACE(road.name + std::string(name));
            Selection host(road);
            host.text->kind = "MTEXT";
            host.text->Set(60, 1);
            const size_t before = host.drawing.Fingerprint();
            change();
            EXPECT_NE(host.drawing.Fingerprint(), before);
            host.FromUser(Typed("U"));
            EXPECT_EQ(host.drawing.Fingerprint(), before);
            host.text->kind = "TEXT";
        }
}

TEST(SelectionEdits, AnUprightTextGetsItsWidthToo) {
    for (const Road& road : {kUstn7, kUstn10}) {
        SCOPED_TRACE(road.name);
        Selection host(road);
        UstnSetTextWidthFromHeight(0.5);
        EXPECT_NEAR(Of(host.text, 41), 0.5, 1e-6);
        EXPECT_NEAR(Of(host.text, 40), 2, 1e-6);
        EXPECT_NEAR(Of(host.text, 50), 90, 1e-6);
    }
}

TEST(SelectionEdits, ViewDependencyIsSwitchedBothWays) {
    for (const Road& road : {kUstn7, kUstn8}) {
        SCOPED_TRACE(road.name);
        Selection host(road);
        UstnSetCellsViewDependency(true, true, true);
        host.drawing.selection = host.drawing.entities;
        UstnSetCellsViewDependency(false, true, false);
        EXPECT_FALSE(host.text->Get(kPropertiesGroup).Int() & kViewIndependent);
        EXPECT_TRUE(host.symbol->Get(kPropertiesGroup).Int() & kViewIndependent);
    }
}

TEST(SelectionEdits, WithoutASelectionOrARoadNothingChanges) {
    for (const Road& road : {kUstn8, kUstn10}) {
        Selection host(road);
        host.drawing.selection.clear();
        const bool hasMacros = Bridge().HasBasic();
        EXPECT_EQ(CadScaleElementsAboutOrigin(kAnyWithOrigin, 3), hasMacros ? 0 : kNoSuchOperation);
        EXPECT_EQ(Of(host.text, 40), 2);
        EXPECT_EQ(UstnSetCellsViewDependency(true, true, true), 0);
        EXPECT_EQ(host.prompt, "Nie zdefiniowano ogrodzenia oraz nie zaznaczono żadnych elementów");
        EXPECT_EQ(UstnSetTextEditorPreference(false), hasMacros ? 1 : kNoSuchOperation);
        EXPECT_EQ(host.drawing.variables.value("savePrefs.textEditorStyle", 0).Int(), hasMacros ? 4 : 0);
    }
}

// The line that is to be turned is not the last element. MicroStation's is a cell, which has a line of its own.
struct LineAndSymbol : TestHost {
    LineAndSymbol(const Road& road, std::deque<Input> inputs) : TestHost(road) {
        drawing.Add("LINE", {{10, ValueOf({1, 2})}, {11, ValueOf({5, 2})}});
        const Ref symbol = drawing.Add("INSERT", {{2, "ZNAK"}, {10, ValueOf({50, 60})}});
        if (Bridge().IsUstn()) {
            const Groups ends = {{10, ValueOf({50, 60})}, {11, ValueOf({55, 60})}};
            drawing.Adopt(std::make_shared<Record>("LINE", ends), symbol);
        }
        user = std::move(inputs);
    }
    QStringList AfterTheUser() {
        while (!user.empty() && AsksUser()) Wait(1);
        return Shown();
    }
};

TEST(CopyAndRotate, TheElementTurnsAboutWhereItWasPut) {
    const Input grip = Click(1, 2), place = Click(10, 20), north = Click(10, 30);
    const std::deque<Input> onUstn = {grip, place, north, kReset}, onAcad = {grip, kReset, grip, place, place, north};
    for (const Road& road : {kUstn7, kUstn8, kUstn10, kAcad, kIcad}) {
        SCOPED_TRACE(road.name);
        const std::deque<Input>& inputs = road.type > kCadUstn8 ? onAcad : onUstn;
        {
            LineAndSymbol host(road, inputs);
            if (Bridge().IsUstn()) host.drawing.selection = {host.drawing.Last()};  // left from earlier work
            EXPECT_EQ(CadCopyAndRotateElement(true), 1);
            EXPECT_THAT(host.AfterTheUser(), ElementsAre("LINE 1,2 5,2", "INSERT 50,60", "LINE 10,20 10,24"));
            EXPECT_FALSE(host.AsksUser());
            EXPECT_EQ(host.drawing.variables.value("snapLock", 1).Int(), 1);
        }
        LineAndSymbol host(road, inputs);
        EXPECT_EQ(CadMoveAndRotateElement(true), 1);
        EXPECT_THAT(host.AfterTheUser(), ElementsAre("LINE 10,20 10,24", "INSERT 50,60"));
        EXPECT_FALSE(host.AsksUser());
    }
}

TEST(CopyAndRotate, AllCopiesTurnAndTheOriginalsStay) {
    for (const Road& road : {kAcad, kIcad, kAcadDde}) {
        SCOPED_TRACE(road.name);
        const Input grip = Click(1, 2), place = Click(10, 20), north = Click(10, 30);
        LineAndSymbol host(road, {grip, Click(50, 60), kReset, grip, place, place, north});
        EXPECT_EQ(CadCopyAndRotateElement(true), 1);
        EXPECT_THAT(host.AfterTheUser(),
                    ElementsAre("LINE 1,2 5,2", "INSERT 50,60", "LINE 10,20 10,24", "INSERT -48,69"));
    }
}

TEST(CopyAndRotate, AfterAMissNoOtherElementIsTurned) {
    for (const Road& road : {kUstn7, kUstn10}) {
        SCOPED_TRACE(road.name);
        LineAndSymbol host(road, {Click(30, 40), Click(1, 2), Click(10, 20), Click(10, 30)});
        CadCopyAndRotateElement(false);
        EXPECT_THAT(host.AfterTheUser(), ElementsAre("LINE 1,2 5,2", "INSERT 50,60", "LINE 10,20 10,24"));
    }
    LineAndSymbol host(kAcad, {kEscape});
    CadCopyAndRotateElement(true);
    EXPECT_FALSE(host.AsksUser());
}

}  // namespace
}  // namespace cad::standin
