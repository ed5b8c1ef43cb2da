#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/tools/Chain.h"

// The geometry of entities as the reader and the writer see it.
namespace morvel::gml {

using cad::As;
using cad::Ref;
using cad::TCadPoint3D;
using Entity = cad::ICadModelEntity;
using EntityRef = Ref<Entity>;
using Entities = cad::ICadModelEntitiesCollection;

// Any line. A closed one does not repeat its first vertex.
struct Path {
    cad::ChainLink Vertices;
    bool IsClosed = false;

    bool HasArcs() const;
    void Close();
};
Path PathOf(const Entity& entity);  // without vertices for what is no line
Ref<cad::ICadModelPolylineEntity> LineOf(const Path& path, bool isPolyarc);

Ref<cad::ICadModelSymbolEntity> SymbolAt(const TCadPoint3D& point);
Ref<cad::ICadModelComplexEntity> ComplexOf(const std::vector<EntityRef>& members);
std::vector<EntityRef> PartsOf(const EntityRef& entity);  // the members of a complex one, else itself
std::vector<EntityRef> HolesOf(const EntityRef& entity);
cad::TCadPoint3DArray PointsOf(const EntityRef& entity);  // the vertices and insertion points of its parts
void Orient(const EntityRef& entity);                     // closed lines: counter-clockwise, from the same first vertex

// What the attributes that hold an object's area say of a closed outline.
struct AreaAttribute {
    QString Name, Unit, Value;
    bool operator==(const AreaAttribute&) const = default;
};
std::vector<AreaAttribute> AreaAttributesOf(const EntityRef& entity);  // none for another shape

// The DestType for a class of GML, as "GM_Curve" for "gml:LineString".
QString KindOfGmlClass(QStringView gmlClass);
int DimensionOfKind(QStringView kind);  // -1: any

// A geometry as the value of an attribute: "$xyz[…]" for a point or a straight open line, else "$shape[…]". A host
// moves the points of the first with their element.
struct StoredGeometry {
    EntityRef Shape;
    QString Kind;
};
QString GeometryText(const StoredGeometry& geometry);
QString ShapeText(const StoredGeometry& geometry);  // "$shape[…]" for any
std::optional<StoredGeometry> ReadGeometryText(QStringView text);
QString XyzText(cad::Vertices points);
cad::TCadPoint3DArray ReadXyzText(QStringView text);

QString ShortestNumber(double value);  // that reads back to the same, without an exponent
// The ends of the top of a slope stand in their attributes as "north east".
QString NorthEastText(const TCadPoint3D& point);
std::optional<TCadPoint3D> ReadNorthEast(QStringView text);
bool IsSlopeEndKey(QStringView name);
bool IsSlope(QStringView attributes);

}  // namespace morvel::gml
