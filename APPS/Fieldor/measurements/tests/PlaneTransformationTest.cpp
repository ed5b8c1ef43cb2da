/*
 * Checks the fits that carry points from one plane system to another. Moved builds pairs of points
 * from a known movement, the fits have to find it again, and a point outside the pairs shows
 * whether they did. With errors put into two points, the residuals must balance and
 * HausbrandtCorrection must share them out by distance.
 */
#include "APPS/Fieldor/measurements/PlaneTransformation.h"

#include <gtest/gtest.h>

using namespace fieldor;

namespace {

constexpr double kFar = 5.5e6;  // national coordinates are long numbers

// Only the primary points get kFar; move sees the short numbers. Squares of 5.5e6 reach 3e13,
// where a double steps by about 0.004, so sums of raw squares would miss the 1e-6 asked for below.
// The plain function pointer means that the lambdas can't capture.
std::vector<FitPoint> Moved(std::initializer_list<PointXY> points, PointXY (*move)(PointXY)) {
    std::vector<FitPoint> fit;
    for (const PointXY& p : points) fit.push_back({{kFar + p.X, kFar + p.Y}, move(p)});
    return fit;
}

void ExpectNear(PointXY a, PointXY b, double tolerance, const char* name) {
    EXPECT_NEAR(a.X, b.X, tolerance) << name;
    EXPECT_NEAR(a.Y, b.Y, tolerance) << name;
}

}  // namespace

TEST(PlaneTransformation, FitsFindWhatThePointsWereMovedBy) {
    const struct {
        const char* name;
        PointXY (*move)(PointXY);
        bool similar;
    } cases[] = {
        {"shift",
         [](PointXY p) {
             return PointXY{p.X + 5, p.Y - 7};
         },
         true},
        {"quarter turn",
         [](PointXY p) {
             return PointXY{-p.Y, p.X};
         },
         true},
        {"turn and scale",
         [](PointXY p) {
             return PointXY{3 * p.X - 4 * p.Y, 4 * p.X + 3 * p.Y};
         },
         true},
        {"stretched",
         [](PointXY p) {
             return PointXY{2 * p.X, p.Y};
         },
         false},
        {"sheared",
         [](PointXY p) {
             return PointXY{p.X + p.Y / 2, p.Y};
         },
         false},
    };
    for (const auto& c : cases) {
        const auto fit = Moved({{0, 0}, {100, 0}, {100, 80}, {10, 90}}, c.move);
        const auto affine = FitAffine(fit);
        const auto similarity = FitSimilarity(fit);
        ASSERT_TRUE(affine && similarity) << c.name;
        const PointXY other{37, 55}, from{kFar + other.X, kFar + other.Y};
        ExpectNear(ApplyAffine(*affine, from), c.move(other), 1e-6, c.name);
        // A similarity turns, shifts and scales evenly, so stretched and sheared points get a fit
        // but not a match.
        if (c.similar) ExpectNear(ApplySimilarityTransform(*similarity, from), c.move(other), 1e-6, c.name);
    }
}

// Six affine parameters need three points off one line; turn, scale and shift need two distinct
// points, so the same line is enough for FitSimilarity.
TEST(PlaneTransformation, PointsOnALineHaveNoAffineFit) {
    const auto same = [](PointXY p) { return p; };
    EXPECT_FALSE(FitAffine(Moved({{0, 0}, {10, 10}, {20, 20}}, same)));
    EXPECT_FALSE(FitAffine(Moved({{0, 0}, {1, 3}}, same)));
    EXPECT_FALSE(FitAffine({}));
    EXPECT_TRUE(FitSimilarity(Moved({{0, 0}, {10, 10}, {20, 20}}, same)));
}

// The residuals of a similarity fit sum to zero, and so do their moments about the centre.
TEST(PlaneTransformation, ResidualsAreBalancedAndSharedOut) {
    auto fit = Moved({{0, 0}, {100, 0}, {100, 80}, {10, 90}}, [](PointXY p) { return p; });
    fit[0].secondary.X += 0.05;
    fit[2].secondary.Y -= 0.08;
    const SimilarityParams params = *FitSimilarity(fit);
    double dX = 0, dY = 0, moment = 0;
    for (const auto& [primary, secondary] : fit) {
        const PointXY p = ApplySimilarityTransform(params, primary);
        const double vX = secondary.X - p.X, vY = secondary.Y - p.Y;
        dX += vX, dY += vY, moment += (p.X - params.to.X) * vY - (p.Y - params.to.Y) * vX;
    }
    EXPECT_NEAR(dX, 0, 1e-8);
    EXPECT_NEAR(dY, 0, 1e-8);
    EXPECT_NEAR(moment, 0, 1e-6);

    // Beside a fit point its whole residual counts, far away the mean of all, which is none.
    const PointXY beside{fit[0].primary.X + 1e-4, fit[0].primary.Y};
    ExpectNear(HausbrandtCorrection(params, fit, beside), {fit[0].secondary.X + 1e-4, fit[0].secondary.Y}, 1e-5,
               "beside");
    const PointXY far{kFar + 1e7, kFar};
    ExpectNear(HausbrandtCorrection(params, fit, far), ApplySimilarityTransform(params, far), 1e-5, "far");
    // The tolerance is 0: without fit points the plain transformation has to come back unchanged.
    ExpectNear(HausbrandtCorrection(params, {}, beside), ApplySimilarityTransform(params, beside), 0,
               "without fit points");
}

TEST(PlaneTransformation, ErrorOfTheFit) {
    EXPECT_EQ(FitError(5, 2), 0);
    // Three points give 6 coordinates for 4 parameters, 2 to spare: sqrt(8 / 2) = 2. Two points
    // leave none to spare, hence the error of 0 above instead of a division by zero.
    EXPECT_DOUBLE_EQ(FitError(8, 3), 2);
}
