// DC1, FC1 and AUX, ATS, and the export of PowerTopoCE.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/pentax/Pentax.h"

namespace fieldor {

using namespace raw;

namespace {

struct PentaxTags {
    QStringView station, target;
};
constexpr PentaxTags kDc1Tags{u"STA", u"PPT"}, kFc1Tags{u"STS", u"PPD"};

void ReadValueOfSight(FieldImport& book, ImportedSight& sight, QStringView tag, const QString& value) {
    TargetReading& reading = sight.reading;
    if (tag == u"PPC") sight.code = value;
    if (tag == u"RTH") reading.direction = book.Number(value);
    if (IsOneOf(tag, u"PPH PFH")) reading.targetHeight = book.Length(value);
    if (IsOneOf(tag, u"RTD R1D R2D AVS RHD")) {
        reading.distance = book.Length(value);
        reading.isHorizontal = tag == u"RHD";
    }
    if (IsOneOf(tag, u"RTV RVD")) {
        reading.vertical = book.Number(value);
        reading.isHeightDifference = tag == u"RVD";
    }
}

void ParsePentaxDc1File(const QByteArray& file, FieldImport& book, const PentaxTags& tags, int leadingDigits = 0) {
    bool endsWithChecksum = false;
    book.EachLine(file, [&](QStringView line) {
        for (int i = 0; i < leadingDigits && QChar(First(line)).isDigit(); ++i) line = line.sliced(1);
        const QString tag = Plain(Next(line, u"*:"));
        const QString value = Plain(endsWithChecksum && !line.isEmpty() ? line.chopped(1) : line);
        if (tag == u"ENQ") endsWithChecksum |= value != u"DC1";
        if (tag == tags.station && !value.isEmpty()) book.Begin(NormalizePointNumber(value));
        if (tag == tags.target) book.Add({.nr = NormalizePointNumber(value)});
        if (tag == u"INH") book.InstrumentIsAt(book.Length(value));
        if (ImportedSight* sight = book.LastSight()) ReadValueOfSight(book, *sight, tag, value);
    });
}

}  // namespace

void ParsePentaxDc1FileStaTags(const QByteArray& file, FieldImport& book) { ParsePentaxDc1File(file, book, kDc1Tags); }

void ParsePentaxDc1FileStsTags(const QByteArray& file, FieldImport& book) { ParsePentaxDc1File(file, book, kFc1Tags); }

void ParsePentaxAuxFile(const QByteArray& file, FieldImport& book) { ParsePentaxDc1File(file, book, kFc1Tags, 6); }

void ParsePentaxAtsFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {{u"S", Role::Station, "*ni"}, {u"M", Role::Sight, "*ndsvt"}};
    book.EachLine(file, [&](QStringView line) {
        if (!line.contains(u"MEASURE DATA FILE"))
            Layouts{kRecords}.Take(book, line.left(1), Record::Split(line, u" \t"));
    });
}

void ParsePowerTopoExportFile(const QByteArray& file, FieldImport& book) {
    QString station;
    book.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty()) return;
        const Record record = Record::Split(line, u" \t");
        if (record.Text(1) != station) Take(book, Role::Station, Read(book, record, "ni"));
        station = record.Text(1);
        if (book.NeedStation()) Take(book, Role::Sight, Read(book, record, "**nkdvs**t"));
    });
}

}  // namespace fieldor
