#pragma once
#include "APPS/Fieldor/levelling/adjustment/Adjustment.h"

// The adjustment of the open job: from the tasks that hold its observations to the task that holds the results.
// Progress and faults are told as lines of the message log.
namespace fieldor {

class Session;

QString ResultsTask(NetworkKind kind);  // its type

// What a results task holds beside its adjusted points, so that its report is its own whatever was computed since.
struct RunSummary {
    enum Kind { Unknown, AtRest, NotAtRest, Analysis };  // tasks store these numbers
    Kind kind = Unknown;
    double m0 = 0;  // 0: there were no redundant observations
    int equations = 0, unknowns = 0;
    double observations = 0;             // a number that changes with them; 0: that is not known
    double mapKilometre = 0;             // what one on the terrain was at the first fixed point; 0: that is not known
    std::vector<Punkt> TOsnowaWyr = {};  // the fixed points that the run met; benchmarks have their height as Y
};
RunSummary ReadRunSummary(platform::Database& job, std::int64_t task);
// Those of a run, as they were then: the network or a traverse of the job still has them.
bool HasObservations(platform::Database& job, NetworkKind kind, double state);
// Of the last run: the job has other observations now, another place (in a levelling network, another height) for a
// point on which the results rest, or options that reduce the sides otherwise.
bool IsOutdated(Session& session, NetworkKind kind, const RunSummary& run);
// By how much the standard errors grew in the last adjustment of this kind of network; 0: that is not known.
double GrowthOfErrors(Session& session, NetworkKind kind);
// In a results task the column Type of a row holds the number of its point's last unknown, or this.
constexpr int kFixedPointRow = -1;
inline const QString kNotAtRest =
    QStringLiteral("Uwaga! Poprawki nie maleją - sprawdź współrzędne przybliżone i błędy grube");

inline const QString kOutdated = QStringLiteral(
    "Uwaga! Obserwacje, punkty stałe lub redukcje odległości zmieniono po wyrównaniu - wykonaj "
    "obliczenia ponownie");

enum class RunEnd { Failed, NothingToAdjust, Done };  // NothingToAdjust: all points that were met are fixed
RunEnd RunNetworkAdjustment(Session& session, NetworkKind kind);
// Of one traverse, by the key of its task. It must be tied to known points at both ends: these stand fixed here, and
// stay in the network what they are. The points between them are adjusted.
RunEnd RunTraverseAdjustment(Session& session, std::int64_t task);

// What errors the plane network will have, before anything is measured exactly: the results are the approximate
// coordinates with the errors that follow from those of the observations.
RunEnd RunAccuracyAnalysis(Session& session);

// Adds the errors to the results of the last adjustment. Refused after an analysis, whose results took their place.
void ComputeErrorsFromSavedMatrix(Session& session);

}  // namespace fieldor
