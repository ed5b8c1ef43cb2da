#include "APPS/Morvel/gml/GeometryWriter.h"

#include <cmath>

#include "APPS/Morvel/gml/GmlSettings.h"
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

constexpr double kOnArc = 1e-5;

QString InAxisOrder(const QString& east, const QString& north) {
    return GmlGeodeticAxisOrder ? north + u' ' + east : east + u' ' + north;
}

QStringView ClassOf(const EntityRef& entity, QStringView kind) {
    if (kind != u"GM_Surface") return kind.mid(3);
    return PartsOf(entity).size() > 1 ? QStringView(u"Surface") : QStringView(u"Polygon");
}

QString KindOfPart(const Entity& part) {
    return part.Get_EntityType() == cad::kSymbol ? u"GM_Point"_s
           : cad::IsClosedShapeEx(part, false)   ? u"GM_Surface"_s
                                                 : u"GM_Curve"_s;
}

}  // namespace

QString FormatGmlCoordinate(double value) {
    if (GmlCoordinateDecimals >= 0) return misc::FloatToStrFixedInv(value, GmlCoordinateDecimals);
    // What was computed back, as the end of an arc, may lie a hair beside the round number that was given.
    constexpr qsizetype kDigitsAndMark = 16, kGain = 4;
    const QString exact = ShortestNumber(value);
    if (exact.size() <= kDigitsAndMark) return exact;
    const QString round = misc::FloatToStrInv(value);
    return round.size() + kGain <= exact.size() ? round : exact;
}

QString FormatGmlPos(const TCadPoint3D& point) {
    return InAxisOrder(FormatGmlCoordinate(point.X), FormatGmlCoordinate(point.Y));
}

QString FormatGmlPosFixed(const TCadPoint3D& point, int decimals) {
    return InAxisOrder(misc::FloatToStrFixedInv(point.X, decimals), misc::FloatToStrFixedInv(point.Y, decimals));
}

GeometryWriter::GeometryWriter(Session& session, int shift, cad::Vertices arcPoints)
    : fSession(session), fShift(shift), fArcPoints(arcPoints) {}

bool GeometryWriter::CanWrite(const EntityRef& entity, QStringView kind) {
    if (kind == u"GM_Unknown") return true;
    if (kind == u"GM_Point") return entity->Get_EntityType() == cad::kSymbol;
    const std::vector<EntityRef> parts = PartsOf(entity);
    return !parts.empty() && std::ranges::all_of(parts, [&](const EntityRef& part) {
        const bool isSymbol = part->Get_EntityType() == cad::kSymbol;
        if (kind == u"GM_MultiPoint") return isSymbol || cad::IsPolylineEntity(*part);
        if (kind == u"GM_MultiGeometry") return isSymbol || cad::IsLinearEntity(*part);
        return DimensionOfKind(kind) == 2 ? cad::IsClosedShape(*part)
                                          : DimensionOfKind(kind) == 1 && cad::IsLinearEntity(*part);
    });
}

void GeometryWriter::WriteFeatureGeometry(const EntityRef& entity, QStringView kind, const QString& element,
                                          bool isWrapped, const QString& description) {
    if (isWrapped) {
        fSession.Line(kFeatureIndent, u"<", element, u">");
        WriteObject(entity, kind, description);
    } else {
        fSession.Line(kFeatureIndent, u"<", element, u" ", fSession.NextGmlIdAttribute(), fSession.SrsAttr, u">");
        if (!description.isEmpty()) fSession.Line(5, u"<gml:description>", description, u"</gml:description>");
        WriteContent(entity, kind);
    }
    fSession.Line(kFeatureIndent, u"</", element, u">");
}

void GeometryWriter::WriteObject(const EntityRef& entity, QStringView kind, const QString& description) {
    OpenObject(4, ClassOf(entity, kind));
    if (!description.isEmpty()) fSession.Line(5 + fShift, u"<gml:description>", description, u"</gml:description>");
    WriteContent(entity, kind);
    Close(4, ClassOf(entity, kind));
}

void GeometryWriter::WriteContent(const EntityRef& entity, QStringView kind) {
    const std::vector<EntityRef> parts = PartsOf(entity);
    if (kind == u"GM_Point") {
        WritePosElement(5, PointsOf(entity).at(0));
    } else if (kind == u"GM_MultiPoint") {
        for (const TCadPoint3D& point : PointsOf(entity)) {
            Open(5, u"pointMember");
            OpenObject(6, u"Point");
            WritePosElement(8, point);
            Close(6, u"Point");
            Close(5, u"pointMember");
        }
    } else if (kind == u"GM_Curve") {
        Open(5, u"segments");
        for (const EntityRef& part : parts) WriteSegments(part, 6);
        Close(5, u"segments");
        if (!HolesOf(entity).empty()) fSession.Problems += u"Pominięto enklawy obiektu liniowego"_s;
    } else if (kind == u"GM_MultiCurve") {
        for (const EntityRef& part : parts) {
            WriteCurveMember(part, 5);
            for (const EntityRef& inner : HolesOf(part)) WriteCurveMember(inner, 5);
        }
    } else if (kind == u"GM_MultiSurface") {
        for (const EntityRef& part : parts) WriteSurfaceMember(part);
    } else if (kind == u"GM_MultiGeometry") {
        for (const EntityRef& part : parts) {
            Open(5, u"geometryMember");
            GeometryWriter(fSession, fShift + 2, fArcPoints).WriteObject(part, KindOfPart(*part));
            Close(5, u"geometryMember");
        }
    } else if (parts.size() == 1) {
        WritePolygonRings(parts[0]);
    } else {
        Open(5, u"patches");
        for (const EntityRef& part : parts) {
            Open(6, u"PolygonPatch");
            WritePolygonRings(part);
            Close(6, u"PolygonPatch");
        }
        Close(5, u"patches");
    }
}

void GeometryWriter::WriteSegments(const EntityRef& curve, int indent) {
    if (const auto circle = As<cad::ICadModelCircleEntity>(curve)) return WriteRound(*circle, indent);
    const Path path = PathOf(*curve);
    if (path.Vertices.size() < 2) fSession.Problems += u"Nieprawidłowa geometria. Za mało wierzchołków."_s;
    if (path.HasArcs() && path.Vertices.size() > 1) return WritePolyarcSegments(path, indent);
    Open(indent, u"LineStringSegment");
    WritePosList(indent + 1, path);
    Close(indent, u"LineStringSegment");
}

// Neighbours of one sort share a block; blocks share the point where they meet.
void GeometryWriter::WritePolyarcSegments(const Path& path, int indent) {
    const cad::ChainLink& v = path.Vertices;
    const size_t count = v.size() - !path.IsClosed;
    for (size_t i = 0; i < count;) {
        const bool isArc = v[i].Bulge != 0;
        const QStringView block = isArc ? QStringView(u"ArcString") : QStringView(u"LineStringSegment");
        Open(indent, block);
        for (; i < count && (v[i].Bulge != 0) == isArc; ++i) {
            WritePosElement(indent + 2, v[i].Point);
            if (isArc) WritePosElement(indent + 2, PointOnArc(v[i], v[(i + 1) % v.size()].Point));
        }
        WritePosElement(indent + 2, v[i % v.size()].Point);
        Close(indent, block);
    }
}

TCadPoint3D GeometryWriter::PointOnArc(const cad::ChainVertex& start, const TCadPoint3D& end) const {
    if (const auto arc = cad::ArcFromBulge(start.Point, end, start.Bulge))
        for (const TCadPoint3D& p : fArcPoints)
            if (std::abs(p.DistanceHorizontal(arc->Center) - arc->Radius) < kOnArc &&
                cad::IsAngleInSweep(arc->Center.AzimuthTo(p), arc->Start, arc->Sweep) &&
                !cad::SameCadPoint3D(p, start.Point) && !cad::SameCadPoint3D(p, end))
                return p;
    return cad::BulgeArcMidPoint(start.Point, end, start.Bulge);
}

// A circle that was given through three points is written through them again.
void GeometryWriter::WriteRound(const cad::ICadModelCircleEntity& circle, int indent) {
    Path given;
    for (const TCadPoint3D& p : fArcPoints)
        if (std::abs(p.DistanceHorizontal(circle.Get_InsertionPoint()) - circle.Get_Radius()) < kOnArc)
            given.Vertices.push_back({p});
    if (circle.Get_EntityType() != cad::kCircle || given.Vertices.size() != 3) return WriteByCenter(circle, indent);
    Open(indent, u"Circle");
    WritePosList(indent + 1, given);
    Close(indent, u"Circle");
}

void GeometryWriter::WriteByCenter(const cad::ICadModelCircleEntity& circle, int indent) {
    const auto* arc = dynamic_cast<const cad::ICadModelArcEntity*>(&circle);
    const QString element = arc ? u"ArcByCenterPoint"_s : u"CircleByCenterPoint"_s;
    Open(indent, QString(element + u" numArc=\"1\""_s));
    WritePosElement(indent + 1, circle.Get_InsertionPoint());
    fSession.Line(indent + 1 + fShift, u"<gml:radius uom=\"m\">", FormatGmlCoordinate(circle.Get_Radius()),
                  u"</gml:radius>");
    if (arc) {
        const auto azimuth = [&](double fromStart) {
            return misc::FloatToStrFixedInv(
                cad::NormalizeAngle(std::numbers::pi / 2 - arc->Get_StartAngle() - fromStart), 8);
        };
        const double sweep = arc->Get_SweepAngle();
        fSession.Line(indent + 1 + fShift, u"<gml:startAngle uom=\"rad\">", azimuth(std::max(sweep, 0.0)),
                      u"</gml:startAngle>");
        fSession.Line(indent + 1 + fShift, u"<gml:endAngle uom=\"rad\">", azimuth(std::min(sweep, 0.0)),
                      u"</gml:endAngle>");
    }
    Close(indent, element);
}

void GeometryWriter::WriteCurveMember(const EntityRef& curve, int indent) {
    Open(indent, u"curveMember");
    OpenObject(indent + 1, u"Curve");
    Open(indent + 2, u"segments");
    WriteSegments(curve, indent + 3);
    Close(indent + 2, u"segments");
    Close(indent + 1, u"Curve");
    Close(indent, u"curveMember");
}

void GeometryWriter::WriteRing(const EntityRef& ring, QStringView element) {
    Open(7, element);
    if (cad::IsStraightPolyline(*ring)) {
        Path path = PathOf(*ring);
        path.Close();
        if (path.Vertices.size() < 3) fSession.Problems += u"Nieprawidłowa geometria. Za mało wierzchołków."_s;
        Open(8, u"LinearRing");
        WritePosList(9, path);
        Close(8, u"LinearRing");
    } else {
        Open(8, u"Ring");
        WriteCurveMember(ring, 9);
        Close(8, u"Ring");
    }
    Close(7, element);
}

void GeometryWriter::WritePolygonRings(const EntityRef& area) {
    WriteRing(area, u"exterior");
    for (const EntityRef& hole : HolesOf(area)) WriteRing(hole, u"interior");
}

void GeometryWriter::WriteSurfaceMember(const EntityRef& area) {
    Open(5, u"surfaceMember");
    OpenObject(6, u"Polygon");
    WritePolygonRings(area);
    Close(6, u"Polygon");
    Close(5, u"surfaceMember");
}

void GeometryWriter::WritePosElement(int indent, const TCadPoint3D& point) {
    fSession.Line(indent + fShift, u"<gml:pos>", FormatGmlPos(point), u"</gml:pos>");
}

void GeometryWriter::WritePosList(int indent, const Path& path) {
    QStringList positions;
    for (const cad::ChainVertex& vertex : path.Vertices) positions += FormatGmlPos(vertex.Point);
    if (path.IsClosed && !positions.isEmpty()) positions += QString(positions.first());
    fSession.Line(indent + fShift, u"<gml:posList>", positions.join(u' '), u"</gml:posList>");
}

void GeometryWriter::OpenObject(int indent, QStringView element) {
    fSession.Line(indent + fShift, u"<gml:", element, u" ", fSession.NextGmlIdAttribute(), fSession.SrsAttr, u">");
}

}  // namespace morvel::gml
