#include <gmock/gmock.h>

#include <QTemporaryDir>

#include "APPS/Morvel/catalogue/GmlRules.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/catalogue/TemplateFile.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/WindowsFiles.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/text/TextFile.h"

using namespace morvel;
using namespace Qt::StringLiterals;

namespace {

const QString kShipped = QStringLiteral(TEST_DATA "/../../program/Mapa2021/");

std::expected<TMorvelCsvGrid, QString> GridOf(const QByteArray& text) {
    const QTemporaryDir dir;
    EXPECT_TRUE(platform::WriteFile(dir.filePath("t.csv"), text));
    return TMorvelCsvGrid::Read(dir.filePath("t.csv"));
}

const QByteArray kTable =
    "Code\tGeometryType\tLayer\tColor\tSymbolName\tHeight\tGML_Target\tGML_Base\tGML_NsId\tGML_El_Name\tGML_"
    "Childs\twarstwa EwMapa\n"
    "RZ\tSymbol\tRZ\t\tPKT\t\tGM_Point\tGESUT\tges\tGES_Rzedna\t$geom\n"
    "SK\tShape\tSK\t34\t\t0.9\tGM_Surface\tBDOT500\tot\tOT_Skarpa\t"
    "idIIP=($idiip);start=$attr($gmldate);pole(uom='m2')=$attr(0);opis=$attr($del);$geom;rodzaj=u\tA_1_L\n";

}  // namespace

TEST(Catalogue, RowsBecomeRules) {
    misc::SetGesutSchemaVersion(3);
    const auto grid = GridOf(kTable).value();
    EXPECT_EQ(misc::GetXDataValue(grid.Templates().GetItem(1).Extras, u"warstwa EwMapa"), "A_1_L");
    const auto rules = GmCreateImportRules(grid.Templates()).rules;
    ASSERT_EQ(rules.size(), 2u);
    EXPECT_EQ(rules[0].EntityProps, "KOD=SK;LA=SK;CO=34;LA_=SK;CO_=34;TH_=0.90;TS_=1.00;TA_=L");
    EXPECT_EQ(rules[0].XML_ChildElements, "rodzaj=u");
    EXPECT_EQ(rules[1].EntityProps, "KOD=RZ;LA=RZ;CO=256;SN=PKT");
    EXPECT_EQ(GmCreateExportRules(grid.Templates(), ",EGiB,BDOT500,").size(), 1u);
}

TEST(Catalogue, ANewObjectGetsDefaultsButNoIdentity) {
    const auto slope = GridOf(kTable)->Templates().GetItem(1);
    const QString start = "KOD=SK;start=" + QDate::currentDate().toString(Qt::ISODate);
    EXPECT_EQ(TXdAttributes::GetDefaultStrForNewEntity(slope), start + ";pole=0;rodzaj=u");
    EXPECT_EQ(TXdAttributes::GetDefaultStrForNewEntity(slope, "rodzaj=k;opis=a;obce=1"),
              start + ";pole=0;opis=a;rodzaj=u");
}

TEST(Catalogue, ADamagedTableIsRefusedWithItsRow) {
    EXPECT_THAT(GridOf("Code\tGeometryType\tColor\nA\tShape\t1\nB\tShape\t70000\n").error().toStdString(),
                testing::HasSubstr("wiersz 3"));
    EXPECT_FALSE(GridOf("1 10.00 20.00\n"));
    EXPECT_FALSE(GridOf(""));
}

TEST(Catalogue, OursHasEveryClassAndNamesOnlyWhatComesWithIt) {
    const auto grid = TMorvelCsvGrid::Read(kShipped + "Obiekty.csv").value();
    ASSERT_TRUE(misc::LoadDictionaries(kShipped + "dictionaries.csv"));
    EXPECT_EQ(misc::DictionaryFullValue("odniesienieDoBazy", "ot"), "BDOT500");
    QFile seed(kShipped + "Mapa.dxf");
    ASSERT_TRUE(seed.open(QIODevice::ReadOnly));
    const QString drawing = QString::fromLatin1(seed.readAll());
    QSet<QString> classes;
    for (const auto& t : grid.Templates()) {
        SCOPED_TRACE(t.LongId.toStdString());
        if (!t.GML_El_Name.isEmpty()) classes << t.GML_El_Name;
        for (const QString& name : {t.SymbolName, t.CadProperties.Linetype})
            EXPECT_TRUE(name.isEmpty() || drawing.contains("\n2\n" + name + '\n'));
        for (const TemplateAttribute& attribute : AttributesOf(t)) {
            const auto* list = misc::FindDictionary(t.GML_NsId.toUpper(), t.GML_El_Name, attribute.Name);
            EXPECT_TRUE(!list || attribute.Default.isEmpty() || list->ByValue(attribute.Default));
        }
    }
    EXPECT_EQ(classes.size(), 40);
}

// The official list of class, attribute, value and code.
TEST(Catalogue, OursHasTheOfficialCodes) {
    const auto grid = TMorvelCsvGrid::Read(kShipped + "Obiekty.csv").value();
    QSet<std::pair<QString, QString>> official;
    const QString list = misc::LoadTextFileToStr(TEST_DATA "/codes-2021.csv").value();
    for (const QString& line : list.split('\n', Qt::SkipEmptyParts).sliced(1)) {
        const QStringList fields = line.split(';');
        official.insert({fields[0], fields[3]});
        const auto isIt = [&](const cad::TCadObjTemplate& t) {
            const QString condition = fields[2].isEmpty() ? QString() : fields[1] + '=' + fields[2];
            return t.GML_El_Name == fields[0] && t.Code == fields[3] &&
                   (t.GML_Childs + ';').contains(condition + ';', Qt::CaseInsensitive);
        };
        EXPECT_TRUE(std::ranges::any_of(grid.Templates(), isIt)) << line.toStdString();
    }
    for (const auto& t : grid.Templates())
        EXPECT_TRUE(t.GML_El_Name.isEmpty() || t.Extras.contains("OwnCode=1") ||
                    official.contains({t.GML_El_Name, t.Code}))
            << t.LongId.toStdString();
}
