#include "APPS/Fieldor/network/observations/Repeated.h"

#include <gtest/gtest.h>

#include "PLATFORM/testing/Print.h"

using namespace fieldor;

namespace {

double Gon(double v) { return Angle::FromGon(v).Radians(); }

std::string Text(const std::vector<MeanOfRows>& means, double unit = 1) {
    QStringList texts;
    for (const MeanOfRows& mean : means) {
        QStringList rows;
        for (auto id : mean.rows) rows << QString::number(id);
        texts << rows.join(u'+') + ": " + QString::number(mean.value[0] / unit, 'g', 8) + ' ' +
                     QString::number(mean.value[1], 'g', 8);
    }
    return texts.join(u", ").toStdString();
}

}  // namespace

TEST(Repeated, ObservationsAreAveragedInTheDirectionOfTheFirst) {
    EXPECT_EQ(Text(AverageRows(ObservationKind::Boki, {{1, "A", "B", "", {100.00, 0}},
                                                       {2, "B", "A", "", {100.02, 0}},
                                                       {3, "A", "C", "", {50, 0}},
                                                       {4, "A", "B", "", {100.04, 0}},
                                                       {5, "A", "B", "", {900, 0}, true}})),
              "1+2+4: 100.02 0");
    EXPECT_EQ(
        Text(AverageRows(ObservationKind::WektoryGPS, {{1, "A", "B", "", {10, -20}}, {2, "B", "A", "", {-12, 22}}})),
        "1+2: 11 -21");
    // Across the zero of the circle; the third one is measured from B to A.
    const auto angles = AverageRows(ObservationKind::Katy, {{1, "S", "A", "B", {Gon(399.999), 0}},
                                                            {2, "S", "A", "B", {Gon(0.003), 0}},
                                                            {3, "S", "B", "A", {Gon(399.996), 0}}});
    ASSERT_EQ(angles.size(), 1);
    EXPECT_NEAR(FullCircle(Angle::FromRadians(angles[0].value[0])).Gon(), 0.002, 1e-9);
}

TEST(Repeated, HeightDifferencesMergeWithinTheTolerance) {
    EXPECT_EQ(Text(AverageHeightDiffs({{1, "A", "B", "", {1.000, 0}},
                                       {2, "A", "B", "", {1.010, 0}},
                                       {3, "A", "B", "", {2.5, 0}},
                                       {4, "A", "B", "", {0, 0}},
                                       {5, "B", "A", "", {-1, 0}},
                                       {6, "A", "B", "", {2.6, 0}},
                                       {7, "A", "B", "", {1.5, 0}, true}},
                                      1)),
              "1+2+4: 1.005 0, 3+6: 2.55 0");
}
