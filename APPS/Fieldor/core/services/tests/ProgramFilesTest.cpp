#include "APPS/Fieldor/core/services/ProgramFiles.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"

using namespace fieldor;
using namespace Qt::StringLiterals;

namespace {

QByteArray Contents(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : "unreadable";
}

struct FieldorFiles : testing::Test {
    QTemporaryDir folder;
    QString Path(const QString& name) { return folder.filePath(name); }
    void Write(const QString& name, const QByteArray& bytes) { ASSERT_TRUE(platform::WriteFile(Path(name), bytes)); }
};

}  // namespace

TEST_F(FieldorFiles, ABackupKeepsTheStateBeforeTheLastRewriting) {
    EXPECT_TRUE(BackupToBak(Path(u"none.tsp"_s)));
    Write(u"szkic.tsp"_s, "1");
    Write(u"szkic.bak"_s, "0");
    EXPECT_TRUE(BackupToBak(Path(u"szkic.tsp"_s)));
    EXPECT_EQ(Contents(Path(u"szkic.bak"_s)), "1");
    EXPECT_EQ(Contents(Path(u"szkic.tsp"_s)), "1") << "stays until it is replaced";
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files).size(), 2) << "one backup, whatever its letter case";
}
