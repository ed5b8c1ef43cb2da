#include "APPS/Fieldor/areas/routes/RouteAxis.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace fieldor;

namespace {

RouteCurve Curve(double side) {
    return {.before = {0, 0},
            .vertex = {400, 0},
            .after = {400, side * 300},
            .radius = 100,
            .clothoid1 = 50,
            .clothoid2 = 50};
}

QStringList Names(const std::vector<Picket>& pickets) {
    QStringList names;
    for (const Picket& p : pickets) names << ChainageText(p.chainage, false) + p.suffix;
    return names;
}

}  // namespace

TEST(RouteAxis, RunsOnWithoutGaps) {
    for (const double side : {1., -1.})
        for (const double scale : {1., 0.99992}) {
            RouteCurve curve = Curve(side);
            curve.scale = scale;
            const auto axis = RouteAxis::Past(curve, 1000);
            ASSERT_TRUE(axis);
            for (const double offset : {0., 10.}) {
                auto last = axis->PointAt(1000, offset);
                for (double chainage = 1001; chainage < axis->End(); chainage += 1) {
                    const auto point = axis->PointAt(chainage, offset);
                    const double step = DistXY(last->X, last->Y, point->X, point->Y);
                    // Beside an arc to the right the way is shorter, to the left longer.
                    EXPECT_LT(std::abs(step - 1), offset / 100 + 0.0002) << chainage << " offset " << offset;
                    last = point;
                }
            }
            const auto end = axis->PointAt(axis->End(), 0);
            EXPECT_LT(DistXY(end->X, end->Y, curve.after.X, curve.after.Y), 1e-6);
            const auto right = axis->PointAt(1000, 10);
            EXPECT_NEAR(right->Y, 10 * scale, 1e-9);
            EXPECT_FALSE(axis->PointAt(999.99, 0));
            EXPECT_FALSE(axis->PointAt(axis->End() + 0.01, 0));
        }
}

TEST(RouteAxis, ABorderBelongsToTheNextPart) {
    const auto axis = RouteAxis::Past(Curve(1), 0);
    for (const RoutePart part :
         {RoutePart::Straight1, RoutePart::Clothoid1, RoutePart::Arc, RoutePart::Clothoid2, RoutePart::Straight2})
        EXPECT_EQ(axis->PartAt(axis->StartOf(part)), part);
    RouteCurve plain = Curve(1);
    plain.clothoid1 = plain.clothoid2 = 0;
    const auto arc = RouteAxis::Past(plain, 0);
    EXPECT_EQ(arc->PartAt(300 - 1e-6), RoutePart::Straight1);
    EXPECT_EQ(arc->PartAt(300 + 1e-6), RoutePart::Arc);
}

// The arc of 157 m begins at 300 m.
TEST(RouteAxis, PicketsStandAtStepsMainPointsAndHundreds) {
    RouteCurve plain = Curve(1);
    plain.clothoid1 = plain.clothoid2 = 0;
    const auto axis = RouteAxis::Past(plain, 0);
    PicketWalk walk(160);
    EXPECT_EQ(Names(PicketsAlong(*axis, {.straight = 80, .curve = 60}, walk)),
              QStringList({"0+160", "0+240", "0+320", "0+380", "0+440"}));
    EXPECT_EQ(walk.next, 500);
    walk = PicketWalk(160);
    EXPECT_EQ(Names(PicketsAlong(*axis, {.straight = 250, .curve = 60, .mainPoints = true, .hundreds = true}, walk)),
              QStringList({"0+160", "0+200", "0+300-PŁ", "0+400", "0+410", "0+457-KKP"}));
}

// One step leads past the whole curve, or the way begins just before it.
TEST(RouteAxis, NoMainPointOrHundredIsPassedOver) {
    const auto axis = RouteAxis::Past(Curve(1), 0);
    const struct {
        double start, straight;
        const char* pickets;
    } cases[] = {{0, 270, "0+100 0+200 0+270 0+274-PKP 0+300 0+324-PŁ 0+400 0+431-KŁ 0+481-KKP"},
                 {250, 300, "0+274-PKP 0+300 0+324-PŁ 0+400 0+431-KŁ 0+481-KKP"},
                 {300, 50, "0+324-PŁ 0+350 0+400 0+431-KŁ 0+481-KKP"}};
    for (const auto& c : cases) {
        PicketWalk walk(c.start);
        const PicketSteps steps = {
            .start = c.start, .straight = c.straight, .curve = 200, .mainPoints = true, .hundreds = true};
        EXPECT_EQ(Names(PicketsAlong(*axis, steps, walk)).join(' ').toStdString(), c.pickets);
    }
}

TEST(RouteAxis, ChainagesAreWrittenInKilometres) {
    EXPECT_EQ(ChainageText(1115.25, true), "1+115.25");
    EXPECT_EQ(ChainageText(1115.25, false), "1+115");
    EXPECT_EQ(ChainageText(115.25, true), "0+115.25");
    EXPECT_EQ(ChainageText(12345.67, true), "12+345.67");
}

TEST(RouteAxis, ACurveMayReachBeyondTheEndsOfItsRoute) {
    const auto axis =
        RouteAxis::Past({.before = {350, 0}, .vertex = {400, 0}, .after = {400, 50}, .radius = 100}, 1000);
    ASSERT_TRUE(axis);
    EXPECT_NEAR(axis->StartOf(RoutePart::Clothoid1), 950, 1e-9);
    EXPECT_NEAR(axis->End(), 950 + 157.08 - 50, 0.001);
    const PointXY a = *axis->PointAt(1040, 0), b = *axis->PointAt(1050, 0);
    EXPECT_NEAR(DistXY(a.X, a.Y, b.X, b.Y), 10, 0.01);
    EXPECT_EQ(axis->PartAt(949), RoutePart::Outside);
}
