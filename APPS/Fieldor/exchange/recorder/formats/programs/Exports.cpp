// What programs for computing export.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/pavex/Pavex.h"
#include "APPS/Fieldor/exchange/recorder/formats/programs/Programs.h"

namespace fieldor {

using namespace raw;

namespace {

// Reads text exports of field measurements line by line into stations, sights and references of a
// FieldImport. In the "key=value" format each line changes the latest station or sight, while the
// other parsers turn a whole line into Values and pass it to Take() with a role. Sights depend on
// the station begun before them, so the order of lines in the file matters. The Tch parser reads
// nothing itself: it looks at the start of the file and hands the whole of it to one of two other
// parsers.
void ReadKeyOfStation(FieldImport& book, ImportedStation& station, QStringView key, QStringView value) {
    if (key == u"i") book.InstrumentIsAt(book.Length(value));
    // The two keys have opposite senses: D_zred sets its flag when it is 1, DH when it is 0.
    // Another value, or one that is no number, clears the flag.
    if (key == u"D_zred") station.hasHorizontalDistances = book.Number(value) == 1;
    if (key == u"DH") station.hasHeightDifferences = book.Number(value) == 0;
}

// Fills the sight that a line with key 1 has added. Key 1 itself comes here too, but matches
// nothing.
void ReadKeyOfSight(FieldImport& book, ImportedSight& sight, int key, QStringView value) {
    if (key == 2) sight.code = Plain(value);
    if (key == 3) sight.reading.direction = book.Number(value);
    if (key == 4) sight.reading.distance = book.Length(value);
    if (key == 5) sight.reading.vertical = book.Number(value);
    if (key == 6) sight.reading.targetHeight = book.Length(value);
}

// The name of the record, a number, a label, the code up to the first letter of the next label, then labels and values.
Record SplitFrt(QStringView line, QStringView afterCode) {
    // Next() shortens `line`, which ends the loop. Only the fourth field is cut at `afterCode`, so
    // a code with blanks in it stays one field and the values behind it keep their places in the
    // pattern.
    Record record;
    while (!line.isEmpty()) record.Append(Next(line, record.Count() == 3 ? afterCode : u" "));
    return record;
}

}  // namespace

void ParseFieldExportFile(const QByteArray& file, FieldImport& book) {
    book.EachLine(file, [&](QStringView line) {
        if (!line.contains(u'=')) return;
        // The declarators are initialised from left to right: Next() first cuts the key off
        // `line`, so `value` gets what is left. "4=12.5" gives "4" and "12.5".
        const QStringView key = Next(line, u"="), value = line;
        const auto number = platform::ReadInt(key);
        if (key == u"ST") book.Begin(Plain(value));
        // Adds the sight before the last line of this function asks for LastSight(), so keys 2 to
        // 6 on the following lines go to this one.
        if (number == 1) book.Add({.nr = Plain(value)});
        // Keys that are no numbers belong to the station, numbered ones to the latest sight.
        // Without such a station or sight the value is dropped.
        if (!number && book.Station()) ReadKeyOfStation(book, *book.Station(), key, value);
        if (number && book.LastSight()) ReadKeyOfSight(book, *book.LastSight(), *number, value);
    });
}

void ParseFrtExportFile(const QByteArray& file, FieldImport& book) {
    constexpr double kNoZenith = 99;
    book.EachLine(file, [&](QStringView line) {
        const QStringView name = Before(line.trimmed(), u' ');
        if (name == u"NrSta") Take(book, Role::Station, Read(book, SplitFrt(line, u"h"), "*n*k*i"));
        if (name != u"NrPkt" || !book.NeedStation()) return;
        Values sight = Read(book, SplitFrt(line, u"H"), "*n*k*d*v*s*t");
        if (sight.reading.vertical == kNoZenith) sight.reading.targetHeight.reset();
        Take(book, Role::Sight, std::move(sight));
    });
}

// Files made for GEONET name what was measured, and write -1 for what was not: 41 is for horizontal distances, 42 for
// slopes, 43 for height differences beside horizontal distances.
void ParseGeonetExportFile(const QByteArray& file, FieldImport& book) {
    constexpr qsizetype kShortestSight = 40;
    constexpr double kNotMeasured = -1;
    book.EachLine(file, [&](QStringView line) {
        if (line.trimmed().size() < 3) return;
        // The length alone tells a sight from a station, and it is taken untrimmed, so blanks
        // count. Shorter lines begin a station.
        if (line.size() >= kShortestSight) {
            const Record record = Record::Words(line);
            if (record[1] == u"0" || !book.NeedStation()) return;
            Values sight = Read(book, record, "ndsvtk");
            TargetReading& reading = sight.reading;
            // Emptied values count as not measured, where -1 would be taken for a reading.
            for (auto* value : {&reading.direction, &reading.distance, &reading.targetHeight})
                if (*value == kNotMeasured) value->reset();
            return Take(book, Role::Sight, std::move(sight));
        }
        ImportedStation& station = book.Begin(Plain(Next(line, u" ")));
        const Record rest = Record::Words(line);
        const bool isForGeonet = IsOneOf(rest[1], u"41 42 43");
        // For "5 43 1.6" the number 5 is already cut off, so rest[1] is "43" and rest[2] is "1.6":
        // both flags are set and the instrument is at 1.6. With 41 only the first flag is set,
        // with 42 neither.
        station.hasHorizontalDistances = isForGeonet && rest[1] != u"42";
        station.hasHeightDifferences = rest[1] == u"43";
        if (!isForGeonet) Next(line, u"h");
        station.instrumentHeight = book.Length(isForGeonet ? rest[2] : Next(line, u" "));
    });
}

void ParseStaNawPikFile(const QByteArray& file, FieldImport& book) {
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
        if (record[1] == u"STA") Take(book, Role::Station, Read(book, record, "*ni"));
        if (!IsOneOf(record[1], u"NAW PIK") || record.Count() < 2 || !book.NeedStation()) return;
        Values sight = Read(book, record, "*ntdvs");
        // The pattern ends at the sixth word, so the code is whatever follows, joined without
        // blanks: "a" and "b" become "ab".
        for (int i = 7; i <= record.Count(); ++i) sight.code += record[i];
        Take(book, record[1] == u"NAW" ? Role::Reference : Role::Sight, std::move(sight));
    });
}

void ParseTchFile(const QByteArray& file, FieldImport& book) {
    std::optional<bool> isPavex;  // by its first line that holds anything
    // A temporary FieldImport takes this first pass, so that it leaves no trace in `book`. The
    // 1024 bytes need only reach the first line that isn't blank.
    FieldImport().EachLine(file.left(1024), [&](QStringView line) {
        // Once set, the answer isn't changed by later lines. If only blank lines were seen it
        // stays unset, and the file goes to ParseStaNawPikFile.
        if (!isPavex && !line.trimmed().isEmpty()) isPavex = line.contains(u"TCH");
    });
    (isPavex == true ? ParsePavexWorkaboutFile : ParseStaNawPikFile)(file, book);
}

}  // namespace fieldor
