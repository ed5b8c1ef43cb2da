#pragma once

// What the projection of the system 2000 does to lengths and areas. X north, Y east; zones are 5 to 8.
namespace gis {

// A length in the plane over the same on the ellipsoid.
constexpr double LinearScale2000(int zone, double X, double Y) {
    constexpr double kOnMeridian = 0.999923;
    const double u = (X / kOnMeridian - 5800000) * 2e-6;
    const double v = (Y - (zone * 1e6 + 500000)) / kOnMeridian * 2e-6;
    return 1 + 1e-5 * ((306.752873 - 0.312616 * u + 0.006382 * u * u + 0.158591 * v * v) * kOnMeridian * v * v - 7.7);
}

// The area on the ellipsoid for one measured in the plane round a point.
constexpr double ReduceAreaFor2000Projection(int zone, double X, double Y, double area) {
    const double scale = LinearScale2000(zone, X, Y);
    return area - area * (scale * scale - 1);
}

}  // namespace gis
