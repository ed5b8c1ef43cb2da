#pragma once
#include <QString>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/exchange/points/PointImport.h"
#include "APPS/Fieldor/levelling/stations/TargetReading.h"

// What a file of an instrument says. Reading and storing are two steps: a parser knows no job, and a damaged record
// never changes one.
namespace fieldor {

class Session;

struct ImportedSight {
    QString nr, code = {};
    TargetReading reading = {};  // angles in the unit of the job; what the file doesn't tell stays empty
    bool isReference = false;
    int line = 0;
};

struct ImportedStation {
    QString nr = {};  // also "number,code"; empty: sights without a station
    std::optional<double> instrumentHeight = {}, X = {}, Y = {}, H = {};
    std::vector<ImportedSight> sights = {};
};

// Coordinates as they come in, one by one.
struct RecordedPosition {
    std::optional<double> X = {}, Y = {}, H = {};
};

class FieldImport {
public:
    std::vector<ImportedStation> stations;
    std::vector<PointLine> points;
    std::vector<platform::ReadError> remarks;  // what could not be read, and where

    int line = 0;  // the one that is being read

    ImportedStation& Begin(const QString& nr);
    ImportedStation* Station() { return stations.empty() ? nullptr : &stations.back(); }  // the current one
    ImportedSight* LastSight();               // of the current station; nullptr: it has none yet
    ImportedSight& Add(ImportedSight sight);  // to the current station; without one, to a new one that has no number
    void AddPoint(const QString& nr, const QString& code, const RecordedPosition& position);
    void Remark(const QString& what) { remarks.push_back({what, line}); }

    // The number in a field, divided. A blank field gives nothing; one that holds anything else does too, and is
    // remarked upon: a damaged reading must never become 0.
    std::optional<double> Number(QStringView field, double divisor = 1);

    // Angles are stored as written: after a remark, the surveyor can set the unit of the job.
    void AnglesAreIn(AngleUnit inFile, const TSetup& setup);

private:
    bool fToldUnit = false;
};

// Instruments end lines with CR, LF or both, and pad the end of their memory.
struct RawLine {
    int number;  // from 1
    QString text;
};
std::vector<RawLine> RawLines(platform::TextReader& file);

// Without its sign and leading zeros: "+0001200" is 1200, "000" is 0.
QString NormalizePointNumber(QString nr);

// Into the open job, all or nothing; then the points, by the user's rule for existing numbers. Tells what was stored,
// and the remarks.
//
// A station has one kind of distances and one of vertical readings. Where its sights differ, horizontal distances
// become slope ones and height differences readings of the circle, so that no sight is taken for what it isn't.
void StoreImport(Session& session, FieldImport import);

// The last lines of every import: how many points were stored, and what is to be known of single lines.
void TellPoints(Session& session, const StoredPoints& stored);

}  // namespace fieldor
