#include "APPS/Fieldor/measurements/PolarMeasures.h"

namespace fieldor {

PolarMeasures MeasuresTo(const TSetup& setup, const OrientedStation& from, const Punkt& point, double targetHeight) {
    PolarMeasures measures{FullCircle(AnglePkt(from.station, from.reference, point) + from.reading),
                           GroundDistPkt(setup, from.station, point),
                           {}};
    if (!point.HasHeight() || !from.station.HasHeight() || measures.distance == 0) return measures;
    double rise = point.H - from.station.H;
    if (from.instrumentHeight != 0) rise += targetHeight - from.instrumentHeight;
    measures.elevation = Angle::FromRadians(std::atan(rise / measures.distance));
    return measures;
}

PointXY MeasuredPoint(const TSetup& setup, const OrientedStation& from, Angle direction, double distance) {
    const double azimuth = (direction + AzimuthPkt(from.station, from.reference) - from.reading).Radians();
    const double s = GroundToGridDist(setup, distance, from.station.X, from.station.Y);
    return {from.station.X + s * std::cos(azimuth), from.station.Y + s * std::sin(azimuth)};
}

}  // namespace fieldor
