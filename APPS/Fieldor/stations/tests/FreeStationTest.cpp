#include "APPS/Fieldor/stations/FreeStation.h"

#include <random>

#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/stations/tests/StationJob.h"

using namespace fieldor;

namespace {

constexpr PointXY kStation{5432100, 7543200};
const PointXY kKnown[] = {{5432500, 7543100}, {5432000, 7543900}, {5431700, 7543000}, {5432300, 7542800}};

// What is read from the station towards some of the points: "hd" stands for direction and distance.
StationReferences Read(const TSetup& setup, std::initializer_list<std::pair<int, const char*>> sights) {
    StationReferences refs;
    for (const auto& [index, what] : sights) {
        const PointXY& p = kKnown[index];
        StationReference ref{p.X, p.Y};
        if (strchr(what, 'd')) {
            const double grid = DistXY(p.X, p.Y, kStation.X, kStation.Y);
            ref.D = grid * grid / GroundToGridDist(setup, grid, p.X, p.Y);
        }
        if (strchr(what, 'h')) ref.Dir = AzimuthXY(kStation.X, kStation.Y, p.X, p.Y) - Angle::FromGon(321);
        ref.Md = DistanceErrorAt(setup, ref.D);
        ref.Mk = DirectionErrorAt(setup, ref.D);
        refs.push_back(ref);
    }
    return refs;
}

// The weighted squares that an adjustment makes smallest, from distances and angles alone.
double Squares(const TSetup& setup, const StationReferences& refs, double X, double Y) {
    double sum = 0;
    const StationReference* base = nullptr;
    for (const StationReference& r : refs) {
        if (r.D > 0) sum += std::pow((GroundToGridDist(setup, r.D, r.X, r.Y) - std::hypot(r.X - X, r.Y - Y)) / r.Md, 2);
        if (!r.Dir) continue;
        if (!base) base = &r;
        const double angle = std::atan2(r.Y - Y, r.X - X) - std::atan2(base->Y - Y, base->X - X);
        const double misfit = std::remainder((*r.Dir - *base->Dir).Radians() - angle, 2 * std::numbers::pi);
        sum += std::pow(misfit / r.Mk.Radians(), 2);
    }
    return sum;
}

}  // namespace

TEST(FreeStation, IsFoundFromWhateverWasRead) {
    TSetup setup;
    setup.nr_strefy = kSystem2000;
    const struct {
        const char* name;
        std::initializer_list<std::pair<int, const char*>> sights;
        bool helmert, resection, linear;
    } cases[] = {
        {"two with all", {{0, "hd"}, {1, "hd"}}, true, false, true},
        {"directions only", {{0, "h"}, {1, "h"}, {2, "h"}}, false, true, false},
        {"one point measured twice", {{0, "h"}, {1, "hd"}, {0, "d"}}, true, false, true},
        {"a direction twice", {{0, "h"}, {0, "h"}, {1, "h"}, {2, "h"}}, false, true, false},
        {"two directions", {{0, "h"}, {1, "h"}}, false, false, false},
        {"three directions to two points", {{0, "h"}, {0, "h"}, {1, "h"}}, false, false, false},
        {"distances only", {{1, "d"}, {0, "d"}}, false, false, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        StationReferences refs = Read(setup, c.sights);
        const auto helmert = ComputeStationByHelmert(setup, refs), resection = ComputeStationByResection(refs);
        const auto linear = ApproxStationByLinearIntersection(refs);
        EXPECT_EQ(helmert.has_value(), c.helmert);
        EXPECT_EQ(resection.has_value(), c.resection);
        EXPECT_EQ(linear.has_value(), c.linear);
        // Also from a position that the user merely estimated.
        const PointXY estimated{kStation.X + 8, kStation.Y - 6};
        for (const PointXY& from : {helmert.value_or(estimated), resection.value_or(estimated)}) {
            const auto station = AdjustFreeStation(setup, refs, from);
            ASSERT_EQ(station.has_value(), c.helmert || c.resection || c.linear);
            if (!station) continue;
            EXPECT_NEAR(station->X, kStation.X, 1e-4);
            EXPECT_NEAR(station->Y, kStation.Y, 1e-4);
            EXPECT_LT(station->mp, 1e-4);
        }
    }
}

// With errors in what was read, no position a millimetre away fits better.
TEST(FreeStation, TheAdjustedPositionFitsBest) {
    TSetup setup;
    StationReferences refs = Read(setup, {{0, "hd"}, {1, "hd"}, {2, "h"}, {3, "hd"}});
    std::mt19937 random(1);
    std::normal_distribution<double> error;
    for (StationReference& r : refs) {
        if (r.D > 0) r.D += error(random) * r.Md;
        r.Dir = *r.Dir + r.Mk * error(random);
    }
    const auto station = AdjustFreeStation(setup, refs, kStation);
    ASSERT_TRUE(station);
    const double best = Squares(setup, refs, station->X, station->Y);
    for (int i = 0; i < 16; ++i) {
        const double a = i * std::numbers::pi / 8;
        EXPECT_GT(Squares(setup, refs, station->X + 0.001 * std::cos(a), station->Y + 0.001 * std::sin(a)), best);
    }
    EXPECT_NEAR(station->m0, std::sqrt(best / 4), 1e-6);  // six observations beside the first direction
}

TEST_F(StationJob, ARecordedStationIsFoundWithItsHeight) {
    AddPoints({{"2", 200, 100, 50}, {"3", 100, 200, 52}, {"4", 0, 0, 60}});
    Set(station, {{u"F1", 1.5}});
    Add(StationTask::kReference, "2", {{u"F1", 100}, {u"F2", 100}, {u"F3", 100}, {u"F4", 1.5}});
    EXPECT_FALSE(ComputeFreeStationXYH(task));
    EXPECT_EQ(session.Mesg().Lines, QStringList("Za mało danych do obliczenia współrzędnych stanowiska. Jeżeli "
                                                "nawiązań nie oznaczono, użyj \"Znajdź Nawiązania\""));
    session.Mesg().Lines.clear();

    Add(StationTask::kReference, "9", {{u"F1", 150}});
    Add(StationTask::kReference, "3", {{u"F1", 200}, {u"F2", 100}, {u"F3", 100}, {u"F4", 3.5}});
    // The circle was moved, and both were read again.
    Add(StationTask::kReference, "2", {{u"F1", 150}, {u"F2", 100}});
    Add(StationTask::kReference, "3", {{u"F1", 250}, {u"F2", 100}});
    const auto free = ComputeFreeStationXYH(task);
    ASSERT_TRUE(free);
    EXPECT_NEAR(free->X, 100, 1e-6);
    EXPECT_NEAR(free->Y, 100, 1e-6);
    EXPECT_NEAR(free->H, (50 + 1.5 - 1.5 + 52 + 3.5 - 1.5) / 2, 1e-9);
    EXPECT_FALSE(free->fits) << "they lie 4 m apart";
    EXPECT_EQ(session.Mesg().Lines,
              QStringList({"Odległości skośne bez kąta V przyjęto jako poziome. Wpisz kąt V albo zaznacz odległości "
                           "poziome (2): 2 3",
                           "Koło Hz obrócono, więc dalsze kierunki liczone są od tych nawiązań. Jeżeli go nie ruszano, "
                           "popraw odczyt (1): 1-2 (Hz 50.0000)",
                           "Brak współrzędnych punktu nawiązania 9",
                           "Wysokości stanowiska obliczone z nawiązań różnią się o 4.000 m",
                           "Błąd punktu stanowiska mp=0.000 (m0=0.000)"}));

    station[u"Nr4"].Set(QStringLiteral("1"));
    const auto withoutH = ComputeFreeStationXYH(task);
    EXPECT_TRUE(withoutH && withoutH->fits && withoutH->H == 0);

    session.Database().Execute("update POINTS set Y = Y + 50 where Nr = '3'");  // another point
    const auto misfit = ComputeFreeStation(task);
    EXPECT_TRUE(misfit && !misfit->fits);
    EXPECT_TRUE(session.Mesg().Lines.last().startsWith(u"Błąd punktu stanowiska mp="));

    AddPoints({{"1", 100, 100}});
    for (rows.First(); rows.Count() > 0;) rows.Delete();
    session.Mesg().Lines.clear();
    EXPECT_FALSE(ComputeFreeStation(task));
    EXPECT_EQ(session.Mesg().Lines, QStringList("Za mało danych do obliczenia współrzędnych stanowiska"));
}

TEST_F(StationJob, AFreeStationIsOrientedAnewAmongItsPickets) {
    const std::pair<const char*, double> targets[] = {{"2", 0}, {"3", 100}, {"4", 200}};
    AddPoints({{"2", 200, 100}, {"3", 100, 200}, {"4", 0, 100}});
    const auto add = [&](const QString& nr, double direction) {
        Add(nr == u"p" ? StationTask::kPicket : StationTask::kReference, nr, {{u"F1", direction}, {u"F2", 100}});
    };
    for (const size_t again : {1, 2, 3}) {  // so many of them
        SCOPED_TRACE(again);
        for (rows.First(); rows.Count() > 0;) rows.Delete();
        for (const auto& [nr, direction] : targets) add(nr, direction);
        add("p", 50);
        for (const auto& [nr, direction] : std::span(targets, again)) add(nr, direction + 65);
        const auto free = ComputeFreeStation(task);
        ASSERT_TRUE(free);
        EXPECT_NEAR(std::hypot(free->X - 100, free->Y - 100), 0, 1e-6);
        EXPECT_NEAR(free->m0, 0, 1e-6);
    }
}
