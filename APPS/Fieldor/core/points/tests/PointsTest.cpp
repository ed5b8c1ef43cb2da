#include "APPS/Fieldor/core/points/Points.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

using namespace fieldor;
using platform::Prompts;
using namespace Qt::StringLiterals;

namespace {

QString NewJob(const QString& folder) {
    QDir().mkpath(folder);
    CreateJobTables(folder);
    return folder;
}

struct PointsTest : testing::Test {
    QTemporaryDir dir;
    platform::ScriptedPrompts prompts;
    TSetup setup;
    Job job{NewJob(dir.filePath("job"))};
    Points points{job, setup};
    int asked = 0;

    PointsTest() {
        setup.ndig = setup.ndigh = 2;
        points.Questions.Collision = [this](const Punkt&, const Punkt& now) {
            ++asked;
            return CollisionAnswer{now, false};  // "Zapisz nowy"
        };
    }
    Punkt Get(const QString& nr) {
        Punkt point;
        EXPECT_TRUE(points.FindPkt(nr, point)) << nr.toStdString();
        return point;
    }
    int Count() {
        auto& count = job.Database().Sql("select count(*) from POINTS");
        count.Step();
        const int n = int(count.Integer(0));
        count.Reset();
        return n;
    }
};

std::string Coordinates(const Punkt& p) { return QStringLiteral("%1 %2 %3").arg(p.X).arg(p.Y).arg(p.H).toStdString(); }

enum Rule { Overwrite, Keep, Average, Ask, Number };

}  // namespace

// Whatever the rule: what the new point does not know stays as it was, and what the old one lacks is no collision.
TEST_F(PointsTest, NoRuleLosesWhatTheNewPointDoesNotKnow) {
    const Punkt all{"7", 100, 200, 50}, onlyXY{"7", 100, 200, 0}, onlyH{"7", 0, 0, 50};
    const Punkt newAll{"7", 110, 220, 60}, newXY{"7", 110, 220, 0}, newH{"7", 0, 0, 60};
    constexpr auto None = Heights::KeepOld;
    constexpr auto Own = Heights::FromPoint;
    const struct {
        const char* name;
        Punkt old, now;
        Heights heights;
        std::string overwritten, averaged;
        bool collides = true;
    } cases[] = {
        {"all over all", all, newAll, Own, "110 220 60", "105 210 55"},
        {"position over all", all, newXY, Own, "110 220 50", "105 210 50"},
        {"height over all", all, newH, Own, "100 200 60", "100 200 55"},
        {"no height of its own", all, newAll, None, "110 220 50", "105 210 50"},
        {"all over position", onlyXY, newAll, Own, "110 220 60", "105 210 60"},
        {"height over position", onlyXY, newH, Own, "100 200 60", "100 200 60", false},
        {"position over position", onlyXY, newXY, None, "110 220 0", "105 210 0"},
        {"all over height", onlyH, newAll, Own, "110 220 60", "110 220 55"},
        {"position over height", onlyH, newXY, None, "110 220 50", "110 220 50", false},
        {"height over height", onlyH, newH, Own, "0 0 60", "0 0 55"},
    };
    for (const auto& c : cases)
        for (const Rule rule : {Overwrite, Keep, Average, Ask, Number}) {
            SCOPED_TRACE(c.name + std::string(", rule ") + std::to_string(rule));
            job.Database().Sql("delete from POINTS").Run();
            setup.kolizja = Overwrite;
            points.SavePkt(c.old);
            asked = 0;
            setup.kolizja = rule;
            std::string before = Coordinates(c.old);
            for (int recalculated = 0; recalculated < (rule == Average ? 1 : 2); ++recalculated) {
                const QString stored = points.SavePkt(c.now, {.heights = c.heights});
                const bool collides = c.collides || recalculated;
                const std::string expected = rule == Average                                ? c.averaged
                                             : collides && (rule == Keep || rule == Number) ? before
                                                                                            : c.overwritten;
                EXPECT_EQ(Coordinates(Get("7")), expected);
                if (rule == Number && collides)
                    EXPECT_EQ(Coordinates(Get(stored)), Coordinates(c.now));  // nothing of the other point
                else
                    EXPECT_EQ(stored, "7");
                EXPECT_EQ(points.LastSavedPktNr, rule == Keep && collides ? "" : stored);
                before = expected;
            }
            EXPECT_EQ(asked, rule == Ask && c.collides) << "once: then it brings nothing new";
        }
}

// In a national system. Of two points the one that knows both X and Y gives the position.
TEST_F(PointsTest, HalfAPositionIsNone) {
    const Punkt whole{"7", 5788000, 7500000, 0}, other{"7", 5788020, 7500020, 0}, half{"7", 5788000, 0, 101};
    const struct {
        int system;
        Punkt old, now;
        Rule rule;
        std::string stored;
    } cases[] = {{7, half, whole, Average, "5.788e+06 7.5e+06 101"},
                 {7, whole, half, Overwrite, "5.788e+06 7.5e+06 101"},
                 {6, half, whole, Average, "5.788e+06 7.5e+06 101"},  // kept to be transformed
                 {7, whole, other, Average, "5.78801e+06 7.50001e+06 0"},
                 {7, {"7", 0, 14.2, 0}, {"7", 2, 14.4, 0}, Average, "1 14.3 0"},  // of a local system
                 {0, {"7", 100, 0, 0}, {"7", 110, 20, 0}, Average, "105 10 0"}};
    for (const auto& c : cases) {
        job.Database().Sql("delete from POINTS").Run();
        setup.nr_strefy = c.system;
        points.SavePkt(c.old);
        EXPECT_EQ(points.FindPlaced(u"7").has_value(), c.system == 0 || c.old.Y != 0);
        setup.kolizja = c.rule;
        points.SavePkt(c.now);
        EXPECT_EQ(Coordinates(Get("7")), c.stored);
    }
}

TEST_F(PointsTest, PlacesInTwoSystemsHaveNoMean) {
    setup.kolizja = Average;
    points.SavePkt({"7", 1000, 1000, 50});
    points.SavePkt({"7", 1099, 1000, 52});
    EXPECT_EQ(Coordinates(Get("7")), "1049.5 1000 51");
    EXPECT_EQ(asked, 0);
    points.SavePkt({"7", 6000, 6000, 60});
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(Coordinates(Get("7")), "6000 6000 60") << "as the user has answered";
}

// Corners of the country, and a place of another system or with X and Y changed over.
TEST_F(PointsTest, WhatComesFromOutsideLiesInTheZone) {
    const QString none,
        swapped = "współrzędne X i Y są zamienione",
        outside = "współrzędne X, Y nie leżą w układzie obiektu (w obiekcie lokalnym wybierz układ \"Brak redukcji\")";
    const struct {
        int system;
        double X, Y;
        QString why;
    } cases[] = {
        {7, 5432000, 7574000, none},
        {7, 6075000, 6540000, none},
        {7, 5860000, 5440000, none},
        {7, 7500000, 5788000, swapped},
        {7, 5788, 7500, outside},
        {7, 487000, 637000, outside},
        {7, 5788000, 7900000, outside},
        {7, 5788000.75, 100, outside},
        {7, 0, 0, none},
        {7, 0, 7500000, "brak współrzędnej X"},
        {7, 0, 50, outside},
        {7, 5788000, 0, "brak współrzędnej Y"},
        {6, 135000, 760000, none},
        {6, 775000, 490000, none},
        {6, 5788000, 7500000, outside},
        {1, 5400000, 4600000, none},
        {1, 4600000, 5400000, swapped},
        {2, 5722464, 4572206, none},
        {3, 5999000, 3501000, none},
        {4, 5627000, 3703000, none},
        {5, 872000, 237000, none},
        {0, 7500000, 5788000, none},
        {0, 100, 0, none},
        {8, 1269.569, 0, none},
    };
    for (const auto& c : cases) {
        setup.nr_strefy = c.system;
        EXPECT_EQ(points.WhatIsWrongWith({"7", c.X, c.Y}), c.why) << c.system << ' ' << c.X << ' ' << c.Y;
    }
}

TEST_F(PointsTest, ALongNumberIsRefusedAndNeverCut) {
    const QString numbers[] = {"141201_1.0001.12-100", "141201_1.0001.12-1001"};
    points.SavePkt({numbers[0], 1, 2, 3});
    Punkt point;
    EXPECT_FALSE(points.FindPkt(numbers[1], point));
    EXPECT_THROW(points.FindPktAsk(numbers[1], point), platform::DataError);
    EXPECT_THROW(points.SavePkt({numbers[1], 1, 2, 3}), platform::DataError);
    EXPECT_EQ(points.WhatIsWrongWith({numbers[1], 1, 2}), "numer ma więcej niż 20 znaków");
    EXPECT_EQ(Count(), 1);
}

TEST_F(PointsTest, AnImportMayKeepPositionsOrHeights) {
    const Punkt old{"7", 100, 200, 50}, now{"7", 110, 220, 60}, noHeight{"7", 110, 220, 0};
    const struct {
        Heights told;
        Punkt now;
        std::string stored;
    } cases[] = {{Heights::Alone, now, "100 200 60"},
                 {Heights::Alone, noHeight, "100 200 50"},
                 {Heights::KeepOld, now, "110 220 50"}};
    for (const auto& c : cases) {
        points.SavePkt(old);
        points.SavePkt(c.now, {.heights = c.told});
        EXPECT_EQ(Coordinates(Get("7")), c.stored);
    }
    points.SavePkt({"8", 1, 2, 3}, {.heights = Heights::KeepOld});
    EXPECT_EQ(Coordinates(Get("8")), "1 2 3");
}

TEST_F(PointsTest, AControlPointChangesOnlyWhenTheUserAgrees) {
    const struct {
        const char* name;
        int type;
        Punkt now;
        bool asks;
    } cases[] = {
        {"XY moved", 1, {"7", 100.0002, 200, 50}, true}, {"XY the same", 1, {"7", 100.00005, 200, 60}, false},
        {"H moved", 2, {"7", 100, 200, 50.0002}, true},  {"H the same", 2, {"7", 110, 220, 50}, false},
        {"XYH, H moved", 3, {"7", 100, 200, 51}, true},  {"XYH, only XY given", 3, {"7", 100, 200, 0}, false},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        job.Database().Sql("delete from POINTS").Run();
        points.SavePkt({"7", 100, 200, 50, "OS", c.type});
        if (c.asks) {
            prompts.Reply("Chcesz zmienić punkt osnowy 7 ?", Prompts::Answer::No);
            EXPECT_EQ(points.SavePkt(c.now), "");
            EXPECT_EQ(points.LastSavedPktNr, "");
            EXPECT_EQ(Coordinates(Get("7")), "100 200 50");
            prompts.Reply("Chcesz zmienić punkt osnowy 7 ?", Prompts::Answer::Yes);
        }
        EXPECT_EQ(points.SavePkt(c.now), "7");
        EXPECT_EQ(Get("7").typ, c.type);
        EXPECT_EQ(Get("7").kod, "OS");
    }
}

TEST_F(PointsTest, TheAnswerToACollisionHolds) {
    setup.kolizja = Ask;
    points.SavePkt({"7", 100, 200, 50, "A"});
    points.SavePkt({"8", 300, 400, 80, "B"});
    const Punkt now{"7", 110, 220, 0, "C"};

    // Under another number it takes nothing from the point it met.
    points.Questions.Collision = [](const Punkt&, Punkt point) {
        point.Nr = "9";
        return CollisionAnswer{point, true};
    };
    EXPECT_EQ(points.SavePkt(now, {.heights = Heights::KeepOld}), "9");
    EXPECT_EQ(Coordinates(Get("9")), "110 220 0");

    // The user turned to point 8 and wrote over that one: 7 stays.
    points.Questions.Collision = [](const Punkt&, Punkt point) {
        point.Nr = "8";
        return CollisionAnswer{point, false};
    };
    EXPECT_EQ(points.SavePkt(now), "8");
    EXPECT_EQ(Coordinates(Get("8")), "110 220 80");
    EXPECT_EQ(Coordinates(Get("7")), "100 200 50");

    // A new number that is taken too asks again.
    points.Questions.Collision = [this](const Punkt& old, Punkt point) {
        point.Nr = ++asked == 1 ? "8" : "";
        EXPECT_EQ(old.Nr, asked == 1 ? "7" : "8");
        return CollisionAnswer{point, true};
    };
    EXPECT_EQ(points.SavePkt({"7", 110, 221}), "7");
    EXPECT_EQ(points.LastSavedPktNr, "");
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(Count(), 3);
}

TEST_F(PointsTest, EqualPointsAreNotAskedAbout) {
    setup.kolizja = Ask;
    setup.IgnoreEqualXY = true;
    points.SavePkt({"7", 100, 200, 50});
    points.SavePkt({"8", 100.005, 200});
    const struct {
        Punkt now;
        Heights heights;
        int asks;
    } cases[] = {{{"7", 100.004, 200, 50.004}, Heights::FromPoint, 0},
                 {{"8", 100.0049999, 200}, Heights::FromPoint, 0},
                 {{"7", 100.004, 200, 51}, Heights::FromPoint, 1},
                 {{"7", 100.004, 200, 51}, Heights::KeepOld, 0},
                 {{"7", 100.016, 200, 50}, Heights::KeepOld, 1}};
    for (const auto& c : cases) {
        asked = 0;
        points.SavePkt(c.now, {.heights = c.heights});
        EXPECT_EQ(asked, c.asks) << Coordinates(c.now);
    }
}

TEST_F(PointsTest, WhatThePointLacksIsNotAskedAbout) {
    setup.kolizja = Ask;
    const Punkt place{"7", 100, 200}, height{"7", 0, 0, 50}, both{"7", 100, 200, 50}, near{"7", 100, 200.01, 50};
    for (const auto& [old, now, asks] : {std::tuple(place, both, 0), {place, near, 1}, {height, both, 0}}) {
        job.Database().Sql("delete from POINTS").Run();
        points.SavePkt(old);
        asked = 0;
        points.SavePkt(now);
        EXPECT_EQ(asked, asks) << Coordinates(old);
        EXPECT_EQ(Coordinates(Get("7")), Coordinates(now));
    }
    points.SavePkt({"8", 100.0012, 200.0034, 50.1234});
    asked = 0;
    points.SavePkt({.Nr = "8", .X = 100, .Y = 200, .H = 50.12, .kod = "K"});  // it was exported, and got a code
    EXPECT_EQ(asked, 0);
    EXPECT_EQ(Coordinates(Get("8")) + Get("8").kod.toStdString(), "100.001 200.003 50.1234K");
}

TEST_F(PointsTest, BreakingOffKeepsWhatWasStoredAndNothingElse) {
    setup.kolizja = Ask;
    points.SavePkt({"3", 100, 200, 50});
    points.Questions.Collision = [](const Punkt&, const Punkt&) -> CollisionAnswer { throw platform::Abort(); };
    try {
        platform::Command command(job.Database());
        for (const char* nr : {"1", "2", "3", "4"}) points.SavePkt({nr, 1, 1, 1});
        command.Commit();
        FAIL() << "nobody was asked";
    } catch (const platform::Abort&) {
    }
    EXPECT_EQ(Count(), 3);
    EXPECT_EQ(Coordinates(Get("2")), "1 1 1");
    EXPECT_EQ(Coordinates(Get("3")), "100 200 50");
}

TEST_F(PointsTest, AutomaticNumbersAreFreeAndFit) {
    setup.kolizja = Number;
    const Punkt point{"12", 1, 2, 3};
    for (const char* expected : {"12", "12^1", "12^2"}) EXPECT_EQ(points.SavePkt(point), expected);
    points.SavePkt({"12^4", 1, 2, 3});
    EXPECT_EQ(points.FreePktNr("12"), "12^3");
    EXPECT_EQ(points.FreePktNr("12"), "12^5");
    const Punkt longest{"12345678901234567890", 1, 2, 3};
    points.SavePkt(longest);
    EXPECT_EQ(points.SavePkt(longest), "123456789012345678^6");
}

TEST_F(PointsTest, AttributesSurviveARecalculation) {
    points.SavePktEx({.Nr = "7", .X = 100, .Y = 200, .H = 50, .H2 = 49.5, .mp = 0.02, .zrd = 1, .operat = "P.1/2020"});
    points.SetPktField(u"7", u"mh", "0,015");
    const QString created = points.GetPktField(u"7", u"DATA");
    EXPECT_EQ(created, QDate::currentDate().toString(Qt::ISODate));
    EXPECT_EQ(points.GetPktField(u"7", u"DATA_M"), "");

    points.SavePkt({"7", 100.0004, 200, 60});
    EXPECT_EQ(points.GetPktField(u"7", u"mp"), "0.02");
    EXPECT_EQ(points.GetPktField(u"7", u"mh"), "") << "that of the former height";
    points.SavePktEx({.Nr = "7", .X = 111, .Y = 220, .H = 60, .bpp = 2});
    const std::pair<const char16_t*, QString> fields[] = {{u"ZRD", "1"},       {u"BPP", "2"},           {u"H2", "49.5"},
                                                          {u"mp", ""},         {u"Operat", "P.1/2020"}, {u"X", "111"},
                                                          {u"DATA_M", created}};
    for (const auto& [field, value] : fields) EXPECT_EQ(points.GetPktField(u"7", field), value);

    EXPECT_EQ(points.GetPktField(u"7", u"X from POINTS --"), "");
    EXPECT_THROW(points.SetPktField(u"7", u"H2", "wysoko"), platform::DataError);
    setup.kolizja = Keep;
    points.SavePkt({"7", 1, 1, 1});
    points.SetLastPktField(u"ZRD", "8");  // nothing was saved
    EXPECT_EQ(points.GetPktField(u"7", u"ZRD"), "1");
}

TEST_F(PointsTest, CodesAndRoundingByTheOptions) {
    setup.autokod = setup.RoundCoordinates = true;
    setup.stdKod = "G";
    setup.stdOperat = "P.7";
    points.SavePkt({" 7\t", 100.126, 200, 50.126});
    points.SavePkt({"8", 1, 1, 1, " K 1 "});
    EXPECT_EQ(Get("7").kod, "G");
    EXPECT_EQ(Coordinates(Get("7")), "100.13 200 50.126");
    EXPECT_EQ(Get("8").kod, "K1");
    EXPECT_EQ(points.GetPktField(u"8", u"Operat"), "P.7");
    EXPECT_THROW(points.SavePkt({"7", std::nan(""), 1, 1}), platform::DataError);
    EXPECT_EQ(points.SavePkt({" ,K", 1, 1, 1}), "");
    EXPECT_EQ(Count(), 2);
}

TEST_F(PointsTest, AuxiliaryBasesAreSearchedAfterTheJob) {
    for (const auto& [folder, nrs] : {std::pair{"first", QStringList{"7", "8"}}, {"second", {"7", "8", "9"}}}) {
        Job base(NewJob(dir.filePath(folder)));
        Points others(base, setup);
        for (const QString& nr : nrs) others.SavePkt({nr, folder == std::string("first") ? 1. : 2., 1, 0});
    }
    points.SavePkt({"7", 5, 5, 0});
    job.TablePktOsn1 = std::make_unique<PointBase>(dir.filePath("second"));
    Punkt point;
    EXPECT_FALSE(points.FindPkt(u"9", point));  // the second is searched behind an open first one only
    job.TablePktOsn = std::make_unique<PointBase>(dir.filePath("first"));
    for (const auto& [nr, x] : {std::pair{"7", 5}, {"8", 1}, {"9", 2}}) EXPECT_EQ(Get(nr).X, x);
    points.SavePkt({"9", 0, 0, 3});  // stored in the job, the base stays
    EXPECT_EQ(Coordinates(Get("9")), "0 0 3");
}

TEST_F(PointsTest, AMissingPointIsAskedFor) {
    QString seen;
    points.Questions.NewPoint = [&](const QString& nr, const QString& kod, Wanted) {
        seen = nr + u'/' + kod;
        return asked++ ? std::optional(Punkt{nr, 1, 2, 3, kod}) : std::nullopt;
    };
    Punkt point;
    EXPECT_FALSE(points.FindPktAsk(u" 7 ,K", point));
    EXPECT_TRUE(points.FindPktAsk(u" 7 ,K", point));
    EXPECT_EQ(seen, "7/K");
    EXPECT_EQ(Coordinates(point), "1 2 3");
}

TEST_F(PointsTest, APointOfATaskRow) {
    auto& row = job.TabObs;
    const struct {
        QString nr;
        std::optional<double> x, y, h;
        bool withHeight;
        QString item;
        std::string stored;
    } cases[] = {
        {"1, K ,1", 1, 2, 3, true, "1,K,1", "1 2 3"}, {"1,K,1", 1, 2, 9, false, "1,K,1", "1 2 3"},
        {"1", 1, 2, {}, true, "1", "1 2 3"},          {" 2 ,,x", 1, 2, 3, true, "2", "1 2 3"},
        {"2 ,K", {}, 5, 3, true, "2 ,K", "1 2 3"},    {"3,,0", 4, 5, 6, true, "3,,0", "4 5 6"},
    };
    for (const auto& c : cases) {
        row.Append();
        row[u"Nr"].Set(c.nr);
        row[u"X"].Set(c.x);
        row[u"Y"].Set(c.y);
        row[u"H"].Set(c.h);
        EXPECT_EQ(points.SavePktFields(row[u"Nr"], row[u"X"], row[u"Y"], c.withHeight ? &row[u"H"] : nullptr), c.item);
        EXPECT_EQ(Coordinates(Get(PktNrOf(c.item))), c.stored) << c.nr.toStdString();
    }
    row.Cancel();
}

// Its own point is no collision, nor is what it has left under a wrong number. Any other is, though the row gives the
// same as before.
TEST_F(PointsTest, ARowThatGetsAnotherNumberMeetsThatPoint) {
    setup.kolizja = Ask;
    points.SavePkt({"2", 7, 8, 9});
    auto& row = job.TabObs;
    row.Append();
    row[u"X"].Set(1.0);
    row[u"Y"].Set(2.0);
    const struct {
        QString nr;
        const char* stored;
        int asked;
    } cases[] = {{"1", "1 2 0", 0}, {"1", "1 2 0", 0}, {"2", "1 2 9", 1}, {"2", "1 2 9", 1}, {"1", "1 2 0", 1}};
    for (const auto& c : cases) {
        row[u"Nr"].Set(c.nr);
        points.SavePktFields(row[u"Nr"], row[u"X"], row[u"Y"]);
        EXPECT_EQ(Coordinates(Get(c.nr)), c.stored);
        EXPECT_EQ(asked, c.asked);
    }
    row.Cancel();
}

// A height alone makes no position its own. It goes with its reading, also where the position stays.
TEST_F(PointsTest, ARowOwnsWhatItHasGiven) {
    points.SavePkt({"1", 10, 20});
    auto& row = job.TabObs;
    row.Append();
    row[u"Nr"].Set(QStringLiteral("1"));
    setup.kolizja = Overwrite;
    points.SaveHeight({&row, u"Nr"_s}, row[u"Nr"].Text(), 5);
    setup.kolizja = Keep;
    row[u"X"].Set(11.0);
    row[u"Y"].Set(21.0);
    points.SavePktFields(row[u"Nr"], row[u"X"], row[u"Y"], &row[u"H"]);
    EXPECT_EQ(Coordinates(Get("1")), "10 20 0");
    row.Cancel();
}

// The first row gives its height later.
TEST_F(PointsTest, APlaceStaysThatOfTheRowsThatHavePutItThere) {
    job.Database().Execute("insert into MASTER (ID, Type) values (1, 'STN')");
    auto& row = job.TabObs;
    const auto place = [&](double x, const RunMode& run = {}) {
        row[u"X"].Set(x);
        row[u"Y"].Set(20.0);
        points.SavePktFields(row[u"Nr"], row[u"X"], row[u"Y"], nullptr, {.run = run});
        row.Post();
    };
    const struct {
        Rule rule;
        const char *nr, *levelled, *corrected;
    } cases[] = {{Overwrite, "1", "11 20 5", "12 20 5"}, {Average, "2", "10.5 20 5", "11 20 5"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.nr);
        setup.kolizja = c.rule;
        for (const double x : {10.0, 11.0}) {
            row.Append();
            row[u"Master"].Set(platform::Value(std::int64_t(1)));
            row[u"Nr"].Set(QString::fromLatin1(c.nr));
            place(x);
        }
        row.Prior();
        row.Edit();
        points.SaveHeight({&row, u"Nr"_s}, row[u"Nr"].Text(), 5);
        row.Post();
        EXPECT_EQ(Coordinates(Get(c.nr)), c.levelled);
        row.Last();
        row.Edit();
        place(12, {.asks = false});
        EXPECT_EQ(Coordinates(Get(c.nr)), c.corrected);
    }
}

// One that was typed into the wrong row is taken out of it again. Others keep theirs.
TEST_F(PointsTest, ACodeGoesWithTheRowThatHasGivenIt) {
    auto& row = job.TabObs;
    row.Append();
    row[u"X"].Set(1.0);
    row[u"Y"].Set(2.0);
    const struct {
        const char *typed, *item, *code;
    } cases[] = {{nullptr, "1,K", "K"}, {nullptr, "1", ""}, {"M", "1", "M"}, {nullptr, "1,K", "K"}, {"M", "1", "M"}};
    for (const auto& c : cases) {
        if (c.typed) points.SetPktField(u"1", u"Code", c.typed);
        row[u"Nr"].Set(QString(c.item));
        points.SavePktFields(row[u"Nr"], row[u"X"], row[u"Y"]);
        EXPECT_EQ(Get("1").kod, c.code) << c.item;
    }
    row.Cancel();
}

// At first, the user may have kept it as it was.
TEST_F(PointsTest, APicketBringsItsCodeToALevelledPoint) {
    auto& row = job.TabObs;
    row.Append();
    row[u"X"].Set(1.0);
    row[u"Y"].Set(2.0);
    for (const bool isBatch : {false, true}) {
        const QString nr = isBatch ? "1" : "2";
        points.SavePktH(nr, 5);
        row[u"Nr"].Set(nr + ",K");
        for (const int rule : {1, 0}) {
            setup.kolizja = rule;
            if (!isBatch || rule == 0)
                points.SavePktFields(row[u"Nr"], row[u"X"], row[u"Y"], nullptr, {.run = {.asks = !isBatch}});
        }
        EXPECT_EQ(Coordinates(Get(nr)) + Get(nr).kod.toStdString(), "1 2 5K") << isBatch;
    }
    row.Cancel();
}

TEST_F(PointsTest, WhatABatchHasLeftWithoutAskingIsAskedByTheNextComputation) {
    points.SavePkt({"1", 1, 2, 103.02});
    setup.kolizja = Ask;
    auto& row = job.TabObs;
    row.Append();
    row[u"Nr"].Set(QStringLiteral("1"));
    for (const bool isBatch : {true, true, false}) {
        EXPECT_EQ(asked, 0);
        points.SaveHeight({&row, u"Nr"_s}, u"1"_s, 103, {.run = {.asks = !isBatch}});
        if (isBatch) EXPECT_TRUE(points.TakeLeft().contains("1"));
    }
    EXPECT_EQ(asked, 1);
    EXPECT_EQ(Coordinates(Get("1")), "1 2 103");
    row.Cancel();
}

TEST(PointMaker, ReadsWhatARowHasKept) {
    for (const char* state : {"", R"({"changed":true})"})
        for (const QString& nr : {u"7"_s, uR"(7"\)"_s}) {
            const Share given{{.Nr = nr, .X = 5796218.905, .Y = 100, .H = -0.25, .kod = nr}};
            const Share kept = PointsIn(WithShare(QString::fromLatin1(state), u"Nr"_s, given, u"8"_s)).value(u"Nr"_s);
            EXPECT_EQ(std::tie(kept.Nr, kept.X, kept.Y, kept.H, kept.kod),
                      std::tie(given.Nr, given.X, given.Y, given.H, given.kod));
        }
}

TEST_F(PointsTest, TheNextNumberFollowsTheOption) {
    for (const auto& [rule, next] : {std::pair{0, "A7"}, {1, "A8"}, {2, "A6"}, {3, ""}}) {
        setup.autonr = rule;
        EXPECT_EQ(points.NextPktNr("A7"), next);
        EXPECT_EQ(points.NextPktNr("A7", true), "A8");
        EXPECT_EQ(points.NextPktNr(""), next);
    }
    EXPECT_EQ(points.NextPktNr("abc", true), "abc1");
    EXPECT_EQ(points.NextPktNr("12,K", true), "13,K");
    setup.autonr = 1;
    EXPECT_EQ(points.NextPktNr("123456789012345678/9"), "");
    setup.autonr = 2;
    EXPECT_EQ(points.NextInSeries("12,K"), "11,K");
    EXPECT_EQ(points.NextInSeries("abc"), "abc1");
}
