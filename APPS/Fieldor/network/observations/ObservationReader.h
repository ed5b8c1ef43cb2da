#pragma once
#include <functional>

#include "APPS/Fieldor/core/data/TaskSetup.h"
#include "APPS/Fieldor/core/geometry/APrioriErrors.h"
#include "APPS/Fieldor/core/points/Points.h"

namespace fieldor {

// What networks are adjusted from. Points stand as plain numbers, lengths in metres; every observation has its
// standard error.
struct SideObs {
    QString from, to;
    double d = 0;  // horizontal; 0: not measured
    double md = 0;
};
struct AngleObs {
    QString station, left, right;
    Angle angle;  // clockwise from left to right, never negative
    Angle mk;
};
struct AzimuthObs {
    QString from, to;
    Angle az, maz;
};
struct UncertainPointObs {
    QString nr;
    double mx, my;
    std::optional<PointXY> given = {};  // where; nothing: the job has no such point
};
struct GpsVectorObs {
    QString from, to;
    double dx, dy, mx, my;
};
struct HeightDiffObs {
    QString from, to;
    double dh, mh;
};
struct DirectionObs {
    QString target, second;
    std::optional<Angle> dir;  // nothing: only the distance was measured
    Angle mdir;
    SideObs side;  // to the same target
};
struct StanT {
    Punkt st;
    std::int64_t id;  // of the row that gave the orientation
    Angle zp;         // approximate orientation: what turns a direction into an azimuth
};

// Reads the adjustment tasks of a job. A job has one task of each kind, but a task for each set of directions.
//
//     ObservationReader reader(job, points, setup);
//     while (const auto side = reader.ReadNextSideObs()) ...
//     while (reader.SeekNextDirectionSet()) {
//         const auto station = reader.ReadDirectionSetStation();
//         while (const auto direction = reader.ReadNextDirectionObs()) ...
//     }
//
// Rows that the user left out, or that lack their value, are skipped. A kind is read to its end before the next one; it
// then starts anew.
class ObservationReader {
public:
    ObservationReader(platform::Database& job, Points& points, const TSetup& setup);

    std::optional<SideObs> ReadNextSideObs();
    std::optional<AngleObs> ReadNextAngleObs();
    std::optional<AzimuthObs> ReadNextAzimuthObs();
    std::optional<UncertainPointObs> ReadNextUncertainPoint();
    std::optional<GpsVectorObs> ReadNextGpsVector();
    std::optional<HeightDiffObs> ReadNextHeightDiffObs();

    // `store` puts adjusted points into the job. Uncertain ones stay observed where they were given, until somebody
    // moves them from there.
    void KeepGivenPlaces(const std::function<void()>& store);

    bool SeekNextDirectionSet();
    QString DirectionSetNr() { return PktNrOf(fTasks[u"N1"].Text()); }  // of its station
    // Nothing when the station, or every target seen from it, has no coordinates.
    std::optional<StanT> ReadDirectionSetStation();
    std::optional<DirectionObs> ReadNextDirectionObs();

private:
    bool SeekTaskOfType(const QString& code);
    bool NextOf(const char* code);
    bool NextRow();
    bool TakesPart();
    std::optional<Punkt> PointOf(const QString& nr);
    QString Nr(const char* column) { return PktNrOf(Column(column).Text()); }
    double Number(const char* column) { return Column(column).Number().value_or(0); }
    Angle AngleIn(const char* column) { return AngleToRad(UnitOfTask(fTasks, fSetup), Number(column)); }
    bool IsEmpty(const char* column) { return Column(column).IsNull(); }
    platform::Field& Column(const char* name) { return fRows[QString::fromLatin1(name)]; }
    SideObs Side(const QString& from, const QString& to);

    Points& fPoints;
    const TSetup& fSetup;
    platform::Table fTasks, fRows;
    QString fCode;          // of the kind being read
    bool fWalking = false;  // its rows: the current one was read
};

}  // namespace fieldor
