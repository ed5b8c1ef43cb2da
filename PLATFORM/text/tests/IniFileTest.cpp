#include "PLATFORM/text/IniFile.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

using namespace platform;
using namespace Qt::StringLiterals;

namespace {

QByteArray Contents(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

}  // namespace

TEST(IniFile, ReadsTypedValues) {
    const IniFile ini = IniFile::FromText(
        u"[Program]\r\nndig=3\n  Md = 0,02\nhex=0x1F\n on=2\nno=yes\nquoted=\" a \"\nbig=99999999999\n[unfinished\nkey=1"_s);
    EXPECT_EQ(ini.ReadInteger(u"PROGRAM"_s, u"NDIG"_s), 3);
    EXPECT_EQ(ini.ReadFloat(u"Program"_s, u"md"_s), 0.02);
    EXPECT_EQ(ini.ReadInteger(u"Program"_s, u"hex"_s), 31);
    EXPECT_TRUE(ini.ReadBool(u"Program"_s, u"on"_s));
    EXPECT_TRUE(ini.ReadBool(u"Program"_s, u"no"_s, true));
    EXPECT_EQ(ini.ReadString(u"Program"_s, u"quoted"_s), u" a "_s);
    EXPECT_EQ(ini.ReadInteger(u"Program"_s, u"big"_s, 7), 7);
    EXPECT_EQ(ini.ReadFloat(u"Program"_s, u"missing"_s, 1.5), 1.5);
    EXPECT_EQ(ini.ReadInteger(u"unfinished"_s, u"key"_s), 1);
}

TEST(IniFile, KeepsEverythingItDoesNotWrite) {
    IniFile ini = IniFile::FromText(
        u"; first\r\n[B]\r\nx = 1\r\nplain line\r\n;y=2\r\n\r\n[a]\r\nz=3\r\nz2=4\r\n[b]\r\nlate=5\r\n"_s);
    ini.WriteInteger(u"b"_s, u"X"_s, 7);
    ini.WriteString(u"B"_s, u"new"_s, u"n"_s);
    ini.WriteInteger(u"b"_s, u"late"_s, 6);
    ini.DeleteKey(u"A"_s, u"Z"_s);
    ini.AppendLines(u"c"_s, {u"raw"_s});
    EXPECT_EQ(ini.Text(),
              u"; first\r\n[B]\r\nX=7\r\nplain line\r\n;y=2\r\nnew=n\r\n\r\n[a]\r\nz2=4\r\n[b]\r\nlate=6\r\n"
              "[c]\r\nraw\r\n"_s);
    ini.EraseSection(u"b"_s);
    EXPECT_EQ(ini.Text(), u"; first\r\n[a]\r\nz2=4\r\n[c]\r\nraw\r\n"_s);
    EXPECT_EQ(ini.Sections(), QStringList({u"a"_s, u"c"_s}));
}

TEST(IniFile, ValuesComeBackWhateverTheyHold) {
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.ini"_s);
    const QString values[] = {u""_s, u" blanks "_s, u"\"quoted\""_s, u"a=b;[c]"_s, u"Łąka"_s, QString(100'000, u'x')};
    IniFile ini(path);
    for (const QString& value : values) {
        ini.WriteString(u"s"_s, u"k"_s, value);
        ASSERT_TRUE(ini.Save());
        EXPECT_EQ(IniFile(path).ReadString(u"s"_s, u"k"_s, u"-"_s), value);
    }
    ini.WriteString(u"s"_s, u"k"_s, u"1\r\n[Program]\nndig=9"_s);
    ASSERT_TRUE(ini.Save());
    EXPECT_EQ(IniFile(path).Sections(), QStringList(u"s"_s));
}

TEST(IniFile, NamesComeBackOrAreRefused) {
    IniFile ini;
    ini.WriteString(u"a[1]b"_s, u"k]"_s, u"v"_s);
    EXPECT_EQ(IniFile::FromText(ini.Text()).ReadString(u"a[1]b"_s, u"k]"_s), u"v"_s);
    for (const QString& key : {u"a=b"_s, u"[a"_s, u";a"_s, u"a\nb"_s})
        EXPECT_THROW(ini.WriteString(u"s"_s, key, u"v"_s), std::invalid_argument) << key.toStdString();
}

TEST(IniFile, IsOneByteTextAsLongAsThatHoldsEverything) {
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.ini"_s);
    IniFile ini(path);
    ini.WriteString(u"s"_s, u"k"_s, u"ł"_s);
    ASSERT_TRUE(ini.Save());
    EXPECT_EQ(Contents(path), "[s]\r\nk=\xB3\r\n");
    ini.WriteString(u"s"_s, u"k"_s, u"łα"_s);
    ASSERT_TRUE(ini.Save());
    EXPECT_EQ(IniFile(path).ReadString(u"s"_s, u"k"_s), u"łα"_s);
}

TEST(IniFile, SaysWhenItCannotBeWritten) {
    IniFile ini(u"/proc/no/such.ini"_s);
    EXPECT_TRUE(ini.Save());  // nothing to write
    ini.WriteBool(u"s"_s, u"k"_s, true);
    EXPECT_FALSE(ini.Save());
}
