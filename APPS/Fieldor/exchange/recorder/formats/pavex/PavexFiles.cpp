// The files of the Workabout and of the Organizer.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/pavex/Pavex.h"

namespace fieldor {

using namespace raw;

using coded_book::Kind;

namespace {

// Four values from the field `first` on: the kind of the distances, one that is not used, the kind of the vertical
// readings, the height of the instrument.
void ReadParameters(FieldImport& book, ImportedStation& station, const Record& record, int first) {
    const auto isOn = [&](int field) { return std::round(book.Number(record[field]).value_or(0)) == 1; };
    station.hasHorizontalDistances = isOn(first);
    station.hasHeightDifferences = isOn(first + 2);
    book.InstrumentIsAt(book.Length(record[first + 3]));
}

void TakeSight(FieldImport& book, Values sight) {
    const bool isReference = sight.nr.size() > 1 && sight.nr.startsWith(u'$');
    if (isReference) sight.nr.remove(0, 1);
    Take(book, isReference ? Role::Reference : Role::Sight, std::move(sight));
}

class TchParser {
public:
    explicit TchParser(FieldImport& book) : fBook(book) {}

    void ReadLine(QStringView line) {
        if (line.trimmed().isEmpty() || line.trimmed() == u".") return;
        if (std::exchange(fHeightFollows, false)) return ReadInstrumentHeight(line);
        if (line.startsWith(u'@')) return ReadStation(line.sliced(1));
        QStringView rest = line;
        Record record;
        while (record.Count() < 5 && !rest.isEmpty()) record.Append(Next(rest, u"\t "));
        // In a line with all its values, these letters are a code.
        if (line.contains(u"TCH") && record.Count() < 5) return void(fBook.Begin(NameOfFile(line)));
        record.Append(Before(rest, u'\t'));
        if (!record[1].isEmpty()) return ReadSight(record);
        if (fBook.Station()) ReadParameters(fBook, *fBook.Station(), record, 2);
    }

private:
    static QString NameOfFile(QStringView line) {
        QString name = line.toString();
        if (const qsizetype at = name.indexOf(u".TCH"); at >= 0) name.remove(at, 10);
        return Plain(name);
    }

    void ReadStation(QStringView rest) {
        fBook.Begin(Plain(Next(rest, u" ")));
        fHeightFollows = rest.trimmed().isEmpty();
        ReadInstrumentHeight(rest);
    }

    void ReadInstrumentHeight(QStringView text) {
        if (const auto height = fBook.Length(text); height != 0.0) fBook.InstrumentIsAt(height);
    }

    void ReadSight(const Record& record) {
        constexpr double kNotMeasured = 99990;  // and above
        Values sight = Read(fBook, record, "nsdvtk");
        if (sight.reading.distance > kNotMeasured) sight.reading.distance = 0;
        TakeSight(fBook, std::move(sight));
    }

    FieldImport& fBook;
    bool fHeightFollows = false;
};

}  // namespace

void ParsePavexWorkaboutFile(const QByteArray& file, FieldImport& book) {
    constexpr qsizetype kShortestRecord = 15;  // shorter lines stand between the stations
    bool stationFollows = true;
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u"\t");
        if (line.size() < kShortestRecord) {
            stationFollows = true;
            if (record.Count() > 2) book.Remark(QStringLiteral("zbyt krótki rekord uznano za koniec stanowiska"));
        } else if (record[1] == u"\x19") {
            return;
        } else if (std::exchange(stationFollows, false)) {
            ReadParameters(book, book.Begin(record.Text(1)), record, 3);
        } else {
            TakeSight(book, Read(book, record, "nksdvt"));
        }
    });
}

void ParsePavexTchFile(const QByteArray& file, FieldImport& book) {
    TchParser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadLine(line); });
}

void ParsePavexSidesFile(const QByteArray& file, FieldImport& book) {
    book.EachLine(file, [&](QStringView line) {
        if (book.line == 1 || line.trimmed().isEmpty() || Plain(line) == u".") return;
        const Record record = Record::Split(line, u"\t");
        if (record.Count() < 3) return book.UnknownRecord(line);
        if (!book.Station() || book.Station()->nr != record.Text(1)) book.Begin(record.Text(1));
        Take(book, Role::Sight, Read(book, record, "*ndvs"));
    });
}

void ParsePavexLevelFile(const QByteArray& file, FieldImport& book) {
    LevelLines lines(book);
    int turningSights = 0;  // they go back and ahead by turns
    book.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty() || Plain(line) == u"." || line.contains(u".ODB")) return;
        const Record record = Record::Split(line, u"\t");
        StaffReading row{.nr = record.Text(1),
                         .kind = Kind::Side,
                         .reading = book.Number(record[2]),
                         .length = book.Length(record[4])};
        if (row.nr.contains(u'$')) {
            row.nr.remove(0, 1);
            row.kind = turningSights % 2 == 0 ? Kind::Back : Kind::Ahead;
            if (turningSights++ == 0) lines.Current().start = row.nr;
            if (row.kind == Kind::Ahead) lines.Current().end = row.nr;
        }
        lines.Add(std::move(row));
    });
}

}  // namespace fieldor
