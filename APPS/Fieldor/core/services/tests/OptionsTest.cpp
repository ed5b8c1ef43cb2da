#include "APPS/Fieldor/core/services/Options.h"

#include <gtest/gtest.h>

#include <QFile>
#include <QTemporaryDir>

#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/text/IniFile.h"

using namespace fieldor;

namespace {

class OptionsTest : public testing::Test {
protected:
    void Put(const QByteArray& text) {
        QFile file(path);
        ASSERT_TRUE(file.open(QIODevice::WriteOnly) && file.write(text) == text.size());
    }
    QByteArray Text() {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    TSetup Read(const QByteArray& text) {
        Put(text);
        TSetup setup;
        ReadOptions(setup, path);
        return setup;
    }

    QTemporaryDir folder;
    QString path = folder.filePath(kOptionsFile);
};

}  // namespace

TEST_F(OptionsTest, WhatWasWrittenComesBackUnderEitherSeparator) {
    for (const QChar written : {u'.', u','})
        for (const QChar current : {u'.', u','}) {
            QFile::remove(path);
            TSetup setup;
            setup.DecimalSeparator = written;
            setup.KRefrakcji = 0.14;
            setup.dm0v = -0.00012345;
            setup.jk = 2;
            setup.stdOperat = u"  P.1234 żółć"_qs;
            setup.RapNaglowek = QStringList{u"   Firma"_qs, {}, u"ul. Długa"_qs};
            setup.SzkicFont.strikeout = true;
            setup.rysujElipsy = true;
            setup.comPort = 7;
            ASSERT_TRUE(WriteOptions(setup, path));

            TSetup back;
            back.DecimalSeparator = current;
            ReadOptions(back, path);
            EXPECT_DOUBLE_EQ(back.KRefrakcji, 0.14);
            EXPECT_DOUBLE_EQ(back.dm0v, -0.00012345);
            EXPECT_EQ(back.jk, 2);
            EXPECT_EQ(back.stdOperat, setup.stdOperat);
            EXPECT_EQ(back.RapNaglowek, setup.RapNaglowek);
            EXPECT_TRUE(back.SzkicFont.strikeout);
            EXPECT_TRUE(back.rysujElipsy);
            EXPECT_EQ(back.comPort, 1) << "a job says nothing about the machine";
            EXPECT_EQ(back.DecimalSeparator, current);
        }
}

TEST_F(OptionsTest, ForeignSectionsAndKeysStay) {
    Put("[2Base]\r\nPath=D:\\Obiekty\\Stary\r\n[Program]\r\njk=0\r\nPrzyszla=17\r\n; uwaga\r\n");
    TSetup setup;
    ReadOptions(setup, path);
    EXPECT_EQ(setup.jk, 0);
    setup.jk = 2;
    ASSERT_TRUE(WriteOptions(setup, path));
    const QByteArray text = Text();
    EXPECT_TRUE(
        text.startsWith("[2Base]\r\nPath=D:\\Obiekty\\Stary\r\n[Program]\r\nJK=2\r\nPrzyszla=17\r\n; uwaga\r\n"))
        << text.toStdString();
}

TEST_F(OptionsTest, DamagedValuesReadAsDefaults) {
    const TSetup setup = Read(
        "[Program]\nKRefrakcji=brak\nndig=2.5\nndigkt=1000000000\nndigh=-1\nStdKod=ABCDEFGHIJKLMNOP\n[EdytorTxt]"
        "\nEdPageWidth=0\n"
        "[SzkicFont]\nName=Courier New CE\n[RapNaglowek]\nctr=2000000000\nLine0=a\n[RapStopka]\nctr=-3\nLine0=b\n");
    EXPECT_EQ(setup.KRefrakcji, 0.13);
    EXPECT_EQ(setup.ndig, 2);
    EXPECT_EQ(setup.ndigkt, 4);
    EXPECT_EQ(setup.ndigh, 3);
    EXPECT_EQ(setup.stdKod, u"ABCDEFGHIJKL");
    EXPECT_EQ(setup.EdPageWidth, 11906);
    EXPECT_EQ(setup.SzkicFont.name, u"Courier New");
    EXPECT_EQ(setup.RapNaglowek.value(0), u"a");
    EXPECT_LT(setup.RapNaglowek.size(), 10);
    EXPECT_TRUE(setup.RapStopka.isEmpty());
}

TEST_F(OptionsTest, ErrorsOfAnglesFollowTheUnitOfTheFile) {
    constexpr double pi = std::numbers::pi;
    EXPECT_DOUBLE_EQ(Read("[Program]\nJK=1\n").mk, 0.002 * pi / 200);
    EXPECT_DOUBLE_EQ(Read("[Program]\nJK=0\n").mk, 20.0 / 3600 * pi / 180);
    EXPECT_DOUBLE_EQ(Read("[Program]\nJK=2\n").WyrMAz, 0.006 * pi / 180);
}

TEST_F(OptionsTest, TheProgramsFileAloneSpeaksForTheMachine) {
    TSetup setup;
    setup.comPortName = u"COM11"_qs;
    setup.DecimalSeparator = u',';
    ASSERT_TRUE(WriteMachineOptions(setup, path));
    EXPECT_FALSE(Text().contains("JK="));
    TSetup back;
    ReadOptions(back, path, OptionsFile::Program);
    EXPECT_EQ(back.comPortName, u"COM11");
    EXPECT_EQ(back.DecimalSeparator, u',');
}

TEST_F(OptionsTest, SettingsThatCannotBeKeptAreToldOnce) {
    platform::ScriptedPrompts user;
    for (int width : {50, 60}) {
        platform::IniFile settings(folder.filePath(u"nie ma/TACHYRA.INI"_qs));
        settings.WriteInteger(u"Grid"_qs, u"Nr"_qs, width);
        KeepSettings(settings);
    }
    EXPECT_EQ(user.Told().size(), 1);
}
