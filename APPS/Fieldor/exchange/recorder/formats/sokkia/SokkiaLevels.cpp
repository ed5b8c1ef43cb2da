// The digital levels SDL30 and SDL1X.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/sokkia/SdrFields.h"
#include "APPS/Fieldor/exchange/recorder/formats/sokkia/Sokkia.h"

namespace fieldor {

using namespace raw;

using coded_book::Kind;
using coded_book::Resolution;

namespace {

// Turns the files of digital levels into staff readings, grouped into level lines by LevelLines.
// The CSV parser and Sdl1xParser name the point when they ask for the current line, add rows to
// it, and close it at the record that ends it, after writing its end point. The SDR20 parser only
// adds rows, without kinds or ends. Readings and lengths go through the book or LevelLines, so
// that the units are dealt with there.
std::optional<Kind> Sdl30Kind(int kind) {
    constexpr std::pair<int, Kind> kKinds[] = {{1, Kind::Back},   {2, Kind::Ahead},  {3, Kind::Side},
                                               {4, Kind::Ahead},  {5, Kind::Back2},  {11, Kind::Back2},
                                               {6, Kind::Ahead2}, {12, Kind::Ahead2}};
    for (const auto& [number, known] : kKinds)
        if (number == kind) return known;
    return {};
}

class Sdl1xParser {
public:
    explicit Sdl1xParser(FieldImport& book) : fBook(book), fLines(book) {}

    void ReadLine(QStringView line) {
        // Kept in a member because Number() and Row() take their fields from it by position.
        fRecord = Record::Split(line, u",");
        const QString name = fRecord.Text(1);
        if (name == u"B03") return ReadStation();
        if (name == u"B21") return ReadSight();
        if (IsOneOf(name, u"B08 B23 B24")) return ReadSideSight();
        // IsOpen() is asked first, so an end record outside a line is ignored.
        if (name != u"B05" || !fLines.IsOpen()) return;
        fLines.Current().end = Number(3);
        fLines.Close();
    }

private:
    void ReadStation() {
        const QString back = Number(4), ahead = Number(13);
        // Each station moves the end of the line on to its ahead point, so the last one read
        // stands if no B05 follows.
        fLines.Current(back).end = ahead;
        // Both points are sighted twice, and each sighting has its length and reading in
        // neighbouring fields. Those not made are left out.
        for (const StaffReading& row : {Row(back, Kind::Back, 5, 6), Row(back, Kind::Back2, 9, 10),
                                        Row(ahead, Kind::Ahead, 14, 15), Row(ahead, Kind::Ahead2, 18, 19)})
            if (WasMade(row)) fLines.Add(row);
    }

    void ReadSight() {
        const auto side = fBook.Number(fRecord[2]);
        const QString nr = Number(3);
        ImportedLevelLine& line = fLines.Current(nr);
        if (side == 2) line.end = nr;
        // Side 1 is back and 2 is ahead; anything else, a missing side included, is kept as
        // Unknown. One record can give two rows, from the readings in fields 5 and 6.
        StaffReading row = Row(nr, side == 1 ? Kind::Back : side == 2 ? Kind::Ahead : Kind::Unknown, 4, 5);
        if (WasMade(row)) fLines.Add(row);
        row.kind = side == 1 ? Kind::Back2 : side == 2 ? Kind::Ahead2 : Kind::Unknown;
        row.reading = fLines.Units(fRecord[6], Resolution::TenthMm);
        // WasMade() won't do here: the row still has the length of the first reading, which would
        // let a missing second one through.
        if (row.reading.value_or(0) != 0) fLines.Add(row);
    }

    void ReadSideSight() {
        const StaffReading row = Row(Number(2), Kind::Side, 4, 5);
        // Asked before IsOpen(), so an empty record outside a line brings no remark.
        if (!WasMade(row)) return;
        if (!fLines.IsOpen()) return fBook.Remark(QStringLiteral("pomiar pośredni poza ciągiem pominięto"));
        std::vector<StaffReading>& rows = fLines.Current().readings;
        const bool repeats = fBook.Number(fRecord[3]) == 1;
        // A repeated sight replaces the last row. pop_back() on an empty vector is undefined,
        // hence the check.
        if (repeats && !rows.empty()) rows.pop_back();
        rows.push_back(row);
    }

    // A missing value counts as 0, and a reading or a length alone is enough.
    static bool WasMade(const StaffReading& row) { return row.reading.value_or(0) != 0 || row.length.value_or(0) != 0; }
    QString Number(int field) const { return NormalizePointNumber(fRecord.Text(field)); }
    // The length's field comes before the reading's, as in the records. The resolution is given
    // twice: to convert the reading and to be kept with the row.
    StaffReading Row(const QString& nr, Kind kind, int length, int reading) {
        return {nr, kind, fLines.Units(fRecord[reading], Resolution::TenthMm), Resolution::TenthMm,
                fBook.Length(fRecord[length])};
    }

    FieldImport& fBook;
    LevelLines fLines;
    Record fRecord;
};

}  // namespace

void ParseSokkiaLevelCsvFile(const QByteArray& file, FieldImport& book) {
    constexpr int kLastSight = 4;
    LevelLines lines(book);
    book.EachLine(file, [&](QStringView line) {
        if (line.size() < 3) return;
        const Record record = Record::Split(line, u",");
        const auto number = platform::ReadInt(record[5]);
        if (!number) return book.UnknownRecord(line);
        const auto kind = Sdl30Kind(*number);
        // Unlike a field that is no number, a number missing from the table is skipped without a
        // report.
        if (!kind) return;
        const QString nr = NormalizePointNumber(record.Text(2));
        lines.Current(nr);
        lines.Add(
            {nr, *kind, lines.Units(record[7], Resolution::TenthMm), Resolution::TenthMm, book.Length(record[6])});
        // 4 is also an ahead sight, so its row is added first and only then is the line closed
        // with its point as the end.
        if (number != kLastSight) return;
        lines.Current().end = nr;
        lines.Close();
    });
}

void ParseSokkiaLevelBFile(const QByteArray& file, FieldImport& book) {
    Sdl1xParser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadLine(line); });
}

void ParseSokkiaLevelSdr20File(const QByteArray& file, FieldImport& book) {
    LevelLines lines(book);
    book.EachLine(file, [&](QStringView line) {
        const auto kind = platform::ReadInt(line.left(2));
        if (kind == 0) ReadSdrHeader(book, line, u"SDR20");
        if (kind != 63) return;
        // Units of a resolution are whole: a reading with decimals is in metres.
        const QStringView reading = SdrFieldValue(line, {19, 10});
        // "1.2345" goes through Units(), while "12345" is already a count of units and is taken as
        // it is.
        lines.Add(
            {.nr = NormalizePointNumber(Plain(Cut(line, {5, 4}))),
             .reading = reading.contains(u'.') ? lines.Units(reading, Resolution::HundredthMm) : book.Number(reading),
             .length = book.Length(SdrFieldValue(line, {9, 10}))});
    });
}

}  // namespace fieldor
