// What programs for computing export.
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/pavex/Pavex.h"
#include "APPS/Fieldor/exchange/recorder/formats/programs/Programs.h"

namespace fieldor {

using namespace raw;

namespace {

void ReadKeyOfStation(FieldImport& import, ImportedStation& station, QStringView key, QStringView value) {
    if (key == u"i") station.instrumentHeight = import.Length(value);
    if (key == u"D_zred") station.hasHorizontalDistances = import.Number(value) == 1;
    if (key == u"DH") station.hasHeightDifferences = import.Number(value) == 0;
}

void ReadKeyOfSight(FieldImport& import, ImportedSight& sight, int key, QStringView value) {
    if (key == 2) sight.code = Plain(value);
    if (key == 3) sight.reading.direction = import.Number(value);
    if (key == 4) sight.reading.distance = import.Length(value);
    if (key == 5) sight.reading.vertical = import.Number(value);
    if (key == 6) sight.reading.targetHeight = import.Length(value);
}

// The name of the record, a number, a label, the code up to the first letter of the next label, then labels and values.
Record SplitFrt(QStringView line, QStringView afterCode) {
    Record record;
    while (!line.isEmpty()) record.Append(Next(line, record.Count() == 3 ? afterCode : u" "));
    return record;
}

}  // namespace

void ParseFieldExportFile(const QByteArray& file, FieldImport& import) {
    import.EachLine(file, [&](QStringView line) {
        if (!line.contains(u'=')) return;
    const QStringView key = Next(line, u"="), value = line;
    const auto number = platform::ReadInt(key);
    if (key == u"ST") import.Begin(Plain(value));
    if (number == 1) import.Add({.nr = PktNrOf(value)});
    if (!number && import.Station()) ReadKeyOfStation(import, *import.Station(), key, value);
    if (number && import.LastSight()) ReadKeyOfSight(import, *import.LastSight(), *number, value);
});
}  // namespace fieldor

void ParseFrtExportFile(const QByteArray& file, FieldImport& import) {
    constexpr double kNoZenith = 99;
    import.EachLine(file, [&](QStringView line) {
        const QStringView name = Before(line.trimmed(), u' ');
    if (name == u"NrSta") Take(import, Role::Station, Read(import, SplitFrt(line, u"h"), "*n*k*i"));
    if (name != u"NrPkt" || !import.NeedStation()) return;
    Values sight = Read(import, SplitFrt(line, u"H"), "*n*k*d*v*s*t");
    if (sight.reading.vertical == kNoZenith) sight.reading.targetHeight.reset();
    Take(import, Role::Sight, std::move(sight));
});
}

void ParseGeonetExportFile(const QByteArray& file, FieldImport& import) {
    constexpr qsizetype kShortestSight = 40;
    import.EachLine(file, [&](QStringView line) {
        if (line.trimmed().size() < 3) return;
    if (line.size() >= kShortestSight) {
        const Record record = Record::Words(line);
        if (record[1] != u"0" && import.NeedStation()) Take(import, Role::Sight, Read(import, record, "ndsvtk"));
        return;
    }
    ImportedStation& station = import.Begin(Plain(Next(line, u" ")));
    Next(line, u"h");
    station.instrumentHeight = import.Length(Next(line, u" "));
});
}

void ParseStaNawPikFile(const QByteArray& file, FieldImport& import) {
    import.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
    if (record[1] == u"STA") Take(import, Role::Station, Read(import, record, "*ni"));
    if (!IsOneOf(record[1], u"NAW PIK") || record.Count() < 2 || !import.NeedStation()) return;
    Values sight = Read(import, record, "*ntdvs");
    for (int i = 7; i <= record.Count(); ++i) sight.code += record[i];
    Take(import, record[1] == u"NAW" ? Role::Reference : Role::Sight, std::move(sight));
});
}

void ParseTchFile(const QByteArray& file, FieldImport& import) {
    std::optional<bool> isPavex;  // by its first line that holds anything
    FieldImport().EachLine(file.left(1024), [&](QStringView line) {
        if (!isPavex && !line.trimmed().isEmpty()) isPavex = line.contains(u"TCH");
    });
    (isPavex == true ? ParsePavexWorkaboutFile : ParseStaNawPikFile)(file, import);
}

}  // namespace fieldor
