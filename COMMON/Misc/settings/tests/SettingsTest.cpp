#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/settings/DebugLog.h"
#include "COMMON/Misc/settings/InstalledPrograms.h"
#include "COMMON/Misc/settings/Language.h"
#include "COMMON/Misc/settings/TempFiles.h"
#include "PLATFORM/system/Registry.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/text/TextFile.h"

using namespace misc;
using namespace Qt::StringLiterals;

namespace {

// A program "Morvel" in a folder "bin", and a home of its user.
class Settings : public testing::Test {
protected:
    Settings() {
        qputenv("XDG_DATA_HOME", Path(u"home"_s).toUtf8());
        SetExecutablePath(Path(u"bin/Morvel.exe"_s));
        QDir(folder.path()).mkpath(u"bin"_s);
    }
    ~Settings() override {
        SetExecutablePath({});
        qunsetenv("XDG_DATA_HOME");
    }
    QString Path(const QString& name) const { return folder.filePath(name); }
    void Write(const QString& name, const QByteArray& bytes) const {
        QDir(folder.path()).mkpath(QFileInfo(name).path());
        ASSERT_TRUE(platform::WriteFile(Path(name), bytes));
    }
    QByteArray Contents(const QString& name) const {
        QFile file(Path(name));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "unreadable";
    }

    QTemporaryDir folder;
};

}  // namespace

TEST_F(Settings, AreFoundBesideTheProgramOrTakenOverFromAnEarlierVersion) {
    Write(u"home/Norvik/Morvel.ini"_s, "[Other]\r\na=old\r\n");
    Write(u"home/Norvik/Halvane/Morvel.ini"_s, "[Other]\r\na=newer\r\n");
    EXPECT_EQ(AppIniReadString({}, u"a"_s), u"newer"_s);
    AppIniWriteString({}, u"a"_s, u"mine"_s);
    EXPECT_EQ(Contents(u"home/Halvane/Morvel.ini"_s), "[Other]\r\na=mine\r\n");
    EXPECT_EQ(Contents(u"home/Norvik/Halvane/Morvel.ini"_s), "[Other]\r\na=newer\r\n");

    Write(u"bin/Morvel.ini"_s, "[Other]\r\na=beside\r\n");
    EXPECT_EQ(AppIniReadString({}, u"A"_s), u"beside"_s);
}

TEST_F(Settings, ManyAreWrittenAtOnce) {
    ASSERT_TRUE(OpenAppIni());
    EXPECT_FALSE(OpenAppIni()) << "who called first closes it";
    AppIniWriteFloat(u"s"_s, u"f"_s, 2.5);
    AppIniWriteInteger(u"s"_s, u"i"_s, 7);
    EXPECT_EQ(AppIniReadInteger(u"s"_s, u"i"_s), 7);
    EXPECT_FALSE(QFile::exists(GetAppIniFileName()));
    CloseAppIni();
    EXPECT_EQ(Contents(u"home/Halvane/Morvel.ini"_s), "[s]\r\nf=2.5\r\ni=7\r\n");

    QDir(folder.path()).mkpath(u"home/Halvane/Other.ini"_s);  // a folder where the file should be
    SetExecutablePath(Path(u"bin/Other.exe"_s));
    EXPECT_THROW(AppIniWriteInteger(u"s"_s, u"i"_s, 8), std::runtime_error);
}

TEST_F(Settings, TurnTheLogOn) {
    StartDebugLog();
    WriteDebugLog(u"lost"_s);
    EXPECT_FALSE(QFile::exists(Path(u"home/Halvane/Morvel.log"_s)));

    AppIniWriteBool(u"DEBUG"_s, u"log"_s, true);
    StartDebugLog();
    StartDebugLog();
    WriteDebugLog(u"łąka"_s);
    const QList<QByteArray> lines = Contents(u"home/Halvane/Morvel.log"_s).split('\n');
    ASSERT_EQ(lines.size(), 7) << "one heading, two lines for each start, one entry";
    EXPECT_TRUE(lines[0].endsWith("  logfile\r"));
    EXPECT_TRUE(lines[4].endsWith("/bin/Morvel.exe\r"));
    EXPECT_TRUE(lines[5].endsWith(" \xB3\xB9ka\r"));
}

TEST_F(Settings, RememberTemporaryFilesUntilTheyAreGone) {
    QProcess other;
    other.start(u"/bin/sleep"_s, {u"100"_s});
    ASSERT_TRUE(other.waitForStarted());
    for (const auto& name : {u"crashed"_s, u"others"_s, u"mine"_s, u"shared"_s}) Write(name, "x");
    QDir(folder.path()).mkpath(u"stays/full"_s);
    AppIniWriteString(u"NewTmpFiles"_s, u"1"_s, Path(u"crashed"_s));
    AppIniWriteString(u"OldTmpFiles"_s, u"1"_s, Path(u"stays"_s));
    AppIniWriteString(u"NewTmpFiles"_s, QString::number(other.processId()) + u".1"_s, Path(u"others"_s));
    PurgeRegisteredTempFiles();
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList({u"mine"_s, u"others"_s, u"shared"_s}));
    EXPECT_EQ(platform::IniFile(GetAppIniFileName()).Keys(u"OldTmpFiles"_s).size(), 1);

    RegisterTempFile(Path(u"mine"_s));
    RegisterTempFile(Path(u"shared"_s), TempFileKind::Old);
    PurgeNewTempFiles();
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList({u"others"_s, u"shared"_s}));
    other.kill();
    other.waitForFinished();
    PurgeRegisteredTempFiles();
    EXPECT_TRUE(QDir(folder.path()).entryList(QDir::Files).isEmpty());
}

TEST_F(Settings, MessagesComeFromTheLanguageFile) {
    EXPECT_EQ(GetTranslatedMessage(u"msgOK"_s, u"Tak#13#10jest"_s), u"Tak\njest"_s);
    EXPECT_EQ(GetTranslatedMessage(u"msgX"_s, {}), u"X"_s);
    Write(u"en.ini"_s, "\xEF\xBB\xBF[Messages]\r\nmsgOK=Yes \xE2\x82\xAC\r\nmsgEmpty=\r\n");
    TLanguage::The().LanguageFile = Path(u"en.ini"_s);
    EXPECT_EQ(GetTranslatedMessage(u"MSGok"_s, u"Tak"_s), u"Yes €"_s);
    EXPECT_EQ(GetTranslatedMessage(u"msgEmpty"_s, u"Tak"_s), u"Tak"_s);
    EXPECT_EQ(TLanguage::The().TranslateUserMessage(u"msgNone"_s), u"msgNone"_s);
    TLanguage::The().LanguageFile.clear();
}

TEST_F(Settings, InstalledProgramsAreFoundByTheFolderTheyWroteDown) {
    EXPECT_EQ(GetPointraExePath(), QString());
    Write(u"installed/pointra"_s, "x");
    SetExecutablePath(Path(u"installed/pointra"_s));
    RegisterProgramPath();
    SetExecutablePath(Path(u"bin/Morvel.exe"_s));
    EXPECT_EQ(GetPointraExePath(), Path(u"installed/pointra"_s));
    Write(u"bin/Pointra.exe"_s, "x");
    EXPECT_EQ(GetPointraExePath(), Path(u"bin/Pointra.exe"_s));
}
