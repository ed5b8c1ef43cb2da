#pragma once
#include "COMMON/CAD/dxf/EntityFactory.h"
#include "COMMON/CAD/dxf/EntityPlane.h"
#include "COMMON/CAD/dxf/RecordStream.h"
#include "COMMON/CAD/dxf/SkippedElements.h"

namespace cad::dxf {

// Turns the records of entities into commands of the factory.
class EntityReader {
public:
    EntityReader(RecordStream& stream, TCadModelEntityFactory& factory) : fStream(stream), f(factory) {}

    // Takes the next record, with the vertices of a polyline. False when it is not read, or only in part;
    // `skipped` then receives it, unless it shows nothing on the map.
    bool ReadEntity(SkippedElements* skipped);

    QString Name(const Record& record, int code);  // empty when it has none
    QString LinetypeName(std::string_view value);

private:
    bool Read(const Record& record);
    void SetProperties(const Record& record);

    bool ReadLine(const Record& record);
    bool ReadPolyline(const Record& record);
    bool ReadLwPolyline(const Record& record);
    bool ReadSolid(const Record& record);
    bool ReadFace(const Record& record);
    bool ReadSpline(const Record& record);
    bool ReadMultiLine(const Record& record);
    bool ReadCircle(const Record& record);
    bool ReadArc(const Record& record);
    bool ReadPoint(const Record& record);
    bool ReadInsert(const Record& record);
    bool ReadText(const Record& record);
    bool ReadMText(const Record& record);
    bool ReadHatch(const Record& record);

    TCadPoint3D InWorld(const TCadPoint3D& p) const { return fPlane.InWorld(p); }
    void SetRotation(const Record& record);
    void AddVertex(const TCadPoint3D& p, double bulge = 0) { f.AddVertexB(p.X, p.Y, p.Z, bulge); }
    void AddPlanVertices(std::span<const Group> groups, double height);
    void AddSpatialVertices(const Record& record);
    bool EndLine(bool isClosed);
    void AddSymbol(const TCadPoint3D& placeInPlane);
    bool ReadHatchPath(std::span<const Group> path, double height, bool isSolid);
    bool ReadHatchEdges(std::span<const Group> path, double height, bool isSolid);
    bool ReadHatchCircle(std::span<const Group> path, double height, bool isSolid);
    Ref<ICadModelTextEntity> AddText(const Record& record, const TCadPoint3D& place, const QString& text);

    RecordStream& fStream;
    TCadModelEntityFactory& f;
    EntityPlane fPlane;              // of the entity that is being read
    qint64 fCopiesLeft = 1'000'000;  // that the arrays of one file may add: a few bytes can ask for a billion
};

}  // namespace cad::dxf
