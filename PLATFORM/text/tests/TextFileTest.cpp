#include "PLATFORM/text/TextFile.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <QFile>
#include <QTemporaryDir>
#include <csignal>

// Whether the new file fits into a buffer or not.
TEST(TextFile, AFullDiskLeavesTheOldFile) {
    QTemporaryDir dir;
    const QString path = dir.filePath("plik");
    ASSERT_TRUE(platform::WriteFile(path, "old"));
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    for (const int size : {5, 20'000, 200'000}) {
        const rlimit small{rlim_t(size) - 1, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
        const auto written = platform::WriteFile(path, QByteArray(size, 'x'));
        setrlimit(RLIMIT_FSIZE, &before);
        EXPECT_FALSE(written) << size;
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        EXPECT_EQ(file.readAll(), "old") << size;
    }
    EXPECT_EQ(QDir(dir.path()).entryList(QDir::Files).size(), 1);
}
