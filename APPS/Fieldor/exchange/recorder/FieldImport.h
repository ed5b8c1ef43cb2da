#pragma once
#include <QString>
#include <functional>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/exchange/points/PointTextImport.h"
#include "APPS/Fieldor/levelling/CodedBook.h"
#include "APPS/Fieldor/stations/TargetReading.h"

// What a file of an instrument says. Reading and storing are two steps: a parser knows no job, and a damaged record
// never changes one.
namespace fieldor {

class Session;

// Coordinates as they come in, one by one.
struct RecordedPosition {
    std::optional<double> X = {}, Y = {}, H = {};
};

struct ImportedSight {
    QString nr, code = {};
    TargetReading reading = {};  // what the file doesn't tell stays empty
    bool isReference = false;
    RecordedPosition position = {};   // of the target, where the instrument has computed it
    RecordedPosition satellite = {};  // the same from a receiver on the pole

    // FieldImport::Add sets these.
    int line = 0;
    std::optional<AngleUnit> unit = {};           // of its angles; nothing: the file names none
    std::optional<double> instrumentHeight = {};  // from which it was measured

    std::int64_t id = 0;  // of its row, once that is stored
};

struct ImportedStation {
    QString nr = {}, code = {};  // no number: sights without a station
    std::optional<double> instrumentHeight = {}, X = {}, Y = {}, H = {};
    // Where a file says it for the station, not with each sight.
    bool hasHorizontalDistances = false, hasHeightDifferences = false;
    std::vector<ImportedSight> sights = {};
    int line = 0;         // of its record
    std::int64_t id = 0;  // of its task, once that is stored
};

struct StaffReading {
    QString nr;
    coded_book::Kind kind = coded_book::Kind::Unknown;
    std::optional<double> reading = {};  // in units of `resolution`
    coded_book::Resolution resolution = coded_book::Resolution::HundredthMm;
    std::optional<double> length = {};
    std::int64_t id = 0;  // of its row, once that is stored
};

// From a digital level.
struct ImportedLevelLine {
    QString start = {}, end = {};
    std::optional<double> startHeight = {}, endHeight = {};
    bool repeatsSideReadings = false;  // in the hidden column of their rows
    std::vector<StaffReading> readings = {};
};

struct ImportedPreciseLine {
    struct Row {
        QString nr;
        std::optional<double> back, ahead, side;
    };
    QString start = {}, end = {};
    std::vector<Row> rows = {};
};

struct ImportedMeasuringLine {
    struct Row {
        QString item;  // a number, or "number,code"
        std::optional<double> chainage, offset;
    };
    QString start = {}, end = {};
    std::vector<Row> rows = {};
};

enum class LengthUnit { Metre, Foot, SurveyFoot };
enum class AxisOrder { NorthFirst, EastFirst };

class FieldImport {
public:
    std::vector<ImportedStation> stations;
    std::vector<PointLine> points;
    std::vector<std::pair<QString, double>> heights;  // for points that the job may have
    std::vector<ImportedLevelLine> levelLines;
    std::vector<ImportedPreciseLine> preciseLines;
    std::vector<ImportedMeasuringLine> measuringLines;

    std::vector<platform::ReadError> remarks;  // what could not be read, and where
    QStringList conversions;                   // what was done about the file's units and axes
    QString pointsMessage = QStringLiteral("%1"), lastMessage = QStringLiteral("Koniec");

    bool isReadForPoints = false;  // the user has asked for coordinates, not for readings

    int line = 0;  // the one that is being read

    // Instruments end lines with CR, LF or both, frame them with STX and ETX and pad the end of their memory: `read`
    // sees none of that. A last line with numbers and without an end may have been cut, and is remarked upon.
    void EachLine(const QByteArray& file, const std::function<void(QStringView)>& read);

    ImportedStation& Begin(const QString& nr);  // at the height that was told last, if no sight has been made from it
    void GoOnAt(size_t station) { fGoesOnAt = station; }  // until the next one begins
    // The current one.
    ImportedStation* Station() {
        return stations.empty() ? nullptr : &stations[fGoesOnAt.value_or(stations.size() - 1)];
    }
    bool NeedStation();                       // false, with a remark, before the first one
    ImportedSight* LastSight();               // of the current station; nullptr: it has none yet
    ImportedSight& Add(ImportedSight sight);  // to the current station; without one, to a new one that has no number
    // Of a format that tells the instrument's height apart from its stations: it holds for the sights to come, and for
    // those so far only when none was known. Behind a station's sights it may be meant for the next one.
    void InstrumentIsAt(std::optional<double> height);
    void PlaceStation(const RecordedPosition& position);
    // Coordinates in a record of their own are those of the point that the file named last: the station, or a target.
    void NamesStation() { fTarget.reset(); }  // Begin does it
    void NamesTarget(const QString& nr, const QString& code = {}) { fTarget = {nr, code}; }
    void AddPosition(const RecordedPosition& position);
    void AddPoint(const QString& nr, const QString& code, const RecordedPosition& position,
                  std::optional<bool> isMeasured = {});
    void Remark(const QString& what) { remarks.push_back({what, line}); }
    void UnknownRecord(QStringView text);

    // The number in a field, divided. A blank field gives nothing; one that holds anything else does too, and is
    // remarked upon: a damaged reading must never become 0.
    std::optional<double> Number(QStringView field, double divisor = 1);
    std::optional<double> Length(QStringView field, double divisor = 1);  // the same, in metres

    // What a file says of itself, or what its format fixes, holds for the records from here on. Parsers hand over
    // angles as they are written; Finish converts them.
    void AnglesAreIn(std::optional<AngleUnit> unit) { fAngles = unit; }
    void AnglesAreInMils();  // no job has them
    void LengthsAreIn(LengthUnit unit);
    void AxesAre(AxisOrder order);
    // Of two coordinates in the order of the file.
    RecordedPosition Position(std::optional<double> first, std::optional<double> second, std::optional<double> H) const;

    // After the last record. Numbers may be as they are written: "12,SL" becomes a number and its code, and "12,1",
    // where a task would take the comma for the beginning of a code, gets a full stop. Angles get the unit of the job,
    // unless they can't be in the one that the file names: then they stay as written, with a remark. Of a file without
    // a single value nothing is kept.
    void Finish(AngleUnit ofJob);
    void MergeEqualPoints();  // Finish does it. Others may have stood between them, and have left since
    bool FoundNothing() const;

private:
    ImportedStation& Append(const QString& nr);
    void RemarkOnLostVerticals(const ImportedStation& station);
    void EachLevelNumber(const std::function<void(QString& nr)>& visit);
    void PartNumbersAndCodes();
    void PartByHeights();
    void RefuseLongNumbers();
    void ConvertAngles(std::optional<AngleUnit> inFile, AngleUnit ofJob);
    void Converted(const QString& what);

    std::optional<size_t> fGoesOnAt;                     // nothing: at the last station
    std::optional<double> fNewHeight;                    // of the instrument: no sight has been made from it
    std::optional<std::pair<QString, QString>> fTarget;  // whose coordinates come next; nothing: the station's
    std::optional<AngleUnit> fAngles;
    bool fToldMils = false;
    double fMetresPerUnit = 1;
    AxisOrder fAxes = AxisOrder::NorthFirst;
    int fLineOfNumber = 0;  // the last one that was asked for
};

// Reads all of a file. Throws DataError only when nothing of it can be understood.
using Parser = void (*)(const QByteArray& file, FieldImport& book);
FieldImport ParseFieldFile(Parser parser, const QByteArray& file, const TSetup& setup);

// Without its sign and leading zeros: "+0001200" is 1200, "000" is 0.
QString NormalizePointNumber(QString nr);

// Into the open job, all or nothing; then the points, by the user's rule for existing numbers. Tells what was stored,
// and the remarks.
//
// A station has one kind of distances and one of vertical readings. Where its sights differ, horizontal distances
// become slope ones and height differences readings of the circle, so that no sight is taken for what it isn't.
void StoreImport(Session& session, FieldImport book);

// The last lines of an import of points alone: how many were stored, and what is to be known of single lines.
void TellPoints(Session& session, const StoredPoints& stored);

}  // namespace fieldor
