#include <gtest/gtest.h>

#include <QTemporaryDir>
#include <QTemporaryFile>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "APPS/Fieldor/exchange/points/PointText.h"
#include "APPS/Fieldor/exchange/points/PointTextImport.h"
#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/text/TextFile.h"

using namespace fieldor;
using platform::DecimalMark;
using platform::Prompts;

namespace {

struct OneJob {
    QTemporaryDir dir;
    Job job{(CreateJobTables(dir.path()), dir.path())};
    TSetup setup;
    Points points{job, setup};
    OneJob() { setup.kolizja = kOverwrite; }

    // Each point with everything that is known of it.
    QStringList All() {
        QStringList all;
        auto& rows = job.Database().Sql(
            "select Nr || ' ' || X || ' ' || Y || ' ' || H || ' ' || coalesce(Code, '') || ' ' || Type || ' ' || "
            "coalesce(ZRD, '') || ' ' || coalesce(BPP, '') || ' ' || coalesce(STB, '') || ' ' || coalesce(RZG, '') || "
            "' ' || coalesce(Operat, '') || ' ' || coalesce(COMMENT, '') || ' ' || coalesce(Nr2, '') || ' ' || "
            "coalesce(H2, '') || ' ' || coalesce(MP, '') || ' ' || coalesce(MH, '') || ' ' || DATA || ' ' || "
            "coalesce(DATA_M, '') from POINTS order by NrNum, Nr");
        while (rows.Step()) all << rows.Text(0);
        return all;
    }
    std::vector<Punkt> Numbers(const QString& numbers) {
        std::vector<Punkt> chosen;
        for (const QString& nr : numbers.split(u' ')) chosen.push_back({.Nr = nr});
        return chosen;
    }
    StoredPoints Import(const QString& text, const QString& columns, DecimalMark mark = DecimalMark::Point) {
        platform::TextReader file(text);
        return StorePoints(points, ReadPointFile(file, {columns, mark}).points);
    }
    std::string Stored(const QString& nr) {
        Punkt p;
        if (!points.FindPkt(nr, p)) return "";
        return QStringLiteral("%1 %2 %3 %4").arg(p.X).arg(p.Y).arg(p.H).arg(p.kod).trimmed().toStdString();
    }
};

QStringList Errors(const QString& text, const QString& columns, DecimalMark mark = DecimalMark::Point) {
    platform::TextReader file(text);
    QStringList errors;
    for (const auto& error : ReadPointFile(file, {columns, mark}).errors) errors << error.Message();
    return errors;
}

}  // namespace

TEST(PointText, ComesBackAsItWasWritten) {
    const struct {
        const char *line, *columns;
        char16_t separator;
    } formats[] = {{"%s %s %s %s %s %s %s %s %s %s %s %s %s %s %s %s %s %s", "nxyhktzpqrocs2uwdm", u'.'},
                   {"%s;%s;%s;%s;%s;%s;%s;%s;%s;%s;%s;%s;%s;%s;%s;%s;%s;%s", "cdnyxhktzpqrosm2uw", u','},
                   {"|%25s|%-14s|%14s|%10s|%s|%s|%s|%s|%s|%s|%s|%s|%s|%s|%s|%s|%s|%s|", "*nxyhktzpqrocs2uwdm", u','}};
    for (const auto& format : formats) {
        OneJob from, to;
        from.points.SavePktEx({.Nr = "12-7/3a",
                               .Nr2 = "7",
                               .X = 5512345.67,
                               .Y = 7498765.43,
                               .H = -101.5,
                               .H2 = 99.125,
                               .mp = 0.02,
                               .mh = 0.5,
                               .kod = "ŚWIET",
                               .typ = 3,
                               .zrd = 1,
                               .bpp = 2,
                               .stb = 3,
                               .rzg = 4,
                               .operat = "P.1234.2024.5",
                               .comment = "słupek",
                               .data = QDate(1968, 2, 3).startOfDay(),
                               .data_m = QDate(2024, 12, 1).startOfDay()});
        const QString columns = QString(format.columns).remove(u'*');
        const auto text = PointFileText(from.job.Database(), from.setup, from.Numbers("12-7/3a"),
                                        {format.line, columns}, {format.separator});
        ASSERT_TRUE(text) << text.error().toStdString();
        const auto mark = format.separator == u',' ? DecimalMark::Comma : DecimalMark::Point;
        EXPECT_EQ(Errors(*text, format.columns, mark), QStringList());
        EXPECT_EQ(to.Import(*text, format.columns, mark).count, 1);
        EXPECT_EQ(to.All(), from.All()) << text->toStdString();
    }
}

TEST(PointText, ANumberWithASeparatorIsNeitherPartedNorChanged) {
    OneJob from;
    from.points.SavePkt({"3;4", 100.25, 200.5});
    const auto text = [&](const char* line) {
        return PointFileText(from.job.Database(), from.setup, from.Numbers("3;4"), {line, "nxyh"});
    };
    for (const char* line : {"%s", "%s,%s,%s,%s", "|%12s|%12s|%12s|%12s|"}) {
        OneJob to;
        EXPECT_EQ(to.Import(text(line).value(), *line == '|' ? "*nxyh" : "nxyh").count, 1);
        EXPECT_EQ(to.All(), from.All()) << line;
    }
    EXPECT_EQ(text("%s;%s;%s;%s").error(), "W numerze punktu 3;4 jest znak, który rozdziela pola");
}

TEST(PointText, ABenchmarkWithoutAPositionComesBack) {
    OneJob from;
    from.points.SavePkt({"Rp", 0, 0, 118.97});
    for (const char* line : {"%s", "%12s %12s %12s %12s", "%s,%s,%s,%s", "|%12s|%12s|%12s|%12s|"}) {
        OneJob to;
        const auto text = PointFileText(from.job.Database(), from.setup, from.Numbers("Rp"), {line, "nxyh"});
        EXPECT_EQ(to.Import(text.value(), "nxyh").count, 1) << line;
        EXPECT_EQ(to.All(), from.All()) << line;
    }
}

TEST(PointText, AnEmptyAttributeKeepsItsPlace) {
    OneJob job;
    job.points.SavePktEx({.Nr = "1", .X = 5, .Y = 6, .zrd = 1, .bpp = 2});
    job.points.SavePkt({"2", 7, 8});
    job.points.SetPktField(u"2", u"Code", "d;m 2");
    const struct {
        const char *line, *columns, *file;
    } cases[] = {
        {"%s", "nqzpr", "1 0 1 2 0\n2 0 0 0 0\n"},
        {"%s", "nkxy", "1 - 5.00 6.00\n2 d.m.2 7.00 8.00\n"},
        {"%s", "nxyk", "1 5.00 6.00 \n2 7.00 8.00 d;m 2\n"},
        {"%s %s 80 T", "nk", "1 - 80 T\n2 d.m.2 80 T\n"},
        {"%s;%s;%s", "nkx", "1;;5.00\n2;d.m 2;7.00\n"},
        // A point whose accuracy isn't known is not free of errors.
        {"%s", "nuwx", "1 - - 5.00\n2 - - 7.00\n"},
        {"%s", "n2mx", "1 - - 5.00\n2 - - 7.00\n"},
        {"%s;%s;%s", "nxu", "1;5.00;\n2;7.00;\n"},
        // What the line lacks stands behind blanks.
        {"%s,%s,%s,%s", "nxyhk", "1,5.00,6.00,0.000 \n2,7.00,8.00,0.000 d;m 2\n"},
        {"%s,%s", "nkxy", "1,- 5.00 6.00\n2,d.m.2 7.00 8.00\n"},
        {"|%s|%s|%s|%s|", "nxyhk", "|1|5.00|6.00|| \n|2|7.00|8.00|| d;m 2\n"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(
            PointFileText(job.job.Database(), job.setup, job.Numbers("1 2"), {c.line, c.columns}).value().toStdString(),
            c.file);
}

TEST(PointText, LinesAreReadByTheirLetters) {
    const struct {
        QString text, columns, nr;
        std::string stored;
        DecimalMark mark = DecimalMark::Point;
    } cases[] = {
        {"12 500.12 600.34 101.5", "nxyh", "12", "500.12 600.34 101.5"},
        {"12 500.12 600.34 101.5", "nxy*", "12", "500.12 600.34 0"},
        {"12 500,12 600,34 101,50", "nxyh", "12", "500.12 600.34 101.5"},
        {"12,500,600,101", "nxyh", "12", "500 600 101"},
        {"12;500,12;600,34", "nxy", "12", "500.12 600.34 0", DecimalMark::Comma},
        {"\t12,  500.12 ,600.34 : X ", "*nxyk", "12", "500.12 600.34 0 X"},
        {"x\n\n  \n5 6", "xy", "4", "5 6 0"},  // numbered by the true line
        {"12,,600.34,500.12\r\n", "nkyx", "12", "500.12 600.34 0"},
        {"12  500 600", "nkxy", "12", "500 600 0"},
        {"12,SL 500.12 600.34", "nkxy", "12", "500.12 600.34 0 SL"},
        {"12,SL 500 600 7", "nkxyh", "12", "500 600 7 SL"},
        {"12,SL;500;600", "nxy", "12", "500 600 0 SL"},
        {"12,SL 500.12 600.34 7", "nxyh", "12", "500.12 600.34 7 SL"},
    };
    for (const auto& c : cases) {
        OneJob one;
        EXPECT_EQ(Errors(c.text, c.columns, c.mark), QStringList());
        EXPECT_EQ(one.Import(c.text, c.columns, c.mark).count, 1) << c.text.toStdString();
        EXPECT_EQ(one.Stored(c.nr), c.stored) << c.text.toStdString();
    }
}

TEST(PointText, SaysWhichLineAndFieldIsWrong) {
    const struct {
        QString text, columns, error;
        DecimalMark mark = DecimalMark::Point;
    } cases[] = {
        {"1 5 6\n2 5 6.x\n3 7 8", "nxy", "Linia 2, pole 3: Błędny format liczby [6.x]"},
        {"1 5,5 6", "nxy", "", DecimalMark::Comma},
        {"1 5.5 6", "nxy", "Linia 1, pole 2: Błędny format liczby [5.5]", DecimalMark::Comma},
        {"1,5 5 6", "nxy", "Linia 1: punkt 1,5: w numerze nie może być odstępu ani przecinka", DecimalMark::Comma},
        {"123456789012345678901 5 6", "nxy", "Linia 1: punkt 123456789012345678901: numer ma więcej niż 20 znaków"},
        {"12,1;5;6", "nxy", "Linia 1: punkt 12,1: w numerze nie może być odstępu ani przecinka"},
        {"1 nan 6", "nxy", "Linia 1, pole 2: Błędny format liczby [nan]"},
        {"1 5 6 1.5", "nxyt", "Linia 1, pole 4: Błędny format liczby [1.5]"},
        {"1 5 6 31.31.2024", "nxyd", "Linia 1, pole 4: Błędny format liczby [31.31.2024]"},
    };
    for (const auto& c : cases) EXPECT_EQ(Errors(c.text, c.columns, c.mark).join(u'\n'), c.error);
    EXPECT_EQ(CheckReadable(u"nxyb").error(), "Zły znak w sekwencji kontrolnej: [b]");
    EXPECT_FALSE(CheckReadable(u""));
    EXPECT_EQ(CheckWritable(u"nx*y").error(), "Zły znak w sekwencji kontrolnej: [*]");
}

TEST(PointText, AForeignFileChangesControlPointsOnlyWhenAsked) {
    platform::ScriptedPrompts user;
    OneJob one;
    one.points.SavePkt({"1", 10, 10, 1, "OS", 3});
    one.points.SavePkt({"2", 20, 20, 2});
    user.Reply("Chcesz zmienić punkt osnowy 1 ?", Prompts::Answer::No);
    const StoredPoints stored = one.Import("1 11 11 x7\n2 21 21 x8\n3 0 0 x9", "nxys");
    EXPECT_EQ(stored.count, 2);
    ASSERT_EQ(stored.remarks.size(), 1u);
    EXPECT_EQ(stored.remarks[0].Message(), "Linia 1: punkt 1 pozostał bez zmian");
    EXPECT_EQ(one.Stored("1"), "10 10 1 OS");
    EXPECT_EQ(one.Stored("2"), "21 21 2");
    EXPECT_EQ(one.points.GetPktField(u"1", u"Nr2"), "");  // nor its other fields
    EXPECT_EQ(one.points.GetPktField(u"2", u"Nr2"), "x8");
}

TEST(PointText, TwoPointsWithOneNumberAreTold) {
    OneJob one;
    one.points.SavePkt({"7", 1, 1});  // that the job has it already is no news
    const StoredPoints stored = one.Import("12 5 6\n13 5 6\n12 7 8\n7 2 2\n7 3 3\n12 9 9", "nxy");
    EXPECT_EQ(stored.count, 6);
    ASSERT_EQ(stored.remarks.size(), 3u);
    EXPECT_EQ(stored.remarks[0].Message(), "Linia 3: punkt 12 jest też w linii 1");
    EXPECT_EQ(stored.remarks[1].Message(), "Linia 5: punkt 7 jest też w linii 4");
    EXPECT_EQ(stored.remarks[2].Message(), "Linia 6: punkt 12 jest też w linii 3");
}

TEST(PointText, LinesWithoutCoordinatesCompletePointsOfTheJob) {
    OneJob one;
    one.points.SavePkt({"1", 10, 10, 1, "A", 1});
    const StoredPoints stored = one.Import("1 KT 3\n2 KT 3\n1", "nkq");
    EXPECT_EQ(stored.count, 1);
    ASSERT_EQ(stored.remarks.size(), 1u);  // the line of one character holds no point
    EXPECT_EQ(stored.remarks[0].Message(), "Linia 2: punkt 2 nie ma współrzędnych, a w obiekcie go nie ma");
    EXPECT_EQ(one.Stored("1"), "10 10 1 KT");
    EXPECT_EQ(one.points.GetPktField(u"1", u"STB"), "3");
}

TEST(PointText, InstrumentFilesPassOverWhatIsUnknown) {
    OneJob one;
    const QString file = one.dir.filePath("punkty.txt");
    ASSERT_TRUE(platform::WriteTextFile(file, "a 1 5 6 2 1\nb 2 5 zły 1 1\n"));
    const auto stored = ImportPointsBySpec(one.points, file, "Bnxyai");
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->count, 1);
    EXPECT_EQ(stored->remarks.at(0).Message(), "Linia 2, pole 4: Błędny format liczby [zły]");
    EXPECT_EQ(one.points.GetPktField(u"1", u"BPP") + one.points.GetPktField(u"1", u"ZRD"), "21");
    EXPECT_FALSE(ImportPointsBySpec(one.points, one.dir.filePath("brak"), "nxy"));
}

TEST(PointText, ACodeKeepsItsWords) {
    OneJob one;
    EXPECT_EQ(one.Import("7 1 2 3 dąb  30", "nxyhk").count, 1);
    EXPECT_EQ(one.Stored("7"), "1 2 3 dąb 30");
}

TEST(PointText, AxesOfAnInstrumentFileAreNotExchanged) {
    OneJob one;
    platform::ScriptedPrompts prompts;
    const QString file = one.dir.filePath("punkty.csv");
    ASSERT_TRUE(platform::WriteTextFile(file, "Name,N,E,Z,Code\n7,100.25,200.50,3.75,OSP\n"));
    prompts.Reply("Tytuły kolumn przeczą", Prompts::Answer::No);
    EXPECT_THROW((void)ImportPointsBySpec(one.points, file, "nyxhk"), platform::Abort);
    EXPECT_EQ(one.Stored("7"), "");
}

TEST(PointText, AFormatGetsAValueForEachOfItsFields) {
    OneJob one;
    one.points.SavePkt({"12", 52.123456, 21.3, 0, "50%s"});
    one.points.SetPktField(u"12", u"ZRD", "2");
    const struct {
        const char *line, *columns;
        QString written;
    } cases[] = {{"%s", "nxyh", "12 52.12 21.30 "},
                 {"%s|%s|%s|%4s|", "nk", "12|50%s||    |"},
                 {"100%% %s", "nk", "100% 12 50%s"},
                 {"%-5.2s|%s", "nH", "12   | "},
                 {"%-5.1s|%s", "nH", "Format wiersza obcina numer punktu 12"},
                 {"%s %s %s", "bBa", "52°12'34.5600 52.20960000 nieustalony"},
                 {"%d", "n", "Błędny format wiersza: %d"},
                 {"%s %99999999999s", "nx", "Błędny format wiersza: %s %99999999999s"},
                 {"%s", "n*", "Zły znak w sekwencji kontrolnej: [*]"}};
    for (const auto& c : cases) {
        const auto lines =
            FormatPoints(one.job.Database(), one.setup, one.Numbers("12 99"), {c.line, c.columns}, {u'.'});
        EXPECT_EQ(lines ? lines->join(u'\n') : lines.error(), c.written);
    }
    EXPECT_EQ(PointFileText(one.job.Database(), one.setup, one.Numbers("12"), {"%s", "n", "Nr\nX", "#"}).value(),
              "Nr\nX\n12\n#\n");
}

TEST(PointText, LatitudesAmongMetresKeepTheirPlace) {
    OneJob one;
    one.job.Database().Sql("insert into MASTER (Type, TYP1, TYP2) values ('TRU', 6, 0)").Run();
    one.points.SavePkt({"12", 5785000.123, 7503414.47});
    one.points.SavePkt({"12g", 52.1155050675, 21.0259792071});
    const auto lines = FormatPoints(one.job.Database(), one.setup, one.Numbers("12 12g"), {"%s %s %s", "nxy"});
    EXPECT_EQ(lines.value().join(u'\n'), "12 5785000.12 7503414.47\n12g 52.11550507 21.02597921");
}

TEST(PointText, ANumberIsRoundedToTheDecimalsOfItsField) {
    OneJob one;
    one.setup.ndig = 3;
    one.points.SavePkt({"12", 5788123.999, -0.126, 101.2345});
    const struct {
        const char *line, *written;
    } cases[] = {{"%-5.5s %10.10s %9.9s %9.9s", "12    5788124.00    -0.126   101.234"},
                 {"%s|%.9s|%.5s|%.5s", "12|5788124.0|-0.13|101.2"},
                 {"%s|%.6s|%s|%s", "Format wiersza obcina współrzędne punktu 12"}};
    for (const auto& c : cases) {
        const auto lines = FormatPoints(one.job.Database(), one.setup, one.Numbers("12"), {c.line, "nxyh"});
        EXPECT_EQ((lines ? lines->join(u'\n') : lines.error()).toStdString(), c.written);
    }
}

TEST(PointText, NumbersAsInstrumentsTakeThem) {
    EXPECT_EQ(FormatFixedDecimals(2, -123.25), "-23.250");
    EXPECT_EQ(FormatFixedDecimals(10, 0.5), "0.500");
    EXPECT_EQ(FormatAngleText(AngleText::Dms, 52.59599, 4), "53°00'00.");
}

TEST(PointFiles, ALongOneIsReadInPiecesWithoutLosingOrMiscountingALine) {
    constexpr int kLines = 4000, kBad = 3999;
    QString text;
    for (int line = 1; line <= kLines; ++line)
        text += QString("%1 %2 7500000.25 101.5 ŁĄKA\r\n").arg(line).arg(line == kBad ? "x" : "5800000.75");
    text.chop(2);
    const QByteArray marked = "\xEF\xBB\xBF" + text.toUtf8();
    for (const QByteArray& bytes : {platform::EncodeFile(text), marked}) {
        QTemporaryFile file;
        ASSERT_TRUE(file.open() && file.write(bytes) == bytes.size() && file.flush());
        int whole = 0;
        const auto errors = ForEachPointLine(file.fileName(), {"nxyhk"}, [&](const PointLine& read) {
            whole += read.point.Nr.toInt() == read.line && read.point.kod == u"ŁĄKA";
        });
        EXPECT_EQ(whole, kLines - 1);
        ASSERT_EQ(errors.value().size(), 1u);
        EXPECT_EQ(errors->front().line, kBad);
    }
}
