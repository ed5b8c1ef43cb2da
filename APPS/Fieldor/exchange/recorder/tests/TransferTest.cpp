#include "APPS/Fieldor/exchange/recorder/serial/Protocols.h"
#include "APPS/Fieldor/exchange/recorder/tests/RecorderJob.h"
#include "PLATFORM/system/Clock.h"

using namespace fieldor;
using platform::Prompts;

namespace {

using Steps = std::vector<platform::ScriptedLink::Step>;

struct InstrumentOnALine : RecorderJob {
    platform::StandingClock clock;
    QString file = dir.filePath("~trans.odb");
    platform::ScriptedLink* link = nullptr;
    QByteArray sent;

    InstrumentOnALine() { platform::Clock::Use(&clock); }
    ~InstrumentOnALine() override { platform::Clock::Use(nullptr); }

    bool Run(const char* routine, Steps steps, qsizetype breaksAfter = -1, DataKind kind = DataKind::Observations) {
        session.Mesg().msgoff();
        platform::ScriptedLink played(std::move(steps));
        played.breaksAfter = breaksAfter;
        Transfer transfer(played, {.settings = {}, .file = file, .kind = kind}, session.Mesg());
        const auto end = qScopeGuard([&] { sent = played.sent; });
        const bool received = Receive(transfer, FindReceiveRoutine(routine));
        EXPECT_FALSE(played.isOpen);
        return received;
    }
    QByteArray Read() {
        QFile f(file);
        EXPECT_TRUE(f.open(QIODevice::ReadOnly));
        return f.readAll();
    }
};

QByteArray Block(const QByteArray& text, char digit) {
    const QByteArray checked = text.leftJustified(128) + digit;
    return '\x02' + checked + TopconChecksum(checked) + "\x03\r\n";
}

}  // namespace

TEST_F(InstrumentOnALine, WhatEachOneSendsIsInTheFile) {
    const struct {
        const char* routine;
        Steps steps;
        QByteArray file, sent;
        QStringList typed = {};
    } cases[] = {
        {"ImportGeneric", {{"", "a\r\nb"}, {"", "c\r\n"}}, "a\r\nbc\r\n", ""},
        {"ImportLeica",
         {{"", "110001+00000001 w\r\n"}, {"?\r\n", "110002+00000002 w\r\n! ----+\r\n"}},
         "110001+00000001 \r\n110002+00000002 \r\n",
         "?\r\n?\r\n"},
        {"ImportLeica",
         {{"", "110001+00000001 w\r\n"}, {"?\r\n", "110002+0000"}},
         "110001+00000001 \r\n110002+0000",
         "?\r\n"},
        {"ImportGif10", {{"SND3\r\n", "110001+00000001 w\r\n"}}, "110001+00000001 \r\n", "SND3\r\n\x06\r\n", {"3"}},
        {"ImportLeicaSprinter", {{"", "1234567\r\n"}, {"?\r\n", "@\r\n"}}, "1234567\r\n", "?\r\n?\r\n"},
        {"ImportLeica1600", {{"", "1w\r\n"}, {"?\r\n", "! ----+ w\r\n"}}, "1w\r\n", "?\r\n?\r\n"},
        {"ImportRec500", {{"", "Z\r\n1"}, {"B\r\n", "Z\r\n"}}, "Z\r\n1", "B\r\nB\r\n"},
        {"ImportPentax", {{"\x05", "1\r\n"}, {"\x06\r\n", "2\r\n"}}, "1\r\n2\r\n", "\x05\x06\r\n\x06\r\n"},
        {"ImportATS", {{"\x05", "1,2,3;45678901\r\n"}}, "1,2,3;4567890\r\n", "\x05\x06"},
        {"ImportLeica307",
         {{"JOB/RCV/OBSERV/2\r\n", "1w\r\n"}, {"?\r\n", "2w\r\n"}},
         "1w\r\n2w\r\n",
         "c\r\nc\r\nFORM/SET/0\r\nFORM/SET/0\r\nJOB/RCV/OBSERV/2\r\n?\r\n?\r\nc\r\nc\r\n",
         {"2"}},
        {"ImportLeica605",
         {{"c\r\n", "@E\r\n"}, {"c\r\n", "?\r\n"}, {"RCV/OBSERV\r\n", "1w\r\n"}, {"?\r\n", "! ----+\r\n"}},
         "1w\r\n",
         "c\r\nc\r\nCONF/136\r\nCONF/FORM/2\r\nCONF/FORM/3\r\nc\r\nSET/136/1\r\nRCV/OBSERV\r\n?\r\n?\r\nc\r\nc\r\n",
         {"2"}},
        {"ImportGRE",
         {{"KEBAOGFO\r\n", "110001+00000001\r\n"}, {"\x06\r\n", "! ----+\r\n"}},
         "110001+00000001\r\n",
         "a\r\na\r\nGDIAOCOO\r\nKEBAOGFO\r\n\x06\r\n\x06\r\nO\r\n",
         {"2", "10", "5"}},
        {"ImportDL100", {{"", "1\r\n"}, {"\x06,R,\r\n", "Z\r\n"}}, "1\r\nZ\r\n", "\x06,R,\r\n\x06,R,\r\n"},
        {"ImportGeodatJob",
         {{"OMC\r\n", "JOB17\r\nJOB18\r\n>"}, {"OM=17\r\n", "5=12\r\n>"}},
         "5=12\r\n>",
         "OMC\r\nOM=17\r\n",
         {"17"}},
        {"ImportGeodat400",
         {{"OM=3\r\n",
           "\x02"
           "5=12\r\x03"
           "AB\r\n"},
          {"\x06\r\n",
           "\x02"
           "7=1\r\x03"
           "AC\r\n"}},
         "5=12\r\n7=1\r\n",
         "OM=3\r\n\x06\r\n\x06\r\n",
         {"OM=3"}},
        {"ImportPavexPsion", {{"", "?AB.TXT#12&34&!}"}}, "AB.TXT\r\n12\r\n34\r\n.\r\n", ""},
        {"ImportSCR2",
         {{"\x02"
           "0100MR,BLK,00C00,00\x03"
           "DB\r\n",
           "x,Y,00,SDR33,1\x03"},
          {"00D00", "x,Y,00," + QByteArray(30, '\0') + "\x03"}},
         "SDR33,1" + QByteArray(30, '\0'),
         "\x02"
         "0100MR,BLK,00C00,00\x03"
         "DB\r\n\x02"
         "0100MR,BLK,00D00,00\x03"
         "DA\r\n"},
        {"ImportSet4C",
         {{"00B00", "x,Y,00,A B\x03"}, {"00C00", "x,N,\x03"}},
         "A\r\nB",
         "\x02"
         "0100MR,BLK,00B00,00\x03"
         "DC\r\n\x02"
         "0100MR,BLK,00C00,00\x03"
         "DB\r\n",
         {"11", "500"}},
        {"ImportTopcon",
         {{"\x05\r\n", Block("_'1", '0')},
          {"\x06\r\n", Block("_+2", '1').replace("+2", "+3")},
          {"\x15\r\n", Block("_+2", '1')},
          {"\x06\r\n", "\x04\r\n"}},
         QByteArray("_'1").leftJustified(128) + QByteArray("_+2").leftJustified(128) + "\x04\r\n",
         "\x05\r\n\x06\r\n\x15\r\n\x06\r\n\x06\r\n"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.routine);
        for (const QString& text : c.typed) prompts.ReplyInput({}, text);
        EXPECT_TRUE(Run(c.routine, c.steps));
        EXPECT_EQ(Read().toStdString(), c.file.toStdString());
        EXPECT_EQ(sent.toStdString(), c.sent.toStdString());
        EXPECT_TRUE(session.Mesg().Lines.filter("przerwana").isEmpty());
    }
}

TEST_F(InstrumentOnALine, TheUserWaitsForASilentOneOrGivesUp) {
    prompts.Reply("Brak komunikacji z instrumentem\nCzekać dalej ?", Prompts::Answer::Ok);
    prompts.Reply("Czekać dalej ?", Prompts::Answer::Abort);
    EXPECT_FALSE(Run("ImportPentax", {}));
    EXPECT_EQ(sent, "\x05\x05");
    EXPECT_EQ(Read(), "");
    EXPECT_EQ(clock.Milliseconds() / 100, 2 * kLongLimit / 100);
    prompts.ReplyInput("Podaj nr JOB", std::nullopt);
    EXPECT_FALSE(Run("ImportLeica307", {}));
}

TEST_F(InstrumentOnALine, ABrokenTransferSaysSoAndKeepsWhatCame) {
    EXPECT_THROW(Run("ImportTopcon", {{"\x05\r\n", Block("_'1", '0')}, {"\x06\r\n", "\x02_+2"}}), platform::DataError);
    EXPECT_EQ(Read(), QByteArray("_'1").leftJustified(128) + "\x02_+2");
    EXPECT_EQ(session.Mesg().Lines.size(), 1);
    EXPECT_THROW(Run("ImportSCR2", {{"", "x,Y,00,SDR33\x03"}}), platform::DataError);
    EXPECT_EQ(Read(), "SDR33");
    EXPECT_FALSE(Run("ImportPavexPsion", {{"", "?AB.TXT#12"}}));
    EXPECT_EQ(session.Mesg().Lines.size(), 1);
    EXPECT_THROW(Run("ImportLeica", {{"", "110001+00000001 w\r\n"}}, 2), platform::DataError);
    EXPECT_EQ(Read(), "110001+00000001 \r\n");
    EXPECT_TRUE(session.Mesg().Lines.value(0).startsWith("Transmisja została przerwana"));
}
