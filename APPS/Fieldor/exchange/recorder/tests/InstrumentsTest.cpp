#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "APPS/Fieldor/exchange/recorder/Parsers.h"
#include "APPS/Fieldor/exchange/recorder/tests/RecorderJob.h"
#include "PLATFORM/text/TextFile.h"

using namespace fieldor;

// The options keep places in this table.
TEST(Instruments, StandInTheirPlaces) {
    using S = platform::SerialSettings;
    const auto all = Instruments();
    ASSERT_EQ(all.size(), 113u);
    const struct {
        int place;
        const char* name;
        int baud, dataBits;
        S::Parity parity;
        S::StopBits stopBits;
        bool xonXoff;
    } some[] = {
        {0, "Nieznany Rejestrator", 9600, 8, S::Parity::None, S::StopBits::One, false},
        {2, "Topcon seria GTS-100N,220,230N,310,GPT-2000,3000N ", 9600, 7, S::Parity::Even, S::StopBits::One, false},
        {47, "Geodat 124", 1200, 7, S::Parity::Odd, S::StopBits::Two, false},
        {92, "Hi-Target ZTS 320/360/320R/360R", 115200, 8, S::Parity::None, S::StopBits::One, false},
        {112, "Format eksportu Tachyra", 9600, 8, S::Parity::None, S::StopBits::One, false},
    };
    for (const auto& one : some) {
        SCOPED_TRACE(one.name);
        EXPECT_STREQ(all[one.place].Name, one.name);
        const S settings = all[one.place].Settings();
        EXPECT_EQ(settings.baud, one.baud);
        EXPECT_EQ(settings.dataBits, one.dataBits);
        EXPECT_EQ(settings.parity, one.parity);
        EXPECT_EQ(settings.stopBits, one.stopBits);
        EXPECT_EQ(settings.xonXoff, one.xonXoff);
    }
    for (const InstrumentRecord& one : all)
        if (const auto columns = QString::fromLatin1(one.ColumnSpec); !columns.isEmpty())  // else it has no text files
            EXPECT_TRUE(CheckReadable(columns)) << one.Name;
}

TEST_F(RecorderJob, FilesOfAnInstrumentAreReadByWhatTheyHold) {
    const QString file = dir.filePath("raw.txt"), kept = dir.filePath("kept.txt");
    ASSERT_TRUE(platform::WriteTextFile(file, "7 200 100 5 BUD\n8 200 10x 5\n"));
    ReadInstrumentFile(session, Instruments()[3], DataKind::Coordinates, file);
    EXPECT_EQ(TakeNew(), QStringList("pt 7,BUD 100 200 5"));
    EXPECT_EQ(session.Mesg().Lines.size(), 3) << "the damaged line is named";

    EXPECT_THROW(ReadInstrumentFile(session, Instruments()[9], DataKind::Observations, kept), platform::DataError);
    prompts.ReplyFiles("Zapisz jako", QStringList(kept));
    ReadInstrumentFile(session, Instruments()[0], DataKind::Observations, file);
    EXPECT_TRUE(QFile::exists(kept));
    EXPECT_TRUE(QFile::exists(file));
}
