#pragma once
#include <complex>

#include "APPS/Fieldor/core/geometry/Plane.h"
#include "PLATFORM/text/TextReader.h"

namespace fieldor {

// Between the system 1965 and another plane system, by complex polynomials of which a GEONET parameter file holds one
// for each direction.
class GeonetPolynomials {
public:
    static std::expected<GeonetPolynomials, platform::ReadError> ReadGeonetFile(platform::TextReader file);

    const QString& GeonetDescription() const { return fDescription; }  // of the other system
    PointXY GeonetForward(PointXY point) const;                        // from 1965
    PointXY GeonetInverse(PointXY point) const;

private:
    using Complex = std::complex<long double>;
    struct Direction {
        long double scale = 1;
        std::vector<Complex> coefficients;  // from the constant term on
        Complex Value(Complex z) const;
    };

    QString fDescription;
    Complex fCentre65, fCentre;
    Direction fForward, fInverse;
};

}  // namespace fieldor
