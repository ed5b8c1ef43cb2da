// The records of entities, but for lines.
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/codes/TextAlignment.h"
#include "COMMON/CAD/dxf/DxfFile.h"
#include "COMMON/CAD/dxf/TextCodes.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/Misc/attributes/XData.h"

namespace cad {
namespace {

constexpr double kPi = std::numbers::pi;
constexpr std::size_t kLongestXData = 12000;
constexpr int kCenterCenter = 10;

double Degrees(double radians) { return NormalizeAngle(radians) * 180 / kPi; }

// No program takes an attribute without a tag.
QString TagOf(const ICadModelTextEntity& text) {
    const QString attributes = text.Get_XDataString(), tag = misc::GetXDataValue(attributes, u"AT");
    if (!tag.isEmpty()) return tag;
    return attributes.isEmpty() || attributes.contains(u'=') ? u"TEXT"_qs : attributes;
}

}  // namespace

void DxfFile::WriteEntities(const ICadModelEntitiesCollection& entities) {
    const bool isTold = fWriter.OnEntityWritten && &entities == fWriter.Fentities.get();
    for (const Ref<ICadModelEntity>& entity : entities) {
        WriteEntity(entity);
        if (isTold) fWriter.OnEntityWritten();
    }
}

void DxfFile::WriteEntity(const Ref<ICadModelEntity>& entity) {
    switch (entity->Get_EntityType()) {
        case kPolyline:
        case kPolyarc:
            return WritePolyline(entity);
        case kSymbol:
            return WriteSymbol(As<ICadModelSymbolEntity>(entity));
        case kText: {
            const auto& text = dynamic_cast<const ICadModelTextEntity&>(*entity);
            WriteTextEntity(text, false);
            WriteXData(entity);
            return WriteLeader(text);
        }
        case kComplex:
            if (const auto members = As<ICadModelComplexEntity>(entity)->Get_Members(); !members->IsEmpty())
                return WriteEntities(*members);
            [[fallthrough]];
        case kNoGeometry:
            WritePoint(*entity, std::nullopt);
            break;
        case kPoint:
            WritePoint(*entity, dynamic_cast<const ICadModelInsertionPointEntity&>(*entity).Get_InsertionPoint());
            break;
        case kCircle:
            WriteCircle(dynamic_cast<const ICadModelCircleEntity&>(*entity), nullptr);
            break;
        case kArc: {
            const auto& arc = dynamic_cast<const ICadModelArcEntity&>(*entity);
            WriteCircle(arc, &arc);
            break;
        }
        case kEllipse:
            WriteEllipse(dynamic_cast<const ICadModelEllipseEntity&>(*entity));
            break;
        default:
            return;
    }
    WriteXData(entity);
}

// ------------------------------------------------------------------------------------------------------- what all have

void DxfFile::BeginEntity(std::string_view kind, const ICadModelEntity& entity) {
    fOut.Lines("  0");
    fOut.Lines(kind);
    fOut.Text("  5", entity.Get_Handle());
    fOut.Lines("100|AcDbEntity");
}

void DxfFile::WriteEntityProperties(const ICadModelEntity& entity) {
    WriteLayerName(entity);
    WriteLinetypeName(entity.Get_Linetype());
    WriteColor(entity);
    if (entity.Get_LinetypeScale() != 1) fOut.Fixed("48", entity.Get_LinetypeScale(), 3);
    fOut.Integer("370", entity.Get_Lineweight());
}

void DxfFile::WriteLayerName(const ICadModelEntity& entity) {
    const QString name = entity.Get_LayerName();
    name.isEmpty() ? fOut.Lines("8|0") : fOut.Name("8", name);
}

void DxfFile::WriteLinetypeName(const QString& name) {
    if (name.isEmpty() || name == u"-1") return;
    if (name == u"0" || TCadModelDxfWriter::IsMultiLineStyleName(name)) return fOut.Lines("6|CONTINUOUS");
    name == u"-2" ? fOut.Lines("6|BYBLOCK") : fOut.Name("6", name);
}

void DxfFile::WriteColor(const ICadModelEntity& entity) {
    if (const int color = entity.Get_Color(); color < 0)
        fOut.Integer("420", SwapRedBlue(entity.Get_DisplayColor()));
    else if (color != kByLayer)
        fOut.Integer(" 62", color, 2);
}

void DxfFile::WriteXData(const Ref<ICadModelEntity>& entity) {
    const QString attributes = entity->Get_XDataString();
    if (attributes.isEmpty()) return;
    const XyzForm xyz = fWriter.dxfMicroStationMode ? XyzForm::Text : XyzForm::Coordinates;
    std::string lines = "1001\r\nNORVIK\r\n";
    for (const XDataGroup& group : SplitXDataHandleRefs(attributes, HandleForm::Hexadecimal, xyz)) {
        lines.append(std::to_string(group.Code)).append("\r\n");
        dxf::AppendEncoded(lines, group.Value, dxf::Letters::Windows1250);
        lines += "\r\n";
    }
    if (lines.size() <= kLongestXData)
        fOut.Raw(lines);
    else
        fWriter.TooLongXDataEntities->InternalAdd(entity);
}

// ---------------------------------------------------------------------------------------------------- curves and
// points

// Arcs run counter-clockwise. One that doesn't is described as seen from below.
void DxfFile::WriteCircle(const ICadModelCircleEntity& circle, const ICadModelArcEntity* arc) {
    const bool isMirrored = arc && arc->Get_SweepAngle() < 0;
    BeginEntity(arc ? "ARC" : "CIRCLE", circle);
    WriteEntityProperties(circle);
    fOut.Lines("100|AcDbCircle");
    fOut.Point(0, isMirrored ? circle.Get_InsertionPoint().MultiplyBy({-1, 1, -1}) : circle.Get_InsertionPoint());
    fOut.Fixed(" 40", circle.Get_Radius(), 5);
    if (!arc) return;
    if (isMirrored) fOut.Lines("210|0.0|220|0.0|230|-1.0");
    const double start = isMirrored ? kPi - arc->Get_StartAngle() : arc->Get_StartAngle();
    fOut.Lines("100|AcDbArc");
    fOut.Fixed(" 50", Degrees(start), 5);
    fOut.Fixed(" 51", Degrees(start + std::abs(arc->Get_SweepAngle())), 5);
}

// The file has the longer axis first, and counts its arc counter-clockwise from there.
void DxfFile::WriteEllipse(const ICadModelEllipseEntity& ellipse) {
    const double turn = ellipse.Get_MinorRadius() > ellipse.Get_MajorRadius() ? kPi / 2 : 0;
    const double major = std::max(ellipse.Get_MajorRadius(), ellipse.Get_MinorRadius());
    const double minor = std::min(ellipse.Get_MajorRadius(), ellipse.Get_MinorRadius());
    BeginEntity("ELLIPSE", ellipse);
    WriteEntityProperties(ellipse);
    fOut.Lines("100|AcDbEllipse");
    fOut.Point(0, ellipse.Get_InsertionPoint());
    fOut.Point(1, PolarDelta(kPi / 2 - ellipse.Get_Rotation() + turn, major));
    fOut.Lines("210|0.0|220|0.0|230|1.0");
    fOut.Fixed(" 40", major > 0 ? minor / major : 1);
    if (!ellipse.HasSweep()) return;
    const double sweep = ellipse.Get_SweepAngle();
    const double start = NormalizeAngle(ellipse.Get_StartAngle() - std::max(sweep, 0.0) - turn);
    fOut.Fixed(" 41", start);
    fOut.Fixed(" 42", start + std::abs(sweep));
}

// Without a place it is hidden, and there only for its attributes.
void DxfFile::WritePoint(const ICadModelEntity& entity, const std::optional<TCadPoint3D>& place) {
    BeginEntity("POINT", entity);
    if (!place) fOut.Lines(" 60|     1");
    WriteEntityProperties(entity);
    fOut.Lines("100|AcDbPoint");
    fOut.Point(0, place.value_or(TCadPoint3D{}));
}

// --------------------------------------------------------------------------------------------------------------
// symbols

void DxfFile::WriteSymbol(const Ref<ICadModelSymbolEntity>& symbol) {
    const auto texts = WrittenTextsOf(*symbol);
    const bool hasAttribs = !texts.empty() && AreAttribsWritten(*symbol);
    symbol->Get_Name().isEmpty() ? WritePoint(*symbol, symbol->Get_InsertionPoint()) : WriteInsert(*symbol, hasAttribs);
    WriteXData(symbol);
    for (const auto& text : texts) {
        WriteTextEntity(*text, hasAttribs);
        if (!hasAttribs) WriteXData(text);
    }
    if (hasAttribs) {
        fOut.Lines("  0|SEQEND");
        fOut.Text("  5", NextHandle());
        fOut.Lines("100|AcDbEntity");
        WriteEntityProperties(*symbol);
    }
    for (const auto& text : texts) WriteLeader(*text);
}

void DxfFile::WriteInsert(const ICadModelSymbolEntity& symbol, bool hasAttribs) {
    const auto scale = [&](double own) {
        return fWriter.dxfBlockScaleOverride != 0 ? fWriter.dxfBlockScaleOverride : own;
    };
    BeginEntity("INSERT", symbol);
    WriteEntityProperties(symbol);
    fOut.Lines("100|AcDbBlockReference");
    if (hasAttribs) fOut.Lines("66|1");
    fOut.BlockName("  2", symbol.Get_Name());
    fOut.Point(0, symbol.Get_InsertionPoint());
    fOut.Fixed(" 41", scale(symbol.Get_XScale()));
    fOut.Fixed(" 42", scale(symbol.Get_YScale()));
    fOut.Fixed(" 43", scale(symbol.Get_ZScale()));
    if (symbol.Get_Rotation() != 0) fOut.Fixed(" 50", Degrees(symbol.Get_Rotation()));
}

// ----------------------------------------------------------------------------------------------------------------
// texts

void DxfFile::BeginText(std::string_view kind, std::string_view subclass, const ICadModelTextEntity& text) {
    BeginEntity(kind, text);
    WriteLayerName(text);
    fOut.Lines("6|CONTINUOUS");
    WriteColor(text);
    fOut.Integer("370", text.Get_Lineweight());
    fOut.Lines(subclass);
    fOut.Point(0, text.Get_InsertionPoint());
    fOut.Fixed(" 40", text.Get_Height(), 5);
}

void DxfFile::WriteFontName() {
    const QString& name = fWriter.DxfWriterFontName;
    if (!name.isEmpty() && name != u"STANDARD") fOut.Name(" 7", name);
}

void DxfFile::WriteTextEntity(const ICadModelTextEntity& text, bool asAttribute) {
    if (text.Get_Mask() && !fWriter.dxfMicroStationMode && !asAttribute) return WriteMText(text);
    BeginText(asAttribute ? "ATTRIB" : "TEXT", "100|AcDbText", text);
    if (text.Get_Rotation() != 0) fOut.Fixed(" 50", Degrees(text.Get_Rotation()));
    const bool isMarked = text.Get_Mask() && fWriter.dxfMicroStationMode;
    fOut.Escaped("1", isMarked ? u"#MASK#"_qs + text.Get_TextString() : text.Get_TextString());
    WriteFontName();
    if (text.Get_ScaleFactor() != 1) fOut.Fixed(" 41", text.Get_ScaleFactor(), 5);

    constexpr int kMiddle = 4;  // says both directions at once
    const TextAlignment* alignment = FindTextAlignment(text.Get_Alignment());
    const bool isMiddle = text.Get_Alignment() == kCenterCenter;
    if (alignment && alignment->HorizontalAlignment != 0)
        fOut.Integer(" 72", isMiddle ? kMiddle : alignment->HorizontalAlignment, 5);
    fOut.Point(1, text.Get_InsertionPoint());
    fOut.Lines(asAttribute ? "100|AcDbAttribute" : "100|AcDbText");
    if (alignment && alignment->VerticalAlignment != 0 && !isMiddle)
        fOut.Integer(asAttribute ? " 74" : " 73", alignment->VerticalAlignment, 5);
    if (!asAttribute) return;
    fOut.Text("2", TagOf(text));
    fOut.Lines("70|0");
}

// Only these can hide what is behind them.
void DxfFile::WriteMText(const ICadModelTextEntity& text) {
    const TextAlignment* alignment = FindTextAlignment(text.Get_Alignment());
    BeginText("MTEXT", "100|AcDbMText", text);
    fOut.Lines(" 41|0.0");
    fOut.Integer(" 71", (alignment ? alignment : FindTextAlignment(kCenterCenter))->AttachmentPoint, 5);
    fOut.Lines(" 72|     1");
    fOut.Escaped("1", WidthCodeOfMText(text.Get_ScaleFactor()) + QuoteMText(text.Get_TextString()));
    WriteFontName();
    if (text.Get_Rotation() != 0) fOut.Fixed(" 50", Degrees(text.Get_Rotation()));
    fOut.Lines(" 73|     1| 44|1.0| 90|        3| 63|     9|421| 13158600| 45|1.07|441|        0");
}

void DxfFile::WriteLeader(const ICadModelTextEntity& text) {
    if (const auto leader = text.Get_Leader()) WritePolyline(leader);
}

}  // namespace cad
