// Raw files whose lines begin with the name of their record.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/topcon/Topcon.h"
#include "PLATFORM/text/CodePage.h"

namespace fieldor {
namespace {

// Separators and habits that differ between the instruments. afterName holds the characters that
// end the first field, afterValue those that end the fields behind it.
struct Dialect {
    QStringView afterName, afterValue;
    bool isTopcon;     // sights are added when they are measured; the others when the target is named
    bool zenithFirst;  // in HV and SD
};
constexpr Dialect kTopcon{u" ", u",", true, false};
constexpr Dialect kZenithFirst{u"\t ", u"\t ,", false, true}, kDirectionFirst{u"\t ", u"\t ,", false, false};

// What some instruments scatter into their lines.
QString DropControlBytes(QString text) {
    // The length is given because the first byte is zero and would otherwise end the literal.
    static const QString kBytes = platform::Decode(QByteArrayView("\0\xFE\xFF", 3));
    return text.removeIf([](QChar c) { return kBytes.contains(c); });
}

// Parse() cuts a line into fRecord and Read() picks the method by its first field. A target record
// sets fTarget through AimAt(), and the measurements behind it take their number, code and target
// height from there. The state runs from line to line, so one parser serves one file.
class RecordParser {
public:
    RecordParser(const Dialect& dialect, FieldImport& book) : fDialect(dialect), fBook(book) {}

    void Parse(const QByteArray& file) {
        if (!fDialect.isTopcon) fBook.AnglesAreIn(AngleUnit::Dms);
        fBook.EachLine(file, [this](QStringView line) {
            const QString text = fDialect.isTopcon ? line.toString() : DropControlBytes(line.toString());
            fRecord = raw::Record::Named(text, fDialect.afterName, fDialect.afterValue);
            Read(fRecord.Text(1));
        });
    }

private:
    // Records with other names are passed over without a remark.
    void Read(const QString& name) {
        if (name == u"UNITS") return raw::ReadUnitLetters(fBook, Field(0), Field(1));
        if (name == u"STN") return ReadStation();
        if (name == u"XYZ") return ReadPosition();
        if (name == u"BS" || name == u"FS" || name == u"SS" || name == u"RES_OBS") return ReadTargetPoint(name);
        if (name == u"BKB") return ReadBacksight();
        if (name == u"HV" || name == u"SD") return ReadSlope();
        if (name == u"HD") return ReadLevel();
        if (name == u"OFFSET") return ReadOffset();
    }

    void ReadStation() {
        // The observations of a resection come before the record of their station, so they have
        // already begun one without a number; it is named here instead of beginning another, which
        // would part it from its sights. fIsResection is set only after such a Begin(), so there
        // is a station to dereference.
        ImportedStation& station = fIsResection ? *fBook.Station() : fBook.Begin({});
        station.nr = Text(0);
        station.code = Text(2);
        fBook.InstrumentIsAt(Value(1));
        fBook.NamesStation();
        fIsResection = false;
        fTarget.reset();
        // The index counted the sights of the station before and means nothing for this one.
        fOpen = -1;
    }

    void ReadPosition() {
        // The file has Y before X, so the second field goes first.
        const RecordedPosition position{Value(1), Value(0), Value(2)};
        if (fDialect.isTopcon && !fBook.Station()) fBook.Begin({});
        fTarget || fDialect.isTopcon ? fBook.AddPosition(position) : fBook.PlaceStation(position);
    }

    void ReadTargetPoint(const QString& name) {
        const bool resection = name == u"RES_OBS";
        // The first RES_OBS of a series begins a station of its own, even if another is current;
        // those that follow join it.
        if (!fBook.Station() || (resection && !fIsResection)) fBook.Begin({});
        fIsResection |= resection;
        AimAt({.nr = Text(0),
               .code = resection ? QString() : Text(2),
               .reading = {.targetHeight = Value(1)},
               .isReference = name == u"BS"});
        if (fDialect.isTopcon) return;
        // The sight is added without readings, and Measured() fills it in later. A target that is
        // never measured therefore stays in the station.
        fBook.Add(*fTarget);
        fOpen = int(fBook.Station()->sights.size()) - 1;
    }

    void ReadBacksight() {
        AimAt({.nr = Text(0), .isReference = true});
        // This sight has a direction only. AimAt() has closed fOpen, so a measurement that follows
        // is added as a second sight of the same target and does not overwrite this one.
        ImportedSight& sight = fBook.Add(*fTarget);
        sight.reading.direction = AngleIn(2);
    }

    void AimAt(const ImportedSight& target) {
        fBook.NamesTarget(target.nr, target.code);
        fTarget = target;
        fOpen = -1;
    }

    void ReadSlope() {
        // The two angles share fields 0 and 1: with the zenith in 0 the direction is in 1, and the
        // other way round.
        const int zenith = fDialect.zenithFirst ? 0 : 1;
        Measured({.direction = AngleIn(1 - zenith), .distance = Value(2), .vertical = AngleIn(zenith)});
    }

    void ReadLevel() {
        Measured({.isHorizontal = true,
                  .isHeightDifference = true,
                  .direction = AngleIn(0),
                  .distance = Value(1),
                  .vertical = Value(2)});
    }

    // Without a target, nobody knows what was measured: least of all the station itself.
    void Measured(TargetReading reading) {
        if (!fTarget) return fBook.Remark(QStringLiteral("pomiar bez numeru celu pominięto"));
        // The reading replaces the whole of the old one, so the target height has to be carried
        // over from the target record.
        reading.targetHeight = fTarget->reading.targetHeight;
        // fOpen stays set, so a second measurement of the same target replaces the first. With
        // Topcon it is always -1, and each measurement adds a sight.
        if (fOpen >= 0) {
            fBook.Station()->sights[size_t(fOpen)].reading = reading;
            return;
        }
        ImportedSight sight = *fTarget;
        sight.reading = reading;
        fBook.Add(sight);
    }

    void ReadOffset() {
        ImportedSight* sight = fBook.LastSight();
        if (!sight) return;
        TargetReading& reading = sight->reading;
        reading.along = Value(0).value_or(0);
        reading.aside = Value(1).value_or(0);
        // A point above the target lowers the target height: 1.50 with 0.20 up leaves 1.30.
        // Without a target height the third value has nothing to change.
        if (const auto up = Value(2); up && reading.targetHeight) *reading.targetHeight -= *up;
    }

    // Fields count from 1 and the first is the name, so value 0 is field 2.
    QStringView Field(int behindName) const { return fRecord[behindName + 2]; }
    QString Text(int field) const { return raw::Plain(Field(field)); }
    std::optional<double> Value(int field) { return fBook.Length(Field(field)); }
    std::optional<double> AngleIn(int field) { return fBook.Number(Field(field)); }

    // Held by reference, so the dialect must outlive the parser, as the constants above do.
    const Dialect& fDialect;
    FieldImport& fBook;
    raw::Record fRecord;
    std::optional<ImportedSight> fTarget;
    int fOpen = -1;  // the sight of the station that the next measurement completes
    bool fIsResection = false;
};

}  // namespace

void ParseTopconGts7File(const QByteArray& file, FieldImport& book) { RecordParser(kTopcon, book).Parse(file); }

void ParseTopconStnFileVFirst(const QByteArray& file, FieldImport& book) {
    RecordParser(kZenithFirst, book).Parse(file);
}

void ParseTopconStnFileHzFirst(const QByteArray& file, FieldImport& book) {
    RecordParser(kDirectionFirst, book).Parse(file);
}

}  // namespace fieldor
