#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/exchange/recorder/Parsers.h"

#include <random>

#include "APPS/Fieldor/exchange/recorder/InstrumentResults.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlLines.h"
#include "APPS/Fieldor/exchange/recorder/tests/RecorderJob.h"
#include "APPS/Fieldor/exchange/recorder/tests/SampleFiles.h"

using namespace fieldor;

namespace {

bool HasLines(const SampleFile& sample) {
    return !QByteArrayList({"ParseTopconGtsFile", "ParseTopconFc2File", "ParseTopconFcte1File", "ParseUom3File"})
                .contains(sample.parser);
}

QByteArray BytesOf(const SampleFile& sample) {
    const QByteArray bytes = platform::Encode(QString::fromUtf8(sample.file)).value();
    return HasLines(sample) && !bytes.endsWith('\n') && !bytes.endsWith('\r') ? bytes + '\n' : bytes;
}

// Nothing: the file is refused.
std::optional<FieldImport> Parse(const char* parser, const QByteArray& file, int angles = 1) {
    TSetup setup;
    setup.jk = angles;
    try {
        return ParseFieldFile(FindParser(parser), file, setup);
    } catch (const platform::DataError&) {
        return {};
    }
}

// What was read and can't be changed by a later record.
std::vector<double> ValuesOf(const FieldImport& book) {
    std::vector<double> values;
    const auto add = [&](std::initializer_list<std::optional<double>> some) {
        for (const auto value : some)
            if (value) values.push_back(*value);
    };
    for (const ImportedStation& station : book.stations)
        for (const ImportedSight& s : station.sights) add({s.reading.direction, s.reading.distance});
    for (const PointLine& line : book.points) add({line.point.X, line.point.Y});
    for (const ImportedLevelLine& line : book.levelLines)
        for (const StaffReading& row : line.readings) add({row.reading, row.length});
    return values;
}

struct Files : RecorderJob {
    QStringList Import(const char* parser, const QByteArray& file) {
        session.Mesg().msgoff();
        StoreImport(session, ParseFieldFile(FindParser(parser), file, session.Setup()));
        return session.Mesg().Lines;
    }
};

}  // namespace

TEST_F(Files, BecomeTasksRowsAndPoints) {
    for (const SampleFile& sample : SampleFiles()) {
        SCOPED_TRACE(sample.name);
        session.Setup().jk = sample.angles;
        const QStringList said = Import(sample.parser, BytesOf(sample)).filter(QStringLiteral("Linia "));
        EXPECT_EQ(TakeNew().join(u'\n').toStdString(), sample.job);
        const QStringList expected = QString::fromUtf8(sample.remarks).split(u'\n', Qt::SkipEmptyParts);
        EXPECT_TRUE(std::ranges::equal(said, expected, [](auto& one, auto& its) { return one.startsWith(its); }))
            << said.join(u'\n').toStdString();
    }
}

TEST(EveryParser, TakesLinesHoweverTheyEndAndAreFramed) {
    for (const SampleFile& sample : SampleFiles()) {
        if (!HasLines(sample)) continue;
        SCOPED_TRACE(sample.name);
        const QByteArray lf = BytesOf(sample).replace("\r\n", "\n").replace('\r', '\n');
        QByteArrayList forms{QByteArray(lf).replace("\n", "\r\n"), QByteArray(lf).replace('\n', '\r'),
                             "\xEF\xBB\xBF" + platform::Decode(lf).toUtf8()};
        if (!lf.startsWith('<'))
            forms << '\x02' + lf +
                         "\x03"
                         "12345\r\n" +
                         QByteArray(40, '\0') + '\x1A';
        Parse(sample.parser, lf, sample.angles);  // some things are told only once in a run
        const FieldImport plain = *Parse(sample.parser, lf, sample.angles);
        for (const QByteArray& form : forms) {
            const auto other = Parse(sample.parser, form, sample.angles);
            ASSERT_TRUE(other);
            EXPECT_EQ(ValuesOf(*other), ValuesOf(plain)) << forms.indexOf(form);
            EXPECT_EQ(other->remarks.size(), plain.remarks.size()) << forms.indexOf(form);
        }
    }
}

TEST(EveryParser, RemarksOnAFileThatIsCutInANumber) {
    for (const SampleFile& sample : SampleFiles()) {
        if (*sample.remarks) continue;
        SCOPED_TRACE(sample.name);
        const QByteArray whole = BytesOf(sample);
        std::vector<double> known;  // of the file up to the end of any line
        for (qsizetype size = whole.size(); size > 0; --size)
            if (size == whole.size() || whole[size - 1] == '\n')
                if (const auto lines = Parse(sample.parser, whole.left(size), sample.angles))
                    std::ranges::copy(ValuesOf(*lines), std::back_inserter(known));
        for (qsizetype size = whole.size(); size > 0; --size) {
            const auto cut = Parse(sample.parser, whole.left(size), sample.angles);
            if (!cut) continue;
            const auto isKnown = [&](double value) { return std::ranges::count(known, value) > 0; };
            if (!cut->remarks.empty() || std::ranges::all_of(ValuesOf(*cut), isKnown)) continue;
            ADD_FAILURE() << "a false value without a remark: " << whole.left(size).right(40).toStdString();
            break;
        }
    }
}

TEST(EveryParser, SurvivesDamageAndTheFilesOfOthers) {
    std::mt19937 random(17);
    const QByteArray noise("x-.,;9 \t\n\r\"<>=_$*:\x03\0\xFF", 21);
    for (const SampleFile& sample : SampleFiles()) {
        SCOPED_TRACE(sample.name);
        for (int round = 0; round < 60; ++round) {
            QByteArray file = BytesOf(round < 15 ? SampleFiles()[random() % SampleFiles().size()] : sample);
            for (int i = 0; i < 3; ++i)
                file.replace(random() % file.size(), random() % 3, noise.mid(random() % noise.size(), 1));
            if (const auto book = Parse(sample.parser, file))
                EXPECT_TRUE(std::ranges::all_of(ValuesOf(*book), [](double v) { return std::isfinite(v); }));
        }
    }
}

TEST_F(Files, OfEveryInstrumentCanBeReadAndForeignOnesHoldNothing) {
    for (const InstrumentRecord& instrument : Instruments().subspan(1))
        for (const char* parser : {instrument.Parser, instrument.SecondParser}) {
            if (!*parser) continue;
            SCOPED_TRACE(parser);
            ASSERT_TRUE(FindParser(parser));
            for (const char* file : {"", "Szanowny Panie,\r\nSpis robót jest w załączniku.\r\n\r\nGeodeta\r\n"})
                if (const auto book = Parse(parser, file)) EXPECT_TRUE(book->FoundNothing());
        }
    const QStringList said = Import("ParseSharpFile", "Szanowny Panie\r\n");
    EXPECT_EQ(TakeNew(), QStringList());
    EXPECT_TRUE(said.value(0).startsWith("W pliku nie znaleziono"));
}

TEST_F(Files, StandOnTheirOwnPointsWhereTheJobHasOthersOfTheSameNumbers) {
    const QByteArray there = "C,1,K,100,200,50,1.5\nA,1,100,200,50\nD,2,0,0,1.6\nA,2,150,200,51\n";
    const QByteArray elsewhere = QByteArray(there).replace(",200,", ",700,");
    Import("ParseFoifFile", there);
    session.Setup().kolizja = kNumberAnew;  // number anew
    Import("ParseFoifFile", elsewhere);
    EXPECT_EQ(TakeNew().join('\n').toStdString(),
              "st 1,K i=1.5 X=100 Y=200 H=50\n2 d=0 v=0 t=1.6\n"
              "st 1^1,K i=1.5 X=100 Y=700 H=50\n2^2 d=0 v=0 t=1.6\n"
              "pt 1 100 200 50\npt 2 150 200 51\npt 1^1 100 700 50\npt 2^2 150 700 51");

    session.Setup().kolizja = kKeepOld;  // keep
    Import("ParseFoifFile", there);
    session.Points().SavePktH("3", 50);  // only levelled
    const QStringList said = Import("ParseFoifFile", elsewhere + "C,3,K,100,900,50,1.5\n");
    EXPECT_EQ(said.filter("stoją według pliku gdzie indziej").join('\n').section("(", 1), "1): 1")
        << said.join('\n').toStdString();
}

// And are left to them. One that was measured twice, and is listed once more, stays one.
TEST_F(Files, KeepTheirSightsToTwoPicketsOfOneNumberApart) {
    session.Setup().kolizja = kNumberAnew;
    Import("ParseFoifFile",
           "C,1,,100,200,50,1.5\nE,2,1000000,0,1.5,50\nA,2,150,200,50\n"
           "E,2,1000000,1000000,1.5,50\nA,2,100,250,50\nA,2,150.004,200,50\nA,2,150,200,50\n");
    EXPECT_EQ(TakeNew().join('\n').toStdString(),
              "st 1 i=1.5 X=100 Y=200 H=50\n2 d=0 s=50 v=100 t=1.5\n2^1 d=100 s=50 v=100 t=1.5\n"
              "pt 2 150 200 50\npt 2^1 100 250 50");
}

// Where a reference was read, "Oblicz pikiety" does it.
TEST_F(Files, LetTheRuleSettleTakenNumbersThatNoStationCanCompute) {
    for (const auto& [reference, stored] : {std::pair("", "pt 2 150 200 50"), {"D,9,0,0,1.6\n", "pt 2 700 700 0"}}) {
        session.Points().SavePkt({"2", 700, 700});
        Import("ParseFoifFile",
               QByteArray("C,1,,100,200,50,1.5\n") + reference + "E,2,1000000,0,1.5,50\nA,2,150,200,50\n");
        EXPECT_EQ(TakeNew().filter("pt 2"), QStringList(stored));
    }
}

// The instrument keeps its control points, and writes them into each day's file.
TEST_F(Files, BringNoPointThatTheJobHasThere) {
    session.Setup().kolizja = kNumberAnew;
    for (int day = 0; day < 2; ++day)
        Import("ParseLeicaGsiFile", "110001+00000007 81..10+00400000 82..10+00300000 83..10+00060000\n");
    EXPECT_EQ(TakeNew(), QStringList("pt 7 300 400 60"));
}

// Whoever computes in the office leaves the instrument in a system of its own.
TEST_F(Files, NamePicketsOfAnotherSystemOnceAndKeepNothingOfThem) {
    session.Setup().nr_strefy = kSystem2000;
    const QStringList said =
        Import("ParseFoifFile", "E,2,1000000,0,1.5,50\nA,2,150,200,50\nE,3,1000000,0,1.5,60\nA,3,160,200,50\n");
    EXPECT_TRUE(said.filter("układ").join('|').endsWith("(2): 2 3")) << said.join('|').toStdString();
    platform::Query rows(session.Database(), "select State from DETAIL where State is not null");
    rows.Open();
    EXPECT_EQ(rows.Count(), 0);
}

// Each day's numbers begin with 1, and the second day's station looks back to its first one.
TEST_F(Files, OfSeveralDaysKeepTheirStationsApart) {
    session.Setup().kolizja = kNumberAnew;
    const QStringList said = Import("ParseFoifFile",
                                    "C,1,K,100,200,50,1.5\nA,1,100,200,50\nE,2,1000000,0,1.5,50\nA,2,150,200,50\n"
                                    "C,1,K,500,600,50,1.5\nA,1,500,600,50\nE,2,1000000,0,1.5,50\nA,2,550,600,50\n"
                                    "C,2,K,550,600,50,1.5\nE,1,1000000,2000000,1.5,50\n");
    EXPECT_EQ(TakeNew().join('\n').toStdString(),
              "st 1,K i=1.5 X=100 Y=200 H=50\n2 d=0 s=50 v=100 t=1.5\n"
              "st 1^1,K i=1.5 X=500 Y=600 H=50\n2^2 d=0 s=50 v=100 t=1.5\n"
              "st 2^2,K i=1.5 X=550 Y=600 H=50\n1^1 d=200 s=50 v=100 t=1.5\n"
              "pt 1 100 200 50\npt 2 150 200 50\npt 1^1 500 600 50\npt 2^2 550 600 50");
    EXPECT_EQ(said.filter("gdzie indziej"), QStringList());
}

TEST_F(Files, TellWhichGivenPointsTheyWriteOver) {
    session.Points().SavePkt({"7", 100.35, 200, 50});
    session.Points().SavePktH("R1", 100);
    session.Setup().kolizja = kOverwrite;
    const std::pair<const char*, const char*> files[] = {
        {"ParseLeicaGsiFile", "110001+00000007 84..00+00200000 85..00+00100000\n110002+00000001 21.102+00000000\n"},
        {"ParseLeicaLevelGsiFile",
         "110001+000000R1 83..08+09950000\n110002+000000R1 331.08+00150000\n110003+0000000T 332.08+00120000\n"}};
    for (const auto& [parser, file] : files)
        for (const int told : {1, 0}) {
            const QStringList said = Import(parser, file);
            EXPECT_EQ(said.filter("Plik zmienił współrzędne punktów").size(), told) << said.join('\n').toStdString();
        }

    TakeNew();
    session.Points().SavePkt({"7", 100.35, 200, 50});
    session.Setup().kolizja = kAsk;
    session.Points().Questions.Collision = [this](const Punkt&, const Punkt& now) {
        session.Setup().kolizja = kOverwrite;  // for all
        return CollisionAnswer{now, false};
    };
    EXPECT_EQ(Import(files[0].first, files[0].second).filter("Plik zmienił współrzędne punktów").size(), 1);
}

// A traverse from 1 to 2, whose coordinates the instrument has computed, or somebody has typed.
TEST_F(Files, TellComputedCoordinatesFromTypedOnes) {
    const QByteArray measured = "C,1,,100,200,50,1.5\nA,1,100,200,50\nE,2,1000000,0,1.5,50\n",
                     computed = "A,2,150,200,50\n", stationThere = "C,2,,150,200,50,1.5\nA,2,150,200,50\n",
                     stationTyped = "C,2,,150.03,200,50,1.5\nA,2,150.03,200,50\n",
                     backsight = "E,1,1000000,2000000,1.5,50\nA,1,99.97,200,50\n",
                     again = "E,3,1000000,0,1.5,50\nA,1,100,200,50\n",
                     twoFaces = measured + computed + "E,2,3000000,0,1.5,50\nA,2,150.005,200,50\n";
    const struct {
        const char* what;
        QByteArray file;
        QSet<QString> computed;
        std::vector<double> X;  // of what is left
        const char* parser = "ParseFoifFile";
    } cases[] = {{"behind the reading", measured + computed + stationThere, {"2"}, {100, 150}},
                 {"with the station", measured + stationTyped, {}, {100, 150.03}},
                 {"both", measured + computed + stationTyped, {}, {100, 150.03}},
                 {"at the first face", twoFaces + "C,2,,150,200,50,1.5\nA,2,150,200,50\n", {"2"}, {100, 150}},
                 {"a typed backsight, measured", measured + stationTyped + backsight + again, {}, {100, 150.03}},
                 {"a known station, measured", "C,1,,100,200,50,1.5\nC,2,,150,200,50,1.5\n" + backsight, {}, {100}},
                 {"set out", "A,5,90,200,50\nC,1,,100,200,50,1.5\nE,5,1000000,0,1.5,10\nA,5,90.02,200,50\n", {}, {90}},
                 {"without lines",
                  "_'1_)1.5_+2_W+000500000m10000000+00000000g+0001500000+0002000000+0000500000"
                  "_+3_W+000500000m10000000+10000000g+0001000000+0002500000+0000500000_'2_",
                  {"2", "3"},
                  {150, 100},
                  "ParseTopconGtsFile"},
                 {"anywhere, where the file calls them so",
                  "<LandXML><CgPoints><CgPoint name=\"1\" role=\"control point\">100 200 50</CgPoint>"
                  "<CgPoint name=\"2\" role=\"measured\">150 200 50</CgPoint></CgPoints><Survey>"
                  "<InstrumentSetup stationName=\"1\"><RawObservation horizAngle=\"0\" slopeDistance=\"50\">"
                  "<TargetPoint name=\"2\"/></RawObservation></InstrumentSetup><InstrumentSetup stationName=\"2\">"
                  "<RawObservation horizAngle=\"0\" slopeDistance=\"50\"><TargetPoint name=\"1\"/></RawObservation>"
                  "</InstrumentSetup></Survey></LandXML>",
                  {"2"},
                  {100, 150},
                  "ParseLandXmlFile"}};
    for (const auto& c : cases) {
        FieldImport book = ParseFieldFile(FindParser(c.parser), c.file, session.Setup());
        TakeComputedPoints(session, book, {});
        std::vector<double> X;
        QSet<QString> computed;
        for (const PointLine& line : book.points) {
            X.push_back(line.point.X);
            if (*line.isMeasured) computed << line.point.Nr;
        }
        EXPECT_EQ(computed, c.computed) << c.what;
        EXPECT_EQ(X, c.X) << c.what;
    }
}

TEST_F(Files, GiveABenchmarkOnlyAPlaceUntilItsStationIsComputed) {
    Points& points = session.Points();
    points.SavePktH("2", 49);
    session.Setup().kolizja = kOverwrite;
    Import("ParseFoifFile", "C,1,,100,200,50,1.5\nA,1,100,200,50\nE,2,1000000,0,1.5,50\nA,2,150,200,50\n");
    Punkt benchmark;
    EXPECT_TRUE(points.FindPkt(u"2", benchmark) && benchmark.X == 150 && benchmark.H == 49);
}

TEST_F(Files, CloseALevellingLineOnlyOnAKnownHeight) {
    Import("ParseFoifFile", "C,1,,100,200,50,1.5\nA,1,100,200,50\nE,2,1000000,0,1.5,50\nA,2,150,200,50\n");
    for (const char* end : {"1", "2"})
        Import("ParseLeicaLevelGsiFile",
               QByteArray("110001+000000R1 83..08+04970000\n110002+000000R1 331.08+00150000\n110003+0000000") + end +
                   " 332.08+00120000\n");
    EXPECT_EQ(TakeNew().filter("NWK"), QStringList({"NWK R1>1 h1=49.7 h2=50 res=0", "NWK R1>2 h1=49.7 res=0"}));
}

TEST_F(Files, TakeNoZerosForThePlacesOfTheirStations) {
    const QByteArray first =
        "110001+00000001 84..10+00000000 85..10+00000000 86..10+00000000\n110002+00000005 21.102+00000000\n";
    const QStringList said = Import("ParseLeicaGsiFile", first + QByteArray(first).replace("+00000001 ", "+00000002 "));
    EXPECT_EQ(TakeNew(), QStringList({"st 1", "5 d=0", "st 2", "5 d=0"}));
    EXPECT_EQ(said.filter("Plik ma zera").join(u'|').section(u'(', 1), "2): 1 2");
    for (const int zone : {0, 7}) {
        session.Setup().nr_strefy = zone;
        Import("ParseLeicaGsiFile", first);
        EXPECT_EQ(TakeNew(), QStringList({"st 1", "5 d=0"}));
    }
}

TEST_F(Files, SayWhatWasConvertedAndWhereTheyWent) {
    EXPECT_EQ(Import("ParseLeicaGsiFile", "110001+00000001 21.103+09000000\n"),
              QStringList({"1 pikieta", "Kąty w pliku są w stopniach dziesiętnych: przeliczono je i wpisano w gradach",
                           "Koniec"}));
    EXPECT_EQ(Import("ParseLevelDlFile", "B7\nGP7 1.2m 25m\n"),
              QStringList({"Reper 7", "KONIEC - Obserwacje są w menu Rejestrator->Edycja pomiarów niwelacji"}));
}

TEST_F(Files, OfASatelliteReceiverAreNumberedOn) {
    const QByteArray file =
        "$GPGGA,1,5213.5,S,02059.25,E,1\n$GPRMC,1,5213.5,N\n$GPGLL,,,,,1\n$GPGLL,5213.5,N,02059.25,W*00\n"
        "$GPGGA,1,5213.5,S,02059.25,E,0\n$GPGLL,5213.5,N,02059.25,W,1,V\n";
    const QStringList said = Import("ParseNmeaFile", file);
    const int first = TakeNew().value(0).mid(6).split(u' ')[0].toInt();
    EXPECT_EQ(said, QStringList({"Linia 3: brak pozycji", "Linia 4: błędna suma kontrolna", "Linia 5: brak pozycji",
                                 "Linia 6: brak pozycji",
                                 QString("1 punkt dopisano do bazy, ostatni dopisany to GPS%1").arg(first), "Koniec"}));
    Import("ParseNmeaFile", file);
    EXPECT_EQ(TakeNew(), QStringList(QString("pt GPS%1 -52.135 20.5925 0").arg(first + 1)));
}

TEST(LandXml, IsRefusedWhenItIsCutOrBadlyNested) {
    const QByteArray begin = "<LandXML><CgPoints><CgPoint name=\"7\">1 2 3</CgPoint>";
    EXPECT_TRUE(Parse("ParseLandXmlFile", begin + "</CgPoints></LandXML>"));
    EXPECT_FALSE(Parse("ParseLandXmlFile", begin + "</CgPoints>"));
    EXPECT_FALSE(Parse("ParseLandXmlFile", begin + "</LandXML></CgPoints>"));
}

TEST(LandXml, LosesNothingBetweenThePiecesOfALongFile) {
    constexpr int kPoints = 9000;
    QByteArray file = "<LandXML>\n";
    for (int i = 0; i < kPoints; ++i)
        file += QString("<!-- <a> --><CgPoint name=\"żółć%1\">%1 2.5</CgPoint>\n").arg(i).toUtf8();
    const auto book = Parse("ParseLandXmlFile", file + "</LandXML>");
    ASSERT_TRUE(book);
    ASSERT_EQ(book->points.size(), size_t(kPoints));
    for (int i = 0; const PointLine& read : book->points) {
        ASSERT_EQ(std::tuple(read.point.Nr, read.point.X, read.point.Y, read.line),
                  std::tuple("żółć" + QString::number(i), double(i), 2.5, i + 2));
        ++i;
    }
}

TEST(XmlLines, GiveTheTextOfAWholeTag) {
    const struct {
        QStringView line, value;
        bool has;
    } cases[] = {{u"<Name> P12 </Name>", u" P12 ", true},
                 {u"<Name></Name>", u"", false},
                 {u"<Name>P12", u"P12", false},
                 {u"<Names>x</Names>", u"", false},
                 {u"<Name a=\"1\">P12</Name>", u"", false}};
    for (const auto& c : cases) {
        EXPECT_EQ(GetXmlTagValue(c.line, u"Name").toString(), c.value.toString());
        EXPECT_EQ(HasXmlTagValue(c.line, u"Name"), c.has);
    }
}

// The station that was read has been changed in the program, and the file since.
TEST_F(RecorderJob, WhatAFileBringsOnceMoreStandsInTheJobOnce) {
    using enum platform::Prompts::Answer;
    const QByteArray station("110001+00000012 84..10+00200000 85..10+00100000 88..10+00001500\n"),
        first("110002+00000001 21.102+10000000 22.102+10000000 31..00+00020500 87..10+00001300\n"),
        second("110003+00000002 21.102+10100000 22.102+10000000 31..00+00020600 87..10+00001300\n"),
        third("110004+00000003 21.102+10200000 22.102+10000000 31..00+00020700 87..10+00001300\n");
    const QString plain("st 12 i=1.5 X=100 Y=200|1 d=100 s=20.5 v=100 t=1.3|2 d=101 s=20.6 v=100 t=1.3"),
        raised = QString(plain).replace("t=1.3", "t=1.6");
    const struct {
        const char* change;
        QByteArray file;
        std::optional<platform::Prompts::Answer> takesFile;  // nothing: there is no question
        QString job, told;
    } cases[] = {
        {"", first + second, {}, plain, ""},
        {"", first + second + third, {}, plain + "|3 d=102 s=20.7 v=100 t=1.3", "usuń je znowu (1): 3"},
        {"", first, {}, plain, "usuń też ich wiersze (1): 2"},
        {"update DETAIL set F4 = 1.6", first + second, No, raised, ""},
        {"update DETAIL set F4 = 1.6", first + second, Yes, plain, ""},
        {"update DETAIL set Nr1 = 'K'", first + second, {}, QString(plain).replace(" d=", ",K d="), ""},
        {"update DETAIL set Nr = Nr + 1", first + second, Yes, plain, "popraw je znowu (1): 3"},
        {"update DETAIL set F2 = 20 where Nr = '2'", first + second, No, QString(plain).replace("20.6", "20"), ""},
        {"update DETAIL set F2 = 20 where Nr = '2'", first + second, Yes, plain, ""},
        {"update DETAIL set F2 = F2 + 1", first + second, No, QString(plain).replace("s=20", "s=21"), ""},
        {"update DETAIL set Nr = '102', F2 = 20 where Nr = '2'", first + second, No,
         QString(plain).replace("2 d=101 s=20.6", "102 d=101 s=20"), ""},
        {"update DETAIL set F1 = 102 where Nr = '2'", first + second, No, QString(plain).replace("101", "102"), ""},
        {"update MASTER set N1 = '13', F1 = 1.6", first + second, No, QString(plain).replace("12 i=1.5", "13 i=1.6"),
         ""},
        {"update MASTER set N1 = '13', F1 = 1.6", first + second, Yes, plain, "popraw je znowu (1): 13"},
    };
    const auto read = [&](const QByteArray& sights) {
        session.Mesg().Lines.clear();
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), station + sights, session.Setup()));
        return session.Mesg().Lines.join(u'|');
    };
    for (const auto& c : cases) {
        SCOPED_TRACE((c.change + (' ' + c.file)).toStdString());
        EXPECT_FALSE(read(first + second).contains("już w obiekcie"));
        session.Database().Execute(c.change);
        if (c.takesFile) prompts.Reply("Wpisać dane z pliku?", *c.takesFile);
        const QString told = read(c.file);
        EXPECT_TRUE(told.contains("już w obiekcie (1): 1") && told.contains(c.told)) << told.toStdString();
        EXPECT_EQ(told.contains("Jeżeli"), !c.told.isEmpty()) << told.toStdString();
        EXPECT_EQ(TakeNew().filter(QRegularExpression("^[^p]")).join(u'|'), c.job);
    }
    read(first);
    session.Database().Execute("update MASTER set Typ1 = 1");  // its distances are horizontal by now
    EXPECT_TRUE(read(first + second).contains("Skasuj zbędne (1): "));
}

// They stand beside a height difference, which is the same in any unit.
TEST_F(RecorderJob, DirectionsDontJoinAStationInAnotherUnit) {
    QByteArray file("110001+00000012 84..10+00200000 85..10+00100000 88..10+00001500\n");
    const auto read = [&](const char* sight) {
        file += sight;
        session.Mesg().Lines.clear();
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), file, session.Setup()));
        KeepSetupWhereNone(session.Database(), session.Setup());
        return session.Mesg().Lines.join(u'|');
    };
    read("110002+00000001 21.102+10000000 32..00+00020500 33..00+00001300\n");
    EXPECT_TRUE(read("110003+00000002 21.102+10100000 32..00+00020600 33..00+00001400\n").contains("Dopisano"));
    session.Setup().jk = int(AngleUnit::Degrees);
    EXPECT_TRUE(
        read("110004+00000003 21.102+10200000 32..00+00020700 33..00+00001500\n").contains("Skasuj zbędne (1): "));
}

// Many instruments write none for their stations.
TEST_F(RecorderJob, ANumberThatWasTypedStaysWhereTheFileHasNone) {
    const QByteArray file("110001+00000001 21.102+10000000 31..00+00020500\n");
    for (int day = 0; day < 2; ++day) {
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), file, session.Setup()));
        session.Database().Execute("update MASTER set N1 = '12' where N1 is null");
    }
    EXPECT_EQ(TakeNew().join(u'|'), "st 12|1 d=100 s=20.5");
}

// The circle starts from the same sight, and the pickets from 1.
TEST_F(RecorderJob, TwoSetupsOnOnePointStayApartAndASightThatWasStoredTwiceHasBothNumbers) {
    const auto read = [&](const QByteArray& sights) {
        const QByteArray station(
            "110001+00000012 84..10+00200000 85..10+00100000 88..10+00001500\n"
            "110002+0000000A 21.102+00000000 32..00+00064033\n");
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), station + sights, session.Setup()));
    };
    const QByteArray first("110003+00000001 21.102+10000000 32..00+00020500\n"),
        next("110003+00000001 21.102+20000000 32..00+00030500\n110004+00000002 21.102+20000000 32..00+00030500\n");
    for (const QByteArray& day : {first, next, next}) read(day);
    const QString station("st 12 i=1.5 X=100 Y=200 horizontal|A d=0 s=64.033|1 d=");
    EXPECT_EQ(TakeNew().filter(QRegularExpression("^[^p]")).join(u'|'),
              station + "100 s=20.5|" + station + "200 s=30.5|2 d=200 s=30.5");
}

// Each day's pickets begin with 1, and the instrument keeps all days.
TEST_F(RecorderJob, PicketsThatGotOtherNumbersInTheJobKeepThemWhenTheirFileIsReadAgain) {
    const auto day = [](const char* hundred) {
        return QByteArray(
                   "110001+0000000S 84..10+00#00000 85..10+00100000\n"
                   "110002+0000000A 21.102+00#00000\n"
                   "110003+00000001 21.102+#0000000 22.102+10000000 31..00+00020500 81..10+00#50000 "
                   "82..10+00100000\n")
            .replace('#', hundred);
    };
    session.Setup().kolizja = kNumberAnew;
    for (const QByteArray& file : {day("1"), day("2"), day("1") + day("2") + day("3")})
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), file, session.Setup()));
    EXPECT_EQ(TakeNew().join(u'|'),
              "st S X=100 Y=100|A d=1|1 d=100 s=20.5 v=100|st S^1 X=100 Y=200|A d=2|1^2 d=200 s=20.5 v=100|"
              "st S^3 X=100 Y=300|A d=3|1^4 d=300 s=20.5 v=100|"
              "pt S 100 100 0|pt 1 100 150 0|pt S^1 100 200 0|pt 1^2 100 250 0|pt S^3 100 300 0|pt 1^4 100 350 0");
}

// Under another number, and not where the instrument believes it to be.
TEST_F(RecorderJob, APicketThatWasComputedOrCorrectedIsNotStoredOnceMore) {
    const QByteArray file(
        "110001+0000000S 84..10+00200000 85..10+00100000\n110002+0000000A 21.102+00000000\n"
        "110003+00000001 21.102+10000000 31..00+00020500 81..10+00200000 82..10+00120500\n");
    for (const char* state : {"'{}'", "null"}) {
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), file, session.Setup()));
        session.Database().Execute(QByteArray("update DETAIL set Nr = '101', State = ") + state +
                                   " where Nr = '1'; delete from POINTS where Nr = '1'");
        session.Points().SavePkt({"101", 170, 200});
        prompts.Reply("niż w pliku (1): 101", platform::Prompts::Answer::No);
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), file, session.Setup()));
        EXPECT_EQ(TakeNew().filter("pt"), QStringList({"pt S 100 200 0", "pt 101 170 200 0"})) << state;
    }
}

// Whatever the rule for numbers that exist, and whichever data the user has chosen.
TEST_F(RecorderJob, APicketOfACorrectedFileStaysUntilItsStationIsComputed) {
    const QByteArray file(
        "110001+0000000S 84..10+00200000 85..10+00100000 88..10+00001500\n110002+0000000A 21.102+00000000\n"
        "110003+00000001 21.102+10000000 31..00+00020500 81..10+00200000 82..10+00120500 83..10+00050000\n");
    QByteArray farther = file, higher = file;
    farther.replace("20500", "21000");
    higher.replace("1500", "1600").replace("50000", "50100");
    const auto read = [&](const QByteArray& day) {
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), day, session.Setup()));
    };
    for (const int rule : {0, 2, 3, 4})
        for (const auto& [corrected, differs] : {std::pair(farther, "1"), {higher, "S"}})
            for (const auto takesFile : {platform::Prompts::Answer::No, platform::Prompts::Answer::Yes}) {
                session.Setup().kolizja = rule;
                read(file);
                prompts.Reply(QStringLiteral("niż w pliku (1): ") + differs, takesFile);
                read(corrected);
                EXPECT_EQ(TakeNew().filter("pt 1"), QStringList("pt 1 120.5 200 50")) << rule << differs;
            }
}

// A line rests on the order of its rows.
TEST_F(RecorderJob, ALevellingLineThatAFileBringsOnceMoreStandsInTheJobOnceOrApart) {
    const QByteArray file(
        "110001+000000R1 83..08+09950000\n110002+000000R1 32...8+02500000 331.08+00150000\n"
        "110003+0000000K 32...8+02500000 332.08+00120000\n");
    const auto read = [&] {
        session.Mesg().Lines.clear();
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaLevelGsiFile"), file, session.Setup()));
        return session.Mesg().Lines.filter("już w obiekcie").join(u'|');
    };
    EXPECT_EQ(read(), "");
    session.Database().Execute("update MASTER set F1 = 0.3");  // it was computed
    session.Database().Execute("update DETAIL set F6 = 1, H = 5");
    EXPECT_EQ(read(), "Te pomiary były już w obiekcie (1): R1");
    session.Database().Execute("update DETAIL set Nr1 = 'K7' where Nr1 = 'K'");
    prompts.Reply("niż w pliku (1): K7", platform::Prompts::Answer::No);
    read();
    session.Database().Execute("delete from DETAIL where Nr1 = 'K7'");
    EXPECT_EQ(read(), "Te zadania były już w obiekcie. Skasuj zbędne (1): [4] R1");
}

TEST_F(RecorderJob, TellsWhatItStored) {
    const QByteArray file(
        "110001+00000012 84..10+00200000 85..10+00100000\n110002+00000007 21.102+10000000\n"
        "110003+00000008 81..10+00200000 82..10+00100000\n");
    StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), file, session.Setup()));
    EXPECT_EQ(session.Mesg().Lines, QStringList({"Stanowisko 12", "1 pikieta", "2 punkty", "Koniec"}));
    TakeNew();

    // The user breaks off at a point that exists: what was stored before that question stays.
    session.Points().SavePkt({"8", 1, 1, 1});
    session.Setup().kolizja = kAsk;
    session.Points().Questions.Collision = [&](const Punkt&, const Punkt&) -> CollisionAnswer {
        platform::Prompts::BeforeShowing();
        throw platform::Abort();
    };
    session.Mesg().Lines.clear();
    StoreImport(session, ParseFieldFile(FindParser("ParseLeicaGsiFile"), file, session.Setup()));
    EXPECT_TRUE(session.Mesg().Lines.value(3).startsWith("Import przerwano,"));
    EXPECT_EQ(TakeNew(), QStringList({"st 12 X=100 Y=200", "7 d=100", "pt 8 1 1 1", "pt 12 100 200 0"}));

    // Also at a benchmark, and when the file is read again.
    session.Points().SavePkt({"R1", 1, 1, 1});
    const QByteArray levelled("110001+000000R1 83..08+09950000\n110002+000000R1 32...8+02500000 331.08+00150000\n");
    for (int i = 0; i < 2; ++i)
        StoreImport(session, ParseFieldFile(FindParser("ParseLeicaLevelGsiFile"), levelled, session.Setup()));
    EXPECT_EQ(session.Mesg().Lines.filter("Import przerwano,").size(), 3);
    EXPECT_EQ(TakeNew().filter("NWK").size(), 1);
}
