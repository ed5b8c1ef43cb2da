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

void ReadValueOfSight(FieldImport& import, ImportedSight& sight, QStringView tag, const QString& value) {
    TargetReading& reading = sight.reading;
    if (tag == u"PPC") sight.code = value;
    if (tag == u"RTH") reading.direction = import.Number(value);
    if (IsOneOf(tag, u"PPH PFH")) reading.targetHeight = import.Length(value);
    if (IsOneOf(tag, u"RTD R1D R2D AVS RHD")) {
        reading.distance = import.Length(value);
        reading.isHorizontal = tag == u"RHD";
    }
    if (IsOneOf(tag, u"RTV RVD")) {
        reading.vertical = import.Number(value);
        reading.isHeightDifference = tag == u"RVD";
    }
}

void ParsePentaxDc1File(const QByteArray& file, FieldImport& import, const PentaxTags& tags, int leadingDigits = 0) {
    bool endsWithChecksum = false;
    import.EachLine(file, [&](QStringView line) {
        for (int i = 0;
    i < leadingDigits&& QChar(First(line)).isDigit(); ++i) line = line.sliced(1);
    const QString tag = Plain(Next(line, u"*:"));
    const QString value = Plain(endsWithChecksum && !line.isEmpty() ? line.chopped(1) : line);
    if (tag == u"ENQ") endsWithChecksum |= value != u"DC1";
    if (tag == tags.station && !value.isEmpty()) import.Begin(NormalizePointNumber(value));
    if (tag == tags.target) import.Add({.nr = NormalizePointNumber(value)});
    if (tag == u"INH" && import.Station()) import.Station()->instrumentHeight = import.Length(value);
    if (ImportedSight* sight = import.LastSight()) ReadValueOfSight(import, *sight, tag, value);
});
}  // namespace

}  // namespace fieldor

void ParsePentaxDc1FileStaTags(const QByteArray& file, FieldImport& import) {
    ParsePentaxDc1File(file, import, kDc1Tags);
}

void ParsePentaxDc1FileStsTags(const QByteArray& file, FieldImport& import) {
    ParsePentaxDc1File(file, import, kFc1Tags);
}

void ParsePentaxAuxFile(const QByteArray& file, FieldImport& import) { ParsePentaxDc1File(file, import, kFc1Tags, 6); }

void ParsePentaxAtsFile(const QByteArray& file, FieldImport& import) {
    static constexpr Layout kRecords[] = {{u"S", Role::Station, "*ni"}, {u"M", Role::Sight, "*ndsvt"}};
    import.EachLine(file, [&](QStringView line) {
        if (!line.contains(u"MEASURE DATA FILE")) Layouts{kRecords}.Take(import, line.left(1), Record::Split(line, u" \t"));
});
}

void ParsePowerTopoExportFile(const QByteArray& file, FieldImport& import) {
    QString station;
    import.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty()) return;
    const Record record = Record::Split(line, u" \t");
    if (record.Text(1) != station) Take(import, Role::Station, Read(import, record, "ni"));
    station = record.Text(1);
    if (import.NeedStation()) Take(import, Role::Sight, Read(import, record, "**nkdvs**t"));
});
}

}  // namespace fieldor
