#pragma once
#include "APPS/Fieldor/levelling/stations/MeasurementJournal.h"

// What the user hears of points when he has changed the journal of all stations.
namespace fieldor {

// Once it is stored: of stations whose pickets are to be computed anew, and of tasks that mean former numbers of points
// that were `made`.
void TellWhatHasChanged(Session& session, const std::vector<JournalRow>& before, const std::vector<JournalRow>& now,
                        const QSet<QString>& made);

QSet<QString> PointsMade(Session& session);  // by tasks, before rows are deleted
void TellPointsLeft(Session& session, const QSet<QString>& made);

}  // namespace fieldor
