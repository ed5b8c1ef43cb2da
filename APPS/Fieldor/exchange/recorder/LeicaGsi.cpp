#include "APPS/Fieldor/exchange/recorder/LeicaGsi.h"

#include <cmath>

#include "APPS/Fieldor/core/services/Formats.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr double kAngleDivisor = 100000, kFoot = 0.3048;
constexpr qsizetype kDataAt = 6;  // the sign; the data follow it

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

int KindOfCode(const QString& code) {
    if (code == u"OCUPAR") return kStationCode;
    if (code == u"RE") return kReferenceCode;
    return int(std::lround(std::clamp(StrToFloatComma(code), 0.0, 1e6)));
}

class GsiParser {
public:
    enum class Dialect { Gsi, Tcm };
    GsiParser(Dialect dialect, const TSetup& setup) : fDialect(dialect), fSetup(setup) {}

    FieldImport Parse(platform::TextReader& file) {
        for (const RawLine& line : RawLines(file)) {
            fImport.line = line.number;
            ReadBlock(line.text);
        }
        return std::move(fImport);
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
        if (text.startsWith(u'w')) text = text.mid(1);
        const bool gsi16 = text.startsWith(u'*');
        if (gsi16) text = text.mid(1);
        fBlock = {};
        bool numbered = false;
        QString damaged;
        while (!text.trimmed().isEmpty() && text.trimmed() != u"w") {
            const auto word = SplitGsiWord(text, gsi16);
            if (word) {
                numbered |= word->index == kPointNumber;
                Take(*word);
            } else if (damaged.isEmpty()) {
                damaged = word.error();
            }
        }
        if (!damaged.isEmpty()) {
            fImport.Remark(QStringLiteral("uszkodzone słowo [%1]").arg(damaged));
            if (!numbered) fNr.clear();  // that of the block before would be another point's
            fBlock.hasDirection |= fBlock.reading.distance || fBlock.reading.vertical;
        }
        EndBlock();
    }

    void Take(const GsiWord& word) {
        TargetReading& reading = fBlock.reading;
        switch (word.index) {
            case kPointNumber:
                fNr = DelSpacesTabs(word.data);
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
        const auto text = [&] { return NormalizePointNumber(DelSpacesTabs(word.data)); };
        switch (word.index) {
            case kCode:
                fCode = text();
                fCodeKind = KindOfCode(fCode);
                if (fCode == u"RE") fCode = QStringLiteral(".");
                break;
            case kRemark:
                fCode = text();
                break;
            case kInfo1:
                if (fCodeKind == kStationCode) fCode = u'.' + text();
                if (fCodeKind == kReferenceCode) fCode = QStringLiteral(".");
                if (fCodeKind == kReferenceCode || fCodeKind == kTargetHeightCode)
                    fTargetHeight = fImport.Number(word.data, 100);
                break;
            case kInfo2:
                if (fCodeKind == kStationCode) fCodedHeight = fImport.Number(word.data, 100);
                break;
            case kInfo3:
                if (fCodeKind == kStationCode && fCodedHeight.value_or(0) == 0)
                    fCodedHeight = fImport.Number(word.data, 1000);
                break;
        }
    }

    void EndBlock() {
        BeginStation();
        if (fCode == u".") {
            fIsReference = true;
            fCode.clear();
        }
        if (fBlock.hasDirection) AddSight();
        if (ImportedStation* station = fImport.Station(); station && fBlock.instrumentHeight)
            station->instrumentHeight = fBlock.instrumentHeight;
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
        } else if (const ImportedStation* now = fImport.Station(); X && Y && !(now && now->X == X && now->Y == Y)) {
            Begin({});
        }
        if (fCode.size() > 1 && fCode.startsWith(u'.')) {
            fImport.Begin(fCode.mid(1)).instrumentHeight = fCodedHeight;
            fCodedHeight.reset();
            fCode.clear();
        }
    }

    void Begin(const QString& nr) {
        ImportedStation& station = fImport.Begin(nr);
        std::tie(station.X, station.Y, station.H) = std::tie(fBlock.station.X, fBlock.station.Y, fBlock.station.H);
    }

    void AddSight() {
        fBlock.reading.targetHeight = fTargetHeight;
        fImport.Add({.nr = fNr, .code = fCode, .reading = fBlock.reading, .isReference = fIsReference});
        fIsReference = false;
        if (!fBlock.target.X) fCode.clear();
    }

    void AddPoint(const RecordedPosition& position) {
        fImport.AddPoint(fNr, fCode, position);
        fCode.clear();
    }

    std::optional<double> Length(const GsiWord& word) { return fImport.Number(word.data, word.Divisor()); }

    std::optional<double> AngleOf(const GsiWord& word) {
        const QChar unit = word.information.back();
        if (unit == u'2') fImport.AnglesAreIn(AngleUnit::Gon, fSetup);
        if (unit == u'3') fImport.AnglesAreIn(AngleUnit::Degrees, fSetup);
        if (unit == u'4') fImport.AnglesAreIn(AngleUnit::Dms, fSetup);
        return fImport.Number(word.data, kAngleDivisor);
    }

    const Dialect fDialect;
    const TSetup& fSetup;
    FieldImport fImport;
    Block fBlock;

    // These go on from block to block.
    QString fNr, fCode;
    int fCodeKind = 0;
    std::optional<double> fTargetHeight, fCodedHeight;
    bool fIsReference = false;
};

}  // namespace

double GsiWord::Divisor() const {
    switch (information.size() == 4 ? information[3].unicode() : u'0') {
        case u'1':
            return 1000 / kFoot;
        case u'6':
            return 10000;
        case u'7':
            return 10000 / kFoot;
        case u'8':
            return 100000;
        default:
            return 1000;
    }
}

std::expected<GsiWord, QString> SplitGsiWord(QStringView& block, bool gsi16) {
    while (block.startsWith(u' ')) block = block.mid(1);
    const qsizetype length = kDataAt + 1 + (gsi16 ? 16 : 8);
    const QStringView word = block.left(length);
    const bool whole = word.size() == length && word[0].isDigit() && word[1].isDigit() &&
                       (word[kDataAt] == u'+' || word[kDataAt] == u'-') &&
                       (block.size() == length || block[length] == u' ');
    if (!whole) {
        const qsizetype end = block.indexOf(u' ');
        const QString damaged = block.left(end < 0 ? block.size() : end).toString();
        block = end < 0 ? QStringView() : block.mid(end + 1);
        return std::unexpected(damaged);
    }
    block = block.mid(length);
    GsiWord result{word.left(2).toInt(), word.mid(2, 4).toString(), word.mid(kDataAt).toString()};
    if (result.index == kPointNumber || result.index == kCode) result.data = NormalizePointNumber(result.data);
    return result;
}

FieldImport ParseLeicaGsiFile(platform::TextReader& file, const TSetup& setup) {
    return GsiParser(GsiParser::Dialect::Gsi, setup).Parse(file);
}

FieldImport ParseLeicaTcmFile(platform::TextReader& file, const TSetup& setup) {
    return GsiParser(GsiParser::Dialect::Tcm, setup).Parse(file);
}

}  // namespace fieldor
