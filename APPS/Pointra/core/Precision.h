#pragma once
#include "APPS/Pointra/core/Rows.h"

// How many decimals coordinates need. Those of the options are meant for metres: two of them would move a point that is
// given in degrees by a kilometre.
namespace pointra {

constexpr int kDegreeDecimals = 9;  // a tenth of a millimetre

int DecimalsIn(const QString& system, int ofMetres);
bool AreInDegrees(TableRows rows, const RowNumbers& which);

// For what is worked out from these rows.
gis::Decimals DecimalsOf(TableRows rows, const RowNumbers& which, gis::Decimals ofMetres);
gis::Decimals DecimalsOf(const GridRow& row, gis::Decimals ofMetres);

// Watches points on their way into a table.
class TextPrecision {
public:
    explicit TextPrecision(gis::Decimals ofMetres) : fOfMetres(ofMetres) {}
    void See(const misc::PointRecord& point);
    gis::Decimals Needed(const misc::PointRecord& point) const;
    // All points are, also those with few decimals. A text tells it only at its end.
    bool IsInDegrees() const { return fHasDegrees && !fHasMetres; }
    bool IsRounded() const { return fHeightRounded || (fPlaceRounded && !IsInDegrees()); }

private:
    static bool IsFine(const misc::PointRecord& point);

    const gis::Decimals fOfMetres;
    bool fHasDegrees = false, fHasMetres = false, fPlaceRounded = false, fHeightRounded = false;
};

}  // namespace pointra
