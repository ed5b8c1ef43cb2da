#include <gmock/gmock.h>

#include <QCoreApplication>
#include <QSemaphore>
#include <QTemporaryDir>

#include "COMMON/CAD/dxf/DxfReader.h"
#include "COMMON/CAD/dxf/DxfWriter.h"
#include "COMMON/CAD/dxf/tests/Sample.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "PLATFORM/testing/Print.h"

namespace cad::test {
namespace {

using testing::HasSubstr;
using testing::Not;

struct Dxf : testing::Test {
    // The lines of a file, with "|" between them and without their padding.
    std::string Written(TCadModelDxfWriter& writer) {
        EXPECT_TRUE(writer.WriteFile(path));
        QFile file(path);
        file.open(QIODevice::ReadOnly);
        QByteArrayList lines = file.readAll().split('\n');
        for (QByteArray& line : lines) line = line.trimmed();
        return lines.join('|').toStdString();
    }

    Ref<ICadModelEntities> Read() {
        reader.ReadDXF(path);
        return document->Get_ModelSpace();
    }

    Ref<ICadModelEntities> Read(QByteArray lines) {
        QFile file(path);
        file.open(QIODevice::WriteOnly);
        file.write(lines.replace('|', '\n'));
        file.close();
        document->Get_ModelSpace()->Clear();
        return Read();
    }

    static QByteArray WithEntities(const QByteArray& lines) {
        return "0|SECTION|2|ENTITIES|" + lines + "|0|ENDSEC|0|EOF";
    }

    QTemporaryDir folder;
    const QString path = folder.filePath(u"mapa.dxf"_qs);
    const Ref<CmDocument> document = CmDocument::Create();
    TCadModelDxfReader reader{document};
};

TEST_F(Dxf, WhatIsWrittenIsReadBack) {
    const auto sample = SampleDrawing();
    const QStringList before = Describe(*sample->Get_ModelSpace());
    TCadModelDxfWriter writer(sample);
    ASSERT_TRUE(writer.WriteFile(path));
    EXPECT_EQ(Describe(*Read()), before);
    EXPECT_EQ(Describe(*As<ICadModelBlock>(document->Get_Blocks()->GetByName(u"SŁUP"_qs))),
              Describe(*As<ICadModelBlock>(sample->Get_Blocks()->GetByName(u"SŁUP"_qs))));
    const auto layer = As<ICadModelLayer>(document->Get_Layers()->GetByName(u"Działki"_qs));
    EXPECT_EQ(layer->Get_Color(), 3);
}

TEST_F(Dxf, LettersOfAMaskedTextKeepTheirWidth) {
    const auto text = Text(u"\\W2;"_qs, {1, 2});
    text->Set_Mask(true);
    text->Set_ScaleFactor(0.8);
    TCadModelDxfWriter writer(Entities({text}));
    ASSERT_TRUE(writer.WriteFile(path));
    const auto read = As<ICadModelTextEntity>(Read()->Item(0));
    EXPECT_EQ(read->Get_ScaleFactor(), 0.8);
    EXPECT_EQ(read->Get_TextString(), u"\\W2;"_qs);
}

TEST_F(Dxf, TablesOutlastReadingAndWriting) {
    Read(
        "0|SECTION|2|TABLES|0|TABLE|2|LTYPE|0|LTYPE|2|OSIOWA|3|_._|40|3.5|49|2|49|-0.5|49|0|49|-1|0|ENDTAB|"
        "0|TABLE|2|LAYER|0|LAYER|2|Sieci|62|-5|420|16711680|6|OSIOWA|370|35|0|ENDTAB|0|ENDSEC|"
        "0|SECTION|2|BLOCKS|0|BLOCK|2|B|10|100|20|200|0|CIRCLE|10|101|20|202|40|1|0|INSERT|2|B|10|100|20|200|0|ENDBLK|"
        "0|ENDSEC|0|SECTION|2|ACDSDATA|0|X|70|1|0|ENDSEC|" +
        WithEntities("0|INSERT|2|B|10|5|20|6"));
    EXPECT_EQ(document->Get_ModelSpace()->Count(), 1);
    TCadModelDxfWriter writer(document);
    const std::string file = Written(writer);
    EXPECT_THAT(file, HasSubstr("|73|4|40|3.5000|49|2.0000|74|0|49|-0.5000|74|0|49|0.0000|74|0|49|-1.0000|74|0|"));
    EXPECT_THAT(file, HasSubstr("|2|Sieci|70|0|62|-1|420|16711680|6|OSIOWA|370|35|"));
    EXPECT_THAT(file, HasSubstr("|AcDbCircle|10|1.00000000|20|2.00000000|"));
    EXPECT_THAT(
        file, HasSubstr("|$HANDSEED|5|" + QString::number(writer.StartHandle - 1, 16).toUpper().toStdString() + "|9|"));
}

TEST_F(Dxf, WhatTheDocumentNamesButLacksIsDefined) {
    document->Get_ActiveLayer()->Set_Linetype(u"OSIOWA"_qs);
    document->Get_ModelSpace()->InsertBlock({1, 2}, u"B"_qs, 1, 1, 1, 0);
    TCadModelDxfWriter writer(document);
    EXPECT_THAT(Written(writer),
                testing::AllOf(HasSubstr("|AcDbLinetypeTableRecord|2|OSIOWA|"), HasSubstr("|3|B|1||0|CIRCLE|")));
}

// The former handles are those that the writer is about to give to others.
TEST_F(Dxf, RelationsFollowTheNewHandles) {
    const auto symbol = Named(u"67"_qs, Symbol(u"B"_qs, {1, 2}), u"H=101.5;ges:obiekt=65|X1"_qs);
    symbol->GetAttributes()->AddObject(Text({}, {1, 2}));
    symbol->GetAttributes()->AddObject(Named({}, Text(u"101.50"_qs, {1, 2}), u"AL=H;AT=RZEDNA"_qs));
    const auto text = Named(u"66"_qs, Text(u"opis"_qs, {3, 4}), u"LINK=67"_qs);
    text->Set_Leader(Line({{3, 4}, {5, 6}}));
    const auto complex = Named(u"65"_qs, Complex({Square(0, 0, 1), Square(5, 5, 1)}), u"KOD=A"_qs);
    const auto entities = Entities({symbol, text, complex});

    TCadModelDxfWriter writer(Ref<ICadModelEntities>{entities});
    const std::string file = Written(writer);
    EXPECT_EQ(CollectEntityHandles(*entities).join(u' '), u"65 66 67 68 69 6A"_qs);
    EXPECT_EQ(writer.LastEntityHandle, 0x6A);
    EXPECT_EQ(writer.OldHandlesList[u"65"_qs], u"69"_qs);
    EXPECT_THAT(file,
                HasSubstr("|NORVIK|1000|H=$texthandle[|1005|66|1000|,\"101.5\"];ges:obiekt=|1005|69|1000|||1000|X1|"));
    EXPECT_THAT(file, HasSubstr("|AcDbAttribute|2|RZEDNA|70|0|0|SEQEND|"));
    EXPECT_EQ(text->Get_XDataString(), u"LINK=65"_qs);
    EXPECT_EQ(text->Get_Leader()->Get_XDataString(), u"LINK=67"_qs);
    EXPECT_EQ(complex->Get_Members()->Item(0)->Get_XDataString(), u"KOD=A"_qs);
    EXPECT_EQ(complex->Get_Members()->Item(1)->Get_XDataString(), u"LINK=69"_qs);
}

TEST_F(Dxf, EntitiesBecomeTheirRecords) {
    const auto with = [](auto entity, auto change) { return change(*entity), Ref<CmEntity>(entity); };
    const auto ellipse = std::make_shared<CmEntities>()->AddEllipse({7, 8}, {2, 1, kPi / 2}, {0, 1, 1}, 0, 0);
    const std::pair<Ref<CmEntity>, const char*> cases[] = {
        {ArcOf({7, 8, 9}, 1, 0, -kPi / 2),
         "|10|-7.00000000|20|8.00000000|30|-9.00000000|40|1.00000|210|0.0|220|0.0|"
         "230|-1.0|100|AcDbArc|50|180.00000|51|270.00000|"},
        {As<CmEntity>(ellipse),
         "|10|7.00000000|20|8.00000000|30|0.00000000|11|2.00000000|21|0.00000000|31|0.00000000|"
         "210|0.0|220|0.0|230|1.0|40|0.50000000|41|0.00000000|42|1.00000000|"},
        {with(Named({}, Line({{0, 0}, {1, 0}, {1, 1}}), u"srednica=200"_qs),
              [](auto& e) { e.Set_Linetype(u"#1SUP"_qs); }),
         "|13|-0.70710678|23|0.70710678|33|0.00000000|74|2|41|0.14142135623731|"},
        {with(Square(0, 0, 9),
              [](auto& e) {
                  e.Interiors()->AddCircle({2, 3}, 1);
              }),
         "|40|1.00000|1001|NORVIK|1000|LINK=|1005|65|"},
        {Named({}, std::make_shared<CmEntity>(), u"a=1\n0\nEOF ²"_qs), "|1000|a=1\\U+000A0\\U+000AEOF \\U+00B2|"},
        {Text(u"120 m^2, a^ b"_qs, {1, 1}), "|1|120 m^ 2, a^  b|"},
        {Symbol(u"a\nb"_qs, {1, 1}), "|AcDbBlockReference|2|a_000A_b|"},
        {with(Point({1, 2}), [](auto& e) { e.Set_LayerName(u"Łąki 1/2 Ω"_qs); }), "|8|\xA3\xB9ki 1_002F_2 _03A9_|"},
        {with(Polyarc({{0, 1, 0.5, 0}, {2, 3, 0, 0}}), [](auto& e) { e.Set_Linetype(u"#1SUP"_qs); }),
         "|42|0.50000000|10|2.00000000|"}};
    for (const auto& [entity, groups] : cases) {
        TCadModelDxfWriter writer(Ref<ICadModelEntities>{Entities({entity})});
        const std::string file = Written(writer);
        EXPECT_THAT(file.substr(file.find("|ENTITIES|")), HasSubstr(groups));
    }
}

TEST_F(Dxf, AttributesThatAreTooLongAreListed) {
    constexpr int kLongest = 12000 - 14 - 49 * 8;  // the application's lines, and those around 49 pieces
    const auto fits = Named({}, Point({1, 2}), QString(kLongest, u'a'));
    const auto doesNot = Named({}, Point({1, 2}), QString(kLongest + 1, u'b'));
    TCadModelDxfWriter writer(Ref<ICadModelEntities>{Entities({fits, doesNot})});
    EXPECT_THAT(Written(writer), testing::AllOf(HasSubstr("aaaa"), Not(HasSubstr("bbbb"))));
    EXPECT_EQ(Handles(*writer.TooLongXDataEntities), doesNot->Get_Handle().toStdString());
}

TEST_F(Dxf, AFailedWriteLeavesTheOlderFile) {
    QSemaphore finished;
    TDxfWriterThread thread(Entities({Point({1, 2})}), path, [&] { finished.release(); });
    thread.start();
    thread.wait();
    EXPECT_EQ(finished.available(), 1);

    TCadModelDxfWriter writer(Ref<ICadModelEntities>{Entities({Point({3, 4}), Point({std::nan(""), 0})})});
    EXPECT_FALSE(writer.WriteFile(path));
    EXPECT_FALSE(writer.WriteFile(folder.filePath(u"nie ma/mapa.dxf"_qs)));
    EXPECT_EQ(Read()->Count(), 1);
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList{u"mapa.dxf"_qs});
}

TEST_F(Dxf, AReadingThatWasPutOffEndsOnceEvenWhenCancelled) {
    TCadModelDxfWriter(SampleDrawing()).WriteFile(path);
    for (const bool isCancelled : {true, false}) {
        std::vector<unsigned> counts;
        reader.OnDxfReadFinishProc = [&](unsigned count) { counts.push_back(count); };
        reader.ReadDXFAsync(path);
        EXPECT_TRUE(reader.DxfReaderWorking && counts.empty());
        if (isCancelled) reader.Cancel();
        QCoreApplication::processEvents();
        EXPECT_THAT(counts, testing::ElementsAre(isCancelled ? 0 : 9));
        EXPECT_EQ(document->Get_ModelSpace()->Count(), isCancelled ? 0 : 8);
        EXPECT_FALSE(reader.DxfReaderWorking || reader.DxfReaderForceCancel);
    }
}

TEST_F(Dxf, TextsOfOtherProgramsAreRead) {
    const struct {
        QByteArray Header, Groups;
        QString Text;
    } cases[] = {{"9|$ACADVER|1|AC1021", "TEXT|1|Łąka", u"Łąka"_qs},
                 {"9|$ACADVER|1|AC1018", "TEXT|1|\xA3\xB9ka \\U+03A9", u"Łąka Ω"_qs},
                 {"9|$DWGCODEPAGE|3|ANSI_1252", "TEXT|1|\xA3 \xE0", u"£ à"_qs},
                 {"9|$DWGCODEPAGE|3|ANSI_1252", "TEXT|1|Sieć", u"Sieć"_qs},
                 {"9|$DWGCODEPAGE|3|ANSI_1250", "TEXT|1|P\xD3\xA3", u"PÓŁ"_qs},
                 {"999|x", "MTEXT|1|a^ b\\U+005E c", u"a^b^ c"_qs},
                 {"999|x", "MTEXT|1|a^Jb^M^Jc^ J", u"a b c^J"_qs},
                 {"9|$DWGCODEPAGE|3|dos852", "TEXT|1|\x9D\xA5ka", u"Łąka"_qs},
                 {"999|x", "TEXT|1|%%c120 %%176 %%I{a\\b;}", u"0120 ° {a\\b;}"_qs},
                 {"999|x", "MTEXT|3|{\\fArial;A|3|b\\Pc; |1|\\S1/2;\\\\}|101|Embedded Object|1|x", u"Ab c; 1/2\\"_qs}};
    for (const auto& [header, groups, text] : cases) {
        const auto entities = Read("0|SECTION|2|HEADER|" + header + "|0|ENDSEC|" + WithEntities("0|" + groups));
        EXPECT_EQ(As<ICadModelTextEntity>(entities->Item(0))->Get_TextString(), text);
    }
}

TEST_F(Dxf, ShapesOfOtherProgramsAreRead) {
    const std::pair<QByteArray, std::vector<Ref<CmEntity>>> cases[] = {
        {"0|ARC|10|1|20|2|40|3|50|350|51|10", {ArcOf({1, 2}, 3, -kPi / 18, kPi / 9)}},
        {"0|LWPOLYLINE|90|2000000000|38|5|10|1|20|2|42|0.5|10|3|20|4|230|-1",
         {Polyarc({{-1, 2, -0.5, -5}, {-3, 4, 0, -5}})}},
        {"0|POLYLINE|70|1|30|7|0|VERTEX|10|0|20|1|42|1|0|VERTEX|10|2|20|1|0|SEQEND|0|LINE|10|1|20|2|11|3|21|4",
         {Polyarc({{0, 1, 1, 7}, {2, 1, 0, 7}}, true), Line({{1, 2}, {3, 4}})}},
        {"0|HATCH|2|ANSI31|91|2|92|2|73|1|93|2|10|0|20|0|10|1|20|2|92|1|93|2|72|1|10|5|20|5|11|6|21|5|"
         "72|2|10|5|20|5|40|1|50|0|51|90|73|0|75|0|98|1|10|9|20|9",
         {Line({{0, 0}, {1, 2}}, true), Polyarc({{5, 5}, {6, 5, -std::tan(kPi / 8)}, {5, 4}})}},
        {"0|HATCH|2|SOLID|30|3|230|-1|92|1|72|1|10|4|20|7|11|6|21|7|72|2|10|5|20|7|40|1|50|0|51|180|73|1|"
         "92|1|72|2|10|1|20|2|40|3|50|0|51|360",
         {Polyarc({{-4, 7, 0, -3}, {-6, 7, -1, -3}}, true), Circle({-1, 2, -3}, 3)}},
        {"0|HATCH|2|SOLID|92|1|72|1|10|0|20|0|11|4|21|0|72|4|94|3|10|9|20|9|97|3|11|4|21|0|11|3|21|2|11|0|21|0|97|0",
         {Line({{0, 0}, {4, 0}, {3, 2}}, true)}},
        {"0|SPLINE|70|11|10|9|20|9|11|0|21|1|31|5|11|4|21|1|31|6|11|4|21|3|31|7",
         {Line({{0, 1, 5}, {4, 1, 6}, {4, 3, 7}}, true)}},
        {"0|INSERT|2|B|10|1|20|2|70|2|71|2|44|10|45|5",
         {Symbol("B", {1, 2}), Symbol("B", {11, 2}), Symbol("B", {1, 7}), Symbol("B", {11, 7})}},
        {"0|CIRCLE|10|1|20|2|30|4|40|3|230|-1|0|LINE|10|1|20|2|11|3|21|4|230|-1|0|SOLID|10|1|20|2|11|3|21|2|12|1|22|5|"
         "230|-1",
         {Circle({-1, 2, -4}, 3), Line({{1, 2}, {3, 4}}), Line({{-1, 2}, {-3, 2}, {-1, 5}}, true)}},
        {"0|LWPOLYLINE|38|7|10|1|20|2|10|3|20|4|210|1|220|0|230|0", {Line({{7, 1, 2}, {7, 3, 4}})}},
        {"0|ARC|10|1|20|2|40|3|50|0|51|90|230|-1", {ArcOf({-1, 2}, 3, kPi, -kPi / 2)}},
        {"0|POLYLINE|67|1|0|VERTEX|10|0|20|1|0|VERTEX|10|2|20|1|0|SEQEND|0|CIRCLE|67|1|40|1", {}},
        {"0|POINT|10|0|20|0|0|LINE|10|1|20|2|0|ELLIPSE|10|1|20|2", {}}};
    for (const auto& [groups, expected] : cases)
        EXPECT_EQ(Shapes(*Read(WithEntities(groups))), Shapes(*Entities(expected))) << groups.data();
}

TEST_F(Dxf, AnArrayOfSymbolsTurnsAndIsMirroredWithItsFirst) {
    const auto symbols = Read(WithEntities("0|INSERT|2|B|10|1|20|2|41|3|50|90|70|2|71|2|44|10|45|5|230|-1"));
    ASSERT_EQ(symbols->Count(), 4);
    EXPECT_TRUE(As<ICadModelSymbolEntity>(symbols->Item(3))->Get_InsertionPoint().EqualsWithin({4, 12}, 1e-9));
}

// From 45 degrees off the major axis, which points north, clockwise to its western side.
TEST_F(Dxf, AnEllipticEdgeOfAHatchIsFollowed) {
    const auto read = Read(WithEntities("0|HATCH|92|1|72|3|10|10|20|20|11|0|21|4|40|0.5|50|45|51|270|73|0"));
    const TCadPoint3DArray points = TracePoints(*read->Item(0), 1);
    const double side = 4 / std::sqrt(5.0);
    EXPECT_TRUE(points.front().EqualsWithin({10 + side, 20 + side}, 1e-9) && points.back().EqualsWithin({8, 20}, 1e-9));
    for (const TCadPoint3D& p : points) EXPECT_NEAR(std::hypot((p.X - 10) / 2, (p.Y - 20) / 4), 1, 1e-9);
    EXPECT_NEAR(read->Item(0)->GetBoundingBox()->Min.Y, 16, 0.002);
}

TEST_F(Dxf, WhatIsSeenAndNotReadIsListed) {
    const std::pair<QByteArray, const char*> cases[] = {
        {"0|ELLIPSE|10|1|20|2", "ELLIPSE"},
        {"0|LINE|10|1|20|2", "LINE"},
        {"0|SPLINE|10|1|20|2|10|3|20|4", "SPLINE"},
        {"0|POLYLINE|70|64|0|VERTEX|10|1|20|2|0|SEQEND", "POLYLINE"},
        {"0|HATCH|92|2|10|0|20|0|10|1|20|2|92|1|72|1|10|0|20|0|11|4|21|0|72|4|10|4|20|0|10|0|20|0", "HATCH"},
        {"0|INSERT|2|B|70|2000000000|71|2000000000|44|1|45|1", "INSERT"},
        {"0|INSERT|2|B|66|1|0|ATTRIB|1|12|0|ATTRIB|1|hidden|70|1|0|ATTRIB|1||0|SEQEND", "ATTRIB"},
        {"0|POINT|10|0|20|0|0|VIEWPORT|0|TEXT|1|a|60|1|0|ELLIPSE|67|1|0|POLYLINE|67|1|0|VERTEX|0|SEQEND", ""}};
    for (const auto& [groups, expected] : cases) {
        EXPECT_LE(Read(WithEntities(groups))->Count(), 1);
        QStringList kinds;
        for (const SkippedElement& skipped : reader.SkippedEntities) kinds << skipped.Kind;
        EXPECT_EQ(kinds.join(u' '), expected) << groups.data();
    }
}

TEST_F(Dxf, DamagedFilesAreRefusedWithTheirLine) {
    const std::pair<QByteArray, int> cases[] = {{"", 1},
                                                {"AutoCAD Binary DXF\r|\x1a", 1},
                                                {"1 5812345.67 7512345.89|2 1 1", 1},
                                                {"0|SECTION|2|HEADER|0|ENDSEC|", 6},
                                                {"0|SECTION|2|ENTITIES|0|POINT|10|75123", 8},
                                                {"0|SECTION|2|BLOCKS|0|BLOCK|2|B|0|POINT|10|1|0|POINT|10", 15},
                                                {WithEntities("0|POINT|10|nan|20|1"), 8},
                                                {WithEntities("0|POINT|10|1|20|1,5"), 10},
                                                {WithEntities("0|POINT|1O|1"), 7}};
    for (const auto& [lines, line] : cases) {
        EXPECT_THAT([&] { Read(lines); }, testing::Throws<DxfError>(testing::Field(&DxfError::Line, line)))
            << lines.data();
        EXPECT_FALSE(reader.DxfReaderWorking);
        EXPECT_TRUE(document->Get_ModelSpace()->IsEmpty());
    }
}

}  // namespace
}  // namespace cad::test
