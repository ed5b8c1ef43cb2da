#pragma once
#include "APPS/Fieldor/core/tasks/RowContents.h"

// The tasks in which a job collects the observations of its networks.
namespace fieldor {

class Session;

// What a job had of an adjustment before: the same directions of stations, the points of the same observations and of
// others between the same points, and results, which stay its own. `newFrom`: the stations of angles and sides that it
// lacked.
struct MetObservations {
    QStringList stations, same, others, newFrom;
    bool results = false;
};

// The task of an adjustment kind ("+BK") that collects observations: a job has one of each. 0: not yet.
std::int64_t OnlyTaskOf(platform::Database& job, const QString& code);
// Whether a set of directions of the station ("+KR") holds these rows, to the last reading: they would count twice.
bool HasDirections(platform::Database& job, const QString& station, const std::vector<RowContents>& rows);
QStringList StationsWithDirections(platform::Database& job);  // one for each set, the newest last
// Of the sets added since: who has corrected a set would have the former one beside it, or the angles of a traverse.
void TellMoreDirections(Session& session, const QStringList& stationsBefore, const QStringList& newFrom = {});
// Of a collecting task: without the observations that the job has already, between the same points and with the same
// value. They would count twice.
std::vector<RowContents> WithoutKnown(platform::Database& job, const QString& code,
                                      const std::vector<RowContents>& observations, MetObservations& met);
// Angles ("+KT"), sides ("+BK"), height differences ("+DH"), vectors ("+GP") or uncertain points ("+NP") that tasks or
// files give, without what is there already. The user hears of that, and of others between the same points.
void AddObservations(Session& session, const QString& code, const std::vector<RowContents>& observations);

}  // namespace fieldor
