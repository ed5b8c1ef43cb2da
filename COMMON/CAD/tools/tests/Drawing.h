#pragma once
#include "COMMON/CAD/model/ComplexEntity.h"
#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/model/SymbolEntity.h"
#include "COMMON/CAD/model/TextEntity.h"
#include "COMMON/CAD/model/VertexEntities.h"

// Entities for tests, in a word each.
namespace cad::test {

inline Ref<CmPolylineEntity> Line(const TCadPoint3DArray& points, bool isClosed = false) {
    const auto line = std::make_shared<CmPolylineEntity>();
    line->Coordinates() = TPointList(points);
    line->Set_Closed(isClosed);
    return line;
}

struct Corner {
    double X, Y, Bulge = 0, Z = 0;
};
inline Ref<CmPolyarcEntity> Polyarc(const std::vector<Corner>& corners, bool isClosed = false) {
    const auto polyarc = std::make_shared<CmPolyarcEntity>();
    for (const Corner& corner : corners) polyarc->AddVertexB(corner.X, corner.Y, corner.Z, corner.Bulge);
    polyarc->Set_Closed(isClosed);
    return polyarc;
}

inline Ref<CmPolylineEntity> Square(double x, double y, double side) {
    return Line({{x, y}, {x + side, y}, {x + side, y + side}, {x, y + side}}, true);
}

inline Ref<CmCircleEntity> Circle(const TCadPoint3D& center, double radius) {
    const auto circle = std::make_shared<CmCircleEntity>();
    circle->Set_InsertionPoint(center);
    circle->Set_Radius(radius);
    return circle;
}

inline Ref<CmArcEntity> ArcOf(const TCadPoint3D& center, double radius, double start, double sweep) {
    const auto arc = std::make_shared<CmArcEntity>();
    arc->Set_InsertionPoint(center);
    arc->Set_Radius(radius);
    arc->Set_StartAngle(start);
    arc->Set_SweepAngle(sweep);
    return arc;
}

inline Ref<CmTextEntity> Text(const QString& string, const TCadPoint3D& place, double height = 1) {
    const auto text = std::make_shared<CmTextEntity>();
    text->Set_TextString(string);
    text->Set_InsertionPoint(place);
    text->Set_Height(height);
    return text;
}

inline Ref<CmSymbolEntity> Symbol(const QString& block, const TCadPoint3D& place) {
    const auto symbol = std::make_shared<CmSymbolEntity>();
    symbol->Set_Name(block);
    symbol->Set_InsertionPoint(place);
    return symbol;
}

inline Ref<CmInsertionPointEntity> Point(const TCadPoint3D& place) {
    const auto point = std::make_shared<CmInsertionPointEntity>();
    point->Set_InsertionPoint(place);
    return point;
}

inline Ref<CmComplexEntity> Complex(const std::vector<Ref<CmEntity>>& members) {
    const auto complex = std::make_shared<CmComplexEntity>();
    for (const auto& member : members) complex->Get_Members()->AddObject(member);
    return complex;
}

inline Ref<CmEntities> Entities(const std::vector<Ref<CmEntity>>& items) {
    const auto entities = std::make_shared<CmEntities>();
    for (const auto& item : items) entities->AddObject(item);
    return entities;
}

template <class Entity>
Ref<Entity> Named(const QString& handle, const Ref<Entity>& entity, const QString& attributes = {}) {
    entity->Set_Handle(handle);
    entity->Set_XDataString(attributes);
    return entity;
}

inline std::string Handles(const ICadModelEntitiesCollection& entities) {
    QStringList handles;
    for (const Ref<ICadModelEntity>& entity : entities) handles.append(entity->Get_Handle());
    return handles.join(u' ').toStdString();
}

}  // namespace cad::test
