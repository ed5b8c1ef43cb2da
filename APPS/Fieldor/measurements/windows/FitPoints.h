#pragma once
#include "APPS/Fieldor/core/points/Punkt.h"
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
// The factors of an affine transformation are multiplied by whole coordinates.
inline constexpr char kExactFactor[] = "0.0000000000";

// The fit points that take part in a task's parameters: what stands in its rows. Nothing: there is no such task.
std::optional<std::vector<FitPoint>> FitPointsOf(platform::Database& job, std::int64_t task);
// Writes the parameters that fit them into a task. False: there are none.
bool FitParameters(platform::Table& task, const std::vector<FitPoint>& points, bool isAffine);

// The columns of a fit point in one of the systems.
struct FitPlace {
    QStringView nr, x, y;
};
inline constexpr FitPlace kFitPlaces[] = {{u"Nr", u"X", u"Y"}, {u"Nr1", u"F1", u"F2"}};
std::optional<PointXY> PlaceIn(platform::Table& row, const FitPlace& place);
void TakeFromJob(platform::Table& row, const FitPlace& place, const Punkt& point);

// A fit point of the job. One that the transformation fitted to these points has moved in its place is where it lay
// before.
std::optional<Punkt> FindFitPoint(Session& session, std::int64_t task, const QString& nr);
// Where the job has a fit point now, if it has moved since the row took it from there. Typed coordinates stay, and so
// do those of a point that has gone over to its partner.
std::optional<Punkt> MovedFitPoint(Session& session, std::int64_t task, platform::Table& row, const FitPlace& place);
QStringList MovedFitPoints(Session& session, std::int64_t task);  // their numbers

}  // namespace fieldor
