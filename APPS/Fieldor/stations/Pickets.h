#pragma once
#include <expected>

#include "APPS/Fieldor/stations/Station.h"

// The points that are measured from a recorded station.
namespace fieldor {

// Alone, a picket is as it was measured: without the corrections in its row, and never a control point.
enum class PicketRun { Alone, WithItsStation };
// The current row. Its point is stored, unless the row only checks one: a check point, one on which the station rests,
// or another station. These stay where they are. A station marked "Bez H" gives no heights.
void ComputePicket(const StationTask& task, const TachStation& station, PicketRun how = PicketRun::WithItsStation);

// Whether the user agrees to the deviations of the references.
enum class Consent {
    Asked,  // now, and for missing points too
    Given,
    None  // he can't be asked here
};
// All rows of one type; with the pickets, also the check points. Fails with a doubt that he has to agree to first; an
// empty one: the station can't be oriented, and he was told.
std::expected<TachStation, QString> ComputePicketCoordinates(const StationTask& task, StationTask::RowType type,
                                                             Consent consent);

// The references that the station has placed, where its readings put them elsewhere now.
QStringList MovedReferences(const StationTask& task, const TachStation& station);

// With the numbers of those that were left out.
inline constexpr QStringView kNotReduced =
    u"Nie obliczono pikiet, bo kąt V nie pozwala zredukować odległości do poziomu";

}  // namespace fieldor
