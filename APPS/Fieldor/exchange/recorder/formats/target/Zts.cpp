// The name of a record ends with a blank, its fields with commas.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/target/Target.h"

namespace fieldor {

using namespace raw;

namespace {

// In degrees, from seconds or from 123.4'5".
std::optional<double> ParseHiTargetAngle(FieldImport& book, QStringView text) {
    // Without the sign of seconds the whole text is one number of seconds: 450000 gives 125
    // degrees.
    if (!text.contains(u'"')) return book.Number(text, 3600);
    QStringView rest = text.trimmed();
    // The sign is taken from the text, because the degrees of -0.30'00" read as 0 and would lose
    // it; the result is -0.5. The std::abs below keeps the sign from counting twice.
    const bool negative = rest.startsWith(u'-');
    const auto degrees = platform::ReadInt(Next(rest, u".")), minutes = platform::ReadInt(Next(rest, u"'"));
    const auto seconds = platform::ReadNumber(Next(rest, u"\""));
    // 60 is let through and carries over: 12.59'60" gives 13.
    const auto fits = [](double part) { return part >= 0 && part <= 60; };
    if (!degrees || !minutes || !seconds || !fits(*minutes) || !fits(*seconds))
        return book.Number(text);  // nothing, and the remark
    return (negative ? -1 : 1) * (std::abs(double(*degrees)) + *minutes / 60.0 + *seconds / 3600);
}

}  // namespace

void ParseHiTargetFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {{u"STA", Role::Station, "**n******i"},
                                          {u"SS", Role::Reference, "**ndvs***t"},
                                          {u"SD SA SC", Role::Sight, "**ndvs***t"}};
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Named(line, u" ", u",");
        Layouts{kRecords}.Take(book, record[1], record);
    });
}

// The target and its role are kept from line to line, since a line of readings names neither. Each
// such line adds a sight of its own, so several may follow one target.
void ParseHiTarget2File(const QByteArray& file, FieldImport& book) {
    book.AnglesAreIn(AngleUnit::Degrees);
    Values target;
    bool isReference = false;
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Named(line, u" ", u",");
        const QString name = record.Text(1);
        if (IsOneOf(name, u"STA STN")) {
            Take(book, Role::Station, Read(book, record, "*ni"));
            // Until a target is named, a line of coordinates belongs to the station, so its number
            // stands in for the target's.
            target.nr = record.Text(2);
            isReference = false;
        }
        if (IsOneOf(name, u"BS SS SC SA")) {
            // The whole target is replaced, so a line without a height does not inherit that of
            // the target before.
            target = Read(book, record, "*nt");
            isReference = name == u"BS";
        }
        if (IsOneOf(name, u"NEZ XYZ .NEZ")) book.AddPoint(target.nr, {}, Read(book, record, "*xyh").position);
        if (!IsOneOf(name, u"HV HVD SD")) return;
        // The readings stand in the order direction, vertical angle, distance; the number and the
        // target height come from the remembered line.
        book.Add({.nr = target.nr,
                  .reading = {.direction = ParseHiTargetAngle(book, record[2]),
                              .distance = book.Length(record[4]),
                              .vertical = ParseHiTargetAngle(book, record[3]),
                              .targetHeight = target.reading.targetHeight},
                  .isReference = isReference});
    });
}

}  // namespace fieldor
