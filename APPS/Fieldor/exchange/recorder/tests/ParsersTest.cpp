#include "APPS/Fieldor/exchange/recorder/LeicaGsi.h"
#include "APPS/Fieldor/exchange/recorder/NamedRecords.h"
#include "APPS/Fieldor/exchange/recorder/SokkiaSdr.h"
#include "APPS/Fieldor/exchange/recorder/TopconRecorders.h"
#include "APPS/Fieldor/exchange/recorder/tests/RecorderJob.h"

using namespace fieldor;

namespace {

using Parser = FieldImport (*)(platform::TextReader&, const TSetup&);

struct Case {
    const char* name;
    Parser parser;
    const char* file;
    const char* job;           // as RecorderJob tells it
    const char* remarks = "";  // parts of them, one a line
    int angles = 1;            // the unit of the job
};

const Case kCases[] = {
    {"nothing", ParseLeicaGsiFile, "\r\n\x1A", ""},

    {"a station by coordinates, its points, a reading in each face", ParseLeicaGsiFile,
     "110001+00000012 84..10+00200000 85..10+00100000 86..10+00110500 88..10+00001550\r\n"
     "110002+00000A07 21.102+10000000 22.102+09950000 31..00+00020500 87..10+00001600\r\n"
     "110003+00000A07 21.102+30000000 22.102+30050000 31..00+00020500 87..10+00001600\r\n",
     "st 12 i=1.55\n"
     "A07 d=100 s=20.5 v=99.5 t=1.6\n"
     "A07 d=300 s=20.5 v=300.5 t=1.6\n"
     "pt 12 100 200 110.5"},

    {"16 characters, more than 255 in a block", ParseLeicaGsiFile,
     "*110001+00000000000TR405 21.102+0000000012345678 22.102+0000000009950000 31..06+0000000000012345 "
     "87..08+0000000000160000 51....+0000000000000000 52....+0000000000000000 53....+0000000000000000 "
     "54....+0000000000000000 55....+0000000000000000 71....+000000000000BUD1 \n",
     "st \nTR405,BUD1 d=123.45678 s=1.2345 v=99.5 t=1.6"},

    {"a station by codes, then a reference", ParseLeicaGsiFile,
     "410001+00OCUPAR 42....+00000005 43....+00000155\n"
     "410002+000000RE 42....+00000160\n"
     "110003+00000101 21.102+00000000\n"
     "110004+00000102 21.102+01000000 31..00+00010000\n",
     "st 5 i=1.55\n* 101 d=0 t=1.6\n102 d=10 s=10 t=1.6"},

    {"a code belongs to one point", ParseLeicaGsiFile,
     "410001+00000042\n110002+00000001 21.102+00000000\n110003+00000002 21.102+00000000\n", "st \n1,42 d=0\n2 d=0"},

    {"a point without a reading", ParseLeicaGsiFile, "110001+0000+100 81..00-00001500 82..00+00002500 83..00+00000000",
     "pt +100 2.5 -1.5 0"},

    {"feet", ParseLeicaGsiFile, "110001+00000001 21.102+00000000 31..01+00010000", "st \n1 d=0 s=3.048"},

    // sin 30° and cos 30°: a level distance of 86.60254 m, 50 m up, are 100 m along the slope.
    {"a station with both kinds of distances and heights", ParseLeicaGsiFile,
     "110001+00000001 21.102+00000000 22.102+10000000 31..00+00010000\n"
     "110002+00000002 21.102+00000000 32..08+08660254 33..00+00050000\n"
     "110003+00000003 21.102+00000000\n",
     "st \n1 d=0 s=10 v=100\n2 d=0 s=100 v=66.66667\n3 d=0"},

    {"height differences and level distances alone stay as they are", ParseLeicaGsiFile,
     "110001+00000001 21.102+00000000 32..00+00086603 33..00-00050000\n", "st  horizontal dh\n1 d=0 s=86.603 v=-50"},

    {"a zenith angle counts more than a height difference", ParseLeicaGsiFile,
     "110001+00000001 21.102+00000000 22.102+09000000 31..00+00010000 33..00+00001564\n", "st \n1 d=0 s=10 v=90"},

    {"a damaged word costs only itself", ParseLeicaGsiFile,
     "110001+00000001 21.102+1234567 22.102+10000000 31..00+00010000\n"
     "110002+00000002 21.102+00000000 31..00+0001x000\n"
     "110003+0000003 21.102+00000000\n"
     "110004+00000004 21.102+00000000 31..00+0001",
     "st \n1 s=10 v=100\n2 d=0\n d=0\n4 d=0",
     "Linia 1: uszkodzone słowo [21.102+1234567]\n"
     "Linia 2: Błędny format liczby [+0001x000]\n"
     "Linia 3: uszkodzone słowo [110003+0000003]\n"
     "Linia 4: uszkodzone słowo [31..00+0001]"},

    {"half a position is no point", ParseLeicaGsiFile, "110001+00000001 81..00+00001000 82..00+0000", "",
     "Linia 1: uszkodzone słowo [82..00+0000]\nLinia 1: brak współrzędnej punktu 1"},

    {"readings that repeat the coordinates of the station", ParseLeicaGsiFile,
     "110001+00000012 84..10+00200000 85..10+00100000\n"
     "110002+00000007 21.102+10000000 84..10+00200000 85..10+00100000\n",
     "st 12\n7 d=100\npt 12 100 200 0"},

    {"angles in a unit that isn't the job's", ParseLeicaGsiFile, "110001+00000001 21.104+12345678",
     "st \n1 d=123.45678", "Linia 1: według pliku kąty są w stopniach, minutach i sekundach"},
    {"angles in degrees, in a job of degrees", ParseLeicaGsiFile, "110001+00000001 21.104+12345300", "st \n1 d=123.453",
     "", 0},

    {"TCM 1100", ParseLeicaTcmFile,
     "110001+00000012 84..10+00200000 85..10+00100000 86..10+00110500 88..10+00001550\r"
     "110002+00000001 21.102+10000000 22.102+10000000 31..00+00020500 87..10+00001600\r"
     "110003+00000002 21.102+10100000\r",
     "st 12 i=1.55\n* 1 d=100 s=20.5 v=100 t=1.6\n2 d=101 t=1.6\npt 12 100 200 110.5"},

    {"SDR33 in a job of gons", ParseSdr33File,
     "00NMSDR33                               2\r\n"
     "02TP0012            1000.500        2000.250        110.000         1.550           TREE\r\n"
     "03NM1.600\r\n"
     "07TP0012            0007                            45.0000\r\n"
     "09F10012            0101            20.500          90.00000        180.0000        BUD\r\n"
     "09F20012            0012-1          20.500          270.0000        0.00000\r\n"
     "09MC0012            0102            1.000           90.00000        10.00000\r\n"
     "13F10012            0103            10.5+           90.00000        36.00000\r\n"
     "08KI0200            1100.000        2100.000        111.000         OS\r\n",
     "st 12,TREE i=1.55\n* 7 d=50 t=1.6\n101,BUD d=200 s=20.5 v=100 t=1.6\n0012-1 d=0 s=20.5 v=300 t=1.6\n"
     "103 d=40 s=10.5 v=100 t=1.6\npt 200,OS 1100 2100 111"},
    {"SDR33 with angles as the job has them, damaged", ParseSdr33File,
     "00NMSDR33                               1\r\n"
     "09F10012                            20.500          9x.00000        200.0000\r\n"
     "XX garbage\r\n",
     "st \n12 d=200 s=20.5", "Linia 2: Błędny format liczby [9x.00000]\nLinia 3: nieznany rekord [XX garbage]"},
    {"SDR20", ParseSdr20File,
     "00NMSDR20                               2\r\n"
     "02TP00121000.500  2000.250  110.000   1.550     TREE\r\n"
     "03NM1.600\r\n"
     "09F10012010120.500    90.00000  180.0000  BUD\r\n"
     "08KI02001100.000  2100.000  111.000   OS\r\n",
     "st 12,TREE i=1.55\n101,BUD d=200 s=20.5 v=100 t=1.6\npt 200,OS 1100 2100 111"},
    {"SDR20 taken for SDR33", ParseSdr33File, "00NMSDR20", "",
     "Linia 1: Ten plik nie jest w formacie SDR33, ale SDR20 , import może być niepoprawny"},

    {"named records of Topcon", ParseTopconGts7File,
     "JOB X\nSTN 100,1.600,PKT\nXYZ 2000.5,1000.5,110\nBKB 7,45.0,0.0\nBS 7,1.5,\nHV 0.0,99.5,20.5\n"
     "SS 8,1.5,BUD\nHV 100.5,100,10\nOFFSET 0.5,-0.25,0.2\nXYZ 2010,1010,111\n",
     "st 100,PKT i=1.6\n* 7 d=0\n* 7 d=0 s=20.5 v=99.5 t=1.5\n"
     "8,BUD d=100.5 s=10 v=100 t=1.3 aside=-0.25 along=0.5\npt 100 1000.5 2000.5 110\npt 8 1010 2010 111"},
    {"a free station gets its number afterwards", ParseTopconGts7File,
     "RES_OBS 1,1.5\nHD 10,20,1\nRES_OBS 2,1.5\nHD 20,20,-1\nSTN 5,1.6,\nHV 1,2,3",
     "st 5 i=1.6 horizontal dh\n1 d=10 s=20 v=1 t=1.5\n2 d=20 s=20 v=-1 t=1.5",
     "Linia 6: pomiar bez numeru celu pominięto"},
    {"named records, the zenith angle first", ParseTopconStnFileVFirst,
     "STN\t100 1.600 PKT\nXYZ 2000.5,1000.5,110\nFS 8,1.5,BUD\nHV 90.3000 45.0000 10\n",
     "st 100,PKT i=1.6\n8,BUD d=45 s=10 v=90.5 t=1.5", "", 2},
    {"named records, the direction first", ParseTopconStnFileHzFirst, "BS 8,1.5\nHV 90.3000,45.0000,10\nSS 9,1.5\n",
     "st \n* 8 d=90.5 s=10 v=45 t=1.5\n9 t=1.5", "", 2},

    {"Topcon GTS", ParseTopconGtsFile,
     "_'`101_(PKT_)1.550_+1_*BUD_,1.600_ ?+00020500m0995000+1000000d_+2_ "
     "(0000205000m09950000+10000000g_*OS_,1.7_+3_U+01000500+02000250+00110000_*PIK_+4_W+000205000m09950000+10000000g+"
     "0010005000+0020002500+0001100000_+5_      ",
     "st 101,PKT i=1.55\n1,BUD d=100 s=20.5 v=99.5 t=1.6\n2,OS d=100 s=20.5 v=99.5 t=1.7\n"
     "4 d=100 s=20.5 v=99.5 t=1.7\npt 3,PIK 1000.5 2000.25 110\npt 4 1000.5 2000.25 110"},
    {"Topcon GTS, a level distance, and a block that ends in a number", ParseTopconGtsFile,
     "\x02_+12"
     "0123\x03\r\n\x02"
     "34_ R+00020500m0995000+1000000d",
     "st  horizontal\n1234 d=100 s=20.5 v=99.5"},
    {"Topcon GTS in feet", ParseTopconGtsFile, "_+1_ (0000100000f09950000+10000000g", "st \n1 d=100 s=3.048 v=99.5"},
    {"Topcon FC-2", ParseTopconFc2File, "_'101_)1.55m_+5_*BUD_,1.6m_ a12345678_ b00995000_ c000123456_+6_ a00000000",
     "st 101 i=1.55\n5,BUD d=1234.5678 s=123.456 v=99.5 t=1.6\n6 d=0"},
    {"Topcon FCTE1, also its last record", ParseTopconFcte1File,
     "xxD101                        1.55 T                         "
     "D1       DOM                1.60  100.5   99.5     20.5    "
     "D2                          1.60  101.5   99.5     20.5    ",
     "st 101 i=1.55\n1,DOM d=100.5 s=20.5 v=99.5 t=1.6\n2 d=101.5 s=20.5 v=99.5 t=1.6"},
};

}  // namespace

TEST_F(RecorderJob, FilesBecomeStationsRowsAndPoints) {
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        session.Setup().jk = c.angles;
        session.Mesg().msgoff();
        platform::TextReader file(QString::fromUtf8(c.file));
        StoreImport(session, c.parser(file, session.Setup()));
        EXPECT_EQ(TakeNew().join(u'\n'), QString::fromUtf8(c.job));
        const QStringList expected = QString::fromUtf8(c.remarks).split(u'\n', Qt::SkipEmptyParts);
        const QStringList said = session.Mesg().Lines.filter(QStringLiteral("Linia "));
        ASSERT_EQ(said.size(), expected.size()) << said.join(u'\n').toStdString();
        for (int i = 0; i < said.size(); ++i) EXPECT_TRUE(said[i].startsWith(expected[i])) << said[i].toStdString();
    }
}

TEST_F(RecorderJob, TellsWhatItStoredAndBreaksOffWhole) {
    const QString text = QStringLiteral(
        "110001+00000012 84..10+00200000 85..10+00100000\n110002+00000007 21.102+10000000\n"
        "110003+00000008 81..10+00200000 82..10+00100000\n");
    platform::TextReader file(text), again(text);
    StoreImport(session, ParseLeicaGsiFile(file, session.Setup()));
    EXPECT_EQ(session.Mesg().Lines, QStringList({"Stanowisko 12", "1 pikiet(y)", "2 punktów", "Koniec"}));
    TakeNew();

    // The user breaks off at a point that exists: what was stored before that question stays.
    session.Points().SavePkt({"8", 1, 1, 1});
    session.Setup().kolizja = 3;
    session.Points().Questions.Collision = [&](const Punkt&, const Punkt&) -> CollisionAnswer {
        platform::Prompts::BeforeShowing();
        throw platform::Abort();
    };
    EXPECT_THROW(StoreImport(session, ParseLeicaGsiFile(again, session.Setup())), platform::Abort);
    EXPECT_EQ(TakeNew(), QStringList({"st 12", "7 d=100", "pt 8 1 1 1", "pt 12 100 200 0"}));
}
