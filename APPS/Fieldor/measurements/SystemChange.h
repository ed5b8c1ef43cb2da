#pragma once
#include "APPS/Fieldor/geodesy/ConvertCoords.h"

namespace fieldor {

struct PointXYH {
    double X = 0, Y = 0;
    std::optional<double> H;  // nothing: not known
};

// From one national coordinate system to another, as a task describes it.
struct SystemChange {
    CoordSystem from = CoordSystem::Uklad65, to = CoordSystem::Uklad2000;
    CoordOptions options{.Zone65From = 1, .Zone65To = 1, .Meridian42 = 15};
    bool keepHeights = true;
    double dH = 0;  // added to every height found
};

// Why the change makes no sense; empty: it does. Only systems with several zones or meridians lead to themselves.
QString Objection(const SystemChange& change);

// The second one begins where the first one has led.
bool GoesOn(const SystemChange& first, const SystemChange& second);

// Heights that aren't known stay so. The third coordinate of a geocentric system is no height: it is always computed,
// and all three depend on the height above the ellipsoid. To that, or from it, kept heights are converted too, unless
// their correction does just that.
std::expected<PointXYH, QString> ChangeSystem(const SystemChange& change, const PointXYH& point);

// A latitude or longitude as tasks with that format hold it, to a fraction of a millimetre.
double PackedDegrees(bool decimalDegrees, double degrees);

}  // namespace fieldor
