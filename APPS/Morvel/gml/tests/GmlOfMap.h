/*
 * Shared tools for testing GML import and export. Import reads a file into a new drawing and
 * renumbers it as a host would, Export writes a drawing to a file of its own, and MembersOf turns
 * a file into sorted lines that can be compared. The fixture resets the global settings before
 * each test, while the catalogue and the rules made from it are built once and shared. Draw makes
 * objects from catalogue rows, and Put makes those of older editions, matched by OlderRule.
 */
#pragma once
#include <gmock/gmock.h>

#include <QRegularExpression>
#include <QScopedValueRollback>
#include <QTemporaryDir>
#include <QXmlStreamReader>

#include "APPS/Morvel/catalogue/GmlRules.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/catalogue/TemplateFile.h"
#include "APPS/Morvel/gml/BaseMapImport.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GmlReader.h"
#include "APPS/Morvel/gml/GmlWriter.h"
#include "APPS/Morvel/gml/Shapes.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/CAD/tools/EntityHandles.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/testing/ScriptedPrompts.h"
#include "PLATFORM/text/TextFile.h"

using namespace morvel;
using namespace cad;
using namespace testing;
using namespace Qt::StringLiterals;
using gml::EntityRef;

inline const QString kData = QStringLiteral(TEST_DATA "/"), kShipped = kData + "../../program/Mapa2021/";

using Drawing = cad::Ref<CmEntities>;

// A file that can't be opened gives an empty text. MembersOf then fails on it, since an empty
// document is an XML error.
inline QString TextOf(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

// What a file says, however it is laid out: for each member its id, and its values and links with their elements.
inline QStringList MembersOf(const QString& path) {
    QXmlStreamReader xml(TextOf(path));
    // The list of open elements serves as a stack. Its size is the depth: the collection is 1, its
    // wrapper 2 and a member 3, so anything less deep is skipped.
    QStringList members, open;
    while (!xml.atEnd()) {
        xml.readNext();
        if (xml.isStartElement()) open += xml.qualifiedName().toString();
        if (xml.isEndElement()) open.removeLast();
        if (open.size() < 3) continue;
        if (xml.isStartElement() && open.size() == 3)
            members += open.last() + ' ' + xml.attributes().value("gml:id").toString();
        // Names in the gml namespace are layout and are left out, except gml:interior, without
        // which a hole would look like more points of the outline.
        if (xml.isStartElement() && (!open.last().startsWith("gml:") || open.last() == "gml:interior"))
            members.last() += ' ' + open.last();
        // Attribute values follow the element name with no separator, so a link reads like
        // bdz:rodzajPunkturn:pzgik:id:... and patterns in the tests must be written that way. A
        // missing attribute adds nothing.
        if (xml.isStartElement())
            for (const char* name : {"xlink:href", "uom", "nilReason"}) members.last() += xml.attributes().value(name);
        if (!xml.isCharacters() || xml.isWhitespace()) continue;
        // Coordinates are compared by value, not by spelling: 41.00 and 41 both add " 41". The
        // split is at single spaces, so a doubled space would count as an extra 0.
        if (!open.last().startsWith("gml:pos") && !open.last().endsWith("GorySkarpy"))
            members.last() += '=' + xml.text().toString();
        else
            for (const QStringView number : xml.text().split(' '))
                members.last() += ' ' + gml::ShortestNumber(number.toDouble());
    }
    EXPECT_FALSE(xml.hasError()) << xml.errorString().toStdString();
    // Sorting makes the order of members irrelevant, while the order of values inside a member
    // still counts.
    members.sort();
    return members;
}

// Reading empties the report, so a second call in a row returns nothing.
inline QStringList Reported() {
    QStringList lines;
    for (const TEntityError& entry : ExchangeReport::The().EntList()) lines += entry.Desc;
    ExchangeReport::The().Clear();
    return lines;
}

// Returns the first match and throws when there is none, so callers can use the result without a
// null check.
inline EntityRef With(const Drawing& drawing, const QString& text) {
    for (const EntityRef& entity : *drawing)
        if (entity->Get_XDataString().contains(text)) return entity;
    throw std::runtime_error("nothing has " + text.toStdString());
}

inline void Set(const EntityRef& entity, const QString& key, const QString& value) {
    QString attributes = entity->Get_XDataString();
    misc::SetXDataValue(attributes, key, value);
    entity->Set_XDataString(attributes);
}

// With GML_KEEP set, the files written stay in that folder, for a check against the official schemas.
class Gml : public Test {
protected:
    // These settings are global and outlast a test, so they are set again each time. The last call
    // throws away messages left by an earlier test.
    Gml() {
        misc::SetGesutSchemaVersion(3);
        misc::LoadDictionaries(kShipped + "dictionaries.csv");
        GmlGeodeticAxisOrder = true;
        GmlCoverSurfaces = GmlReorderImportedAttributes = false;
        Reported();
    }

    // Read once and kept until the program ends, so references to rows stay valid between tests.
    // If the file can't be read, value() throws.
    static const TCadObjTemplateBase& Templates() {
        static const auto grid = TMorvelCsvGrid::Read(kShipped + "Obiekty.csv").value();
        return grid.Templates();
    }
    static const GmlRuleList& ImportRules() {
        static const GmlRuleList rules = GmCreateImportRules(Templates()).rules;
        return rules;
    }
    static const GmlRuleList& ExportRules() {
        static const GmlRuleList rules = GmCreateExportRules(Templates());
        return rules;
    }
    static bool Is2021() { return GmlEdition::The().Year == 2021; }

    // As a host gives it back: parts and holes on their own, and other handles.
    Drawing Import(const QString& path, bool isSource = false) {
        const auto drawing = std::make_shared<CmEntities>();
        const GmlRuleList rules = Is2021() ? ImportRules() : GmlRuleList();
        errorLine = ImportBaseMapGml(path, drawing, rules, 1, 1, isSource, {}, kGmlNotDetectedYet, 500);
        // A source keeps the handles from the file, as the export needs them to pair its objects
        // with those of the drawing.
        if (isSource) return drawing;
        FlattenComplexEntities(drawing);
        // The two lists run in parallel: the old handle at position i becomes 256 + i in
        // hexadecimal, so 100, 101 and so on. References such as LINK= are changed afterwards from
        // both lists, otherwise labels would lose their objects.
        QStringList before, after;
        for (const EntityRef& entity : *drawing) {
            before += entity->Get_Handle();
            after += QString::number(256 + after.size(), 16).toUpper();
            entity->Set_Handle(after.last());
        }
        RemapModelHandleReferencesByLists(*drawing, before, after, false);
        return drawing;
    }

    QString Export(const Drawing& drawing, const Drawing& source = {}) {
        // The counter gives each export in a test its own file, so an earlier result can still be
        // read after a later one is written.
        const QString path = u"%1/%2-%3-%4.gml"_s.arg(qEnvironmentVariable("GML_KEEP", folder.path()))
                                 .arg(GmlEdition::The().Year)
                                 .arg(UnitTest::GetInstance()->current_test_info()->name())
                                 .arg(++fFiles);
        GmlRuleList rules = Is2021() ? ExportRules() : GmlRuleList();
        rules.insert(rules.end(), moreRules.begin(), moreRules.end());
        EXPECT_TRUE(WriteGmlFile(
            path, drawing, source, kGmlOwn, "500", ",EGiB,GESUT,BDOT500,",
            [](const auto&) { return "urn:ogc:def:crs:EPSG::2178"; }, rules));
        return path;
    }

    // The name is the same each time, so a new call overwrites the previous text. Import one
    // before writing the next.
    QString FileOf(const QString& text) {
        EXPECT_TRUE(platform::WriteFile(folder.filePath("in.gml"), text.toUtf8()));
        return folder.filePath("in.gml");
    }

    static EntityRef CopyOf(const EntityRef& original, const QString& handle, double distance) {
        const EntityRef copy = original->Copy();
        copy->Set_XDataString(original->Get_XDataString());
        copy->Set_Handle(handle);
        copy->Move({distance, 0});
        return copy;
    }
    static EntityRef Draw(const Drawing& drawing, const TCadObjTemplate& t, const TCadPoint3DArray& points,
                          bool isClosed) {
        // Symbols use only the first of the points, and the cast below gives null for them, so
        // closing applies to lines alone.
        const EntityRef entity = t.GeometryType == "Symbol"
                                     ? EntityRef(drawing->InsertBlock(points[0], {}, 1, 1, 1, 0.3))
                                     : drawing->Add3DPoly(points);
        if (const auto line = As<ICadModelPolylineEntity>(entity)) line->Set_Closed(isClosed);
        // The count already includes the new entity, so the first one gets 4097, which is 1001 in
        // hexadecimal. Tests refer to these handles by value.
        entity->Set_Handle(QString::number(4096 + drawing->Count(), 16));
        entity->Set_XDataString(TXdAttributes::GetDefaultStrForNewEntity(t));
        TCadModelRulesProcessor::ApplyPropsToEntity(EntityPropsOf(t), *entity);
        return entity;
    }
    static EntityRef Draw(const Drawing& drawing, const QString& code, const TCadPoint3DArray& points,
                          bool isClosed = true) {
        for (const TCadObjTemplate& t : Templates())
            if (t.Code == code) return Draw(drawing, t, points, isClosed);
        throw std::runtime_error("no such code");
    }

    // The editions before 2021 have no catalogue. Their objects stand on the layer of their code.
    static misc::TGM_rule OlderRule(const QString& code, const QString& kind, const QString& name,
                                    const QString& items) {
        // The rule matches by code and by a layer of the same name, the two things that Put sets.
        // The first three letters of the element name are its prefix and also decide the schema.
        return {.EntityProps = "KOD=" + code + ";LA=" + code,
                .DestType = kind,
                .XML_Base = name.startsWith("ges") ? "GESUT" : "BDOT500",
                .XML_NsId = name.left(3),
                .XML_ElementName = name,
                .XML_ChildElements = "idIIP=($idiip);" + items,
                .GPPT = true};
    }
    static EntityRef Put(const Drawing& drawing, const QString& code, const TCadPoint3DArray& points) {
        // The number of points decides the kind: one gives a symbol, two an open line, more a
        // closed shape.
        const EntityRef entity = points.size() == 1 ? EntityRef(drawing->InsertBlock(points[0], {}, 1, 1, 1, 0))
                                                    : drawing->Add3DPoly(points);
        if (points.size() > 2) As<ICadModelPolylineEntity>(entity)->Set_Closed(true);
        // Imported handles rise by one from 256, so 4096 plus the count stays above them and new
        // objects don't collide with those read from a file.
        entity->Set_Handle(QString::number(4096 + drawing->Count(), 16));
        entity->Set_LayerName(code);
        entity->Set_XDataString("KOD=" + code);
        return entity;
    }

    platform::ScriptedPrompts prompts;
    QTemporaryDir folder;
    unsigned errorLine = 0;
    // Appended to the rules of the edition on export only. Import doesn't use them.
    GmlRuleList moreRules;

private:
    int fFiles = 0;
};

// Corners run counter-clockwise from the lower left, and the first isn't repeated, so the caller
// has to close the line.
inline TCadPoint3DArray Square(double x, double y, double side) {
    return {{x, y}, {x + side, y}, {x + side, y + side}, {x, y + side}};
}
