#pragma once
#include <QString>
#include <expected>
#include <memory>
#include <span>

struct PJconsts;

namespace gis {

// A way between two systems that PROJ computes. They are given by definitions such as "+proj=tmerc +lon_0=19 …"; one
// that was used before is at hand at once. Geographic coordinates are in degrees.
class ProjTransformation {
public:
    // Grids named by a definition are looked for in the folder first. The error is PROJ's word for it.
    static std::expected<ProjTransformation, QString> Create(const QString& from, const QString& to,
                                                             const QString& gridFolder);

    // x is the easting or the longitude, y the northing or the latitude; each lies `stride` bytes behind the one
    // before it. What can't be converted becomes NaN.
    void Forward(double* x, double* y, std::size_t stride, std::size_t count) const;
    void Back(double* x, double* y, std::size_t stride, std::size_t count) const;

private:
    std::shared_ptr<PJconsts> fWay;
};

// Converts a point in the program's own way and shows the result beside the right one.
void ProjSelfTest();

}  // namespace gis
