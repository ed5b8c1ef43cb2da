// A label is a number or its name; its value follows "=", or in the next line.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/geodimeter/Geodimeter.h"

namespace fieldor {

using namespace raw;

namespace {

// These numbers are the ones written in the file, so they can't be changed. 17 and 18 fill the
// same fields of a sight as 7 and 8.
enum Label {
    kStation = 2,
    kInstrumentHeight = 3,
    kCode = 4,
    kTarget = 5,
    kTargetHeight = 6,
    kDirection = 7,
    kZenith = 8,
    kSlope = 9,
    kHeightDifference = 10,
    kLevelDistance = 11,
    kDirection2 = 17,
    kZenith2 = 18,
    kReferenceDirection = 21,
    kUnits = 23,
    kNorth = 37,
    kEast = 38,
    kElevation = 39,
    kGroundDifference = 49,
    kReference = 62,
};

// 0: it is none.
int GeodimeterLabelNumber(QStringView label) {
    // Names are compared without regard to case or outer blanks. Labels 23 and 49 have no name
    // here and are known by their number alone.
    constexpr std::pair<QStringView, Label> kNames[] = {{u"stn", kStation},
                                                        {u"ih", kInstrumentHeight},
                                                        {u"pcode", kCode},
                                                        {u"pno", kTarget},
                                                        {u"sh", kTargetHeight},
                                                        {u"ha", kDirection},
                                                        {u"va", kZenith},
                                                        {u"sd", kSlope},
                                                        {u"dth", kHeightDifference},
                                                        {u"hd", kLevelDistance},
                                                        {u"hzii", kDirection2},
                                                        {u"vii", kZenith2},
                                                        {u"hz_o", kReferenceDirection},
                                                        {u"n", kNorth},
                                                        {u"e", kEast},
                                                        {u"ele", kElevation},
                                                        {u"pkt_o", kReference}};
    // A number is returned even if the enum lacks it; Take then finds no branch for it and its
    // value is passed over.
    if (const auto number = platform::ReadInt(label)) return *number;
    for (const auto& [name, number] : kNames)
        if (label.trimmed().compare(name, Qt::CaseInsensitive) == 0) return number;
    return 0;
}

// Labels 2, 5 and 62 open a point, and the labels after them belong to it until the next of the
// three. Readings go straight to the book's last sight, while coordinates and code also wait in
// fPosition and fCode. EndPoint has to follow the last line, or the last point would never be
// saved.
class LabelParser {
public:
    explicit LabelParser(FieldImport& book) : fBook(book) {}

    void ReadLine(QStringView line) {
        if (line.isEmpty()) return;
        // A line with "=" has a label of its own, so a label still waiting is given up. Otherwise
        // the first word is the awaited value and the rest is read as a label: with 5 waiting,
        // "101 7" names target 101 and leaves 7 waiting.
        if (fWaitingLabel && !line.contains(u'=')) {
            Take(std::exchange(fWaitingLabel, 0), Next(line, u" "));
            if (line.isEmpty()) return;
        }
        const QStringView label = Before(line, u'=');
        // Without "=" the label is the whole line and both sizes are equal. For "5=101" the label
        // is one character, and the value starts one past it, after the sign.
        const bool hasValue = label.size() < line.size();
        // An unknown name gives 0, which means that nothing waits, so the next line is read as a
        // label again.
        fWaitingLabel = hasValue ? 0 : GeodimeterLabelNumber(label);
        if (hasValue) Take(GeodimeterLabelNumber(label), line.sliced(label.size() + 1));
    }

    void EndPoint() {
        // The point is saved under fNr, and the reduction works on the last sight. Both must
        // happen before BeginPoint changes the number and adds another sight.
        SavePendingGeodimeterPoint();
        ReduceGeodimeterHeightDifference();
    }

private:
    void Take(int label, QStringView value) {
        if (label == kStation || label == kTarget || label == kReference) return BeginPoint(label, value);
        if (label == kUnits) return ReadUnits(value.trimmed());
        if (label == kNorth) return TakeCoordinate(&RecordedPosition::X, value);
        if (label == kEast) return TakeCoordinate(&RecordedPosition::Y, value);
        if (label == kElevation) return TakeCoordinate(&RecordedPosition::H, value);
        // There is no return after the code and the instrument's height. The code is needed twice,
        // for a point with coordinates and for the sight that TakeReading fills.
        if (label == kCode) fCode = Plain(value);
        if (label == kInstrumentHeight) fBook.InstrumentIsAt(fBook.Length(value));
        if (ImportedSight* sight = fBook.LastSight()) TakeReading(*sight, label, value);
    }

    void BeginPoint(int label, QStringView value) {
        // The former point is closed first, while its number, code and coordinates are still in
        // place. A sight is then added with its number only, and later labels fill it in.
        EndPoint();
        fNr = Plain(value);
        if (label == kStation)
            fBook.Begin(fNr);
        else
            fBook.Add({.nr = fNr, .isReference = label == kReference});
    }

    void TakeReading(ImportedSight& sight, int label, QStringView value) {
        TargetReading& reading = sight.reading;
        switch (label) {
            case kCode:
                sight.code = fCode;
                return;
            case kTargetHeight:
                reading.targetHeight = fBook.Length(value);
                // When 49 came before 6, the height difference has waited for this height and is
                // reduced now. When 6 comes first, the reduction waits for EndPoint, which also
                // serves points that have no target height.
                return ReduceGeodimeterHeightDifference();
            case kDirection:
            case kDirection2:
            case kReferenceDirection:
                reading.direction = fBook.Number(value);
                return;
            case kZenith:
            case kZenith2:
            case kHeightDifference:
            case kGroundDifference:
                // The vertical holds either an angle or a length, and this flag tells which. The
                // last label read wins: a zenith after 49 replaces the difference and also clears
                // fIsBetweenMarks, so no heights are added to an angle.
                reading.isHeightDifference = label == kHeightDifference || label == kGroundDifference;
                reading.vertical = reading.isHeightDifference ? fBook.Length(value) : fBook.Number(value);
                fIsBetweenMarks = label == kGroundDifference;
                return;
            case kSlope:
            case kLevelDistance:
                reading.distance = fBook.Length(value);
                reading.isHorizontal = label == kLevelDistance;
        }
    }

    // The value goes to the pending point and, if there is a sight, to that too. The pointer to a
    // member lets one method serve X, Y and H.
    void TakeCoordinate(std::optional<double> RecordedPosition::*which, QStringView value) {
        fPosition.*which = fBook.Length(value);
        if (ImportedSight* sight = fBook.LastSight()) sight->position.*which = fPosition.*which;
    }

    // Four digits; the last two are for lengths and angles.
    void ReadUnits(QStringView digits) {
        // "1112" means metres and degrees with minutes and seconds, "1121" feet and gons. Another
        // last digit leaves the unit of angles as it was, and a value of another length changes
        // nothing.
        if (digits.size() != 4) return;
        fBook.LengthsAreIn(digits[2] == u'2' ? LengthUnit::Foot : LengthUnit::Metre);
        if (digits[3] == u'1') fBook.AnglesAreIn(AngleUnit::Gon);
        if (digits[3] == u'2') fBook.AnglesAreIn(AngleUnit::Dms);
        if (digits[3] == u'3') fBook.AnglesAreIn(AngleUnit::Degrees);
        if (digits[3] == u'4') fBook.AnglesAreInMils();
    }

    void SavePendingGeodimeterPoint() {
        // A height alone makes no point. Position and code are cleared even when nothing was
        // saved, so they can't pass to the next number.
        if (fPosition.X || fPosition.Y) fBook.AddPoint(fNr, fCode, fPosition);
        fPosition = {};
        fCode.clear();
    }

    // From between the marks on the ground to between the instrument's axis and the target.
    void ReduceGeodimeterHeightDifference() {
        // Taking the flag back makes sure that a difference is reduced once, though both label 6
        // and EndPoint call this. The flag is set only while a sight is being filled, so there is
        // a last sight here.
        if (!std::exchange(fIsBetweenMarks, false)) return;
        ImportedSight& sight = *fBook.LastSight();
        const double Hi = sight.instrumentHeight.value_or(fBook.Station()->instrumentHeight.value_or(0));
        // With 2.000 m between the marks, a target at 1.500 m and an instrument at 1.600 m, the
        // result is 2.000 + 1.500 - 1.600 = 1.900 m. The sight's own instrument height goes before
        // the station's, and a missing height counts as 0.
        if (sight.reading.vertical) *sight.reading.vertical += sight.reading.targetHeight.value_or(0) - Hi;
    }

    FieldImport& fBook;
    int fWaitingLabel = 0;  // for its value
    QString fNr, fCode;
    RecordedPosition fPosition;
    bool fIsBetweenMarks = false;
};

// Turns the stream into the lines that LabelParser reads: "5=101,7=12.5" becomes "5=101" and
// "7=12.5". Line ends inside the stream are dropped, which joins a value that was broken across
// two lines.
QByteArray Geodat124Lines(const QByteArray& stream) {
    QByteArray lines;
    for (const char c : stream) {
        if (c == ' ' || c == ',') lines += '\n';
        // A minus is kept just after "=", where it is the sign of a value, as in "10=-1.5".
        if ((c >= '0' && c <= '9') || c == '=' || c == '.' || (c == '-' && lines.endsWith('='))) lines += c;
    }
    // The loop has dropped the last line end as well. It is put back if there was one, so that
    // EachLine sees the file end as it did.
    return stream.endsWith('\n') || stream.endsWith('\r') ? lines + '\n' : lines;
}

}  // namespace

void ParseGeodimeterFile(const QByteArray& file, FieldImport& book) {
    LabelParser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadLine(line); });
    // No label follows the last point to close it.
    parser.EndPoint();
}

// Letters don't survive the conversion, so labels are known here by their numbers only.
void ParseGeodat124File(const QByteArray& file, FieldImport& book) { ParseGeodimeterFile(Geodat124Lines(file), book); }

}  // namespace fieldor
