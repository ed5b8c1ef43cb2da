#pragma once
#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/core/services/Formats.h"

namespace fieldor {

// What lists, reports and drawings show of a point. What isn't known leaves its place empty.
struct PointTexts {
    QString X, Y, H;

    PointTexts() = default;
    PointTexts(const Formats& format, const Punkt& point) {
        if (IsPlaced(format.Setup(), point)) {
            X = format.FloatToStrXY(point.X);
            Y = format.FloatToStrXY(point.Y);
        }
        if (point.HasHeight()) H = format.FloatToStrH(point.H);
    }
    bool operator==(const PointTexts&) const = default;
};

}  // namespace fieldor
