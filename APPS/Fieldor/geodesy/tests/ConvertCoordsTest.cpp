#include "APPS/Fieldor/geodesy/ConvertCoords.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <limits>

#include "APPS/Fieldor/geodesy/LocalSystems.h"
#include "COMMON/GisCommons/geodesy/Corrections1965.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

using namespace fieldor;
using enum CoordSystem;

namespace {

constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();

class Conversion : public testing::Test {
protected:
    Conversion() { UseProgramFolder(fFolder.path()); }
    ~Conversion() override { UseProgramFolder({}); }
    static void UseProgramFolder(const QString& folder) {
        platform::SetProgramFolder(folder);
        gis::Reload1965Corrections();
        ReloadTransWawa();
    }

    QTemporaryDir fFolder;
    platform::ScriptedPrompts fPrompts;
};

double Distance(const Coords& a, const Coords& b) { return std::hypot(a.X - b.X, a.Y - b.Y, a.H - b.H); }

}  // namespace

TEST_F(Conversion, EveryWayThereAndBackCloses) {
    const struct {
        const char* name;
        double B, L;
        std::vector<CoordSystem> systems;
        int zone65;
    } cities[] = {{"Kraków", 50.06, 19.94, {Blh84, Xyz84, Blh42, Gk42, Uklad65, Uklad92, Uklad2000, Krakow}, 1},
                  {"Warszawa",
                   52.23,
                   21.01,
                   {Blh84, Xyz84, Blh42, Gk42, Uklad65, Uklad92, Uklad2000, Warszawa75, Warszawa25},
                   2}};
    for (const auto& city : cities)
        for (const double height : {0.0, 60.0, 230.0})
            for (const CoordSystem from : city.systems)
                for (const CoordSystem to : city.systems) {
                    // An unknown height is lost in a geocentric place.
                    if (height < 50 && (from == Xyz84 || to == Xyz84)) continue;
                    const CoordOptions options{
                        .Zone65From = city.zone65, .Zone65To = city.zone65, .DecimalDegrees = true};
                    const Coords start = ConvertCoords(Blh84, from, {city.B, city.L, height}, options).value();
                    const auto there = ConvertCoords(from, to, start, options);
                    ASSERT_TRUE(there) << city.name << int(from) << "-" << int(to);
                    const auto back = ConvertCoords(to, from, *there, options);
                    ASSERT_TRUE(back) << city.name << int(from) << "-" << int(to);
                    const double degree = from == Blh84 || from == Blh42 ? 1e5 : 1;
                    EXPECT_LT(std::hypot(back->X - start.X, back->Y - start.Y) * degree, 1e-5)
                        << city.name << int(from) << "-" << int(to);
                    EXPECT_NEAR(back->H, start.H, 1e-5) << city.name << int(from) << "-" << int(to);
                }
    fPrompts.Told();
}

// The system of Warsaw was made from zone 2.
TEST_F(Conversion, TheChosenZoneOf1965Counts) {
    const Coords place{1269.569, 2631.867};
    for (const int zone : {1, 2}) {
        const CoordOptions options{.Zone65From = zone, .Zone65To = zone, .Meridian2000 = 21};
        const auto in65 = ConvertCoords(Warszawa75, Uklad65, place, options);
        ASSERT_TRUE(in65);
        EXPECT_LT(Distance(ConvertCoords(Uklad65, Uklad2000, *in65, options).value(), {5790716.24, 7503414.48}), 0.1);
        EXPECT_LT(Distance(ConvertCoords(Uklad65, Warszawa75, *in65, options).value(), place), 0.01);
    }
}

// The published derivatives of the maps of 1965 at the centres of their zones, per second of arc and per metre.
TEST(Zone65, DerivativesAtTheCentres) {
    const struct {
        int zone;
        double B, L;
        double XperB, XperLL, YperL, YperBL, BperX, LperY;
    } cases[] = {
        {1, 182250, 75900, 30.89464812, 3.682546668e-05, 19.65250981, -0.0001157826526, 0.03236806567, 0.05088408575},
        {2, 190807, 77410, 30.90720499, 3.609660286e-05, 18.64497205, -0.0001196724911, 0.03235491529, 0.05363376218},
        {3, 192900, 61230, 30.91023591, 3.588024627e-05, 18.39353193, -0.0001205931403, 0.0323517427, 0.05436693744},
        {4, 186015, 60020, 30.90020288, 3.653576765e-05, 19.21330773, -0.0001175188226, 0.03236224708, 0.05204725897},
        {5, 180943, 68250, 30.89836486, 3.692132176e-05, 19.80706327, -0.0001151920875, 0.0323641715, 0.05048716596}};
    for (const auto& c : cases) {
        const double h = 30;
        const auto map = [&](double b, double l) {
            const gis::Real second = gis::FromDegrees(1) / 3600;
            return BLH42ToZone65(c.zone, {(c.B + b) * second, (c.L + l) * second}, false).value();
        };
        const PlaneXY centre = map(0, 0);
        const auto seconds = [&](double x, double y) {
            const Geodetic place = Zone65ToBLH42(c.zone, {centre.X + x, centre.Y + y}, false).value();
            return std::pair(gis::ToDegrees(place.latitude) * 3600, gis::ToDegrees(place.longitude) * 3600);
        };
        const auto near = [&](gis::Real value, double expected, double tolerance) {
            EXPECT_NEAR(double(value) / expected, 1, tolerance) << "zone " << c.zone << ", " << expected;
        };
        near((map(h, 0).X - map(-h, 0).X) / (2 * h), c.XperB, 1e-8);
        near((map(0, h).Y - map(0, -h).Y) / (2 * h), c.YperL, 1e-8);
        near((map(0, h).X + map(0, -h).X - 2 * centre.X) / (2 * h * h), c.XperLL, 1e-4);
        near((map(h, h).Y - map(h, -h).Y - map(-h, h).Y + map(-h, -h).Y) / (4 * h * h), c.YperBL, 1e-4);
        near((seconds(900, 0).first - seconds(-900, 0).first) / 1800, c.BperX, 5e-6);
        near((seconds(0, 900).second - seconds(0, -900).second) / 1800, c.LperY, 5e-6);
    }
}

TEST(Angles, PackedAndDecimalDegrees) {
    const double second = 1 / 3600.0;
    const struct {
        const char* name;
        double packed, degrees, back;
    } cases[] = {{"hundredths", 52.153012, 52 + 15 / 60.0 + 30.12 * second, 52.153012},
                 {"whole minutes", 52.30, 52.5 + 0.00003 * second, 52.30},
                 {"zero", 0, 0, 0},
                 {"west", -17.0559999, -(17 + 5 / 60.0 + 59.999 * second), -17.0559999}};
    for (const auto& c : cases) {
        const auto angle = BLAngleToRad(false, c.packed);
        EXPECT_NEAR(angle.Degrees(), c.degrees, 2e-8) << c.name;
        EXPECT_NEAR(RadToBLAngle(false, angle), c.back, 1e-8) << c.name;
        EXPECT_NEAR(RadToBLAngle(true, angle), c.degrees, 2e-8) << c.name;
    }
    EXPECT_NEAR(BLAngleToRad(true, -52.5).Degrees(), -52.5, 1e-11);
}

TEST_F(Conversion, Heights) {
    const Coords in2000{5783000, 7500000};
    const struct {
        const char* name;
        CoordSystem from, to;
        double H, expected, tolerance;
    } cases[] = {{"map to map", Uklad2000, Uklad65, 230, 230, 0},
                 {"same datum", Uklad2000, Uklad92, 230, 230, 0},
                 {"unknown", Uklad2000, Blh42, 0, 0, 0},
                 {"above the other ellipsoid", Uklad2000, Blh42, 35, 35 - 31.5, 1}};
    for (const auto& c : cases) {
        const auto result = ConvertCoords(c.from, c.to, {in2000.X, in2000.Y, c.H}, {.Zone65To = 2});
        ASSERT_TRUE(result) << c.name;
        EXPECT_NEAR(result->H, c.expected, c.tolerance) << c.name;
    }
    const Coords low = ConvertCoords(Uklad2000, Xyz84, {in2000.X, in2000.Y, 10}).value();
    EXPECT_NEAR(ConvertCoords(Xyz84, Blh84, low)->H, 10, 1e-6);
    fPrompts.Told();
}

TEST_F(Conversion, ZonesAreChosenAndRead) {
    const auto to2000 = [](double L, double meridian) {
        return ConvertCoords(Blh84, Uklad2000, {52, L}, {.Meridian2000 = meridian, .DecimalDegrees = true});
    };
    EXPECT_EQ(int(to2000(16.4, 0)->Y / 1e6), 5);
    EXPECT_EQ(int(to2000(16.6, 0)->Y / 1e6), 6);
    EXPECT_EQ(int(to2000(16.6, 15)->Y / 1e6), 5);
    EXPECT_NEAR(to2000(21, 0)->Y, 7500000, 1e-6);
    EXPECT_FALSE(to2000(21, 20));

    const Coords zone7{5783000, 7412345, 100};
    const auto zone6 = ConvertCoords(Uklad2000, Uklad2000, zone7, {.Meridian2000 = 18});
    EXPECT_EQ(int(zone6->Y / 1e6), 6);
    EXPECT_LT(Distance(ConvertCoords(Uklad2000, Uklad2000, *zone6).value(), zone7), 1e-5);

    const Coords zone1{5600000, 4500000, 100};
    const CoordOptions there{.Zone65From = 1, .Zone65To = 4}, back{.Zone65From = 4, .Zone65To = 1};
    const auto zone4 = ConvertCoords(Uklad65, Uklad65, zone1, there);
    EXPECT_LT(Distance(ConvertCoords(Uklad65, Uklad65, *zone4, back).value(), zone1), 1e-5);
    EXPECT_NEAR(ConvertCoords(Krakow, Uklad65, {-30499.58, 291170.65}, {.Zone65To = 1})->X, 5403753.6, 0.1);
}

TEST_F(Conversion, ImpossiblePointsAreRefused) {
    const CoordOptions zones{.Zone65From = 1, .Zone65To = 2, .DecimalDegrees = true};
    const struct {
        const char* name;
        CoordSystem from, to;
        Coords point;
        CoordOptions options;
        QStringView word;
    } cases[] = {{"latitude 95", Blh84, Uklad92, {95, 19}, zones, u"Błędna szerokość"},
                 {"latitude 95 to the same system", Blh84, Blh84, {95, 19}, zones, u"Błędna szerokość"},
                 {"75 minutes", Blh84, Uklad92, {52.75, 19}, {}, u"Błędna szerokość"},
                 {"no number", Uklad92, Uklad2000, {kNaN, 500000}, zones, u"Przeliczenie niemożliwe"},
                 {"no number in the same system", Uklad92, Uklad92, {500000, kNaN}, zones, u"Przeliczenie niemożliwe"},
                 {"no number for a height", Blh84, Xyz84, {52, 21, kNaN}, zones, u"Przeliczenie niemożliwe"},
                 {"an empty coordinate", Uklad2000, Blh42, {1.0e20, 1.0e20}, zones, u"Przeliczenie niemożliwe"},
                 {"no such zone of 2000", Uklad2000, Uklad92, {5783000, 4500000}, zones, u"Przeliczenie niemożliwe"},
                 {"the centre of the earth", Xyz84, Blh84, {}, zones, u"Przeliczenie niemożliwe"},
                 {"east of 1992", Blh84, Uklad92, {52, 25.0001}, zones, u"wspolrzedne z poza obszaru odwzorowania"},
                 {"no zone of 1965", Uklad92, Uklad65, {500000, 500000}, {.Zone65To = 6}, u"Bledny numer strefy"},
                 {"Kraków is not in Warszawa", Krakow, Warszawa75, {-30499, 291170}, zones, u"Przeliczenie niemożliwe"},
                 {"nor is Gdańsk", Uklad2000, Krakow, {6025000, 6545000}, zones, u"Przeliczenie niemożliwe"},
                 {"no system", CoordSystem(10), Uklad92, {500000, 500000}, zones, u"Nieznany układ"},
                 {"no system to go to", Uklad92, CoordSystem(10), {500000, 500000}, zones, u"Nieznany układ"}};
    for (const auto& c : cases) {
        const auto result = ConvertCoords(c.from, c.to, c.point, c.options);
        ASSERT_FALSE(result) << c.name;
        EXPECT_TRUE(result.error().startsWith(c.word)) << c.name << ": " << result.error().toStdString();
    }
    EXPECT_TRUE(ConvertCoords(Blh84, Uklad92, {52, 24.9999}, zones));
    fPrompts.Told();
}

TEST_F(Conversion, TheLibraryOfWarsawServesWhereItIs) {
    const Coords point{5788000, 7500500, 100};
    const Coords builtIn = ConvertCoords(Uklad2000, Warszawa75, point).value();
    EXPECT_LT(std::hypot(builtIn.X, builtIn.Y), 30000);
    EXPECT_LT(Distance(ConvertCoords(Warszawa75, Uklad2000, builtIn).value(), point), 0.001);

    UseProgramFolder(QStringLiteral(PROGRAM_WITH_TRANSWAWA));
    const std::pair<CoordSystem, CoordSystem> modes[] = {
        {Warszawa25, Uklad2000}, {Warszawa75, Uklad2000}, {Uklad2000, Warszawa25}, {Uklad2000, Warszawa75}};
    for (int mode = 1; mode <= 4; ++mode) {
        const auto [from, to] = modes[mode - 1];
        const auto result = ConvertCoords(from, to, point);
        ASSERT_TRUE(result);
        EXPECT_EQ(Distance(*result, {point.X + 1000 * mode, point.Y + 1, 100}), 0) << mode;
    }
    fPrompts.Told();
}

TEST(LocalSystems, KrakowInTheSystem2000) {
    const auto point = PL2000ToKrakow({5546593.135L, 7428523.5957619L});
    EXPECT_NEAR(double(point->X), -30441.9217330757, 1e-9);
    EXPECT_NEAR(double(point->Y), 289030.964083956, 1e-9);
}

TEST(Angles, PackedDegreesDoNotDrift) {
    Coords point{5785000, 7500000, 0};
    for (int i = 0; i < 5; ++i)
        point = *ConvertCoords(CoordSystem::Blh84, CoordSystem::Uklad2000,
                               *ConvertCoords(CoordSystem::Uklad2000, CoordSystem::Blh84, point, {}), {});
    EXPECT_NEAR(point.X, 5785000, 0.002);
    EXPECT_NEAR(point.Y, 7500000, 0.002);
}
