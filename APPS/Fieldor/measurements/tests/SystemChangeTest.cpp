/*
 * Checks how points are carried between coordinate systems and how they are read from text.
 * ChangeSystem converts the position and treats the height apart, while places in Xyz84 hold Z in
 * the field H. PackedDegrees writes minutes and seconds as the decimals of a degree, the form in
 * which ReadPointLines gives angles too unless decimal degrees are asked for. Both readers of text
 * report a failure with the number of its line.
 */
#include "APPS/Fieldor/measurements/SystemChange.h"

#include <gtest/gtest.h>

#include "APPS/Fieldor/measurements/GeonetPolynomials.h"
#include "APPS/Fieldor/measurements/PointLines.h"

using namespace fieldor;
using enum CoordSystem;

// A change from a system to itself makes sense only where it can lead from one zone to another.
// The loop ends at Warszawa25, so an enumerator added after it would go untested.
TEST(SystemChange, OnlySystemsWithZonesLeadToThemselves) {
    for (int system = 0; system <= int(Warszawa25); ++system) {
        const SystemChange change{.from = CoordSystem(system), .to = CoordSystem(system)};
        EXPECT_EQ(Objection(change).isEmpty(), change.from == Uklad65 || change.from == Uklad2000) << system;
    }
    EXPECT_TRUE(Objection({}).isEmpty());
}

TEST(SystemChange, HeightsAreKeptShiftedOrUnknown) {
    // An unknown height stays unknown and isn't taken as 0: with a shift of 0.5 the result is
    // empty, not 0.5.
    const struct {
        const char* name;
        CoordSystem from, to;
        bool keep;
        double dH;
        std::optional<double> H, result;
    } cases[] = {
        {"kept and shifted", Uklad2000, Uklad92, true, 0.5, 100, 100.5},
        {"unknown", Uklad2000, Uklad92, true, 0.5, {}, {}},
        {"unknown, to be converted", Uklad2000, Blh42, false, 0.5, {}, {}},
        {"kept on another datum", Uklad2000, Blh42, true, 0, 100, 100},
    };
    const Coords place = *ConvertCoords(Blh84, Uklad2000, {52.2, 21.0, 0}, {.DecimalDegrees = true});
    for (const auto& c : cases) {
        const auto moved =
            ChangeSystem({.from = c.from, .to = c.to, .keepHeights = c.keep, .dH = c.dH}, {place.X, place.Y, c.H});
        ASSERT_TRUE(moved) << c.name;
        EXPECT_EQ(moved->H, c.result) << c.name;
    }
}

// "Heights stay" would otherwise put a height of 100 m in place of Z, five thousand kilometres off. Heights of 1965
// would be converted and corrected, 30 m off.
TEST(SystemChange, GeocentricPlacesComeBack) {
    const CoordOptions options{.Zone65From = 1, .Zone65To = 1, .DecimalDegrees = true};
    for (const CoordSystem system : {Uklad2000, Uklad65}) {
        // A dH of 31 lifts the height to the ellipsoid, so 100 has to appear as 131 below, and -31
        // takes it back.
        const SystemChange there{.from = system, .to = Xyz84, .options = options, .dH = 31},
            back{.from = Xyz84, .to = system, .options = options, .dH = -31};
        const Coords place = *ConvertCoords(Blh84, system, {51.2, 21.0, 0}, options);
        const auto geocentric = ChangeSystem(there, {place.X, place.Y, 100});
        ASSERT_TRUE(geocentric);
        const Coords found = *ConvertCoords(Xyz84, Blh84, {geocentric->X, geocentric->Y, *geocentric->H}, options);
        EXPECT_NEAR(found.X, 51.2, 1e-6);
        EXPECT_NEAR(found.H, 131, 1e-4);
        const auto returned = ChangeSystem(back, *geocentric);
        ASSERT_TRUE(returned);
        EXPECT_NEAR(std::hypot(returned->X - place.X, returned->Y - place.Y, *returned->H - 100), 0, 1e-4);

        // At a height of 0 it would lie 100 m away.
        EXPECT_EQ(ChangeSystem(there, {place.X, place.Y, {}}).error(), "brak wysokości");
        EXPECT_EQ(ChangeSystem(back, {geocentric->X, geocentric->Y, {}}).error(), "brak współrzędnej Z");

        // Between levels, not ellipsoids: "heights stay" would part the points by 30 m.
        SystemChange levels = there;
        const auto Z = [&](double dH) { return levels.dH = dH, *ChangeSystem(levels, {place.X, place.Y, 100})->H; };
        // Raising a point moves Z by the rise times the sine of the latitude, here 0.17 * 0.779,
        // about 0.132. A dH of 0 treated differently from a small one would show as a jump.
        EXPECT_NEAR(Z(0.17) - Z(0), 0.17 * std::sin(51.2 * std::numbers::pi / 180), 1e-4);
    }
}

TEST(SystemChange, PackedDegreesKeepTheirPlace) {
    // Here 52° 07' 30.25" is packed as 52.073025, and half a degree, 30 minutes, as 52.30. The
    // sign covers the whole number, so -0.25 becomes -0.15.
    EXPECT_DOUBLE_EQ(PackedDegrees(false, 52 + 7 / 60.0 + 30.25 / 3600), 52.073025);
    EXPECT_DOUBLE_EQ(PackedDegrees(false, 52.5), 52.30);
    EXPECT_DOUBLE_EQ(PackedDegrees(false, -0.25), -0.15);
    // 23.99999999999 lies just below a whole degree and 49.016666666667 at a whole minute, where a
    // digit cut off wrongly could cost a full unit.
    for (const double degrees : {14.123456789, 21.0, 23.99999999999, 49.016666666667})
        EXPECT_NEAR(BLAngleToRad(false, PackedDegrees(false, degrees)).Degrees(), degrees, 5e-9);
}

TEST(PointLines, EachKindIsRead) {
    // X is the latitude even though BlhDeg lines give the longitude first. A comma separates
    // fields in "21.0, 52.5" but marks decimals in "21,25;52,5". 07.5 minutes are 07' 30", packed
    // as 52.0730, and W makes the longitude negative. With decimal set, 52 30 0 comes out as 52.5.
    const struct {
        const char* name;
        PointLines kind;
        const char* text;
        bool decimal;
        const char* nr;
        double X, Y;
        std::optional<double> H;
    } cases[] = {
        {"plane", PointLines::Xyh, "12 100.25 200.5 101.5", false, "12", 100.25, 200.5, 101.5},
        {"plane, other marks", PointLines::Xyh, "12;100.25;200.5", false, "12", 100.25, 200.5, {}},
        {"geocentric", PointLines::Xyz, "12 3652774,1 1402168,4 5019950,7", false, "12", 3652774.1, 1402168.4,
         5019950.7},
        {"seconds", PointLines::BlhDms, "12 52 07 30.25 21 00 12.5 101", false, "12", 52.073025, 21.00125, 101},
        {"seconds with a comma",
         PointLines::BlhDms,
         "12\t52 07 30,25 21 00 12,5",
         false,
         "12",
         52.073025,
         21.00125,
         {}},
        {"one digit", PointLines::BlhDms, "12 52 7 3.5 21 0 1.25 9", false, "12", 52.070350, 21.000125, 9},
        {"for decimal degrees", PointLines::BlhDms, "12 52 30 0 21 45 0", true, "12", 52.5, 21.75, {}},
        {"degrees", PointLines::BlhDeg, "x, 21.0, 52.5, 100", false, "", 52.30, 21.00, 100},
        {"degrees as they are", PointLines::BlhDeg, "x 21.25 52.5", true, "", 52.5, 21.25, {}},
        {"degrees, decimal commas", PointLines::BlhDeg, "x;21,25;52,5;100", true, "", 52.5, 21.25, 100},
        {"plane, decimal commas", PointLines::Xyh, "1;1234,56;2345,67;210,5", false, "1", 1234.56, 2345.67, 210.5},
        {"decimal minutes", PointLines::GpsuDmm, "H  heading\r\nT N52°07.5' E021°00.25' 101.1", false, "", 52.0730,
         21.0015, 101.1},
        {"decimal minutes, blanks",
         PointLines::GpsuDmm,
         "T N52 07.5 W021 00.25",
         true,
         "",
         52.125,
         -21.0041666666667,
         {}},
    };
    for (const auto& c : cases) {
        const auto points = ReadPointLines(c.kind, platform::TextReader(QString::fromUtf8(c.text)), c.decimal);
        // Exactly one point, so the heading line in the GpsuDmm text has to be skipped.
        ASSERT_TRUE(points && points->size() == 1) << c.name;
        const LinePoint& point = points->front();
        EXPECT_EQ(point.Nr.toStdString(), c.nr) << c.name;
        EXPECT_NEAR(point.X, c.X, 1e-10) << c.name;
        EXPECT_NEAR(point.Y, c.Y, 1e-10) << c.name;
        EXPECT_EQ(point.H, c.H) << c.name;
    }
}

TEST(PointLines, ALineThatCantBeReadIsNamed) {
    // The bad line is the third, as the blank one before it counts. Refused are a letter in place
    // of a number, 60 minutes, and a missing latitude.
    for (const auto& [kind, text] : {std::pair{PointLines::Xyh, "1 2 3 4\n\n2 x 3"},
                                     {PointLines::BlhDms, "1 52 7 30 21 0 0\n\n2 52 60 30 21 0 0"},
                                     {PointLines::BlhDeg, "a 21 52\n\nb 21"}}) {
        const auto points = ReadPointLines(kind, platform::TextReader(QString::fromUtf8(text)), false);
        ASSERT_FALSE(points) << text;
        EXPECT_EQ(points.error().line, 3) << text;
    }
}

TEST(Geonet, PolynomialsAreReadAndEvaluated) {
    // Source centre, target centre and scale come before three pairs of coefficients, from the
    // constant to the square; a scale of 1 and three more pairs follow for the way back. Of the
    // title the first word is kept, and the word after the centre is passed over.
    const auto read =
        GeonetPolynomials::ReadGeonetFile(platform::TextReader(QStringLiteral("Lokalny układ\n0\n2\n"
                                                                              "1000 2000 centre\n10 20\n0,01\n"
                                                                              "0 1\n100 0\n2 1\n"
                                                                              "1\n5 0\n0 1\n0 0\n")));
    ASSERT_TRUE(read) << read.error().Message().toStdString();
    EXPECT_EQ(read->GeonetDescription(), "Lokalny");
    // z = 1 + 2i: i + 100z + (2 + i)z² = i + 100 + 200i - 10 + 5i
    const PointXY there = read->GeonetForward({1100, 2200});
    // z comes from (1100 - 1000) * 0.01 and (2200 - 2000) * 0.01, and the sum 90 + 206i is added
    // to the target centre.
    EXPECT_NEAR(there.X, 10 + 90, 1e-9);
    EXPECT_NEAR(there.Y, 20 + 206, 1e-9);
    // The way back has coefficients of its own, so this point isn't the one above returning: 5 +
    // 3i - 4 = 1 + 3i is added to the source centre.
    const PointXY back = read->GeonetInverse({13, 24});  // 5 + i(3 + 4i)
    EXPECT_NEAR(back.X, 1000 + 1, 1e-9);
    EXPECT_NEAR(back.Y, 2000 + 3, 1e-9);

    const auto cut = GeonetPolynomials::ReadGeonetFile(platform::TextReader(QStringLiteral("Lokalny\n0\n2\n1 2\n")));
    ASSERT_FALSE(cut);
    EXPECT_EQ(cut.error().line, 5);
}
