#include "COMMON/Misc/attributes/XData.h"

#include <gtest/gtest.h>

#include <map>
#include <random>

namespace misc {
namespace {

constexpr const char* kNone = nullptr;

TEST(XData, IsRead) {
    const struct {
        const char *text, *key, *value;
        const char* qualifier = "";
    } cases[] = {
        {"KOD=X", "KOD", "X"},
        {"KOD=X", "KO", kNone},
        {"KOD=X", "OD", kNone},
        {"KOD=X", "", kNone},
        {";KOD=X", "KOD", "X"},
        {"KOD=", "KOD", ""},
        {"A=1;A=2", "A", "1"},
        {"G=(K=1;M=2);K=3", "K", "1"},
        {"G=(K=1;M=2)", "M", "2"},
        {"G=(K=1;M=2)", "G", "(K=1;M=2)"},
        {"(miejscowosc=Lipno;ulica=Polna);KOD=X", "miejscowosc", "Lipno"},
        {"G=(K=1", "G", ""},
        {"d(xsi:nil=\"true\")=;A=1", "d", "", "xsi:nil=\"true\""},
        {"d(q(r))=v;A=1", "d", "v", "q(r)"},
        {"d(q)=1;d=2", "d", "2"},
        {"d(a;b)=1", "d", kNone},
        {"d(q);A=1", "d", kNone},
        {"OPIS=dom (KOD=1);KOD=X", "KOD", "X"},
        {"OPIS=a\r\nb;KOD=X", "OPIS", "a\r\nb"},
    };
    for (const auto& c : cases) {
        const auto item = ParseXDataValue(QString(c.text), QString(c.key));
        const auto expected = c.value ? std::optional(XDataItem{c.key, c.qualifier, c.value}) : std::nullopt;
        EXPECT_EQ(item, expected) << c.text << " " << c.key;
    }
    const QString text = u"G=(K=1;M=2);K=3"_qs, attributes = u"xsi:nil=\"true\" nilReason=\"brak danych\" x=1"_qs;
    EXPECT_EQ(ParseXDataValue(text, u"K", u';', false)->Value, u"3"_qs);
    EXPECT_EQ(ParseXDataValue(text, u"M", u';', false), std::nullopt);
    EXPECT_EQ(ParseXDataValue(attributes, u"nilReason", u' ')->Value, u"\"brak danych\""_qs);
}

TEST(XData, IsReadWhateverThePrefix) {
    const QString text = u"URL=http://x:KOD=5;OPIS=dom (x:rodzaj=b);ges:rodzaj=a;(egb:nr(q)=7);KOD=X"_qs;
    EXPECT_EQ(GetXDataKeyPrefix(text, u"rodzaj"), u"ges"_qs);
    EXPECT_EQ(GetXDataKeyPrefix(text, u"KOD"), QString());
    EXPECT_EQ(TryGetXDataValuePrefixed(text, u"nr"_qs), (XDataItem{u"egb:nr"_qs, u"q"_qs, u"7"_qs}));
    EXPECT_EQ(GetXDataValueAnyPrefix(text, u"KOD"_qs), u"X"_qs);
    EXPECT_EQ(TryGetXDataValuePrefixed(text, u"brak"_qs), std::nullopt);
}

TEST(XData, IsSet) {
    const struct {
        const char *text, *key, *value, *expected;
    } cases[] = {
        {"", "KOD", "X", ";KOD=X"},
        {"A=1", "KOD", "X", "A=1;KOD=X"},
        {"KOD=Y;A=1", "KOD", "X", "KOD=X;A=1"},
        {"XID=1;ID=1", "ID", "5", "XID=1;ID=5"},
        {"A=1;G=(A=1;B=2);A=12", "A", "7", "A=7;G=(A=7;B=2);A=12"},
        {"OPIS=dom (A=1);A=1", "A", "7", "OPIS=dom (A=1);A=7"},
        {"d(q)=v;A=1", "d", "w", "d=w;A=1"},
        {"A=1", "G", "(K=1;M=2)|(K=2)", "A=1;G=(K=1;M=2)|(K=2)"},
        {"A=1", "B", "x;A=2", "A=1;B=x#$3BA=2"},
        {"A=1", "B", "dom (x;A=2)", "A=1;B=dom #$28x#$3BA=2#$29"},
        {"A=1", "B", "1|2)", "A=1;B=1|2#$29"},
        {"A=1;G=(K=1;B=2", "G", "X", "A=1;G=X;G=(K=1;B=2"},  // where G ends can't be told
    };
    for (const auto& c : cases) {
        QString text = c.text;
        SetXDataValue(text, c.key, c.value);
        EXPECT_EQ(text, c.expected);
        EXPECT_EQ(UnescapeXDataValue(GetXDataValue(text, QString(c.key))), c.value) << c.expected;
    }
    QString text = u"A=1"_qs;
    SetXDataValueQualified(text, u"d"_qs, u"href=\"a;b(\""_qs, u"v"_qs);
    EXPECT_EQ(ParseXDataValue(text, u"d"), (XDataItem{u"d"_qs, u"href=\"a#$3Bb#$28\""_qs, u"v"_qs}));
}

TEST(XData, IsSetInTheOrderOfATemplate) {
    const struct {
        const char *text, *key, *expected;
    } cases[] = {
        {"A=1;C=3", "B", "A=1;B=2;C=3"},
        {"A=1;C=3", "b", "A=1;b=2;C=3"},
        {"A=1;C=3", "D", "A=1;C=3;D=2"},
        {"B=2;C=3", "A", "B=2;C=3;A=2"},
        {"C=3", "B", "C=3;B=2"},
        {"", "B", "B=2"},
        {"A=(x;\ny);C=3", "B", "A=(x;\ny);B=2;C=3"},
    };
    for (const auto& c : cases) {
        QString text = c.text;
        SetXDataValueOrdered(text, c.key, {}, u"2"_qs, u';', u";A=;B=;C="_qs);
        EXPECT_EQ(text, c.expected);
    }
}

TEST(XData, IsDeletedAndInserted) {
    const struct {
        const char *text, *key, *expected;
        bool deleted = true;
    } cases[] = {
        {"A=1;K=2;B=3", "K", "A=1;B=3"},
        {"K=2", "K", ""},
        {"A=1;K=2", "K", "A=1"},
        {";K=2;A=1", "K", ";A=1"},
        {"A=1;d(q)=2;B=3", "d", "A=1;B=3"},
        {"G=(K=1;M=2);A=1", "M", "G=(K=1);A=1"},
        {"G=(K=1)", "K", "G=()"},
        {"A=1;FLAG;B=2", "FLAG", "A=1;B=2"},
        {"FLAG;B=2", "FLAG", "B=2"},
        {"B=2;FLAG", "FLAG", "B=2"},
        {"FLAG", "FLAG", "FLAG", false},
        {"A=1", "B", "A=1", false},
        {"G=(K=1;A=1", "G", "G=(K=1;A=1", false},
    };
    for (const auto& c : cases) {
        QString text = c.text;
        EXPECT_EQ(DeleteXDataValue(text, c.key), c.deleted) << c.text;
        EXPECT_EQ(text, c.expected);
    }
    QString text = u"G=(K=1);K=1;B=2"_qs;
    InsertXDataValueAfter(text, u"K"_qs, u"N"_qs, u"5"_qs);
    EXPECT_EQ(text, u"G=(K=1);K=1;N=5;B=2"_qs);
    InsertXDataValueAfter(text, u"brak"_qs, u"N"_qs, u"5"_qs);
    EXPECT_EQ(text, u"G=(K=1);K=1;N=5;B=2"_qs);
}

TEST(XData, IsSplit) {
    EXPECT_EQ(SplitXDataPair(u"URL=a=b"), (XDataItem{u"URL"_qs, {}, u"a=b"_qs}));
    EXPECT_EQ(SplitXDataPair(u"d(q(r)=1)=v;A=1"), (XDataItem{u"d"_qs, u"q(r)=1"_qs, u"v"_qs}));
    EXPECT_EQ(SplitXDataPair(u"FLAG"), (XDataItem{u"FLAG"_qs, {}, {}}));
    const std::vector<XDataItem> expected = {{}, {u"A"_qs, {}, u"1\n2"_qs}, {u"G"_qs, u"q"_qs, u"(K=1;M=2)"_qs}};
    EXPECT_EQ(SplitXDataToKeysValues(u";A=1\n2;G(q)=(K=1;M=2);"), expected);
}

TEST(XData, EscapesAndListsValues) {
    EXPECT_EQ(EscapeXDataValue(u"a;b(c)|d"_qs), u"a#$3Bb#$28c#$29#$7Cd"_qs);
    EXPECT_EQ(UnescapeXDataValue(u"a#$3Bb#$28c#$29#$7Cd"_qs), u"a;b(c)|d"_qs);
    EXPECT_TRUE(IsInPipeList(u"12"_qs, u"112|12"_qs));
    EXPECT_FALSE(IsInPipeList(u"12"_qs, u"112|123"_qs));
    for (const auto& [list, rest] : {std::pair{"a|b|a", "b"}, {"a|a|b", "a|b"}, {"a", ""}, {"ab", "ab"}}) {
        QString text = list;
        RemoveFromPipeList(u"a"_qs, text);
        EXPECT_EQ(text, rest) << list;
    }
}

// Values of everything that the format itself is made of, set, overwritten and deleted in any order: each key keeps its
// own last value.
TEST(XData, LosesNoValue) {
    const QStringList pieces = {"(", ")", ";",   "|",   "=",   "#", "\"", "'", "\r\n", "\n", " ",
                                ",", ":", "K1=", "K2=", "K3(", "a", "ż",  "$", "x (",  "))", ";;"};
    std::mt19937 random(3);
    const auto pick = [&](int n) { return int(random() % n); };
    for (int round = 0; round < 600; ++round) {
        QString text;
        std::map<QString, QString> expected;
        for (int step = 0; step < 12; ++step) {
            const QString key = u'K' + QString::number(pick(5));
            QString value;
            for (int n = pick(8); n > 0; --n) value += pieces[pick(int(pieces.size()))];
            if (pick(5) == 0) {
                EXPECT_EQ(DeleteXDataValue(text, key), expected.erase(key) > 0);
            } else {
                SetXDataValue(text, key, EscapeXDataValue(value));
                expected[key] = value;
            }
            for (const auto& [k, v] : expected)
                ASSERT_EQ(UnescapeXDataValue(GetXDataValue(text, k)), v) << text.toStdString();
            std::map<QString, QString> split;
            for (const XDataItem& item : SplitXDataToKeysValues(text))
                if (!item.Key.isEmpty()) split[item.Key] = UnescapeXDataValue(item.Value);
            ASSERT_EQ(split, expected) << text.toStdString();
        }
    }
}

// The same without the caller's escaping: only a value that is a group by its form may bring keys with it.
TEST(XData, LosesNoUnescapedValue) {
    const QStringList pieces = {"(", ")", ";", "|", "=", "\n", " ", "K1=", "K2=", "K3(", "a", "b (", ";K4=", "(K0="};
    std::mt19937 random(4);
    for (int round = 0; round < 5000; ++round) {
        QString value = u"x"_qs;
        for (int n = random() % 8; n > 0; --n) value += pieces[random() % pieces.size()];
        QString text = u"A=1"_qs;
        SetXDataValue(text, u"OPIS"_qs, value);
        for (int key = 0; key < 5; ++key) SetXDataValue(text, u'K' + QString::number(key), QString::number(key));
        for (int key = 0; key < 5; ++key)
            ASSERT_EQ(GetXDataValue(text, u'K' + QString::number(key)), QString::number(key)) << text.toStdString();
        ASSERT_EQ(UnescapeXDataValue(GetXDataValue(text, u"OPIS")), value) << text.toStdString();
    }
}

}  // namespace
}  // namespace misc
