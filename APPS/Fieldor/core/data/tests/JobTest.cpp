#include "APPS/Fieldor/core/data/Job.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/services/Options.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/text/IniFile.h"

namespace fieldor {
namespace {

using platform::DataError;
using platform::Query;

struct JobTest : testing::Test {
    QTemporaryDir dir;
    JobTest() { platform::SetProgramFolder(dir.path()); }
    ~JobTest() override { platform::SetProgramFolder({}); }

    QString New(const QString& name) {
        QDir(dir.path()).mkpath(name);
        CreateJobTables(dir.filePath(name));
        return dir.filePath(name);
    }
    DataError WhyNot(const QString& folder) {
        try {
            Job job(folder);
        } catch (const DataError& e) {
            return e;
        }
        return DataError(QStringLiteral("it opened"));
    }
};

TEST_F(JobTest, ANewOneHasTheProgramsOptionsAndIsNeverMadeOverAnother) {
    platform::IniFile program(dir.filePath(kOptionsFile));
    TSetup setup;
    ReadOptions(setup, dir.filePath(kOptionsFile), OptionsFile::Program);
    setup.ndig = 7;
    ASSERT_TRUE(WriteOptions(setup, dir.filePath(kOptionsFile)));
    const QString folder = New("a");
    ReadOptions(setup = {}, folder + u'/' + kOptionsFile);
    EXPECT_EQ(setup.ndig, 7);
    EXPECT_TRUE(HasCurrentFormat(folder));
    EXPECT_THROW(CreateJobTables(folder), DataError);
    EXPECT_NO_THROW(Job{folder});
}

TEST_F(JobTest, AStationIsDatedWhenStoredFirstAndWhenChanged) {
    Job job(New("a"));
    const QDate today = QDate::currentDate();
    job.TabSt.Append();
    job.TabSt[u"N1"].Set(QStringLiteral("100"));
    job.TabSt.Post();
    EXPECT_EQ(job.TabSt[u"Type"].Text(), "STN");
    EXPECT_EQ(job.TabSt[u"DATA"].Date(), today);
    EXPECT_TRUE(job.TabSt[u"DATA_M"].IsNull());
    job.TabSt[u"N1"].Set(QStringLiteral("101"));
    job.TabSt.Post();
    EXPECT_EQ(job.TabSt[u"DATA_M"].Date(), today);

    job.TabObs.Append();
    job.TabObs[u"Nr"].Set(QStringLiteral("1"));
    job.TabObs.Post();
    EXPECT_EQ(job.TabObs[u"Master"].Integer(), job.TabSt.Id());
}

TEST_F(JobTest, RowsWithoutATaskGoWhenItOpensAgain) {
    const QString folder = New("a");
    Job(folder).Database().Execute("insert into DETAIL (Master, Nr) values (1, 'kept'), (null, 'orphan')");
    Job job(folder);
    job.InsTable.First();
    EXPECT_EQ(job.InsTable.Count(), 1);
    EXPECT_EQ(job.InsTable[u"Nr"].Text(), "kept");
}

TEST_F(JobTest, AreasThatAnOlderVersionWasGivenAreToldFromAdjustedOnes) {
    const QString folder = New("a");
    {
        platform::Database old(folder + "/POINTS.DB");
        for (const char* sql :
             {"alter table AREA drop column AreaGiven", "pragma user_version = 4",
              R"(insert into MASTER (ID, Type, State) values (1, 'PLP', '{"adjusted":true,"points":{}}'),
                 (2, 'PLP', '{"adjusted":false,"points":{}}'), (3, 'PLP', null))",
              "insert into AREA (Master, Str, Area, AreaCalc) values (1, '1 2 3', 110, 100), (1, null, 107, 103), "
              "(2, '1 2 3', 104, 100), (2, '1 2 3', 100, 100), (3, '1 2 3', 110, 100)"})
            old.Execute(sql);
    }
    Job job(folder);
    platform::Statement& given = job.Database().Sql("select group_concat(ifnull(AreaGiven, '-'), ' ') from AREA");
    ASSERT_TRUE(given.Step());
    EXPECT_EQ(given.Text(0), "- 103.0 104.0 - -");
}

TEST_F(JobTest, AnglesOfAnOlderVersionStayInTheirUnit) {
    const QString folder = New("a");
    {
        platform::Database old(folder + "/POINTS.DB");
        old.Execute("pragma user_version = 6");
        old.Execute(R"(insert into MASTER (Type, State) values ('TAH', '{"setup":[0,1,7,0.001,0],"switches":{}}'))");
    }
    Job job(folder);
    platform::Statement& state = job.Database().Sql("select State from MASTER");
    ASSERT_TRUE(state.Step());
    EXPECT_EQ(state.Text(0), R"({"switches":{},"angleUnit":[0,1,0.001]})");
}

TEST_F(JobTest, FilesAreFoundInAnyLetterCase) {
    const QString folder = New("a");
    ASSERT_TRUE(QFile::rename(folder + "/POINTS.DB", folder + "/Points.db"));
    Job job(folder);
    EXPECT_EQ(job.Database().File(), folder + "/Points.db");
    EXPECT_EQ(job.File("tachyra.ini"), folder + "/TACHYRA.INI");
}

TEST_F(JobTest, SaysWhyAFolderIsNoJobAndWritesNothingThere) {
    QDir(dir.path()).mkpath("plain");
    EXPECT_EQ(WhyNot(dir.filePath("plain")).Why(), DataError::Reason::NotData);
    EXPECT_TRUE(QDir(dir.filePath("plain")).isEmpty());
    EXPECT_EQ(WhyNot(dir.filePath("none")).Why(), DataError::Reason::Missing);

    const QString foreign = New("foreign"), newer = New("newer");
    QFile::remove(foreign + "/POINTS.DB");
    platform::Database(foreign + "/POINTS.DB").Execute("create table Songs (Title text)");
    EXPECT_EQ(WhyNot(foreign).Why(), DataError::Reason::NotData);
    platform::Database(newer + "/POINTS.DB").Execute("pragma user_version=99");
    EXPECT_EQ(WhyNot(newer).Why(), DataError::Reason::NewerFormat);
}

TEST_F(JobTest, OtherJobsPointsStandBesideItAndStayWhenItChanges) {
    const QString a = New("a"), b = New("b"), c = New("c");
    Job(b).Database().Execute("insert into POINTS (NrNum, Nr) values (7, '7')");
    platform::IniFile options(a + u'/' + kOptionsFile);
    options.WriteString("2Base", "Path", b);
    ASSERT_TRUE(options.Save());

    Job first(a);
    ASSERT_TRUE(first.TablePktOsn);
    Job second(c);
    EXPECT_FALSE(second.TablePktOsn);
    second.KeepBases(first);
    EXPECT_EQ(second.TablePktOsn->Points()[u"Nr"].Text(), "7");
    EXPECT_THROW(second.TablePktOsn->Points()[u"X"].Set(1), DataError);

    QDir(b).removeRecursively();
    EXPECT_FALSE(Job(a).TablePktOsn);
}

}  // namespace
}  // namespace fieldor
