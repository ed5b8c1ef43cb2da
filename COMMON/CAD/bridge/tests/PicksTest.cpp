#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Views.h"
#include "COMMON/CAD/bridge/tests/WatchedWindows.h"
#include "COMMON/CAD/standin/core/View.h"
#include "COMMON/CAD/standin/testing/HostileTexts.h"

namespace cad::standin {
namespace {

using testing::DoubleNear, testing::ElementsAre, testing::UnorderedElementsAre;

constexpr double kNorth = 5812345.678, kEast = 7500000.123;
Point At(double east, double north) { return {kEast + east, kNorth + north}; }
Input ClickAt(double east, double north) { return {Input::Click, At(east, north)}; }
auto North(double metres) { return DoubleNear(kNorth + metres, 1e-6); }
auto East(double metres) { return DoubleNear(kEast + metres, 1e-6); }

const std::vector<Road> kBigHosts{kAcad, kAcadDde, kIcad, kUstn10, kUstn8, kUstn8Dde, kUstn7, kUstn7Ole};
std::vector<Road> BigHostsAnd(std::vector<Road> more) {
    more.insert(more.end(), kBigHosts.begin(), kBigHosts.end());
    return more;
}

// How the user of this host says no.
Input Refusal() { return Bridge().IsUstn() ? kReset : kEscape; }

void ExpectNothingLeft(const TestHost& host) {
    EXPECT_FALSE(host.AsksUser());
    EXPECT_EQ(LeftOverFiles(), QStringList());
    EXPECT_FALSE(Bridge().ConnectionOpen);
}

TEST(Picks, PointKeepsItsMillimetresAndItsAxes) {
    for (const Road& road : BigHostsAnd({kTcad,
                                         kDcad,
                                         kCorel,
                                         Refusing(kCorel, {"CorelDocument.GetUserClick"}),
                                         Refusing(kUstn8, {"GetInput"}),
                                         {"Acad14", 11, false}})) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        double p[3] = {};
        host.user = {ClickAt(0, 0)};
        EXPECT_EQ(CadGetPoint("Wskaż punkt", p[0], p[1], p[2]), 1);
        host.user = {Refusal()};
        EXPECT_EQ(CadGetPoint("Wskaż punkt", p[0], p[1], p[2]), 0);
        EXPECT_THAT(p, ElementsAre(North(0), East(0), 0));
        ExpectNothingLeft(host);
    }
}

TEST(Picks, RectangleIsOrdered) {
    for (const Road& road : BigHostsAnd({kTcad, kDcad, kCorel})) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        if (road.type == kCadIcad) ChangeBridge().CadVersion = kNanocad;
        double r[4] = {};
        host.user = {ClickAt(30, 5), ClickAt(10, 20)};
        EXPECT_EQ(CadPickRectangle("Obszar", r[0], r[1], r[2], r[3]), 1);
        host.user = {ClickAt(1, 2), Refusal()};
        EXPECT_EQ(CadPickRectangle("Obszar", r[0], r[1], r[2], r[3]), 0);
        EXPECT_THAT(r, ElementsAre(North(5), East(10), North(20), East(30)));
        ExpectNothingLeft(host);
    }
}

TEST(Picks, ShapeHasItsVerticesInTheHostsAxes) {
    for (const Road& road : BigHostsAnd({kTcad})) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        std::vector<double> xs, ys;
        int count = 0;
        const Input end = Bridge().IsUstn() ? ClickAt(0, 0) : kReset;
        host.user = {ClickAt(0, 0), kMove, ClickAt(40, 1), kMove, ClickAt(30, 20), end};
        ASSERT_EQ(CadGetShape("Obszar", ys, count, xs), 1);
        ASSERT_EQ(count, Bridge().IsUstn() && !Bridge().HasObjects() ? 4 : 3);
        xs.resize(3);
        EXPECT_THAT(xs, UnorderedElementsAre(East(0), East(40), East(30)));
        EXPECT_THAT(ys[1], North(1));

        for (const Input& tooEarly : {end, Refusal()}) {
            host.user = {ClickAt(0, 0), ClickAt(40, 1), tooEarly};
            EXPECT_EQ(CadGetShape("Obszar", ys, count, xs), 0);
        }
        ExpectNothingLeft(host);
    }
}

TEST(Picks, ElementGivesItsHandleAndThePoint) {
    for (const Road& road : kBigHosts) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        AddLineTo(host.drawing, At(0, 0), At(10, 0));
        const Ref line = AddLineTo(host.drawing, At(0, 5), At(10, 5));
        double p[2] = {};
        QString handle;
        host.user = {ClickAt(3, 5)};
        CadPickElement("Element", p[0], p[1], handle);
        EXPECT_EQ(handle, Bridge().IsUstn() ? QString::number(line->handle) : line->Handle());
        EXPECT_EQ(Bridge().LastPick.Handle, handle);

        host.user = {ClickAt(3, 50)};
        if (Bridge().HasUstnObjects()) host.user.push_back(kReset);  // it asks until something is hit
        CadPickElement("Element", p[0], p[1], handle);
        EXPECT_EQ(handle + Bridge().LastPick.Handle, "");
        EXPECT_THAT(p, ElementsAre(North(5), East(3)));
        EXPECT_TRUE(host.drawing.selection.empty());
        ExpectNothingLeft(host);
    }
}

TEST(Picks, NoPromptBecomesACommand) {
    for (const Road& road : {kAcadDde, kIcad, kUstn7})
        for (const auto& [name, text] : HostileTexts()) {
            SCOPED_TRACE(std::string(road.name) + ' ' + name);
            TestHost host(road);
            double a, b, c, d;
            std::vector<double> xs, ys;
            int count;
            QString handle;
            host.user.assign(4, Refusal());
            EXPECT_EQ(CadGetPoint(text, a, b, c), 0);
            EXPECT_EQ(CadPickRectangle(text, a, b, c, d), 0);
            EXPECT_EQ(CadGetShape(text, ys, count, xs), 0);
            CadPickElementHandle(text, handle);
            EXPECT_EQ(CadZoomToPoint(text, 1, 2, 0), 1);
            EXPECT_EQ(host.Shown(), QStringList());
        }
}

TEST(Picks, BrokenOffWaitEndsTheQuestionInTheHost) {
    for (const Road& road : {kAcadDde, kIcad, kUstn7}) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        WatchedWindows windows;
        double X, Y, Z;
        EXPECT_EQ(CadGetPoint("Punkt", X, Y, Z), 0);
        EXPECT_THAT(windows.shown, ElementsAre("wait: Czekam na kliknięcie punktu."));
        ExpectNothingLeft(host);
    }
}

TEST(Elements, KindFollowsFromTheNameOrTheQuestions) {
    const std::tuple<const char*, int, int> cases[] = {{"LINE", 21, 2},  {"LWPOLYLINE", 25, 2}, {"MTEXT", 33, 33},
                                                       {"TEXT", 33, 33}, {"CIRCLE", 7, 7},      {"MLINE", 40, 2}};
    for (const Road& road : {kAcad, Refusing(kAcad, {"EntityName"}), kUstn8}) {
        TestHost host(road);
        for (const auto& [kind, inAcad, inUstn] : cases) {
            const Ref record = host.drawing.Add(kind, {{10, ValueOf({})}, {11, ValueOf({1, 2})}});
            EXPECT_EQ(CadGetElementKind(host.Object(Bridge().IsUstn() ? "UstnElement" : "AcadEntity", record)),
                      Bridge().IsUstn() ? inUstn : inAcad)
                << road.name << kind;
        }
    }
}

TEST(Views, PanKeepsTheHeightOnEveryRoad) {
    for (const Road& road : BigHostsAnd(
             {kTcad, kDcad, kCorel, Refusing(kAcad, {"ZoomCenter"}), Refusing(kAcad, {"ZoomCenter", "ActiveViewport"}),
              Refusing(kIcad, {"ZoomCenter"}), Refusing(kIcad, {"ZoomCenter", "ActiveViewport"})}))
        for (const char* prompt : {"", "Punkt 12"}) {
            SCOPED_TRACE(road.name);
            TestHost host(road);
            EXPECT_EQ(CadZoomToPoint(prompt, kNorth, kEast, 0), 1);
            EXPECT_THAT((std::array{ViewCenter(host).y, ViewCenter(host).x, ViewSize(host).y}),
                        ElementsAre(North(0), East(0), DoubleNear(100, 1e-6)));
            EXPECT_FALSE(host.AsksUser());
        }
}

TEST(Views, PanWritesNothingIntoATextOfTheUserAndLeavesHisLine) {
    for (const char* command : {"_TEXT *1,2 3 0", "_LINE *1,2"}) {
        TestHost host(kAcadDde);
        host.FromUser(Typed(command));
        EXPECT_EQ(CadZoomToPoint("Punkt 12", kNorth, kEast, 0), 1);
        EXPECT_EQ(host.Shown(), QStringList());
        const bool isLine = host.tool.Asks();
        EXPECT_EQ(isLine, QString(command).startsWith("_LINE"));
        if (!isLine) EXPECT_THAT((std::array{ViewCenter(host).y, ViewCenter(host).x}), ElementsAre(North(0), East(0)));
    }
}

TEST(Views, ZoomIsReadBack) {
    for (const Road& road : {kAcad, kIcad, Refusing(kIcad, {"ZoomCenter"}), kUstn8}) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        double view[4] = {};
        EXPECT_EQ(CadZoomCenterHeight(kNorth, kEast, 0, 0.3), 1);
        EXPECT_EQ(CadGetActiveViewWindow(view[0], view[1], view[2], view[3]), 1);
        EXPECT_THAT(view, ElementsAre(North(0), East(0), DoubleNear(40, 1e-6), DoubleNear(30, 1e-6)));
    }
}

TEST(Views, WindowIsShownWhole) {
    for (const Road& road : BigHostsAnd({Refusing(kAcad, {"ZoomWindow"})})) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        EXPECT_EQ(CadZoomWindow(kNorth, kEast, kNorth + 60, kEast + 10), 1);
        EXPECT_THAT((std::array{ViewCenter(host).y, ViewCenter(host).x, ViewSize(host).y}),
                    ElementsAre(North(30), East(5), DoubleNear(60, 1e-6)));
        EXPECT_FALSE(host.AsksUser());
    }
}

TEST(Views, LinkIsZoomedToOrExplained) {
    for (const Road& road : {kAcad, kUstn8}) {
        TestHost host(road);
        const Ref line = AddLineTo(host.drawing, At(3, 5), At(3, 5));
        const std::pair<QString, const char*> cases[] = {
            {"", "Pusty link."},
            {"X12", "Nieobsługiwany link."},
            {"999", "Obiekt nie istnieje."},
            {Bridge().IsUstn() ? QString::number(line->handle) : line->Handle(), "Wykonany zoom do obiektu."}};
        for (const auto& [link, told] : cases) {
            CadZoomToElementAndSelect(link);
            EXPECT_TRUE(host.prompt.contains(told)) << road.name << told;
        }
        EXPECT_THAT((std::array{ViewCenter(host).y, ViewCenter(host).x, ViewSize(host).y}),
                    ElementsAre(North(5), East(3), DoubleNear(4, 1e-6)));
        EXPECT_THAT(host.drawing.selection, ElementsAre(line));
    }
}

TEST(Extents, OfTheDrawingAreNoneWhenItIsEmpty) {
    for (const Road& road :
         {kAcad, Refusing(kAcad, {"GetVariable"}), Refusing(kIcad, {"GetVariable"}), kUstn8, kUstn7, kDcad}) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        double e[4] = {};
        if (road.type != kCadDcad) {
            EXPECT_FALSE(CadGetDrawingExtent(e[0], e[1], e[2], e[3]));
        }
        AddLineTo(host.drawing, At(4, 9), At(10, 1));
        AddLineTo(host.drawing, At(-3, 5), At(2, 20));
        EXPECT_TRUE(CadGetDrawingExtent(e[0], e[1], e[2], e[3]));
        EXPECT_THAT(e, ElementsAre(North(1), East(-3), North(20), East(10)));
    }
}

TEST(Extents, OfTheSelectionOrElseOfTheLastShape) {
    for (const Road& road : {kUstn8, kUstn7, kDcad}) {
        SCOPED_TRACE(road.name);
        TestHost host(road);
        double e[4] = {};
        const Ref line = AddLineTo(host.drawing, At(4, 9), At(10, 1));
        EXPECT_EQ(CadGetSelectionExtent(e[0], e[1], e[2], e[3]), 0);
        Groups frame{{70, 1}};
        for (const Point& p : {At(0, 0), At(50, 0), At(50, 30), At(0, 30)}) frame.push_back({10, HostArray{p.x, p.y}});
        host.drawing.Add("LWPOLYLINE", frame);
        if (Bridge().IsUstn()) {
            EXPECT_EQ(CadGetSelectionExtent(e[0], e[1], e[2], e[3]), 1);
            EXPECT_THAT(e, ElementsAre(North(0), East(0), North(30), East(50)));
        }
        host.drawing.selection = {line};
        EXPECT_EQ(CadGetSelectionExtent(e[0], e[1], e[2], e[3]), 1);
        EXPECT_THAT(e, ElementsAre(North(1), East(4), North(9), East(10)));
    }
}

}  // namespace
}  // namespace cad::standin
