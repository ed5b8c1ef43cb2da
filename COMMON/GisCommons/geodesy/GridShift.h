#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "PLATFORM/text/TextReader.h"

struct PJconsts;

namespace gis {

// A shift that changes from place to place, kept in a grid file: either two text files, "…_dx.grd" and "…_dy.grd", or
// one in the format NTv2 (".gsb"). The first coordinate, B or x, is the easting or the longitude, the second, L or y,
// the northing or the latitude; those of an NTv2 grid are in radians.
class TGridShift {
public:
    // A text grid without its second file and a file of another kind give a grid that knows no place. Fails for files
    // that can't be read.
    static std::expected<TGridShift, platform::ReadError> Create(const QString& FilePath);

    struct Shift {
        double dx, dy;
    };
    // Nothing outside the grid.
    std::optional<Shift> GetShift(double B, double L) const;

    // False, and the point as it was, outside the grid.
    bool AddShift(double& x, double& y) const;
    bool SubstractShift(double& x, double& y) const;

    // Of a text grid.
    double Bmin = 0, Bmax = 0, Lmin = 0, Lmax = 0;
    int Rows = 0, Cols = 0;  // cells along B and along L

private:
    std::expected<void, platform::ReadError> LoadGridPair(const QString& first, const QString& second);
    std::expected<void, platform::ReadError> LoadNtv2(const QString& path);

    // Row by row, in ten-thousandths.
    std::vector<qint32> FDataX, FDataY;
    std::shared_ptr<PJconsts> fNtv2;
};

}  // namespace gis
