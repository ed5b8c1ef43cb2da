#include "APPS/Fieldor/core/data/JobFolders.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobLock.h"

using namespace fieldor;

namespace {

struct JobFolders : testing::Test {
    QTemporaryDir dir;
    const QString a = Make("a"), b = Make("b");

    // The number of its only point tells a job from the others.
    QString Make(const QString& name) {
        const QString folder = CreateJob(dir.path(), name).value();
        Job job(folder);
        job.TablePkt.Append();
        job.TablePkt[u"NrNum"].Set(0);
        job.TablePkt[u"Nr"].Set(name);
        job.TablePkt.Post();
        return folder;
    }
    static QString PointOf(const QString& folder) { return PointBase(folder).Points()[u"Nr"].Text(); }
    static void Write(const QString& path, const char* text) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(text);
    }
    static QStringList Files(const QString& folder) {
        return QDir(folder).entryList(QDir::AllEntries | QDir::NoDotAndDotDot, QDir::Name);
    }
};

}  // namespace

TEST_F(JobFolders, ACopyReplacesTheFilesOfTheSameNames) {
    Write(a + "/szkic.tsp", "a");
    Write(b + "/bufor.rap", "b");
    Write(b + "/POINTS.DB-journal", "what a killed program left of the old file");
    QDir(b).mkpath("fieldor-niedokonczona-kopia/nowe/POINTS.DB");
    ASSERT_TRUE(CopyJob(a, b));
    EXPECT_EQ(PointOf(b), "a");
    EXPECT_EQ(Files(b), QStringList({"POINTS.DB", "TACHYRA.INI", "bufor.rap", "szkic.tsp"}));
}

TEST_F(JobFolders, ACopyThatFailsLeavesWhatWasThere) {
    Write(a + "/szkic.tsp", "a");
    QDir(b).mkpath("szkic.tsp/x");  // comes last and can't be replaced by a file
    const QStringList before = Files(b);
    EXPECT_FALSE(CopyJob(a, b));
    EXPECT_EQ(PointOf(b), "b");
    EXPECT_EQ(Files(b), before);
    EXPECT_FALSE(CopyJob(dir.filePath("nowhere"), dir.filePath("c")));
    EXPECT_FALSE(QFile::exists(dir.filePath("c")));
}

TEST_F(JobFolders, AJobInWhichSomebodyWorksIsOnlyCopied) {
    const JobLock works = LockJob(b);
    EXPECT_TRUE(CopyJob(b, dir.filePath("c")));
    EXPECT_EQ(Files(dir.filePath("c")), QStringList({"POINTS.DB", "TACHYRA.INI"}));
    const QString shown = QDir::toNativeSeparators(b);
    for (const auto& refused : {CopyJob(a, b), RenameJob(b, dir.filePath("d")), DeleteJob(b), DeleteJob(dir.path())})
        EXPECT_TRUE(!refused && refused.error().contains(shown));
    EXPECT_EQ(PointOf(b), "b");
}

TEST_F(JobFolders, NamesStayInTheirFolder) {
    for (const char* name : {"..", ".", "", "../c", "x/y", "x\\y", "c:", "a", "x\ny"})
        EXPECT_FALSE(CreateJob(dir.path(), name)) << name;
    EXPECT_FALSE(RenameJob(a, b));
    EXPECT_EQ(Files(dir.path()), QStringList({"a", "b"}));
}
