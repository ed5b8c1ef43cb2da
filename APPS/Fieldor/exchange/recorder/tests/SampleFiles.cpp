#include "APPS/Fieldor/exchange/recorder/tests/SampleFiles.h"

namespace fieldor {

static const SampleFile kSamples[] = {
    {"nothing", "ParseLeicaGsiFile", "\r\n\x1A", ""},

    {"a station by coordinates, its points, a reading in each face", "ParseLeicaGsiFile",
     "110001+00000012 84..10+00200000 85..10+00100000 86..10+00110500 88..10+00001550\r\n"
     "110002+00000A07 21.102+10000000 22.102+09950000 31..00+00020500 87..10+00001600\r\n"
     "110003+00000A07 21.102+30000000 22.102+30050000 31..00+00020500 87..10+00001600\r\n",
     "st 12 i=1.55 X=100 Y=200 H=110.5\n"
     "A07 d=100 s=20.5 v=99.5 t=1.6\n"
     "A07 d=300 s=20.5 v=300.5 t=1.6\n"
     "pt 12 100 200 110.5"},

    {"16 characters, more than 255 in a block", "ParseLeicaGsiFile",
     "*110001+00000000000TR405 21.102+0000000012345678 22.102+0000000009950000 31..06+0000000000012345 "
     "87..08+0000000000160000 51....+0000000000000000 52....+0000000000000000 53....+0000000000000000 "
     "54....+0000000000000000 55....+0000000000000000 71....+000000000000BUD1 \n",
     "st \nTR405,BUD1 d=123.45678 s=1.2345 v=99.5 t=1.6"},

    {"a station by codes, then a reference", "ParseLeicaGsiFile",
     "410001+00OCUPAR 42....+00000005 43....+00000155\n"
     "410002+000000RE 42....+00000160\n"
     "110003+00000101 21.102+00000000\n"
     "110004+00000102 21.102+01000000 31..00+00010000\n",
     "st 5 i=1.55\n* 101 d=0 t=1.6\n102 d=10 s=10 t=1.6"},

    {"a code belongs to one point", "ParseLeicaGsiFile",
     "410001+00000042\n110002+00000001 21.102+00000000\n110003+00000002 21.102+00000000\n", "st \n1,42 d=0\n2 d=0"},

    {"a point without a reading", "ParseLeicaGsiFile",
     "110001+0000+100 81..00-00001500 82..00+00002500 83..00+00000000", "pt +100 2.5 -1.5 0"},

    {"feet", "ParseLeicaGsiFile", "110001+00000001 21.102+00000000 31..01+00010000", "st \n1 d=0 s=3.048"},

    // sin 30° and cos 30°: a level distance of 86.60254 m, 50 m up, are 100 m along the slope.
    {"a station with both kinds of distances and heights", "ParseLeicaGsiFile",
     "110001+00000001 21.102+00000000 22.102+10000000 31..00+00010000\n"
     "110002+00000002 21.102+00000000 32..08+08660254 33..00+00050000\n"
     "110003+00000003 21.102+00000000\n",
     "st \n1 d=0 s=10 v=100\n2 d=0 s=100 v=66.66667\n3 d=0"},

    {"height differences and level distances alone stay as they are", "ParseLeicaGsiFile",
     "110001+00000001 21.102+00000000 32..00+00086603 33..00-00050000\n", "st  horizontal dh\n1 d=0 s=86.603 v=-50"},

    {"a zenith angle counts more than a height difference", "ParseLeicaGsiFile",
     "110001+00000001 21.102+00000000 22.102+09000000 31..00+00010000 33..00+00001564\n", "st \n1 d=0 s=10 v=90"},

    {"a damaged word costs only itself", "ParseLeicaGsiFile",
     "110001+00000001 21.102+1234567 22.102+10000000 31..00+00010000\n"
     "110002+00000002 21.102+00000000 31..00+0001x000\n"
     "110003+0000003 21.102+00000000\n"
     "110004+00000004 21.102+00000000 31..00+0001",
     "st \n1 s=10 v=100\n2 d=0\n d=0\n4 d=0",
     "Linia 1: uszkodzone słowo [21.102+1234567]\n"
     "Linia 2: Błędny format liczby [+0001x000]\n"
     "Linia 3: uszkodzone słowo [110003+0000003]\n"
     "Linia 4: uszkodzone słowo [31..00+0001]"},

    {"half a position is no point", "ParseLeicaGsiFile", "110001+00000001 81..00+00001000 82..00+0000", "",
     "Linia 1: uszkodzone słowo [82..00+0000]\nLinia 1: brak współrzędnej punktu 1"},

    {"readings that repeat the coordinates of the station", "ParseLeicaGsiFile",
     "110001+00000012 84..10+00200000 85..10+00100000\n"
     "110002+00000007 21.102+10000000 84..10+00200000 85..10+00100000\n",
     "st 12 X=100 Y=200\n7 d=100\npt 12 100 200 0"},

    {"a second set-up, of which only the height of the instrument tells", "ParseLeicaGsiFile",
     "110001+00000001 21..00+00000000 22..00+10000000 31..00+00010000 87..00+00001600 88..00+00001500\n"
     "110002+00000002 21..00+01000000 22..00+10000000 31..00+00010000 87..00+00001600 88..00+00001500\n"
     "110003+00000003 21..00+02000000 22..00+10000000 31..00+00010000 87..00+00001600 88..00+00001700\n",
     "st  i=1.5\n1 d=0 s=10 v=100 t=1.6\n2 d=10 s=10 v=100 t=1.6\nst  i=1.7\n3 d=20 s=10 v=100 t=1.6",
     "Linia 3: zmieniła się wysokość instrumentu"},

    {"angles in a unit that isn't the job's", "ParseLeicaGsiFile", "110001+00000001 21.104+09027000", "st \n1 d=100.5"},
    {"angles in degrees, in a job of degrees", "ParseLeicaGsiFile", "110001+00000001 21.104+12345300",
     "st \n1 d=123.453", "", 0},

    {"TCM 1100", "ParseLeicaTcmFile",
     "110001+00000012 84..10+00200000 85..10+00100000 86..10+00110500 88..10+00001550\r"
     "110002+00000001 21.102+10000000 22.102+10000000 31..00+00020500 87..10+00001600\r"
     "110003+00000002 21.102+10100000\r",
     "st 12 i=1.55 X=100 Y=200 H=110.5\n* 1 d=100 s=20.5 v=100 t=1.6\n2 d=101 t=1.6\npt 12 100 200 110.5"},

    {"TCM 1100, the height of the instrument before its station", "ParseLeicaTcmFile",
     "110001+00000012 84..10+00200000 85..10+00100000 88..10+00001550\r"
     "110002+00000001 21.102+10000000 22.102+10000000 31..00+00020500\r"
     "880008+00001400\r"
     "110004+00000013 84..10+00200000 85..10+00101000\r"
     "110005+00000001 21.102+10000000 22.102+10000000 31..00+00020500\r",
     "st 12 i=1.55 X=100 Y=200\n* 1 d=100 s=20.5 v=100\nst 13 i=1.4 X=101 Y=200\n* 1 d=100 s=20.5 v=100\n"
     "pt 12 100 200 0\npt 13 101 200 0"},

    {"SDR33 in a job of gons", "ParseSdr33File",
     "00NMSDR33                               1\r\n"
     "02TP0012            1000.500        2000.250        110.000         1.550           TREE\r\n"
     "03NM1.600\r\n"
     "07TP0012            0007                            45.0000\r\n"
     "09F10012            0101            20.500          90.00000        180.0000        BUD\r\n"
     "09F20012            0012-1          20.500          270.0000        0.00000\r\n"
     "09MC0012            0102            1.000           90.00000        10.00000\r\n"
     "13F10012            0103            10.5+           90.00000        36.00000\r\n"
     "08KI0200            1100.000        2100.000        111.000         OS\r\n",
     "st 12,TREE i=1.55 X=1000.5 Y=2000.25 H=110\n* 7 d=50 t=1.6\n101,BUD d=200 s=20.5 v=100 t=1.6\n0012-1 d=0 s=20.5 "
     "v=300 t=1.6\n"
     "103 d=40 s=10.5 v=100 t=1.6\npt 200,OS 1100 2100 111"},
    {"SDR33 that has lost the record of its second station", "ParseSdr33File",
     "00NMSDR33                               2\r\n"
     "02TP0001            100             200             50              1.5             \r\n"
     "09F10001            0101            20.500          90.00000        180.0000\r\n"
     "09F10002            0102            20.500          90.00000        180.0000\r\n",
     "st 1 i=1.5 X=100 Y=200 H=50\n101 d=180 s=20.5 v=90\nst 2\n102 d=180 s=20.5 v=90"},
    {"SDR33 with angles as the job has them, damaged", "ParseSdr33File",
     "00NMSDR33                               2\r\n"
     "09F10012                            20.500          9x.00000        200.0000\r\n"
     "XX garbage\r\n",
     "st \n12 d=200 s=20.5", "Linia 2: Błędny format liczby [9x.00000]\nLinia 3: nieznany rekord [XX garbage]"},
    {"SDR20", "ParseSdr20File",
     "00NMSDR20                               1\r\n"
     "02TP00121000.500  2000.250  110.000   1.550     TREE\r\n"
     "03NM1.600\r\n"
     "09F10012010120.500    90.00000  180.0000  BUD\r\n"
     "08KI02001100.000  2100.000  111.000   OS\r\n",
     "st 12,TREE i=1.55 X=1000.5 Y=2000.25 H=110\n101,BUD d=200 s=20.5 v=100 t=1.6\npt 200,OS 1100 2100 111"},
    {"SDR20 taken for SDR33", "ParseSdr33File", "00NMSDR20", "",
     "Linia 1: Ten plik nie jest w formacie SDR33, ale SDR20 , import może być niepoprawny"},

    {"named records of Topcon", "ParseTopconGts7File",
     "JOB X\nSTN 100,1.600,PKT\nXYZ 2000.5,1000.5,110\nBKB 7,45.0,0.0\nBS 7,1.5,\nHV 0.0,99.5,20.5\n"
     "SS 8,1.5,BUD\nHV 100.5,100,10\nOFFSET 0.5,-0.25,0.2\nXYZ 2010,1010,111\n",
     "st 100,PKT i=1.6 X=1000.5 Y=2000.5 H=110\n* 7 d=0\n* 7 d=0 s=20.5 v=99.5 t=1.5\n"
     "8,BUD d=100.5 s=10 v=100 t=1.3 aside=-0.25 along=0.5\npt 100 1000.5 2000.5 110\npt 8,BUD 1010 2010 111"},
    {"a point above a target of unknown height", "ParseTopconGts7File",
     "STN 1,1.5,\nSS 2,,\nHV 0.0,100,20\nOFFSET 0,0,0.2\n", "st 1 i=1.5\n2 d=0 s=20 v=100"},
    {"a point above a target of unknown height, in JobXML", "ParseJobXmlFile",
     "<JOBFile><StationRecord><StationName>1</StationName>\n"
     "<TheodoliteHeight>1.5</TheodoliteHeight></StationRecord>\n"
     "<PointRecord><Name>2</Name><HorizontalCircle>90</HorizontalCircle><VerticalCircle>90</VerticalCircle>\n"
     "<EDMDistance>20</EDMDistance><DownUpOffset>0.2</DownUpOffset></PointRecord></JOBFile>\n",
     "st 1 i=1.5\n2 d=100 s=20 v=100"},
    {"a backsight that was typed and measured, in JobXML", "ParseJobXmlFile",
     "<JOBFile><PointRecord><Name>2</Name><North>100</North><East>200</East></PointRecord>\n"
     "<StationRecord><StationName>1</StationName></StationRecord>\n"
     "<PointRecord><Name>2</Name><Classification>BackSight</Classification><HorizontalCircle>90</HorizontalCircle>\n"
     "<EDMDistance>20</EDMDistance><North>100.03</North><East>200</East></PointRecord></JOBFile>\n",
     "st 1\n* 2 d=100 s=20\npt 2 100 200 0"},
    {"the coordinates of a backsight behind those of the station", "ParseTopconGts7File",
     "STN 1001,1.5,\nXYZ 4000,2000,100\nBKB 1002,0.0,0.0\nXYZ 4500,2500,100\nHV 0.0,100,707.107\n",
     "st 1001 i=1.5 X=2000 Y=4000 H=100\n* 1002 d=0\n* 1002 d=0 s=707.107 v=100\npt 1001 2000 4000 100\npt 1002 2500 "
     "4500 100"},
    {"a slope distance that has lost its zenith angle", "ParseTopconGts7File",
     "STN 1,1.5,\nSS 2,1.5,\nSD 0.0,100,20\nSS 3,1.5,\nSD 0.0,,20\n",
     "st 1 i=1.5\n2 d=0 s=20 v=100 t=1.5\n3 d=0 s=20 t=1.5", "Linia 5: brak kąta pionowego do punktu 3"},
    {"a free station gets its number afterwards", "ParseTopconGts7File",
     "RES_OBS 1,1.5\nHD 10,20,1\nRES_OBS 2,1.5\nHD 20,20,-1\nSTN 5,1.6,\nHV 1,2,3",
     "st 5 i=1.6 horizontal dh\n1 d=10 s=20 v=1 t=1.5\n2 d=20 s=20 v=-1 t=1.5",
     "Linia 6: pomiar bez numeru celu pominięto"},
    {"named records, the zenith angle first", "ParseTopconStnFileVFirst",
     "STN\t100 1.600 PKT\nXYZ 2000.5,1000.5,110\nFS 8,1.5,BUD\nHV 90.3000 45.0000 10\n",
     "st 100,PKT i=1.6 X=1000.5 Y=2000.5 H=110\n8,BUD d=45 s=10 v=90.5 t=1.5", "", 2},
    {"named records, the direction first", "ParseTopconStnFileHzFirst", "BS 8,1.5\nHV 90.3000,45.0000,10\nSS 9,1.5\n",
     "st \n* 8 d=90.5 s=10 v=45 t=1.5\n9 t=1.5", "", 2},

    {"Topcon GTS", "ParseTopconGtsFile",
     "_'`101_(PKT_)1.550_+1_*BUD_,1.600_ ?+00020500m0995000+1000000g_+2_ "
     "(0000205000m09950000+10000000g_*OS_,1.7_+3_U+01000500+02000250+00110000_*PIK_+4_W+000205000m09950000+10000000g+"
     "0010005000+0020002500+0001100000_+5_      ",
     "st 101,PKT i=1.55\n1,BUD d=100 s=20.5 v=99.5 t=1.6\n2,OS d=100 s=20.5 v=99.5 t=1.7\n"
     "4 d=100 s=20.5 v=99.5 t=1.7\npt 3,PIK 1000.5 2000.25 110\npt 4 1000.5 2000.25 110"},
    {"Topcon GTS, a level distance, and a block that ends in a number", "ParseTopconGtsFile",
     "\x02_+12"
     "0123\x03\r\n\x02"
     "34_ R+00020500m0995000+1000000g",
     "st  horizontal\n1234 d=100 s=20.5 v=99.5"},
    {"Topcon GTS in feet", "ParseTopconGtsFile", "_+1_ (0000100000f09950000+10000000g", "st \n1 d=100 s=3.048 v=99.5"},
    {"Topcon FC-2", "ParseTopconFc2File", "_'101_)1.55m_+5_*BUD_,1.6m_ a01234567_ b00995000_ c000123456_+6_ a00000000_",
     "st 101 i=1.55\n5,BUD d=123.4567 s=123.456 v=99.5 t=1.6\n6 d=0"},
    {"Topcon FCTE1, also its last record", "ParseTopconFcte1File",
     "xxD101                        1.55 T                         "
     "D1       DOM                1.60  100.5   99.5     20.5    "
     "D2                          1.60  101.5   99.5     20.5    ",
     "st 101 i=1.55\n1,DOM d=100.5 s=20.5 v=99.5 t=1.6\n2 d=101.5 s=20.5 v=99.5 t=1.6"},

    {"SDR33 with the easting first, in feet", "ParseSdr33File",
     "00NMSDR33 V04-04.02 000000-000-00 00:00 121121\n"
     "02TP1               2000            1000            100             5\n"
     "08KI2               200             100             10\n",
     "st 1 i=1.524 X=304.8 Y=609.6 H=30.48\n"
     "pt 2 30.48 60.96 3.048"},

    {"SDR33 whose readings contradict its header", "ParseSdr33File",
     "00NMSDR33 V04-04.02 000000-000-00 00:00 111111\n"
     "09F11               2               10              100             380\n"
     "09F11               3               10              90              180\n",
     "st \n"
     "2 d=380 s=10 v=100\n"
     "3 d=180 s=10 v=90",
     "Linia 2: odczyt 380 nie może być kątem w stopniach"},

    {"SDR33 in gon, for a job in degrees", "ParseSdr33File",
     "00NMSDR33 V04-04.02 000000-000-00 00:00 211111\n"
     "09F11               2               10              100             200\n",
     "st \n"
     "2 d=180 s=10 v=90",
     "", 2},

    {"Topcon GTS in degrees, a station without a number", "ParseTopconGtsFile",
     "_'_(_)1.600_+5_ ?+00010000m0900000+1800000d_",
     "st  i=1.6\n"
     "5 d=200 s=10 v=100"},

    {"GTS-7 with its units", "ParseTopconGts7File",
     "UNITS M,D\n"
     "STN 1,1.5,\n"
     "SS 2,1.5,\n"
     "SD 180.0000,90.0000,10\n",
     "st 1 i=1.5\n"
     "2 d=200 s=10 v=100 t=1.5"},

    {"GSI with a code of a picket, and nothing behind it", "ParseLeicaGsiFile",
     "410001+00000DRZ 42....+00000000 43....+00000000\n"
     "110002+00000001 21.102+10000000\n",
     "st \n"
     "1,DRZ d=100"},

    {"GSI with a code of the surveyor for stations", "ParseLeicaGsiFile",
     "410001+00000005 42....+0000000A 43....+00001500\n"
     "110002+00000001 21.102+10000000\n",
     "st \n"
     "1,5 d=100",
     "Linia 1: pominięto słowa 42 i 43"},

    {"Geodimeter", "ParseGeodimeterFile",
     "23=1112\n"
     "2=ST1\n"
     "3=1.60\n"
     "PKT_O\n"
     "7\n"
     "21=0\n"
     "5=101,A\n"
     "4=BUD\n"
     "7=90\n"
     "8=81\n"
     "9=56.789\n"
     "37=5000\n"
     "38=6000\n"
     "39=100\n"
     "5=102\n"
     "37=1\n"
     "38=2\n"
     "2=ST2,1\n"
     "3=1.6\n"
     "5=103,1\n"
     "7=0\n"
     "11=10\n"
     "49=2.30\n"
     "6=1.5\n",
     "st ST1 i=1.6\n"
     "* 7 d=0\n"
     "101,BUD d=100 s=56.789 v=90 X=5000 Y=6000 H=100\n"
     "102 X=1 Y=2\n"
     "st ST2.1 i=1.6 horizontal dh\n"
     "103.1 d=0 s=10 v=2.2 t=1.5\n"
     "pt 101,BUD 5000 6000 100\n"
     "pt 102 1 2 0"},

    {"Geodimeter, a typed point before the first station", "ParseGeodimeterFile",
     "5=9\n37=5000\n38=6000\n2=1\n5=2\n7=90\n", "st 1\n2 d=90\npt 9 5000 6000 0"},

    {"Geodat 124", "ParseGeodat124File", "2=1 5=7,7=12.345 11=20 10=-1.5 \n",
     "st 1 horizontal dh\n"
     "7 d=12.345 s=20 v=-1.5"},

    {"Nikon DTM-300", "ParseNikonDtm300File",
     "1,2,0,9,1,2,3\n"
     "1,2,0,10,100,200,50\n"
     "1,0,0,11,20.5,10,99,1.5\n"
     "2,0,0,12\n"
     "1,2,0,13,4,5,6\n",
     "st 10 X=100 Y=200 H=50\n"
     "11 d=10 s=20.5 v=99 t=1.5\n"
     "pt 9 1 2 3\n"
     "pt 10 100 200 50\n"
     "pt 13 4 5 6"},

    {"Nikon DTM-400", "ParseNikonDtm400File",
     "1,0,0,10,BM,1.55,20,45.5\n"
     "1,1,0,10,BM,100,200,50\n"
     "1,2,0,11,K,20.5,10,99,1.5\n"
     "1,4,0,12,K,1,2,3\n",
     "st 10,BM i=1.55 X=100 Y=200 H=50\n"
     "* 20 d=45.5\n"
     "11,K d=10 s=20.5 v=99 t=1.5\n"
     "pt 10,BM 100 200 50\n"
     "pt 12,K 1 2 3"},

    {"Nikon DTM-400 with the coordinates of another point than the station", "ParseNikonDtm400File",
     "1,0,0,10,,1.55,20,45.5\n"
     "1,1,0,10,,100,200,50\n"
     "1,1,0,20,,300,400,60\n",
     "st 10 i=1.55 X=100 Y=200 H=50\n"
     "* 20 d=45.5\n"
     "pt 10 100 200 50\n"
     "pt 20 300 400 60"},

    {"Nikon DTM-300, a height behind the number of the station", "ParseNikonDtm300File",
     "1,2,0,1002-1.63,100,200,50\n"
     "1,0,0,11,20.5,10,99,1.5\n",
     "st 1002 i=1.63 X=100 Y=200 H=50\n"
     "11 d=10 s=20.5 v=99 t=1.5\n"
     "pt 1002 100 200 50"},

    {"Nikon RAW whose backsight was read before the circle was set", "ParseNikonRawFile",
     "MC,OMZ1,,5000.000,6000.000,100.000,\n"
     "ST,OMZ1,,OMZ2,,0.000,298.5937,298.5937\n"
     "F1,OMZ2,1.700,494.429,0.0000,94.0142,10:20:30,\n"
     "F2,OMZ2,1.700,494.431,200.0000,305.9858,10:20:40,\n"
     "F1,7,1.700,20.000,10.0000,99.0000,10:21:30,\n",
     "st OMZ1 i=0\n"
     "* OMZ2 d=298.5937 s=494.429 v=94.0142 t=1.7\n"
     "7 d=10 s=20 v=99 t=1.7\n"
     "pt OMZ1 5000 6000 100"},

    {"Nikon RAW", "ParseNikonRawFile",
     "CO,Angle Units: DDDMMSS\n"
     "CO,Coord Order: ENZ\n"
     "ST,100,,200,,1.550,0.0000,45.0000\n"
     "CO,-->BS/RO mean: HA:45.0G VA:90.0G SD:12.5 HT:1.7G\n"
     "SS,201,1.600,123.456,90.2700,81.0000,10:20:30,PKT\n"
     "SO,202,x,1.6,10,0,90,,\n"
     "UP,300,,6000.000,5000.000,100.000,KOD\n"
     "CO,Pt:7 Code:A Y 2 m X 1 m Z 3\n",
     "st 100 i=1.55\n"
     "* 200 d=50 s=12.5 v=100 t=1.7\n"
     "201,PKT d=100.5 s=123.456 v=90 t=1.6\n"
     "202 d=0 s=10 v=100 t=1.6\n"
     "pt 300,KOD 5000 6000 100\n"
     "pt 7,A 1 2 3"},

    {"RW5", "ParseCarlsonRw5File",
     "MO,AD0,UN1,SF1.0,AU0\n"
     "LS,HI1.500,HR1.800\n"
     "BK,OP1,BP2,BS0.0000,BC90.3000\n"
     "--GSAL,EE:20,NN:10,EL:5\n"
     "SS,OP1,FP3,AR0.2900,ZE90.0000,SD12.345,--KOD\n"
     "LS,HR2.0\n"
     "SS,OP1,FP4,AR1,ZE90,SD1\n"
     "--Reading1(D):FP5,AR2,ZE90,SD3,y,HR1.1\n"
     "BK,OP3,BP1,BS0,BC0\n"
     "LS,HI1.6,HR2\n"
     "SP,PN5,N 100.0,E 200.0,EL 10.0,--X\n"
     "GPS,PN6,LA50.1,LN20.2,EL10,--X\n",
     "st 1 i=1.5\n"
     "* 2 d=90.5\n"
     "3,--KOD d=0.48333 s=12.345 v=90 t=1.8 F7=10 F8=20 F9=5\n"
     "4 d=1 s=1 v=90 t=2\n"
     "5 d=2 s=3 v=90 t=1.1\n"
     "st 3 i=1.6\n"
     "* 1 d=0\n"
     "pt 5,--X 100 200 10",
     "Linia 12: pominięto ten i dalsze rekordy GPS", 2},

    {"PowerTopoCE", "ParseRecordCodeFile",
     "OC,OP1\n"
     "LS,HI1.5,HR1.8\n"
     "SS,OP1,FP2,AR90°00'00\",ZE95°6'0\",SD25.000,CDABC\n"
     "BK,BP2\n"
     "SS,OP5,FP3,AR10,ZE100,SD1\n"
     "OC,OP6\n"
     "SP,PN100,N 503.6,E 498.7,EL12.3\n"
     "SP,PN101,N 503.9,E 499.0\n",
     "st 1 i=1.5\n"
     "* 2,ABC d=100 s=25 v=105.66667 t=1.8\n"
     "st 6\n"
     "3 d=10 s=1 v=100 t=1.8\n"
     "pt 100 503.6 498.7 12.3\n"
     "pt 101 503.9 499 0"},

    {"PowerTopoCE export", "ParsePowerTopoExportFile",
     "1 1.5 2 K 10 99 20 a b 1.6\n"
     "1 1.5 3 K 11 99 21 a b 1.6\n"
     "2 1.4 1 K 12 99 22 a b 1.7\n",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6\n"
     "3,K d=11 s=21 v=99 t=1.6\n"
     "st 2 i=1.4\n"
     "1,K d=12 s=22 v=99 t=1.7"},

    {"Toposet PXT", "ParseToposetPxtFile",
     "0,31,0,K,9,,,,,,1,2,3,4\n"
     "0,61,0,K,1,100,200,50\n"
     "0,10,0,x,1.5\n"
     "0,61,0,K,7,1,2,3\n"
     "0,31,0,K,2,,,,,,20,10,99,1.6\n",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6\n"
     "pt 1,K 100 200 50\n"
     "pt 7,K 1 2 3",
     "Linia 1: pomiar przed pierwszym stanowiskiem"},

    {"Toposet SDR 1", "ParseToposetSdr1File",
     "2 1 100 200 50 1.5\n"
     "4 007 90.5 89.75 12.345 1.6\n",
     "st 1 i=1.5 X=100 Y=200 H=50\n"
     "* 7 d=100.55556 s=12.345 v=99.72222 t=1.6\n"
     "pt 1 100 200 50"},

    {"a text of a field program", "ParseTachTextFile",
     "0, 10,0,1,1.5\n"
     "0,11,0,2,,,,,,,,,,20,10,99,1.6\n"
     "0,xx\n"
     "0,31,0,3,,,,,,21,11,98,1.7\n"
     "0,61,0,4,100,200,50,,K\n",
     "st 1 i=1.5\n"
     "* 2 d=10 s=20 v=99 t=1.6\n"
     "3 d=11 s=21 v=98 t=1.7\n"
     "pt 4,K 100 200 50",
     "Linia 3: nieznany rekord [xx]"},

    {"Impexgeo", "ParseImpexgeoFile",
     "2  1 100 200 50 1.5 A\n"
     "4 2   10 99 20 1.6\n"
     "5 3 11 98 21 1.7 K\n"
     "5 4,SL 12 98 21 1.7\n"
     "5 4,1 13 98 21 1.7\n",
     "st 1 i=1.5 X=100 Y=200 H=50\n"
     "* 2 d=10 s=20 v=99 t=1.6\n"
     "3,K d=11 s=21 v=98 t=1.7\n"
     "4,SL d=12 s=21 v=98 t=1.7\n"
     "4.1 d=13 s=21 v=98 t=1.7\n"
     "pt 1,A 100 200 50"},

    {"GEO 2001", "ParseGeo2001File",
     "*1 abc 1.500m\n"
     ":2 10 20 99 1.6\n"
     ":2 10 20 99 1.6\n"
     "% K\n"
     "<3 0.5 -0.25\n"
     "=4 0 0 98 0\n"
     " 5 11 -1 99 -1\n"
     " 6,1 12 20 99 1.6\n"
     " 6,SL 13 20 99 1.6\n",
     "st 1 i=1.5\n"
     "* 2,K d=10 s=20 v=99 t=1.6\n"
     "3 d=10 s=20 v=99 t=1.6 aside=-0.25 along=0.5\n"
     "4 d=10 s=20 v=98 t=1.6\n"
     "5 d=11 s=0 v=99 t=0\n"
     "6.1 d=12 s=20 v=99 t=1.6\n"
     "6,SL d=13 s=20 v=99 t=1.6"},

    {"Geodos", "ParseStnTextFile",
     "n:1 k:Stn 1.5\n"
     "n:2 k: 10 99 20 1.6\n"
     "n:3 k:K 11 98 21 1.7\n",
     "st 1 i=1.5\n"
     "* 2 d=10 s=20 v=99 t=1.6\n"
     "3,K d=11 s=21 v=98 t=1.7"},

    {"points of Geodos", "ParseGeodosPointsFile",
     "9 K 1 2 3\n"
     "1 K 100,5 200 50\n",
     "pt 1,K 100.5 200 50"},

    {"Pavex Workabout", "ParsePavexWorkaboutFile",
     "1\tTCH\t1.000\t0\t1.000\t1.5\n"
     "$12\tK\t20.000\t10\t0.5\t1.6\n"
     "\n"
     "2\tTCH\t0.000\t0\t0.000\t1.4\n",
     "st 1 i=1.5 horizontal dh\n"
     "* 12,K d=10 s=20 v=0.5 t=1.6\n"
     "st 2 i=1.4"},

    {"our export in the form of Pavex", "ParseTchFile",
     "\n"
     "1\tTCH\t0.000\t0\t0.000\t1.5\n"
     "2\tK\t20.000\t10.0\t99\t1.6\n",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6"},

    {"our export as words", "ParseTchFile",
     "STA 1 1.5\n"
     "NAW  2 1.6 10 99 20\n"
     "PIK 3 1.7 11 98 21 K1\n",
     "st 1 i=1.5\n"
     "* 2 d=10 s=20 v=99 t=1.6\n"
     "3,K1 d=11 s=21 v=98 t=1.7"},

    {"Pavex TCH", "ParsePavexTchFile",
     "1.TCH\n"
     "\t0\t0\t0\t1.5\n"
     "$2\t20\t10\t99\t1.6\n"
     ".\n"
     "@7\n"
     "1.4\n"
     "3\t99999\t11\t98\t1.7\tTCH\n",
     "st 1 i=1.5\n"
     "* 2 d=10 s=20 v=99 t=1.6\n"
     "st 7 i=1.4\n"
     "3,TCH d=11 s=0 v=98 t=1.7"},

    {"Pavex, sides", "ParsePavexSidesFile",
     "A.BOK\n"
     "1\t2\t10\t99\t20\n"
     "1\t3\t11\t98\t21\n"
     ".\n"
     "2\t1\t12\t97\t22\n",
     "st 1\n"
     "2 d=10 s=20 v=99\n"
     "3 d=11 s=21 v=98\n"
     "st 2\n"
     "1 d=12 s=22 v=97"},

    {"Zeiss R5", "ParseZeissR4R5File",
     "For R5|Adr 0001|KR  ##0001|\n"
     "For R5|Adr 0001|KR        |th       1.600 m   |ih       1.500 m   |\n"
     "For R5|Adr 0001|KR AX10012|HD      20.000 m   |Hz     90.0000 DMS |h        0.500 m   |\n"
     "For R5|Adr 0001|KR    0007|Y  7512345.678 m   |X  5712345.678 m   |Z      100.000 m   |\n",
     "st 1 i=1.5 horizontal dh\n"
     "* 12,AX1 d=100 s=20 v=0.6 t=1.6\n"
     "pt 7 5712345.678 7512345.678 100"},

    {"Zeiss M5", "ParseZeissM5File",
     "For M5|Adr 00001|PI1            1    ##         |\n"
     "For M5|Adr 00001|PI1                            |                      |th          1.600 m   |ih          1.500 "
     "m   |\n"
     "For M5|Adr 00001|PI1                  #        2|SD         20.000 m   |Hz        10.0000 gon |V1        99.0000 "
     "gon |\n"
     "For M5|Adr 00001|PI1            7               |X    5712345.6789 m   |Y    7512345.6789 m   |Z             1.0 "
     "m   |\n",
     "st 1 i=1.5\n"
     "* 2,# d=10 s=20 v=99 t=1.6\n"
     "pt 7 5712345.6789 7512345.6789 1"},

    {"M5 whose orientation comes before the height of the instrument", "ParseZeissEltaCFile",
     "For M5|Adr 00001|TI  INPUT                      |th            1.6 m   |ih            1.7 m   |                  "
     "    |\n"
     "For M5|Adr 00001|PI1##                         1|                      |                      |                  "
     "    |\n"
     "For M5|Adr 00001|PI1#                          2|                      |Hz         9.0000 gon |V1        90.0000 "
     "gon |\n"
     "For M5|Adr 00001|TI  INPUT                      |th            1.6 m   |ih            1.5 m   |                  "
     "    |\n"
     "For M5|Adr 00001|PI1K                          3|SD         20.000 m   |Hz         9.0000 gon |V1        90.0000 "
     "gon |\n",
     "st 1 i=1.5\n"
     "* 2,# d=9 v=90 t=1.6\n"
     "3,K d=9 s=20 v=90 t=1.6"},

    {"M5 of two set-ups on known points", "ParseZeissEltaCFile",
     "For M5|Adr 00001|TI  KN STAT                    |\n"
     "For M5|Adr 00002|PI1           A               K|                      |Hz       100.0000 gon |\n"
     "For M5|Adr 00003|PI1           S              S1|Y        1000.000 m   |X        1050.000 m   |Z         100.000 "
     "m   |\n"
     "For M5|Adr 00004|TI  INPUT                      |th          1.600 m   |ih          1.500 m   |\n"
     "For M5|Adr 00005|PI1           S               1|SD         50.000 m   |Hz        50.0000 gon |V1       100.0000 "
     "gon |\n"
     "For M5|Adr 00006|PI1           S               1|Y        1050.000 m   |X        1050.000 m   |Z         100.000 "
     "m   |\n"
     "For M5|Adr 00007|TI  KN STAT                    |\n"
     "For M5|Adr 00008|PI1           A               P|                      |Hz         0.0000 gon |\n"
     "For M5|Adr 00009|PI1           S              S2|Y           0.000 m   |X           0.000 m   |Z           0.000 "
     "m   |\n"
     "For M5|Adr 00010|PI1                          65|SD         10.000 m   |Hz       100.0000 gon |V1       100.0000 "
     "gon |\n",
     "st S1 i=1.5 X=1050 Y=1000 H=100\n"
     "* K,A d=100\n"
     "1,S d=50 s=50 v=100 t=1.6\n"
     "st S2 i=1.5\n"
     "* P,A d=0 t=1.6\n"
     "65 d=100 s=10 v=100 t=1.6\n"
     "pt S1 1050 1000 100\n"
     "pt 1,S 1050 1050 100"},

    {"Zeiss Elta C", "ParseZeissEltaCFile",
     "For M5|Adr 00001|PI1K                          2|SD         20.000 m   |Hz         9.0000 deg |V1        90.0000 "
     "deg |\n",
     "st \n"
     "2,K d=10 s=20 v=100"},

    {"Zeiss REC 500", "ParseZeissRec500File",
     "MESSUNG Hz\n"
     "                                                   th      1.600\n"
     "                  2                 E      20.000  Hz     10.0000  h     0.500\n"
     "                  3                 X      100.00  Y      200.00   Z     50.00\n",
     "st  horizontal dh\n"
     "2 d=10 s=20 v=0.5 t=1.6\n"
     "pt 3 100 200 50"},

    {"Zeiss Rec 500 with two stations", "ParseZeissRec500bFile",
     "          2            1.600        D      20.000  Hz     10.0000  V1  99.0000\n"
     "        -999\n"
     "          2            1.600        D      20.000  Hz     10.0000  V1  99.0000\n",
     "st \n"
     "2 d=10 s=20 v=99 t=1.6\n"
     "st \n"
     "2 d=10 s=20 v=99 t=1.6"},

    {"Zeiss Rec 200", "ParseZeissRec200File", "1 2 3 002 20 10 99\n",
     "st \n"
     "2 d=10 s=20 v=99"},

    {"Zeiss DAC100", "ParseZeissDacFile",
     "1\n"
     "2 20 10 0.5 1.6\n"
     "\n"
     "7\n"
     "3 21 11 -0.5 1.7\n",
     "st 1 dh\n"
     "2 d=10 s=20 v=0.5 t=1.6\n"
     "st 7 dh\n"
     "3 d=11 s=21 v=-0.5 t=1.7"},

    {"Pentax DC1", "ParsePentaxDc1FileStaTags",
     "ENQ*DC1\n"
     "STA*0001\n"
     "INH*1.5\n"
     "PPT*2\n"
     "RTH*10\n"
     "RTV*99\n"
     "RTD*20\n"
     "PPH*1.6\n"
     "PPC:K\n",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6"},

    {"Pentax FC1 with checksums", "ParsePentaxDc1FileStsTags",
     "ENQ*DC2\n"
     "STS*1X\n"
     "PPD*2X\n"
     "RTH*10X\n"
     "RHD*12.3456X\n"
     "RVD*0.5X\n",
     "st 1 horizontal dh\n"
     "2 d=10 s=12.3456 v=0.5"},

    {"Pentax AUX", "ParsePentaxAuxFile",
     "000123STS*1\n"
     "000124\n"
     "000125PPD*2\n"
     "000126RTH*10\n",
     "st 1\n"
     "2 d=10"},

    {"Pentax ATS", "ParsePentaxAtsFile",
     "MEASURE DATA FILE\n"
     "S 1 1.500\n"
     "M 2 10 20 99 1.600\n",
     "st 1 i=1.5\n"
     "2 d=10 s=20 v=99 t=1.6"},

    {"Sokkia RAW", "ParseSokkiaRawFile",
     "A,1\n"
     "M,1,100,PKT,1.550,,,5000.000,6000.000,100.000\n"
     "0101,,,KOD,1.600,,123.456,98.7654,12.3456\n"
     "M,1,101,?,1.550,,,5000.000,6000.000,100.000\n"
     "0102,,,?,1.600,,123.456,98.7654,12.3456\n",
     "st 100,PKT i=1.55 X=5000 Y=6000 H=100\n"
     "101,KOD d=12.3456 s=123.456 v=98.7654 t=1.6\n"
     "st 101 i=1.55 X=5000 Y=6000 H=100\n"
     "102 d=12.3456 s=123.456 v=98.7654 t=1.6"},

    {"SDR5", "ParseSdrVariantFile",
     "02TP0001100       200       50        1.5\n"
     "03NM1.6\n"
     "09F10001000220        99        10        K\n"
     "09MC000100031\n"
     "13F10001000420        99        10\n"
     "08KI    00071         2         3\n",
     "st 1 i=1.5 X=100 Y=200 H=50\n"
     "2,K d=10 s=20 v=99 t=1.6\n"
     "pt 0007 1 2 3"},

    {"Tach", "ParseTachFile",
     "S1 X 1.5 1.6\n"
     "C2 20 99 10\n"
     "x 1 2 3\n"
     "3 21 98 11\n",
     "st 1 i=1.5\n"
     "* 2 d=10 s=20 v=99 t=1.6\n"
     "3 d=11 s=21 v=98 t=1.6"},

    {"SHARP", "ParseSharpFile",
     "S 1\n"
     "I 1.5\n"
     "Z 1.6\n"
     "O 2 10 99 20\n"
     "N 3 11 98 21\n"
     "X 4 100 200 50\n",
     "st 1 i=1.5\n"
     "* 2 d=10 s=20 v=99 t=1.6\n"
     "3 d=11 s=21 v=98 t=1.6\n"
     "pt 4 100 200 50"},

    {"Alphacord", "ParseAlphacordFile",
     "2 1 1.5\n"
     "3 2 1.6 K 100000 990000 20000\n"
     "EOF\n"
     "2 9 9\n",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6"},

    {"Alphacord 128", "ParseAlphacord128File",
     "1 1 1.5\n"
     "3 2 0100000 0990000 20000 1.6\n"
     "4 3 K 0110000 0980000 21000 1.7\n",
     "st 1 i=1.5\n"
     "* 2 d=10 s=20 v=99 t=1.6\n"
     "3,K d=11 s=21 v=98 t=1.7"},

    {"UOM3", "ParseUom3File",
     "           0           1                                                         1.5"
     "                                                                                    "
     "          20           2           K          20      100000      990000         1.6"
     "          21           3                     100         200          50            ",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6\n"
     "pt 3 100 200 50"},

    {"IDEX", "ParseLeicaIdexFile",
     "\tANGULAR GRADS\n"
     "POINTS(PointNo, PointID, East, North, Elevation, Code)\n"
     "1,\"BEND\",6000.000,5000.000,100.000,\"K\";\n"
     "2,\"2\",,,,\"\";\n"
     "THEMINFO(PointNo, PointID, Attribute, Value)\n"
     "1,\"BEND\",7,8;\n"
     "END DATABASE\n"
     "STN_ID\t\"1\";\n"
     "INST_HT\t1.500;\n"
     "SLOPE(TgtNo, TgtID, Hz, Vz, SDist, RefHt, Code)\n"
     "\n"
     "1,\"2\",10,99,20,1.600,\"K\";\n"
     "END SLOPE\n",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6\n"
     "pt BEND,K 5000 6000 100"},

    {"TPS report", "ParseLeicaTpsFile",
     "++++++++++++++++++++++++++\n"
     "Points\n"
     "Id E N\n"
     "---\n"
     "A1 543.125 432.875 101.234 x KOD\n"
     "Station\n"
     "a\n"
     "b\n"
     "1 200 100 50 1.5\n"
     "Measurements\n"
     "a\n"
     "b\n"
     "2 10 99 20 x y 1.6\n"
     "++++++++++++++++++++++++++\n"
     "3 1 2 3 x y 4\n",
     "st 1 i=1.5 X=100 Y=200 H=50\n"
     "2 d=10 s=20 v=99 t=1.6\n"
     "pt A1,KOD 432.875 543.125 101.234"},

    {"keys and values", "ParseFieldExportFile",
     "ST=100,1\n"
     "i=1.55\n"
     "DH=0\n"
     "3=9\n"
     "1=101,KOD\n"
     "2=KOD\n"
     "3=12.3456\n"
     "4=45.678\n"
     "5=0.123\n"
     "6=1.6\n"
     "7=5\n",
     "st 100.1 i=1.55 dh\n"
     "101,KOD d=12.3456 s=45.678 v=0.123 t=1.6"},

    {"FRT", "ParseFrtExportFile",
     "NrSta 1 kod A hi 1.5\n"
     "NrPkt 2 kod K Hz 10 V 98 D 20 ht 1.6\n"
     "NrPkt 3 kod Hz 11 V 99 D 21 ht 1.6\n",
     "st 1,A i=1.5\n"
     "2,K d=10 s=20 v=98 t=1.6\n"
     "3 d=11 s=21 v=99"},

    {"GEONET", "ParseGeonetExportFile",
     "1 h 1.5\n"
     "        0        1        2        3        4\n"
     "        2       10       20       99      1.6        K\n",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6"},

    {"for GEONET", "ParseGeonetExportFile",
     "         1  43      1.5000\n"
     "        10  100.0000    99.499   10.0000     1.600 SLO\n"
     "        11   -1.0000    50.000    0.0000    -1.000 \n"
     "         0    0.0000     0.000    0.0000     1.500\n",
     "st 1 i=1.5 horizontal dh\n"
     "10,SLO d=100 s=99.499 v=10 t=1.6\n"
     "11 s=50 v=0"},

    {"offsets", "ParseOffsetsFile",
     "1,10.00,2.50,0,ABC,100,101\n"
     "2,20.00,-1.20,0,,100,101\n"
     "3,5,0,0,,101,102\n"
     "100,5000.00,6000.00,100.00,PKT\n",
     "DOM 100>101 res=0\n"
     "1,ABC F1=10 F2=2.5\n"
     "2 F1=20 F2=-1.2\n"
     "DOM 101>102 res=0\n"
     "3 F1=5 F2=0\n"
     "pt 100,PKT 5000 6000 100"},

    {"FOIF 670", "ParseFoifFile",
     "C,1,,100,200,50,1.5\n"
     "E,2,990000,100000,1.6,20\n"
     "D,3,990000,100000,1.6,20\n"
     "B,7,KOD,500.1,600.2,100.3\n",
     "st 1 i=1.5 X=100 Y=200 H=50\n"
     "2 d=10 s=20 v=99 t=1.6\n"
     "3 d=10 v=99 t=1.6\n"
     "pt 7,KOD 500.1 600.2 100.3"},

    {"FOIF 670, old", "ParseFoifOldFile",
     "C,1,,100,200,50,1.5\n"
     "E,2,K,99,10,1.6,20\n"
     "A,7,1,2,3\n",
     "st 1 i=1.5 X=100 Y=200 H=50\n"
     "2,K d=10 s=20 v=99 t=1.6\n"
     "pt 7 1 2 3"},

    {"FOIF 630", "ParseFoifStnFile",
     "STN 1,1.5,\n"
     "SS 2,1.600,K\n"
     "HD 100000,20000,5000\n"
     "XYZ 110000,210000,51000\n"
     "SS 3,1.6,\n"
     "XYZ 100000,200000,50000\n",
     "st 1 i=1.5 horizontal dh\n"
     "2,K d=10 s=20 v=0.5 t=1.6\n"
     "pt 2,K 110 210 51\n"
     "pt 3 100 200 50"},

    {"FOIF 630 with a backsight", "ParseFoifStnFile",
     "STN 1,1.5,\n"
     "XYZ 100000,200000,50000\n"
     "BKB 9,0,0\n"
     "XYZ 600000,200000,51000\n"
     "BS 9,1.6,\n"
     "SD 0,990000,500000\n"
     "SS 2,1.6,\n"
     "SD 100000,990000,20000\n",
     "st 1 i=1.5 X=100 Y=200 H=50\n"
     "* 9 d=0 s=500 v=99 t=1.6\n"
     "2 d=10 s=20 v=99 t=1.6\n"
     "pt 1 100 200 50\n"
     "pt 9 600 200 51"},

    {"FOIF 500", "ParseFoifExchangeFile",
     "STN 1,1500,\n"
     "SS 2,1600,K\n"
     "SD 100000,990000,20000\n",
     "st 1 i=1.5\n"
     "2,K d=10 s=20 v=99 t=1.6"},

    {"points of FOIF 500", "ParseFoifPointsFile",
     "UNITS M,G\n"
     "12,5000000,6000000,100000,KOD\n",
     "pt 12,KOD 5000 6000 100"},

    {"FOIF TXT", "ParseFoifTxtFile", "2 10 99 20 1.6\n",
     "st \n"
     "2 d=10 s=20 v=99 t=1.6"},

    {"Target ZTS 120", "ParseHiTargetFile",
     "STA 0,1,,,,,,,1.5\n"
     "SS 0,2,10,99,20,,,,1.6\n",
     "st 1 i=1.5\n"
     "* 2 d=10 s=20 v=99 t=1.6"},

    {"Hi-Target ZTS 320", "ParseHiTarget2File",
     "STA 1,1.5\n"
     "NEZ 100,200,50\n"
     "BS 2,1.6\n"
     "HV 3600,123.4'5\"\n",
     "st 1 i=1.5\n"
     "* 2 d=1 v=123.0405 t=1.6\n"
     "pt 1 100 200 50",
     "", 0},

    {"LandXML", "ParseLandXmlFile",
     "<LandXML><Units><Metric angularUnit=\"decimal degrees\" linearUnit=\"meter\"/></Units>\n"
     "<CgPoints><CgPoint name=\"7,1\" code=\"K,a\">100 200 50</CgPoint></CgPoints><Survey>\n"
     "<InstrumentSetup id=\"1\" stationName=\"A\" instrumentHeight=\"1.5\"/>\n"
     "<InstrumentSetup id=\"10\" stationName=\"B\" instrumentHeight=\"1.4\"/>\n"
     "<ObservationGroup id=\"OG1\">\n"
     "<RawObservation setupID=\"1\" horizAngle=\"9\" zenithAngle=\"90\" slopeDistance=\"20\" targetHeight=\"1.6\">\n"
     "<TargetPoint name=\"2,SL\"/></RawObservation></ObservationGroup>\n"
     "<ObservationGroup id=\"OG10\"><Backsight circle=\"45\"><BacksightPoint name=\"A\"/></Backsight>\n"
     "</ObservationGroup></Survey></LandXML>\n",
     "st A i=1.5\n"
     "2,SL d=10 s=20 v=100 t=1.6\n"
     "st B i=1.4\n"
     "* A d=50\n"
     "pt 7.1,K.a 100 200 50"},

    {"LandXML of Stonex", "ParseLandXmlSurveyFile",
     "<LandXML><CgPoints>\n"
     "<CgPoint name=\"7@1\">100 200 50</CgPoint>\n"
     "</CgPoints><Survey>\n"
     "<InstrumentSetup stationName=\"1\" instrumentHeight=\"1.5\"/>\n"
     "<RawObservation horizAngle=\"10\" zenithAngle=\"99\" slopeDistance=\"20\" targetHeight=\"1.6\">\n"
     "<TargetPoint desc=\"a&amp;b\" name=\"$P13\"/></RawObservation>\n"
     "</Survey></LandXML>\n",
     "st 1 i=1.5\n"
     "* P13,a&b d=10 s=20 v=99 t=1.6\n"
     "pt 7 100 200 50"},

    {"JobXML", "ParseJobXmlFile",
     "<JOBFile><StationRecord><StationName>1</StationName>\n"
     "<TheodoliteHeight>1.5</TheodoliteHeight></StationRecord>\n"
     "<TargetRecord ID=\"00000012\"><PrismConstant>-0.03</PrismConstant>\n"
     "<TargetHeight>1.8</TargetHeight></TargetRecord>\n"
     "<PointRecord><Name>9</Name><Deleted>true</Deleted><HorizontalCircle>1</HorizontalCircle>\n"
     "<North>1</North><East>2</East><Elevation>3</Elevation></PointRecord>\n"
     "<PointRecord><Name>2</Name><Code>K</Code><Classification>BackSight</Classification>\n"
     "<HorizontalCircle>90</HorizontalCircle><VerticalCircle>90</VerticalCircle>\n"
     "<EDMDistance>20.03</EDMDistance><DownUpOffset>0.1</DownUpOffset><TargetID>00000012</TargetID>\n"
     "<North>100</North><East>200</East></PointRecord></JOBFile>\n",
     "st 1 i=1.5\n"
     "* 2,K d=100 s=20 v=100 t=1.7\n"
     "pt 2,K 100 200 0"},

    {"Nikon RAW of a station without a backsight", "ParseNikonRawFile",
     "ST,S1,,,,1.495,0.0000,0.0000\n"
     "F1,,1.500,,0.0000,110.5344,13:47:08\n"
     "SS,1001,1.300,65.856,37.1223,99.8307,09:12:00,\n",
     "st S1 i=1.495\n"
     "1001 d=37.1223 s=65.856 v=99.8307 t=1.3"},

    {"Nikon RAW with heights in comments and angles from the horizon", "ParseNikonRawFile",
     "CO,Zero VA: Horizon\n"
     "CO,TI  INPUT   th   2.000 m    ih   1.510 m\n"
     "SS,1,2,12,104,9,11:50:34,\n"
     "*SS,2,2,13,104,9,11:50:35,\n"
     "CO,TI  INPUT   th   2.000 m    ih   1.470 m\n"
     "SS,3,2,14,105,8,11:50:36,\n",
     "st  i=1.51\n"
     "1 d=104 s=12 v=9 t=2\n"
     "st  i=1.47\n"
     "3 d=105 s=14 v=8 t=2",
     "Linia 1: według pliku kąty pionowe\nLinia 6: zmieniła się"},

    {"RW5 of a traverse, the instrument raised on the way", "ParseCarlsonRw5File",
     "--MO,AD0,UN0,AU1\n"
     "BK,OP1,BP2,BS,BC5\n"
     "LS,HI5,HR10\n"
     "FD,OP1,FP3,AR10,ZE99,SD100\n"
     "FR,OP1,FP3,AR210,ZE301,SD100\n"
     "FR,OP1,FP3,AR210,ZE301,SD100\n"
     "LS,HI4\n"
     "TR,OP1,FP4,AR11,ZE99,SD100\n"
     "LS,HI5\n"
     "SS,OP4,FP5,AR12,ZE99,SD100\n",
     "st 1 i=1.524\n"
     "* 2 d=5\n"
     "3 d=10 s=30.48 v=99 t=3.048\n"
     "st 1 i=1.2192\n"
     "* 2 d=5\n"
     "4 d=11 s=30.48 v=99 t=3.048\n"
     "st 4 i=1.524\n"
     "5 d=12 s=30.48 v=99 t=3.048",
     "Linia 5: pominięto\nLinia 8: zmieniła się"},

    {"M5 with codes behind the numbers, and heights before their station", "ParseZeissM5File",
     "For M5|Adr 00001|TI  INPUT                      |th            1.6 m   |ih            1.5 m   |                  "
     "    |\n"
     "For M5|Adr 00001|PI1                   1##      |                      |                      |                  "
     "    |\n"
     "For M5|Adr 00001|PI1                1100BUD     |SD           20.0 m   |Hz           10.0 grd |V1           99.0 "
     "grd |\n"
     "For M5|Adr 00001|TI  INPUT                      |th            2.0 m   |                      |                  "
     "    |\n"
     "For M5|Adr 00001|PI1                1101BUD     |SD           20.0 m   |Hz           10.0 grd |V1           99.0 "
     "grd |\n"
     "For M5|Adr 00001|TI  INPUT                      |th            2.0 m   |ih            1.4 m   |                  "
     "    |\n"
     "For M5|Adr 00001|PI1                   2##      |                      |                      |                  "
     "    |\n"
     "For M5|Adr 00001|PI1                1102BUD     |SD           20.0 m   |Hz           10.0 grd |V1           99.0 "
     "grd |\n",
     "st 1 i=1.5\n"
     "1100,BUD d=9 s=20 v=89.1 t=1.6\n"
     "1101,BUD d=9 s=20 v=89.1 t=2\n"
     "st 2 i=1.4\n"
     "1102,BUD d=9 s=20 v=89.1 t=2",
     "", 2},

    {"REC 500 of the R55", "ParseZeissRec500File",
     "   0001 INPUT                       th       1.500 ih        1.400            \n"
     "   0001                   5         D       20.000 Hz      10.0000 V1100.12345\n"
     "   0001                   6         Y      200.000 X       100.000 Z     3.000\n",
     "st \n"
     "5 d=10 s=20 v=100.12345 t=1.5\n"
     "pt 6 100 200 3"},

    {"DiNi with a rejected reading, a line broken off and one ended", "ParseZeissDiniFile",
     "For M5|Adr 00001|KD1 12345678#####              |Rb            1.9 m   |HD           25.0 m   |                  "
     "    |\n"
     "For M5|Adr 00001|KD1 12345678                   |Rb            1.2 m   |HD           25.0 m   |                  "
     "    |\n"
     "For M5|Adr 00001|KD1        2                   |Rf            1.1 m   |HD           25.0 m   |                  "
     "    |\n"
     "For M5|Adr 00001|KD1        2Rz                 |                      |                      |Z           100.1 "
     "m   |\n"
     "For M5|Adr 00001|TO  Start-Line         BF     2|                      |                      |                  "
     "    |\n"
     "For M5|Adr 00001|KD1        3                   |Rb            1.3 m   |HD           25.0 m   |                  "
     "    |\n"
     "For M5|Adr 00001|KD1        4                   |Rf            1.4 m   |HD           25.0 m   |                  "
     "    |\n"
     "For M5|Adr 00001|KD1        4                   |Db           25.0 m   |Df           25.0 m   |                  "
     "    |\n",
     "NWK 12345678>2 res=0\n"
     "12345678,Wstecz F1=120000 F2=25\n"
     "2,W przód F1=110000 F2=25\n"
     "NWK 3>4 res=0\n"
     "3,Wstecz F1=130000 F2=25\n"
     "4,W przód F1=140000 F2=25"},

    {"two lines of a Leica level in 16 characters", "ParseLeicaLevelGsiFile",
     "*110001+0000000000000001 331.08+0000000000120000\n"
     "*410002+?..............2\n"
     "*110003+0000000000000002 331.08+0000000000130000\n",
     "NWK 1> res=0\n"
     "1,Wstecz F1=120000\n"
     "NWK 2> res=0\n"
     "2,Wstecz F1=130000"},

    {"TPS report in degrees, with lines", "ParseLeicaTpsFile",
     "TPS Measurements\n"
     "----------------\n"
     "Point ID  Hz  V  SD  HD  dH  hr\n"
     "7  90.0000  54.0000  10.000  8.090  5.878  0.000\n"
     "Lines\n"
     "-----\n"
     "Point ID  E  N  H  Class\n"
     "7  200.000  100.000  50.000  MEAS  Station\n",
     "st \n"
     "7 d=100 s=10 v=60 t=0\n"
     "pt 7 100 200 50"},

    {"LandXML whose groups and observations name their set-ups, with its units last", "ParseLandXmlFile",
     "<LandXML><!-- a > b <Old> --><CgPoints><CgPoint name=\"7\" desc=\"a>b\">100 200 50</CgPoint></CgPoints>\n"
     "<CgPoints><CgPoint pntRef=\"7\"/><CgPoint name=\"8\">10 20</CgPoint></CgPoints><Survey>\n"
     "<ObservationGroup id=\"o1\" setupID=\"setup0\"><RawObservation horizAngle=\"9\">\n"
     "<TargetPoint pntRef=\"7\"/></RawObservation></ObservationGroup>\n"
     "<InstrumentSetup id=\"setup0\" stationName=\"A\"><InstrumentPoint/></InstrumentSetup>\n"
     "<InstrumentSetup id=\"setup1\" stationName=\"B\"/><ObservationGroup id=\"o2\">\n"
     "<Backsight circle=\"45\"/><RawObservation horizAngle=\"18\" setupID=\"setup1\"><TargetPoint desc=\"9\"/>\n"
     "</RawObservation><RawObservation horizAngle=\"27\" setupID=\"x\"><TargetPoint name=\"10\"/></RawObservation>\n"
     "</ObservationGroup></Survey><Units><Imperial angularUnit=\"decimal degrees\" linearUnit=\"foot\"/></Units>\n"
     "</LandXML>\n",
     "st A\n"
     "7 d=10\n"
     "st B\n"
     "*  d=50\n"
     "9 d=20\n"
     "st \n"
     "10 d=30\n"
     "pt 7 30.48 60.96 15.24\n"
     "pt 8 3.048 6.096 0",
     "Linia 8: pomiary z nieznanego"},

    {"JobXML whose sights name their stations", "ParseJobXmlFile",
     "<JOBFile><StationRecord ID=\"0A\"><StationName>1</StationName>\n"
     "<TheodoliteHeight>1.5</TheodoliteHeight></StationRecord>\n"
     "<StationRecord ID=\"0B\"><StationName>2</StationName>\n"
     "<TheodoliteHeight>1.6</TheodoliteHeight></StationRecord>\n"
     "<PointRecord><Name>7</Name><StationID>0B</StationID><HorizontalCircle>90</HorizontalCircle></PointRecord>\n"
     "<PointRecord><Name>8</Name><StationID>0A</StationID><HorizontalCircle>90</HorizontalCircle></PointRecord>\n"
     "<PointRecord><Name>9</Name><StationID>0C</StationID><HorizontalCircle>90</HorizontalCircle></PointRecord>\n"
     "<StationRecord ID=\"0C\"><StationName>3</StationName>\n"
     "<TheodoliteHeight>1.7</TheodoliteHeight></StationRecord></JOBFile>\n",
     "st 1 i=1.5\n"
     "8 d=100\n"
     "st 2 i=1.6\n"
     "7 d=100\n"
     "st 3 i=1.7\n"
     "9 d=100"},

    {"JobXML whose points stand in it as measured and as reduced, one of them elsewhere", "ParseJobXmlFile",
     "<JOBFile><PointRecord><Name>2</Name><Code>K</Code><North>100</North><East>200</East></PointRecord>\n"
     "<PointRecord><Name>3</Name><North>101</North><East>201</East></PointRecord>\n"
     "<Reductions><Point><Name>2</Name><North>100</North><East>200</East><Elevation>5</Elevation></Point>\n"
     "<Point><Name>3</Name><North>240</North><East>201</East></Point></Reductions></JOBFile>\n",
     "pt 2,K 100 200 5\npt 3 240 201 0", "Linia 4: punkt 3 jest też w linii 2"},

    {"numbers that the job can't hold", "ParseRecordCodeFile",
     "OC,OP1\n"
     "SS,OP1,FP141201_1.0001.12-1001,AR10,ZE100,SD1\n"
     "SS,OP1,FP141201_1.0001.12-1002,AR20,ZE100,SD1\n",
     "st 1\n d=10 s=1 v=100\n d=20 s=1 v=100",
     "Linia 2: numer 141201_1.0001.12-1001 ma więcej\nLinia 3: numer 141201_1.0001.12-1002 ma więcej"},

    {"JobXML with attributes of a point", "ParseJobXmlFile",
     "<JOBFile><PointRecord><Name>2</Name><Features><Attribute><Name>Gatunek</Name></Attribute></Features>\n"
     "<Grid><North>100</North><East>200</East></Grid></PointRecord></JOBFile>\n",
     "pt 2 100 200 0"},

    {"a Leica level whose resolution changes", "ParseLeicaLevelGsiFile",
     "410001+?......1\n"
     "110002+00000001 83..08+00123456\n"
     "110003+00000001 32...8+02500000 331.06+00012345\n"
     "110004+00000007 333.08+00100001\n"
     "110005+00000002 32...8+02400000 332.08+00100000\n",
     "NWK 1>2 h1=1.23456 res=0\n"
     "1,Wstecz F1=123450 F2=25\n"
     "7,Pośredni F1=100001 F6=100001\n"
     "2,W przód F1=100000 F2=24\n"
     "pt 1 0 0 1.23456"},

    {"a Leica level there and back, which shows its own height of the benchmark at last", "ParseLeicaLevelGsiFile",
     "410001+?......2\n110002+000000R1 83..08+10000000\n"
     "110003+000000R1 331.08+00150000\n110004+0000000T 332.08+00120000\n110005+0000000T 83..08+10030000\n"
     "410006+?......2\n110007+0000000T 83..08+10030000\n"
     "110008+0000000T 331.08+00120000\n110009+000000R1 332.08+00150400\n110010+000000R1 83..08+09999600\n",
     "NWK R1>T h1=100 res=0\n"
     "R1,Wstecz F1=150000\n"
     "T,W przód F1=120000\n"
     "NWK T>R1 h1=100.3 h2=100 res=0\n"
     "T,Wstecz F1=120000\n"
     "R1,W przód F1=150400\n"
     "pt R1 0 0 100\n"
     "pt T 0 0 100.3"},

    {"the same from a benchmark whose height nobody has entered", "ParseLeicaLevelGsiFile",
     "410001+?......2\n110002+000000R1 83..08+00000000\n"
     "110003+000000R1 331.08+00150000\n110004+0000000T 332.08+00120000\n110005+0000000T 83..08+00030000\n"
     "410006+?......2\n110007+0000000T 83..08+00030000\n"
     "110008+0000000T 331.08+00120000\n110009+000000R1 332.08+00150400\n110010+000000R1 83..08-00000400\n",
     "NWK R1>T res=0\n"
     "R1,Wstecz F1=150000\n"
     "T,W przód F1=120000\n"
     "NWK T>R1 res=0\n"
     "T,Wstecz F1=120000\n"
     "R1,W przód F1=150400"},

    {"Topcon DL-100", "ParseTopconLevelFile",
     "b,0,0,R1\n"
     "g,01,1500,2500,,,,R1\n"
     "g,41,1501,2500,,,,R1\n"
     "i,01,1200,2400,,,,R2\n"
     "t,0,0,R2\n"
     "f,02,12345,100,,,,7\n",
     "NWK R1>R2 res=4\n"
     "R1,Wstecz F1=1501 F2=25\n"
     "R2,W przód F1=1200 F2=24\n"
     "NWK > res=3\n"
     "7,Pośredni F1=12345 F2=1"},

    {"DiNi", "ParseZeissDiniFile",
     "                                                 Db\n"
     "For M5                1                         |Rb        1.23456                25.000\n"
     "For M5                2                         |Rf        1.00000                25.000\n"
     "For M5                2                         |Rf        1.00002                25.000\n"
     "For M5                7                         |Rz        0.5                    25.000\n"
     "For M5                1                         |Rb        1.23457                25.000\n"
     "For M5                2                         |Rb        1.1                    25.000\n"
     "                                                                                                       100.000\n"
     "For M5                2                         |Rb        1.2                    25.000\n",
     "NWK 1>2 res=0\n"
     "1,Wstecz F1=123456 F2=25\n"
     "2,W przód F1=100000 F2=25\n"
     "2,W przód 2 F1=100002 F2=25\n"
     "7,Pośredni 2 F1=50000 F2=25\n"
     "1,Wstecz 2 F1=123457 F2=25\n"
     "2,Wstecz F1=110000 F2=25\n"
     "2,Wstecz F1=120000 F2=25"},

    {"SDL30", "ParseSokkiaLevelCsvFile",
     "0,0010,0,0,1,25,1.2345\n"
     "0,0012,0,0,4,24,1.0\n"
     "0,12,0,0,1,23,1.1\n",
     "NWK 10>12 res=3\n"
     "10,Wstecz F1=12345 F2=25\n"
     "12,W przód F1=10000 F2=24\n"
     "NWK 12> res=3\n"
     "12,Wstecz F1=11000 F2=23"},

    {"SDL1X CSV", "ParseSokkiaLevelBFile",
     "B03,0,0,1,25,1.5,,,0,0,,,2,24,1.2,,,24,1.2001\n"
     "B23,7,0,10,1.1\n"
     "B23,7,1,10,1.3\n"
     "B21,2,3,20,1.4,1.4001\n"
     "B05,0,4\n",
     "NWK 1>4 res=3\n"
     "1,Wstecz F1=15000 F2=25\n"
     "2,W przód F1=12000 F2=24\n"
     "2,W przód 2 F1=12001 F2=24\n"
     "7,Pośredni F1=13000 F2=10\n"
     "3,W przód F1=14000 F2=20\n"
     "3,W przód 2 F1=14001 F2=20"},

    {"SDL1X SDR20", "ParseSokkiaLevelSdr20File",
     "00NMSDR20\n"
     "63LV000125.0      1.2345\n"
     "63LV000224.0      100000\n",
     "NWK > res=0\n"
     "1 F1=123450 F2=25\n"
     "2 F1=100000 F2=24"},

    {"Sprinter", "ParseSprinterDataloaderFile",
     "No\tPt\tStaff\tDist\n"
     "1\t1\t12.3\t900\t\t\tB\n"
     "x\t[m]\n"
     "2\t2\t0.0123\t25\t\t\t42\n"
     "3\t2\t1\t1\t\t\tMean F\n",
     "NWK > res=3\n"
     "1,Wstecz F1=123 F2=0.9\n"
     "2,W przód F1=123 F2=25"},

    {"a Stonex level", "ParseStonexLevelFile",
     "BR1 100.5m\n"
     "G 1.2345m 25m B1\n"
     "I 1.0000m 24m F2\n"
     "V a b 100.7m c R2\n",
     "NWK R1>R2 h1=100.5 h2=100.7 res=3\n"
     ",Wstecz F1=12345 F2=25\n"
     ",W przód 2 F1=10000 F2=24"},

    {"a level of South", "ParseLevelDlFile",
     "B1001\n"
     "GP1001 1.23456m 25.300m\n"
     "I 1.00000m 24m a b 2\n",
     "NWK 1001> res=0\n"
     "1001,Wstecz F1=123456 F2=25.3\n"
     "2,W przód F1=100000 F2=24"},

    {"Pavex, levelling", "ParsePavexLevelFile",
     "A.ODB\n"
     "$1\t1500\t\t25\n"
     "2,1\t1400\n"
     "$3,SL\t1300\t\t24\n"
     ".\n",
     "NWK 1>3,SL res=0\n"
     "1,Wstecz F1=1500 F2=25\n"
     "2.1,Pośredni F1=1400\n"
     "3,SL,W przód F1=1300 F2=24"},

    {"GEO 2001, levelling", "ParsePreciseLevelFile",
     ":1-2 1500 1200 0 0\n"
     ":1 7+ 1500 1400 0 0\n"
     " 2 3 1600 1100 0 0\n"
     ":5 6 10 20 0 0\n",
     "NWP 1>3 res=0\n"
     "2 F1=1500 F2=1200\n"
     "7 F6=1400\n"
     "3 F1=1600 F2=1100\n"
     "NWP 5>6 res=0\n"
     "6 F1=10 F2=20"},
};

std::span<const SampleFile> SampleFiles() { return kSamples; }

}  // namespace fieldor
