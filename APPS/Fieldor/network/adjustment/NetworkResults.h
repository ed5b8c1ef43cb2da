#pragma once
#include <QVariantMap>

#include "APPS/Fieldor/network/adjustment/Adjustment.h"
#include "APPS/Fieldor/network/adjustment/NetworkObservations.h"

// The task of the open job that holds the results of the last adjustment: one for each kind of network.
namespace fieldor {

std::int64_t FindResults(platform::Database& job, NetworkKind kind);  // 0: none yet

// What a results task holds beside its adjusted points, so that its report is its own whatever was computed since.
struct RunSummary {
    enum Kind { Unknown, AtRest, NotAtRest, Analysis };  // tasks store these numbers
    Kind kind = Unknown;
    double m0 = 0;  // 0: there were no redundant observations
    int equations = 0, unknowns = 0;
    double observations = 0;             // see StateOfObservations; 0: that is not known
    double mapKilometre = 0;             // what one on the terrain was at the first fixed point; 0: that is not known
    bool ofTraverse = false;             // one that was adjusted by itself
    std::vector<Punkt> TOsnowaWyr = {};  // the fixed points that the run met; benchmarks have their height as Y
    QVariantMap alsoAdjusted = {};       // the types of others that the user wants adjusted, by their numbers
};
inline constexpr char kAlsoAdjusted[] = "alsoAdjusted";  // in the task's state
RunSummary ReadRunSummary(platform::Database& job, std::int64_t task);
// The job has other observations now (where it has none, nothing can come of them), another place (in a levelling
// network, another height) for a point on which the results rest, or options that reduce the sides otherwise.
bool IsOutdated(Session& session, NetworkKind kind, const RunSummary& run);
// By how much the standard errors grew in the last adjustment of this kind of network; 0: that is not known.
double GrowthOfErrors(Session& session, NetworkKind kind);
// In a results task the column Type of a row holds the number of its point's last unknown, or this. Corrections of 0
// tell that a former run has adjusted such a point.
constexpr int kFixedPointRow = -1;
inline const QString kNotAtRest =
    QStringLiteral("Uwaga! Poprawki nie maleją - sprawdź współrzędne przybliżone i błędy grube");

inline const QString kOutdated = QStringLiteral(
    "Uwaga! Obserwacje, punkty stałe lub redukcje odległości zmieniono po wyrównaniu - wyrównaj ponownie");

// In place of the former ones. `approximate`: the points that the corrections refer to, by their numbers. Returns their
// task.
std::int64_t WriteAdjustmentResults(Session& session, NetworkKind kind, const std::vector<Network::Point>& adjusted,
                                    const NetworkPoints& approximate, const RunSummary& run);
// Adds the errors of the points to the results.
void ComputeAccuracyCharacteristics(Session& session, NetworkKind kind, std::int64_t results,
                                    const FactorMatrix& factor, double m0);
// What one on the terrain is on the map, at the first fixed point of the run.
double MapKilometre(const TSetup& setup, const RunSummary& run);

}  // namespace fieldor
