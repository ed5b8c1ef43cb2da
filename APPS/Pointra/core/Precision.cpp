#include "APPS/Pointra/core/Precision.h"

#include "COMMON/Misc/projections/ProjectionsManager.h"

using namespace Qt::StringLiterals;

namespace pointra {
namespace {

constexpr int kFinestMetres = 4;  // nobody writes more decimals of them in a survey

bool IsOnGlobe(double X, double Y) { return std::abs(X) <= 90 && std::abs(Y) <= 180; }

int DecimalsIn(std::string_view cell) {
    const std::size_t mark = cell.find_first_of(".,");
    return mark == cell.npos ? 0 : int(cell.size() - mark - 1);
}

bool IsInDegrees(const GridRow& row) {
    return std::max(DecimalsIn(row.Utf8(kColX)), DecimalsIn(row.Utf8(kColY))) > kFinestMetres &&
           IsOnGlobe(gis::CoordinateOf(row, kColX), gis::CoordinateOf(row, kColY));
}

bool Rounds(double value, int decimals) {
    const double power = std::pow(10, decimals);
    return value != kEmptyCoordinate && std::rint(value * power) / power != value;
}

}  // namespace

int DecimalsIn(const QString& system, int ofMetres) {
    const QString definition = misc::TProjectionsManager::The().GetProjectionDataByName(system).Proj4definition;
    return definition.contains("=longlat"_L1) || definition.contains("=latlong"_L1) ? kDegreeDecimals : ofMetres;
}

gis::Decimals DecimalsOf(const GridRow& row, gis::Decimals ofMetres) {
    return {IsInDegrees(row) ? kDegreeDecimals : ofMetres.XY, ofMetres.H};
}

bool AreInDegrees(TableRows rows, const RowNumbers& which) {
    return std::ranges::any_of(which, [&](int row) { return IsInDegrees(rows[row]); });
}

gis::Decimals DecimalsOf(TableRows rows, const RowNumbers& which, gis::Decimals ofMetres) {
    return {AreInDegrees(rows, which) ? kDegreeDecimals : ofMetres.XY, ofMetres.H};
}

void TextPrecision::See(const misc::PointRecord& point) {
    fHeightRounded = fHeightRounded || Rounds(point.H, fOfMetres.H);
    if (IsFine(point))
        fHasDegrees = true;
    else
        fPlaceRounded = fPlaceRounded || Rounds(point.X, fOfMetres.XY) || Rounds(point.Y, fOfMetres.XY);
    fHasMetres =
        fHasMetres || (point.X != kEmptyCoordinate && point.Y != kEmptyCoordinate && !IsOnGlobe(point.X, point.Y));
}

gis::Decimals TextPrecision::Needed(const misc::PointRecord& point) const {
    return {IsInDegrees() || IsFine(point) ? kDegreeDecimals : fOfMetres.XY, fOfMetres.H};
}

bool TextPrecision::IsFine(const misc::PointRecord& point) {
    return point.decimals > kFinestMetres && IsOnGlobe(point.X, point.Y);
}

}  // namespace pointra
