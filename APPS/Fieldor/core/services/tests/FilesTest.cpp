#include "APPS/Fieldor/core/services/Files.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/testing/ScriptedPrompts.h"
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

TEST_F(FieldorFiles, CopyingAFolderTellsEachFailureAndGoesOn) {
    QDir(folder.path()).mkpath(u"a/sub"_s);
    QDir(folder.path()).mkpath(u"b/2.txt"_s);  // a folder stands where the file should go
    for (const auto& name : {u"a/1.txt"_s, u"a/2.txt"_s, u"a/3.txt"_s, u"a/sub/4.txt"_s}) Write(name, "x");
    platform::ScriptedPrompts prompts;
    TMesg mesg;
    EXPECT_FALSE(CopyFolderFiles(Path(u"a"_s), Path(u"b"_s), mesg));
    EXPECT_EQ(prompts.Told(), QStringList(u"Nie mogę skopiować pliku: 2.txt"_s));
    EXPECT_EQ(QDir(Path(u"b"_s)).entryList(QDir::Files), QStringList({u"1.txt"_s, u"3.txt"_s}));
}

TEST(FileNameOf, IsTheLastPart) {
    EXPECT_EQ(FileNameOf(u"C:\\Roboty\\a.txt"_s), u"a.txt"_s);
    EXPECT_EQ(FileNameOf(u"/home/a/b.txt"_s), u"b.txt"_s);
    EXPECT_EQ(FileNameOf(u"b.txt"_s), u"b.txt"_s);
}
