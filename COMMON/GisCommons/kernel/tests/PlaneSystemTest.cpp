/*
 * Checks the map systems, the datums and the bulk functions against PROJ, against known
 * coordinates, and against their own way back. Most tests run over repeatable random places and
 * compare distances in metres, so one kind of bound serves plane, geodetic and geocentric results.
 * Points that have to fail get a test of their own, and the bulk functions are measured against
 * the functions for single points, which the other tests cover.
 */
#include "COMMON/GisCommons/kernel/PlaneSystem.h"

#include <gtest/gtest.h>
#include <proj.h>

#include <limits>
#include <random>
#include <string>

#include "COMMON/GisCommons/kernel/Bulk.h"

using namespace gis;

namespace {

constexpr double kMillimetre = 0.001;

class Proj {
public:
    // A definition that PROJ rejects gives null, which is reported here together with its text.
    explicit Proj(const std::string& definition) : fProjection(proj_create(PJ_DEFAULT_CTX, definition.c_str())) {
        EXPECT_TRUE(fProjection) << definition;
    }
    ~Proj() { proj_destroy(fProjection); }
    // The destructor frees the projection, so a copy would free it a second time.
    Proj(const Proj&) = delete;
    // Takes longitude before latitude, in radians, and returns east before north. Callers swap
    // both pairs.
    PJ_XYZ operator()(double x, double y, double z = 0) const {
        return proj_trans(fProjection, PJ_FWD, proj_coord(x, y, z, 0)).xyz;
    }

private:
    PJ* fProjection;
};

std::vector<Geodetic> RandomPlaces(Real west, Real east, Real south = 49, Real north = 55) {
    // The fixed seed gives the same places in every run, so a failure can be repeated.
    std::mt19937 random(7);
    std::uniform_real_distribution<Real> latitude(FromDegrees(south), FromDegrees(north)),
        longitude(FromDegrees(west), FromDegrees(east));
    std::vector<Geodetic> places(10000);
    // Braces are evaluated from left to right, so the latitude always takes the first random
    // number. The height stays 0.
    for (Geodetic& place : places) place = {latitude(random), longitude(random)};
    return places;
}

double Distance(const PlaneXY& a, const PlaneXY& b) { return double(std::hypot(a.X - b.X, a.Y - b.Y)); }
double Distance(const Geocentric& a, const Geocentric& b) {
    return double(std::hypot(a.x - b.x, a.y - b.y, a.z - b.z));
}
// On the ground.
double Distance(const Geodetic& a, const Geodetic& b) {
    // Used for places on either ellipsoid. The distances tested are so small that the choice
    // hardly changes them, and a difference in height counts too.
    return Distance(ToGeocentric(kGrs80, a), ToGeocentric(kGrs80, b));
}

struct Case {
    const char* name;
    const char* proj;  // of a stereographic map: the transverse Mercator map under it
    double west, east, south = 49, north = 55;
};
// Lets GoogleTest show a failing case by its name.
void PrintTo(const Case& c, std::ostream* out) { *out << c.name; }

class EverySystem : public testing::TestWithParam<Case> {};

}  // namespace

TEST_P(EverySystem, AgreesWithProjAndTheWayBackCloses) {
    const Case& c = GetParam();
    const PlaneSystem* system = FindPlaneSystem(c.name);
    ASSERT_TRUE(system);
    const Proj proj(std::string("+proj=tmerc ") + c.proj);
    double greatestDifference = 0, greatestGap = 0;
    for (const Geodetic& place : RandomPlaces(c.west, c.east, c.south, c.north)) {
        const auto there = proj(double(place.longitude), double(place.latitude));
        // X points north, which is PROJ's y.
        PlaneXY expected{there.y, there.x};
        if (system->sphere) {
            // For a stereographic system PROJ supplies only the transverse Mercator map, without
            // scale or false origin. The rest is done here with sine over cosine instead of the
            // tangent of the tested code. Radius and centre come from the table itself, so for
            // 1965 the centres are tested separately below.
            const Complex z = (Complex(there.y, there.x) - system->centre) / (2 * system->sphere);
            const Complex w = 2 * system->sphere * std::sin(z) / std::cos(z) * system->scale;
            expected = {w.real() + system->falseNorthing, w.imag() + system->falseEasting};
        }
        const auto map = ToPlane(*system, place);
        ASSERT_TRUE(map) << double(ToDegrees(place.latitude)) << " " << double(ToDegrees(place.longitude));
        greatestDifference = std::max(greatestDifference, Distance(*map, expected));
        // Starts from the unrounded map point, so the gap measures the formulas alone. A refusal
        // by FromPlane would throw in value() and fail the test.
        greatestGap = std::max(greatestGap, Distance(FromPlane(*system, *map).value(), place));
    }
    EXPECT_LT(greatestDifference, 0.05 * kMillimetre);
    EXPECT_LT(greatestGap, 0.01 * kMillimetre);
}

INSTANTIATE_TEST_SUITE_P(
    , EverySystem,
    testing::Values(Case{"2000/5", "+lon_0=15 +k=0.999923 +x_0=5500000 +ellps=GRS80", 13.5, 16.5},
                    Case{"2000/6", "+lon_0=18 +k=0.999923 +x_0=6500000 +ellps=GRS80", 16.5, 19.5},
                    Case{"2000/7", "+lon_0=21 +k=0.999923 +x_0=7500000 +ellps=GRS80", 19.5, 22.5},
                    Case{"2000/8", "+lon_0=24 +k=0.999923 +x_0=8500000 +ellps=GRS80", 22.5, 25.5},
                    Case{"1992", "+lon_0=19 +k=0.9993 +x_0=500000 +y_0=-5300000 +ellps=GRS80", 14, 24.3},
                    Case{"1942/15", "+lon_0=15 +x_0=5500000 +ellps=krass", 13.5, 16.5},
                    Case{"1942/18", "+lon_0=18 +x_0=6500000 +ellps=krass", 16.5, 19.5},
                    Case{"1942/21", "+lon_0=21 +x_0=7500000 +ellps=krass", 19.5, 22.5},
                    Case{"1942/24", "+lon_0=24 +x_0=8500000 +ellps=krass", 22.5, 25.5},
                    Case{"1942/15(6)", "+lon_0=15 +x_0=3500000 +ellps=krass", 12, 18},
                    Case{"1942/21(6)", "+lon_0=21 +x_0=4500000 +ellps=krass", 18, 24},
                    Case{"1965/1", "+lon_0=21.0833333333333333 +ellps=krass", 18, 24.3, 49, 52.5},
                    Case{"1965/2", "+lon_0=21.5027777777777778 +ellps=krass", 18, 24.3, 51, 55},
                    Case{"1965/3", "+lon_0=17.0083333333333333 +ellps=krass", 14, 20, 51.5, 55},
                    Case{"1965/4", "+lon_0=16.6722222222222222 +ellps=krass", 14, 20, 49.5, 53.5},
                    Case{"1965/5", "+lon_0=18.95833333 +k=0.999983 +x_0=237000 +y_0=-4700000 +ellps=krass", 18, 20},
                    Case{"GUGiK-80", "+lon_0=19.1666666666666667 +ellps=krass", 14, 24.2}),
    [](const auto& info) {
        // GoogleTest accepts only letters, digits and underscores here, and each name once.
        // 1942/15 becomes 194215 and 1942/15(6) becomes 1942156, so they stay apart; a new system
        // must do so too.
        std::string name = info.param.name;
        std::erase_if(name, [](char c) { return !std::isalnum(c); });
        return name;
    });

// The centre of each zone of 1965 has round coordinates.
TEST(PlaneSystem, CentresOfTheZones1965) {
    const struct {
        const char* name;
        double latitude, longitude;  // seconds
        PlaneXY centre;
    } cases[] = {{"1965/1", 182250, 75900, {5467000, 4637000}},
                 {"1965/2", 190807, 77410, {5806000, 4603000}},
                 {"1965/3", 192900, 61230, {5999000, 3501000}},
                 {"1965/4", 186015, 60020, {5627000, 3703000}},
                 {"1965/5", 180943, 68250, {869986.7692L, 237000}}};
    for (const auto& c : cases) {
        const Geodetic centre{FromDegrees(c.latitude / 3600.0L), FromDegrees(c.longitude / 3600.0L)};
        EXPECT_LT(Distance(ToPlane(*FindPlaneSystem(c.name), centre).value(), c.centre), 0.5 * kMillimetre) << c.name;
    }
}

TEST(Datum, The1942DatumAgreesWithProj) {
    // PROJ takes the scale in millionths and the rotations in arc seconds: -0.840767 is the
    // -8.4078e-7 on the diagonal of the table, and 0.843542" is its 4.0896e-6.
    const Proj proj(
        "+proj=pipeline +step +proj=cart +ellps=krass +step +proj=helmert +x=33.4297 +y=-146.5746 +z=-76.2865 "
        "+s=-0.840767 +rx=0.358671 +ry=0.052834 +rz=-0.843542 +convention=coordinate_frame "
        "+step +inv +proj=cart +ellps=GRS80");
    for (Geodetic place : RandomPlaces(14, 24.3)) {
        // With a height other than 0, the comparison covers the vertical part of the change as
        // well.
        place.height = 200;
        const auto expected = proj(double(place.longitude), double(place.latitude), double(place.height));
        const auto moved = ChangeDatum(place, Datum::Pulkovo1942, Datum::Wgs84);
        ASSERT_TRUE(moved);
        // PROJ adds the shift after turning and scaling, the tested step before. That alone makes
        // about 0.7 mm, so the bound can't be much tighter.
        ASSERT_LT(Distance(*moved, {expected.y, expected.x, expected.z}), kMillimetre);
    }
}

TEST(Datum, EveryWayBackCloses) {
    // The last pair goes through WGS 84 and so runs two steps each way.
    for (const auto& [from, to] : {std::pair(Datum::Wgs84, Datum::Etrf89),
                                   {Datum::Wgs84, Datum::Pulkovo1942},
                                   {Datum::Etrf89, Datum::Pulkovo1942}})
        for (const Geodetic& place : RandomPlaces(14, 24.3)) {
            ASSERT_LT(Distance(ChangeDatum(ChangeDatum(place, from, to).value(), to, from).value(), place),
                      0.01 * kMillimetre);
            // Maps have no heights that could travel along.
            const auto onMap = ChangeDatumOfMap(place, from, to, 150);
            // Both ways need the same 150, or the return would start from another point in space.
            ASSERT_LT(Distance(ChangeDatumOfMap(onMap.value(), to, from, 150).value(), place), 0.01 * kMillimetre);
            // The assumed height serves the calculation only; the place keeps the 0 that it
            // brought.
            ASSERT_EQ(onMap->height, 0);
        }
}

TEST(Earth, GeocentricPlacesAtAnyHeight) {
    const Proj proj("+proj=cart +ellps=krass");
    // The poles and the equator are where a division by sine or cosine would break down. 1e-9 and
    // 89.9999 lie just beside them.
    for (const Real latitude : {-90.0L, -52.3L, 0.0L, 1e-9L, 45.0L, 89.9999L, 90.0L})
        for (const Real height : {-10000.0L, -10.0L, 0.0L, 2500.0L, 400000.0L, 2e7L}) {
            const Geodetic place{FromDegrees(latitude), FromDegrees(-170), height};
            const Geocentric there = ToGeocentric(kKrasovsky, place);
            const auto expected = proj(double(place.longitude), double(place.latitude), double(height));
            EXPECT_LT(Distance(there, {expected.x, expected.y, expected.z}), 1e-6);
            const auto back = ToGeodetic(kKrasovsky, there);
            ASSERT_TRUE(back);
            // Compared in space and not by angle, since at a pole any longitude means the same
            // place.
            EXPECT_LT(Distance(*back, place), 1e-6) << double(latitude) << " " << double(height);
            EXPECT_NEAR(double(back->height - height), 0, 1e-6) << double(latitude) << " " << double(height);
        }
}

TEST(PlaneSystem, ImpossiblePointsAreRefused) {
    constexpr Real kNaN = std::numeric_limits<Real>::quiet_NaN(), kInfinity = std::numeric_limits<Real>::infinity();
    const PlaneSystem &zone5 = *FindPlaneSystem("2000/5"), &zone1 = *FindPlaneSystem("1965/1");
    // The first point has an easting of zone 7, some 2000 km from the axis of zone 5. In the last
    // two the easting fits zone 5, so only the limit near the pole can refuse them.
    for (const PlaneXY& point : {PlaneXY{5700000, 7500000},
                                 {0, 0},
                                 {1e20L, 1e20L},
                                 {5700000, 1e20L},
                                 {kNaN, 5500000},
                                 {5700000, kNaN},
                                 {kInfinity, 5500000},
                                 {1e20L, 5500000}}) {
        EXPECT_FALSE(FromPlane(zone5, point)) << double(point.X) << " " << double(point.Y);
        EXPECT_FALSE(FromPlane(zone1, point)) << double(point.X) << " " << double(point.Y);
    }
    // 195° is exactly opposite the axis of zone 5 and comes out on that axis beyond the pole. At
    // 52° north, 29° is some 960 km from it, too far for the reach.
    for (const auto& [latitude, longitude] : {std::pair(95.0L, 15.0L),
                                              {52.0L, 29.0L},
                                              {52.0L, 195.0L},
                                              {kNaN, 15.0L},
                                              {52.0L, kNaN},
                                              {52.0L, kInfinity},
                                              {90.0L, 15.0L}})
        for (const PlaneSystem* system : {&zone5, &zone1})
            EXPECT_FALSE(ToPlane(*system, {FromDegrees(latitude), FromDegrees(longitude)}))
                << double(latitude) << " " << double(longitude);
    // No direction at the centre, no number, and too far away: the three ways to miss the allowed
    // range of radii.
    EXPECT_FALSE(ToGeodetic(kGrs80, {0, 0, 0}));
    EXPECT_FALSE(ToGeodetic(kGrs80, {kNaN, 0, 6e6L}));
    EXPECT_FALSE(ToGeodetic(kGrs80, {1e20L, 1e20L, 1e20L}));
}

// Whichever way the points go, nine in one block and the next, the results are those for single points.
TEST(Bulk, GivesTheResultsOfSinglePoints) {
    std::vector<GeoPoint> places;
    // The grid extends well past Poland on all sides, so some points take the polynomial, some the
    // exact path, and some fail.
    for (double latitude = 47; latitude < 58; latitude += 0.37)
        for (double longitude = 10; longitude < 30; longitude += 0.41) places.push_back({latitude, longitude});
    // These two fail in every system, which explains the lower bound of 2 below.
    places.push_back({std::numeric_limits<double>::quiet_NaN(), 19});
    places.push_back({95, 19});

    // The first two share the datum of the target and can use the polynomials. The other three
    // change the datum, so all their points go the exact way.
    for (const char* name : {"1992", "2000/8", "1965/3", "GUGiK-80", "1942/21(6)"}) {
        const PlaneSystem &system = *FindPlaneSystem(name), &target = *FindPlaneSystem("2000/6");
        std::vector<MapPoint> map(places.size()), other(places.size());
        std::vector<GeoPoint> back(places.size());
        std::size_t failures = Wgs84ToMap(system, places, map);
        EXPECT_GE(failures, 2u);
        EXPECT_LT(failures, places.size());
        // Failed points arrive as NaN and must fail again, while no good point may be lost on the
        // way back.
        EXPECT_EQ(MapToWgs84(system, map, back), failures);
        const std::size_t failuresBetween = ConvertMap(system, target, map, other);
        for (std::size_t i = 0; i < places.size(); ++i) {
            const Geodetic place{FromDegrees(places[i].latitude), FromDegrees(places[i].longitude)};
            const auto moved = ChangeDatumOfMap(place, Datum::Wgs84, system.datum);
            const auto expected = moved ? ToPlane(system, *moved) : std::unexpected(moved.error());
            ASSERT_EQ(bool(expected), !std::isnan(map[i].X)) << name;
            // Counts the reported failures down by those of the single functions; 0 at the end
            // means that both agree.
            failures -= !expected;
            if (!expected) continue;
            ASSERT_LT(Distance(*expected, {map[i].X, map[i].Y}), 1e-5) << name;
            ASSERT_LT(Distance(place, {FromDegrees(back[i].latitude), FromDegrees(back[i].longitude)}), 1e-5) << name;
            // Starts from the rounded map point, the same input that ConvertMap had.
            const auto between = Convert(system, target, {map[i].X, map[i].Y});
            ASSERT_EQ(bool(between), !std::isnan(other[i].X)) << name;
            if (between) {
                ASSERT_LT(Distance(*between, {other[i].X, other[i].Y}), 1e-5) << name;
            }
        }
        EXPECT_EQ(failures, 0u);
        EXPECT_GT(failuresBetween, 0u);
        // Has to come last, as it overwrites the map that the loop above still reads.
        ConvertMap(system, target, map, map);
        // The same calculation must give identical numbers, so there is no tolerance. NaN never
        // equals itself and needs its own condition.
        EXPECT_TRUE(std::ranges::equal(map, other, [](const MapPoint& a, const MapPoint& b) {
            return a.X == b.X || (std::isnan(a.X) && std::isnan(b.X));
        })) << "in place";
    }
}
