#pragma once
#include "APPS/Pointra/core/Rows.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/GisCommons/transform/Transformation.h"

namespace pointra {

inline const QString kWgs84 = QStringLiteral("WGS 84");

// The enabled system of the points with this extent; empty: none.
enum class AcrossSystems { None, OfMeanPoint };
QString RecognisedSystem(const gis::GeoTableStatistics& extent, AcrossSystems across);

// The error is a text for the user.
std::expected<gis::Transformation, QString> TransformationBetween(const QString& source, const QString& target);

// The rows that have X and Y, and these.
struct PlacedRows {
    PlacedRows(TableRows table, const RowNumbers& which);
    RowNumbers rows;
    std::vector<gis::MapPoint> points;
};

// From one system to another. Rows that can't be converted are not among the changes; those with a single
// coordinate, or with one out of the systems' reach, are `failed`.
struct Transformed {
    RowChanges changes;
    RowNumbers failed;
};
std::expected<Transformed, QString> TransformRows(TableRows rows, const RowNumbers& which, const QString& source,
                                                  const QString& target, int decimals);

QString NamesOf(TableRows rows, const RowNumbers& which);  // for a message: the first few, and how many more

}  // namespace pointra
