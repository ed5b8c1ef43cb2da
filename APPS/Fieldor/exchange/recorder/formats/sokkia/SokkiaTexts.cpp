// The RAW files of the SET 4 and 5, and those of the recorder Toposet.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/sokkia/Sokkia.h"

namespace fieldor {

using namespace raw;

namespace {

// Its code ends with a blank too.
Record SplitPxt(QStringView line) {
    // The fourth field, where the code stands, ends at a comma or a blank, all the others at a
    // comma only. An empty line gives an empty record.
    Record record;
    while (!line.isEmpty()) record.Append(Next(line, record.Count() == 3 ? u", " : u","));
    return record;
}

}  // namespace

// Lines named A are passed over and M is a station; in any other line the first field is itself
// the number of the point sighted. The place of a letter in the layout is the field it reads:
// "n**kt*svd" takes the number from field 1, the code from 4 and the target height from 5.
void ParseSokkiaRawFile(const QByteArray& file, FieldImport& book) {
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u",");
        const QString name = record.Text(1);
        if (name == u"A") return;
        const bool isStation = name == u"M";
        if (!isStation && record.Count() < 2) return book.UnknownRecord(line);
        Values values = Read(book, record, isStation ? "**nki**xyh" : "n**kt*svd");
        if (values.code == u"?") values.code.clear();  // none was typed
        if (!isStation) values.nr = NormalizePointNumber(values.nr);
        Take(book, isStation ? Role::Station : Role::Sight, std::move(values));
    });
}

void ParseToposetPxtFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {{u"31", Role::Sight, "***kn*****sdvt"}, {u"61", Role::Point, "***knxyh"}};
    // Set by a record 61 and cleared by any other line that is not blank, so a record 10 opens a
    // station only directly behind a 61: a 61 with 101 in field 5, then a 10, begins station 101.
    std::optional<QString> pointBefore;  // a station is on the point of the line before it
    book.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty()) return;
        const Record record = SplitPxt(line);
        const auto kind = platform::ReadInt(record[2]);
        if (kind == 10 && pointBefore) book.Begin(*pointBefore).instrumentHeight = book.Length(record[5]);
        if (kind == 10 && !pointBefore) book.Remark(QStringLiteral("stanowisko bez rekordu współrzędnych pominięto"));
        Layouts{kRecords, EarlySights::Dropped}.TakeNumbered(book, record, 2);
        pointBefore = kind == 61 ? std::optional(record.Text(5)) : std::nullopt;
    });
}

void ParseToposetSdr1File(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {
        {u"2", Role::StationAndPoint, "*nxyhi"}, {u"4", Role::Reference, "*ndvst"}, {u"5", Role::Sight, "*ndvst"}};
    book.AnglesAreIn(AngleUnit::Degrees);
    book.EachLine(file, [&](QStringView line) {
        const Record written = Record::Words(line);
        // The record is built again with the normalised number as its second field, because the
        // layouts take the number from the record. A line of one word never reaches that field.
        const QString nr = NormalizePointNumber(written.Text(2));
        Record record;
        for (int i = 1; i <= written.Count(); ++i) record.Append(i == 2 ? QStringView(nr) : written[i]);
        Layouts{kRecords, EarlySights::Dropped}.TakeNumbered(book, record, 1);
    });
}

}  // namespace fieldor
