#include "COMMON/GisCommons/geodesy/GridShift.h"

#include <gtest/gtest.h>
#include <proj.h>

#include <QFile>
#include <QTemporaryDir>
#include <limits>

#include "PLATFORM/testing/Print.h"

using namespace gis;
using namespace Qt::StringLiterals;

namespace {

// Nodes every 100 m along B (3 cells) and 50 m along L (2 cells) from (1000, 2000).
class TextGrid : public testing::Test {
protected:
    template <class Function>
    void Write(const QString& name, Function value, const char* header = "1000\n2000\n1300\n2100\n2\n3\n") {
        QFile file(fFolder.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(header);
        for (int row = 0; row <= 3; ++row)
            for (int column = 0; column <= 2; ++column)
                file.write(QByteArray::number(value(1000 + 100 * row, 2000 + 50 * column), 'f', 5) + "\r\n");
    }
    auto Open(const QString& name) const { return TGridShift::Create(fFolder.filePath(name)); }

    QTemporaryDir fFolder;
};

double X(double B, double L) { return 0.001 * (B - 1000) + 0.002 * (L - 2000) + 1e-5 * (B - 1000) * (L - 2000); }
double Y(double B, double L) { return -0.5 - 0.003 * (B - 1000) + 0.004 * (L - 2000); }

}  // namespace

// Such a surface is what the grid must give between its nodes, on both sides of every cell's border.
TEST_F(TextGrid, InterpolatesBetweenItsNodes) {
    Write(u"a_dx.grd"_s, X);
    Write(u"a_dy.grd"_s, Y);
    const auto grid = Open(u"a_dx.grd"_s);
    ASSERT_TRUE(grid);
    EXPECT_EQ(grid->Rows, 3);
    EXPECT_EQ(grid->Cols, 2);
    for (const double B : {1000.0, 1030.0, 1099.999, 1100.001, 1299.0})
        for (const double L : {2000.0, 2011.0, 2049.999, 2050.001, 2099.0}) {
            double b = B, l = L;
            ASSERT_TRUE(grid->AddShift(b, l));
            EXPECT_NEAR(b - B, Y(B, L), 1e-9) << B << " " << L;
            EXPECT_NEAR(l - L, X(B, L), 1e-9) << B << " " << L;
            b = B, l = L;
            ASSERT_TRUE(grid->SubstractShift(b, l));
            EXPECT_NEAR(b - B, -Y(B, L), 1e-9) << B << " " << L;
        }
}

TEST_F(TextGrid, PointsOutsideStayWhereTheyAre) {
    Write(u"a_dx.grd"_s, X);
    Write(u"a_dy.grd"_s, Y);
    const auto grid = Open(u"a_dx.grd"_s);
    constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
    for (auto [b, l] : {std::pair(1300.0, 2050.0), {1100.0, 2100.0}, {800.0, 2050.0}, {1e20, 2050.0}, {1100.0, kNaN}}) {
        const double before = b;
        EXPECT_FALSE(grid->AddShift(b, l)) << b << " " << l;
        EXPECT_EQ(b, before);
    }
    double b = 1100, l = 2050;
    EXPECT_FALSE(Open(u"a_dx.txt"_s)->AddShift(b, l));
}

TEST_F(TextGrid, DigitsAndDamage) {
    const auto constant = [](double value) { return [value](double, double) { return value; }; };
    Write(u"single.grd"_s, constant(0.12345));  // serves as both files
    EXPECT_DOUBLE_EQ(Open(u"single.grd"_s)->GetShift(1100, 2050)->dx, 0.1234);
    Write(u"single.grd"_s, constant(-0.0003));
    EXPECT_DOUBLE_EQ(Open(u"single.grd"_s)->GetShift(1100, 2050)->dy, -0.0003);

    Write(u"lone_dx.grd"_s, X);
    EXPECT_FALSE(Open(u"lone_dx.grd"_s)->GetShift(1100, 2050));
    Write(u"big.grd"_s, constant(300000));
    EXPECT_EQ(Open(u"big.grd"_s).error().line, 7);
    Write(u"short.grd"_s, X, "1000\n2000\n1300\n2100\n2\n4\n");
    EXPECT_FALSE(Open(u"short.grd"_s));
    Write(u"empty.grd"_s, X, "1000\n2000\n1000\n2100\n2\n3\n");
    EXPECT_EQ(Open(u"empty.grd"_s).error().line, 6);
    EXPECT_FALSE(Open(u"none.gsb"_s));
}

// The grid that PROJ brings along for Germany, used as part of a coordinate system.
TEST(Ntv2Grid, AgreesWithProj) {
    QTemporaryDir folder;
    const QString path = folder.filePath(u"siatka \"próbna\".GSB"_s);
    ASSERT_TRUE(QFile::copy(u"/usr/share/proj/BETA2007.gsb"_s, path));
    const auto grid = TGridShift::Create(path);
    ASSERT_TRUE(grid) << grid.error().Message().toStdString();

    PJ* const expected =
        proj_create_crs_to_crs(PJ_DEFAULT_CTX, "+proj=longlat +ellps=GRS80 +towgs84=0,0,0,0,0,0,0 +no_defs +type=crs",
                               "+proj=longlat +ellps=GRS80 +nadgrids=BETA2007.gsb +no_defs +type=crs", nullptr);
    ASSERT_TRUE(expected);
    const PJ_COORD moved = proj_trans(expected, PJ_FWD, proj_coord(13.4, 52.5, 0, 0));
    proj_destroy(expected);

    double longitude = proj_torad(13.4), latitude = proj_torad(52.5);
    ASSERT_TRUE(grid->AddShift(longitude, latitude));
    EXPECT_NEAR(proj_todeg(longitude), moved.xy.x, 1e-10);
    EXPECT_NEAR(proj_todeg(latitude), moved.xy.y, 1e-10);
    EXPECT_GT(std::abs(proj_todeg(longitude) - 13.4), 1e-4);

    longitude = proj_torad(100);
    EXPECT_FALSE(grid->AddShift(longitude, latitude));
}
