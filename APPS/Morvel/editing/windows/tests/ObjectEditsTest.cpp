// The commands that change objects of the drawing: none may lose an element, its attributes or what refers to it.
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/editing/LineClosing.h"
#include "APPS/Morvel/editing/SplitAndJoin.h"
#include "APPS/Morvel/editing/Surfaces.h"
#include "APPS/Morvel/editing/testing/TestMap.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/BridgeWindows.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/objects/Copies.h"
#include "COMMON/CAD/standin/ustn/UstnSettings.h"
#include "COMMON/CAD/tools/Curves.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/testing/Print.h"

using namespace cad;
using namespace cad::test;
using namespace morvel;
using cad::standin::Click, cad::standin::Input, cad::standin::kReset, cad::standin::Road;
using platform::Driver;
using Answer = platform::Prompts::Answer;

namespace {

class Edits : public testing::TestWithParam<Road> {
protected:
    TestMap map{GetParam()};
};
INSTANTIATE_TEST_SUITE_P(Hosts, Edits, testing::Values(standin::kAcad, standin::kUstn8, standin::kUstn10),
                         [](const auto& info) { return info.param.name; });

TEST_P(Edits, ASplitAreaSharesOutItsLabelsAndHoles) {
    const QString area = map.Draw(Line({{0, 0}, {30, 0}, {30, 10}, {0, 10}}, true), "KOD=OTZT;zrodlo=O");
    const QString left = map.Draw(Text("a", {2, 7}), "LINK=" + area),
                  right = map.Draw(Text("b", {20, 5}), "LINK=" + area);
    const QString hole = map.Draw(Square(3, 2, 2), "LINK=" + area);
    const QString building = map.Draw(Square(6, 6, 2), "KOD=EGBU;dzialkaZabudowana=7|" + area);
    map.host.user = {Click(25, 0), Click(10, -0.3), Click(10, 10.2)};
    ASSERT_TRUE(map.Run("Podziel"));

    const QString large = map.HandleOf("10,0 30,0 30,10 10,10 closed"),
                  small = map.HandleOf("10,10 0,10 0,0 10,0 closed");
    EXPECT_EQ(map.Shown().size(), 6);
    EXPECT_EQ(map.AttributesOf(large), "KOD=OTZT;zrodlo=O");
    EXPECT_EQ(map.AttributesOf(small), "KOD=OTZT;zrodlo=O");
    EXPECT_EQ(map.AttributesOf(building), "KOD=EGBU;dzialkaZabudowana=7|" + small);
    EXPECT_EQ(QStringList({map.LinkOf(left), map.LinkOf(hole), map.LinkOf(right)}), QStringList({small, small, large}));
    EXPECT_EQ(map.Prompt(), "Element podzielono.");
}

TEST_P(Edits, ACutThroughLandOfOthersIsRefused) {
    const auto square = Square(0, 0, 20), yard = Square(8, 8, 4);
    const auto hook = Line({{0, 0}, {20, 0}, {20, 20}, {13, 20}, {13, 5}, {7, 5}, {7, 20}, {0, 20}}, true);
    const struct {
        const char* name;
        Ref<CmPolylineEntity> outline, hole;
        Input from, to;
        bool isRefused;
    } cases[] = {
        {"through a hole", square, yard, Click(10, 0), Click(10, 20), true},
        {"through two of its corners", square, yard, Click(0, 0), Click(20, 20), true},
        {"along its side", square, yard, Click(8.005, 0), Click(7.995, 20), false},
        {"past its corner", square, Line({{10, 9}, {13, 6}, {16, 9}}, true), Click(10, 0), Click(10, 20), false},
        {"through an open yard", hook, Square(2, 2, 1), Click(0, 10), Click(20, 10), true},
        {"through one wing", hook, Square(2, 2, 1), Click(0, 10), Click(7, 10), false},
    };
    for (const auto& [name, outline, hole, from, to, isRefused] : cases) {
        SCOPED_TRACE(name);
        map.host.drawing = {};
        const QString area = map.Draw(outline->Copy(), "KOD=EGBU");
        map.Draw(hole->Copy(), "LINK=" + area);
        const size_t before = map.host.drawing.Fingerprint();
        map.host.user = {Click(5, 0), from, to};
        ASSERT_TRUE(map.Run("Podziel"));
        EXPECT_EQ(map.user.Told().filter("Linia podziału przecina").size(), isRefused);
        EXPECT_EQ(map.host.drawing.Fingerprint() == before, isRefused);
        EXPECT_EQ(map.Shown().size(), isRefused ? 2 : 3);
    }
}

TEST_P(Edits, AClosedFenceIsDividedIntoLines) {
    map.Draw(Line({{0, 0}, {50, 0}, {50, 50}, {0, 50}}, true), "KOD=OTOO");
    map.host.user = {Click(50, 25), Click(20, 0)};
    ASSERT_TRUE(map.Run("Podziel"));
    const auto parts = editing::ReadDrawing();
    ASSERT_EQ(parts->Count(), 2);
    for (const auto& part : *parts) EXPECT_FALSE(IsClosedShape(*part));
}

TEST_P(Edits, AClosedFenceIsExtendedByALine) {
    map.Draw(Line({{0, 0}, {50, 0}, {50, 50}, {0, 50}}, true), "KOD=OTOO");
    map.Draw(Line({{0, 0}, {-20, -20}}), "KOD=OTOO");
    map.host.user = {Click(50, 25), Click(-10, -10)};
    ASSERT_TRUE(map.Run("Polacz"));
    const auto fences = editing::ReadDrawing();
    ASSERT_EQ(fences->Count(), 1);
    EXPECT_FALSE(IsClosedShape(*fences->Item(0)));
    EXPECT_EQ(TracePoints(*fences->Item(0), 0.01),
              (TCadPoint3DArray{{-20, -20}, {0, 0}, {50, 0}, {50, 50}, {0, 50}, {0, 0}}));
}

TEST_P(Edits, BuildingsOfAPastedMapFollowTheirParcels) {
    const QString divided = "KOD=EGDE;idIIP=(lokalnyId=b);GIm=a;GHn=F01";
    map.Draw(Line({{0, 0}, {30, 0}, {30, 10}, {0, 10}}, true), divided);
    const QString copy = map.Draw(Line({{0, 500}, {30, 500}, {30, 510}, {0, 510}}, true), divided);
    map.Draw(Line({{30, 0}, {50, 0}, {50, 10}, {30, 10}}, true), "KOD=EGDE;GIm=a;GHn=F02");
    const QString onSmaller = map.Draw(Square(2, 2, 2), "KOD=EGBU;dzialkaZabudowana=F01;GIm=a;GHn=F03"),
                  onLarger = map.Draw(Square(20, 2, 2), "KOD=EGBU;dzialkaZabudowana=F01;GIm=a;GHn=F04"),
                  onOther = map.Draw(Square(40, 2, 2), "KOD=EGBU;dzialkaZabudowana=F02;GIm=a;GHn=F05");
    const auto parcels = [&] {
        QStringList named;
        for (const QString& building : {onSmaller, onLarger, onOther})
            named << misc::GetXDataValue(map.AttributesOf(building), u"dzialkaZabudowana");
        return named;
    };
    map.host.user = {Click(25, 0), Click(10, 10.2), Click(10, -0.3)};
    ASSERT_TRUE(map.Run("Podziel"));
    const QString smaller = map.HandleOf("10,10 0,10 0,0 10,0 closed"),
                  larger = map.HandleOf("10,0 30,0 30,10 10,10 closed"),
                  other = map.HandleOf("30,0 50,0 50,10 30,10 closed");
    EXPECT_EQ(parcels(), QStringList({smaller, larger, other}));
    for (const QString& parcel : parcels())  // by which the buildings find it in the next drawing
        EXPECT_EQ(misc::GetXDataValue(map.AttributesOf(parcel), u"GHn"), parcel);
    EXPECT_TRUE(IsCopy(*CadReadElementByHandle(copy)) && !IsCopy(*CadReadElementByHandle(larger)));

    map.host.user = {Click(25, 0), Click(45, 0)};
    ASSERT_TRUE(map.Run("Polacz"));
    const QString whole = editing::ReadDrawing()->Item(5)->Get_Handle();
    EXPECT_EQ(parcels(), QStringList({smaller, whole, whole}));
}

TEST_P(Edits, WhatACopyHasStaysWithItWhenTheOriginalIsSplit) {
    const QString attributes = "KOD=OTZT;idIIP=(lokalnyId=a;przestrzenNazw=b;wersjaId=c);$geom;powZabudowy=400";
    const QString area = map.Draw(Square(0, 0, 20), attributes), hole = map.Draw(Square(2, 2, 3), "LINK=" + area),
                  label = map.Draw(Text("m", {4, 12}), "LINK=" + area), copy = map.Draw(Square(50, 7, 20), attributes),
                  itsHole = map.Draw(Square(52, 9, 3), "LINK=" + area),
                  itsLabel = map.Draw(Text("m", {54, 19}), "LINK=" + area + ";GHn=" + label);
    map.host.user = {Click(20, 10), Click(10, 0), Click(10, 20)};
    ASSERT_TRUE(map.Run("Podziel"));
    EXPECT_EQ(QStringList({map.LinkOf(itsHole), map.LinkOf(itsLabel)}), QStringList(2, copy));
    EXPECT_EQ(QStringList({map.LinkOf(hole), map.LinkOf(label)}),
              QStringList(2, map.HandleOf("10,20 0,20 0,0 10,0 closed")));
    EXPECT_EQ(map.Prompt(), "Element podzielono. Sprawdź atrybuty: powZabudowy.");
}

TEST_P(Edits, ACopyOnALockedLayerKeepsNoOtherObjectFromBeingSplit) {
    const QString attributes = "KOD=OTZT;idIIP=(lokalnyId=a)", area = map.Draw(Square(0, 0, 20), attributes);
    map.Draw(Square(50, 7, 20), attributes);
    for (const TCadPoint3D& place : {TCadPoint3D{4, 12}, {54, 19}}) map.Draw(Text("m", place), "LINK=" + area, "opisy");
    map.host.drawing.AddEntry("LAYER", "opisy")->Set(70, 4);
    const QString other = map.Draw(Square(100, 0, 20), "KOD=OTZT");
    map.host.user = {Click(110, 0), Click(110, 20)};
    BreakElement(other);
    EXPECT_EQ(map.Prompt(), "Element podzielono.");
}

TEST_P(Edits, ASlopeSplitsIntoTopAndFootAndKeepsItsLabel) {
    const QString slope = map.Draw(Line({{0, 5}, {30, 5}, {25, 1}, {5, 1}}, true),
                                   "KOD=OTRK;poczatekGorySkarpy=5 0;koniecGorySkarpy=5 30");
    const QString label = map.Draw(Text("a", {12, 3}), "LINK=" + slope);
    map.user.Reply("jest skarpą", Answer::Yes);
    BreakElement(slope);
    EXPECT_EQ(map.Shown(), QStringList({"a@12,3", "0,5 30,5", "30,5 25,1 5,1 0,5"}));
    EXPECT_EQ(map.LinkOf(label), map.HandleOf("0,5 30,5"));
}

TEST_P(Edits, ASplitLineKeepsItsHeights) {
    ASSERT_TRUE(CadInsertEntitiesWithRelations(Entities({Line({{0, 0, 100}, {10, 0, 102}, {10, 8, 103}})})));
    map.host.user = {Click(2, 0), Click(5, 0.1)};
    ASSERT_TRUE(map.Run("Podziel"));
    EXPECT_EQ(map.Shown(), QStringList({"0,0,100 5,0,101", "5,0,101 10,0,102 10,8,103"}));
}

TEST_P(Edits, ACancelledOrSenselessSplitChangesNothing) {
    const QString area = map.Draw(Square(0, 20, 10), "KOD=OTZT");
    for (const standin::Input& second : {kReset, Click(7, 20)}) {
        map.host.user = {Click(3, 20), second};
        BreakElement(area);
        EXPECT_EQ(map.Prompt(), "Błąd podczas dzielenia elementu.");
        EXPECT_EQ(map.HandleOf("0,20 10,20 10,30 0,30 closed"), area);
    }
}

TEST(FailingHost, LeavesTheDrawingAsItWas) {
    for (const Road& road : {Refusing(standin::kAcad, {"Delete"}), Refusing(standin::kUstn8, {"RemoveElement"})}) {
        TestMap map(road);
        const QString line = map.Draw(Line({{0, 0}, {10, 0}, {10, 8}}), "KOD=SUWP");
        map.host.user = {Click(5, 0)};
        EXPECT_THROW(BreakElement(line), std::runtime_error) << road.name;
        EXPECT_EQ(map.Shown(), QStringList("0,0 10,0 10,8"));
        EXPECT_EQ(map.AttributesOf(line), "KOD=SUWP");
    }
}

// Who draws something himself when he reads that new elements come.
struct DrawingUser : BridgeWindows {
    explicit DrawingUser(standin::Drawing& drawing) : drawing(drawing) { Use(this); }
    ~DrawingUser() override { Use(nullptr); }
    void ShowPrompt(const QString& text) override {
        if (text.startsWith("Ładuję obiekty"))
            drawing.Add("LINE",
                        {{10, platform::HostArray{50.0, 50.0, 0.0}}, {11, platform::HostArray{60.0, 50.0, 0.0}}});
    }
    standin::Drawing& drawing;
};

TEST(DrawingUser, KeepsWhatHeDrawsAndTheNewElementsTheirHandles) {
    for (const Road& road : {standin::kAcad, standin::kUstn8}) {
        TestMap map(Refusing(road, {"Prompt", "ShowPrompt"}));
        const DrawingUser user(map.host.drawing);
        const auto line = Line({{0, 0}, {10, 0}, {10, 8}});
        {
            HostEdit edit;
            edit.Create({As<ICadModelPolylineEntity>(line)});
            edit.Keep();
        }
        EXPECT_EQ(map.HandleOf("0,0 10,0 10,8"), line->Get_Handle()) << road.name;
        EXPECT_NE(map.HandleOf("50,50 60,50"), line->Get_Handle()) << road.name;
    }
}

TEST_P(Edits, JoinedAreasKeepTheirReferencesAndEncloseAHole) {
    const QString main = map.Draw(Line({{0, 0}, {9, 0}, {9, 3}, {3, 3}, {3, 6}, {9, 6}, {9, 9}, {0, 9}}, true),
                                  "KOD=OTZT;idMaterialu=a");
    const QString other =
        map.Draw(Line({{9, 0}, {14, 0}, {14, 9}, {9, 9}, {9, 6}, {9, 3}}, true), "KOD=OTZK;idMaterialu=b");
    const QString label = map.Draw(Text("a", {11, 4}), "LINK=" + other);
    map.host.user = {Click(0, 4), Click(0, 5), Click(14, 7)};
    map.user.Reply("Typy obiektów nie są zgodne", Answer::Yes);
    ASSERT_TRUE(map.Run("Polacz"));

    const auto drawing = editing::ReadDrawing();
    ASSERT_EQ(drawing->Count(), 3);
    const auto whole = As<ICadModelPolylineEntity>(drawing->Item(1)),
               hole = As<ICadModelPolylineEntity>(drawing->Item(2));
    EXPECT_DOUBLE_EQ(whole->Area(), 14 * 9);
    EXPECT_DOUBLE_EQ(hole->Area(), 6 * 3);
    EXPECT_EQ(whole->Get_XDataString(), "KOD=OTZT;idMaterialu=a|b");
    EXPECT_EQ(map.LinkOf(label), whole->Get_Handle());
    EXPECT_EQ(map.LinkOf(hole->Get_Handle()), whole->Get_Handle());
    EXPECT_NE(whole->Get_Handle(), main);
}

TEST_P(Edits, AJoinedEnclaveFillsItsHole) {
    const QString area = map.Draw(Square(0, 0, 20), "KOD=OTZT");
    map.Draw(Line({{5, 5}, {5, 9}, {9, 9}, {9, 5}}, true), "LINK=" + area);
    const QString otherHole = map.Draw(Square(12, 12, 2), "LINK=" + area);
    const QString enclave = map.Draw(Square(5, 5, 4), "KOD=OTZT");
    const QString label = map.Draw(Text("a", {30, 30}), "LINK=" + enclave);
    map.host.user = {Click(10, 0), Click(7, 5)};
    ASSERT_TRUE(map.Run("Polacz"));

    const QString whole = "0,0 20,0 20,20 0,20 closed";
    EXPECT_EQ(map.Shown(), QStringList({"12,12 14,12 14,14 12,14 closed", "a@30,30", whole}));
    EXPECT_EQ(QStringList({map.LinkOf(otherHole), map.LinkOf(label)}), QStringList(2, map.HandleOf(whole)));
}

TEST_P(Edits, TheMainAreaNeverBecomesAHole) {
    map.Draw(Square(0, 0, 20), "KOD=OTZT");
    map.Draw(Square(5, 5, 4), "KOD=OTZT");
    const QStringList before = map.Shown();
    map.host.user = {Click(7, 5), Click(10, 0)};
    ASSERT_TRUE(map.Run("Polacz"));
    EXPECT_EQ(map.user.Told(), QStringList("Nie udało się utworzyć powierzchni."));
    EXPECT_EQ(map.Shown(), before);
}

TEST_P(Edits, AnExtendedSegmentKeepsItsLabelWhileAttributesAreOff) {
    const QString main = map.Draw(Line({{0, 0}, {10, 0}}), "KOD=SUWP");
    const QString label = map.Draw(Text("w", {3, 5}), "LINK=" + main);
    map.Draw(Line({{10, 0}, {10, 8}}));
    map.workspace.Config.AttributeMode = false;
    map.host.user = {Click(5, 0), Click(10, 4)};
    ASSERT_TRUE(map.Run("Polacz"));
    EXPECT_EQ(map.LinkOf(label), map.HandleOf("0,0 10,0 10,8"));
}

TEST_P(Edits, JoinedLinesBecomeOneAndMisfitsAreRefused) {
    map.Draw(Line({{0, 0}, {10, 0}, {10, 8}}), "KOD=SUWP");
    const QString before = map.Draw(Line({{0, 0}, {-5, 3}, {-9, 3}}), "KOD=SUWP");
    map.Draw(Line({{20, 8}, {10, 8}}), "KOD=SUWP;idMaterialu=b");
    const QString label = map.Draw(Text("w", {-7, 5}), "LINK=" + before);
    map.Draw(Square(40, 0, 5));
    map.Draw(Square(45, 5, 5));
    const auto join = [&](standin::Input main, standin::Input joined) {
        map.host.user = {main, joined};
        EXPECT_TRUE(map.Run("Polacz"));
        return map.user.Told().join(' ');
    };
    EXPECT_EQ(join(Click(-7, 3), Click(15, 8)), "Linie powinny się stykać.");
    EXPECT_EQ(join(Click(5, 0), Click(42, 0)), "Nieprawidłowa geometria.");
    EXPECT_EQ(join(Click(48, 10), Click(42, 0)), "Nie udało się utworzyć powierzchni.");
    EXPECT_EQ(join(Click(5, 0), Click(-7, 3)), "");
    EXPECT_EQ(join(Click(15, 8), Click(5, 0)), "");

    const QString whole = map.HandleOf("20,8 10,8 10,0 0,0 -5,3 -9,3");
    EXPECT_EQ(map.Shown().size(), 4);
    EXPECT_EQ(map.LinkOf(label), whole);
    EXPECT_EQ(map.AttributesOf(whole), "KOD=SUWP;idMaterialu=b");
}

TEST_P(Edits, WhatTheJoinedPipeWasOtherwiseIsNamed) {
    map.Draw(Line({{0, 0}, {10, 0}, {20, 0}}), "KOD=SUWP;idIIP=(lokalnyId=a);ges:srednica=110;zrodlo=O;idMaterialu=a");
    map.Draw(Line({{20, 0}, {30, 0}}), "KOD=SUWP;idIIP=(lokalnyId=b);ges:srednica=200;zrodlo=O;idMaterialu=b");
    map.host.user = {Click(5, 0), Click(25, 0)};
    ASSERT_TRUE(map.Run("Polacz"));
    EXPECT_EQ(map.Prompt(), "Element połączony. Dołączony element miał inne atrybuty: ges:srednica=200.");
}

// Versions of a map have the same handles.
TEST_P(Edits, JoinedLinesAreNotNamedByWhatWasPasted) {
    const QString main = map.Draw(Line({{0, 0}, {10, 0}, {20, 0}}), "KOD=SUWP"),
                  joined = map.Draw(Line({{20, 0}, {30, 0}, {30, 9}}), "KOD=SUWP");
    // In its own drawing a building and its parcel had these handles.
    const QString pasted =
        map.Draw(Square(50, 50, 5), u"KOD=EGBU;dzialkaZabudowana=%1;GIm=a;GHn=%2"_qs.arg(joined, main));
    map.host.user = {Click(5, 0), Click(25, 0)};
    ASSERT_TRUE(map.Run("Polacz"));
    EXPECT_EQ(map.Shown().size(), 2);
    EXPECT_EQ(misc::GetXDataValue(map.AttributesOf(pasted), u"dzialkaZabudowana"), u"0");
}

TEST_P(Edits, AnotherVersionOfTheMapThatIsOpenedMeanwhileStaysAsItIs) {
    const struct {
        const char *command, *question, *attributes;
        std::deque<Input> user;
    } cases[] = {
        {"Polacz", "Typy obiekt", "KOD=EGBU", {Click(5, 0), Click(15, 0)}},
        {"Podziel", "podzielić", "KOD=BUSC;poliliniaKierunkowa=$xyz[5 0 0 5 10 0]", {Click(5, 0)}},
        {"WyczyscAtrybuty", "wyczyszczone", "KOD=EGBU", {}},
    };
    const QTemporaryDir folder;
    QString first;
    for (const char* name : {"wczoraj.dxf", "dzis.dxf"}) {
        map.host.drawing = {};
        first = map.Draw(Square(0, 0, 10), cases[0].attributes);
        map.Draw(Square(10, 0, 10), "KOD=EGBT");
        map.host.Save(folder.filePath(name));
    }
    for (const auto& [command, question, attributes, clicks] : cases) {
        SCOPED_TRACE(command);
        map.host.Open(folder.filePath("dzis.dxf"));
        CadWriteElementXDataByHandle(first, attributes);
        map.SelectAll();
        size_t before = 0;
        map.user.WhileAsked = [&] {
            map.host.Open(folder.filePath("wczoraj.dxf"));
            before = map.host.drawing.Fingerprint();
        };
        map.host.user = clicks;
        map.user.Reply(question, Answer::Yes);
        map.Run(command);
        EXPECT_EQ(map.host.drawing.Fingerprint(), before);
        EXPECT_FALSE(map.user.Told().filter("inny rysunek").isEmpty());
    }
}

TEST(Joining, MergesListsOfReferencesAsWholes) {
    EXPECT_EQ(MergeReferenceLists("rodzajPunkt=a|b", "rodzajPunkt=b|c"), "rodzajPunkt=a|b|c");
    EXPECT_EQ(MergeReferenceLists("rodzajPunkt=a|b", "rodzajPunkt=b"), "rodzajPunkt=a|b");
    EXPECT_EQ(MergeReferenceLists("KOD=X;z=1", "KOD=X;rzednaObiektu=7;z=2"), "KOD=X;rzednaObiektu=7;z=1");
}

TEST_P(Edits, ArcsBecomePolylinesInEachModeAndCanBeTakenBack) {
    const QString circle = map.Draw(Circle({5, 8}, 3), "KOD=OTZT", "zielen");
    const QString label = map.Draw(Text("a", {5, 8}), "LINK=" + circle);
    const QStringList before = map.Shown();
    const auto convert = [&](const QString& mode, Answer keep) {
        map.InDialog("TArcsToPolylinesFrm", "Start",
                     [=](Driver& d) { d.Find<QObject>("RadioGroupMode").setProperty("itemIndex", mode.toInt()); });
        map.user.Reply("Przetworzono 1 elementów.", keep);
        EXPECT_TRUE(map.Run("LukiNaPolilinie"));
    };
    map.user.WhileAsked = [&] {  // he may draw while he looks at the result
        map.host.drawing.Add("LINE", {{10, standin::ValueOf({50, 50})}, {11, standin::ValueOf({60, 50})}});
    };
    convert("1", Answer::No);
    map.user.WhileAsked = {};
    EXPECT_EQ(map.Shown(), before + QStringList("50,50 60,50"));
    map.host.drawing.Erase(map.host.drawing.Last());
    convert("0", Answer::Yes);
    const auto line = As<ICadModelPolylineEntity>(CadReadElementByHandle(map.LinkOf(label)));
    ASSERT_TRUE(line && line->Get_Closed());
    EXPECT_EQ(map.Shown().size(), 2);
    EXPECT_EQ(line->Get_LayerName() + ' ' + line->Get_XDataString(), "zielen KOD=OTZT");
    EXPECT_EQ(line->Get_Handle() == circle, Bridge().IsUstn());

    map.Draw(ArcOf({20, 0}, 4, 0, 2));
    EXPECT_EQ(ArcsToPolylinesRun(false, kKeepSource, 0.1), 1);
    EXPECT_EQ(map.Shown().size(), 4);
}

TEST_P(Edits, AnAreaWithArcsKeepsItsHolesInEachMode) {
    for (const int mode : {kReplaceSource, kDeleteSource, kKeepSource}) {
        map.host.drawing = {};
        const Ref<CmPolyarcEntity> house = std::make_shared<CmPolyarcEntity>();
        house->Coordinates() = Square(0, 0, 20)->Coordinates();
        house->Set_Closed(true);
        house->SetBulge(1, 0.3);
        const QString source = map.Draw(house, "KOD=EGBU");
        map.Draw(Square(8, 8, 4), "LINK=" + source);
        map.Draw(Circle({5, 15}, 1), "LINK=" + source);
        EXPECT_GT(ArcsToPolylinesRun(false, mode, 0.1), 0);
        int houses = 0;
        const auto drawing = editing::ReadDrawing();
        for (const auto& entity : *drawing)
            if (const auto area = As<ICadModelPolylineEntity>(entity);
                area && entity->Get_XDataString() == "KOD=EGBU") {
                EXPECT_EQ(HolesInHost(*area).size(), 2u) << mode;
                ++houses;
            }
        EXPECT_EQ(houses, mode == kKeepSource ? 2 : 1);
    }
}

TEST_P(Edits, AnOpenLineIsClosedInEveryWay) {
    const struct {
        const char *button, *expected;
    } cases[] = {
        {"BitBtn1", "2,0 10,0 10,8 0,8 0,3 closed"},
        {"BitBtn2", "0,0 10,0 10,8 0,8 0,0"},
        {"BitBtn5", "2,0 10,0 10,8 0,8 0,3 2,3 closed"},
        {"BitBtnClose", "2,0 10,0 10,8 0,8 0,3"},
    };
    for (const auto& c : cases) {
        QString handle = map.Draw(Line({{2, 0}, {10, 0}, {10, 8}, {0, 8}, {0, 3}}));
        map.InDialog("TCloseLineFrm", c.button,
                     [](Driver& d) { EXPECT_FALSE(d.Find("BitBtn3").isEnabled() || d.Find("BitBtn4").isEnabled()); });
        ClosingOffer::Make(handle);
        EXPECT_EQ(map.HandleOf(c.expected), handle) << c.button;
    }
}

TEST_P(Edits, ALineBecomesAStripOnEitherSide) {
    const struct {
        const char* side;
        Box3D box;
        double area;
    } cases[] = {{"RadioButtonL", {{0, 0}, {10, 8}}, 32},
                 {"RadioButtonC", {{0, -1}, {11, 8}}, 36},
                 {"RadioButtonR", {{0, -2}, {12, 8}}, 40}};
    const QString other = map.Draw(Square(100, 100, 5));
    for (int count = 1; const auto& c : cases) {
        QString handle = map.Draw(Line({{0, 0}, {10, 0}, {10, 8}}));
        map.host.drawing.selection = {map.host.drawing.entities.front()};
        map.InDialog("TCloseLineFrm", "BitBtn6", [&](Driver& d) {
            d.Fill("EditOffset", "2");
            d.Press(c.side);
        });
        ClosingOffer::Make(handle);
        const auto strip = As<ICadModelPolylineEntity>(CadReadElementByHandle(handle));
        ASSERT_TRUE(strip && strip->Get_Closed()) << c.side;
        EXPECT_NEAR(std::abs(strip->Area()), c.area, 1e-6) << c.side;
        EXPECT_TRUE(SameCadPoint3D(strip->GetBoundingBox()->Min, c.box.Min) &&
                    SameCadPoint3D(strip->GetBoundingBox()->Max, c.box.Max));
        EXPECT_EQ(map.Shown().size(), ++count);
    }
    EXPECT_EQ(map.Shown().front(), "100,100 105,100 105,105 100,105 closed") << "the selected element is no part of it";
}

TEST(ClosingPoints, SquareToAnEndSegment) {
    const TCadPoint3DArray line{{0, 0}, {10, 0}, {10, 6}, {1, 6}}, hook{{0, 0}, {10, 0}, {4, 6}};
    EXPECT_TRUE(SameCadPoint3D(*ClosingPoint(line, Closing::SquareToFirst), {0, 6}));
    EXPECT_TRUE(SameCadPoint3D(*ClosingPoint(line, Closing::SquareToLast), {1, 0}));
    EXPECT_FALSE(ClosingPoint(line, Closing::Intersection) || ClosingPoint(line, Closing::SquareToBoth));
    EXPECT_FALSE(ClosingPoint(hook, Closing::Intersection));
}

TEST_P(Edits, ADetectedSurfaceIsDrawnWithItsHoleAndItsFill) {
    map.Draw(Line({{-5, 0}, {30, 0}, {30, 20}}));
    map.Draw(Line({{35, 20}, {0, 20}, {0, -5}}));
    map.Draw(Square(2, 2, 2));
    map.workspace.PrepareDrawing();
    map.workspace.SetActiveTemplate(map.Template("Trawnik"), false, false);
    for (const Answer answer : {Answer::No, Answer::Yes}) {
        EXPECT_EQ(map.Shown().size(), 3);
        map.host.user = {Click(15, 10)};
        map.user.Reply("Wykryto powierzchnię", answer);
        ASSERT_TRUE(map.Run("WykrywaniePowierzchni"));
    }
    const auto drawing = editing::ReadDrawing();
    ASSERT_GT(drawing->Count(), 5);
    EXPECT_DOUBLE_EQ(std::abs(As<ICadModelPolylineEntity>(drawing->Item(3))->Area()), 600);
    EXPECT_EQ(misc::GetXDataValue(drawing->Item(3)->Get_XDataString(), u"KOD"), "OTZT");
    EXPECT_EQ(map.LinkOf(drawing->Item(4)->Get_Handle()), drawing->Item(3)->Get_Handle());
}

TEST_P(Edits, TheHoleOfADetectedSurfaceHasNoFillAndNoShareInItsArea) {
    map.Draw(Square(0, 0, 40));
    map.Draw(Square(8, 8, 20));
    map.Draw(Line({{8, 15}, {28, 15}}));  // two neighbours make one hole
    map.workspace.Config.GroupFills = false;
    map.workspace.PrepareDrawing();
    TCadObjTemplate meadow = map.Template("Działka ewidencyjna");
    meadow.UserCommandAfter = map.Template("Trawnik").UserCommandAfter;
    map.workspace.SetActiveTemplate(meadow, false, false);
    map.host.user = {Click(35, 10)};
    map.user.Reply("Wykryto powierzchnię", Answer::Yes);
    ASSERT_TRUE(map.Run("WykrywaniePowierzchni"));
    EXPECT_EQ(misc::GetXDataValue(editing::ReadDrawing()->Item(3)->Get_XDataString(), u"poleEwidencyjne"), "0.1200");
    const qsizetype symbols = map.Shown().filter("TRAWA@").size();
    EXPECT_EQ(map.Shown().size() - symbols, 5);

    map.host.drawing.entities.erase(map.host.drawing.entities.begin());  // so that the pick finds the new outline
    map.host.user = {Click(40, 20)};
    map.workspace.ExecuteTemplate(map.Template("Wypełnienie trawnika"));
    EXPECT_GT(symbols, 10);
    EXPECT_GT(map.Shown().filter("TRAWA@").size(), symbols);
    EXPECT_EQ(map.Shown().filter(QRegularExpression(R"(TRAWA@(1\d|2[0-7])(\.\d+)?,(1\d|2[0-7]))")), QStringList());
}

TEST_P(Edits, AnOutlineOfANewDrawingGetsItsSymbolsAsOneGroup) {
    map.host.user = {Click(0, 0), Click(30, 0), Click(30, 20), Click(0, 20), Click(0, 0)};
    if (Bridge().IsAcadFamily()) map.host.user.push_back(kReset);
    map.workspace.ExecuteTemplate(map.Template("Zadrzewienie lub zakrzewienie - obrys"));
    EXPECT_EQ(map.user.Told(), QStringList());
    EXPECT_GT(map.Shown().size(), Bridge().IsUstn() ? 1 : 10);
    EXPECT_EQ(map.host.drawing.Table("GROUP").size(), Bridge().IsUstn() ? 0u : 1u);  // a cell there
}

TEST(SymbolFill, StaggersItsRowsAndGivesWay) {
    TestMap map(standin::kAcad);
    TCadObjTemplate grass = map.Template("Wypełnienie trawnika");
    const auto places = [&](const SymbolPattern& pattern, const Ref<ICadModelEntity>& outline,
                            const Ref<CmEntities>& context = {}) {
        QStringList shown;
        if (const auto symbols = PlaceSymbolInOutline(grass, pattern, *outline, context.get(), false))
            for (const Ref<ICadModelEntity>& symbol : *symbols) {
                const TCadPoint3D p = As<ICadModelSymbolEntity>(symbol)->Get_InsertionPoint();
                shown << QString("%1,%2").arg(p.X).arg(p.Y);
            }
        return shown.join(' ');
    };
    const auto area = Line({{0, 0}, {24, 0}, {24, 28}, {0, 28}}, true);
    EXPECT_EQ(places({"C"}, area), "12,14");
    EXPECT_EQ(places({"H", 10, 8}, area), "4,4 12,4 20,4 4,14 12,14 20,14 4,24 12,24 20,24");
    EXPECT_EQ(places({"H2", 10, 8}, area), "8,4 16,4 4,14 12,14 20,14 8,24 16,24");
    EXPECT_EQ(places({"H4", 10, 8}, area), "2,4 10,4 18,4 4,14 12,14 20,14 6,24 14,24 22,24");
    EXPECT_EQ(places({"H", 10, 8}, Square(0, 2, 0.2)), "0.1,2.1");
    EXPECT_EQ(places({"H", 0, 8}, area), "");

    map.workspace.Config.SmartFills = true;
    area->Interiors()->AddObject(Square(1, 1, 6));
    EXPECT_EQ(places({"H", 10, 8}, area, Entities({area, Line({{0, 14}, {24, 14}})})), "12,4 20,4 4,24 12,24 20,24");
}

TEST_P(Edits, FlatteningLeavesNoHeights) {
    EXPECT_TRUE(map.Run("SplaszczRysunek"));  // there is nothing yet
    ASSERT_TRUE(CadInsertEntitiesWithRelations(
        Entities({Line({{1, 2, 100}, {10, 0, 102}, {10, 8, 103}}), Text("a", {3, 4, 99})})));
    standin::SettingsOf(map.host).scale = 2;
    ASSERT_TRUE(map.Run("SplaszczRysunek"));
    EXPECT_EQ(standin::SettingsOf(map.host).scale, 2);
    EXPECT_EQ(map.Shown(), QStringList({"1,2 10,0 10,8", "a@3,4"}));
    EXPECT_EQ(editing::ReadDrawing()->GetBoundingBox()->Max.Z, 0);
    EXPECT_EQ(map.Prompt(), "Zakończono");

    if (!Bridge().IsUstn()) return;
    map.host.drawing.variables["IS3D"] = false;
    ASSERT_TRUE(map.Run("SplaszczRysunek"));
    EXPECT_EQ(map.Prompt(), "Narzędzie to nie ma zastosowania dla pliku 2D");
}

}  // namespace
