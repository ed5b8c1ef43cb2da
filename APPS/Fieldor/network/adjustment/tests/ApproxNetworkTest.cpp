#include "APPS/Fieldor/network/adjustment/ApproxNetwork.h"

#include <gtest/gtest.h>

#include <random>

#include "APPS/Fieldor/network/adjustment/MeasuredAngles.h"
#include "APPS/Fieldor/network/adjustment/tests/AdjustmentJob.h"

using namespace fieldor;

namespace {

struct Case {
    const char* name;
    PlaneObservations observations;
    const char *computed, *missing;  // "12: 100 50"
};

AngleObs AngleAt(const char* station, const char* left, const char* right, double gon) {
    return {station, left, right, Angle::FromGon(gon), {}};
}

std::string Text(const Approximation& result) {
    QStringList texts;
    for (const Punkt& p : result.computed) {
        const auto show = [](double v) { return QString::number(std::round(v * 1000) / 1000 + 0.0, 'g', 10); };
        texts << p.Nr + ": " + (p.HasHeight() ? show(p.H) : show(p.X) + u' ' + show(p.Y));
    }
    return texts.join(u", ").toStdString();
}

}  // namespace

// Known: 1 and 2, which lies 100 m north of it, and 3, 100 m east of it.
TEST(ApproxNetwork, PositionsSpreadFromKnownPoints) {
    const NetworkPoints known{
        {"1", {"1", 1000, 1000}}, {"2", {"2", 1100, 1000}}, {"3", {"3", 1000, 1100}}, {"h", {.Nr = "h", .H = 5}}};
    const Case cases[] = {
        {"right angle and side",
         {.sides = {{"12", "1", 50}}, .angles = {AngleAt("1", "2", "12", 100)}},
         "12: 1000 1050",
         ""},
        {"measured from the new point",
         {.sides = {{"12", "1", 50}}, .angles = {AngleAt("1", "12", "2", 100)}},
         "12: 1000 950",
         ""},
        {"a height alone is no position",
         {.sides = {{"1", "h", 50}}, .angles = {AngleAt("1", "2", "h", 200)}},
         "h: 950 1000",
         ""},
        {"a traverse, told backwards",
         {.sides = {{"b", "a", 10}, {"a", "1", 10}},
          .angles = {AngleAt("a", "1", "b", 100), AngleAt("1", "2", "a", 0)}},
         "a: 1010 1000, b: 1010 990",
         ""},
        {"by way of an unknown target",
         {.sides = {{"1", "b", 10}}, .angles = {AngleAt("1", "a", "2", 30), AngleAt("1", "a", "b", 130)}},
         "b: 1000 1010",
         "a"},
        {"intersection", {.angles = {AngleAt("1", "2", "n", 50), AngleAt("3", "n", "1", 350)}}, "n: 1050 1050", ""},
        {"on a line, 3 cm off", {.sides = {{"n", "1", 40}, {"2", "n", 60.03}}}, "n: 1040 1000", ""},
        {"on a line, 6 cm off", {.sides = {{"n", "1", 40}, {"2", "n", 60.06}}}, "", "n"},
        {"nothing but a side", {.sides = {{"1", "n", 40}}}, "", "n"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const Approximation result = ApproxCoordinates({}, c.observations, known);
        EXPECT_EQ(Text(result), c.computed);
        EXPECT_EQ(result.missing.join(u' '), c.missing);
    }
}

// S lies at (1000, 1000), on the circle through A, B and C, where a resection says nothing.
TEST(ApproxNetwork, AStationComesFromItsStrongestObservations) {
    const NetworkPoints known{
        {"A", {"A", 1100, 1000}}, {"B", {"B", 1100, 1100}}, {"C", {"C", 1000, 1100}}, {"D", {"D", 900, 1000}}};
    const auto sight = [](const char* target, double gon, double d = 0) {
        return DirectionObs{target, {}, Angle::FromGon(gon), {}, {"S", target, d}};
    };
    const std::vector<DirectionObs> sets[] = {
        {sight("A", 0.002, 100), sight("B", 49.998, 141.421), sight("C", 100.001, 100)},
        {sight("A", 0.002), sight("B", 49.998), sight("C", 100.001), sight("D", 200)}};
    for (const auto& directions : sets) {
        PlaneObservations observations;
        observations.sets.push_back({.nr = "S", .directions = directions});
        const Approximation result = ApproxCoordinates({}, observations, known);
        ASSERT_EQ(result.computed.size(), 1);
        EXPECT_LT(DistPkt(result.computed[0], {"S", 1000, 1000}), 0.02) << directions.size();
    }
}

// A lattice of 200 m, held at one corner only; directions to 10 cc and distances to 3 mm.
TEST(ApproxNetwork, ErrorsDoNotFeedEachOtherInALargeNetwork) {
    constexpr int kSide = 32;
    const auto at = [](int i, int j) {
        return Punkt{QString::number(i * kSide + j), 5000 + i * 200.0, 5000 + j * 200.0};
    };
    std::mt19937 random(1);
    std::normal_distribution<double> noise;
    PlaneObservations observations;
    for (int n = 0; n < kSide * kSide; ++n) {
        const int i = n / kSide, j = n % kSide;
        DirectionSet& set = observations.sets.emplace_back();
        set.nr = at(i, j).Nr;
        for (const auto& [k, m] : {std::pair{i + 1, j}, {i + 1, j + 1}, {i, j + 1}, {i - 1, j}, {i, j - 1}}) {
            if (std::min(k, m) < 0 || std::max(k, m) >= kSide) continue;
            const Angle direction = AzimuthPkt(at(i, j), at(k, m)) + Angle::FromGon(0.001 * noise(random));
            const double d = DistPkt(at(i, j), at(k, m)) + 0.003 * noise(random);
            set.directions.push_back({at(k, m).Nr, {}, direction, {}, {set.nr, at(k, m).Nr, d}});
        }
    }
    const Approximation result = ApproxCoordinates({}, observations, {{"0", at(0, 0)}, {"1", at(0, 1)}});
    EXPECT_EQ(result.missing, QStringList());
    double worst = 0;
    for (const Punkt& p : result.computed)
        worst = std::max(worst, DistPkt(p, at(p.Nr.toInt() / kSide, p.Nr.toInt() % kSide)));
    EXPECT_LT(worst, 3);
}

TEST(ApproxNetwork, AnglesOfAStationAreJoined) {
    MeasuredAngles angles(
        {.angles = {AngleAt("S", "A", "B", 30), AngleAt("S", "C", "D", 50), AngleAt("S", "B", "C", 350)}});
    EXPECT_NEAR(angles.AngleBetween("S", "A", "D")->Gon(), 30, 1e-9);
    EXPECT_NEAR(angles.AngleBetween("S", "D", "A")->Gon(), 370, 1e-9);
    EXPECT_FALSE(angles.AngleBetween("S", "A", "E"));
    EXPECT_FALSE(angles.AngleBetween("A", "S", "B"));
}

TEST_F(AdjustmentJob, ApproximateValuesAreStoredForWhatThePointsLack) {
    session.Setup().kolizja = kNumberAnew;  // would number existing points anew
    AddPoints({{"1", 1000, 1000, 50}, {"2", 1100, 1000}, {"3", 1200, 1000, 0, {}, 1}});
    AddTask("+KR", {"2 F1=0 Type=1", "a,kol F1=100 F2=30 Type=1"}, "1");
    AddTask("+DH", {"1 2 F3=1.5", "2 a F3=-2", "3 2 F3=1", "x y F3=1"});
    ComputeApproxCoordinates(session);
    ComputeApproxHeights(session);

    EXPECT_EQ(Stored("a"), "1000 1030 49.5 -1 kol");
    for (const char* fixed : {"2", "3"})
        EXPECT_TRUE(Stored(fixed).contains(" 1000 0 ")) << "it would stand at any height";
    EXPECT_TRUE(Said("Punkty stałe, których brakujące wartości wyznaczy wyrównanie (2): 2 3"));
    EXPECT_TRUE(Said("Sieć XY: Do obliczenia: 1 punkt"));
    EXPECT_TRUE(Said("Sieć niwelacyjna: Do obliczenia: 5 punktów"));
    EXPECT_EQ(session.Mesg().Lines.mid(session.Mesg().Lines.indexOf("Nie obliczono H punktów:") + 1).join(u'|'),
              "x          |y          ");
}
