#pragma once
#include "APPS/Fieldor/levelling/stations/Station.h"

// Stations as they were measured one after another: what journals, traverses and levelling lines are made of.
namespace fieldor {

struct RecordedSight {
    QString target;  // its number
    StationTask::RowType type;
    bool faceTwo;
    std::optional<Angle> reading;    // of the circle
    std::optional<double> measured;  // of the distance
    std::optional<Angle> direction;  // in face one, had the circle never been moved
    std::optional<double> distance;  // horizontal
    bool isTakenAsLevel = false;
    std::optional<double> rise;   // from the station's point to the target's; without Hi, from its axis
    Angle doubt = {};             // by so much the circle may have been moved just before, or may not
    bool isPlaceInDoubt = false;  // the same may come from where the job has the target
    int rows = 1;                 // it is the mean of so many; 0: another sight has it in its mean
};

struct RecordedStation {
    QString nr;
    std::optional<double> Hi;
    std::vector<RecordedSight> sights;  // one for each row
};

// Turns the directions back by as much as the circle was moved between series. Two targets must agree on each turn: one
// alone may have been misread. Where that or anything else leaves a doubt, they stay as they were read. Face two is
// told by the target's first sight where V doesn't tell it.
void KeepCircleStill(std::vector<RecordedSight>& sights);

RecordedStation ReadStation(const StationTask& task);
std::vector<RecordedStation> ReadStations(Session& session, const std::vector<std::int64_t>& ids);

// Those whose direction may be wrong, as nobody can tell just when the circle was moved, or whether. `all`: pickets,
// too.
QStringList DoubtfulSights(const RecordedStation& station, bool all);
void TellDoubtful(Session& session, const QStringList& sights);
QStringList SightsTakenAsLevel(const RecordedStation& station, bool all);  // for TellTakenAsLevel

bool IsSamePoint(const QString& a, const QString& b);  // whatever the letter case; no number is no point

// The first reference that is another point than `nr`. Empty: there is none.
QString FindOtherReference(const RecordedStation& station, const QString& nr);
// What both have observed, references first. Empty: nothing.
QString FindCommonTarget(const RecordedStation& a, const RecordedStation& b);

// The mean of directions on either side of north, too.
class MeanDirection {
public:
    void Add(Angle direction);
    int Count() const { return fCount; }
    Angle Mean() const { return fMean; }
    Angle LastDifference() const { return fDifference; }  // of the last one from the mean before

private:
    int fCount = 0;
    Angle fMean, fDifference;
};

struct MeanSight {
    Angle direction;
    std::optional<double> distance, rise;
    double apart = 0;  // how far the distances or the rises differ, whichever is more
    Angle turned;      // how far directions differ from the first
};
// Of the references, or else the pickets, with that number; the first nine count. Nothing: none was observed.
std::optional<MeanSight> MeanObservation(const RecordedStation& station, const QString& nr);
bool IsOnePoint(const MeanSight& mean);  // or one of its sights was misread

// From the ground at the station to the target. Nothing without the height of the instrument.
std::optional<double> RiseOf(const RecordedStation& station, const std::optional<MeanSight>& sight);
// Why the station gives no height difference to that point.
QString NoRise(const RecordedStation& station, const QString& nr);

}  // namespace fieldor
