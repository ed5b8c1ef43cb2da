// The files of the Workabout and of the Organizer.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/pavex/Pavex.h"

namespace fieldor {

using namespace raw;

using coded_book::Kind;

namespace {

// Four values from the field `first` on: the kind of the distances, one that is not used, the kind of the vertical
// readings, the height of the instrument.
void ReadParameters(FieldImport& import, ImportedStation& station, const Record& record, int first) {
    const auto isOn = [&](int field) { return std::round(import.Number(record[field]).value_or(0)) == 1; };
    station.hasHorizontalDistances = isOn(first);
    station.hasHeightDifferences = isOn(first + 2);
    station.instrumentHeight = import.Length(record[first + 3]);
}

void TakeSight(FieldImport& import, Values sight) {
    const bool isReference = sight.nr.size() > 1 && sight.nr.startsWith(u'$');
    if (isReference) sight.nr.remove(0, 1);
    Take(import, isReference ? Role::Reference : Role::Sight, std::move(sight));
}

class TchParser {
public:
    explicit TchParser(FieldImport& import) : fImport(import) {}

    void ReadLine(QStringView line) {
        if (line.trimmed().isEmpty() || line.trimmed() == u".") return;
        if (std::exchange(fHeightFollows, false)) return ReadInstrumentHeight(line);
        if (line.startsWith(u'@')) return ReadStation(line.sliced(1));
        QStringView rest = line;
        Record record;
        while (record.Count() < 5 && !rest.isEmpty()) record.Append(Next(rest, u"\t "));
        // In a line with all its values, these letters are a code.
        if (line.contains(u"TCH") && record.Count() < 5) return void(fImport.Begin(NameOfFile(line)));
        record.Append(Before(rest, u'\t'));
        if (!record[1].isEmpty()) return ReadSight(record);
        if (fImport.Station()) ReadParameters(fImport, *fImport.Station(), record, 2);
    }

private:
    static QString NameOfFile(QStringView line) {
        QString name = line.toString();
        if (const qsizetype at = name.indexOf(u".TCH"); at >= 0) name.remove(at, 10);
        return Plain(name);
    }

    void ReadStation(QStringView rest) {
        fImport.Begin(Plain(Next(rest, u" ")));
        fHeightFollows = rest.trimmed().isEmpty();
        ReadInstrumentHeight(rest);
    }

    void ReadInstrumentHeight(QStringView text) {
        if (const auto height = fImport.Length(text); height != 0.0) fImport.Station()->instrumentHeight = height;
    }

    void ReadSight(const Record& record) {
        constexpr double kNotMeasured = 99990;  // and above
        Values sight = Read(fImport, record, "nsdvtk");
        if (sight.reading.distance > kNotMeasured) sight.reading.distance = 0;
        TakeSight(fImport, std::move(sight));
    }

    FieldImport& fImport;
    bool fHeightFollows = false;
};

}  // namespace

void ParsePavexWorkaboutFile(const QByteArray& file, FieldImport& import) {
    constexpr qsizetype kShortestRecord = 15;  // shorter lines stand between the stations
    bool stationFollows = true;
    import.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u"\t");
    if (line.size() < kShortestRecord) {
        stationFollows = true;
        if (record.Count() > 2) import.Remark(QStringLiteral("zbyt krótki rekord uznano za koniec stanowiska"));
    } else if (record[1] == u"\x19") {
        return;
    } else if (std::exchange(stationFollows, false)) {
        ReadParameters(import, import.Begin(record.Text(1)), record, 3);
    } else {
        TakeSight(import, Read(import, record, "nksdvt"));
    }
});
}  // namespace fieldor

void ParsePavexTchFile(const QByteArray& file, FieldImport& import) {
    TchParser parser(import);
    import.EachLine(file, [&](QStringView line) { parser.ReadLine(line);
});
}

void ParsePavexSidesFile(const QByteArray& file, FieldImport& import) {
    import.EachLine(file, [&](QStringView line) {
        if (import.line == 1 || line.trimmed().isEmpty() || Plain(line) == u".") return;
    const Record record = Record::Split(line, u"\t");
    if (record.Count() < 3) return import.UnknownRecord(line);
    if (!import.Station() || import.Station()->nr != record.Text(1)) import.Begin(record.Text(1));
    Take(import, Role::Sight, Read(import, record, "*ndvs"));
});
}

void ParsePavexLevelFile(const QByteArray& file, FieldImport& import) {
    LevelLines lines(import);
    int turningSights = 0;  // they go back and ahead by turns
    import.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty() || Plain(line) == u"." || line.contains(u".ODB")) return;
    const Record record = Record::Split(line, u"\t");
    StaffReading row{.nr = record.Text(1),
                     .kind = Kind::Side,
                     .reading = import.Number(record[2]),
                     .length = import.Length(record[4])};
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
