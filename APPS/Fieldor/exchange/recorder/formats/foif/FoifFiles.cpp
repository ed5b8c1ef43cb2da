// Most of these write their values as whole numbers of small units.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/foif/Foif.h"

namespace fieldor {

using namespace raw;

namespace {

// Two tables are tried on each line: the shared one knows A, B and C, the caller's knows D and E.
// As no letter stands in both, a line is taken at most once. The star in a row's letters passes
// over the first field, which holds the record's letter.
void ParseLetterRecords(const QByteArray& file, FieldImport& book, const Layouts& sights) {
    static constexpr Layout kCommon[] = {
        {u"A", Role::Point, "*nxyh"}, {u"B", Role::Point, "*nkxyh"}, {u"C", Role::Station, "*nkxyhi"}};
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Named(line, u" ,", u",");
        // Only the first character of the field chooses the row, so a field such as "D1" is read
        // like "D".
        const QStringView letter = record[1].trimmed().left(1);
        Layouts{kCommon}.Take(book, letter, record);
        sights.Take(book, letter, record);
    });
}

// A target and its readings come in separate records. SS, FS, BS or BKB names the target and
// stores it in fTarget and fRole; the HV, SD or HD that follows spends them. The records must
// therefore be read in the order of the file.
class FoifNamedParser {
public:
    FoifNamedParser(FieldImport& book, double heights, double heightDifferences)
        : fBook(book), fScales{10000, 1000, heights, 1000}, fHeightDifferences(heightDifferences) {}

    void Parse(const QByteArray& file) {
        fBook.EachLine(file, [this](QStringView line) { ReadRecord(Record::Named(line, u" ", u",")); });
    }

private:
    void ReadRecord(const Record& record) {
        const QStringView name = record[1];
        const auto read = [&](std::string_view letters) { return Read(fBook, record, letters, fScales); };
        if (name == u"UNITS") ReadUnitLetters(fBook, record[2], record[3]);
        // A target that was named but not yet measured is forgotten here, with its height, so
        // nothing of it reaches the new station.
        if (name == u"STN") {
            Take(fBook, Role::Station, read("*nik"));
            fTarget = {};
            fRole = Role::Sight;
        }
        // fTarget is replaced as a whole. BKB gives just a number, so after it neither a code nor
        // an earlier target height is left.
        if (IsOneOf(name, u"SS FS BS BKB")) {
            fTarget = read(name == u"BKB" ? "*n" : "*ntk");
            fRole = name.startsWith(u'B') ? Role::Reference : Role::Sight;
            fBook.NamesTarget(fTarget.nr, fTarget.code);
        }
        if (name == u"HV") AddSight(read("*dv"));
        if (name == u"SD") AddSight(read("*dvs"));
        if (name == u"XYZ") fBook.AddPosition(read("*xyh").position);
        if (name == u"HD") {
            Values values = read("*ds");
            // The height difference is read apart from the others because its divisor isn't in
            // fScales: "12345" is 1.2345 m with 10000 and 12.345 m with 1000.
            values.reading.vertical = fBook.Length(record[4], fHeightDifferences);
            values.reading.isHorizontal = values.reading.isHeightDifference = true;
            AddSight(values);
        }
    }

    // The target's height stays for the next one.
    void AddSight(Values values) {
        // Number, code and role go to the first sight after the target's record. A second HV for
        // the same target comes without a number and as a plain sight.
        values.nr = std::exchange(fTarget.nr, {});
        values.code = std::exchange(fTarget.code, {});
        values.reading.targetHeight = fTarget.reading.targetHeight;
        Take(fBook, std::exchange(fRole, Role::Sight), std::move(values));
    }

    FieldImport& fBook;
    const Scales fScales;
    const double fHeightDifferences;
    Values fTarget;
    Role fRole = Role::Sight;  // of the target
};

}  // namespace

void ParseFoifFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kSights[] = {{u"D", Role::Sight, "*nvdt"}, {u"E", Role::Sight, "*nvdts"}};
    // Angles are whole numbers with four decimals: "1234567" is read as 123.4567.
    ParseLetterRecords(file, book, {.rows = kSights, .scales = {.angles = 10000}});
}

void ParseFoifOldFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kSights[] = {{u"D", Role::Sight, "*nkvdt"}, {u"E", Role::Sight, "*nkvdts"}};
    ParseLetterRecords(file, book, {kSights});
}

void ParseFoifStnFile(const QByteArray& file, FieldImport& book) { FoifNamedParser(book, 1, 10000).Parse(file); }

void ParseFoifExchangeFile(const QByteArray& file, FieldImport& book) { FoifNamedParser(book, 1000, 1000).Parse(file); }

void ParseFoifPointsFile(const QByteArray& file, FieldImport& book) {
    book.pointsMessage = QStringLiteral("Wczytano %1");
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Named(line, u" ,", u",");
        // The units must be read before the next check, which leaves at every UNITS record.
        if (record[1] == u"UNITS") ReadUnitLetters(book, record[2], record[3]);
        if (line.trimmed().isEmpty() || IsOneOf(record[1], u"JOB NAME INST UNITS SCALE ATMOS")) return;
        // There is no star in the letters, as the first field is already the point's number.
        // "1234567" gives a coordinate of 1234.567.
        Take(book, Role::Point, Read(book, record, "nxyhk", {.coordinates = 1000}));
    });
}

void ParseFoifTxtFile(const QByteArray& file, FieldImport& book) {
    book.EachLine(file, [&](QStringView line) {
        if (line.trimmed().size() >= 3) Take(book, Role::Sight, Read(book, Record::Words(line), "ndvst"));
    });
}

}  // namespace fieldor
