#include "COMMON/GisCommons/transform/Transformation.h"

#include <gtest/gtest.h>
#include <proj.h>

#include <QDir>
#include <QTemporaryDir>

#include "COMMON/GisCommons/transform/ProjLibrary.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/text/TextFile.h"

using namespace gis;
using namespace Qt::StringLiterals;

namespace {

const QString k1992 =
    u"+proj=tmerc +lat_0=0 +lon_0=19 +k=0.9993 +x_0=500000 +y_0=-5300000 +ellps=GRS80 +towgs84=0,0,0,0,0,0,0 +units=m "
    u"+no_defs"_s;

// A user with systems of his own.
class Transformations : public testing::Test {
protected:
    Transformations() {
        qputenv("XDG_CONFIG_HOME", folder.path().toUtf8());
        platform::SetProgramFolder(folder.path());
        QDir(folder.path()).mkpath(u"Halvane/Projections/Grids"_s);
    }
    ~Transformations() override {
        platform::SetProgramFolder({});
        qunsetenv("XDG_CONFIG_HOME");
    }

    void Systems(std::initializer_list<misc::TProjectionData> systems) const {
        misc::ProjectionsFile file;
        for (const auto& data : systems) file.Entries.push_back({data, {}});
        ASSERT_TRUE(file.Write(folder.filePath(u"Halvane/Projections/Projections.csv"_s)));
    }
    void Grid(const QString& name, const QByteArray& text) const {
        ASSERT_TRUE(platform::WriteFile(folder.filePath(u"Halvane/Projections/Grids/"_s + name), text));
    }

    QTemporaryDir folder;
    platform::ScriptedPrompts prompts;
    std::optional<Transformation> way;
};

void ExpectNear(const std::expected<PlaneXY, GeoError>& point, double X, double Y, double within,
                const std::string& what) {
    ASSERT_TRUE(point) << what;
    EXPECT_NEAR(double(point->X), X, within) << what;
    EXPECT_NEAR(double(point->Y), Y, within) << what;
}

constexpr double kX = 359934.928, kY = 371778.988;            // one point in 1992 …
constexpr double kX2000 = 5662196.508, kY2000 = 6441748.488;  // … and in 2000

}  // namespace

TEST_F(Transformations, TheLibraryProvesItself) {
    ProjSelfTest();
    EXPECT_EQ(prompts.Told(), QStringList(u"0\n371778.988 359934.928\n371778.988 359934.928"_s));
}

// Built-in or from the database, on either side: the same point.
TEST_F(Transformations, AllKindsOfSystemsMeet) {
    Systems({{.Name = u"mój 1992"_s, .Proj4definition = k1992},
             {.Name = u"z kodem"_s, .Proj4definition = u"+init=epsg:2180"_s}});
    const struct {
        QString source, target;
        double X, Y, toX, toY;
    } cases[] = {{u"2000/6"_s, u"1992"_s, kX2000, kY2000, kX, kY},
                 {u"2000/6"_s, u"mój 1992"_s, kX2000, kY2000, kX, kY},
                 {u"mój 1992"_s, u"2000/6"_s, kX, kY, kX2000, kY2000},
                 {u"mój 1992"_s, u"mój 1992"_s, kX, kY, kX, kY},
                 {u"z kodem"_s, u"mój 1992"_s, kX, kY, kX, kY}};
    for (const auto& c : cases) {
        const std::string name = (c.source + u" > "_s + c.target).toStdString();
        way = Transformation::Between(c.source, c.target);
        ASSERT_TRUE(way) << name;
        ExpectNear(way->SourceToTarget(c.X, c.Y), c.toX, c.toY, 0.001, name);
        const auto place = way->SourceToGeographic(c.X, c.Y);
        ASSERT_TRUE(place) << name;
        ExpectNear(way->GeographicToTarget(double(place->Lat), double(place->Lon)), c.toX, c.toY, 0.001, name);

        const double kNaN = std::numeric_limits<double>::quiet_NaN();
        const MapPoint points[] = {{c.X, c.Y}, {kNaN, 1}, {c.X + 100, c.Y}};
        GeoPoint places[3];
        MapPoint there[3];
        EXPECT_EQ(way->SourceToGeographic(points, places), 1) << name;
        EXPECT_NEAR(places[0].latitude, double(place->Lat), 1e-10) << name;
        EXPECT_EQ(way->GeographicToTarget(places, there), 1) << name;
        EXPECT_NEAR(there[0].Y, c.toY, 0.001) << name;
        EXPECT_TRUE(std::isnan(there[1].X)) << name;
        EXPECT_NEAR(there[2].X - there[0].X, 100, 1) << name;
    }
}

TEST_F(Transformations, WhatCantBePreparedConvertsNothing) {
    Systems({{.Name = u"zły"_s, .Proj4definition = u"+proj=nonsense"_s},
             {.Name = u"bez gridu"_s, .Proj4definition = u"+proj=longlat +ellps=krass +nadgrids=brak.gsb +no_defs"_s}});
    way = Transformation::Between(u"1992"_s, u"1992"_s);
    ASSERT_TRUE(way);
    for (const QString& name : {u""_s, u"nieznany"_s, u"zły"_s, u"bez gridu"_s}) {
        EXPECT_FALSE(Transformation::Between(u"1992"_s, name)) << name.toStdString();
    }
    const QStringList told = prompts.Told();
    ASSERT_EQ(told.size(), 2);
    EXPECT_TRUE(told[0].startsWith(u"zły: "_s)) << told[0].toStdString();
    // A file of that name that is no grid.
    Grid(u"brak.gsb"_s, "nothing");
    EXPECT_FALSE(Transformation::Between(u"1992"_s, u"bez gridu"_s));
    EXPECT_EQ(prompts.Told().size(), 1);
}

// A datum of its own: the official way of the German register.
TEST_F(Transformations, DatumsAreShifted) {
    Systems({{.Name = u"DHDN"_s,
              .Proj4definition = u"+proj=tmerc +lat_0=0 +lon_0=12 +k=1 +x_0=4500000 +y_0=0 +ellps=bessel "
                                 u"+towgs84=598.1,73.7,418.2,0.202,0.045,-2.455,6.7 +units=m +no_defs"_s},
             {.Name = u"Google"_s,
              .Proj4definition =
                  misc::TProjectionsManager::The().GetProjectionDataByName(u"Google Projection"_s).Proj4definition}});
    way = Transformation::Between(u"DHDN"_s, u"Google"_s);
    ASSERT_TRUE(way);
    PJ* official = proj_create(PJ_DEFAULT_CTX,
                               "+proj=pipeline +step +inv +proj=tmerc +lon_0=12 +x_0=4500000 +ellps=bessel "
                               "+step +proj=push +v_3 +step +proj=cart +ellps=bessel +step +proj=helmert +x=598.1 "
                               "+y=73.7 +z=418.2 +rx=0.202 +ry=0.045 +rz=-2.455 +s=6.7 +convention=position_vector "
                               "+step +inv +proj=cart +ellps=WGS84 +step +proj=pop +v_3");
    const PJ_COORD expected = proj_trans(official, PJ_FWD, proj_coord(4550000, 5400000, 0, 0));
    proj_destroy(official);
    const auto place = way->SourceToGeographic(5400000, 4550000);
    ASSERT_TRUE(place);
    EXPECT_NEAR(double(place->Lat), proj_todeg(expected.lp.phi), 1e-9);
    EXPECT_NEAR(double(place->Lon), proj_todeg(expected.lp.lam), 1e-9);
    // The map of the world is drawn on a sphere: 6378137 m for each radian of longitude.
    ExpectNear(way->GeographicToTarget(0, 19), 0, 6378137 * proj_torad(19), 1e-3, "Google");
}

TEST_F(Transformations, LocalSystemsHaveTheirPolynomials) {
    const QString toMap = u"1,359000,371000,359100,371200,5,7,1,0"_s,
                  fromMap = u"1,359105,371207,359000,371000,0,0,1,0"_s;
    const misc::TProjectionData local{.Name = u"budowa"_s, .Proj4definition = k1992};
    auto with = [&](const QString& name, const QString& parameters) {
        misc::TProjectionData data = local;
        data.Name = name;
        data.CustomParams = parameters;
        return data;
    };
    Systems({with(u"budowa"_s, u"localtrans=x,2,"_s + toMap + u","_s + fromMap + u";"_s),
             with(u"za długa"_s, u"localtrans=x,2,"_s + toMap + u","_s + fromMap + u",1;"_s),
             with(u"za krótka"_s, u"localtrans=x,2,"_s + toMap + u","_s + fromMap.chopped(2) + u";"_s)});
    // 105 m north and 207 m east of the site's own coordinates.
    way = Transformation::Between(u"budowa"_s, u"1992"_s);
    ASSERT_TRUE(way);
    ExpectNear(way->SourceToTarget(kX, kY), kX + 105, kY + 207, 0.001, "to the map");
    way = Transformation::Between(u"1992"_s, u"budowa"_s);
    ASSERT_TRUE(way);
    ExpectNear(way->SourceToTarget(kX + 105, kY + 207), kX, kY, 0.001, "from the map");
    for (const QString& name : {u"za długa"_s, u"za krótka"_s}) {
        way = Transformation::Between(name, u"1992"_s);
        ASSERT_TRUE(way);
        ExpectNear(way->SourceToTarget(kX, kY), kX, kY, 0.001, name.toStdString());
    }
}

TEST_F(Transformations, GridsShiftPoints) {
    const QByteArray header = "371000\n359000\n372000\n360000\n1\n1\n";
    Grid(u"a_dx.grd"_s, header + "0.25 0.25\n0.25 0.25\n");
    Grid(u"a_dy.grd"_s, header + "0.5 0.5\n0.5 0.5\n");
    Grid(u"zly_dx.grd"_s, "not a grid");
    Grid(u"zly_dy.grd"_s, "not a grid");
    Systems({{.Name = u"z gridem"_s, .Proj4definition = k1992, .CustomParams = u"gridshift=1,a_dx.grd;"_s},
             {.Name = u"zły"_s, .Proj4definition = k1992, .CustomParams = u"gridshift=1,zly_dx.grd;"_s}});
    way = Transformation::Between(u"1992"_s, u"z gridem"_s);
    ASSERT_TRUE(way);
    const auto there = way->SourceToTarget(kX, kY);
    ASSERT_TRUE(there);
    EXPECT_NEAR(std::abs(double(there->X) - kX) + std::abs(double(there->Y) - kY), 0.75, 0.001);
    ExpectNear(way->SourceToTarget(kX + 5000, kY), kX + 5000, kY, 0.001, "outside the grid");
    way = Transformation::Between(u"z gridem"_s, u"1992"_s);
    ASSERT_TRUE(way);
    ExpectNear(way->SourceToTarget(double(there->X), double(there->Y)), kX, kY, 0.001, "back");
    EXPECT_FALSE(Transformation::Between(u"zły"_s, u"1992"_s));
    EXPECT_EQ(prompts.Told().size(), 1);
}
