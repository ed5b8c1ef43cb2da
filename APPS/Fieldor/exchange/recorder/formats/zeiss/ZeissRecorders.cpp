// The recorders REC 500, Rec 200 and DAC100, and the level DiNi.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/zeiss/Zeiss.h"

namespace fieldor {

using namespace raw;

using coded_book::Kind;

namespace {

// Reads one line for both REC 500 formats. The caller says where the number stands and which
// target height holds. The mark at 37 makes the line a point; otherwise it must hold "Hz" to count
// as a sight, and other lines are passed over without a report.
void ReadRec500Line(FieldImport& book, QStringView line, Span nr, std::optional<double> targetHeight) {
    constexpr Span kNumberOfR55{21, 7};
    // The parameter is a copy, so falling back to the other columns holds for this line only.
    if (Cut(line, nr).trimmed().isEmpty()) nr = kNumberOfR55;
    const Record record = Record::InColumns(line, {nr, {39, 12}, {54, 13}, {70, 10}});
    const QStringView mark = Cut(line, {37, 1});
    // The letters name the fields in the order of the spans above. Behind a Y the field at 39 is y
    // and the one at 54 is x, so only the pattern changes, not the columns.
    if (mark == u"X" || mark == u"Y")
        return Take(book, Role::Point, Read(book, record, mark == u"X" ? "nxyh" : "nyxh"));
    if (!line.contains(u"Hz")) return;
    Values sight = Read(book, record, "nsdv");
    // The fields at 39 and 70 can each mean two things, and the letters before them tell which: E
    // makes the distance horizontal, h makes the last value a height difference.
    sight.reading.isHorizontal = mark == u"E";
    sight.reading.isHeightDifference = Cut(line, {68, 1}) == u"h";
    sight.reading.targetHeight = targetHeight;
    Take(book, Role::Sight, std::move(sight));
}

// Sorts the readings of a level into back, ahead and side, first and second, and adds them to the
// current level line. Its flags carry over from one text line to the next, so one parser must
// serve the whole file.
class DiniParser {
public:
    explicit DiniParser(FieldImport& book) : fBook(book), fLines(book) {}

    // The resets come before the marks are looked at, so a reading on the same text line already
    // counts for the new station or level line.
    void ReadLine(QStringView line) {
        // The height of a point ends its station.
        if (!Cut(line, {104, 8}).trimmed().isEmpty()) fHasBack = fHasAhead = false;
        // The level puts this in place of the code of a reading that was rejected and made again.
        if (line.contains(u"#####")) return;
        // The number and the code of the point may hold the letters of a mark.
        const auto has = [&](QStringView mark) { return From(line, 48).contains(mark); };
        // Db, the sum of the lengths, ends a line; one that was broken off has none.
        if (has(u"Db") || line.contains(u"Start-Line")) {
            fLines.Close();
            fHasStart = fHasBack = fHasAhead = false;
        }
        if (has(u"Rb") || has(u"|R  ")) return Add(line, Alternate(fHasBack) ? Kind::Back2 : Kind::Back);
        if (has(u"Rf")) return Add(line, Alternate(fHasAhead) ? Kind::Ahead2 : Kind::Ahead);
        // A side reading flips no flag. It takes over first or second from the latest back or
        // ahead reading.
        if (has(u"Rz")) Add(line, fIsSecond ? Kind::Side2 : Kind::Side);
    }

private:
    // True: this is the second reading of its side.
    bool Alternate(bool& hasFirst) { return fIsSecond = std::exchange(hasFirst, !hasFirst); }

    void Add(QStringView line, Kind kind) {
        const QString nr = Plain(Cut(line, {22, 8}));
        ImportedLevelLine& task = fLines.Current();
        // The kind is tested first, so that an ahead or side reading doesn't use up fHasStart. The
        // end, by contrast, is overwritten by each ahead reading until the last one stays.
        if ((kind == Kind::Back || kind == Kind::Back2) && !std::exchange(fHasStart, true)) task.start = nr;
        if (kind == Kind::Ahead || kind == Kind::Ahead2) task.end = nr;
        fBook.LengthsAreIn(Cut(line, {68, 2}) == u"ft" ? LengthUnit::Foot : LengthUnit::Metre);
        fLines.Add({.nr = nr,
                    .kind = kind,
                    .reading = fLines.Units(Cut(line, {58, 10}), coded_book::Resolution::HundredthMm),
                    .length = fBook.Length(Cut(line, {79, 11}))});
    }

    FieldImport& fBook;
    LevelLines fLines;
    bool fHasBack = false, fHasAhead = false, fIsSecond = false, fHasStart = false;
};

}  // namespace

void ParseZeissRec500File(const QByteArray& file, FieldImport& book) {
    std::optional<double> targetHeight;
    book.EachLine(file, [&](QStringView line) {
        if (line.contains(u"MESSUNG")) return;
        // The line is read before its own "th" is looked for, so a target height holds for the
        // lines below it, until another replaces it.
        ReadRec500Line(book, line, {9, 12}, targetHeight);
        if (Cut(line, {37, 2}) == u"th") targetHeight = book.Length(Cut(line, {39, 12}));
        if (Cut(line, {52, 2}) == u"th") targetHeight = book.Length(Cut(line, {55, 12}));
    });
}

void ParseZeissRec500bFile(const QByteArray& file, FieldImport& book) {
    constexpr Span kNumber{8, 5};
    bool stationEnded = false;
    book.EachLine(file, [&](QStringView line) {
        if (line.contains(u"MESSUNG")) return;
        if (Plain(Cut(line, kNumber)) == u"-999") {
            stationEnded = true;
            return;
        }
        const bool isSight = line.contains(u"Hz");
        // A station begins only with the first sight after "-999". Several such lines in a row
        // start just one, and one at the end of the file starts none.
        if (isSight && std::exchange(stationEnded, false)) book.Begin({});
        // Here the target height stands in the sight's own line and isn't kept for the next.
        ReadRec500Line(book, line, kNumber, isSight ? book.Length(Cut(line, {24, 5})) : std::nullopt);
    });
}

void ParseZeissRec200File(const QByteArray& file, FieldImport& book) {
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
        const auto nr = platform::ReadInteger(record[4]);
        // A line without a whole number in this place is reported, and reading goes on with the
        // next line.
        if (!nr) return book.UnknownRecord(line);
        book.Add({.nr = QString::number(*nr), .reading = Read(book, record, "****sdv").reading});
    });
}

void ParseZeissDacFile(const QByteArray& file, FieldImport& book) {
    // The first line of the file, and the first after one or more blank lines, names a station;
    // those that follow are its sights.
    bool stationFollows = true;
    book.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty())
            stationFollows = true;
        else if (std::exchange(stationFollows, false))
            book.Begin(Plain(line)).hasHeightDifferences = true;
        else
            Take(book, Role::Sight, Read(book, Record::Words(line), "nsdvt"));
    });
}

void ParseZeissDiniFile(const QByteArray& file, FieldImport& book) {
    DiniParser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadLine(line); });
}

}  // namespace fieldor
