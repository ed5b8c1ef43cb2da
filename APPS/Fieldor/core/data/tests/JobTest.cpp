#include "APPS/Fieldor/core/data/Job.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "PLATFORM/data/Query.h"

namespace fieldor {
namespace {

using platform::DataError;
using platform::Value;

struct JobTest : testing::Test {
    QTemporaryDir dir;
    QString New(const QString& name) {
        QDir(dir.path()).mkpath(name);
        CreateJobTables(dir.filePath(name));
        return dir.filePath(name);
    }
};

TEST_F(JobTest, ANewStationGetsItsDateOnceAndALaterPostTheOther) {
    Job job(New("a"));
    job.TabSt.Append();
    job.TabSt[u"N1"].Set(QStringLiteral("100"));
    job.TabSt.Post();
    EXPECT_EQ(job.TabSt[u"Type"].Text(), "STN");
    EXPECT_EQ(job.TabSt[u"DATA"].Date(), QDate::currentDate());
    EXPECT_TRUE(job.TabSt[u"DATA_M"].IsNull());
    job.TabSt[u"N1"].Set(QStringLiteral("101"));
    job.TabSt.Post();
    EXPECT_EQ(job.TabSt[u"DATA_M"].Date(), QDate::currentDate());
}

}  // namespace
}  // namespace fieldor
