#include "APPS/Fieldor/core/points/PointBackup.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/Points.h"

using namespace fieldor;

TEST(PointBackup, HoldsEveryPointAndKeepsTheFormerFile) {
    const QTemporaryDir dir;
    CreateJobTables(dir.path());
    Job job(dir.path());
    const QString file = dir.filePath("kopia.pkt");
    const auto read = [&](const QString& name) {
        QFile f(dir.filePath(name));
        return f.open(QIODevice::ReadOnly) ? f.readAll() : QByteArray("missing");
    };
    EXPECT_TRUE(WritePointBackup(job.Database(), file));
    EXPECT_EQ(read("kopia.pkt"), "missing");  // nothing to keep

    const TSetup setup;
    Points points(job, setup);
    points.SavePkt({"10", 5796218.9, 7483453.27, 118.9735, "OSP"});
    points.SavePkt({"9ż", -1, 0.00005, 0});
    points.SavePkt({"GPS", 52.2081944444, 21.0081944444, 100});
    EXPECT_TRUE(WritePointBackup(job.Database(), file));
    const QByteArray both =
        "GPS 52.2081944444 21.0081944444 100.0000 \r\n9\xBF -1.0000 0.00005 0.0000 \r\n10 5796218.9000 7483453.2700 "
        "118.9735 OSP\r\n";
    EXPECT_EQ(read("kopia.pkt"), both);
    points.SavePkt({"11", 1, 2, 3});
    EXPECT_TRUE(WritePointBackup(job.Database(), file));
    EXPECT_EQ(read("kopia.BAK"), both);

    // A job whose points are damaged can be left, and its last good backup stays.
    const QByteArray last = read("kopia.pkt");
    QFile damaged(job.Database().File());
    ASSERT_TRUE(damaged.open(QIODevice::ReadWrite));
    damaged.seek(4096);
    damaged.write(QByteArray(damaged.size() - 4096, '\x7f'));
    damaged.close();
    platform::Database again(damaged.fileName());
    EXPECT_FALSE(WritePointBackup(again, file));
    EXPECT_EQ(read("kopia.pkt"), last);
}
