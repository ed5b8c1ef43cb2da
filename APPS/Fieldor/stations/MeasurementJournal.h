#pragma once
#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/tasks/RowContents.h"

namespace fieldor {

class Session;

// One observation in the journal of all stations. A row belongs to the nearest station above it; a station whose number
// was erased is none.
struct JournalRow {
    std::int64_t station = 0;  // its task; only in the first row of each station
    QString stationNr;
    std::optional<double> Hi;
    std::int64_t id = 0;       // of the stored observation; 0: added here
    std::int64_t owner = 0;    // the station it was read at
    RowContents values;        // Nr, Nr1, Type, F1 to F4
    bool differences = false;  // of height, in F3 in place of vertical angles
};

// Stations may have been typed in different angle units; here all have the same one.
std::vector<JournalRow> ReadJournal(Session& session, AngleUnit unit);
platform::Value ConvertedAngle(const platform::Value& angle, AngleUnit from, AngleUnit to);

// Stores what `now` has otherwise than `before`, all of it or nothing: rows that went are deleted, stations that have
// lost all their rows too, and a number typed into a row begins a new station. What others have deleted meanwhile stays
// deleted. Throws DataError when a row would join a station whose data are of another kind. `unit`: of their angles.
//
// Returns the numbers of the stations whose points are to be computed anew.
QStringList StoreJournal(Session& session, const std::vector<JournalRow>& before, const std::vector<JournalRow>& now,
                         AngleUnit unit);

// Codes by the former ones, in upper case, from lines "OLD NEW" (also with a tab or a comma).
QHash<QString, QString> ReadCodes(const QStringList& lines);

}  // namespace fieldor
