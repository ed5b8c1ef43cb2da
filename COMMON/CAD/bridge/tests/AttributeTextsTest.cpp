#include "COMMON/CAD/bridge/AttributeTexts.h"

#include <QTemporaryDir>

#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/standin/testing/HostileTexts.h"
#include "COMMON/CAD/standin/testing/TestHost.h"

namespace cad::standin {
namespace {

// A saved drawing of some lines, and a connection to it.
struct Drawn {
    Drawn(const Road& road, int lines) : host(road) {
        for (int i = 0; i < lines; ++i) {
            const Ref line = host.drawing.Add("LINE", {{10, ValueOf({1.0 * i, 2})}, {11, ValueOf({3, 4})}});
            handles << (Bridge().IsUstn() ? QString::number(line->handle) : line->Handle());
        }
        host.Save(folder.filePath("plan.dgn"));
        connection.emplace();
    }
    static QString TextOf(const HostValue& element) {
        QString text = "unread";
        EXPECT_EQ(CadReadElementXData(element, kXDataAppName, text), 1);
        return text;
    }
    QString TextOf(int line) const { return TextOf(CadGetElementByHandle(handles[line])); }

    QTemporaryDir folder;
    TestHost host;
    QStringList handles;
    std::optional<Connection> connection;
};

const Road kRoads[] = {kAcad,  Refusing(kAcad, {"SetXData"}), Refusing(kAcad, {"SetXRecordData"}), kIcad, kUstn8,
                       kUstn10};

// Long ones and short ones in turn, so that each takes the place of another kind.
QStringList Texts() {
    const QString beyondCodePage = u" m² → \\U+0041 😀 "_qs;
    QStringList texts = {QString(12000, u'ą'),
                         QString(12001, u'ż'),
                         "LINK=12;ges:obiekt=34|x;A=(b=1)))) ",
                         beyondCodePage,
                         beyondCodePage.rightJustified(12001, u'x'),
                         "",
                         "HalvaneDictionary"};
    QString all;
    for (const HostileText& hostile : HostileTexts()) texts << hostile.text, all += hostile.text;
    return texts << all.leftJustified(12001, u'"') << "";
}

TEST(AttributeTexts, ComeBackWholeFromElementsAndFromTheDrawing) {
    for (const Road& road : kRoads) {
        SCOPED_TRACE(road.name + road.refuses.join(' ').toStdString());
        const Drawn drawn(road, 1);
        EXPECT_EQ(Drawn::TextOf(HostValue()), "");
        EXPECT_FALSE(drawn.host.IsModified()) << "reading changes nothing";
        for (const QString& text : Texts()) {
            SCOPED_TRACE(text.left(40).toStdString());
            EXPECT_TRUE(CadWriteElementXDataByHandle(drawn.handles[0], text));
            EXPECT_EQ(CadWriteElementXData({}, kXDataAppName, u'x' + text), 1);
            EXPECT_TRUE(drawn.TextOf(0) == text);
            EXPECT_TRUE(Drawn::TextOf(HostValue()) == u'x' + text);
        }
        EXPECT_EQ(drawn.host.Shown().size(), 1);
    }
}

TEST(AttributeTexts, ABatchIsWrittenAndOutlivesSaving) {
    const QStringList texts = Texts();
    for (const Road& road : kRoads) {
        SCOPED_TRACE(road.name + road.refuses.join(' ').toStdString());
        Drawn drawn(road, int(texts.size()));
        EXPECT_EQ(CadWriteElementsXData(kXDataAppName, drawn.handles, texts), 1);
        drawn.host.Save(drawn.host.drawing.path);
        drawn.host.Open(QString(drawn.host.drawing.path));
        for (int i = 0; i < texts.size(); ++i) EXPECT_TRUE(drawn.TextOf(i) == texts[i]) << i;
    }
}

TEST(AttributeTexts, WhatWasNotWrittenIsNoSuccess) {
    for (const Road& road : {kAcad, kUstn8}) {
        Drawn drawn(road, 2);
        EXPECT_EQ(CadWriteElementsXData(kXDataAppName, {drawn.handles[0], "999", drawn.handles[1]}, {"a", "b", "c"}),
                  0);
        EXPECT_EQ(drawn.TextOf(0) + drawn.TextOf(1), "ac");
        EXPECT_FALSE(CadWriteElementXDataByHandle("999", "lost"));
        EXPECT_EQ(Drawn::TextOf(HostValue()), "") << "a missing element is not the drawing";
    }
    for (const Road& road : {kUstn7, kUstn8Dde}) {
        Drawn drawn(road, 1);
        EXPECT_EQ(CadWriteElementsXData(kXDataAppName, drawn.handles, {"a"}), 0);
    }
}

TEST(AttributeTexts, ALongTextWithoutADesignFileLeavesTheOldOne) {
    Drawn drawn(kUstn8, 1);
    EXPECT_TRUE(CadWriteElementXDataByHandle(drawn.handles[0], "old"));
    QFile::remove(drawn.host.drawing.path);
    EXPECT_FALSE(CadWriteElementXDataByHandle(drawn.handles[0], QString(12001, u'a')));
    EXPECT_EQ(drawn.TextOf(0), "old");
}

TEST(AttributeTexts, ReferencesAndPointsAreDataOfTheirOwnKinds) {
    for (const Road& road : {kAcad, kIcad, kUstn8}) {
        Drawn drawn(road, 1);
        CadWriteElementXDataByHandle(drawn.handles[0], "LINK=12;P=$xyz[7500000.123 5800000.456 1 2 3 4]");
        QList<int> codes;
        for (const Group& group : drawn.host.drawing.Last()->xdata[kXDataAppName]) codes << group.code;
        EXPECT_EQ(codes, (QList{1000, 1005, 1000, 1011, 1011, 1000}));
        EXPECT_EQ(drawn.TextOf(0), "LINK=12;P=$xyz[7500000.1230 5800000.4560 1.0000 2.0000 3.0000 4.0000]");
    }
}

TEST(AttributeTexts, TheOlderPairsAreRead) {
    Drawn drawn(kAcad, 1);
    drawn.host.drawing.Last()->xdata["VAZ40"] = {{1002, "{"}, {1000, "NR"}, {1000, "12"}, {1002, "}"},
                                                 {1002, "{"}, {1000, "H"},  {1000, "1"},  {1002, "}"}};
    QString text;
    EXPECT_EQ(CadReadElementXData(CadGetLastElement(), "VAZ40", text), 1);
    EXPECT_EQ(text, "NR=12;H=1");
}

}  // namespace
}  // namespace cad::standin
