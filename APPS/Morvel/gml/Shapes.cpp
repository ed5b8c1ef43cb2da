#include "APPS/Morvel/gml/Shapes.h"

#include <charconv>
#include <cmath>

#include "COMMON/CAD/model/ComplexEntity.h"
#include "COMMON/CAD/model/SymbolEntity.h"
#include "COMMON/CAD/model/VertexEntities.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

constexpr QStringView kXyz = u"$xyz[", kShape = u"$shape[";

constexpr struct {
    QStringView Class, Kind;
} kKinds[] = {{u"Point", u"GM_Point"},
              {u"MultiPoint", u"GM_MultiPoint"},
              {u"MultiCurve", u"GM_MultiCurve"},
              {u"MultiLineString", u"GM_MultiCurve"},
              {u"Polygon", u"GM_Surface"},
              {u"Surface", u"GM_Surface"},
              {u"CompositeSurface", u"GM_Surface"},
              {u"MultiSurface", u"GM_MultiSurface"},
              {u"MultiPolygon", u"GM_MultiSurface"},
              {u"MultiGeometry", u"GM_MultiGeometry"}};

constexpr struct {
    const char *Name, *Unit;
    double SquareMetres;  // of the unit
    int Decimals;
} kAreas[] = {
    {"powZabudowy", "m2", 1, 0}, {"poleEwidencyjne", "ha", 10'000, 4}, {"powierzchniaEwidencyjna", "ha", 10'000, 4}};

double AreaOf(const Entity& ring) {
    const auto* line = dynamic_cast<const cad::ICadModelPolylineEntity*>(&ring);
    return line ? std::abs(line->Area()) : 0;
}

// "$shape[GM_Surface/R x y bulge x y bulge …/H …]": a Point, a Line, a Ring, a Hole of the ring before it.
QString PartText(const EntityRef& part, QChar ringLetter) {
    Path path = PathOf(*part);
    QString text = u"/"_s + (path.Vertices.empty() ? QChar(u'P') : path.IsClosed ? ringLetter : QChar(u'L'));
    if (path.Vertices.empty())
        for (const TCadPoint3D& p : PointsOf(part)) path.Vertices.push_back({p});
    for (const auto& [p, bulge] : path.Vertices)
        text += u' ' + ShortestNumber(p.X) + u' ' + ShortestNumber(p.Y) + u' ' + ShortestNumber(bulge);
    return text;
}

std::vector<EntityRef> ReadParts(const QList<QStringView>& texts) {
    std::vector<EntityRef> parts;
    for (const QStringView text : texts) {
        const QList<QStringView> words = text.split(u' ');
        Path path{.IsClosed = words[0] != u"L"};
        for (qsizetype i = 1; i + 2 < words.size(); i += 3)
            path.Vertices.push_back({{words[i].toDouble(), words[i + 1].toDouble()}, words[i + 2].toDouble()});
        if (path.Vertices.empty()) continue;
        const auto outline = parts.empty() ? nullptr : As<cad::ICadModelPolylineEntity>(parts.back());
        if (words[0] == u"P")
            parts.push_back(SymbolAt(path.Vertices[0].Point));
        else if (words[0] == u"H" && outline)
            outline->Interiors()->AddObject(LineOf(path, path.HasArcs()));
        else
            parts.push_back(LineOf(path, path.HasArcs()));
    }
    return parts;
}

}  // namespace

bool Path::HasArcs() const {
    return std::ranges::any_of(Vertices, [](const cad::ChainVertex& vertex) { return vertex.Bulge != 0; });
}

void Path::Close() {
    if (Vertices.size() > 1 && cad::SameCadPoint3D(Vertices.front().Point, Vertices.back().Point)) Vertices.pop_back();
    IsClosed = true;
}

Path PathOf(const Entity& entity) {
    if (const auto* line = dynamic_cast<const cad::ICadModelPolylineEntity*>(&entity)) {
        const auto* polyarc =
            entity.Get_EntityType() == cad::kPolyarc ? dynamic_cast<const cad::ICadModelPolyarcEntity*>(line) : nullptr;
        Path path{.IsClosed = line->Get_Closed()};
        for (int i = 0; const TCadPoint3D& p : line->Coordinates())
            path.Vertices.push_back({p, polyarc ? polyarc->GetBulge(i++) : 0});
        return path;
    }
    if (const auto* arc = dynamic_cast<const cad::ICadModelArcEntity*>(&entity)) {
        const double sweep = arc->Get_SweepAngle(), half = std::tan(sweep / 8);
        if (std::abs(sweep) < 6) return {{{arc->Get_StartPoint(), std::tan(sweep / 4)}, {arc->Get_EndPoint()}}};
        return {{{arc->Get_StartPoint(), half}, {arc->Get_MidPoint(), half}, {arc->Get_EndPoint()}}};
    }
    if (const auto* circle = dynamic_cast<const cad::ICadModelCircleEntity*>(&entity)) {
        const auto [x, y, z] = circle->Get_InsertionPoint();
        return {{{{x + circle->Get_Radius(), y, z}, 1}, {{x - circle->Get_Radius(), y, z}, 1}}, true};
    }
    return {};
}

Ref<cad::ICadModelPolylineEntity> LineOf(const Path& path, bool isPolyarc) {
    Ref<cad::ICadModelPolylineEntity> line;
    if (isPolyarc) {
        const auto polyarc = std::make_shared<cad::CmPolyarcEntity>();
        for (const auto& [p, bulge] : path.Vertices) polyarc->AddVertexB(p.X, p.Y, p.Z, bulge);
        line = polyarc;
    } else {
        cad::TCadPoint3DArray points;
        points.reserve(path.Vertices.size());
        for (const cad::ChainVertex& vertex : path.Vertices) points.push_back(vertex.Point);
        line = std::make_shared<cad::CmPolylineEntity>();
        line->Coordinates().Assign(std::move(points));
    }
    line->Set_Closed(path.IsClosed);
    return line;
}

Ref<cad::ICadModelSymbolEntity> SymbolAt(const TCadPoint3D& point) {
    const auto symbol = std::make_shared<cad::CmSymbolEntity>();
    symbol->Set_InsertionPoint(point);
    return symbol;
}

Ref<cad::ICadModelComplexEntity> ComplexOf(const std::vector<EntityRef>& members) {
    const auto complex = std::make_shared<cad::CmComplexEntity>();
    for (const EntityRef& member : members) complex->Get_Members()->AddObject(member);
    return complex;
}

std::vector<EntityRef> PartsOf(const EntityRef& entity) {
    if (entity->Get_EntityType() != cad::kComplex) return {entity};
    std::vector<EntityRef> parts;
    for (const auto members = As<cad::ICadModelComplexEntity>(entity)->Get_Members();
         const EntityRef& member : *members)
        std::ranges::move(PartsOf(member), std::back_inserter(parts));
    return parts;
}

std::vector<EntityRef> HolesOf(const EntityRef& entity) {
    std::vector<EntityRef> holes;
    const auto* area = dynamic_cast<const cad::ICadModelPolylineEntity*>(entity.get());
    if (const auto interiors = area ? area->Interiors() : nullptr)
        for (const EntityRef& hole : *interiors) holes.push_back(hole);
    return holes;
}

std::vector<AreaAttribute> AreaAttributesOf(const EntityRef& entity) {
    double area = 0;
    for (const EntityRef& part : PartsOf(entity)) {
        if (!cad::IsPolylineEntity(*part) || !cad::IsClosedShape(*part)) return {};
        area += AreaOf(*part);
        for (const EntityRef& hole : HolesOf(part)) area -= AreaOf(*hole);
    }
    std::vector<AreaAttribute> attributes;
    for (const auto& [name, unit, squareMetres, decimals] : kAreas)
        attributes.push_back({name, unit, misc::FloatToStrFixedInv(area / squareMetres, decimals)});
    return attributes;
}

cad::TCadPoint3DArray PointsOf(const EntityRef& entity) {
    cad::TCadPoint3DArray points;
    for (const EntityRef& part : PartsOf(entity))
        if (const auto* point = dynamic_cast<const cad::ICadModelInsertionPointEntity*>(part.get()))
            points.push_back(point->Get_InsertionPoint());
        else if (const auto* line = dynamic_cast<const cad::ICadModelVertexListEntity*>(part.get()))
            points.insert(points.end(), line->Coordinates().begin(), line->Coordinates().end());
    return points;
}

void Orient(const EntityRef& entity) {
    for (const EntityRef& part : PartsOf(entity)) {
        const auto line = part->Get_EntityType() == cad::kPolyline ? As<cad::ICadModelPolylineEntity>(part) : nullptr;
        if (!line || !line->Get_Closed() || line->Area() <= 0) continue;
        cad::TCadPoint3DArray points(line->Coordinates().begin(), line->Coordinates().end());
        std::reverse(points.begin() + 1, points.end());
        line->Coordinates().Assign(std::move(points));
    }
}

QString KindOfGmlClass(QStringView gmlClass) {
    const QStringView name = gmlClass.mid(gmlClass.indexOf(u':') + 1);
    for (const auto& [itsClass, kind] : kKinds)
        if (itsClass == name) return kind.toString();
    return u"GM_Curve"_s;
}

int DimensionOfKind(QStringView kind) {
    return kind.endsWith(u"Point") ? 0 : kind.endsWith(u"Curve") ? 1 : kind.endsWith(u"Surface") ? 2 : -1;
}

QString GeometryText(const StoredGeometry& geometry) {
    const auto& [shape, kind] = geometry;
    if (kind == u"GM_Point" || (kind == u"GM_Curve" && cad::IsStraightPolyline(*shape) && !PathOf(*shape).IsClosed))
        return XyzText(PointsOf(shape));
    return ShapeText(geometry);
}

QString ShapeText(const StoredGeometry& geometry) {
    const auto& [shape, kind] = geometry;
    QString text = kShape.toString() + kind;
    for (const EntityRef& part : PartsOf(shape)) {
        text += PartText(part, u'R');
        for (const EntityRef& hole : HolesOf(part)) text += PartText(hole, u'H');
    }
    return text + u']';
}

std::optional<StoredGeometry> ReadGeometryText(QStringView text) {
    if (const auto points = ReadXyzText(text); !points.empty()) {
        if (points.size() == 1) return StoredGeometry{SymbolAt(points[0]), u"GM_Point"_s};
        const auto line = LineOf({}, false);
        line->Coordinates().Assign(points);
        return StoredGeometry{line, u"GM_Curve"_s};
    }
    if (!text.startsWith(kShape) || !text.endsWith(u']')) return std::nullopt;
    const QList<QStringView> texts = text.mid(kShape.size()).chopped(1).split(u'/');
    const std::vector<EntityRef> parts = ReadParts(texts.mid(1));
    if (parts.empty()) return std::nullopt;
    return StoredGeometry{parts.size() == 1 ? parts[0] : ComplexOf(parts), texts[0].toString()};
}

QString XyzText(cad::Vertices points) {
    QString text = kXyz.toString();
    for (const TCadPoint3D& p : points)
        text += ShortestNumber(p.X) + u' ' + ShortestNumber(p.Y) + u' ' + ShortestNumber(p.Z) + u' ';
    text.chop(!points.empty());
    return text + u']';
}

cad::TCadPoint3DArray ReadXyzText(QStringView text) {
    if (!text.startsWith(kXyz) || !text.endsWith(u']')) return {};
    cad::TPointList points;
    cad::TPointListTools::AddXYZSpaceSeparatedText(points, text.mid(kXyz.size()).chopped(1).toString());
    return {points.begin(), points.end()};
}

QString ShortestNumber(double value) {
    char text[400];  // the longest double in full
    const char* end = std::to_chars(text, std::end(text), value == 0 ? 0 : value, std::chars_format::fixed).ptr;
    return QString::fromLatin1(text, end - text);
}

QString NorthEastText(const TCadPoint3D& point) { return ShortestNumber(point.Y) + u' ' + ShortestNumber(point.X); }

std::optional<TCadPoint3D> ReadNorthEast(QStringView text) {
    const QList<QStringView> words = text.split(u' ', Qt::SkipEmptyParts);
    const auto north = platform::ReadNumber(words.value(0)), east = platform::ReadNumber(words.value(1));
    return north && east ? std::optional(TCadPoint3D{*east, *north}) : std::nullopt;
}

bool IsSlopeEndKey(QStringView name) {
    return name.endsWith(u"Skarpy") && (name.startsWith(u"poczatek") || name.startsWith(u"koniec"));
}

bool IsSlope(QStringView attributes) {
    return attributes.contains(u"Skarpy") || attributes.contains(u"rodzajBudZiemn=skarpa");
}

}  // namespace morvel::gml
