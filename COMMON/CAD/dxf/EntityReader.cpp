#include "COMMON/CAD/dxf/EntityReader.h"

#include <algorithm>
#include <numbers>

#include "COMMON/CAD/dxf/HatchEdges.h"
#include "COMMON/CAD/dxf/TextCodes.h"

namespace cad::dxf {
namespace {

constexpr double kDegree = std::numbers::pi / 180;

bool IsVisible(const Record& record) { return record.Flags(60) != 1; }

// The frame and the captions of a print layout stand among the model's entities, in the coordinates of their sheet.
bool IsOnPaper(const Record& record) { return record.Flags(67) == 1; }

// Records that are no loss when nothing is made of them.
bool ShowsNothing(const Record& record) {
    const std::string_view kind = record.Kind;
    if (kind == "ATTRIB" && (record.Flags(70) & 1 || !record.Find(1) || record.Find(1)->Word().empty())) return true;
    return kind == "SEQEND" || kind == "VERTEX" || kind == "VIEWPORT" || kind == "POINT" || !IsVisible(record) ||
           IsOnPaper(record);
}

// The model's codes stand in rows of three: left, centre, right.
int AlignmentOf(int horizontal, int vertical) {
    constexpr int kMiddle = 4, kCenterCenter = 10, kRows[] = {0, 12, 9, 6};
    if (horizontal == kMiddle) return kCenterCenter;
    if (horizontal >= 6 && horizontal <= 8) return horizontal;
    return (horizontal == 1 || horizontal == 2 ? horizontal : 0) + (vertical > 0 && vertical < 4 ? kRows[vertical] : 0);
}

}  // namespace

bool EntityReader::ReadEntity(SkippedElements* skipped) {
    const Record& next = fStream.Read();
    std::optional<Record> polyline;  // its vertices take its place in the stream
    const Record& record = next.Kind == "POLYLINE" ? polyline.emplace(next) : next;
    if (Read(record)) return true;
    if (skipped && !ShowsNothing(record))
        skipped->push_back({fStream.DecodeGroupText(record.Kind), Name(record, 5), Name(record, 8)});
    return false;
}

bool EntityReader::Read(const Record& record) {
    using Reading = std::pair<std::string_view, bool (EntityReader::*)(const Record&)>;
    static constexpr Reading kReadings[] = {
        {"LINE", &EntityReader::ReadLine},         {"LWPOLYLINE", &EntityReader::ReadLwPolyline},
        {"TEXT", &EntityReader::ReadText},         {"INSERT", &EntityReader::ReadInsert},
        {"POINT", &EntityReader::ReadPoint},       {"CIRCLE", &EntityReader::ReadCircle},
        {"POLYLINE", &EntityReader::ReadPolyline}, {"ARC", &EntityReader::ReadArc},
        {"MTEXT", &EntityReader::ReadMText},       {"HATCH", &EntityReader::ReadHatch},
        {"SOLID", &EntityReader::ReadSolid},       {"3DFACE", &EntityReader::ReadFace},
        {"SPLINE", &EntityReader::ReadSpline},     {"MLINE", &EntityReader::ReadMultiLine}};
    const auto reading = std::ranges::find(kReadings, record.Kind, &Reading::first);
    if (reading == std::end(kReadings) || IsOnPaper(record)) return false;
    SetProperties(record);
    return (this->*reading->second)(record);
}

QString EntityReader::Name(const Record& record, int code) {
    const Group* group = record.Find(code);
    return group ? fStream.DecodeGroupText(group->Value) : QString();
}

QString EntityReader::LinetypeName(std::string_view value) {
    const QString name = fStream.DecodeGroupText(value);
    for (const QString& standard : {u"BYLAYER"_qs, u"CONTINUOUS"_qs, u"BYBLOCK"_qs})
        if (name.compare(standard, Qt::CaseInsensitive) == 0) return standard;
    return name;
}

void EntityReader::SetProperties(const Record& record) {
    const QString layer = Name(record, 8);
    f.SetLayer(layer.isEmpty() ? u"0"_qs : layer);
    const Group* linetype = record.Kind.ends_with("TEXT") ? nullptr : record.Find(6);
    f.SetLineStyle(linetype ? LinetypeName(linetype->Value) : u"BYLAYER"_qs);
    if (const Group* trueColor = record.Find(420)) {
        f.SetColor(SwapRedBlue(TColor(trueColor->Integer())));
    } else {
        const Group* color = record.Find(62);
        const int index = color ? color->Integer() : kByLayer;
        f.SetColorIndex(index >= kByBlock && index < kByLayer ? index : kByLayer);
    }
    f.SetLineWeightNr(record.Find(370) ? record.Flags(370) : -1);
    f.SetScale(record.Number(48, 1));
    fPlane = EntityPlane({record.Number(210), record.Number(220), record.Number(230, 1)});
}

void EntityReader::SetRotation(const Record& record) {
    f.SetAngle(360 - fPlane.UprightRotation(record.LeadingNumber(50) * kDegree) / kDegree);
}

// ----------------------------------------------------------------------------------------------------------------
// lines

bool EntityReader::EndLine(bool isClosed) { return (isClosed ? f.ClosePolyline() : f.EndPolyline()) != nullptr; }

bool EntityReader::ReadLine(const Record& record) {
    if (!record.HasPoint(0) || !record.HasPoint(1)) return false;
    AddVertex(record.Point(0));
    AddVertex(record.Point(1));
    return EndLine(false);
}

bool EntityReader::ReadPolyline(const Record& record) {
    constexpr int kClosed = 1, kSpatial = 8, kMeshes = 16 | 64, kSplineFrame = 16;
    const int flags = record.Flags(70);
    const double elevation = record.Number(30);
    if (flags & kSpatial) fPlane = {};
    while (fStream.NextKind() == "VERTEX") {
        const Record& vertex = fStream.Read();
        if (flags & kMeshes || vertex.Flags(70) & kSplineFrame || !vertex.HasPoint(0)) continue;
        TCadPoint3D p = vertex.Point(0);
        if (!(flags & kSpatial) && p.Z == 0) p.Z = elevation;
        AddVertex(InWorld(p), vertex.Number(42) * fPlane.Sense());
    }
    return EndLine(flags & kClosed);
}

// Groups 10, 20 and perhaps 30 and 42 for each.
void EntityReader::AddPlanVertices(std::span<const Group> groups, double height) {
    std::optional<TCadPoint3D> vertex;
    double bulge = 0;
    for (const Group& group : groups) {
        if (group.Code == 10) {
            if (vertex) AddVertex(InWorld(*vertex), bulge * fPlane.Sense());
            vertex = {group.Number(), 0, height};
            bulge = 0;
        } else if (vertex && group.Code == 20) {
            vertex->Y = group.Number();
        } else if (vertex && group.Code == 30) {
            vertex->Z = height = group.Number();
        } else if (group.Code == 42) {
            bulge = group.Number();
        }
    }
    if (vertex) AddVertex(InWorld(*vertex), bulge * fPlane.Sense());
}

bool EntityReader::ReadLwPolyline(const Record& record) {
    AddPlanVertices(record.Groups, record.Number(38));
    return EndLine(record.Flags(70) & 1);
}

bool EntityReader::ReadSolid(const Record& record) {
    const double height = record.Number(38, record.Number(30));
    for (int i = 0; i < 4 && record.HasPoint(i); ++i)
        AddVertex(InWorld({record.Number(10 + i), record.Number(20 + i), record.Number(30 + i, height)}));
    return f.CloseSolid() != nullptr;
}

bool EntityReader::ReadFace(const Record& record) {
    for (int i = 0; i < 4 && record.HasPoint(i); ++i) AddVertex(record.Point(i));
    return f.Close3dFace() != nullptr;
}

// Groups 11, 21 and perhaps 31 for each.
void EntityReader::AddSpatialVertices(const Record& record) {
    for (const auto vertex : SplitAt(11, record.Groups)) AddVertex(RecordOf(vertex).Point(1));
}

bool EntityReader::ReadSpline(const Record& record) {
    AddSpatialVertices(record);
    return EndLine(record.Flags(70) & 1);
}

bool EntityReader::ReadMultiLine(const Record& record) {
    AddSpatialVertices(record);
    return EndLine(record.Flags(71) & 2);
}

// ------------------------------------------------------------------------------------------- curves, points and
// symbols

bool EntityReader::ReadCircle(const Record& record) {
    const TCadPoint3D center = InWorld(record.Point(0));
    const double radius = record.LeadingNumber(40);
    if (radius > 0) f.AddCircle(center.X, center.Y, radius)->Set_InsertionPoint(center);
    return radius > 0;
}

bool EntityReader::ReadArc(const Record& record) {
    const TCadPoint3D center = InWorld(record.Point(0));
    const double start = record.LeadingNumber(50), sweep = SweepBetween(start, record.LeadingNumber(51));
    f.AddArc(center.X, center.Y, record.LeadingNumber(40), 90 * kDegree - fPlane.DirectionInWorld(start * kDegree),
             -sweep * kDegree * fPlane.Sense())
        ->Set_InsertionPoint(center);
    return true;
}

bool EntityReader::ReadPoint(const Record& record) {
    const TCadPoint3D place = record.Point(0);
    if (!place.IsZero()) f.AddPoint(place.X, place.Y, place.Z);
    return !place.IsZero();
}

void EntityReader::AddSymbol(const TCadPoint3D& placeInPlane) {
    const TCadPoint3D place = InWorld(placeInPlane);
    const auto cell = f.AddCell3d(place.X, place.Y, place.Z);
    if (const auto mirrored = fPlane.Sense() < 0 ? As<ICadModelSymbolEntity>(cell) : nullptr)
        mirrored->Set_XScale(-mirrored->Get_XScale());
}

// It may stand for an array of symbols, whose rows and columns turn with it but are not scaled.
bool EntityReader::ReadInsert(const Record& record) {
    f.SetCellStyle(Name(record, 2));
    SetRotation(record);
    f.SetScale(record.Number(41, 1));
    AddSymbol(record.Point(0));

    const double columnStep = record.Number(44), rowStep = record.Number(45);
    const qint64 columns = columnStep != 0 ? std::max(record.Flags(70), 1) : 1;
    const qint64 copies = columns * (rowStep != 0 ? std::max(record.Flags(71), 1) : 1) - 1;
    if (copies > fCopiesLeft) return false;
    fCopiesLeft -= copies;
    for (qint64 i = 1; i <= copies; ++i)
        AddSymbol(TCadPoint3D{double(i % columns) * columnStep, double(i / columns) * rowStep}
                      .RotateAboutOrigin(record.LeadingNumber(50) * kDegree)
                      .Add(record.Point(0)));
    return true;
}

// ----------------------------------------------------------------------------------------------------------------
// texts

Ref<ICadModelTextEntity> EntityReader::AddText(const Record& record, const TCadPoint3D& place, const QString& text) {
    if (const double height = record.LeadingNumber(40); height > 0) f.SetFontHeight(height);
    return f.AddText3d(place.X, place.Y, place.Z, ResolvePercentCodes(text));
}

bool EntityReader::ReadText(const Record& record) {
    if (!IsVisible(record)) return false;
    const int alignment = AlignmentOf(record.Flags(72), record.Flags(73));
    const TCadPoint3D second = record.Point(1);
    const bool standsAtSecond = alignment != 0 && (second.X != 0 || second.Y != 0);
    SetRotation(record);
    f.SetAlign(alignment);
    AddText(record, InWorld(standsAtSecond ? second : record.Point(0)), Name(record, 1))
        ->Set_ScaleFactor(record.Number(41, 1));
    return true;
}

bool EntityReader::ReadMText(const Record& record) {
    if (!IsVisible(record)) return false;
    // A letter of several bytes may be parted between two pieces.
    std::string bytes;
    for (const Group& group : record.Groups)
        if (group.Code == 2 || group.Code == 3) bytes += group.Value;
    if (const Group* last = record.Find(1)) bytes += last->Value;

    constexpr int kTopLeft = 6;  // the nine attachment points are in the order of the model's codes
    const TCadPoint3D direction = record.Point(1);
    const double rotation = record.LeadingNumber(50);
    f.SetAngle(360 - (rotation != 0 ? rotation : std::atan2(direction.Y, direction.X) / kDegree));
    f.SetAlign(kTopLeft + std::clamp(record.Flags(71), 1, 9) - 1);
    const QString coded = fStream.DecodeGroupText(bytes);
    const auto text = AddText(record, record.Point(0), PlainMText(coded));
    text->Set_ScaleFactor(WidthFactorOfMText(coded));
    text->Set_Mask(record.Flags(90) & 1);
    return true;
}

// --------------------------------------------------------------------------------------------------------------
// hatches

// The counts that announce paths, edges and vertices are not believed: what follows is what counts.
bool EntityReader::ReadHatch(const Record& record) {
    const std::span<const Group> boundary(record.Groups.begin(), std::ranges::find(record.Groups, 75, &Group::Code));
    const bool isSolid = Name(record, 2) == u"SOLID" || record.Flags(70) == 1;
    const double height = record.Number(30);
    const auto paths = SplitAt(92, boundary);
    bool isWhole = !paths.empty();
    for (const auto path : paths) isWhole &= ReadHatchPath(path, height, isSolid);
    return isWhole;
}

bool EntityReader::ReadHatchPath(std::span<const Group> path, double height, bool isSolid) {
    constexpr int kPolylinePath = 2;
    if (!(path.front().Integer() & kPolylinePath)) return ReadHatchEdges(path, height, isSolid);
    AddPlanVertices(path, height);
    return isSolid ? f.CloseSolidHatch() != nullptr : EndLine(RecordOf(path).Flags(73) != 0);
}

bool EntityReader::ReadHatchEdges(std::span<const Group> path, double height, bool isSolid) {
    if (ReadHatchCircle(path, height, isSolid)) return true;
    std::vector<Corner> corners = OutlineOfEdges(path);
    const bool isClosed = corners.size() > 2 && corners.front().Place == corners.back().Place;
    if (isClosed) corners.pop_back();
    for (const auto& [place, bulge] : corners) AddVertex(InWorld({place.X, place.Y, height}), bulge * fPlane.Sense());
    return isSolid ? f.CloseSolidHatch() != nullptr : EndLine(isClosed);
}

// False unless the path is one arc that goes all round.
bool EntityReader::ReadHatchCircle(std::span<const Group> path, double height, bool isSolid) {
    constexpr int kArcEdge = 2;
    const auto edges = SplitAt(72, path);
    if (edges.size() != 1 || edges.front().front().Integer() != kArcEdge) return false;
    const Record edge = RecordOf(edges.front());
    if (SweepBetween(edge.LeadingNumber(50), edge.LeadingNumber(51)) != 360) return false;
    const TCadPoint3D center = InWorld({edge.Number(10), edge.Number(20), height});
    f.AddCircle(center.X, center.Y, edge.LeadingNumber(40), isSolid ? kSolidFill : kHatchFill)
        ->Set_InsertionPoint(center);
    return true;
}

}  // namespace cad::dxf
