#include "APPS/Fieldor/network/adjustment/Adjustment.h"

#include <gtest/gtest.h>

#include <QFileInfo>
#include <QTemporaryDir>

#include <Eigen/Dense>
#include <random>

#include "PLATFORM/testing/Print.h"

using namespace fieldor;

namespace {

using Eigen::MatrixXd, Eigen::VectorXd;

// A square of side x side points, 100 m apart, whose true places are known. All neighbours see each other; the corners
// are fixed.
struct Square {
    std::vector<Punkt> truth;
    NetworkPoints points;
    PlaneObservations observations;
    std::mt19937 random{1};
    const double noise;  // in standard errors

    Square(int side, double approximate, double noise) : noise(noise) {
        std::uniform_real_distribution<double> shift(-approximate, approximate);
        for (int i = 0; i < side * side; ++i) {
            const int row = i / side, column = i % side;
            const bool isCorner = row % (side - 1) == 0 && column % (side - 1) == 0;
            const Punkt p{QString::number(i + 1), 5e6 + 100 * row, 6e6 + 110 * column + 7 * row, 0, {},
                          isCorner ? 1 : -1};
            truth.push_back(p);
            points[p.Nr] = p;
            if (isCorner) continue;
            points[p.Nr].X += shift(random);
            points[p.Nr].Y += shift(random);
        }
        for (int i = 0; i < side * side; ++i) Observe(i, side);
    }
    double Error(double sigma) { return std::normal_distribution<double>()(random) * sigma * noise; }
    void Observe(int i, int side) {
        constexpr double kDistance = 0.003, kDirection = 2e-5;
        const Punkt& station = truth[size_t(i)];
        DirectionSet set{station.Nr, StanT{points[station.Nr], i + 1, {}}, {}};
        for (const auto& [down, right] : {std::pair{-1, 0}, {0, 1}, {1, 0}, {0, -1}, {1, 1}}) {
            const int row = i / side + down, column = i % side + right;
            if (row < 0 || column < 0 || row >= side || column >= side) continue;
            const Punkt& target = truth[size_t(row * side + column)];
            const double zero = 0.3 * i;
            const Angle direction = AzimuthPkt(station, target) - Angle::FromRadians(zero - Error(kDirection));
            if (set.directions.empty()) set.station->zp = AzimuthPkt(points[station.Nr], points[target.Nr]) - direction;
            const double distance = DistPkt(station, target) + Error(kDistance);
            set.directions.push_back({target.Nr,
                                      {},
                                      direction,
                                      Angle::FromRadians(kDirection),
                                      {station.Nr, target.Nr, distance, kDistance}});
        }
        observations.sets.push_back(set);
    }
    Network Build() const { return *BuildPlaneNetworkEquations({}, observations, points); }
};

// The design matrix by moving one unknown after the other a little, and not by any formula.
MatrixXd Derivatives(const Network& network) {
    MatrixXd design(network.Equations(), network.Unknowns());
    for (int unknown = 0; unknown < network.Unknowns(); ++unknown) {
        constexpr double kStep = 1e-3;
        Network there = network, back = network;
        there.Move([&](int i) { return i == unknown ? kStep : 0; });
        back.Move([&](int i) { return i == unknown ? -kStep : 0; });
        for (int i = 0; i < network.Equations(); ++i)
            design(i, unknown) = (back.Row(i).free - there.Row(i).free) / (2 * kStep);
    }
    return design;
}

}  // namespace

TEST(Adjustment, AFaultlessNetworkReturnsToItsTruePoints) {
    for (int side : {6, 20}) {
        SCOPED_TRACE(side);
        const Square square(side, 2, 0);  // approximate places up to 2 m off
        const auto result = AdjustNetwork(square.Build());
        ASSERT_TRUE(result);
        EXPECT_TRUE(result->converged);
        EXPECT_NEAR(result->m0, 0, 1e-4);
        EXPECT_EQ(result->points.size(), side * side - 4);
        for (const Network::Point& point : result->points)
            EXPECT_NEAR(DistPkt(point.at, square.truth[point.at.Nr.toUInt() - 1]), 0, 1e-6)
                << point.at.Nr.toStdString();
    }
}

// All kinds of observations, worked again by orthogonal decomposition of numerical derivatives.
TEST(Adjustment, AgreesWithADenseSolution) {
    Square square(3, 0.02, 1);
    const auto angle = [](double v) { return Angle::FromRadians(v); };
    const std::vector<Punkt>& p = square.truth;
    square.observations.uncertain = {{"3", 0.01, 0.02}};
    square.observations.vectors = {{"1", "5", p[4].X - p[0].X + 0.004, p[4].Y - p[0].Y - 0.003, 0.005, 0.006}};
    square.observations.sides = {{"2", "7", DistPkt(p[1], p[6]) + 0.002, 0.003}};
    square.observations.angles = {{"5", "9", "2", AnglePkt(p[4], p[8], p[1]) + angle(3e-5), angle(2e-5)}};
    square.observations.azimuths = {{"4", "8", AzimuthPkt(p[3], p[7]) + angle(-2e-5), angle(3e-5)}};
    const Network network = square.Build();
    const auto result = AdjustNetwork(network);
    ASSERT_TRUE(result);

    Network dense = network;
    MatrixXd design;
    for (int step = 0; step < 4; ++step) {
        design = Derivatives(dense);
        VectorXd free(dense.Equations());
        for (int i = 0; i < dense.Equations(); ++i) free[i] = dense.Row(i).free;
        const VectorXd x = design.colPivHouseholderQr().solve(free);
        dense.Move([&](int i) { return x[i]; });
    }
    double squares = 0;
    for (int i = 0; i < dense.Equations(); ++i) squares += std::pow(dense.Row(i).free, 2);
    const double m0 = std::sqrt(squares / (dense.Equations() - dense.Unknowns()));
    EXPECT_NEAR(result->m0, m0, 1e-6);
    EXPECT_GT(m0, 0.5);
    EXPECT_LT(m0, 1.5);

    const MatrixXd cofactors = (design.transpose() * design).inverse();
    const auto expected = dense.AdjustedPoints();
    ASSERT_EQ(result->points.size(), expected.size());
    for (size_t i = 0; i < expected.size(); ++i) {
        SCOPED_TRACE(expected[i].at.Nr.toStdString());
        EXPECT_NEAR(DistPkt(result->points[i].at, expected[i].at), 0, 1e-6);
        const int x = expected[i].xi;
        const PointAccuracy accuracy = AccuracyOf(result->factor.OfPair(x + 1), m0, 1);
        EXPECT_NEAR(accuracy.mx, m0 * std::sqrt(cofactors(x, x)), 1e-7);
        EXPECT_NEAR(accuracy.my, m0 * std::sqrt(cofactors(x + 1, x + 1)), 1e-7);
        const Eigen::SelfAdjointEigenSolver<MatrixXd> axes(cofactors.block(x, x, 2, 2));
        const VectorXd half = m0 * (2 * axes.eigenvalues()).cwiseSqrt();
        EXPECT_NEAR(std::min(accuracy.A, accuracy.B), half[0], 1e-7);
        EXPECT_NEAR(std::max(accuracy.A, accuracy.B), half[1], 1e-7);
        const VectorXd axisOfA = axes.eigenvectors().col(accuracy.A > accuracy.B);
        EXPECT_NEAR(std::abs(std::tan(accuracy.phi.Radians())), std::abs(axisOfA[1] / axisOfA[0]), 1e-4);
    }
}

TEST(Adjustment, AnEllipseHasItsAxesWhereItsLongestErrorLies) {
    const struct {
        const char* name;
        FactorMatrix::Cofactors q;
        double A, B, phi;
    } cases[] = {{"along the axes", {4, 1, 0}, 2, 1, 0},
                 {"circle", {4, 4, 0}, 2, 2, 0},
                 {"to the north-east", {5, 5, 4}, 3, 1, 50},
                 {"to the north-west", {5, 5, -4}, 3, 1, -50}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const PointAccuracy accuracy = AccuracyOf(c.q, 1, 1 / std::numbers::sqrt2);
        EXPECT_NEAR(accuracy.A, c.A, 1e-12);
        EXPECT_NEAR(accuracy.B, c.B, 1e-12);
        EXPECT_NEAR(accuracy.phi.Gon(), c.phi, 1e-12);
    }
}

TEST(Adjustment, PointsThatNothingHoldsAreNamed) {
    const NetworkPoints points{{"A", {"A", 1000, 1000}},
                               {"B", {"B", 1100, 1000}},
                               {"1", {"1", 1050, 1050, 0, {}, -1}},
                               {"2", {"2", 1050, 1120, 0, {}, -1}},
                               {"3", {"3", 1120, 1090, 0, {}, -1}},
                               {"4", {"4", 900, 900, 0, {}, -1}}};
    const auto side = [&](const char* from, const char* to) {
        return SideObs{from, to, DistPkt(points[from], points[to]), 0.01};
    };
    const std::vector<SideObs> sound{side("A", "1"), side("B", "1")};
    const struct {
        const char* name;
        std::vector<SideObs> sides;
        const char* loose;
    } cases[] = {{"sound", {}, ""},
                 {"one side only", {side("1", "2")}, "2"},
                 {"a part that turns", {side("1", "2"), side("2", "3"), side("3", "1")}, "2 3"},
                 {"two faults", {side("1", "2"), side("A", "4")}, "2 4"},
                 {"an island", {side("3", "4"), side("4", "2"), side("2", "3")}, "3 4 2"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        PlaneObservations observations{.sides = sound};
        observations.sides.insert(observations.sides.end(), c.sides.begin(), c.sides.end());
        const auto result = AdjustNetwork(*BuildPlaneNetworkEquations({}, observations, points));
        EXPECT_EQ(result ? QString() : result.error().join(u' '), c.loose);
    }
}

// A traverse of 300 sides that hangs on one azimuth is weak, but sound.
TEST(Adjustment, AWeakNetworkIsNotTakenForALooseOne) {
    NetworkPoints points{{"0", {"0", 1000, 1000}}, {"1", {"1", 1100, 1000}}};
    PlaneObservations observations;
    for (int i = 2; i < 300; ++i) {
        const QString before = QString::number(i - 2), station = QString::number(i - 1), next = QString::number(i);
        points[next] = {next, 1000 + 100.0 * i, 1000 + 3.0 * (i % 2), 0, {}, -1};
        observations.sides.push_back({station, next, DistPkt(points[station], points[next]), 0.01});
        observations.angles.push_back(
            {station, before, next, AnglePkt(points[station], points[before], points[next]), Angle::FromRadians(3e-5)});
    }
    const auto result = AdjustNetwork(*BuildPlaneNetworkEquations({}, observations, points));
    ASSERT_TRUE(result);
    const double my = AccuracyOf(result->factor.OfPair(result->points.back().yi), 1, 1).my;
    EXPECT_NEAR(my, 3e-5 * 100 * std::sqrt(std::pow(298, 3) / 3), 0.05);  // each angle turns all that follows
}

TEST(Adjustment, HeightsShareTheirMisclosureByWeights) {
    const NetworkPoints points{
        {"A", {.Nr = "A", .H = 100}}, {"B", {.Nr = "B", .H = 103}}, {"1", {.Nr = "1", .H = 90, .typ = -1}}};
    const auto network =
        BuildLevellingNetworkEquations({{"A", "1", 1.03, 1}, {"1", "B", 2, 2}, {"A", "x", 1, 1}}, points);
    ASSERT_TRUE(network);
    EXPECT_EQ(network->Warnings().join(u'|'), "Przewyższenie A - x :Brak wysokości punktu x");
    const auto result = AdjustNetwork(*network);
    EXPECT_NEAR(result->points.front().at.H, 101.024, 1e-9);  // 3 cm, one to four
    EXPECT_NEAR(result->factor.Of(0), 0.8, 1e-12);
    EXPECT_NEAR(result->m0, 0.03 / std::sqrt(5), 1e-9);
}

TEST(Adjustment, TheMatrixFileHoldsTheWholeTriangle) {
    const Square square(4, 0.1, 1);
    const auto result = AdjustNetwork(square.Build());
    QTemporaryDir dir;
    const QString path = dir.filePath("~mat_r.dat");
    ASSERT_TRUE(result->factor.SaveFactorMatrix(path));
    const int u = result->factor.Size();
    EXPECT_EQ(QFileInfo(path).size(), 4 * (1 + u * (u + 1) / 2));
    const auto read = FactorMatrix::LoadFactorMatrix(path);
    ASSERT_TRUE(read);
    for (const auto& point : result->points) EXPECT_NEAR(read->Of(point.yi) / result->factor.Of(point.yi), 1, 1e-4);

    EXPECT_EQ(FactorMatrix::LoadFactorMatrix(dir.filePath("none")).error(), "Brak danych - wykonaj Obliczenia");
    QFile file(path);
    ASSERT_TRUE(file.resize(100));
    EXPECT_FALSE(FactorMatrix::LoadFactorMatrix(path));
}
