// Digital levels of Topcon, South and Kolida.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/topcon/Topcon.h"

namespace fieldor {

using namespace raw;

using coded_book::Kind;
using coded_book::Resolution;

namespace {

// Each reading begins with a word of two characters: how it was made, and its unit.
Resolution TopconLevelResolutionIndex(QStringView word) {
    // The second character is the unit; any other than 1, 2 or 7 counts as hundredths of a
    // millimetre.
    const char16_t unit = First(From(word, 1));
    return unit == u'1' ? Resolution::Mm : unit == u'2' || unit == u'7' ? Resolution::TenthMm : Resolution::HundredthMm;
}
double TopconLevelDistanceDivisor(QStringView word) {
    // The finest resolution also has one more decimal in its distances: 2534 is 2.534 there and
    // 25.34 otherwise.
    return TopconLevelResolutionIndex(word) == Resolution::HundredthMm ? 1000 : 100;
}
// Tests two bits of the character code. For digits these are the bits of their value, so 0 to 3
// append a reading, and 4 to 9 replace one.
bool IsTopconReplacingReading(QStringView word) { return word.size() >= 2 && (First(word) & 0b1100) != 0; }

StaffReading& FindOrAppendLevelRow(std::vector<StaffReading>& rows, Kind kind) {
    // Searched from the end, so that the latest reading of this kind is the one replaced. If there
    // is none, a new row is made. The reference holds only until the rows grow again.
    const auto last = std::find_if(rows.rbegin(), rows.rend(), [&](const StaffReading& r) { return r.kind == kind; });
    return last == rows.rend() ? rows.emplace_back() : *last;
}

void ReadTopconReading(FieldImport& book, LevelLines& lines, const Record& record, Kind kind) {
    const QStringView word = record[2];
    std::vector<StaffReading>& rows = lines.Current().readings;
    StaffReading& row = IsTopconReplacingReading(word) ? FindOrAppendLevelRow(rows, kind) : rows.emplace_back();
    row = {record.Text(8), kind, book.Number(record[3]), TopconLevelResolutionIndex(word),
           book.Length(record[4], TopconLevelDistanceDivisor(word))};
}

}  // namespace

void ParseTopconLevelFile(const QByteArray& file, FieldImport& book) {
    // Indexed by the distance from f: h is 2 and gives Back2. The range tested below, f to k, must
    // match these six entries.
    constexpr Kind kFromF[] = {Kind::Side, Kind::Back, Kind::Back2, Kind::Ahead, Kind::Ahead2, Kind::Side};
    LevelLines lines(book);
    book.EachLine(file, [&](QStringView written) {
        const QString line = Plain(written);
        const Record record = Record::Split(line, u",");
        const char16_t letter = First(record[1]);
        if (letter == u'b') lines.Begin(record.Text(4));
        if (letter == u'c') lines.Begin(record.Text(19));
        if (letter >= u'f' && letter <= u'k') ReadTopconReading(book, lines, record, kFromF[letter - u'f']);
        // Without a line there is no back() to put the end point on, so a stray end record is
        // passed over.
        if (letter >= u't' && letter <= u'w' && !book.levelLines.empty()) {
            book.levelLines.back().end = record.Text(4);
            lines.Close();
        }
    });
}

void ParseLevelDlFile(const QByteArray& file, FieldImport& book) {
    LevelLines lines(book);
    // The start point stands behind the B of its own record and is kept for the readings that
    // follow.
    QString start;
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
        const QStringView name = record[1].left(2);
        if (First(name) == u'B') start = From(record[1], 1).toString();
        if (line.size() < 3 || !IsOneOf(name, u"GP IP KI G I K")) return;
        lines.Current(start);
        // With a name of two letters the number is attached to it: GP12 is a backsight to 12.
        // After a single letter, as in G, it is taken from field 6.
        lines.Add({.nr = name.size() == 2 ? From(record[1], 2).toString() : record.Text(6),
                   .kind = name[0] == u'G'   ? Kind::Back
                           : name[0] == u'I' ? Kind::Ahead
                                             : Kind::Side,
                   .reading = lines.Units(Before(record[2], u'm'), Resolution::HundredthMm),
                   .length = book.Length(Before(record[3], u'm'))});
    });
}

}  // namespace fieldor
