// GEO 2001 and its relatives, and Geodos.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/programs/Programs.h"

namespace fieldor {

using namespace raw;

namespace {

// The recorder marks what was not measured by a negative number.
std::optional<double> NotBelowZero(std::optional<double> value) { return value && *value < 0 ? 0 : value; }

// Reads line formats into stations, sights, points and rows of precise levelling in a FieldImport.
// Geo2001Parser goes by the first character of a line and keeps the latest sight in fLast, because
// lines of kind '<' and '=' give only what differs from it. A station must therefore come before
// its sights, and a sight before the lines that build on it. The precise level parser groups its
// rows into lines by their first character, and the two Geodos parsers need no state of their own
// beyond what the book holds.
class Geo2001Parser {
public:
    explicit Geo2001Parser(FieldImport& book) : fBook(book) {}

    void ReadLine(QStringView line) {
        const char16_t kind = First(line);
        const QStringView rest = From(line, 1);
        if (rest.trimmed().isEmpty()) return;
        if (kind == u'*') ReadStation(rest);
        if (kind == u' ' || kind == u':') ReadSight(Record::Words(rest), kind == u':');
        // The code comes on a line after its sight, so it is written into the sight already added.
        if (kind == u'%' && fBook.LastSight()) fBook.LastSight()->code = Plain(BehindFirstField(rest));
        if (kind == u'<') ReadEccentric(Record::Words(rest));
        if (kind == u'=') ReadRepeated(Record::Words(rest));
    }

private:
    // The field ends at the first blank or tab, whichever comes sooner, and the 1 skips that
    // separator: "7 oak" gives "oak".
    static QStringView BehindFirstField(QStringView text) {
        return From(text, Before(Before(text, u' '), u'\t').size() + 1);
    }

    void ReadStation(QStringView text) {
        const QStringView rest = BehindFirstField(text), last = rest.right(6);
        // The height is looked for in the last six characters. When there are six, the last of
        // them is dropped: "1.500x" is read as 1.500. A shorter rest is read whole, and a negative
        // height becomes 0.
        const auto height = NotBelowZero(fBook.Length(last.size() == 6 ? last.left(5) : last));
        // Cutting `rest` off the end leaves the first field, the number of the station. The height
        // also goes into fLast, where it stays until the next sight replaces all of fLast.
        fBook.Begin(Plain(text.chopped(rest.size()))).instrumentHeight = fLast.reading.targetHeight = height;
        fLast.nr.clear();  // the same readings from another station are no repetition
    }

    void ReadSight(const Record& record, bool isReference) {
        Values sight = Read(fBook, record, "ndsvt");
        TargetReading& reading = sight.reading;
        reading.distance = NotBelowZero(reading.distance);
        reading.targetHeight = NotBelowZero(reading.targetHeight);
        // The vertical reading and the target height don't count here: a line that differs only in
        // them is still a repetition and isn't added.
        const bool repeats = sight.nr == fLast.nr && reading.direction == fLast.reading.direction &&
                             reading.distance == fLast.reading.distance;
        // Copied before `sight` is moved from, and for a repetition too, so that '<' and '=' lines
        // start from the latest readings even if these weren't added.
        fLast = sight;
        if (!repeats) Take(fBook, isReference ? Role::Reference : Role::Sight, std::move(sight));
    }

    // Adds a point with all readings of the latest sight and two offsets, where a missing offset
    // is 0. fLast stays unchanged, so several such lines in a row start from the same sight.
    void ReadEccentric(const Record& record) {
        TargetReading reading = fLast.reading;
        reading.along = fBook.Length(record[2]).value_or(0);
        reading.aside = fBook.Length(record[3]).value_or(0);
        fBook.Add({.nr = record.Text(1), .reading = reading});
    }

    // Takes only the vertical reading from the record and the rest from the latest sight. The new
    // reading is stored in fLast, so later '<' and '=' lines see it.
    void ReadRepeated(const Record& record) {
        fLast.reading.vertical = fBook.Number(record[4]);
        fBook.Add({.nr = record.Text(1), .reading = fLast.reading});
    }

    FieldImport& fBook;
    Values fLast;
};

QString WithoutColon(QStringView field) { return Plain(field.startsWith(u':') ? field.sliced(1) : field); }

}  // namespace

void ParseGeo2001File(const QByteArray& file, FieldImport& book) {
    Geo2001Parser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadLine(line); });
}

// ":1-2 1.5 2.5 0 0" is a station from 1 to 2. The last one of a line begins with a blank.
void ParsePreciseLevelFile(const QByteArray& file, FieldImport& book) {
    book.lastMessage = QStringLiteral("KONIEC - Dane zapisano jako zadania w formularzu Niwelacja Precyzyjna");
    bool isOpen = false;
    book.EachLine(file, [&](QStringView line) {
        const char16_t kind = First(line);
        QStringView rest = From(line, 1);
        if ((kind != u':' && kind != u' ') || rest.trimmed().isEmpty()) return;
        // Next() takes the first number off `rest`, so the fields of `record` count from the
        // second: ":1-2 1.5 2.5 0 0" gives from "1" and the record "2", "1.5", "2.5", "0", "0".
        const QString from = WithoutColon(Next(rest, u"\t -"));
        const Record record = Record::Words(rest);
        auto& lines = book.preciseLines;
        // A colon begins a new line only after a record with a blank has closed the last one.
        // Records with a blank go to the line at the back, and one at the top of the file opens a
        // line without a start.
        if (lines.empty() || (kind == u':' && !isOpen)) lines.push_back({.start = kind == u':' ? from : QString()});
        isOpen = kind == u':';
        QString nr = WithoutColon(record[1]);
        // A number with a plus has a single reading, in its own column of the row. The early
        // return leaves `end` alone, so such a point never becomes the end of the line.
        if (nr.contains(u'+')) return lines.back().rows.push_back({nr.remove(u'+'), {}, {}, book.Number(record[3])});
        lines.back().rows.push_back({nr, book.Number(record[2]), book.Number(record[3]), {}});
        lines.back().end = nr;
    });
}

void ParseStnTextFile(const QByteArray& file, FieldImport& book) {
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u"\t ");
        if (record[3].isEmpty()) return;
        // The first two characters of both fields are dropped, so the codes below are compared
        // without them.
        const QString nr = Plain(From(record[1], 2)), code = Plain(From(record[2], 2));
        // These codes make the line a station, with its height in field 3. Of the sights, one
        // added while LastSight() is still empty becomes the reference.
        if (code == u"Stn" || code == u"ST")
            book.Begin(nr).instrumentHeight = book.Length(record[3]);
        else if (book.NeedStation())
            book.Add({.nr = nr,
                      .code = code,
                      .reading = Read(book, record, "**dvst").reading,
                      .isReference = !book.LastSight()});
    });
}

void ParseGeodosPointsFile(const QByteArray& file, FieldImport& book) {
    book.EachLine(file, [&](QStringView line) {
        if (book.line > 1 && !line.trimmed().isEmpty())
            Take(book, Role::Point, Read(book, Record::Split(line, u"\t "), "nkxyh"));
    });
}

}  // namespace fieldor
