// Digital levels of Leica, GeoMax and Stonex.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/leica/GsiWords.h"
#include "APPS/Fieldor/exchange/recorder/formats/leica/Leica.h"

namespace fieldor {

using namespace raw;

using coded_book::Kind;
using coded_book::Resolution;

namespace {

// Words fill fRow until it makes a measurement, which EndMeasurement passes to the current line.
// What must outlast a measurement is kept beside it: the last benchmark with its height, whether
// the line has its start, and whether its heights count from zero.
class GsiLevelParser {
public:
    explicit GsiLevelParser(FieldImport& book) : fBook(book), fLines(book) {}

    void ReadBlock(QStringView block) {
        EachGsiWord(block, fBook, [this](const GsiWord& word) {
            Take(word);
            // A block can hold several measurements, so a row ends as soon as it has number,
            // reading and length. The call after the loop takes a reading that lacks one of the
            // others.
            if (!fRow.nr.isEmpty() && fHasReading && fRow.length) EndMeasurement();
        });
        EndMeasurement();
    }

private:
    enum Word { kNumber = 11, kSlope = 31, kLength = 32, kReading = 33, kCode = 41, kHeight = 83, kStartHeight = 86 };

    void Take(const GsiWord& word) {
        if (word.index == kNumber) fRow.nr = word.Name();
        if (word.index == kSlope || word.index == kLength) fRow.length = word.Length(fBook);
        if (word.index == kReading) TakeReading(word);
        if (word.index == kHeight || word.index == kStartHeight) TakeHeight(word);
        // The level names the method with which each line begins.
        if (word.index == kCode && IsOneOf(word.Name().remove(u'.'), u"?1 ?2 ?3 ?4")) {
            fLines.Begin();
            // The next backsight is then the first of the new line and gives its start.
            fHasStart = false;
        }
    }

    void TakeReading(const GsiWord& word) {
        constexpr Kind kKinds[] = {Kind::Side,    Kind::Back,  Kind::Ahead, Kind::Side,
                                   Kind::Unknown, Kind::Back2, Kind::Ahead2};
        const int kind = word.information[0].digitValue();
        // The first character of the information is the index: 1 is a backsight, 2 a foresight, 5
        // and 6 are their second readings. A character that is no digit gives -1, so the lower
        // bound is needed too.
        fRow.kind = kind >= 0 && kind < int(std::size(kKinds)) ? kKinds[kind] : Kind::Unknown;
        const QChar unit = word.information.back();
        fRow.resolution = unit == u'0' ? Resolution::Mm : unit == u'6' ? Resolution::TenthMm : Resolution::HundredthMm;
        // Readings are kept as counts of the row's resolution, so metric ones need no conversion.
        // Feet become hundredths of a millimetre: "+00005000" with unit 1 is 5 ft, or 1.524 m, or
        // 152400.
        if (unit != u'1' && unit != u'7')
            fRow.reading = fBook.Number(word.data);
        else if (const auto metres = word.Length(fBook))
            fRow.reading = *metres * 100000;
        // This is set even if the value can't be read, so the measurement is still handed on.
        fHasReading = true;
    }

    void TakeHeight(const GsiWord& word) {
        // The height belongs to the number read before it in the row. Without one the benchmark is
        // empty and nothing is added to the book's heights.
        fBenchmark = fRow.nr;
        fBenchmarkHeight = word.Length(fBook);
        // 0: nobody has entered one, and the level counts from there.
        if (!fHasStart) fCountsFromZero = fBenchmarkHeight == 0.0 || fAboveStart.contains(fBenchmark);
        if (fCountsFromZero) {
            fAboveStart << fBenchmark;
            fBenchmarkHeight.reset();
        }
        // Zeros and the heights just reset stay out of the book.
        if (!fBenchmark.isEmpty() && fBenchmarkHeight.value_or(0) != 0)
            fBook.heights.emplace_back(fBenchmark, *fBenchmarkHeight);
    }

    void EndMeasurement() {
        // The row is emptied before the test, so a number or length without a reading can't slip
        // into the next block.
        StaffReading row = std::exchange(fRow, {});
        if (!std::exchange(fHasReading, false)) return;
        if (row.length && *row.length <= 0) row.length.reset();
        ImportedLevelLine& line = fLines.Current();
        line.repeatsSideReadings = true;
        // A height goes with the row only if it was given for the same point.
        const auto height = row.nr == fBenchmark ? fBenchmarkHeight : std::nullopt;
        // Only the first backsight sets the start, while each foresight sets the end anew, so the
        // last one stays. The flag is touched by backsights alone, because the kind is tested
        // first.
        if (row.kind == Kind::Back && !std::exchange(fHasStart, true))
            std::tie(line.start, line.startHeight) = std::tie(row.nr, height);
        if (row.kind == Kind::Ahead) std::tie(line.end, line.endHeight) = std::tie(row.nr, height);
        fLines.Add(std::move(row));
    }

    FieldImport& fBook;
    LevelLines fLines;
    StaffReading fRow;
    bool fHasReading = false, fHasStart = false, fCountsFromZero = false;
    QString fBenchmark;  // the last point that came with a height
    std::optional<double> fBenchmarkHeight;
    QSet<QString> fAboveStart;  // points whose heights aren't known, only how far they lie above their line's start
};

// What is left of the mark of a file with two bytes for each character, when it has lost its beginning.
QString StripZeroBytes(QStringView line) { return line.toString().remove(u'˙'); }

// No value means that the row is to be skipped, as with the means. An empty field or a word counts
// as 0 and gives a side reading, so the caller has to sort out headings by their other columns.
std::optional<Kind> SprinterKind(const QString& field) {
    if (field.contains(u"Mean")) return {};
    if (IsOneOf(field, u"B 41 51 54 61")) return Kind::Back;
    if (IsOneOf(field, u"F 42 52 53 62")) return Kind::Ahead;
    const double number = platform::ReadNumber(field).value_or(0);
    return number == 0 || number == 63 ? std::optional(Kind::Side) : std::nullopt;
}

// True for a zero, an empty field and text alike.
bool IsZeroOrWord(QStringView field) {
    return platform::ReadNumber(field, platform::DecimalMark::Either).value_or(0) == 0;
}

QStringView ValueWithoutUnit(QStringView field) { return Before(field, u'm'); }

// The letter gives the direction of the sight, and the label tells a second reading from the
// first.
Kind StonexKind(char16_t letter, QStringView label) {
    if (letter == u'G') return IsOneOf(label, u"B 2 B2") ? Kind::Back2 : Kind::Back;
    if (letter == u'I') return IsOneOf(label, u"F 2 F2") ? Kind::Ahead2 : Kind::Ahead;
    return letter == u'F' ? Kind::Side : Kind::Unknown;
}

}  // namespace

void ParseLeicaLevelGsiFile(const QByteArray& file, FieldImport& book) {
    // One parser serves the whole file, since a line of levelling and its benchmarks run over many
    // blocks.
    GsiLevelParser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadBlock(line); });
}

void ParseSprinterDataloaderFile(const QByteArray& file, FieldImport& book) {
    LevelLines lines(book);
    // Values are in millimetres until a line with "[m]" appears, and in metres from there on.
    double unitsPerMetre = 1000;
    book.EachLine(file, [&](QStringView written) {
        const QString line = StripZeroBytes(written);
        if (line.contains(u"[m]")) unitsPerMetre = 1;
        const Record record = Record::Split(line, u"\t");
        const auto kind = SprinterKind(record.Text(7));
        // Headings end here: their columns for reading and length hold words, so both count as
        // zero. A row with just one of the two values is kept.
        if (!kind || (IsZeroOrWord(record[3]) && IsZeroOrWord(record[4]))) return;
        // The reading is wanted in tenths of a millimetre. 1234 mm divided by 0.1 and 1.234 m
        // divided by 0.0001 both give 12340.
        lines.Add({record.Text(2), *kind, book.Number(record[3], unitsPerMetre / 10000), Resolution::TenthMm,
                   book.Length(record[4], unitsPerMetre)});
    });
}

void ParseStonexLevelFile(const QByteArray& file, FieldImport& book) {
    LevelLines lines(book);
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
        const char16_t letter = First(line);
        // The name follows the record's letter without a gap, so the first character is cut off. A
        // gives only the name, B also the height of the start.
        if (letter == u'A') lines.Begin(From(record[1], 1).toString());
        if (letter == u'B')
            lines.Begin(From(record[1], 1).toString()).startHeight = book.Length(ValueWithoutUnit(record[2]));
        // K and S are taken as well, but StonexKind knows no kind for them and marks them as
        // unknown.
        if (QStringView(u"FGIKS").contains(QChar(letter)))
            lines.Add({{},
                       StonexKind(letter, record[4]),
                       lines.Units(ValueWithoutUnit(record[2]), Resolution::TenthMm),
                       Resolution::TenthMm,
                       book.Length(ValueWithoutUnit(record[3]))});
        // The end and its height must be set before the line is closed. A V with no line open is
        // passed over, as Current would have nothing to end.
        if (letter == u'V' && lines.IsOpen()) {
            lines.Current().endHeight = book.Length(ValueWithoutUnit(record[4]));
            lines.Current().end = record.Text(6);
            lines.Close();
        }
    });
}

}  // namespace fieldor
