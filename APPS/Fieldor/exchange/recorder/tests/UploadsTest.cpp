#include "APPS/Fieldor/exchange/recorder/upload/Uploads.h"

#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"
#include "APPS/Fieldor/exchange/recorder/tests/RecorderJob.h"
#include "PLATFORM/system/Clock.h"

#ifdef Q_OS_LINUX
#include <fcntl.h>
#include <unistd.h>

#include <QSocketNotifier>
#endif

using namespace fieldor;

namespace {

using Steps = std::vector<platform::ScriptedLink::Step>;

const Punkt kPoints[] = {{"12", 12345.67, -76543.21, 1234.5, "7", 1}, {"345", 1, 2, 0}};

struct Uploading : RecorderJob {
    QByteArray FileFor(int instrument, std::span<const Punkt> points = kPoints, const char* answer = "2") {
        const UploadFormat& format = *FindUploadFormat(Instruments()[instrument].UploadWriter);
        if (!format.question.prompt.isEmpty()) prompts.ReplyInput({}, QString(answer));
        if (!format.send) prompts.ReplyFiles("Zapisz jako", QStringList(dir.filePath("punkty")));
        const auto file = WriteUploadFile(session, format, points);
        return file ? ReadWholeFile(*file) : QByteArray();
    }
};

struct Sending : RecorderJob {
    platform::StandingClock clock;
    QByteArray sent;

    Sending() { platform::Clock::Use(&clock); }
    ~Sending() override { platform::Clock::Use(nullptr); }

    // The last word: of the routine, or of its error.
    QString Run(SendRoutine routine, const QByteArray& file, Steps steps, qsizetype breaksAfter = -1) {
        session.Mesg().msgoff();
        platform::ScriptedLink played(std::move(steps));
        played.breaksAfter = breaksAfter;
        const auto end = qScopeGuard([&] { sent = played.sent; });
        try {
            Transfer transfer(played, {}, session.Mesg());
            routine(transfer, file);
        } catch (const platform::DataError& error) {
            EXPECT_FALSE(played.isOpen);
            EXPECT_FALSE(session.Mesg().Lines.contains("Koniec"));
            return QString::fromUtf8(error.what());
        }
        return session.Mesg().Lines.isEmpty() ? QString() : session.Mesg().Lines.last();
    }
};

void ToTopcon(Transfer& t, const QByteArray& file) { EksportTopcon(t, file, Handshake::On); }
void ToSouth(Transfer& t, const QByteArray& file) { EksportSouth(t, file, Handshake::On); }

QByteArray Framed(const QByteArray& text) { return kStx + text + kEtx + "\r\n"; }
QByteArray Checked(const QByteArray& text) { return Framed(text + TopconChecksum(text)); }

}  // namespace

// Whatever the codes are, and whether there is a height.
TEST_F(Uploading, EachInstrumentReadsBackWhatItIsSent) {
    const Punkt points[] = {{"12", 12345.67, -76543.21, 1234.5, "7"},
                            {"13", 12355.68, -76543.21, 0},
                            {"14", 12345.69, -76543.21, 12.5, "dom 2"},
                            {"15", 12345.7, 76543.21, 12.5, "a,b"},
                            {"16", 12345.71, 76543.21, 0, "a;b|c"}};
    int readBack = 0;
    for (int i = 1; i < int(Instruments().size()); ++i) {
        const InstrumentRecord& instrument = Instruments()[i];
        if (!*instrument.UploadWriter) continue;
        SCOPED_TRACE(instrument.Name);
        ASSERT_TRUE(FindUploadFormat(instrument.UploadWriter));
        const QByteArray file = FileFor(i, points);
        // These are sent one format and give another.
        if (QList<int>({12, 13, 15, 16, 17, 21, 22, 29, 30, 31, 34, 35, 38, 41, 47, 49, 51,  52,
                        54, 62, 63, 64, 68, 69, 73, 83, 84, 85, 86, 89, 90, 91, 92, 99, 100, 101})
                .contains(i))
            continue;
        if (!*instrument.ColumnSpec) {
            StoreImport(session, ParseFieldFile(FindParser(instrument.Parser), file, session.Setup()));
        } else {
            ReadInstrumentFile(session, instrument, DataKind::Coordinates, UploadFileOf(session));
        }
        QStringList read;
        for (const QString& point : TakeNew().filter("pt ")) read << point.section(u' ', -3);
        EXPECT_EQ(read.join(u'|').toStdString(),
                  "12345.67 -76543.21 1234.5|12355.68 -76543.21 0|12345.69 -76543.21 12.5|12345.7 76543.21 12.5|"
                  "12345.71 76543.21 0");
        ++readBack;
    }
    EXPECT_GT(readBack, 0);
}

TEST_F(Uploading, FilesAreAsInstrumentsWantThem) {
    const Punkt point[] = {{"12", 5712345.678, -12.5, 100, "ab", 1}};
    const QByteArray gsi8 = "+00000012 81...0-00012500 82...0+12345678 83...0+00100000 \r\n";
    const QByteArray gsi16 =
        "*110001+0000000000000012 81..10-0000000000012500 82..10+0000005712345678 83..10+0000000000100000 \r\n";
    const std::pair<int, QByteArray> files[] = {
        {1, "_+12        _ x+712345678_ y-000012500_ z+000100000"},
        {2, "_+12        _ x5712345678_ y-000012500_ z0000100000"},
        {9, "110000" + gsi8 + "c\r\n"},
        {23, "c\r\nRCV2\r\n110001" + gsi8 + "c\r\n"},
        {14, "c\r\nFORM/SET/0\r\nc\r\nJOB/SND/COORD/2\r\n" + gsi16},
        {22,
         "GBLMOP\r\nGDIAOCOO\r\n110000+00000012.71....+10000000.81....-00012500.82....+12345678.83....+00100000.\r\n"},
        {38, "A,01\r\nG,12,5712345.6780,-12.5000,100.0000,ab\r\nZ\r\n"},
        {42, "LI=2\r\n5=12\r\n4=ab\r\n37=5712345.678\r\n38=-12.500\r\n39=100.000\r\n>\r\n"},
        {44, "5=12\r\n37=12345.678\r\n38=-12.500\r\n39=100.000\r\n>\r\n"},
        {63, "\r\n   0001           12                X       -12.50 Y    5712345.68 Z    100.00 \r\nZ\r\n"},
        {68, "0022:12:5712345.678:   -12.500:   100.000:\r\n"},
        {85, "12,5712345678.000,-12500.000,100000.000,ab,1\r\n\x04\r\n"},
        {89, "/Dg 5712345.68,-12.50,100.000,12\r\n"},
        {91, "12 ab 0 5712345.68 -12.50 100.000 0\r\n12 ab 0 5712345.68 -12.50 100.000 0\r\n"},
        {99, "12\r\n5712345.68\r\n-12.50\r\n100.000\r\n"},
    };
    for (const auto& [instrument, file] : files)
        EXPECT_EQ(FileFor(instrument, point).toStdString(), file.toStdString());
    EXPECT_EQ(SdrText({{}, session.Setup()}, {"AB", "", 4}),
              "\x02\nAB\n\x03"
              "131\n");
    EXPECT_TRUE(SdrText({{}, session.Setup()}, {QString(1000, u'~'), "", 4})
                    .endsWith("\x03"
                              "60464\n"));  // 126,000
}

TEST_F(Uploading, AnUnknownHeightIsNoZeroWhereTheFormatCanLackIt) {
    const Punkt point[] = {{"12", 1, 2}};
    EXPECT_EQ(FileFor(44, point), "5=12\r\n37=1.000\r\n38=2.000\r\n>\r\n");
    EXPECT_EQ(writers::TabbedXYH({point, session.Setup()}), "12\t1.00\t2.00\t\n");
    EXPECT_EQ(writers::Gsi8File({point, session.Setup()}),
              "110000+00000012 81...0+00002000 82...0+00001000 71....+00000000 \n! ----+\n");
    EXPECT_TRUE(writers::Sdr33({point, session.Setup()}).contains("2.0000" + QString(10 + 16 + 16, ' ') + '\n'));
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    FileFor(9, point);
    EXPECT_EQ(session.Mesg().Lines, QStringList());
    FileFor(1, point);
    EXPECT_TRUE(session.Mesg().Lines.value(0).endsWith("w pliku stoi 0 (1): 12"));
}

TEST_F(Uploading, APointWithoutACodeComesBackWithoutOne) {
    constexpr int kPavexWorkabout = 98;
    FileFor(kPavexWorkabout);
    ReadInstrumentFile(session, Instruments()[kPavexWorkabout], DataKind::Coordinates, UploadFileOf(session));
    EXPECT_EQ(session.Points().GetPktField(u"12", u"Code") + session.Points().GetPktField(u"345", u"Code"), "7");
}

TEST_F(Uploading, WhatDoesNotFitIsNotSent) {
    EXPECT_EQ(FileFor(11, kPoints, "17"), "");
    EXPECT_THROW(FileFor(11, kPoints, "x"), platform::DataError);
    const Punkt points[] = {{"12A", 1, 2, 3}, {"12", 1, 2, 3, "7B"}};
    EXPECT_EQ(FileFor(60, points),
              "For R5|Adr 0001|KR    0012|x        1.000 m   |y        2.000 m   |h        3.000 m   |\r\nEND\r\n");
    EXPECT_TRUE(session.Mesg().Lines.value(0).contains("(1): 12A\n"));
    EXPECT_TRUE(session.Mesg().Lines.value(0).contains("kody, których ten format nie przyjmuje (1): 12"));
}

TEST_F(Uploading, NamesThePointsThatWereCut) {
    const struct {
        int instrument;
        Punkt fits, doesNot;
        const char* warning;
    } cases[] = {
        {9, {"12345678", 1, 2, 3}, {"123456789", 1, 2, 3}, "numery"},
        {9, {"1", 99999.999, -99999.999, 3}, {"2", 1, 99999.9996, 3}, "Współrzędne"},
        {11, {"1234567890123456", 5712345, 7512345, 3}, {"12345678901234567", 1, 2, 3}, "numery"},
        {1, {"1234567890", 999999, -999999, 3}, {"2", 5712345, 2, 3}, "Współrzędne"},
        {2, {"1", 5712345, -999999, 3}, {"2", -5712345, 2, 3}, "Współrzędne"},
        {44, {"1", 99999, 2, 3}, {"2", 1, 2, 100000}, "Współrzędne"},
        {48, {"123456789012", 1, 2, 3}, {"2234567890123", 1, 2, 3}, "numery"},
        {50, {"1234", 5712345, 2, 3}, {"2", -5712345, 2, 3}, "Współrzędne"},
        {60, {"1234", 1, 2, 3}, {"11235", 1, 2, 3}, "numery"},
        {61, {"1234567890123", 1, 2, 3}, {"12345678901234", 1, 2, 3}, "numery"},
        {61, {"1", 1, 2, 3, "12345"}, {"2", 1, 2, 3, "123456"}, "kody"},
        {98, {"1", 1, 2, 3, "dom"}, {"2", 1, 2, 3, "dom 2"}, "kody"},
        // These characters part the fields.
        {1, {"7-3", 1, 2, 3}, {"7_3", 1, 2, 3}, "których numerów"},
        {61, {"7_3", 1, 2, 3}, {"7|3", 1, 2, 3}, "których numerów"},
        {68, {"7_3", 1, 2, 3}, {"7:3", 1, 2, 3}, "których numerów"},
        // It would become the same point.
        {9, {"12", 1, 2, 3}, {"0012", 4, 5, 6}, "których numerów"},
        {50, {"12", 1, 2, 3}, {"012", 4, 5, 6}, "których numerów"},
        {60, {"12", 1, 2, 3}, {"0012", 4, 5, 6}, "których numerów"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        session.Mesg().Lines.clear();
        EXPECT_NE(FileFor(c.instrument, std::array{c.fits, c.doesNot}), "");
        ASSERT_EQ(session.Mesg().Lines.size(), 1);
        EXPECT_TRUE(session.Mesg().Lines[0].contains(c.warning));
        EXPECT_TRUE(session.Mesg().Lines[0].endsWith("(1): " + c.doesNot.Nr));
    }
}

TEST_F(Sending, EndsWellOnlyWhenTheInstrumentTookEverything) {
    const QByteArray two = "A,01\r\nB\r\n", ack = kAckLine, mark = "\t1e20\t1e20\t1e20";
    const QByteArray first = Checked(QByteArray(128, 'a') + '0'),
                     second = Checked(QByteArray("b_").leftJustified(128) + '1');
    const struct {
        SendRoutine routine;
        QByteArray file;
        Steps steps;
        QByteArray sent;
    } cases[] = {
        {ExportGeneric, two, {}, two},
        {ExportGenericFast, "A\nB", {}, "A\r\nB\r\n"},
        {ExportPavex, two, {}, "A,01\rB\r"},
        {ExportLeica307, two, {{"1\r\n", "?"}, {"B\r\n", "?"}}, two},
        {ExportLeicaFlexLine, two, {{"1\r\n", "?\r\n"}, {"B\r\n", "?\r\n"}}, two + "\x1A\r\n"},
        {ExportGeodat, two, {{"1\r\n", ">"}}, two},
        {ExportPavexPsion, two, {{"", "?"}, {"B\r\n\r\n\r\n", "?"}}, two + "\r\n\r\n" + mark + mark + '!'},
        {ExportNikon, "A,01\r\n", {{"\r\n", ack}}, "A,01,Z,\r\n"},
        {ExportPentax, "A\r\n", {{"\r\n", ack}}, "A!\r\n\x1A"},
        {ToSouth,
         QByteArray(128, 'a') + 'b',
         {{"\r\n", ack}, {first, "\x15\r\n"}, {first, ack}, {second, ack}},
         Framed("F00F000") + first + first + second + Framed("\x04")},
        {ToTopcon,
         "",
         {{"\r\n", ack}, {"\r\n", ack}},
         Framed("F00F000") + Checked("TOPCON    +00001.000000100000-000007S") + Framed("\x04")},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(Run(c.routine, c.file, c.steps), "Koniec");
        EXPECT_EQ(sent.toStdString(), c.sent.toStdString());
        EXPECT_EQ(Run(c.routine, c.file, c.steps, 2), "Błąd transmisji") << "a line that breaks";
        if (c.steps.empty()) continue;
        const Steps fallsSilent(c.steps.begin(), c.steps.end() - 1);
        EXPECT_TRUE(Run(c.routine, c.file, fallsSilent).startsWith("Błąd transmisji"));
        EXPECT_FALSE(sent.contains(kEot));
    }
}

TEST_F(Sending, StopsAtARefusal) {
    EXPECT_EQ(Run(ExportLeicaFlexLine, "A\nB\n", {{"A\r\n", "@W427\r\n"}}), "Błąd transmisji@W427");
    EXPECT_EQ(sent, "A\r\n");
    EXPECT_TRUE(Run(ExportPentax, "A\nB\n", {{"A", "\x15"}, {"B", "\x06"}}).endsWith("1 z 2 punktów"));
    Steps refusing(5, {"\r\n", "\x15\r\n"});
    refusing[0].answer = kAckLine;
    EXPECT_TRUE(Run(ToSouth, "a", refusing).endsWith("bloku 1"));
    prompts.Reply("Sprawdź połączenie", platform::Prompts::Answer::Ok);
    prompts.Reply("Sprawdź połączenie", platform::Prompts::Answer::Abort);
    Run(ToTopcon, "a", {});
    EXPECT_EQ(sent, Framed("F00F000").repeated(2));
}

#ifdef Q_OS_LINUX
TEST_F(Uploading, GoesOverARealLine) {
    const int instrument = posix_openpt(O_RDWR | O_NOCTTY | O_NONBLOCK);
    ASSERT_TRUE(instrument >= 0 && grantpt(instrument) == 0 && unlockpt(instrument) == 0);
    const auto end = qScopeGuard([&] { close(instrument); });
    QByteArray heard;
    QSocketNotifier listening(instrument, QSocketNotifier::Read);
    QObject::connect(&listening, &QSocketNotifier::activated, [&] {
        for (char c; read(instrument, &c, 1) == 1; heard += c)
            if (c == '\n') EXPECT_EQ(write(instrument, "?\r\n", 3), 3);
    });
    const QByteArray file = FileFor(11);
    const auto port = platform::NewSerialPort();
    Transfer transfer(*port, {.settings = {.port = ptsname(instrument)}, .file = {}}, session.Mesg());
    ExportLeica307(transfer, file);
    EXPECT_EQ(heard, file);
    EXPECT_EQ(session.Mesg().Lines, QStringList("Koniec"));
}
#endif
