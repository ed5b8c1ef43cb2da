// Files without lines: their fields begin with "_", the records of the FCTE1 with "D".
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/topcon/Topcon.h"

namespace fieldor {
namespace {

using platform::Columns;

// Each character is replaced, not removed, so those behind it keep their places.
QString BlankLineEnds(QString text) { return text.replace(u'\r', u' ').replace(u'\n', u' '); }

// Nothing says how long the last field should be.
void RemarkOnOpenEnd(const QByteArray& file, FieldImport& book) {
    if (!file.isEmpty() && QByteArray("0123456789.").contains(file.back()))
        book.Remark(QStringLiteral("plik kończy się cyfrą: mógł zostać ucięty, sprawdź ostatnią wartość"));
}

// Fields of a measurement by their columns; the letter of its kind stands in the first one.
using Field = raw::Span;
// Columns count from 1, and a span that starts at 0 means that the layout lacks this field. The
// digits carry no decimal point, hence the divisors: a distance of 00012345 in a "?" record is
// 12.345.
struct Measurement {
    char16_t kind;
    bool isHorizontal;
    Field distance;
    double distanceDivisor;
    Field zenith, direction;
    double angleDivisor;
    Field X, Y, H;
    double positionDivisor;
};
constexpr Measurement kMeasurements[] = {
    {u'/', false, {}, 1, {}, {}, 1, {2, 11}, {13, 11}, {24, 11}, 10000},
    {u'<', false, {}, 1, {2, 7}, {10, 7}, 10000, {}, {}, {}, 1},
    {u'?', false, {3, 8}, 1000, {12, 7}, {20, 7}, 10000, {}, {}, {}, 1},
    {u'R', true, {3, 8}, 1000, {12, 7}, {20, 7}, 10000, {}, {}, {}, 1},
    {u'U', false, {}, 1, {}, {}, 1, {2, 9}, {11, 9}, {20, 9}, 1000},
    {u'W', false, {3, 9}, 10000, {13, 8}, {22, 8}, 100000, {31, 11}, {42, 11}, {53, 11}, 10000},
    {u'x', false, {}, 1, {}, {}, 1, {2, 30}, {}, {}, 1000},
    {u'y', false, {}, 1, {}, {}, 1, {}, {2, 30}, {}, 1000},
    {u'z', false, {}, 1, {}, {}, 1, {}, {}, {2, 30}, 1000},
};

// Blocks cut fields anywhere: four characters count and check them, then ETX, a line end and STX follow.
QString WithoutBlockEnds(QString field) {
    // Each pass removes at least the ETX, so the loop ends. In "12340987" before an ETX, the last
    // four go with it and "1234" is left. With fewer than four characters in front, only the ETX
    // itself is dropped.
    for (qsizetype end; (end = field.indexOf(QChar(3))) >= 0;)
        end >= 4 ? field.remove(end - 4, 5) : field.remove(end, 1);
    return field.remove(QChar(2)).remove(QChar(4)).remove(u'\r').remove(u'\n');
}

// Read() acts on the first character of each field. A number opens a target, a measurement adds a
// sight for it, and a code or target height may come before or after that measurement. Coordinates
// gather in fPosition until the next number, the next station or the end of the file, when
// StorePoint() hands them over.
class GtsParser {
public:
    explicit GtsParser(FieldImport& book) : fBook(book) {}

    void Parse(platform::TextReader file) {
        while (!file.AtEnd()) {
            fBook.line = file.LineNumber();
            const QString field = WithoutBlockEnds(file.ReadDelimitedField(u"_"));
            if (field.size() >= 2 || field == u"'") Read(field);  // a station may have no number
        }
        // Nothing follows the last point to store it, so its coordinates would be lost without
        // this call.
        StorePoint();
    }

private:
    void Read(const QString& field) {
        // The value starts behind the last backquote, or behind the letter of the kind if there is
        // none: both "+12" and "+ab`12" give 12.
        const QString value = DelSpacesTabs(field.mid(std::max<qsizetype>(field.lastIndexOf(u'`'), 0) + 1));
        switch (field[0].unicode()) {
            case u'\'':
                // Must come before the number is cleared and the station begun, or the coordinates
                // gathered so far would go to the new station.
                StorePoint();
                fPointNr.clear();
                fBook.Begin(value);
                fIsMeasured = false;
                return;
            case u'(':
                // Only the first code that is not empty counts for the station.
                if (ImportedStation* now = fBook.Station(); now && now->code.isEmpty()) now->code = value;
                return;
            case u')':
                return fBook.InstrumentIsAt(fBook.Number(value));
            case u'+':
            case u'r':
                StorePoint();
                // Two copies, since the first sight uses up fNr while fPointNr is still needed for
                // coordinates that come later.
                fNr = fPointNr = value;
                fCode.clear();
                fIsMeasured = false;
                return;
            case u'*':
                fCode = value;
                // fIsMeasured is set only once a sight has been added, and each new number or
                // station clears it, so the last sight exists and belongs to this target.
                if (fIsMeasured) fBook.LastSight()->code = value;
                return;
            case u',':
                // Stays in force for later targets and stations until another height comes. A
                // sight already added for the current target gets it as well.
                fTargetHeight = fBook.Number(value);
                if (fIsMeasured && fNr.isEmpty()) fBook.LastSight()->reading.targetHeight = fTargetHeight;
                return;
            case u' ':
                // Read() gets no field of a single blank, so a character is left here for
                // Measure() to look at.
                return Measure(field.mid(1));
            case u'<':
            case u'R':
            case u'U':
            case u'W':
                return Measure(field);
        }
    }

    // The first character tells whether numbers end with a unit letter or stand in fixed columns.
    // Kinds found in neither group are passed over.
    void Measure(const QString& text) {
        switch (text[0].unicode()) {
            case u'\'':
            case u',':
                return MeasureInUnits(text.mid(1), false, false);
            case u'(':
            case u'*':
                return MeasureInUnits(text.mid(1), true, text[0] == u'*');
        }
        for (const Measurement& one : kMeasurements)
            if (one.kind == text[0]) return MeasureInColumns(text, one);
    }

    void MeasureInColumns(const QString& text, const Measurement& m) {
        // The letter of the unit stands in the column right behind its number.
        const auto behind = [&](Field field) { return raw::First(raw::Cut(text, {field.from + field.count, 1})); };
        // The last digit of the direction must be there: a "?" record needs 20 + 7 - 1 = 26
        // characters. The check comes first, so a cut record changes neither the units nor the
        // position.
        if (m.direction.from && text.size() < m.direction.from + m.direction.count - 1)
            return fBook.Remark(QStringLiteral("ucięty pomiar [%1]").arg(text));
        // The units have to be set before the numbers below are read in them.
        if (m.distance.from) LengthsAre(behind(m.distance));
        if (m.direction.from) raw::ReadAngleLetter(fBook, behind(m.direction));
        const auto number = [&](Field field, double divisor) {
            return field.from ? fBook.Number(raw::Cut(text, field), divisor) : std::nullopt;
        };
        const auto length = [&](Field field, double divisor) {
            return field.from ? fBook.Length(raw::Cut(text, field), divisor) : std::nullopt;
        };
        // Only the coordinates this layout has are written, so that x, y and z, each in a field of
        // its own, add up to one position.
        for (const auto& [field, value] :
             {std::pair(m.X, &fPosition.X), std::pair(m.Y, &fPosition.Y), std::pair(m.H, &fPosition.H)})
            if (field.from) *value = length(field, m.positionDivisor);
        // Layouts without a direction hold coordinates only and add no sight.
        if (m.direction.from)
            AddSight({.isHorizontal = m.isHorizontal,
                      .direction = number(m.direction, m.angleDivisor),
                      .distance = length(m.distance, m.distanceDivisor),
                      .vertical = number(m.zenith, m.angleDivisor)});
    }

    // Numbers that end with the letter of their unit or the sign of the next one.
    void MeasureInUnits(QString text, bool hasDistance, bool isHorizontal) {
        // Cuts off the text up to the first of these characters and drops that character too. If
        // none is found, the rest of the text is the number and the unit is a null character.
        const auto next = [&](QStringView ends) {
            const auto end = std::find_if(text.cbegin(), text.cend(), [&](QChar c) { return ends.contains(c); });
            const QString number(text.cbegin(), end - text.cbegin());
            const QChar unit = end == text.cend() ? QChar() : *end;
            text.remove(0, number.size() + 1);
            return std::pair(number, unit);
        };
        TargetReading reading{.isHorizontal = isHorizontal};
        // Distances have four decimals and angles five: in "00123456m08912345+04530000d" the
        // distance is 12.3456, the vertical angle 89.12345 and the direction 45.3.
        if (hasDistance) {
            const auto [number, unit] = next(u"fm");
            LengthsAre(unit);
            reading.distance = fBook.Length(number, 10000);
        }
        reading.vertical = fBook.Number(next(u"+-").first, 100000);
        const auto [number, unit] = next(hasDistance ? u"dgm" : u"+-dgm");
        raw::ReadAngleLetter(fBook, unit);
        reading.direction = fBook.Number(number, 100000);
        AddSight(reading);
    }

    // Whatever is not f means metres, even a missing letter.
    void LengthsAre(QChar letter) { fBook.LengthsAreIn(letter == u'f' ? LengthUnit::Foot : LengthUnit::Metre); }

    void AddSight(TargetReading reading) {
        reading.targetHeight = fTargetHeight;
        // The number goes to the first sight only; further ones of the same target are added
        // without it, but with the code and the height.
        fBook.Add({.nr = std::exchange(fNr, {}), .code = fCode, .reading = reading});
        fIsMeasured = true;
    }

    // Its code may come after its coordinates.
    void StorePoint() {
        // The target is named again with the code as it now stands, and before the position is
        // handed over.
        if (!fPointNr.isEmpty()) fBook.NamesTarget(fPointNr, fCode);
        // Tests whether a coordinate was read, not its value, so 0 counts. A height alone is not
        // stored.
        if (fPosition.X || fPosition.Y) fBook.AddPosition(fPosition);
        fPosition = {};
    }

    FieldImport& fBook;
    QString fNr, fPointNr, fCode;  // fNr: until the target is measured
    std::optional<double> fTargetHeight;
    RecordedPosition fPosition;
    bool fIsMeasured = false;  // since the last number of a point
};

// Numbers may end with a letter.
std::optional<double> ParseValueDropSuffix(FieldImport& book, QString text, double divisor = 1) {
    text = text.trimmed();
    // One character at most is dropped: "1.500m" gives 1.500.
    if (!text.isEmpty() && !text.back().isDigit()) text.chop(1);
    return book.Number(text, divisor);
}

// The sight was added when its number was read, and each field fills one of its readings. With
// "a01234500" the direction is 1234500 / 10000 = 123.45.
void ReadFc2Measurement(FieldImport& book, const QString& text) {
    ImportedSight* sight = book.LastSight();
    if (!sight) return book.Remark(QStringLiteral("pomiar bez numeru celu pominięto"));
    const auto value = [&](int count, double divisor) {
        return ParseValueDropSuffix(book, text.mid(1, count), divisor);
    };
    if (text.startsWith(u'a')) sight->reading.direction = value(8, 10000);
    if (text.startsWith(u'b')) sight->reading.vertical = value(8, 10000);
    if (text.startsWith(u'c') || text.startsWith(u'd')) sight->reading.distance = value(9, 1000);
}

void ReadFc2Field(FieldImport& book, QChar kind, const QString& value) {
    // Fetched before the switch, so codes and heights go to the sight added by an earlier field;
    // without one they are dropped.
    ImportedSight* sight = book.LastSight();
    const QString text = DelSpacesTabs(value);
    switch (kind.unicode()) {
        case u'\'':
            book.Begin(text);
            break;
        case u')':
            book.InstrumentIsAt(ParseValueDropSuffix(book, value));
            break;
        case u'+':
            book.Add({.nr = text});
            break;
        case u'*':
            if (sight) sight->code = text;
            break;
        case u',':
            if (sight) sight->reading.targetHeight = ParseValueDropSuffix(book, value);
            break;
        case u' ':
            ReadFc2Measurement(book, value);
            break;
    }
}

}  // namespace

void ParseTopconGtsFile(const QByteArray& file, FieldImport& book) {
    GtsParser(book).Parse(platform::TextReader(platform::DecodeFile(file)));
    RemarkOnOpenEnd(file, book);
}

void ParseTopconFc2File(const QByteArray& bytes, FieldImport& book) {
    platform::TextReader file(platform::DecodeFile(bytes));
    while (!file.AtEnd()) {
        // Noted before the field is read, as a field may run over several lines.
        book.line = file.LineNumber();
        const QString field = BlankLineEnds(file.ReadDelimitedField(u"_"));
        if (!field.isEmpty()) ReadFc2Field(book, field[0], field.mid(1));
    }
    RemarkOnOpenEnd(bytes, book);
}

void ParseTopconFcte1File(const QByteArray& bytes, FieldImport& book) {
    constexpr qsizetype kShortest = 34;  // a "D" before that belongs to the record
    platform::TextReader file(platform::DecodeFile(bytes));
    // Drops what stands before the first D, so that each read below starts right behind one.
    file.ReadDelimitedField(u"D");
    while (!file.AtEnd()) {
        book.line = file.LineNumber();
        QString record = file.ReadDelimitedField(u"D");
        while (record.size() < kShortest && !file.AtEnd()) record += u'D' + file.ReadDelimitedField(u"D");
        // Here the file has ended inside a record. This also makes sure that the character tested
        // below exists.
        if (record.size() < kShortest) break;
        const QString nr = DelSpacesTabs(Columns(record, 1, 8));
        const auto number = [&](int from, int count) { return book.Number(Columns(record, from, count)); };
        // T marks a station, whose instrument height stands in the columns that hold the target
        // height in the other records.
        if (record[32] == u'T') {
            book.Begin(nr).instrumentHeight = number(28, 4);
            continue;
        }
        book.Add({.nr = nr,
                  .code = DelSpacesTabs(Columns(record, 7, 8)),
                  .reading = {.direction = number(34, 8),
                              .distance = number(51, 8),
                              .vertical = number(42, 8),
                              .targetHeight = number(28, 4)}});
    }
    RemarkOnOpenEnd(bytes, book);
}

}  // namespace fieldor
