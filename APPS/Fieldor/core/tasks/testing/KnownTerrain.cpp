#include "APPS/Fieldor/core/tasks/testing/KnownTerrain.h"

#include <cmath>
#include <numbers>

namespace fieldor {
namespace {

constexpr double kPi = std::numbers::pi, kRadius = 6367650, kRefraction = 0.13;

// Relative to the place of the job.
const std::vector<Punkt> kPoints = {{"1", 0, 0, 210},       {"2", 160, 20, 214.5},  {"3", 30, 180, 203},
                                    {"4", 190, 170, 221},   {"5", 90, 80, 216.25},  {"6", 70, 140, 207.75},
                                    {"7", -60, 110, 212.5}, {"8", -120, -50, 208.5}};

// Of a length on the map to one on the ellipsoid, in a Gauss-Krüger strip.
double MapScale(const Conditions& c) {
    const double central = c.system == 7 ? 0.999923 : 0.9993;
    if (c.system != 6 && c.system != 7) return 1;
    const double y = (std::fmod(c.Y, 1e6) - 500000) / central / 6382000;
    return central * (1 + y * y / 2);
}

}  // namespace

const std::vector<Conditions> kAllConditions = {
    {.name = "local, gon"},
    {.name = "local, degrees, horizon", .unit = 0, .verticalZero = 1},
    {.name = "local, decimal degrees, comma", .unit = 2, .decimal = u','},
    {.name = "2000, mean height, refraction",
     .system = 7,
     .X = 5800000,
     .Y = 7430000,
     .meanHeight = 210,
     .refraction = true},
    {.name = "2000, degrees, comma", .system = 7, .X = 5560000, .Y = 5590000, .unit = 0, .decimal = u','},
    {.name = "1992, horizon, refraction",
     .system = 6,
     .X = 480000,
     .Y = 640000,
     .verticalZero = 1,
     .refraction = true}};

void KnownTerrain::Use(const Conditions& conditions) {
    now = conditions;
    TSetup& setup = session.Setup();
    setup.kolizja = kOverwrite;
    setup.nr_strefy = now.system;
    setup.jk = now.unit;
    setup.m0v = now.verticalZero;
    setup.RedukcjaNPM = now.meanHeight != 0;
    setup.Hsrednie = now.meanHeight;
    setup.Refrakcja = now.refraction;
    setup.KRefrakcji = kRefraction;
    setup.DecimalSeparator = now.decimal;
    session.Database().Sql("delete from POINTS").Run();
}

Punkt KnownTerrain::At(const QString& nr) const {
    Punkt point = *std::ranges::find(kPoints, nr, &Punkt::Nr);
    point.X += now.X;
    point.Y += now.Y;
    return point;
}

void KnownTerrain::Know(const QString& nr) { session.Points().SavePkt(At(nr)); }

QString KnownTerrain::Number(double value) const { return QString::number(value, 'f', 6).replace(u'.', now.decimal); }

QString KnownTerrain::AngleText(double radians) const {
    const double turns = radians / (2 * kPi) - std::floor(radians / (2 * kPi));
    if (now.unit == 1) return Number(turns * 400);
    if (now.unit == 2) return Number(turns * 360);
    const qint64 tenths = std::llround(turns * 360 * 36000);  // of a second
    const qint64 degrees = tenths / 36000, minutes = tenths / 600 % 60;
    return Number(double(degrees) + double(minutes) / 100 + double(tenths % 600) / 1e5);
}

QString KnownTerrain::Azimuth(const QString& from, const QString& to, double zero) const {
    const Punkt a = At(from), b = At(to);
    return AngleText(std::atan2(b.Y - a.Y, b.X - a.X) - zero);
}

QString KnownTerrain::AngleAt(const QString& at, const QString& left, const QString& right) const {
    const Punkt a = At(at), l = At(left), r = At(right);
    return AngleText(std::atan2(r.Y - a.Y, r.X - a.X) - std::atan2(l.Y - a.Y, l.X - a.X));
}

double KnownTerrain::LevelDistance(const QString& from, const QString& to) const {
    const Punkt a = At(from), b = At(to);
    return std::hypot(b.X - a.X, b.Y - a.Y) / MapScale(now) * (1 + now.meanHeight / kRadius);
}

double KnownTerrain::Elevation(const QString& from, const QString& to, double Hi, double Ht) const {
    const double d = LevelDistance(from, to);
    const double curvature = now.refraction ? (1 - kRefraction) * d * d / (2 * kRadius) : 0;
    return std::atan((At(to).H + Ht - At(from).H - Hi - curvature) / d);
}

QString KnownTerrain::Slope(const QString& from, const QString& to, double Hi, double Ht) const {
    return Number(LevelDistance(from, to) / std::cos(Elevation(from, to, Hi, Ht)));
}

QString KnownTerrain::Vertical(const QString& from, const QString& to, double Hi, double Ht) const {
    const double elevation = Elevation(from, to, Hi, Ht);
    return AngleText(now.verticalZero == 1 ? elevation : kPi / 2 - elevation);
}

void KnownTerrain::ExpectFound(const QString& nr, bool withHeight) {
    Punkt found;
    const Punkt known = At(nr);
    EXPECT_TRUE(session.Points().FindPkt(nr, found)) << nr.toStdString();
    EXPECT_NEAR(found.X, known.X, 0.001) << nr.toStdString();
    EXPECT_NEAR(found.Y, known.Y, 0.001) << nr.toStdString();
    if (withHeight) {
        EXPECT_NEAR(found.H, known.H, 0.001) << nr.toStdString();
    }
    session.Database().Sql("delete from POINTS where Nr = '" + nr.toUtf8() + "'").Run();
}

}  // namespace fieldor
