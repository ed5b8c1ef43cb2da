#include "APPS/Fieldor/areas/routes/AlignmentElement.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace fieldor;

namespace {

// Somewhere on a map, heading south-east.
const PointXY kStart{5800000, 7500000}, kAhead{5799900, 7500100};

struct Piece {
    const char* name;
    AlignmentElement element;
    double curvature, growth;  // to the right
};
const Piece kPieces[] = {
    {"straight", AlignmentElement::Straight(kStart, kAhead), 0, 0},
    {"arc to the right", AlignmentElement::Arc({5799900, 7499900}, kStart, Turn::Right), 1 / std::hypot(100, 100), 0},
    {"arc to the left", AlignmentElement::Arc({5800100, 7500100}, kStart, Turn::Left), -1 / std::hypot(100, 100), 0},
    {"clothoid to the right", AlignmentElement::Clothoid(kStart, kAhead, 100, 200, Turn::Right), 0, 1 / 20000.},
    {"clothoid to the left", AlignmentElement::Clothoid(kStart, kAhead, 100, 200, Turn::Left), 0, -1 / 20000.},
};

// The axis walked in small steps by its course.
PointXY Walk(const Piece& piece, double along) {
    const double azimuth = AzimuthXY(kStart.X, kStart.Y, kAhead.X, kAhead.Y).Radians();
    constexpr int kSteps = 20000;
    double x = 0, y = 0;
    for (int i = 0; i < kSteps; ++i) {
        const double l = (i + 0.5) * along / kSteps;
        const double course = azimuth + l * piece.curvature + l * l * piece.growth / 2;
        x += std::cos(course) * along / kSteps;
        y += std::sin(course) * along / kSteps;
    }
    return {kStart.X + x, kStart.Y + y};
}

}  // namespace

TEST(AlignmentElement, FollowsItsCurvature) {
    for (const Piece& piece : kPieces)
        for (const double along : {0., 10., 100.}) {
            const PointXY p = piece.element.PointAt({along, 0}), walked = Walk(piece, along);
            EXPECT_LT(std::hypot(p.X - walked.X, p.Y - walked.Y), 1e-5) << piece.name << " at " << along;
        }
}

TEST(AlignmentElement, WhatIsSetOutProjectsBack) {
    for (const Piece& piece : kPieces)
        for (const double along : {0., 0.05, 33., 100.})
            for (const double offset : {-20., 0., 20.}) {
                const PointXY point = piece.element.PointAt({along, offset});
                const RoutePosition back = piece.element.Project(point);
                EXPECT_NEAR(back.along, along, 1e-5) << piece.name;
                EXPECT_NEAR(back.offset, offset, 1e-5) << piece.name;
            }
}

TEST(AlignmentElement, ProjectsPointsBesideTheEnds) {
    const auto clothoid = AlignmentElement::Clothoid({0, 0}, {1, 0}, 100, 200, Turn::Right);
    EXPECT_NEAR(clothoid.Project({-30, 0.1}).along, 0, 1e-5);
    EXPECT_NEAR(clothoid.Project({150, 20}).along, 100, 1e-5);
    const auto circle = AlignmentElement::Arc({0, 0}, {100, 0}, Turn::Right);
    EXPECT_NEAR(circle.Project({100, -1}).along, 200 * M_PI - 1, 1e-3);
    EXPECT_NEAR(circle.Project({100, -0.0001}).along, 0, 1e-3);
}
