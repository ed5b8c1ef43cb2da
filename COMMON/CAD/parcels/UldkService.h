#pragma once
#include <QStringList>

#include "COMMON/CAD/parcels/NationalSystems.h"
#include "COMMON/GisCommons/services/Outlines.h"

namespace cad {

inline const QString kParcelLayer = QStringLiteral("Geoportal_dzialki-granice");

// Collects parcels from the national lookup service as closed polylines, with their enclaves as holes and one polyline
// for each part. All is in the system of 1992; the point lists have X north and Y east, the polylines the model's axes.
// Results are gis::ServiceCodes, and what was collected before a failure stays in the target.
//
// A parcel that the host's drawing has already is not asked for: a marker stands for it until Clean().
class TUldkServiceDzialki {
public:
    using TProgressCallbackEvent = std::function<void(double percent, const QString& description, bool& goOn)>;
    TProgressCallbackEvent OnProgressUpdate;  // also called while a request or a retry is awaited

    void SetOriginalCoordSys(const QString& name, const QString& epsg);  // of the drawing

    int RunInPoint(ICadModelEntities& target, const TPointList& points);
    // These two need OnProgressUpdate. The line keeps the points at which the walk has asked.
    int RunOnLine(ICadModelEntities& target, TPointList& line, QStringList* identifiers = nullptr);
    int RunInPolygon(ICadModelEntities& target, TPointList& polygon);
    static void Clean(ICadModelEntities& target);

    // A line or a polygon led over land at which the service knows no parcel. That is no failure unless all of it did.
    bool HasMetGaps() const { return fHasMetGaps; }

private:
    class Collection;

    const gis::OutlineList& DrawnParcels();

    std::optional<gis::OutlineList> fEntities;
    QString fOryginalUklWsp = kServicesSystem, fOryginalEpsg = kServicesEpsg;
    bool fHasMetGaps = false;
};

}  // namespace cad
