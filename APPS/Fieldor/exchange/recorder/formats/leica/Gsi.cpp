// GSI: blocks of words, each with its index, its unit and its data.
#include <cmath>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/exchange/recorder/formats/leica/GsiWords.h"
#include "APPS/Fieldor/exchange/recorder/formats/leica/Leica.h"

namespace fieldor {
namespace {

constexpr double kAngleDivisor = 100000;

enum Word {
    kPointNumber = 11,
    kDirection = 21,
    kZenith = 22,
    kSlope = 31,
    kLevelDistance = 32,
    kHeightDifference = 33,
    kCode = 41,
    kInfo1 = 42,
    kInfo2 = 43,
    kInfo3 = 44,
    kRemark = 71,
    kTargetY = 81,
    kTargetX = 82,
    kTargetH = 83,
    kStationY = 84,
    kStationX = 85,
    kStationH = 86,
    kTargetHeight = 87,
    kInstrumentHeight = 88,
};

// What the last word 41 makes of the words after it.
enum CodeKind { kTargetHeightCode = 66, kReferenceCode = 77, kStationCode = 88 };

// The kind is the code's own number, and the two words stand for 88 and 77. The value is clamped
// before rounding so that a long number can't overflow the int; a negative one becomes 0.
int KindOfCode(const QString& code) {
    if (code == u"OCUPAR") return kStationCode;
    if (code == u"RE") return kReferenceCode;
    return int(std::lround(std::clamp(StrToFloatComma(code), 0.0, 1e6)));
}

// Words of a block may come in different orders, so they are first gathered in fBlock, and
// EndBlock then decides what they make: a station, a sight, a point or several of these. Number,
// code, target height and the mark of a reference outlast the block, because a code block comes
// before the sights it speaks of.
class GsiParser {
public:
    // Tcm passes over the code words, lets a height difference replace a zenith, and takes the
    // first sight after a station block as the reference.
    enum class Dialect { Gsi, Tcm };
    GsiParser(Dialect dialect, FieldImport& book) : fDialect(dialect), fBook(book) {}

    void Parse(const QByteArray& file) {
        fBook.EachLine(file, [this](QStringView line) { ReadBlock(line); });
    }

private:
    // What one block gives.
    struct Block {
        TargetReading reading;
        bool hasDirection = false;  // also when it can't be read
        bool hasZenith = false;
        RecordedPosition target, station;
        std::optional<double> instrumentHeight;
    };

    void ReadBlock(QStringView text) {
        fBlock = {};
        bool numbered = false;
        const bool whole = EachGsiWord(text, fBook, [&](const GsiWord& word) {
            numbered |= word.index == kPointNumber;
            Take(word);
        });
        if (!whole) {
            if (!numbered) fNr.clear();  // that of the block before would be another point's
            // The damaged word may have been the direction. With a distance or a vertical left,
            // the block still counts as a sight, and its number isn't taken for that of a station.
            fBlock.hasDirection |= fBlock.reading.distance || fBlock.reading.vertical;
        }
        EndBlock();
    }

    void Take(const GsiWord& word) {
        TargetReading& reading = fBlock.reading;
        switch (word.index) {
            case kPointNumber:
                fNr = word.Name();
                break;
            case kDirection:
                fBlock.hasDirection = true;
                reading.direction = AngleOf(word);
                break;
            case kZenith:
                reading.vertical = AngleOf(word);
                reading.isHeightDifference = false;
                fBlock.hasZenith = true;
                break;
            case kSlope:
            case kLevelDistance:
                reading.distance = Length(word);
                reading.isHorizontal = word.index == kLevelDistance;
                break;
            case kHeightDifference:
                // In GSI the zenith wins in either order: a difference after it is skipped here,
                // and one before it is overwritten. In TCM the later of the two stays.
                if (fBlock.hasZenith && fDialect == Dialect::Gsi) break;
                reading.vertical = Length(word);
                reading.isHeightDifference = true;
                break;
            case kTargetY:
                fBlock.target.Y = Length(word);
                break;
            case kTargetX:
                fBlock.target.X = Length(word);
                break;
            case kTargetH:
                fBlock.target.H = Length(word);
                break;
            case kStationY:
                fBlock.station.Y = Length(word);
                break;
            case kStationX:
                fBlock.station.X = Length(word);
                break;
            case kStationH:
                fBlock.station.H = Length(word);
                break;
            case kTargetHeight:
                // Unlike the instrument's height below, this one is kept outside the block and
                // holds for the following sights until another comes.
                fTargetHeight = Length(word);
                break;
            case kInstrumentHeight:
                fBlock.instrumentHeight = Length(word);
                break;
            default:
                if (fDialect == Dialect::Gsi) TakeCode(word);
        }
    }

    void TakeCode(const GsiWord& word) {
        switch (word.index) {
            case kCode:
                fCode = word.Name();
                // The kind is kept because words 42 to 44 have no meaning without it, and they are
                // read by the last word 41.
                fCodeKind = KindOfCode(fCode);
                // A code of "." alone marks the next sight as a reference, and "." with a name
                // begins a station of that name. EndBlock and BeginStation resolve these marks.
                if (fCode == u"RE") fCode = QStringLiteral(".");
                break;
            case kRemark:
                fCode = word.Name();
                break;
            case kInfo1:
                RemarkOnUnknownCode(word);
                // After code 88, a word 42 with 101 gives ".101", from which BeginStation opens
                // station 101.
                if (fCodeKind == kStationCode) fCode = u'.' + word.Name();
                if (fCodeKind == kReferenceCode) fCode = QStringLiteral(".");
                // Here word 42 is the target's height in hundredths: 150 is 1.50 m.
                if (fCodeKind == kReferenceCode || fCodeKind == kTargetHeightCode)
                    fTargetHeight = fBook.Number(word.data, 100);
                break;
            case kInfo2:
                RemarkOnUnknownCode(word);
                if (fCodeKind == kStationCode) fCodedHeight = fBook.Number(word.data, 100);
                break;
            case kInfo3:
                // Word 44 gives the instrument's height in thousandths and counts only if word 43
                // gave none or 0: 160 in word 43 and 1600 in word 44 are both 1.6 m.
                if (fCodeKind == kStationCode && fCodedHeight.value_or(0) == 0)
                    fCodedHeight = fBook.Number(word.data, 1000);
                break;
        }
    }

    // Surveyors agree on codes of their own for stations. Nobody can guess them, and the stations become one.
    void RemarkOnUnknownCode(const GsiWord& word) {
        const bool known = fCodeKind == kStationCode || fCodeKind == kReferenceCode || fCodeKind == kTargetHeightCode;
        // A word of zeros carries no information and is no reason for a remark.
        const bool isEmpty = word.Name().remove(u'0').isEmpty();
        // The flag is tested last, so only a word that really causes the remark uses it up. The
        // remark appears once for a file.
        if (known || isEmpty || std::exchange(fToldUnknownCode, true)) return;
        fBook.Remark(QStringLiteral("pominięto słowa 42 i 43 bloku z kodem %1; stanowisko oznacza tylko kod 88 lub "
                                    "OCUPAR")
                         .arg(fCode));
    }

    void EndBlock() {
        // The station must come first, so that the instrument's height and the sight belong to the
        // new one and not to the one before.
        BeginStation();
        fBook.InstrumentIsAt(fBlock.instrumentHeight);
        if (fCode == u".") {
            // The mark becomes a flag that waits for the next sight, perhaps blocks later, and the
            // code is emptied so that "." is never written as a code.
            fIsReference = true;
            fCode.clear();
        }
        // One block can give both a sight and a point. The sight goes first, as it leaves the code
        // for the point, while AddPoint clears it.
        if (fBlock.hasDirection) AddSight();
        if (fBlock.target.X || fBlock.target.Y) AddPoint(fBlock.target);
        if (IsStationBlock()) AddPoint(fBlock.station);
    }

    // With a direction, the number is that of the target, and the coordinates only repeat those of the station.
    bool IsStationBlock() const { return (fBlock.station.X || fBlock.station.Y) && !fBlock.hasDirection; }

    void BeginStation() {
        const auto& [X, Y, H] = fBlock.station;
        if (IsStationBlock()) {
            Begin(fNr);
            fIsReference |= fDialect == Dialect::Tcm;
        } else if (const ImportedStation* now = fBook.Station(); X && Y && !(now && now->X == X && now->Y == Y)) {
            // This block has a direction, so its number is the target's and the station stays
            // without one. It begins only if the coordinates differ from the current station's;
            // otherwise each sight that repeats them would open another.
            Begin({});
        }
        // The size tells a station's name from the lone "." of a reference.
        if (fCode.size() > 1 && fCode.startsWith(u'.')) {
            fBook.Begin(fCode.mid(1));
            // The height is taken out as it is used, so the next coded station doesn't inherit it.
            fBook.InstrumentIsAt(std::exchange(fCodedHeight, {}));
            fCode.clear();
        }
    }

    void Begin(const QString& nr) {
        fBook.Begin(nr);
        fBook.PlaceStation(fBlock.station);
    }

    void AddSight() {
        // The target's height is added only now, so a word 87 that stands after the readings of
        // its own block still counts.
        fBlock.reading.targetHeight = fTargetHeight;
        fBook.Add({.nr = fNr, .code = fCode, .reading = fBlock.reading, .isReference = fIsReference});
        fIsReference = false;
        // With a target X the code is still needed for the point that EndBlock adds next.
        if (!fBlock.target.X) fCode.clear();
    }

    void AddPoint(const RecordedPosition& position) {
        fBook.AddPoint(fNr, fCode, position);
        fCode.clear();
    }

    std::optional<double> Length(const GsiWord& word) { return word.Length(fBook); }

    // The last character of the information sets the book's unit before the value is read. Another
    // character there, such as a dot, leaves the unit of the words before.
    std::optional<double> AngleOf(const GsiWord& word) {
        const QChar unit = word.information.back();
        if (unit == u'2') fBook.AnglesAreIn(AngleUnit::Gon);
        if (unit == u'3') fBook.AnglesAreIn(AngleUnit::Degrees);
        if (unit == u'4') fBook.AnglesAreIn(AngleUnit::Dms);
        if (unit == u'5') fBook.AnglesAreInMils();
        // "+12345678" is 123.45678, but 1234.5678 in mils, which have one decimal less.
        return fBook.Number(word.data, unit == u'5' ? kAngleDivisor / 10 : kAngleDivisor);
    }

    const Dialect fDialect;
    FieldImport& fBook;
    Block fBlock;

    // These go on from block to block.
    QString fNr, fCode;
    int fCodeKind = 0;
    std::optional<double> fTargetHeight, fCodedHeight;
    bool fIsReference = false, fToldUnknownCode = false;
};

}  // namespace

void ParseLeicaGsiFile(const QByteArray& file, FieldImport& book) {
    GsiParser(GsiParser::Dialect::Gsi, book).Parse(file);
}

void ParseLeicaTcmFile(const QByteArray& file, FieldImport& book) {
    GsiParser(GsiParser::Dialect::Tcm, book).Parse(file);
}

}  // namespace fieldor
