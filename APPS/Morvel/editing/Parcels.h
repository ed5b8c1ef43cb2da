#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/tools/Region.h"
#include "COMMON/GisCommons/tables/GeoTableAbstract.h"

// The parcels that the lines of a drawing enclose, and the documents of their areas.
namespace morvel {

inline const QString kNoParcelNumber = QStringLiteral("?");

struct Parcel {
    QString Number = kNoParcelNumber;
    cad::Rings Outlines;         // its own, counter-clockwise, and those of its holes; arcs as short chords
    std::vector<bool> IsCorner;  // for each vertex of its own: false for those that only trace an arc
    double Area = 0;             // in the plane, with its arcs and without its holes
    double AreaOfHoles = 0;
};

// Each takes the first of the texts that stands in it.
std::vector<Parcel> FindParcels(const std::vector<cad::Ref<cad::ICadModelEntity>>& boundaries,
                                const std::vector<cad::Ref<cad::ICadModelTextEntity>>& numbers);

// In whole square metres. None outside the four zones of the system 2000.
std::optional<double> ReducedAreaIn2000Zone(double area, double e, double n);

// A line for each point, with the number of its parcel.
QStringList AssignPointsToParcels(const std::vector<gis::TGeoPoint>& points, const std::vector<Parcel>& parcels);

// Tells which point of the table a corner is, and numbers those that it lacks.
class BoundaryPoints {
public:
    // Without a first number the missing ones are called "?".
    BoundaryPoints(gis::TAbstractGeoTable& table, std::optional<QString> firstNumber)
        : NextNumber(std::move(firstNumber)), fTable(table) {}

    gis::TGeoPoint At(const cad::TCadPoint3D& corner);

    std::vector<gis::TGeoPoint> Numbered;  // not yet in the table
    std::optional<QString> NextNumber;

private:
    gis::TAbstractGeoTable& fTable;
    std::map<std::pair<double, double>, size_t> fNumberedAt;
};

struct AreaDocuments {
    QStringList Report, Batch;  // the second for EWMAPA
};
AreaDocuments DescribeParcels(const std::vector<Parcel>& parcels, BoundaryPoints& points);

struct AreaOptions {
    QString BoundaryLayer, NumberLayer;
    bool OnlyWithNumber = true, WritesBatch = false;
    std::optional<QString> NextPointNumber;  // for boundary points that the tables lack; the current one gets them
};
// The whole computation for the host's drawing. The files go into the folder of reports, and the report is opened.
void ComputeParcelAreas(AreaOptions& options);

}  // namespace morvel
