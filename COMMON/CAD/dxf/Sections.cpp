// The sections of the file around its entities.
#include <QSet>

#include "COMMON/CAD/dxf/DxfFile.h"

namespace cad {
namespace {

constexpr std::string_view kEndOfTable = "  0|ENDTAB", kEndOfSection = "  0|ENDSEC";
constexpr int kWhite = 7;

class UniqueNames {
public:
    bool IsNew(const QString& name) {
        const qsizetype before = fNames.size();
        fNames.insert(name.toUpper());
        return !name.isEmpty() && fNames.size() > before;
    }

private:
    QSet<QString> fNames;
};

QString StyleName(const ICadModelLinetype& linetype) { return linetype.Get_Name().mid(2); }

// Dashes are positive, gaps negative, dots 0.
std::vector<double> DashesOf(const TLDf& definition) {
    enum Kind { kGap = -1, kDash = -2, kDot = -3 };
    constexpr double kUnit = 0.01, kNothing = 1e-9;
    std::vector<double> dashes;
    for (const TLDfElement& element : definition.ElLLst) {
        const double length = element.Y * kUnit;
        if (std::abs(length) > kNothing) dashes.push_back(element.Kind == kDash ? length : -length);
        if (element.Kind == kDot) dashes.push_back(0);
    }
    return dashes;
}

}  // namespace

void DxfFile::WriteClasses() {
    fOut.Lines("  0|SECTION|  2|CLASSES");
    for (const std::string_view names :
         {"ACDBDICTIONARYWDFLT|2|AcDbDictionaryWithDefault", "DICTIONARYVAR|2|AcDbDictionaryVar",
          "ACDBPLACEHOLDER|2|AcDbPlaceHolder", "LAYOUT|2|AcDbLayout"}) {
        fOut.Lines("0|CLASS|1");
        fOut.Lines(names);
        fOut.Lines("3|ObjectDBX Classes|90|0|280|0|281|0");
    }
    fOut.Lines(kEndOfSection);
}

// ---------------------------------------------------------------------------------------------------------------
// tables

void DxfFile::WriteTables() {
    fOut.Lines("  0|SECTION|  2|TABLES");
    WriteViewports();
    WriteLinetypes();
    WriteLayers();
    WriteTextStyles();
    for (const std::string_view empty : {"  0|TABLE|  2|VIEW", "  0|TABLE|  2|UCS"}) {
        BeginTable(empty);
        fOut.Lines(kEndOfTable);
    }
    WriteApplications();
    BeginTable("   0|TABLE|  2|DIMSTYLE");
    fOut.Lines("100|AcDbDimStyleTable");
    fOut.Lines(kEndOfTable);
    WriteBlockRecords();
    fOut.Lines(kEndOfSection);
}

QString DxfFile::BeginTable(std::string_view lines, bool namesOwner) {
    const QString handle = NextHandle();
    fOut.Lines(lines);
    fOut.Text("  5", handle);
    if (namesOwner) fOut.Lines("330|0");
    fOut.Lines("100|AcDbSymbolTable");
    return handle;
}

void DxfFile::WriteViewports() {
    const QString table = BeginTable("  0|TABLE|  2|VPORT", true);
    fOut.Lines("  0|VPORT");
    fOut.Text("  5", NextHandle());
    fOut.Text("330", table);
    fOut.Lines(
        "100|AcDbSymbolTableRecord|100|AcDbViewportTableRecord|  2|*ACTIVE| 70|     0| 10|0.0| 20|0.0| 11|1.0| 21|1.0|"
        " 12|100.0| 22|100.0| 13|0.0| 23|0.0| 14|10.0| 24|10.0| 15|10.0| 25|10.0| 16|0.0| 26|0.0| 36|1.0| 17|0.0|"
        " 27|0.0| 37|0.0| 40|21.149895407937| 41|1.207317073171| 42|50.0| 43|0.0| 44|0.0| 50|0.0| 51|0.0| 71|    16|"
        " 72|   100| 73|     1| 74|     3| 75|     0| 76|     0| 77|     0| 78|     0|281|     0| 65|     1|110|0.0|"
        "120|0.0|130|0.0|111|1.0|121|0.0|131|0.0|112|0.0|122|1.0|132|0.0| 79|     0|146|0.0");
    fOut.Lines(kEndOfTable);
}

void DxfFile::WriteLinetypes() {
    BeginTable("  0|TABLE|  2|LTYPE");
    UniqueNames names;
    const auto linetypes = fDocument.Get_Linetypes();
    for (int i = 0; i < linetypes->Count(); ++i) {
        const auto linetype = linetypes->Item(i);
        QString name = linetype->Get_Name();
        if (TCadModelDxfWriter::IsMultiLineStyleName(name)) {
            NoteMultiLineStyle(linetype);
            continue;
        }
        if (!fWriter.dxfMicroStationMode) LinetypeCodeToName(name);
        if (!names.IsNew(name)) continue;
        fOut.Lines("  0|LTYPE");
        fOut.Text("  5", NextHandle());
        fOut.Lines("100|AcDbSymbolTableRecord|100|AcDbLinetypeTableRecord");
        fOut.Name("2", name);
        fOut.Lines(" 70|     0");
        fOut.Escaped("3", fWriter.IsDummyDocument ? name : linetype->Get_Description());
        fOut.Lines(" 72|    65");
        WriteLinetypePattern(name, linetype->GetDefinition());
    }
    fOut.Lines(kEndOfTable);
}

// "#0SUP" and "#1SUP" are one style in two justifications.
void DxfFile::NoteMultiLineStyle(const Ref<ICadModelLinetype>& linetype) {
    for (const auto& style : fMultiLineStyles)
        if (StyleName(*style).compare(StyleName(*linetype), Qt::CaseInsensitive) == 0)
            return linetype->Set_Handle(style->Get_Handle());
    linetype->Set_Handle(NextHandle());
    fMultiLineStyles.push_back(linetype);
}

void DxfFile::WriteLinetypePattern(const QString& name, const PLDf& definition) {
    if (name == u"CONTINUOUS" || name == u"BYLAYER" || name == u"BYBLOCK") return fOut.Lines(" 73|     0| 40|0.0");
    if (!definition) return fOut.Lines(" 73|     2| 40|2.0| 49|1.5| 74|     0| 49|-0.5| 74|     0");
    const std::vector<double> dashes = DashesOf(*definition);
    double length = 0;
    for (const double dash : dashes) length += std::abs(dash);
    fOut.Integer(" 73", std::ssize(dashes), 5);
    fOut.Fixed(" 40", length, 4);
    for (const double dash : dashes) {
        fOut.Fixed(" 49", dash, 4);
        fOut.Lines(" 74|     0");
    }
}

void DxfFile::WriteLayers() {
    BeginTable("  0|TABLE|  2|LAYER");
    UniqueNames names;
    const auto layers = fDocument.Get_Layers();
    for (int i = 0; i < layers->Count(); ++i) {
        const auto layer = layers->Item(i);
        const QString name = layer->Get_Name();
        if (!names.IsNew(name)) continue;
        fOut.Lines("  0|LAYER");
        fOut.Text("  5", NextHandle());
        fOut.Lines("100|AcDbSymbolTableRecord|100|AcDbLayerTableRecord");
        fOut.Name("2", name);
        fOut.Lines(" 70|     0");
        WriteLayerColor(*layer);
        WriteLinetypeName(layer->Get_Linetype());
        if (name == u"Defpoints" || name == u"DEFPOINTS") fOut.Lines("290|     0");
        fOut.Integer("370", layer->Get_Lineweight(), fWriter.IsDummyDocument ? 4 : 0);
        fOut.Text("390", plotstylehnd);
    }
    fOut.Lines(kEndOfTable);
}

// The sign says that the layer is off. A layer can't have the colour of a block or a layer.
void DxfFile::WriteLayerColor(const ICadModelLayer& layer) {
    const int color = layer.Get_Color();
    if (color == kDirectColor) {
        if (!layer.Get_LayerOn()) fOut.Lines("62|-1");
        return fOut.Integer("420", SwapRedBlue(layer.Get_DisplayColor()));
    }
    const int shown = color > kByBlock && color < kByLayer ? color : kWhite;
    fOut.Integer(" 62", layer.Get_LayerOn() ? shown : -shown, fWriter.IsDummyDocument ? 5 : 0);
}

void DxfFile::WriteTextStyles() {
    BeginTable("   0|TABLE|  2|STYLE");
    fOut.Lines(" 0|STYLE");
    fOut.Text("  5", NextHandle());
    fOut.Lines("100|AcDbSymbolTableRecord|100|AcDbTextStyleTableRecord");
    fOut.Name("  2", fWriter.DxfWriterFontName);
    fOut.Lines(" 70|     0| 40|0.0| 41|0.9| 50|0.0| 71|     0| 42|2.5|  3|arial.ttf|  4|");
    fOut.Lines(kEndOfTable);
}

void DxfFile::WriteApplications() {
    const QString table = BeginTable("  0|TABLE|  2|APPID");
    for (const QStringView name : {QStringView(u"ACAD"), QStringView(u"NORVIK")}) {
        fOut.Lines("  0|APPID");
        fOut.Text("  5", NextHandle());
        fOut.Text("330", table);
        fOut.Lines("100|AcDbSymbolTableRecord|100|AcDbRegAppTableRecord");
        fOut.Text("  2", name);
        fOut.Lines(" 70|     0");
    }
    fOut.Lines(kEndOfTable);
}

void DxfFile::WriteBlockRecords() {
    const QString table = BeginTable("  0|TABLE|  2|BLOCK_RECORD", true);
    UniqueNames names;
    const auto blocks = fDocument.Get_Blocks();
    for (int i = 0; i < blocks->Count(); ++i) {
        const auto block = blocks->Item(i);
        if (!names.IsNew(block->Get_Name())) continue;
        fBlocks.push_back(block);
        block->Set_Handle(NextHandle());
        fOut.Lines("  0|BLOCK_RECORD");
        fOut.Text("  5", block->Get_Handle());
        fOut.Text("330", table);
        fOut.Lines("100|AcDbSymbolTableRecord|100|AcDbBlockTableRecord");
        fOut.BlockName("  2", block->Get_Name());
    }
    fOut.Lines(kEndOfTable);
}

// -------------------------------------------------------------------------------------------------- blocks and
// entities

void DxfFile::WriteBlocks() {
    fOut.Lines("  0|SECTION|  2|BLOCKS");
    for (const Ref<ICadModelBlock>& block : fBlocks) {
        fOut.Lines("  0|BLOCK");
        fOut.Text("  5", NextHandle());
        fOut.Text("330", block->Get_Handle());
        fOut.Lines("100|AcDbEntity|  8|0|100|AcDbBlockBegin");
        fOut.BlockName("  2", block->Get_Name());
        fOut.Lines(" 70|     0| 10|0.0| 20|0.0| 30|0.0");
        fOut.BlockName("  3", block->Get_Name());
        fOut.Lines("  1|");
        WriteBlockContent(*block);
        fOut.Lines("  0|ENDBLK");
        fOut.Text("  5", NextHandle());
        fOut.Text("330", block->Get_Handle());
        fOut.Lines("100|AcDbEntity|  8|0|100|AcDbBlockEnd");
    }
    fOut.Lines(kEndOfSection);
}

void DxfFile::WriteBlockContent(const ICadModelBlock& block) {
    if (TCadModelDxfWriter::IsStandardModelBlockName(block.Get_Name())) return;
    if (block.Get_Name() == fWriter.DxfWriterAllEntitiesAsSingleBlockName) return WriteEntities(*fWriter.Fentities);
    if (fWriter.IsDummyDocument || fUndefinedBlocks.contains(block.Get_Name())) {
        fOut.Lines("  0|CIRCLE");
        fOut.Text("  5", NextHandle());
        return fOut.Lines("100|AcDbEntity|  8|0|370|0|100|AcDbCircle| 10|0.0| 20|0.0| 30|0.0| 40|0.1");
    }
    const std::vector<WrittenObject> objects = ListWrittenObjects(block);
    for (const WrittenObject& object : objects) AssignHandle(object, true);
    LinkToOwners(objects);
    WriteEntities(block);
}

void DxfFile::WriteEntitiesSection() {
    fOut.Lines("  0|SECTION|  2|ENTITIES");
    if (const QString& name = fWriter.DxfWriterAllEntitiesAsSingleBlockName; !name.isEmpty()) {
        fOut.Lines("  0|INSERT");
        fOut.Text("  5", NextHandle());
        fOut.Lines("100|AcDbEntity|  8|0|100|AcDbBlockReference");
        fOut.BlockName("  2", name);
        fOut.Lines(" 10|0.0| 20|0.0| 30|0.0| 41|1.0| 42|1.0| 43|1.0");
    } else {
        WriteEntities(*fWriter.Fentities);
    }
    fOut.Lines(kEndOfSection);
}

// --------------------------------------------------------------------------------------------------------------
// objects

void DxfFile::WriteObjects() {
    const QString root = NextHandle();
    fOut.Lines("  0|SECTION|  2|OBJECTS|  0|DICTIONARY");
    fOut.Text("  5", root);
    fOut.Lines("330|0|100|AcDbDictionary");
    const QString groups = WriteEntry(u"ACAD_GROUP"_qs, NextHandle());
    const QString layouts = WriteEntry(u"ACAD_LAYOUT"_qs, NextHandle());
    const QString styles = WriteEntry(u"ACAD_MLINESTYLE"_qs, NextHandle());
    const QString plotStyles = WriteEntry(u"ACAD_PLOTSTYLENAME"_qs, NextHandle());

    const auto complexes = Groups();
    QStringList groupHandles;
    BeginDictionary("  0|DICTIONARY", groups, root);
    for (std::size_t i = 1; i <= complexes.size(); ++i) groupHandles << WriteEntry(u"*A%1"_qs.arg(i), NextHandle());
    BeginDictionary("  0|DICTIONARY", layouts, root);
    BeginDictionary("  0|DICTIONARY", styles, root);
    for (const auto& style : fMultiLineStyles) WriteEntry(StyleName(*style), style->Get_Handle());
    BeginDictionary("  0|ACDBDICTIONARYWDFLT", plotStyles, root);
    WriteEntry(u"Normal"_qs, plotstylehnd);
    fOut.Lines("100|AcDbDictionaryWithDefault");
    fOut.Text("340", plotstylehnd);

    for (std::size_t i = 0; i < complexes.size(); ++i) WriteGroup(*complexes[i], groupHandles[i], groups);
    for (const auto& style : fMultiLineStyles) WriteMultiLineStyle(*style, styles);
    fOut.Lines("   0|ACDBPLACEHOLDER");
    fOut.Text("  5", plotstylehnd);
    fOut.Text("330", plotStyles);
    fOut.Lines(kEndOfSection);
}

void DxfFile::BeginDictionary(std::string_view kind, const QString& handle, const QString& root) {
    fOut.Lines(kind);
    fOut.Text("  5", handle);
    fOut.Text("330", root);
    fOut.Lines("100|AcDbDictionary|281|     1");
}

QString DxfFile::WriteEntry(const QString& name, const QString& handle) {
    fOut.BlockName("  3", name);
    fOut.Text("350", handle);
    return handle;
}

std::vector<Ref<ICadModelComplexEntity>> DxfFile::Groups() const {
    std::vector<Ref<ICadModelComplexEntity>> complexes;
    if (fWriter.ComplexEntityOperation != TCadModelDxfWriter::coCreateGroup &&
        fWriter.ComplexEntityOperation != TCadModelDxfWriter::coLinkAndCreateGroup)
        return complexes;
    for (const Ref<ICadModelEntity>& entity : *fWriter.Fentities)
        if (entity->Get_EntityType() == kComplex)
            if (const auto complex = As<ICadModelComplexEntity>(entity); !complex->Get_Members()->IsEmpty())
                complexes.push_back(complex);
    return complexes;
}

void DxfFile::WriteGroup(const ICadModelComplexEntity& complex, const QString& handle, const QString& dictionary) {
    fOut.Lines("  0|GROUP");
    fOut.Text("  5", handle);
    fOut.Text("330", dictionary);
    fOut.Lines("100|AcDbGroup|300|| 70|     1| 71|     1");
    const auto members = complex.Get_Members();
    for (const Ref<ICadModelEntity>& member : *members) fOut.Text("340", member->Get_Handle());
}

void DxfFile::WriteMultiLineStyle(const ICadModelLinetype& linetype, const QString& dictionary) {
    fOut.Lines("  0|MLINESTYLE");
    fOut.Text("  5", linetype.Get_Handle());
    fOut.Text("330", dictionary);
    fOut.Lines("100|AcDbMlineStyle");
    fOut.Name("  2", StyleName(linetype));
    fOut.Lines(
        " 70|     0|  3|| 62|   256| 51|90.0| 52|90.0| 71|     2| 49|0.5| 62|   256|  6|CONTINUOUS| 49|-0.5|"
        " 62|   256|  6|CONTINUOUS");
}

}  // namespace cad
