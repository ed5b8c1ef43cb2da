#pragma once
#include <QString>

namespace misc {

// A coordinate system that the programs offer. N is the northing and E the easting.
struct TProjectionData {
    bool Enabled = false;
    QString Name, Countries;  // countries are separated by commas
    double MinProjectedN = 0, MinProjectedE = 0, MaxProjectedN = 0, MaxProjectedE = 0;  // where it is used
    int EPSGcode = 0;                                                                   // 0: none
    QString Proj4definition;                                                            // "+proj=tmerc +lat_0=0 …"
    QString CustomParams;  // "gridshift=1,nazwa.grd;kor65=1;"

    bool UsesGridShiftFile() const;
    QString GridShiftFileName() const;
    bool CanUseProj4Only() const { return !Proj4definition.isEmpty() && CustomParams.isEmpty(); }
    bool IsMetric() const;

    bool Contains(double N, double E) const;  // not on the border
    bool BelongsTo(const QString& country) const;
    QStringList CountryNames() const;

    bool operator==(const TProjectionData&) const = default;
};

}  // namespace misc
