#pragma once
#include "APPS/Morvel/gml/GmlReader.h"
#include "APPS/Morvel/gml/Shapes.h"
#include "APPS/Morvel/gml/XmlSaxReader.h"

namespace morvel::gml {

// The geometries of a file, by the settings of its reader, where it also keeps the system and the order of the axes.
class GeometryReader {
public:
    GeometryReader(TXmlSaxReader& xml, TCadModelGmlReader& settings) : fXml(xml), fSettings(settings) {}

    static bool Knows(QStringView name);
    // Reads the current element to its end. Null when it can't be built.
    EntityRef ReadGeometry();
    void ApplySrsName(QStringView srsName);

    std::vector<unsigned> OmittedLines;  // of what could not be built
    cad::TCadPoint3DArray ArcPoints;     // through which arcs were given

private:
    using Parts = std::vector<EntityRef>;
    struct Content {
        cad::TCadPoint3DArray Points;
        std::optional<double> Radius, StartAngle, EndAngle;
        QString Description;
    };
    struct Kind;
    static const Kind* KindOf(QStringView name);

    EntityRef ReadPoint();
    EntityRef ReadLine();
    EntityRef ReadLinearRing();
    EntityRef ReadArc();
    EntityRef ReadArcString();
    EntityRef ReadCircle();
    EntityRef ReadCircleByCenter();
    EntityRef ReadArcByCenter();
    EntityRef ReadCurve();
    EntityRef ReadPolygon();
    EntityRef ReadSurface();
    EntityRef ReadMultiPoint();
    EntityRef ReadCollection();

    Parts ReadGeometryMembers();
    Content ReadCoordinates();
    void ReadPositions(cad::TCadPoint3DArray& points, bool isList);
    double ReadNumber(QStringView text) const;
    double ReadAngle();
    int DimensionHere() const;
    TCadPoint3D PointOf(double first, double second, double z);
    void ResolveAxisOrder(double x, double y);

    TXmlSaxReader& fXml;
    TCadModelGmlReader& fSettings;
    int fDimension = 0;  // as the geometries around say it; 0: they don't
    bool fIsInPolygon = false;
};

}  // namespace morvel::gml
