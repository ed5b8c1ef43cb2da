#include "APPS/Morvel/validator/Validator.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QTemporaryDir>

#include "PLATFORM/testing/Print.h"
#include "PLATFORM/text/TextFile.h"

namespace morvel {
namespace {

struct Validator : testing::Test {
    void SetUp() override {
        Write("set/PLOTS.XSD", R"(<schema xmlns="http://www.w3.org/2001/XMLSchema" targetNamespace="urn:plots"
            xmlns:u="urn:units" elementFormDefault="qualified">
            <import namespace="urn:units" schemaLocation="http://units.invalid/1/units.xsd"/>
            <element name="plots"><complexType><sequence>
            <element name="area" type="u:area" maxOccurs="unbounded"/></sequence></complexType></element></schema>)");
        Write("units.invalid/1/units.xsd", R"(<schema xmlns="http://www.w3.org/2001/XMLSchema"
            targetNamespace="urn:units"><simpleType name="area"><restriction base="decimal"/></simpleType></schema>)");
    }
    void Write(const QString& name, const QString& text) {
        QDir().mkpath(QFileInfo(dir.filePath(name)).path());
        ASSERT_TRUE(platform::WriteFile(dir.filePath(name), text.toUtf8()));
    }
    XmlValidation Validate(const QString& body, const QString& location = "plots.xsd", const QString& prolog = {}) {
        Write("żółta mapa.gml", prolog +
                                    R"(<plots xmlns="urn:plots" xmlns:i="http://www.w3.org/2001/XMLSchema-instance")" +
                                    " i:schemaLocation=\"urn:plots " + location + "\">\n" + body + "</plots>");
        return ValidateXmlFile(dir.filePath("żółta mapa.gml"), dir.filePath("set"), dir.path());
    }
    QTemporaryDir dir;
};

TEST_F(Validator, FindsTheSchemaByItsNameOrItsNamespace) {
    for (const char* location : {"PLOTS.XSD", "plots.xsd", "other.xsd", "https://county.invalid/x/plots.xsd"})
        EXPECT_TRUE(Validate("<area>1.5</area>", location).IsValid()) << location;
}

TEST_F(Validator, TellsLineTextAndReasonOfEveryError) {
    const XmlValidation result = Validate("<area>1,5</area>\n<area>2</area>\n<area>dużo</area>\n");
    ASSERT_EQ(result.Errors.size(), 2u);
    EXPECT_EQ(result.Errors[1].Line, 4);
    EXPECT_EQ(result.Errors[1].SourceText, QString("<area>dużo</area>"));
    EXPECT_TRUE(result.Messages().contains("2.\nNumer wiersza: 4"));
}

TEST_F(Validator, DoesNotReadEntities) {
    Write("secret.txt", "tajne");
    const QString prolog = "<!DOCTYPE plots [<!ENTITY s SYSTEM \"secret.txt\">]>";
    EXPECT_FALSE(Validate("<area>&s;</area>", "plots.xsd", prolog).Messages().contains("tajne"));
}

TEST_F(Validator, RefusesEntitiesThatGrowWithoutEnd) {
    QString prolog = "<!DOCTYPE plots [<!ENTITY e0 \"1111111111\">";
    for (int i = 1; i < 10; ++i)
        prolog += QString("<!ENTITY e%1 \"%2\">").arg(i).arg(QString("&e%1;").arg(i - 1).repeated(10));
    const XmlValidation result = Validate("<area>&e9;</area>", "plots.xsd", prolog + "]>");
    ASSERT_EQ(result.Errors.size(), 1u);
    EXPECT_TRUE(result.Errors[0].Reason.contains("expan")) << result.Errors[0].Reason.toStdString();
}

TEST_F(Validator, NeverPassesWhatItCouldNotCheck) {
    EXPECT_FALSE(Validate("<area>1").IsValid());
    EXPECT_FALSE(ValidateXmlFile(dir.filePath("none.gml"), dir.path(), dir.path()).IsLoaded);
    QDir(dir.filePath("set")).removeRecursively();
    EXPECT_FALSE(Validate("<area>1</area>").IsValid());
}

}  // namespace
}  // namespace morvel
