#pragma once
#include "APPS/Morvel/gml/Session.h"

namespace morvel::gml {

inline constexpr int kFeatureIndent = 3;  // of a feature's properties

// By the settings of GmlSettings.h; never with a height.
QString FormatGmlCoordinate(double value);
QString FormatGmlPos(const TCadPoint3D& point);
QString FormatGmlPosFixed(const TCadPoint3D& point, int decimals);

// Kinds are the DestTypes of rules.
class GeometryWriter {
public:
    // `shift`: how much deeper than a feature's own geometry it stands. An arc is written through the one of
    // `arcPoints` that lies on it, else through its middle.
    explicit GeometryWriter(Session& session, int shift = 0, cad::Vertices arcPoints = {});

    static bool CanWrite(const EntityRef& entity, QStringView kind);  // all of it

    // With `isWrapped` off the property element is the geometry object itself.
    void WriteFeatureGeometry(const EntityRef& entity, QStringView kind, const QString& element, bool isWrapped,
                              const QString& description = {});
    void WriteObject(const EntityRef& entity, QStringView kind, const QString& description = {});

private:
    void WriteContent(const EntityRef& entity, QStringView kind);
    void WriteSegments(const EntityRef& curve, int indent);
    void WritePolyarcSegments(const Path& path, int indent);
    void WriteRound(const cad::ICadModelCircleEntity& circle, int indent);
    void WriteByCenter(const cad::ICadModelCircleEntity& circle, int indent);
    void WriteCurveMember(const EntityRef& curve, int indent);
    void WriteRing(const EntityRef& ring, QStringView element);
    void WritePolygonRings(const EntityRef& area);
    void WriteSurfaceMember(const EntityRef& area);
    void WritePosElement(int indent, const TCadPoint3D& point);
    void WritePosList(int indent, const Path& path);
    TCadPoint3D PointOnArc(const cad::ChainVertex& start, const TCadPoint3D& end) const;

    void Open(int indent, QStringView element) { fSession.Line(indent + fShift, u"<gml:", element, u">"); }
    void OpenObject(int indent, QStringView element);
    void Close(int indent, QStringView element) { fSession.Line(indent + fShift, u"</gml:", element, u">"); }

    Session& fSession;
    const int fShift;
    const cad::Vertices fArcPoints;
};

}  // namespace morvel::gml
