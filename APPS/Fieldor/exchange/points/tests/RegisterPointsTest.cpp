#include "APPS/Fieldor/exchange/points/RegisterPoints.h"

#include <gtest/gtest.h>

#include <QtEndian>

#include "APPS/Fieldor/exchange/points/PointRecords.h"
#include "PLATFORM/testing/Print.h"

using namespace fieldor;

namespace {

// "12 5 6 7 typ STB=3", and the errors behind them.
QStringList Shown(const PointFile& file) {
    QStringList lines;
    for (const PointLine& line : file.points) {
        QStringList parts{line.point.Nr};
        if (line.hasCoordinates)
            for (double v : {line.point.X, line.point.Y, line.point.H}) parts << QString::number(v, 'g', 10);
        if (line.point.typ) parts << QString::number(line.point.typ);
        if (!line.point.kod.isEmpty()) parts << "Code=" + line.point.kod;
        for (const auto& [column, text] : line.others) parts << QString(column) + '=' + text;
        lines << parts.join(' ');
    }
    for (const auto& error : file.errors) lines << error.Message();
    return lines;
}

template <class Read>
QStringList ReadText(const char* text, Read read) {
    platform::TextReader file(QString::fromUtf8(text));
    return Shown(read(file));
}

QByteArray Number(double value) {
    QByteArray bytes(8, 0);
    qToLittleEndian(std::bit_cast<quint64>(value), bytes.data());
    return bytes;
}

QByteArray Record35(const char* nr, double x, double y, double h) {
    QByteArray text(nr);
    return char(text.size()) + text.leftJustified(10, '#') + Number(x) + Number(y) + Number(h);
}

QByteArray Record22(int nr, const char* suffix, double x, double y) {
    QByteArray number(2, 0), text(suffix);
    qToLittleEndian(qint16(nr), number.data());
    return number + char(text.size()) + text.leftJustified(3, '#') + Number(x) + Number(y);
}

}  // namespace

TEST(PointRecords, AreReadUpToTheirEnd) {
    EXPECT_EQ(Shown(ReadPointRecords35(Record35("12\xB9", 5.5, 6, 999999) + Record35("", 1, 2, 3) +
                                       Record35("5", std::nan(""), 6, 7) + Record35("7", 5, 6, 7).first(30))),
              QStringList({"12ą 5.5 6 0", "Linia 2: uszkodzony rekord punktu", "Linia 3: uszkodzony rekord punktu",
                           "Linia 4: uszkodzony rekord punktu"}));
    EXPECT_EQ(Shown(ReadPointRecords22(Record22(15, "a", 5, 6) + Record22(-1, "", 0, 0) + Record22(16, "", 5, 6))),
              QStringList("15a 5 6 0"));
    EXPECT_EQ(Shown(ReadPointRecords22(Record22(15, "", 5, 6) + "1")),
              QStringList({"15 5 6 0", "Linia 2: uszkodzony rekord punktu"}));
    const QByteArray text = QByteArray("\t1 5796250.67 7483520.07 118.27").leftJustified(35, ' ');
    EXPECT_EQ(Shown(ReadPointRecords35(text)), QStringList("Linia 1: uszkodzony rekord punktu"));
    EXPECT_EQ(Shown(ReadPointRecords22("1 \1" + text.first(19))), QStringList("Linia 1: uszkodzony rekord punktu"));
}

TEST(RegisterPoints, TextFormatsOfOffices) {
    EXPECT_EQ(
        ReadText("A,1\nB, 12 ,5 500.5,6,7\n\nb,13,1,2\nB,,1,2\nB,14,x,2\n", ReadTangoPoints),
        QStringList({"12 5500.5 6 7", "13 1 2 0", "Linia 5: punkt bez numeru", "Linia 6: Błędny format liczby [x]"}));
    EXPECT_EQ(
        ReadText(
            "A,DZ,3,,,\nB,5,1,2\nB,,3,4\nB,,5,6\nC,NRI=12/3\nA,PG,1,,,\nB,,7,8,9,\nC,NRI=6\nA,DR,1,,,\nB,,3,4,,1\n",
            ReadTangoPoints),
        QStringList({"5 1 2 0", "6 7 8 9"}));
    EXPECT_EQ(ReadText("A,GSPINN,1,,,\nB,,7,8,,1\nB,,3,4,,,,1965_4\nC,_number=\nC,NRI=6\n", ReadTangoPoints),
              QStringList("6 7 8 0"));
    EXPECT_EQ(ReadText("12 5.5 6 1 0 2\n\n 13 1 2\n14 1 2 x\n;Układ W-wa 75\n15 1 2 101.500\n16 1 2 9.50 7\n17 1 2 1",
                       ReadOdgikWarsawPoints),
              QStringList({"12 5.5 6 0 102", "13 1 2 0", "14 1 2 0", "15 1 2 101.5", "16 1 2 9.5 Code=7",
                           "17 1 2 0 Code=1", "Linia 4: Błędny format liczby [x]"}));
    EXPECT_EQ(ReadText("1 NumerPkt\n2 Pole\n3 KodStab\n4 Info\n5 NrDot\n****\n\"12\",a,3,\"x, y\",\"7\"\n13,a,<<n>>,,\n"
                       "14,a,s,b",
                       ReadEwmapaAttributes),
              QStringList({"12 STB=3 COMMENT=x, y Nr2=7", "13", "14 COMMENT=b", "Linia 9: Błędny format liczby [s]"}));
}

TEST(RegisterPoints, SwdePointsWithTheirDocuments) {
    const char* text =
        "RP,O,1,P1;\n D,G5NRP,C,146501_1.0001.123;\nP,G,5.5,6.5,7;\nD,G5STB,L,3;\nW,G5RKRG,O,D7;\nX;\n"
        "RP,O,1,P2;\nP,G,1,2;\nD,G5OZR,C,D.77;\nXC,\n"
        "RP,O,1,P3;\nP,G,1,2;\nX;\n"
        "RD,O,G5DOK,D7;\nD,G5SYG,C,P.12/2024;\nX;\n"
        "RP,O,1,P4;\nD,G5NRP,C,8;\nP,G,1,2";
    const auto read = [&](Identifiers identifiers) {
        return ReadText(text, [&](platform::TextReader& file) { return ReadSwdePoints(file, identifiers); });
    };
    EXPECT_EQ(read(Identifiers::Short),
              QStringList({"123 5.5 6.5 7 STB=3 Operat=P.12/2024", "77 1 2 0", "Linia 11: punkt bez numeru",
                           "Linia 17: plik urywa się w środku punktu"}));
    EXPECT_EQ(read(Identifiers::Long).first(), "146501_1.0001.123 5.5 6.5 7 STB=3 Operat=P.12/2024");
}

TEST(RegisterPoints, GmlBoundaryPoints) {
    const auto document = platform::ParseXml(R"(<gml:FeatureCollection>
        <gml:featureMember><egb:EGB_PunktGraniczny><egb:geometria><gml:Point><gml:pos>5.5 6.5</gml:pos></gml:Point>
          </egb:geometria><egb:idPunktu>146501_1.0001.AR_2.123</egb:idPunktu><egb:sposobPozyskania>2</egb:sposobPozyskania>
          <egb:zrodloDanychZRD>1</egb:zrodloDanychZRD></egb:EGB_PunktGraniczny></gml:featureMember>
        <gml:featureMember><egb:EGB_DzialkaEwidencyjna/></gml:featureMember></gml:FeatureCollection>)");
    ASSERT_TRUE(document);
    EXPECT_EQ(Shown(*ReadGmlBoundaryPoints(*document, Identifiers::Long)),
              QStringList("0001.AR_2.123 5.5 6.5 0 ZRD=1 ZRD=2"));
    EXPECT_EQ(Shown(*ReadGmlBoundaryPoints(*document, Identifiers::Short)), QStringList("123 5.5 6.5 0 ZRD=1 ZRD=2"));
    EXPECT_FALSE(ReadGmlBoundaryPoints({.name = "kml"}, Identifiers::Short));
}

TEST(RegisterPoints, GmlOfEitherAxisOrder) {
    const struct {
        const char *written, *read;
    } cases[] = {{"5539243.25 7420541.5", "5539243.25 7420541.5"},
                 {"7420541.5 5539243.25", "5539243.25 7420541.5"},
                 {"5520000 5810000", "5810000 5520000"},   // zone 5: both begin alike
                 {"5590000 5588000", "5590000 5588000"}};  // either could be the easting
    for (const auto& c : cases) {
        const QString point = QString(
                                  "<egb:EGB_PunktGraniczny><gml:pos>%1</gml:pos><egb:idPunktu>1</egb:idPunktu>"
                                  "</egb:EGB_PunktGraniczny>")
                                  .arg(c.written);
        const auto document = platform::ParseXml(
            ("<gml:FeatureCollection><gml:featureMember>" + point + "</gml:featureMember></gml:FeatureCollection>")
                .toUtf8());
        ASSERT_TRUE(document);
        EXPECT_EQ(Shown(*ReadGmlBoundaryPoints(*document, Identifiers::Short)),
                  QStringList(QString("1 %1 0").arg(c.read)));
    }
}

TEST(RegisterPoints, OneOfXAndYIsNoPoint) {
    EXPECT_EQ(ReadText("B,7,500.1\n", ReadTangoPoints),
              QStringList("Linia 1: punkt 7 ma tylko jedną ze współrzędnych X, Y"));
}
