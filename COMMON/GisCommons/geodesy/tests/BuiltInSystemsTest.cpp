#include "COMMON/GisCommons/geodesy/BuiltInSystems.h"

#include <gtest/gtest.h>
#include <proj.h>

#include <QFile>
#include <QTemporaryDir>
#include <limits>
#include <random>

#include "COMMON/GisCommons/geodesy/Corrections1965.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

using namespace gis;
using namespace Qt::StringLiterals;

namespace {

double Distance(const PlaneXY& a, const PlaneXY& b) { return double(std::hypot(a.X - b.X, a.Y - b.Y)); }

// A program folder of its own, at first without coefficients for 1965.
class InProgramFolder : public testing::Test {
protected:
    InProgramFolder() {
        platform::SetProgramFolder(fFolder.path());
        Reload1965Corrections();
    }
    ~InProgramFolder() override { platform::SetProgramFolder({}); }

    // Terms that shift by the distance between the two centres of a zone, and two more that bend the map a little.
    // `spoil` may change a line or leave it out.
    void WriteCorrections(std::function<QString(const QString&)> spoil = {}) {
        constexpr double kScale[] = {3.16701285208058e-6, 3.66728860991941e-6, 3.76506426727652e-6, 3.38504778871894e-6,
                                     4.68604484483043e-6, 3.16700906695084e-6, 3.66728281183833e-6, 3.76507921820784e-6,
                                     3.38505646756076e-6, 4.6860488749539e-6};
        QFile file(fFolder.filePath(u"kor1965.txt"_s));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        for (int set = 0; set < 10; ++set) {
            const int direction = set / 5 + 1, zone = set % 5 + 1, degree = zone == 5 ? 12 : 16;
            const double sign = direction == 1 ? 1 : -1;
            for (int i = 0; i <= degree; ++i)
                for (int j = 0; i + j <= degree; ++j) {
                    double a = 0, b = 0;
                    if (i == 1 && j == 0) a = 1 / kScale[set];
                    if (i == 0 && j == 1) b = 1 / kScale[set];
                    if (i == 2 && j == 1) a = sign * 0.5;
                    if (i == 0 && j == 3) b = sign * -0.25;
                    QString line = u"%1 %2 %3 %4 %5 %6\n"_s.arg(direction)
                                       .arg(zone)
                                       .arg(i)
                                       .arg(j)
                                       .arg(a, 0, 'g', 17)
                                       .arg(b, 0, 'g', 17);
                    file.write((spoil ? spoil(line) : line).toLatin1());
                }
        }
        file.close();
        Reload1965Corrections();
    }

    QTemporaryDir fFolder;
    platform::ScriptedPrompts fPrompts;
};

BuiltInSystem System(const QString& name, bool corrected = true) {
    return BuiltInSystem::Find(name, corrected).value();
}

using BuiltInSystems = InProgramFolder;
using Corrections = InProgramFolder;

}  // namespace

TEST_F(BuiltInSystems, NamesOfSystems) {
    const struct {
        const char* name;
        bool builtIn, loads;
    } cases[] = {{"2000/5", true, true},
                 {"1992 ETRF89", true, true},
                 {"GUGiK-80", true, true},
                 {"1942/21(6)", true, true},
                 {"WGS 84 / UTM zone 34N", false, true},
                 {"WGS 84 / UTM zone 77N", false, false},
                 {"2000/9", false, false},
                 {"gugik-80", false, false},
                 {"", false, false}};
    for (const auto& c : cases) {
        EXPECT_EQ(IsBuiltInSystemName(QString::fromLatin1(c.name)), c.builtIn) << c.name;
        EXPECT_EQ(BuiltInSystem::Find(QString::fromLatin1(c.name), true).has_value(), c.loads) << c.name;
    }
}

TEST_F(BuiltInSystems, KnownPoints) {
    const BuiltInSystem zone6 = System(u"2000/6"_s);
    const auto point = zone6.ConvertTo(System(u"1992"_s), 5662196.508, 6441748.488);
    ASSERT_TRUE(point);
    EXPECT_LT(Distance(*point, {359934.928L, 371778.988L}), 0.001);
    const auto place = zone6.ToWgs84(5662196.508, 6441748.488);
    ASSERT_TRUE(place);
    EXPECT_NEAR(double(place->Lat), 51.09, 0.01);
    EXPECT_NEAR(double(place->Lon), 17.17, 0.01);

    EXPECT_EQ(double(System(u"WGS 84 / UTM zone 34N"_s).FromWgs84(0, 21)->Y), 500000);
    EXPECT_EQ(double(System(u"WGS 84 / UTM zone 34N"_s).FromWgs84(0, 21)->X), 0);
    EXPECT_EQ(double(System(u"WGS 84 / UTM zone 34S"_s).FromWgs84(0, 21)->X), 1e7);

    const auto moved = zone6.ConvertTo(System(u"2000/6 ETRF89"_s), 5662196.508, 6441748.488);
    const double shift = Distance(moved.value(), {5662196.508L, 6441748.488L});
    EXPECT_GT(shift, 0.01);
    EXPECT_LT(shift, 0.5);
}

TEST_F(BuiltInSystems, UtmAgreesWithProj) {
    const BuiltInSystem utm = System(u"WGS 84 / UTM zone 34N"_s);
    PJ* const proj = proj_create(PJ_DEFAULT_CTX, "+proj=utm +zone=34 +ellps=WGS84");
    std::mt19937 random(3);
    std::uniform_real_distribution<double> latitude(49, 55), longitude(18, 24);
    for (int i = 0; i < 10000; ++i) {
        const double lat = latitude(random), lon = longitude(random);
        const PJ_COORD expected = proj_trans(proj, PJ_FWD, proj_coord(proj_torad(lon), proj_torad(lat), 0, 0));
        const PlaneXY map = utm.FromWgs84(lat, lon).value();
        ASSERT_LT(Distance(map, {expected.xy.y, expected.xy.x}), 0.001);
    }
    proj_destroy(proj);
}

// A point near the corner of four zones goes from every system to every other and back, and through WGS 84.
TEST_F(BuiltInSystems, EveryWayBackCloses) {
    const QString names[] = {u"2000/6"_s,
                             u"2000/7 ETRF89"_s,
                             u"1992"_s,
                             u"1992 ETRF89"_s,
                             u"1965/1"_s,
                             u"1965/2"_s,
                             u"1965/3"_s,
                             u"1965/4"_s,
                             u"1965/5"_s,
                             u"GUGiK-80"_s,
                             u"1942/18"_s,
                             u"1942/21(6)"_s,
                             u"WGS 84 / UTM zone 34N"_s};
    for (const QString& from : names)
        for (const QString& to : names) {
            const BuiltInSystem here = System(from, false), other = System(to, false);
            const PlaneXY start = here.FromWgs84(51.7, 19.4).value();
            const PlaneXY there = here.ConvertTo(other, double(start.X), double(start.Y)).value();
            const PlaneXY back = other.ConvertTo(here, double(there.X), double(there.Y)).value();
            EXPECT_LT(Distance(back, start), 1e-5) << from.toStdString() << " - " << to.toStdString();
            const GeographicDegrees place = other.ToWgs84(double(there.X), double(there.Y)).value();
            EXPECT_NEAR(double(place.Lat), 51.7, 1e-10) << to.toStdString();
            EXPECT_NEAR(double(place.Lon), 19.4, 1e-10) << to.toStdString();
        }
}

TEST_F(BuiltInSystems, ImpossiblePointsAreRefused) {
    const BuiltInSystem source = System(u"1965/3"_s, false), target = System(u"2000/6"_s, false);
    for (const double wrong : {std::numeric_limits<double>::quiet_NaN(), 1.0e20, 0.0}) {
        EXPECT_FALSE(source.ConvertTo(target, wrong, 3501000));
        EXPECT_FALSE(source.ToWgs84(wrong, wrong));
    }
    EXPECT_FALSE(target.FromWgs84(95, 18));
}

TEST_F(Corrections, AreAppliedOnTheSideOfTheSystem1965) {
    WriteCorrections();
    const PlaneXY formula{5517488.50603L + 0.5L / 3.16701285208058e-6L, 4598889.1111L - 0.4L / 3.16701285208058e-6L};
    const PlaneXY stored = Apply1965Correction(formula, 1, Direction1965::FormulaToStored).value();
    EXPECT_NEAR(double(stored.X - formula.X), 0.02555 + 0.5 * 0.25 * -0.4, 1e-6);
    EXPECT_NEAR(double(stored.Y - formula.Y), 0.03058 + -0.25 * -0.064, 1e-6);

    for (const bool corrected : {false, true}) {
        const BuiltInSystem old = System(u"1965/1"_s, corrected), present = System(u"1992"_s, corrected);
        const PlaneXY& given = corrected ? stored : formula;
        const PlaneXY map = old.ConvertTo(present, double(given.X), double(given.Y)).value();
        EXPECT_LT(Distance(present.ConvertTo(old, double(map.X), double(map.Y)).value(), given), 1e-5);
    }
    EXPECT_FALSE(Apply1965Correction({0, 0}, 1, Direction1965::StoredToFormula));
    EXPECT_FALSE(Apply1965Correction(formula, 6, Direction1965::StoredToFormula));
}

TEST_F(Corrections, TheUserIsToldOnceThatTheyAreMissing) {
    const BuiltInSystem target = System(u"1992"_s);
    const PlaneXY plain = System(u"1965/1"_s, false).ConvertTo(target, 5517488, 4598889).value();
    EXPECT_EQ(fPrompts.Told(), QStringList());

    const BuiltInSystem source = System(u"1965/1"_s);
    {
        struct : platform::ScriptedPrompts {
            bool IsSilent() const override { return true; }
        } unheard;
        source.ConvertTo(target, 5517488, 4598889).value();
        EXPECT_EQ(unheard.Told().size(), 1);
    }
    platform::Prompts::Use(&fPrompts);
    EXPECT_EQ(Distance(source.ConvertTo(target, 5517488, 4598889).value(), plain), 0);
    const QStringList told = fPrompts.Told();
    ASSERT_EQ(told.size(), 1);
    EXPECT_TRUE(told[0].startsWith(u"Współrzędne w układzie 1965 są liczone bez poprawek"_s)) << told[0].toStdString();
    source.ConvertTo(target, 5517488, 4598889).value();
    EXPECT_EQ(fPrompts.Told(), QStringList());
}

TEST_F(Corrections, DamagedFilesAreRefused) {
    const struct {
        const char* name;
        QString from, to, message;
    } cases[] = {{"a term is missing", u"1 2 0 3 0 -0.25\n"_s, u""_s, u"Linia 157: brak wyrazu 1 2 0 3"_s},
                 {"no number", u"1 1 0 1 0"_s, u"1 1 0 1 O"_s, u"Linia 2, pole 5"_s},
                 {"a digit too much", u"2 4 0 2 0 0"_s, u"2 4 0 2 0 3"_s, u"strefy 4"_s}};
    for (const auto& c : cases) {
        WriteCorrections([&](QString line) { return line.replace(c.from, c.to); });
        const auto read = Corrections1965::Read(fFolder.filePath(u"kor1965.txt"_s));
        ASSERT_FALSE(read) << c.name;
        EXPECT_TRUE(read.error().Message().contains(c.message)) << read.error().Message().toStdString();
    }
}
