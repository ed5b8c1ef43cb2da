#include <gtest/gtest.h>

#include <random>

#include "COMMON/CAD/codes/HandleReferences.h"

namespace cad {

void PrintTo(const XDataGroup& group, std::ostream* out) { *out << group.Code << ' ' << group.Value.toStdString(); }

namespace {

using Groups = std::vector<XDataGroup>;
constexpr auto Text = XDataGroup::Text, Handle = XDataGroup::Handle;

TEST(HandleMaps, FindNewHandles) {
    const TSimplySequentialHandleStringList sequence(0x2A0, 3);
    EXPECT_EQ(sequence.Get_Item(1), u"2A1"_qs);
    for (const auto& [handle, index] : {std::pair{"2a2", 2}, {"2A3", -1}, {"29F", -1}, {"x", -1}, {"", -1}})
        EXPECT_EQ(sequence.IndexOf(handle), index) << handle;
    const TSimplySequentialHandleStringList high(0x1234567890, 5);
    EXPECT_EQ(high.IndexOf(*high.Get_Item(4)), 4);

    const THandleStringList list({"A", "B", "a"});
    EXPECT_EQ(list.IndexOf(u"a"_qs), 0);
    EXPECT_EQ(list.IndexOf(u"C"_qs), -1);

    THandleDictionary dictionary({"A", "B", "A"}, {"X", "Y", "Z"});
    EXPECT_EQ(dictionary.TryGetValue(u"A"_qs), u"X"_qs);
    EXPECT_EQ(dictionary.TryGetValue(u"a"_qs), std::nullopt);
    EXPECT_FALSE(dictionary.TryAdd(u"B"_qs, u"Q"_qs));
    EXPECT_THROW(THandleDictionary({"A"}, {}), std::invalid_argument);

    const TGenericHandleDictionary pairs(std::make_shared<TSimplySequentialHandleStringList>(0x10, 3),
                                         std::make_shared<THandleStringList>(QStringList{"7", "8"}));
    EXPECT_EQ(pairs.TryGetValue(u"11"_qs), u"8"_qs);
    EXPECT_EQ(pairs.TryGetValue(u"12"_qs), std::nullopt);  // the host gave fewer handles than expected
}

TEST(HandleReferences, AreSplitFromTheText) {
    const struct {
        const char* text;
        Groups expected;
    } cases[] = {
        {"", {}},
        {"LINK=1F;x=1", {{Text, "LINK="}, {Handle, "1F"}, {Text, ";x=1"}}},
        {"x=1;ges:obiekt=2B", {{Text, "x=1;ges:obiekt="}, {Handle, "2B"}}},
        {"LINK=1A|2B|;",
         {{Text, "LINK="}, {Handle, "1A"}, {Text, "|"}, {Handle, "2B"}, {Text, "|"}, {Handle, ""}, {Text, ";"}}},
        {"a(href=\"#1F\")=;b=2", {{Text, "a(href=\"#"}, {Handle, "1F"}, {Text, "\")=;b=2"}}},
        {"a(href=\"#1F)=", {{Text, "a(href=\"#1F)="}}},
        {"G=(x=1;LINK=1F);b=2", {{Text, "G=(x=1;LINK="}, {Handle, "1F"}, {Text, ");b=2"}}},
        {"rzednaObiektu=$texthandle[1F,\"12.5\"];b=2",
         {{Text, "rzednaObiektu=$texthandle["}, {Handle, "1F"}, {Text, ",\"12.5\"];b=2"}}},
        {"nr=$texthandle[1F];b=2,3", {{Text, "nr=$texthandle["}, {Handle, "1F"}, {Text, "];b=2,3"}}},
        {"MYTEXT=1F;TEXT=;OPIS=dom (LINK=2)", {{Text, "MYTEXT=1F;TEXT=;OPIS=dom (LINK=2)"}}},
        {"OPIS=a\nb;LINK=1", {{Text, "OPIS=a\nb;LINK="}, {Handle, "1"}}},
    };
    for (const auto& c : cases) EXPECT_EQ(SplitXDataHandleRefs(c.text), c.expected) << c.text;

    for (const auto& [text, has] :
         {std::pair{"MYTEXT=1;TEXT=2", true}, {"MYTEXT=1", false}, {"a:LINK=1", true}, {"", false}})
        EXPECT_EQ(HasHandleReference(QString(text)), has) << text;
    EXPECT_TRUE(IsHandleReferenceKey(u"rzednaObiektu") && IsHandleReferenceKey(u"JRG2"));
    EXPECT_FALSE(IsHandleReferenceKey(u"LINK") || IsHandleReferenceKey(u"obiek"));
}

TEST(HandleReferences, FitTheirHost) {
    const auto codes = [](const Groups& groups) {
        std::vector<int> all;
        for (const XDataGroup& group : groups) all.push_back(group.Code);
        return all;
    };
    using Codes = std::vector<int>;
    EXPECT_EQ(codes(SplitXDataHandleRefs(u"LINK=1F;x"_qs, HandleForm::Decimal)), (Codes{1000, 1000, 1000}));
    EXPECT_EQ(codes(SplitXDataHandleRefs(u"LINK=1F;x"_qs, HandleForm::Hexadecimal)), (Codes{1000, 1005, 1000}));
    EXPECT_EQ(codes(SplitXDataHandleRefs(u"TEXT=ulica;x"_qs, HandleForm::Hexadecimal)), (Codes{1000, 1000, 1000}));

    const QString points = u"a=$xyz[1 2 3 4.5 5 6];b"_qs;
    const Groups whole = {{1000, "a=$xyz["}, {1011, "1 2 3"}, {1011, "4.5 5 6"}, {1000, "];b"}};
    EXPECT_EQ(SplitXDataHandleRefs(points, HandleForm::Any, XyzForm::Points), whole);
    EXPECT_EQ(codes(SplitXDataHandleRefs(points, HandleForm::Any, XyzForm::Coordinates)),
              (Codes{1000, 1011, 1021, 1031, 1011, 1021, 1031, 1000}));
    EXPECT_EQ(codes(SplitXDataHandleRefs(u"$xyz[1 2]$xyz[1 2 3"_qs, HandleForm::Any, XyzForm::Points)), (Codes{1000}));

    const Groups pieces = SplitXDataHandleRefs(QString(500, u'x'));
    ASSERT_EQ(pieces.size(), 3u);
    EXPECT_EQ(pieces[1].Value.size(), 240);
    EXPECT_EQ(SplitXDataHandleRefs(QString(100, u'²'))[0].Value.size(), 34);  // "\\U+00B2" each
    EXPECT_EQ(pieces[2].Value.size(), 20);
}

TEST(HandleReferences, ComeBackToTheLetter) {
    const QStringList pieces = {
        "LINK=", "TEXT=", "ges:obiekt=", "->=", "href=\"#", "$texthandle[", "$xyz[", "1 2 3", " ", "]",
        "1F",    "|",     ";",           "(",   ")",        "\"",           ",",     "\n",    "x", QString(250, u'y'),
        "4 5 6]"};
    std::mt19937 random(5);
    for (int round = 0; round < 5000; ++round) {
        QString text;
        for (int n = random() % 15; n > 0; --n) text += pieces[random() % pieces.size()];
        for (const auto handles : {HandleForm::Any, HandleForm::Hexadecimal, HandleForm::Decimal})
            for (const auto xyz : {XyzForm::Text, XyzForm::Points, XyzForm::Coordinates})
                ASSERT_EQ(JoinXDataHandleRefs(SplitXDataHandleRefs(text, handles, xyz)), text);
    }
}

TEST(HandleReferences, AreRewritten) {
    const THandleDictionary dictionary({"1F", "2B"}, {"A1", "B2"});
    const std::pair<const char*, const char*> cases[] = {
        {"LINK=1F", "LINK=A1"},
        {"x=1F;ges:obiekt=2B|7|1F;TEXT=;->=2B", "x=1F;ges:obiekt=B2|7|A1;TEXT=;->=B2"},
        {"G=(x=1;LINK=1F);nr=$texthandle[2B]", "G=(x=1;LINK=A1);nr=$texthandle[B2]"},
        {"MYTEXT=1F;OPIS=dom (LINK=1F)", "MYTEXT=1F;OPIS=dom (LINK=1F)"},
        {"LINK=7", "LINK=7"},
    };
    for (const auto& [text, expected] : cases) {
        QString s = text;
        EXPECT_EQ(RemapXDataHandlesByDictionary(s, dictionary), QString(text) != expected) << text;
        EXPECT_EQ(s, expected);
    }
    QString joined = u"obiekt=1F|7|2B;obiekt2=1F|1F"_qs;  // 2B was joined to 1F; a register may name one twice
    EXPECT_TRUE(RemapXDataHandles(joined, THandleStringList({"1F", "2B"}), {"A1", "A1"}));
    EXPECT_EQ(joined, u"obiekt=A1|7;obiekt2=A1|A1"_qs);
    QString text = u"LINK=1f|2B"_qs;
    EXPECT_TRUE(RemapXDataHandles(text, THandleStringList({"1F", "2B"}), {"A1"}));
    EXPECT_EQ(text, u"LINK=A1|2B"_qs);
}

}  // namespace
}  // namespace cad
