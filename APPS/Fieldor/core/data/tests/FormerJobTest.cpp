#include "APPS/Fieldor/core/data/FormerJob.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>
#include <filesystem>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/data/testing/FormerJobs.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

using platform::CodePage;
using platform::DataError;

struct FormerJobTest : testing::Test {
    QTemporaryDir dir;
    const QString folder = dir.filePath("a");
    QString contents;

    FormerJobTest() {
        QDir(dir.path()).mkpath("a");
        CreateJobTables(folder);
        Job(folder).Database().Execute(R"(
insert into POINTS (NrNum, Nr, X, Y, Code, Type, H2, DATA) values
    (0, 'Żółw', 5.5, null, 'ł', 1, 99, '2001-02-03'), (1234567890, '12345678901234567890', -1, 2, null, 0, null, null);
insert into MASTER (ID, Type, N1, F1, Typ1, Operat) values (3, 'STN', '1', 0, -5, 'KERG'), (7, 'PL1', 'ę', null, null, null);
insert into DETAIL (ID, Master, Nr, F1, F10) values (2, 7, 'a', 1e-9, 4), (5, 3, 'b', null, null);
insert into AREA (ID, Master, Name, Str) values (1, 7, '12/3', '1 2 3'), (2, 0, 'x', null);
insert into POINTS (NrNum, Nr, X, Y, H, Type, ZRD, STB, COMMENT, DATA_M) values
    (-2147483647, replace(hex(zeroblob(10)), '0', 'Ś'), 0, -1.7976931348623157e308, 5e-324, -1, -32767, 2147483647,
     replace(hex(zeroblob(64)), '0', 'ż'), '9999-12-31');
insert into AREA (ID, Str) values (2147483646, replace(hex(zeroblob(127)), '0', 'ó') || '1');
)");
        contents = Contents(folder);
    }
    static QString Contents(const QString& job) {
        QString all;
        PointBase base(job);
        for (const char* name : {"POINTS", "MASTER", "DETAIL", "AREA"}) {
            platform::Table table(base.Database(), name);
            for (table.Open(); !table.Eof(); table.Next())
                for (const platform::Column& column : base.Database().Columns(name))
                    all += table[column.name].IsNull() ? "-|" : table[column.name].Text() + u'|';
        }
        return all;
    }
    static QStringList Files(const QString& job) { return QDir(job).entryList(QDir::Files, QDir::Name); }
    static QString WhyNot(const QString& job) try {
        Job opened(job);
        return "it opened";
    } catch (const std::exception& e) {
        return QString::fromUtf8(e.what());
    }
};

TEST_F(FormerJobTest, OpensWithAllThatItHad) {
    for (const CodePage page : {CodePage::Dos852, CodePage::Windows1250}) {
        MakeFormer(folder, false, page);
        const QStringList before = Files(folder);
        EXPECT_EQ(Contents(folder), contents);
        EXPECT_TRUE(CopyJob(folder, dir.filePath("copy")));
        EXPECT_EQ(Contents(dir.filePath("copy")), contents);
        EXPECT_EQ(Files(folder), before) << "another job's folder is only read";
        EXPECT_EQ(WhyNot(folder), "it opened");
        EXPECT_FALSE(IsFormerJob(folder));
        EXPECT_EQ(Contents(folder), contents);
        EXPECT_TRUE(QFile::remove(folder + "/POINTS.DB"));  // back to the former version
        EXPECT_TRUE(QFile::rename(folder + "/POINTS.DB.dawny", folder + "/points.db"));
        EXPECT_EQ(Contents(folder), contents);
        EXPECT_EQ(WhyNot(folder), "it opened");
    }
}

TEST_F(FormerJobTest, CopiedOntoAnotherItMixesWithNoneOfItsTables) {
    const QString other = dir.filePath("other");
    ASSERT_TRUE(CopyJob(folder, other));
    MakeFormer(other);
    EXPECT_EQ(WhyNot(other), "it opened");
    MakeFormer(folder);
    QFile::remove(folder + "/AREA.DB");
    const QString withoutPlots = Contents(folder);
    ASSERT_TRUE(CopyJob(folder, other));
    EXPECT_EQ(Contents(other), withoutPlots);
    EXPECT_EQ(WhyNot(other), "it opened");
    QFile::remove(other + "/POINTS.DB");
    EXPECT_TRUE(QFile::rename(other + "/POINTS.DB.dawny", other + "/POINTS.DB"));
    EXPECT_EQ(Contents(other), withoutPlots) << "the way back leads to what was there last";
}

TEST_F(FormerJobTest, AsABaseItIsReadAnewOnceItHasItsNewForm) {
    MakeFormer(folder);
    Job first(CreateJob(dir.path(), "first").value());
    first.TablePktOsn1 = std::make_unique<PointBase>(folder);
    Job second(folder);
    second.Database().Execute("delete from POINTS");
    second.KeepBases(first);
    EXPECT_EQ(second.TablePktOsn1->Points().Count(), 0);
}

TEST_F(FormerJobTest, AsABaseItCanBeStoppedWithoutItsJob) {
    MakeFormer(folder);
    const QString first = CreateJob(dir.path(), "first").value();
    platform::IniFile options(first + "/TACHYRA.INI");
    options.WriteString("2Base", "Path", folder);
    ASSERT_TRUE(options.Save());
    EXPECT_TRUE(Job(first).TablePktOsn);
    platform::ScriptedProgress user;
    user.StopAfter(3);
    EXPECT_FALSE(Job(first).TablePktOsn);
}

TEST_F(FormerJobTest, OfTheOldestVersionLacksWhatCameLater) {
    MakeFormer(folder, true);
    Job job(folder);
    job.TablePkt.Last();
    EXPECT_EQ(job.TablePkt[u"Nr"].Text(), "12345678901234567890");
    EXPECT_EQ(job.TablePkt[u"X"].Number(), -1);
    job.TablePkt.First();
    EXPECT_TRUE(job.TablePkt[u"H2"].IsNull());
    job.TablePkt[u"H2"].Set(1.5);
    job.TablePkt.Post();
}

TEST_F(FormerJobTest, StaysAsItWasWhenItCannotBeTakenWhole) {
    MakeFormer(folder);
    const QStringList before = Files(folder);
    const auto replace = [&](const char* name, const QByteArray& bytes) {
        return [file = folder + u'/' + name, bytes] { EXPECT_TRUE(platform::WriteFile(file, bytes)); };
    };
    const struct {
        const char* file;
        std::function<void()> harm;
        const char* says;
    } cases[] = {
        {"DETAIL.DB", replace("DETAIL.DB", "short"), "DETAIL.DB jest uszkodzona"},
        {"MASTER.DB", [&] { QFile::remove(folder + "/MASTER.DB"); }, "nie ma pliku MASTER.DB"},
        {"PDOXUSRS.LCK", replace("PDOXUSRS.LCK", ""), "otwarty w dawnej wersji"},
    };
    for (const auto& c : cases) {
        const QString kept = dir.filePath(c.file);
        QFile::copy(folder + u'/' + c.file, kept);
        c.harm();
        EXPECT_TRUE(WhyNot(folder).contains(c.says)) << WhyNot(folder).toStdString();
        EXPECT_TRUE(IsFormerJob(folder));
        QFile::remove(folder + u'/' + c.file);
        QFile::copy(kept, folder + u'/' + c.file);
        EXPECT_EQ(Files(folder), before);
        EXPECT_EQ(Contents(folder), contents);
    }
    {
        platform::ScriptedProgress user;
        user.StopAfter(3);
        EXPECT_THROW(Job{folder}, platform::Abort);
    }
    EXPECT_EQ(Files(folder), before);
}

TEST_F(FormerJobTest, OpensAfterAProgramThatWasKilledMeanwhile) {
    MakeFormer(folder);
    EXPECT_TRUE(platform::WriteFile(folder + "/POINTS.DB.nowy", "the beginning of a file"));
    EXPECT_TRUE(platform::WriteFile(folder + "/POINTS.DB.nowy-journal", "what it held before"));
    std::filesystem::create_hard_link((folder + "/POINTS.DB").toStdString(),
                                      (folder + "/POINTS.DB.dawny").toStdString());
    EXPECT_EQ(WhyNot(folder), "it opened");
    EXPECT_EQ(Contents(folder), contents);
    EXPECT_EQ(Files(folder).filter("POINTS"), QStringList({"POINTS.DB", "POINTS.DB.dawny"}));
}

}  // namespace
}  // namespace fieldor
