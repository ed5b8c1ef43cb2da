// The records that a polyline may become.
#include <algorithm>

#include "COMMON/CAD/dxf/DxfFile.h"
#include "COMMON/CAD/dxf/EntityFactory.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/text/Numbers.h"

namespace cad {
namespace {

constexpr double kPi = std::numbers::pi;

const ICadModelPolyarcEntity* AsPolyarc(const ICadModelPolylineEntity& line) {
    return line.Get_EntityType() == kPolyarc ? dynamic_cast<const ICadModelPolyarcEntity*>(&line) : nullptr;
}

bool HasArcs(const ICadModelPolylineEntity& line) {
    const ICadModelPolyarcEntity* polyarc = AsPolyarc(line);
    for (int i = 0; polyarc && i < line.CoordinatesCount(); ++i)
        if (polyarc->GetBulge(i) != 0) return true;
    return false;
}

bool IsLevel(const TPointList& vertices) {
    return std::ranges::all_of(vertices, [&](const TCadPoint3D& p) { return p.Z == vertices[0].Z; });
}

struct MultiLineSize {
    double Scale = 1, Width = 0.5;
};

// Pipes are as wide as their attributes say, in millimetres.
MultiLineSize SizeOf(const QString& style, const QString& attributes) {
    if (style == u"OBOO03") return {1, 0.25};
    if (style == u"BUUT05") return {1, 1.55};
    if (style.toUpper() != u"SUP" && style.toUpper() != u"SUPP") return {};
    auto millimetres = platform::ReadInt(misc::GetXDataValue(attributes, u"srednica"));
    if (!millimetres) millimetres = platform::ReadInt(misc::GetXDataValue(attributes, u"wymiarPoziomy"));
    const double width = millimetres > 0 ? *millimetres / 1000.0 : 1;
    return {width, width};
}

struct Corner {
    double Direction;  // in which the line goes on
    double Angle;      // counter-clockwise from there to where it came from
};

Corner CornerAt(const TPointList& vertices, int i, bool isClosed) {
    const int count = vertices.Count();
    const TCadPoint3D &here = vertices[i], &next = vertices[(i + 1) % count],
                      &previous = vertices[(i + count - 1) % count];
    if (!isClosed && i == count - 1) return {previous.AzimuthTo(here), kPi};
    if (!isClosed && i == 0) return {here.AzimuthTo(next), kPi};
    return {here.AzimuthTo(next), NormalizeAngle(here.AzimuthTo(previous) - here.AzimuthTo(next))};
}

}  // namespace

void DxfFile::WritePolyline(const Ref<ICadModelEntity>& entity) {
    const auto& line = dynamic_cast<const ICadModelPolylineEntity&>(*entity);
    WriteOutline(entity, line);
    if (const auto holes = line.Interiors()) WriteEntities(*holes);
}

// Multi-lines, solids and faces know no arcs. A line that has any keeps its course rather than its look.
void DxfFile::WriteOutline(const Ref<ICadModelEntity>& entity, const ICadModelPolylineEntity& line) {
    const int count = line.CoordinatesCount(), type = line.Get_PolyType();
    const bool hasArcs = HasArcs(line);
    const bool isSpatial = fWriter.DxfWriterAutoConvertPolyline
                               ? !hasArcs && !IsLevel(line.Coordinates())
                               : fWriter.dxf3DPolySupportLStyle && line.Get_EntityType() == kPolyline;
    if (count == 0)
        WritePoint(line, std::nullopt);
    else if (count > 1 && !hasArcs && TCadModelDxfWriter::IsMultiLineStyleName(line.Get_Linetype()))
        WriteMultiLine(line);
    else if (type == kSolidFill && count == 4 && !hasArcs)
        WriteCorners("SOLID", "100|AcDbTrace", line, {0, 1, 3, 2});
    else if (type == kSolidFill || type == kHatchFill)
        WriteHatch(line);
    else if (type == k3dFace && (count == 3 || count == 4) && !hasArcs)
        WriteCorners("3DFACE", "100|AcDbFace", line, {0, 1, 2, 3 % count});
    else if (isSpatial)
        return Write3DPolyline(entity, line);
    else
        WriteLwPolyline(line);
    WriteXData(entity);
}

void DxfFile::WriteMultiLine(const ICadModelPolylineEntity& line) {
    const QString name = line.Get_Linetype();
    const int justification = name[1].digitValue();
    const auto [scale, width] = SizeOf(name.mid(2), line.Get_XDataString());
    const TPointList& vertices = line.Coordinates();
    BeginEntity("MLINE", line);
    WriteEntityProperties(line);
    fOut.Lines("100|AcDbMline");
    fOut.Name("2", name.mid(2));
    fOut.Text("340", fDocument.Get_Linetypes()->GetOrCreate(name)->Get_Handle());
    fOut.General(" 40", scale);
    fOut.Integer(" 70", justification, 5);
    fOut.Integer(" 71", line.Get_Closed() ? 3 : 1, 5);
    fOut.Integer(" 72", vertices.Count());
    fOut.Lines(" 73|     2");
    fOut.Point(0, vertices[0]);

    const double left = justification * width / 2;
    for (int i = 0; i < vertices.Count(); ++i) {
        const Corner corner = CornerAt(vertices, i, line.Get_Closed());
        const double sine = std::sin(corner.Angle / 2);
        fOut.Point(1, vertices[i]);
        fOut.Point(2, PolarDelta(corner.Direction, 1));
        fOut.Point(3, PolarDelta(corner.Direction + corner.Angle / 2, 1));
        for (const double offset : {left, left - width}) {
            fOut.Lines("74|2");
            fOut.General("41", sine > 1e-9 ? offset / sine : offset);
            fOut.Lines("41|0.0|75|0");
        }
    }
}

void DxfFile::WriteCorners(std::string_view kind, std::string_view subclass, const ICadModelPolylineEntity& line,
                           std::initializer_list<int> order) {
    BeginEntity(kind, line);
    WriteEntityProperties(line);
    fOut.Lines(subclass);
    for (int number = 0; const int i : order) fOut.Point(number++, line.Get_Vertex(i));
}

void DxfFile::WriteHatch(const ICadModelPolylineEntity& line) {
    const bool hasArcs = HasArcs(line);
    BeginEntity("HATCH", line);
    WriteLayerName(line);
    WriteColor(line);
    fOut.Lines("100|AcDbHatch| 10|0.0| 20|0.0");
    fOut.Fixed(" 30", line.Get_Vertex(0).Z);
    fOut.Lines("210|0.0|220|0.0|230|1.0|  2|SOLID| 70|     1| 71|     0| 91|        1| 92|        7");
    fOut.Integer(" 72", hasArcs, 5);
    fOut.Lines(" 73|     1");
    fOut.Integer(" 93", line.CoordinatesCount());
    WritePlanVertices(line, hasArcs);
    fOut.Lines(" 97|        0| 75|     0| 76|     1| 47|1.0| 98|        0");
}

void DxfFile::Write3DPolyline(const Ref<ICadModelEntity>& entity, const ICadModelPolylineEntity& line) {
    const auto beginPart = [&](std::string_view kind) {
        fOut.Lines(kind);
        fOut.Text(" 5", NextHandle());
        fOut.Text("330", line.Get_Handle());
        fOut.Lines("100|AcDbEntity");
    };
    BeginEntity("POLYLINE", line);
    WriteEntityProperties(line);
    fOut.Lines("100|AcDb3dPolyline| 66|1| 10|0.0| 20|0.0| 30|0.0");
    fOut.Integer(" 70", line.Get_Closed() ? 9 : 8, 5);
    WriteXData(entity);
    for (const TCadPoint3D& vertex : line.Coordinates()) {
        beginPart(" 0|VERTEX");
        fOut.Lines("100|AcDbVertex|100|AcDb3dPolylineVertex");
        fOut.Point(0, vertex);
        fOut.Lines(" 70|    32");
    }
    beginPart("  0|SEQEND");
}

void DxfFile::WriteLwPolyline(const ICadModelPolylineEntity& line) {
    BeginEntity("LWPOLYLINE", line);
    WriteEntityProperties(line);
    fOut.Lines("100|AcDbPolyline");
    fOut.Integer(" 90", line.CoordinatesCount(), 2);
    fOut.Integer(" 70", line.Get_Closed(), 5);
    if (const double height = line.Get_Vertex(0).Z; height != 0) fOut.Fixed(" 38", height);
    WritePlanVertices(line, line.Get_EntityType() == kPolyarc);
}

void DxfFile::WritePlanVertices(const ICadModelPolylineEntity& line, bool withBulges) {
    const TPointList& vertices = line.Coordinates();
    const ICadModelPolyarcEntity* polyarc = withBulges ? AsPolyarc(line) : nullptr;
    for (int i = 0; i < vertices.Count(); ++i) {
        fOut.Fixed(" 10", vertices[i].X);
        fOut.Fixed(" 20", vertices[i].Y);
        if (polyarc) fOut.Fixed(" 42", polyarc->GetBulge(i));
    }
    fWriter.FlattenedCount += !IsLevel(vertices);
}

}  // namespace cad
