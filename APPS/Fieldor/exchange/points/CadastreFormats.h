#pragma once
#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/exchange/points/PointText.h"

// How the systems of surveying offices take points.
namespace fieldor {

// What Geo-Info keeps with every point.
struct GeoInfoPoint {
    std::optional<QString> code;  // nothing: that of the point
    QString document, position, method, coordinates, sheet, precinct;
};
PointFormat GeoInfoFormat(const GeoInfoPoint& common);
PointFormat GeoInfoVFormat();

// A point of EWMAPA: fixed columns.
struct EwmapaFormat {
    enum class From { Fixed, Type, Code };
    QString prefix;  // of all numbers: "12-"
    From featureFrom = From::Fixed;
    QString feature = QStringLiteral("80");
    From markFrom = From::Fixed;  // stabilised (T) or not (N)
    QString mark = QStringLiteral("T");

    QString FormatPoint(const Punkt& point, int decimals) const;
    QString FormatPoint2(const Punkt& point, int decimals) const;  // a corner of a plot

private:
    QString Feature(const Punkt& point) const;
    QString Mark(const Punkt& point) const;
};

QString GivPoint(const Punkt& point);  // several lines

}  // namespace fieldor
