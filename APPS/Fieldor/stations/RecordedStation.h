#pragma once
#include "APPS/Fieldor/stations/Station.h"

// Stations as they were measured one after another: what journals, traverses and levelling lines are made of.
namespace fieldor {

struct RecordedSight {
    QString target;  // its number
    StationTask::RowType type;
    bool faceTwo;
    std::optional<Angle> reading;    // of the circle
    std::optional<double> measured;  // of the distance
    std::optional<Angle> direction;  // in face one, as the circle stood at the station's first sight
    std::optional<double> distance;  // horizontal
    bool isTakenAsLevel = false;
    std::optional<double> rise;  // from the station's point to the target's; without Hi, from its axis
    bool givesHeight = false;    // to the target: a height of 0 at the prism may stand for none
    Angle turn = {};             // of the circle since the first sight
    int rows = 1;                // it is the mean of so many; 0: another sight has it in its mean
};

struct RecordedStation {
    QString nr;
    std::optional<double> Hi;
    std::vector<RecordedSight> sights;  // one for each row
    QStringList turns = {};             // "S0-A (Hz 60.0000)": the references that show where the circle was turned
};

// A reference that is read again more than a gon elsewhere, the other face aside, shows that the circle was turned.
// From there on, directions are turned back by as much. Returns these sights.
std::vector<const RecordedSight*> KeepCircleStill(std::vector<RecordedSight>& sights);
void TellTurns(Session& session, const QStringList& turns);  // of one station or more

RecordedStation ReadStation(const StationTask& task);
std::vector<RecordedStation> ReadStations(Session& session, const std::vector<std::int64_t>& ids);  // tells their turns

QStringList SightsTakenAsLevel(const RecordedStation& station, bool all);  // `all`: pickets, too
void TellTakenAsLevel(Session& session, QStringList targets);

Angle AngleApart(Angle a, Angle b);                    // whichever is the first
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
