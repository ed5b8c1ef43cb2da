#include "COMMON/Misc/attributes/Gml.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "COMMON/Misc/attributes/Dictionaries.h"
#include "PLATFORM/text/TextFile.h"

namespace misc {
namespace {

class Gml : public testing::Test {
protected:
    void SetUp() override {
        const QTemporaryDir folder;
        const QString path = folder.filePath(u"dictionaries.csv"_qs);
        ASSERT_TRUE(platform::WriteTextFile(path,
                                            QStringList{
                                                "\t\t\tprzed pierwszym\tp",
                                                "# GESUT",
                                                "GES\tmain\tMAIN",
                                                "\t\t\tges:rodzajSieci\trs",
                                                "",
                                                "GES\trodzaj\trodzaj;typ;ges:rodzajSieci\tGES_Przewod;GES_Obudowa",
                                                "\t\t\tgazowa\tg\tsieć gazowa",
                                                "\t\t\tgazowa\tg2",
                                                "\t\t\tbez kodu",
                                                "\t\t\tother\to",
                                                "BDZ\tzrodlo\tbdz:zrodlo",
                                                "\t\t\tpomiar\tP",
                                                "\t\t\tunknown",
                                            }
                                                .join(u'\n')));
        ASSERT_TRUE(LoadDictionaries(path));
    }
    void TearDown() override {
        EXPECT_FALSE(LoadDictionaries(u"brak.csv"_qs));
        SharedAttributeSettings() = {};
    }
};

TEST_F(Gml, DictionariesAreFound) {
    EXPECT_EQ(FindDictionaryByAttribute(u"typ"_qs)->Name, u"rodzaj"_qs);
    EXPECT_EQ(FindDictionaryByAttribute(u"ty"_qs), nullptr);
    EXPECT_NE(FindDictionary(u"GES"_qs, u"GES_Obudowa"_qs, u"typ"_qs), nullptr);
    EXPECT_NE(FindDictionary({}, {}, u"typ"_qs), nullptr);
    EXPECT_EQ(FindDictionary(u"GES"_qs, u"GES_Inny"_qs, u"typ"_qs), nullptr);
    EXPECT_EQ(FindDictionary(u"BDZ"_qs, {}, u"typ"_qs), nullptr);
    EXPECT_EQ(DictionaryValuesCommaText(u"typ"_qs), u"gazowa,gazowa,bez kodu,other"_qs);
    EXPECT_EQ(DictionaryValuesCommaTextEx(u"BDZ"_qs, {}, u"zrodlo"_qs), u"pomiar,unknown"_qs);
    EXPECT_EQ(DictionaryDescriptionsText({}, {}, u"typ"_qs), u"sieć gazowa\r\ngazowa\r\nbez kodu\r\nother"_qs);
    EXPECT_EQ(DictionaryDescriptionsText({}, {}, u"bdz:zrodlo"_qs), u"pomiar\r\nunknown"_qs);
    EXPECT_EQ(DictionaryDescriptionsText({}, {}, u"MAIN"_qs), QString());
}

TEST_F(Gml, DictionariesTranslate) {
    for (const auto& [full, code] : {std::pair{"gazowa", "g"}, {"bez kodu", "bez kodu"}, {"nieznana", "nieznana"}})
        EXPECT_EQ(DictionaryShortValue(u"typ"_qs, full), code);
    EXPECT_EQ(DictionaryShortValueEx(u"GES"_qs, u"GES_Inny"_qs, u"typ"_qs, u"gazowa"_qs), u"gazowa"_qs);
    const std::pair<const char*, const char*> codes[] = {
        {"g2", "gazowa"}, {"xyz", "other: xyz"}, {"other: xyz", "other: xyz"}, {"bez kodu", "bez kodu"}, {"", ""}};
    for (const auto& [code, full] : codes) EXPECT_EQ(DictionaryFullValue(u"typ"_qs, code), full);
    EXPECT_EQ(DictionaryFullValue(u"bdz:zrodlo"_qs, u"xyz"_qs), u"xyz"_qs);
}

TEST_F(Gml, AttributesAreRead) {
    const struct {
        const char *text, *key, *value;
    } cases[] = {
        {"ges:data(xsi:nil=\"true\" nilReason=\"unknown\")=", "ges:data", "unknown"},
        {"a(xlink:href=\"#ID-H1F\")=;b=2", "a", "#1F"},
        {"a(uom=\"m\")=;b=2", "a", ""},
        {"A=1;rs=g", "ges:rodzajSieci", "gazowa"},
        {"A=(rs=g)", "ges:rodzajSieci", nullptr},
        {"A=1", "B", nullptr},
    };
    for (const auto& c : cases) {
        const auto value = GetGmlAttributeValueEx(c.text, c.key);
        EXPECT_EQ(value, c.value ? std::optional<QString>(c.value) : std::nullopt) << c.text;
    }
}

TEST_F(Gml, NilReasonsAreWrittenAsTheSchemaWantsThem) {
    QString text = u"A=1"_qs;
    SetGmlAttributeValue(text, u"d"_qs, u"unknown"_qs, {});
    EXPECT_EQ(text, u"A=1;d(xsi:nil=\"true\" nilReason=\"unknown\")="_qs);
    EXPECT_EQ(GetGmlAttributeValue(text, u"d"_qs), u"unknown"_qs);
    SetGesutSchemaVersion(3);
    SetGmlAttributeValue(text, u"d"_qs, u"unknown"_qs, {});
    EXPECT_EQ(text, u"A=1;d=unknown"_qs);
    EXPECT_EQ(SharedAttributeSettings().GesutHeightAttribute, u"rzednaObiektu"_qs);
    SetGesutSchemaVersion(1);
    EXPECT_EQ(SharedAttributeSettings().GesutHeightAttribute, u"rodzajPunkt"_qs);
}

TEST_F(Gml, SourceKeysAreNormalised) {
    const std::pair<const char*, const char*> cases[] = {
        {"A=1;bdz:zrodlo=P", "A=1;zrodlo=P"},
        {"bdz:zrodlo", "zrodlo"},
        {"bdz:zrodloDanych=P", "bdz:zrodloDanych=P"},
        {"OPIS=bdz:zrodlo=P", "OPIS=bdz:zrodlo=P"},
    };
    for (const auto& [text, expected] : cases) {
        QString s = text;
        NormalizeBdzSourceKey(s);
        EXPECT_EQ(s, expected);
    }
    SetGesutSchemaVersion(3);
    QString s = u"bdz:zrodlo=P"_qs;
    NormalizeBdzSourceKey(s);
    EXPECT_EQ(s, u"bdz:zrodlo=P"_qs);
}

TEST_F(Gml, TypedCoordinatesAreParsed) {
    EXPECT_EQ(ParseCoordinateText(u" 5600000.12   7500000,34 "_qs), (XYZ{5600000.12, 7500000.34, 0}));
    SharedAttributeSettings().GeodeticAxisOrder = true;
    EXPECT_EQ(ParseCoordinateText(u"1 2 3"_qs), (XYZ{2, 1, 3}));
    for (const QString& text : {u"1 2 3 4"_qs, u"1"_qs, u"1 dwa"_qs})
        EXPECT_EQ(ParseCoordinateText(text), std::nullopt);
}

TEST_F(Gml, TextsAreToldApart) {
    for (const auto& [text, last] : {std::pair{"a.b.c", "c"}, {"abc", "abc"}, {"a.b.", "b"}, {"", ""}})
        EXPECT_EQ(LastDottedSegment(text), last);
    EXPECT_EQ(CheckGesutLinearClass(u"ges:GES_PrzewodGazowy"_qs), GesutLinearClass::Cable);
    EXPECT_EQ(CheckGesutLinearClass(u"ges:GES_ObudowaPrzewodu"_qs), GesutLinearClass::HousingOrAccessory);
    EXPECT_EQ(CheckGesutLinearClass(u"ges:GES_Rzedna"_qs), GesutLinearClass::None);
    QString text = u"GNt=ges;GOn=x;KOD=X;GPt=1"_qs;
    RemoveTemporaryXDataKeys(text);
    EXPECT_EQ(text, u"KOD=X"_qs);
}

}  // namespace
}  // namespace misc
