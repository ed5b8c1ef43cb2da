#include "PLATFORM/system/Files.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Registry.h"
#include "PLATFORM/system/TemporaryFiles.h"
#include "PLATFORM/text/TextFile.h"

using namespace platform;
using namespace Qt::StringLiterals;

namespace {

QByteArray Contents(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : "unreadable";
}

// A home of its own for each test; what the test writes for the user lands there.
class Files : public testing::Test {
protected:
    Files() {
        qputenv("XDG_DATA_HOME", home.filePath(u"data"_s).toUtf8());
        SetProgramFolder(home.path());
    }
    ~Files() override {
        SetProgramFolder({});
        qunsetenv("XDG_DATA_HOME");
    }

    QTemporaryDir home;
};

// Even root can't create a file there.
const QString kReadOnlyFolder = u"/proc"_s;

}  // namespace

TEST_F(Files, AreFoundWhateverTheCaseOfTheirLetters) {
    QDir(home.path()).mkpath(u"Job/Sub"_s);
    ASSERT_TRUE(WriteFile(home.filePath(u"Job/Sub/Points.db"_s), "x"));
    EXPECT_EQ(ExistingPath(home.filePath(u"JOB\\sub\\POINTS.DB"_s)), home.filePath(u"Job/Sub/Points.db"_s));
    EXPECT_EQ(ExistingPath(home.filePath(u"job\\New.txt"_s)), home.filePath(u"Job/New.txt"_s));
    EXPECT_EQ(FilesIn(home.filePath(u"job/sub"_s), u"*.DB"_s), QStringList(home.filePath(u"Job/Sub/Points.db"_s)));
}

TEST_F(Files, CopiesKeepDateAndRights) {
    const QString source = home.filePath(u"a"_s), target = home.filePath(u"b"_s);
    const QDateTime date(QDate(2001, 2, 3), QTime(4, 5, 6));
    ASSERT_TRUE(WriteFile(source, QByteArray(3'000'000, 'x')));
    QFile file(source);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite) && file.setFileTime(date, QFile::FileModificationTime));
    file.close();
    file.setPermissions(QFile::ReadOwner);

    ASSERT_TRUE(CopyFileWithDate(source, target));
    EXPECT_EQ(Contents(target).size(), 3'000'000);
    EXPECT_EQ(QFileInfo(target).lastModified(), date);
    EXPECT_FALSE(QFile(target).permissions() & QFile::WriteOwner);
    ASSERT_TRUE(ClearReadOnly(target));
    EXPECT_TRUE(QFile(target).permissions() & QFile::WriteOwner);

    EXPECT_FALSE(CopyFileWithDate(target, target));
    EXPECT_FALSE(CopyFileWithDate(home.filePath(u"none"_s), target));
    EXPECT_EQ(CopyFileWithDate(source, u"/sys/kopia"_s).error(), u"Brak miejsca na dysku /sys"_s);  // it never has any
    EXPECT_EQ(Contents(target).size(), 3'000'000) << "a failed copy leaves the old file";
}

TEST_F(Files, AreNeverDeletedInPlaceOfTheTrash) {
    const QString path = home.filePath(u"a.txt"_s);
    ASSERT_TRUE(WriteFile(path, "x"));
    ASSERT_TRUE(MoveToTrash(path));
    EXPECT_FALSE(QFile::exists(path));
    EXPECT_EQ(Contents(home.filePath(u"data/Trash/files/a.txt"_s)), "x");
    EXPECT_FALSE(MoveToTrash(home.filePath(u"none"_s)));

    qputenv("XDG_DATA_HOME", "/proc/none");
    ASSERT_TRUE(WriteFile(path, "y"));
    EXPECT_FALSE(MoveToTrash(path));
    EXPECT_EQ(Contents(path), "y");
}

TEST_F(Files, OfTheProgramAreCopiedForTheUserWhereItsFolderIsReadOnly) {
    EXPECT_EQ(ProgramFileToWrite(u"a.ini"_s), home.filePath(u"a.ini"_s));

    SetProgramFolder(kReadOnlyFolder);
    EXPECT_EQ(ProgramFile(u"VERSION"_s), u"/proc/version"_s);
    const QString users = ProgramFileToWrite(u"version"_s);
    EXPECT_TRUE(users.startsWith(home.path())) << users.toStdString();
    EXPECT_EQ(Contents(users), Contents(u"/proc/version"_s));
    EXPECT_TRUE(WriteFile(users, "changed"));
    EXPECT_EQ(ProgramFile(u"version"_s), users);
    EXPECT_EQ(Contents(ProgramFileToWrite(u"version"_s)), "changed");
}

TEST_F(Files, ForAMomentBelongToTheUserAlone) {
    const QFileInfo folder(TemporaryFolder());
    EXPECT_EQ(folder.permissions() & (QFile::ReadGroup | QFile::ReadOther | QFile::WriteOther), QFile::Permissions());
    const QString a = NewTemporaryFile(u"a"_s, u".txt"_s), b = NewTemporaryFile(u"a"_s, u".txt"_s);
    EXPECT_NE(a, b);
    EXPECT_TRUE(QFile::remove(a) && QFile::remove(b));
}

TEST_F(Files, OfTheRegistryAreSharedByItsReaders) {
    using enum Registry::Root;
    EXPECT_FALSE(Registry::HasKey(CurrentUser, u"Software"_s));
    Registry::Write(CurrentUser, u"\\Software\\Halvane\\Pointra"_s, u"path"_s, u"C:\\a"_s);
    EXPECT_TRUE(Registry::HasKey(CurrentUser, u"SOFTWARE\\halvane"_s));
    EXPECT_FALSE(Registry::HasKey(CurrentUser, u"Software\\Hal"_s));
    EXPECT_EQ(Registry::Read(CurrentUser, u"software\\halvane\\pointra"_s, u"PATH"_s), u"C:\\a"_s);
    EXPECT_FALSE(Registry::Read(CurrentUser, u"Software\\Halvane"_s, u"path"_s));
    EXPECT_FALSE(Registry::Read(Classes, u"Software\\Halvane\\Pointra"_s, u"path"_s));
}
