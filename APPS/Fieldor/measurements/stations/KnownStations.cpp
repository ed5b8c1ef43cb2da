// What the main menu computes and writes of chosen stations.
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/levelling/stations/FreeStation.h"
#include "APPS/Fieldor/levelling/stations/StationTexts.h"

namespace fieldor {
namespace {

using platform::Table;

std::optional<StationRoutines::Free> FreeStationOf(Session& session, Table& station, Table& rows) {
    const auto free = ComputeFreeStationXYH({session, station, rows});
    if (!free) return {};
    return StationRoutines::Free{free->X, free->Y, free->H, free->mp, free->m0};
}

[[maybe_unused]] const bool kKnown = [] {
    StationRoutines::Known() = {
        .ComputePicketCoordinates =
            [](Session& session, Table& station, Table& rows, StationRoutines::Kind kind) {
                ComputePicketCoordinates({session, station, rows}, StationTask::RowType(kind), false);
            },
        .ComputeFreeStationXYH = FreeStationOf,
        .PrintTacheoJournal =
            [](Session& session, Table& station, Table& rows) {
                PrintTacheoJournal({session, station, rows});
            },
        .ExportTacheoStaText =
            [](Session& session, Table& station, Table& rows) {
                return ExportTacheoStaText({session, station, rows});
            },
        .ExportTacheoGeonet =
            [](Session& session, Table& station, Table& rows) {
                return ExportTacheoGeonet({session, station, rows});
            },
    };
    return true;
}();

}  // namespace
}  // namespace fieldor
