#pragma once
#include <QHash>
#include <QSet>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/core/points/Storing.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/stations/TargetReading.h"

namespace fieldor {

class Session;

// A recorded station: `header` stands on its task, `rows` shows its observations.
struct StationTask {
    Session& session;
    platform::Table& header;
    platform::Table& rows;
    RunMode run = {};

    QString Nr() const;
    // The options and their formats, with the angles as they were typed for this station.
    TSetup Setup() const;
    Formats Format() const;
    TargetReading Reading() const { return ReadTarget(header, rows); }  // of the current row
    TargetReading CheckedReading() const;  // the same; tells the user when it is impossible
    // Afterwards the current row is the same as before.
    void ForEachRow(const std::function<void()>& work) const;
    void ForEachReference(const std::function<void()>& work) const;  // a few among thousands of rows
    // What may stand in the column Type of a row.
    enum RowType : int { kPicket = 0, kReference = 1, kCheckPoint = 2 };
    RowType TypeOfRow() const;
};

// What the job told of the former number is not true of another one, and would be stored as its point.
void RenameStation(platform::Table& header, const QString& nr);
// The number under which a point was stored comes into its field; the code behind it stays. Empty: it was not stored.
void TakeStoredNr(platform::Field& item, const QString& nr);

// A station whose readings can be turned into points.
struct TachStation {
    Punkt point;
    std::optional<double> Hi = {};           // without it the readings give no heights
    Angle Orient;                            // turns a direction into an azimuth
    Angle LastDiff;                          // of the last reference from those before
    QSet<QString> restsOn = {};              // the numbers of its own point and of the references that orient it
    QSet<QString> gives = {};                // those of references that it has placed itself
    QSet<QString> others = {};               // where instruments have stood
    QHash<std::int64_t, Angle> turned = {};  // the circle, since the first sight, by rows
    QString doubt = {};           // why its points may be wrong: the reference that agrees least. Empty: all do
    bool hasOtherHeight = false;  // than all references tell

    Angle OrientOf(platform::Table& row) const { return Orient - turned.value(row.Id()); }
};

// A point by its reading, seen in a direction of face one. Its height is 0 when the station's height or one of the
// readings for it is missing.
std::optional<Punkt> PointTowards(const TSetup& setup, const TachStation& station, Angle direction,
                                  const TargetReading& reading);

struct Asking {
    bool asks = true;  // for missing points; a user who enters none ends the command
    // Tells what is missing, and the deviations. Whoever may be asked is then asked whether they are all right.
    bool verbose = true;
};
// By the station and its references as the job has them now. Stores nothing. Nothing: one of them is missing.
std::optional<TachStation> OrientStation(const StationTask& task, Asking asking);

void TellOtherHeights(Session& session, const QStringList& stations);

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

// The reference is a free station that rests on this one. Each would draw the other back to its former place.
bool RestsOn(const StationTask& station, const QString& reference, size_t part);

// The station has a height that it has not got from its references: levelled or typed, say. That stays.
bool HasHeightOfOthers(const StationTask& task, const Punkt& station);

constexpr double kOtherPlace = 1;  // metres: a reference further off is another point

struct MeanHeight {
    double H, mH;  // the error of a single value; 0 for one alone
};
// Says so when the references can't all be right.
std::optional<MeanHeight> MeanOfHeights(Session& session, const std::vector<double>& heights);
// From the references with known heights.
std::optional<MeanHeight> ComputeStationHeight(const StationTask& task);

}  // namespace fieldor
