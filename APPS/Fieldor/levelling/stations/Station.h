#pragma once
#include <QHash>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/core/points/Storing.h"
#include "APPS/Fieldor/levelling/stations/TargetReading.h"

namespace fieldor {

class Session;

// A recorded station: `header` stands on its task, `rows` shows its observations.
struct StationTask {
    Session& session;
    platform::Table& header;
    platform::Table& rows;
    RunMode run = {};

    QString Nr() const;
    TargetReading Reading() const { return ReadTarget(header, rows); }  // of the current row
    TargetReading CheckedReading() const;  // the same; tells the user when it is impossible
    // Afterwards the current row is the same as before.
    void ForEachRow(const std::function<void()>& work) const;
    // What may stand in the column Type of a row.
    enum RowType : int { kPicket = 0, kReference = 1, kCheckPoint = 2 };
    RowType TypeOfRow() const;
};

// With their numbers: those that ComputePicketCoordinates, say, has left out.
inline constexpr QStringView kNotReduced =
    u"Nie obliczono pikiet, bo kąt V nie pozwala zredukować odległości do poziomu";
void TellTakenAsLevel(Session& session, QStringList targets);

// What the job told of the former number is not true of another one, and would be stored as its point.
void RenameStation(platform::Table& header, const QString& nr);

// A station whose readings can be turned into points.
struct TachStation {
    Punkt point;
    std::optional<double> Hi = {};           // without it the readings give no heights
    Angle Orient;                            // turns a direction into an azimuth
    Angle LastDiff;                          // of the last reference from those before
    QStringList restsOn = {};                // the numbers of its own point and of the references that orient it
    QStringList gives = {};                  // those of references that it places
    QHash<std::int64_t, Angle> turned = {};  // in place of Orient, for rows that were read with the circle elsewhere
    QStringList doubts = {};                 // for the user, who may have to correct the readings
    QString apart = {};                      // why pickets may be turned: references that differ, say
    bool isContradicted = false;             // by references that can't all be right: no point is stored

    Angle OrientOf(platform::Table& row) const { return turned.value(row.Id(), Orient); }
};

struct Asking {
    bool asks = true;  // for missing points; a user who enters none ends the command
    // Tells what is missing, and the deviations. Whoever may be asked is then asked whether they are all right.
    bool verbose = true;
};
// Takes the coordinates of the station and its references from the job's points. Nothing: one of them is missing.
std::optional<TachStation> OrientStation(const StationTask& task, Asking asking,
                                         StationTask::RowType computed = StationTask::kPicket);

// Distance and height as measured less what the coordinates give, the angle the other way round. A value that can't be
// compared is missing.
struct ReferenceDeviation {
    Punkt point;
    std::optional<double> distance;
    std::optional<Angle> angle;  // from the first reference
    std::optional<double> height;
};
std::vector<ReferenceDeviation> ReferenceDeviations(const StationTask& task);
// As a table in letters of one width; empty without references.
QStringList DeviationLines(const StationTask& task, int numberWidth, bool withHeights);
void ShowReferenceDeviations(const StationTask& task);  // of those that orient the station

// A point by its reading. Its height is 0 when the station's height or one of the readings for it is missing.
std::optional<Punkt> PicketPoint(const TSetup& setup, const TachStation& station, const TargetReading& reading);
// The same, seen in a direction that is already one of face one.
std::optional<Punkt> PointTowards(const TSetup& setup, const TachStation& station, Angle direction,
                                  const TargetReading& reading);

// The number under which a point was stored comes into its field; the code behind it stays. Empty: it was not stored.
void TakeStoredNr(platform::Field& item, const QString& nr);

// Alone, a picket is as it was measured: without the corrections in its row, and never a control point.
enum class PicketRun { Alone, WithItsStation };
// Of the current row, by its reading. Nothing is stored.
std::optional<Punkt> PointOfRow(const StationTask& task, const TachStation& station, const TargetReading& reading,
                                PicketRun how = PicketRun::WithItsStation);
// The current row. Its point is stored, except for a check point and for a picket to a point on which the station
// rests: that one stays where it is. A station marked "Bez H" gives no heights.
void ComputePicket(const StationTask& task, const TachStation& station, PicketRun how = PicketRun::WithItsStation);
// All rows of one type. Nothing: none of them.
std::optional<TachStation> ComputePicketCoordinates(const StationTask& task, StationTask::RowType type, bool asks);

// The references that it or its instrument has placed, where its readings put them elsewhere now.
QStringList MovedReferences(const StationTask& task);

// The reference is a free station that rests on this one. Each would draw the other back to its former place.
bool RestsOn(const StationTask& station, const QString& reference, size_t part);

constexpr double kOtherPlace = 1;  // metres: a reference further off is another point

struct MeanHeight {
    double H, mH;  // the error of a single value; 0 for one alone
};
// Says so when the references can't all be right.
std::optional<MeanHeight> MeanOfHeights(Session& session, const std::vector<double>& heights);
// From the references with known heights.
std::optional<MeanHeight> ComputeStationHeight(const StationTask& task);

}  // namespace fieldor
