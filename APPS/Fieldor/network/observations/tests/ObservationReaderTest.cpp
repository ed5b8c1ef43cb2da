#include "APPS/Fieldor/network/observations/ObservationReader.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "PLATFORM/testing/Print.h"

using namespace fieldor;

namespace {

struct Observations : testing::Test {
    QTemporaryDir dir;
    TSetup setup;
    Job job;
    Points points;
    ObservationReader reader;

    Observations()
        : job((CreateJobTables(dir.path()), dir.path())), points(job, setup), reader(job.Database(), points, setup) {
        setup.WyrTypBledow = 0;
        setup.md = 0.05;
        setup.mk = Angle::FromGon(0.003).Radians();
        setup.mdh = 7;
        points.SavePkt({"10", 100, 100});
        points.SavePkt({"11", 200, 100});
    }
    void Run(const QByteArray& sql) { job.Database().Execute(sql); }
    // All of a kind, as the numbers that the test compares.
    template <class Read>
    std::vector<double> All(Read read) {
        std::vector<double> numbers;
        while (const auto obs = (reader.*read)()) {
            if constexpr (requires { obs->d; }) numbers.insert(numbers.end(), {obs->d, obs->md});
            if constexpr (requires { obs->mh; }) numbers.insert(numbers.end(), {obs->dh, obs->mh});
        }
        return numbers;
    }
};

}  // namespace

TEST_F(Observations, EachKindIsReadFromItsFirstTask) {
    Run("insert into MASTER (ID, Type) values (1, '+DH'), (2, '+BK'), (3, '+BK'), (4, '+KT')");
    Run("insert into DETAIL (Master, Nr, Nr1, F2, Y, Type) values (2, '10,kod', '11', 99.5, null, null),"
        "(2, '10', '12', 50, 0.01, 0), (2, '10', '13', 60, 0.01, -1), (2, '11', '12', 70, 0.02, null),"
        "(3, '10', '14', 80, 0.01, null)");
    Run("insert into DETAIL (Master, Nr, Nr1, F3, H) values (1, '10', '11', 1.5, -4), (1, '11', '12', -2, null)");
    Run("insert into DETAIL (Master, Nr, Nr1, Nr2, F1, X) values (4, '1', 'A', 'B', -35, 0.01)");
    const std::vector<double> sides{99.5, 0.05, 50, 0.01, 70, 0.02}, heights{1.5, 2, -2, 7};
    EXPECT_EQ(All(&ObservationReader::ReadNextSideObs), sides);
    EXPECT_EQ(All(&ObservationReader::ReadNextHeightDiffObs), heights);
    EXPECT_EQ(reader.ReadNextSideObs()->from, "10");
    EXPECT_EQ(All(&ObservationReader::ReadNextHeightDiffObs), heights);
    EXPECT_FALSE(reader.ReadNextAzimuthObs());

    const auto angle = reader.ReadNextAngleObs();
    EXPECT_EQ(angle->left, "B");
    EXPECT_EQ(angle->right, "A");
    EXPECT_DOUBLE_EQ(angle->angle.Gon(), 35);
    EXPECT_DOUBLE_EQ(angle->mk.Gon(), 0.01);
}

TEST_F(Observations, EmptyErrorsAreComputedAndAnglesReadInTheJobsUnit) {
    setup.jk = int(AngleUnit::Dms);
    setup.WyrTypBledow = 1;
    setup.WyrMCentr = 0.004;
    setup.WyrMAz = 3e-5;
    Run("insert into MASTER (ID, Type) values (1, '+AZ'), (2, '+NP'), (3, '+GP')");
    Run("insert into DETAIL (Master, Nr, Nr1, F1, X) values (1, '10', '11', 45.3, null), (1, '10', '99', 1, null),"
        "(1, '11', '10', 2, 0.0036)");
    Run("insert into DETAIL (Master, Nr, X, Y) values (2, '11,osn', 0.01, 0.02)");
    Run("insert into DETAIL (Master, Nr, Nr1, F1, F2, X) values (3, '10', '11', 100.5, -2, 0.03)");
    const auto azimuth = reader.ReadNextAzimuthObs();
    EXPECT_NEAR(azimuth->az.Degrees(), 45.5, 1e-9);
    EXPECT_NEAR(azimuth->maz.Radians(), 5e-5, 1e-12);  // 100 m away
    EXPECT_EQ(reader.ReadNextAzimuthObs()->maz.Radians(), setup.mk) << "to an unknown point";
    EXPECT_NEAR(reader.ReadNextAzimuthObs()->maz.Degrees(), 0.01, 1e-9);
    const auto point = reader.ReadNextUncertainPoint();
    EXPECT_EQ(std::tie(point->nr, point->mx, point->my), std::tuple("11", 0.01, 0.02));
    const auto v = reader.ReadNextGpsVector();
    EXPECT_EQ(std::tie(v->from, v->to, v->dx, v->dy, v->mx, v->my), std::tuple("10", "11", 100.5, -2, 0.03, 0));
}

TEST_F(Observations, DirectionsComeStationByStation) {
    points.SavePkt({"99", 0, 0, 120});  // a height alone orients nothing
    Run("insert into MASTER (ID, Type, N1) values (1, '+KR', '10'), (2, 'STN', '9'), (3, '+KR', '11'), (4, '+KR', "
        "'9'), (5, '+KR', '10')");
    Run("insert into DETAIL (Master, Nr, F1, F2, Type) values (1, '99', 5, 20, 1), (1, '11', 390, 0, null),"
        "(1, '11,osn', 350, 100, 1), (1, '12', null, 30, 1), (3, '99', 5, 20, 1), (4, '10', 5, 20, 1)");
    ASSERT_TRUE(reader.SeekNextDirectionSet());
    const auto station = reader.ReadDirectionSetStation();
    EXPECT_EQ(station->st.X, 100);
    EXPECT_NEAR(station->zp.Gon(), -350, 1e-9);
    EXPECT_EQ(station->id, 3);

    EXPECT_EQ(reader.ReadNextDirectionObs()->target, "99");
    const auto direction = reader.ReadNextDirectionObs();
    EXPECT_EQ(direction->target, "11");
    EXPECT_DOUBLE_EQ(direction->dir->Gon(), 350);
    EXPECT_DOUBLE_EQ(direction->mdir.Gon(), 0.003);
    const auto distanceOnly = reader.ReadNextDirectionObs();
    EXPECT_FALSE(distanceOnly->dir);
    EXPECT_EQ(distanceOnly->side.from, "10");
    EXPECT_EQ(distanceOnly->side.d, 30);
    EXPECT_FALSE(reader.ReadNextDirectionObs());

    ASSERT_TRUE(reader.SeekNextDirectionSet());
    EXPECT_FALSE(reader.ReadDirectionSetStation()) << "no known target";
    ASSERT_TRUE(reader.SeekNextDirectionSet());
    EXPECT_FALSE(reader.ReadDirectionSetStation()) << "no known station";
    EXPECT_FALSE(reader.SeekNextDirectionSet()) << "the last one was cleared";
}
