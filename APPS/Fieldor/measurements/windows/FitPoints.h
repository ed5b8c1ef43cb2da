#pragma once
#include "APPS/Fieldor/core/points/Storing.h"
#include "APPS/Fieldor/core/tasks/TaskValues.h"
#include "APPS/Fieldor/measurements/PlaneTransformation.h"
#include "PLATFORM/data/Table.h"

// Points that are known in two plane systems: the rows of "Parametry transformacji".
namespace fieldor {

class Session;

// What both the task that finds the parameters and those that use them keep in the same header columns.
std::optional<SimilarityParams> SimilarityOf(const TaskValues& task);
std::optional<AffineParams> AffineOf(const TaskValues& task);
inline constexpr QStringView kParameterColumns[] = {u"X1", u"Y1", u"X2", u"Y2", u"F1", u"F2",
                                                    u"X3", u"Y3", u"H1", u"H2", u"H3", u"H4"};
inline constexpr char kFitted[] = "fitted";  // in the state of a transformation: these, as fit points gave them

// The fit points that take part in a task's parameters: what stands in its rows. Nothing: there is no such task.
std::optional<std::vector<FitPoint>> FitPointsOf(Session& session, std::int64_t task);
// Writes the parameters that fit them into a task. False: there are none.
bool FitParameters(platform::Table& task, const std::vector<FitPoint>& points, bool isAffine);
// False also where they have none.
bool AreFittedBy(const std::vector<FitPoint>& points, const std::optional<SimilarityParams>& known);

// The columns of a fit point in one of the systems.
struct FitPlace {
    QStringView nr, x, y;
};
inline constexpr FitPlace kFitPlaces[] = {{u"Nr", u"X", u"Y"}, {u"Nr1", u"F1", u"F2"}};
std::optional<PointXY> PlaceIn(platform::Table& row, const FitPlace& place);
// The number that stands there takes its coordinates from the job, but none of the other system.
void LookUpFitPoint(Session& session, std::int64_t task, platform::Table& row, const FitPlace& place);
// Names those that the rows have otherwise than the job, since the user has typed them.
void TellTypedFitPoints(Session& session, std::int64_t task, platform::Table& rows);
// The job may have fit points elsewhere now than where the rows took them from it. The user is told how far, and may
// let the rows follow. A point that he leaves is asked about again by "Oblicz" and reports, or when it has moved once
// more. A batch only names the points. True: the rows follow now.
enum class MovedFitPoints { AskAgain, Ask, AskForReport, Name, NameForReport };
bool FollowJob(Session& session, std::int64_t task, MovedFitPoints how, const RunMode& run);

}  // namespace fieldor
