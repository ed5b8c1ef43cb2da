// Stations that others have worked out and published.
#include "APPS/Fieldor/stations/tests/StationJob.h"

using namespace fieldor;

namespace {

constexpr auto kPicket = StationTask::kPicket, kReference = StationTask::kReference;

struct PublishedStation : StationJob {
    PublishedStation() { session.Setup().kolizja = kOverwrite; }
    Punkt Point(const QString& nr) {
        Punkt point;
        EXPECT_TRUE(session.Points().FindPkt(nr, point)) << nr.toStdString();
        return point;
    }
    void ClearRows() {
        for (rows.First(); rows.Count() > 0;) rows.Delete();
    }
};

double Degrees(int d, int m, int s) { return d + m / 60.0 + s / 3600.0; }

// As the job's angle unit has it. Whole seconds only.
double InUnit(int jk, double degrees) {
    if (jk == 1) return degrees / 0.9;
    if (jk == 2) return degrees;
    if (jk == 3) return degrees * std::numbers::pi / 180;
    const long seconds = std::lround(degrees * 3600);
    return double(seconds / 3600) + double(seconds / 60 % 60) / 100 + double(seconds % 60) / 10000;
}

}  // namespace

// Jerry Mahun, "Solution: Trig Leveling", problem 1
// (jerrymahun.com/index.php/home/open-access/181-elevations-chap-c-4); his feet are taken as metres. He gives elevation
// angles in degrees. The other units, zenith angles and face two are the same sights written differently, and must give
// his results too.
TEST_F(PublishedStation, SlopesGiveDistancesAndHeightsHoweverTheyWereRead) {
    const struct {
        const char* nr;
        double direction, elevation, slope, level, H;
    } sights[] = {{"101", 0, Degrees(4, 24, 10), 145.25, 144.82, 756.31},
                  {"102", Degrees(39, 56, 15), -Degrees(6, 0, 25), 89.32, 88.83, 735.81},
                  {"103", Degrees(79, 5, 45), -Degrees(2, 58, 30), 118.95, 118.79, 738.99}};
    const Punkt at{"1", 1000, 2000, 745.39};
    AddPoints({at, {"N", 1500, 2000}});
    Set(station, {{u"F1", 5.41}});
    for (const int jk : {0, 1, 2, 3})
        for (const bool fromHorizon : {true, false})
            for (const bool faceTwo : {false, true}) {
                SCOPED_TRACE(testing::Message() << "unit " << jk << ", horizon " << fromHorizon << ", two " << faceTwo);
                session.Setup().jk = jk;
                session.Setup().m0v = fromHorizon;
                session.Database().Execute("delete from POINTS where Nr like '10_'");
                ClearRows();
                Add(kReference, "N", {{u"F1", 0}});
                for (const auto& s : sights) {
                    const double inOne = fromHorizon ? s.elevation : 90 - s.elevation;
                    const double vertical = faceTwo ? (fromHorizon ? 180 : 360) - inOne : inOne;
                    Add(kPicket, s.nr,
                        {{u"F1", InUnit(jk, s.direction + (faceTwo ? 180 : 0))},
                         {u"F2", s.slope},
                         {u"F3", InUnit(jk, vertical)},
                         {u"F4", 5.64}});
                }
                ComputePicketCoordinates(task, kPicket, Consent::None);
                for (const auto& s : sights) {
                    const Punkt p = Point(s.nr);
                    EXPECT_NEAR(std::hypot(p.X - at.X, p.Y - at.Y), s.level, 0.005);
                    EXPECT_NEAR(std::atan2(p.Y - at.Y, p.X - at.X) * 180 / std::numbers::pi, s.direction, 1e-7);
                    EXPECT_NEAR(p.H, s.H, 0.005);
                }
            }
}

// Jerry Mahun, "Vertical Circle Index" (jerrymahun.com/index.php/home/open-access/44-x-equipment-check-adjustment/
// 199-d-theodolite-tsi?start=8): a circle that reads 66° and 286°, together 8° too little, aims at 70° from the zenith.
TEST_F(PublishedStation, TheIndexErrorLeavesBothFaces) {
    TSetup& setup = session.Setup();
    setup.jk = int(AngleUnit::Dms);
    setup.dm0v = Angle::FromDegrees(-8).Radians();
    for (const double read : {66, 286}) {
        const TargetReading reading{.distance = 100, .vertical = read};
        const double d = *GetHorizontalDistance(setup, reading), dh = *GetObservedHeightDifference(setup, reading);
        EXPECT_NEAR(Angle::FromRadians(std::atan2(d, dh)).Degrees(), 70, 1e-9);
        EXPECT_NEAR(std::hypot(d, dh), 100, 1e-9);
    }
}

// The first station of a solved traverse exercise, "exercice topo" (fr.scribd.com/document/378261873), which names no
// author. Its X points east. It weighs the references by their distances, which moves the constant by 0.1 cc.
TEST_F(PublishedStation, FourReferencesOrientIt) {
    AddPoints({{"1", 10874, 5287.569}});
    const struct {
        Punkt point;
        double direction, orientation;
    } references[] = {{{"R1", 11739.787, 5813.019}, 235.4187, 199.30769},
                      {{"R2", 10378.232, 5866.822}, 345.7583, 199.30768},
                      {{"R3", 11477.031, 3595.159}, 122.4831, 199.30773},
                      {{"R4", 11990.6, 4880.442}, 178.4339, 199.30775}};
    for (const auto& r : references) {
        AddPoints({r.point});
        Add(kReference, r.point.Nr, {{u"F1", r.direction}});
    }
    Add(kPicket, "S2", {{u"F1", 266.4823}, {u"F2", 563.519}});
    EXPECT_NEAR(OrientStation(task, {.asks = false, .verbose = false})->Orient.Gon(), 199.307716, 0.00002);
    const auto deviations = ReferenceDeviations(task);
    ASSERT_EQ(deviations.size(), 4);
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(deviations[i].angle->Gon(), references[i].orientation - references[0].orientation, 0.00001);
    ComputePicketCoordinates(task, kPicket, Consent::None);
    EXPECT_NEAR(Point("S2").X, 11162.453, 0.001);
    EXPECT_NEAR(Point("S2").Y, 5771.665, 0.001);
}

// "Size of Curvature and Refraction Corrections", in feet and with k = 0.14, from the lecture notes "Leveling Theory
// and Trig Leveling" (coursehero.com/file/6257444). Their earth is 0.07 % larger than ours.
TEST_F(PublishedStation, ALevelSightRisesAboveTheEarth) {
    constexpr double kFoot = 0.3048;
    TSetup& setup = session.Setup();
    setup.Refrakcja = true;
    setup.KRefrakcji = 0.14;
    for (const auto& [d, rise] : {std::pair(500, 0.005142), {2000, 0.082273}, {5000, 0.514206}, {10000, 2.056826}})
        EXPECT_NEAR(*GetObservedHeightDifference(setup, {.distance = d * kFoot, .vertical = 100}) / kFoot, rise,
                    rise * 0.001);
}

// Inclined sights a second way, without series: the instrument stands on a sphere, and the ray is an arc of radius
// R / k, whose chord lies below what the circle reads by half the arc's angle.
TEST_F(PublishedStation, InclinedSightsAgreeWithARayAboveASphere) {
    constexpr double R = 6367650;
    TSetup& setup = session.Setup();
    setup.Refrakcja = true;
    for (const auto& [slope, zenith] : {std::pair(300.0, 80.0), {800.0, 95.0}, {1500.0, 102.0}, {800.0, 305.0}}) {
        const double read = Angle::FromGon(zenith > 200 ? 400 - zenith : zenith).Radians();
        const double chord = read + slope * setup.KRefrakcji / R / 2;
        const double rise = std::hypot(R + slope * std::cos(chord), slope * std::sin(chord)) - R;
        EXPECT_NEAR(*GetObservedHeightDifference(setup, {.distance = slope, .vertical = zenith}), rise, 0.0015);
    }
}
