#pragma once
#include "APPS/Fieldor/levelling/adjustment/Adjustment.h"
#include "APPS/Fieldor/levelling/adjustment/NetworkObservations.h"

// The tasks of the open job that hold the results of its adjustments: one for each network, and one for a traverse that
// was adjusted by itself since. The network's points still rest on what its own results know.
namespace fieldor {

enum class Extent { Network, Traverse };  // tasks store these numbers
QString ResultsTask(NetworkKind kind);    // their type
std::int64_t FindResults(platform::Database& job, NetworkKind kind, Extent extent = Extent::Network);  // 0: none yet

// What a results task holds beside its adjusted points, so that its report is its own whatever was computed since.
struct RunSummary {
    enum Kind { Unknown, AtRest, NotAtRest, Analysis };  // tasks store these numbers
    Kind kind = Unknown;
    double m0 = 0;  // 0: there were no redundant observations
    int equations = 0, unknowns = 0;
    double observations = 0;             // a number that changes with them; 0: that is not known
    double mapKilometre = 0;             // what one on the terrain was at the first fixed point; 0: that is not known
    std::int64_t task = 0;               // that holds it
    std::vector<Punkt> TOsnowaWyr = {};  // the fixed points that the run met; benchmarks have their height as Y
};
RunSummary ReadRunSummary(platform::Database& job, std::int64_t task);
// Those of a run, as they were then: the network or a traverse of the job still has them.
bool HasObservations(platform::Database& job, NetworkKind kind, double state);
// The job has other observations now (where it has none, nothing can come of them), another place (in a levelling
// network, another height) for a point on which the results rest, or options that reduce the sides otherwise.
bool IsOutdated(Session& session, NetworkKind kind, const RunSummary& run);
// Not only because observations were added, or because those of another network have taken their place: that has only
// some of the points. `points`: those of the network now.
bool IsCorrected(Session& session, NetworkKind kind, const RunSummary& run, const NetworkPoints& points);
// The points that the run has adjusted, or a former one from observations, known points or options that have changed.
QSet<QString> UnsettledPoints(Session& session, NetworkKind kind, const RunSummary& run);
// By how much the standard errors grew in the last adjustment of this kind of network; 0: that is not known.
double GrowthOfErrors(Session& session, NetworkKind kind);
// In a results task the column Type of a row holds the number of its point's last unknown, or this.
constexpr int kFixedPointRow = -1;
inline const QString kNotAtRest =
    QStringLiteral("Uwaga! Poprawki nie maleją - sprawdź współrzędne przybliżone i błędy grube");

inline const QString kOutdated = QStringLiteral(
    "Uwaga! Obserwacje, punkty stałe lub redukcje odległości zmieniono po wyrównaniu - wykonaj "
    "obliczenia ponownie");

// In place of the former ones. `approximate`: the points that the corrections refer to, by their numbers. Returns their
// task.
std::int64_t WriteAdjustmentResults(Session& session, NetworkKind kind, Extent extent,
                                    const std::vector<Network::Point>& adjusted, const NetworkPoints& approximate,
                                    const RunSummary& run);
// Adds the errors of the points to the results.
void ComputeAccuracyCharacteristics(Session& session, NetworkKind kind, std::int64_t results,
                                    const FactorMatrix& factor, double m0);
// What one on the terrain is on the map, at the first fixed point of the run.
double MapKilometre(const TSetup& setup, const RunSummary& run);

}  // namespace fieldor
