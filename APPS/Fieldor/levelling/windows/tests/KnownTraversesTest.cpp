#include "APPS/Fieldor/core/tasks/testing/KnownTerrain.h"

using namespace fieldor;
using platform::Prompts;

namespace {

struct KnownTraverses : KnownTerrain {
    void Row(const platform::Driver::Cells& cells) {
        driver.FillRow("Grid", driver.Find<platform::DataGrid>("Grid").Watched->Count(), cells);
    }
    void ExpectHeight(const QString& nr) {
        Punkt found;
        EXPECT_TRUE(session.Points().FindPkt(nr, found));
        EXPECT_NEAR(found.H, At(nr).H, 0.001);
    }

    enum Tie { kHanging, kBothEnds, kEndPoint, kPointsOnly };
    void TypeTraverse(Tie tie, bool right);
    void LeaveMisclosures(Tie tie) {
        if (tie == kBothEnds) driver.Reply("Odchyłka kątowa", Prompts::Answer::No);
        if (tie == kBothEnds || tie == kEndPoint) driver.Reply("Odchyłka liniowa", Prompts::Answer::No);
    }
};

// From 1 over 5 and 6 to 4; 3 and 2 are the references.
void KnownTraverses::TypeTraverse(Tie tie, bool right) {
    constexpr const char* kTies[] = {"Wiszący", "2 - stronne", "1 - stronne", "Wliczeniowy"};
    driver.Choose("Typ2", kTies[tie]);
    driver.Choose("Typ1", right ? "Prawe" : "Lewe");
    driver.Wait();
    if (tie != kPointsOnly) driver.Fill("N1", "3");
    if (tie == kBothEnds || tie == kEndPoint) driver.Fill("N2", tie == kBothEnds ? "2" : "4");
    driver.Check("BezH", false);
    const QStringList way{"3", "1", "5", "6", "4", "2"};
    for (int i = 1; i <= (tie == kEndPoint ? 3 : 4); ++i) {
        const QString &before = way[i - 1], &at = way[i], &next = way[i + 1];
        platform::Driver::Cells cells{{"Nr", at}};
        if (tie != kPointsOnly || (i != 1 && i != 4))
            cells.emplace_back("F1", right ? AngleAt(at, next, before) : AngleAt(at, before, next));
        if (i < 4) cells.insert(cells.end(), {{"F2", Level(at, next)}, {"F4", Rise(at, next)}});
        Row(cells);
    }
}

}  // namespace

// Also when the stored task is computed again.
TEST_F(KnownTraverses, EveryTieFindsThePoints) {
    bool right = false;
    for (const Conditions& c : kAllConditions) {
        right = !right;
        for (const Tie tie : {kHanging, kBothEnds, kEndPoint, kPointsOnly}) {
            SCOPED_TRACE(testing::Message() << c.name << ' ' << tie);
            Use(c);
            for (const char* nr : {"1", "2", "3", "4"}) Know(nr);
            TaskWindow& window = Open("TFPoligon");
            TypeTraverse(tie, right);
            LeaveMisclosures(tie);
            driver.Press("SBCalc");
            EXPECT_EQ(driver.Told(), QStringList());
            for (const char* nr : {"5", "6"}) ExpectFound(nr);
            const std::int64_t task = window.Ms.Id();
            driver.Close();
            EXPECT_TRUE(RunInBatch("PLG", task, "SBCalc"));
            for (const char* nr : {"5", "6"}) ExpectFound(nr);
        }
    }
}

TEST_F(KnownTraverses, TrigonometricLevellingFindsTheHeights) {
    constexpr double kHi = 1.5, kBack = 1.4, kAhead = 1.7;
    for (const Conditions& c : kAllConditions)
        for (const bool between : {false, true}) {
            SCOPED_TRACE(testing::Message() << c.name << between);
            Use(c);
            for (const char* nr : {"1", "4"}) Know(nr);
            Open(between ? "TFNiwelTrygS" : "TFNiwelTryg");
            FillHeader(driver, "N1=1 N2=4");
            const QStringList way{"1", "5", "6", "4"};
            for (int i = 1; i < 4; ++i) {
                const QString &before = way[i - 1], &next = way[i], at = between ? "7" : before;
                const QString& first = between ? before : next;
                const double target = between ? kBack : kAhead;
                platform::Driver::Cells cells{{"F3", Number(kHi)},
                                              {"F1", Vertical(at, first, kHi, target)},
                                              {"F2", Slope(at, first, kHi, target)},
                                              {"F5", Number(target)}};
                if (between)
                    cells.insert(cells.end(), {{"F6", Vertical(at, next, kHi, kAhead)},
                                               {"X", Slope(at, next, kHi, kAhead)},
                                               {"Y", Number(kAhead)}});
                cells.emplace_back("Nr1", next);
                Row(cells);
            }
            driver.Press("SBCalc");
            EXPECT_EQ(driver.Told(), QStringList());
            for (const char* nr : {"5", "6"}) ExpectHeight(nr);
            driver.Close();
        }
}

// What was measured back counts as long as the task exists, not only while its column is shown.
TEST_F(KnownTraverses, ALineMeasuredBothWaysIsComputedAgainFromBoth) {
    Use(kAllConditions.front());
    Know("1");
    TaskWindow& window = Open("TFNiwelTryg");
    driver.Fill("N1", "1");
    driver.Press("Wła&cz dH2 (wstecz)");
    Row({{"F1", "100"}, {"F2", "100"}, {"F6", "0.04"}, {"Nr1", "5"}});
    driver.Press("SBCalc");
    EXPECT_EQ(Stored("5"), "0 0 210.02");
    const std::int64_t task = window.Ms.Id();
    driver.Close();
    EXPECT_TRUE(RunInBatch("NWG", task, "SBCalc"));
    EXPECT_EQ(Stored("5"), "0 0 210.02");
}

TEST_F(KnownTraverses, CompassTraversesFindThePoints) {
    for (const Conditions& c : kAllConditions)
        for (const auto& [kind, name] : kAllMeasured) {
            SCOPED_TRACE(testing::Message() << c.name << ' ' << name);
            Use(c);
            Know("1");
            Open("TFBusol");
            driver.Fill("N1", "1");
            driver.Choose("TYP1", name);
            driver.Check("Gornicze");
            const QStringList way{"1", "5", "6"};
            for (int i = 1; i < 3; ++i) {
                const QString &from = way[i - 1], &to = way[i];
                Row({{"Nr", to},
                     {"F1", Azimuth(from, to)},
                     {"F2", kind == Measured::Slope ? Slope(from, to) : Level(from, to)},
                     {"F4", kind == Measured::Difference ? Rise(from, to) : Vertical(from, to)}});
            }
            driver.Press("SBCalc");
            EXPECT_EQ(driver.Told(), QStringList());
            for (const char* nr : {"5", "6"}) ExpectFound(nr);
            driver.Close();
        }
}
