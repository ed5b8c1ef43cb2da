#include <gtest/gtest.h>
#include <proj.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "COMMON/Misc/projections/Countries.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/text/TextFile.h"

using namespace misc;
using namespace Qt::StringLiterals;

namespace {

// A user without a file of his own, and the program with the files that come with it.
class Projections : public testing::Test {
protected:
    Projections() {
        qputenv("XDG_CONFIG_HOME", Path(u"home"_s).toUtf8());
        platform::SetProgramFolder(Path(u"bin"_s));
        for (const QString& file : {u"Projections.csv"_s, u"countries.csv"_s})
            Write(u"bin/"_s + file, Contents(QString::fromUtf8(TEST_DATA) + u"/../program/"_s + file));
    }
    ~Projections() override {
        TLanguage::The().LanguageFile.clear();
        platform::SetProgramFolder({});
        qunsetenv("XDG_CONFIG_HOME");
    }
    QString Path(const QString& name) const { return folder.filePath(name); }
    void Write(const QString& name, const QByteArray& bytes) const {
        QDir(folder.path()).mkpath(QFileInfo(name).path());
        ASSERT_TRUE(platform::WriteFile(Path(name), bytes));
    }
    static QByteArray Contents(const QString& path) {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "unreadable";
    }

    const QString personal = u"home/Halvane/Projections/Projections.csv"_s;
    const QString older = u"home/Norvik/Common/Transf/proj.txt"_s;
    QTemporaryDir folder;
    platform::ScriptedPrompts prompts;
    TProjectionsManager manager;
};

const QByteArray kHeader = "NAME,ENABLED,EPSG,COUNTRIES,NMIN,EMIN,NMAX,EMAX,PROJ4DEF,CUSTOMPARAMS\r\n";

}  // namespace

// Changing one system leaves the rest of the file as it was, to the letter.
TEST_F(Projections, WhatCantBeReadStays) {
    const QByteArray before = kHeader +
                              "; moje układy\r\n"
                              "A,1,2180,\"Polska,Niemcy\",1,2.5,3,4,+proj=longlat,\r\n"
                              "za,krótka\r\n"
                              "\"B \"\"nowy\"\"\",0,0,,0,0,10,10,,\"gridshift=1,b.grd;\"\r\n"
                              "C,1,1,Polska,Niemcy,1,2,3,4,+proj=longlat,\r\n";
    Write(personal, before);
    ASSERT_EQ(manager.Count(), 2);
    EXPECT_EQ(manager[0].CountryNames(), QStringList({u"Polska"_s, u"Niemcy"_s}));
    EXPECT_EQ(manager[1].Name, u"B \"nowy\"");
    EXPECT_EQ(manager[1].GridShiftFileName(), u"b.grd");
    manager.WriteDatabase();
    EXPECT_EQ(Contents(Path(personal)), before);
    manager[0].Enabled = false;
    manager.WriteDatabase();
    EXPECT_EQ(Contents(Path(personal)), QByteArray(before).replace("A,1", "A,0"));
}

TEST_F(Projections, OlderFilesKeepTheirFormat) {
    const QString text =
        u"\"#Mój układ | Polska,Niemcy\" 1 2.5 3 4 2180 \"+proj=tmerc +lon_0=19\" kor65=1;\r\n"
        u"1992 1 2 30 40 0 \"+proj=longlat\" \r\n"_s;
    Write(older, platform::EncodeReplacing(QString(text).replace(u" 1 "_s, u"   1 "_s)));
    ASSERT_EQ(manager.Count(), 2);
    EXPECT_FALSE(manager[0].Enabled);
    EXPECT_EQ(manager[0].Name, u"Mój układ");
    EXPECT_EQ(manager[0].Countries, u"Polska,Niemcy");
    EXPECT_EQ(manager[0].CustomParams, u"kor65=1;");
    EXPECT_EQ(FindProjectionNameByNE(15, 20), u"1992");
    manager.WriteDatabase();
    EXPECT_EQ(platform::Decode(Contents(Path(older))), text);
}

TEST_F(Projections, TheFirstPersonalFileHasTheSystemsOfTheUsersCountry) {
    EXPECT_FALSE(manager.HasPersonalizedProjections());
    TLanguage::The().LanguageFile = u"/opt/Deutsch.lng"_s;
    ASSERT_TRUE(manager.PersonalizeProjections(false));
    EXPECT_TRUE(manager.HasPersonalizedProjections());
    EXPECT_EQ(ProjectionNameFromEPSG(u"25833"_s), u"ETRS89 / UTM zone 33N");
    const QStringList german = manager.CreateNamesList(true);
    EXPECT_TRUE(german.contains(u"ETRS89 / UTM zone 33N"_s) && !german.contains(u"1992"_s));

    manager.DisableAll();
    manager.WriteDatabase();
    EXPECT_TRUE(manager.PersonalizeProjections(false));  // his own choice stays
    EXPECT_FALSE(manager.HasEnabledProjections());
    TLanguage::The().LanguageFile.clear();
    EXPECT_TRUE(manager.PersonalizeProjections(true));
    EXPECT_EQ(FindProjectionNameByNE(5500000, 6500000), u"2000/6");
}

TEST_F(Projections, AFailedPersonalCopyIsReported) {
    Write(u"home/Halvane"_s, "a file where the folder should be");
    EXPECT_FALSE(manager.PersonalizeProjections(true));
    EXPECT_EQ(prompts.Told().size(), 1);

    QFile::remove(Path(u"bin/Projections.csv"_s));
    EXPECT_FALSE(manager.CheckProjectionFiles(true));
    EXPECT_FALSE(manager.PersonalizeProjections(true));
    EXPECT_TRUE(prompts.Told().value(1).startsWith(u"Nie znaleziono definicji"_s));
    EXPECT_EQ(FindProjectionNameByNE(5500000, 6500000), QString());
}

TEST_F(Projections, SystemsAreFound) {
    Write(personal, kHeader +
                        "off,0,1,,0,0,100,100,,\r\n"
                        "first,1,0,Niger,0,0,100,100,,\r\n"
                        "second,1,7,Nigeria,0,0,200,200,,\r\n");
    EXPECT_EQ(FindProjectionNameByNE(50, 50), u"first");
    EXPECT_EQ(FindProjectionNameByNE(100, 50), u"second");  // on the border of the first
    EXPECT_EQ(FindProjectionNameByNE(200, 50), QString());
    EXPECT_EQ(ProjectionNameFromEPSG(u"0"_s), QString());
    EXPECT_EQ(ProjectionNameFromEPSG(u"900913"_s), u"Google Projection");
    EXPECT_EQ(EPSGFromProjectionName(u"second"_s), u"7");
    EXPECT_EQ(EPSGFromProjectionName(u"third"_s), u"0");
    EXPECT_TRUE(manager.GetProjectionDataByName(u"Google Projection"_s).CanUseProj4Only());
    EXPECT_TRUE(manager.EnableProjectionsByCountry(u"Niger"_s, false));
    EXPECT_EQ(manager.CreateNamesList(true), QStringList(u"first"_s));
}

TEST_F(Projections, GridsHavePlainNamesAndComeFromTheServer) {
    const struct {
        const char *definition, *params, *grid;
    } cases[] = {{"+proj=longlat +nadgrids=@null +wktext", "", ""},
                 {"+proj=longlat +nadgrids=pl.gsb +wktext", "", "pl.gsb"},
                 {"+proj=longlat +nadgrids=pl.gsb", "gridshift=1,other.grd;", "pl.gsb"},
                 {"+proj=longlat +nadgrids=@null", "kor65=1;gridshift=1,a_dx.grd;", "a_dx.grd"}};
    for (const auto& c : cases) {
        const TProjectionData data{.Proj4definition = QString::fromLatin1(c.definition),
                                   .CustomParams = QString::fromLatin1(c.params)};
        EXPECT_EQ(data.GridShiftFileName(), QString::fromLatin1(c.grid));
        EXPECT_EQ(data.UsesGridShiftFile(), *c.grid != 0) << c.definition;
    }

    SetExecutablePath(Path(u"bin/Pointra"_s));
    Write(u"bin/Pointra.ini"_s, "");
    TProjectionData data{.Name = u"Mój"_s, .CustomParams = u"gridshift=1,../../bin/a.grd;"_s};
    EXPECT_FALSE(manager.DownloadGridFromServerIfNeeded(data));
    EXPECT_TRUE(prompts.Told().value(0).contains(u"../../bin/a.grd"_s));
    data.CustomParams = u"gridshift=1,a_dx.grd;"_s;
    Write(u"home/Halvane/Projections/Grids/a_dx.grd"_s, "");
    EXPECT_FALSE(manager.DownloadGridFromServerIfNeeded(data));
    EXPECT_TRUE(prompts.Told().value(0).contains(u"a_dy.grd"_s));  // its second half is missing
    AppIniWriteString(u"Internet"_s, u"Server"_s, u"http://127.0.0.1:1"_s);
    prompts.Reply(u"Układ Mój wymaga gridu"_s, platform::Prompts::Answer::No);
    EXPECT_FALSE(manager.DownloadGridFromServerIfNeeded(data));
    Write(u"home/Halvane/Projections/Grids/a_dy.grd"_s, "");
    EXPECT_TRUE(manager.DownloadGridFromServerIfNeeded(data));
    SetExecutablePath({});
}

// The systems that come with the programs say what the official register says of their codes.
TEST_F(Projections, ShippedSystemsAgreeWithTheRegister) {
    PJ_CONTEXT* context = proj_context_create();
    ASSERT_GT(manager.Count(), 30);
    for (int i = 0; i < manager.Count(); ++i) {
        const TProjectionData& data = manager[i];
        const std::string name = data.Name.toStdString();
        PJ* official = proj_create(context, ("EPSG:" + std::to_string(data.EPSGcode)).c_str());
        PJ* ours = proj_create(context, (data.Proj4definition + u" +type=crs"_s).toUtf8().constData());
        ASSERT_TRUE(official && ours) << name;
        // The projections alone: which datum shift serves a country is our choice.
        const auto project = [&](PJ* crs, double latitude, double longitude) {
            PJ* geographic = proj_crs_get_geodetic_crs(context, crs);
            PJ* raw = proj_create_crs_to_crs_from_pj(context, geographic, crs, nullptr, nullptr);
            PJ* way = proj_normalize_for_visualization(context, raw);
            const PJ_COORD point = proj_trans(way, PJ_FWD, proj_coord(longitude, latitude, 0, 0));
            for (PJ* p : {geographic, raw, way}) proj_destroy(p);
            return point.xy;
        };
        double west, south, east, north;
        ASSERT_TRUE(proj_get_area_of_use(context, official, &west, &south, &east, &north, nullptr)) << name;
        const double latitude = std::clamp(52.0, south, north), longitude = std::clamp(19.0, west, east);
        const PJ_XY a = project(official, latitude, longitude), b = project(ours, latitude, longitude);
        EXPECT_NEAR(a.x, b.x, 1e-3) << name;
        EXPECT_NEAR(a.y, b.y, 1e-3) << name;
        for (PJ* p : {official, ours}) proj_destroy(p);
        for (const QString& country : data.CountryNames())
            EXPECT_GE(CountryImageIndex(country), 0) << country.toStdString();
    }
    proj_context_destroy(context);

    // Points of Polish towns are recognised in each of the systems in daily use.
    ASSERT_TRUE(manager.PersonalizeProjections(false));
    const struct {
        double N, E;
        const char* name;
    } points[] = {{5548000, 7424000, "2000/7"}, {243000, 566000, "1992"},    {486000, 637000, "1992"},
                  {5401000, 4556000, "1965/1"}, {840000, 241000, "1965/5"},  {5790000, 4568000, "1965/2"},
                  {52.2, 21.0, "WGS 84"},       {6025000, 6545000, "2000/6"}};
    for (const auto& p : points) EXPECT_EQ(FindProjectionNameByNE(p.N, p.E), QString::fromLatin1(p.name));
}
