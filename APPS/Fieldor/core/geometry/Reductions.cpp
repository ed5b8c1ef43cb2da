#include "APPS/Fieldor/core/geometry/Reductions.h"

#include <cmath>

#include "COMMON/GisCommons/kernel/Reduction2000.h"

namespace fieldor {
namespace {

constexpr double kEarthRadius = 6367650;
constexpr double kScale2000 = 0.999923;

double HeightTerm(const TSetup& setup) { return setup.RedukcjaNPM ? setup.Hsrednie / kEarthRadius : 0; }

// Map length / terrain length in the system 1992; 1 far outside it, where the formula means nothing.
double Scale1992(double Y) {
    const double u = Y / 1000 - 500;
    const double scale = 0.9993 + 1.227e-8 * u * u;
    return std::abs(scale - 1) > 0.001 ? 1 : scale;
}

// The easting of the central meridian of the zone in which Y lies.
std::optional<double> AxisOf2000(double Y) {
    const double zone = std::floor(Y / 1e6);
    if (zone < 5 || zone > 8) return {};
    return zone * 1e6 + 500000;
}

// The latitude of a point `y` metres from the central meridian, to 1e-9 (Krüger's series on the ellipsoid GRS 80).
double Latitude2000(double X, double y) {
    constexpr double n = 0.0016792203946, radius = 6367449.1457711 * kScale2000;
    const double xi = X / radius, eta = y / radius;
    constexpr double b1 = n / 2 - n * n * 2 / 3 + n * n * n * 37 / 96, b2 = n * n / 48 + n * n * n / 15;
    const double xiSphere =
        xi - b1 * std::sin(2 * xi) * std::cosh(2 * eta) - b2 * std::sin(4 * xi) * std::cosh(4 * eta);
    const double etaSphere =
        eta - b1 * std::cos(2 * xi) * std::sinh(2 * eta) - b2 * std::cos(4 * xi) * std::sinh(4 * eta);
    const double chi = std::asin(std::sin(xiSphere) / std::cosh(etaSphere));
    return chi + (2 * n - n * n * 2 / 3 - 2 * n * n * n) * std::sin(2 * chi) +
           (n * n * 7 / 3 - n * n * n * 8 / 5) * std::sin(4 * chi) + n * n * n * 56 / 15 * std::sin(6 * chi);
}

// What a length D on the map between two points is on the terrain, at the same height.
double OnTerrain(int system, double D, double X1, double Y1, double X2, double Y2) {
    switch (system) {
        case kSystem1992:
            return D / Scale1992((Y1 + Y2) / 2);
        case kSystem2000:
            return D - D * LineScale2000(X1, Y1, X2, Y2);
        default:
            return D - D * Distortion65(system, (X1 + X2) / 2, (Y1 + Y2) / 2) * 1e-6;
    }
}

}  // namespace

double Distortion65(int zone, double X, double Y) {
    struct Zone {
        double X0, Y0, k, c;
    };
    static constexpr Zone zones[] = {{5467, 4637, 0.00613184972, -199.566},
                                     {5806, 4603, 0.00613513728, -201.35},
                                     {5999, 3501, 0.00613433918, -200.698},
                                     {5627, 3703, 0.00613699001, -201.512}};
    double distortion = 0;
    if (zone >= 1 && zone <= 4) {
        const Zone& z = zones[zone - 1];
        const double x = X / 1000 - z.X0, y = Y / 1000 - z.Y0;
        distortion = z.k * (x * x + y * y) + z.c;
    } else if (zone == 5) {
        const double y = Y / 1000 - 237;
        distortion = 0.012271 * y * y - 14.24;
    }
    return std::abs(distortion) > 300 ? 0 : distortion;
}

double LineScale2000(double X1, double Y1, double X2, double Y2) {
    const auto axis = AxisOf2000(Y1);
    if (!axis) return 0;
    constexpr double a = 6378137, e2 = 0.0066943800229, eSecond2 = 0.00673949677548;
    const double y1 = Y1 - *axis, y2 = Y2 - *axis;
    const double latitude = Latitude2000((X1 + X2) / 2, (y1 + y2) / 2);
    const double sine = std::sin(latitude), cosine = std::cos(latitude), t = std::tan(latitude);
    const double q = (1 - e2 * sine * sine) / (std::sqrt(1 - e2) * a * kScale2000);
    const double u = y1 * q, v = u * u, w = v * v;
    const double A = q * (X2 - X1), r = q * (y2 - y1), B = r * r;
    const double eta2 = eSecond2 * cosine * cosine;
    const double k =
        (1 - v / 2 + 5.0 / 24 * w - 61.0 / 720 * v * w + v * A * t * eta2 - u * r / 2 + 5.0 / 12 * r * u * v -
         v * A * A / 24 + 4.0 / 3 * eta2 * t * r * u * A - B / 6 + 5.0 / 12 * v * B) /
        kScale2000;
    const double delta = 1 - k;
    return delta + delta * delta;
}

double AreaCorr2000(double P, double X, double Y) {
    const auto axis = AxisOf2000(Y);
    if (!axis) return 0;
    const double m = gis::LinearScale2000(int(*axis / 1e6), X, Y);
    return (m * m - 1) * P;
}

double GroundToGridDist(const TSetup& setup, double D, double X, double Y) {
    const double level = D - D * HeightTerm(setup);
    switch (setup.nr_strefy) {
        case kSystem1992:
            return level * Scale1992(Y);
        case kSystem2000:
            return level + level * LineScale2000(X, Y, X, Y);
        default:
            return level + level * Distortion65(setup.nr_strefy, X, Y) * 1e-6;
    }
}

double GridToGroundDist(const TSetup& setup, double D, double X, double Y) {
    return OnTerrain(setup.nr_strefy, D + D * HeightTerm(setup), X, Y, X, Y);
}

double GroundDistSys(int System, double X1, double Y1, double X2, double Y2) {
    return OnTerrain(System, DistXY(X1, Y1, X2, Y2), X1, Y1, X2, Y2);
}

double GroundDistXY(const TSetup& setup, double X1, double Y1, double X2, double Y2) {
    const double s = DistXY(X1, Y1, X2, Y2);
    return OnTerrain(setup.nr_strefy, s + s * HeightTerm(setup), X1, Y1, X2, Y2);
}

double GroundDistPkt(const TSetup& setup, const Punkt& p1, const Punkt& p2) {
    return GroundDistXY(setup, p1.X, p1.Y, p2.X, p2.Y);
}

double GridToGroundArea(const TSetup& setup, double P, double X, double Y) {
    const double radii = 1 + HeightTerm(setup);
    const double level = P * radii * radii;
    if (setup.nr_strefy == kSystem1992) return level / (Scale1992(Y) * Scale1992(Y));
    if (setup.nr_strefy == kSystem2000) return level - AreaCorr2000(level, X, Y);
    return level - level * 2 * Distortion65(setup.nr_strefy, X, Y) * 1e-6;
}

double GroundToGridArea(const TSetup& setup, double P, double X, double Y) {
    const double radii = 1 + HeightTerm(setup);
    const double level = P / (radii * radii);
    if (setup.nr_strefy == kSystem1992) return level * Scale1992(Y) * Scale1992(Y);
    if (setup.nr_strefy == kSystem2000) return level + AreaCorr2000(level, X, Y);
    const double e = 2 * Distortion65(setup.nr_strefy, X, Y) * 1e-6;
    return level + e * (level + e * level);
}

double CurvRefrCorr(const TSetup& setup, Angle V, double D) {
    if (!setup.Refrakcja) return 0;
    const double cosine = std::cos(V.Radians()), rise = std::tan(V.Radians()) * D;
    return (1 - setup.KRefrakcji / (cosine * cosine)) * D * D / (2 * kEarthRadius) + rise * rise / kEarthRadius;
}

std::expected<StraightLine, QString> LineFromFields(const TSetup& setup, const LineFields& f) {
    if (!f.X1 || !f.Y1 || !f.X2 || !f.Y2) return std::unexpected(QStringLiteral("Brak współrzędnych prostej"));
    const double X1 = *f.X1, Y1 = *f.Y1;
    if (X1 == *f.X2 && Y1 == *f.Y2) return std::unexpected(QStringLiteral("Punkty prostej pokrywają się"));
    const Angle azimuth = FullCircle(AzimuthXY(X1, Y1, *f.X2, *f.Y2) + f.turn);
    const double right = GroundToGridDist(setup, f.offset, X1, Y1);
    return StraightLine{X1 - right * std::sin(azimuth.Radians()), Y1 + right * std::cos(azimuth.Radians()), azimuth};
}

}  // namespace fieldor
