// Recorders and pocket computers with a record in each line, the 3Ta5, and satellite receivers.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/programs/Programs.h"

namespace fieldor {

using namespace raw;

namespace {

constexpr Scales kAlphacordScales{.angles = 10000, .distances = 1000};

// Up to the line "EOF".
void EachAlphacordRecord(const QByteArray& file, FieldImport& import, const std::function<void(const Record&)>& read) {
    bool ended = false;
    import.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
    ended |= record[1] == u"EOF";
    if (!ended) read(record);
});
}  // namespace

void ReadUom3Record(FieldImport& import, const Record& record) {
    const QString type = record.Text(1);
    if (type.startsWith(u'0')) return Take(import, Role::Station, Read(import, record, "*nk***i"));
    if (type.startsWith(u"21")) return Take(import, Role::Point, Read(import, record, "*nkxyh"));
    if (type.startsWith(u'2')) return Take(import, Role::Sight, Read(import, record, "*nksdvt", {.angles = 10000}));
    ImportedStation* station = import.Station();
    if (!type.startsWith(u'1') || !station) return;
    const RecordedPosition position = Read(import, record, "***xyh").position;
    std::tie(station->X, station->Y, station->H) = std::tie(position.X, position.Y, position.H);
}

// Of the characters between "$" and "*". A sentence needn't have one.
bool HasWrongChecksum(QStringView sentence) {
    const QStringView checked = Before(sentence.sliced(1), u'*');
    const QStringView written = From(sentence, checked.size() + 2).trimmed();
    int sum = 0;
    for (const QChar c : checked) sum ^= c.unicode();
    return !written.isEmpty() && written.toInt(nullptr, 16) != sum;
}

std::optional<double> NmeaAngle(FieldImport& import, const Record& record, int field, char16_t negative) {
    const auto angle = import.Number(record[field], 100);
    return angle && First(record[field + 1].trimmed()) == negative ? -*angle : angle;
}

}  // namespace fieldor

void ParseTachTextFile(const QByteArray& file, FieldImport& import) {
    static constexpr Layout kRecords[] = {{u"10", Role::Station, "***ni"},
                                          {u"11", Role::Reference, "***n*********sdvt"},
                                          {u"31", Role::Sight, "***n*****sdvt"},
                                          {u"61", Role::Point, "***nxyh*k"}};
    import.EachLine(file, [&](QStringView line) {
        Layouts{kRecords, EarlySights::Dropped}.TakeNumbered(import, Record::Split(Plain(line), u","), 2);
});
}

void ParseImpexgeoFile(const QByteArray& file, FieldImport& import) {
    static constexpr Layout kRecords[] = {
        {u"2", Role::StationAndPoint, "*nxyhik"}, {u"4", Role::Reference, "*ndvstk"}, {u"5", Role::Sight, "*ndvstk"}};
    import.EachLine(file, [&](QStringView line) {
        Layouts{kRecords, EarlySights::Dropped}.TakeNumbered(import, Record::Words(line), 1);
});
}

void ParseTachFile(const QByteArray& file, FieldImport& import) {
    std::optional<double> targetHeight;
    import.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
    const QChar kind = QChar(First(record[1])).toUpper();
    const QString nr = From(record[1], kind.isDigit() ? 0 : 1).toString();
    if (kind == u'S') {
        import.Begin(nr).instrumentHeight = import.Length(record[3]);
        targetHeight = import.Length(record[4]);
    }
    if ((kind != u'C' && !kind.isDigit()) || !import.NeedStation()) return;
    TargetReading reading = Read(import, record, "*svd").reading;
    reading.targetHeight = targetHeight;
    import.Add({.nr = nr, .reading = reading, .isReference = kind == u'C'});
});
}

void ParseSharpFile(const QByteArray& file, FieldImport& import) {
    std::optional<double> targetHeight;
    import.EachLine(file, [&](QStringView line) {
        if (line.size() < 3) return;
    const Record record = Record::Split(line.sliced(2), u"\t ");
    const char16_t kind = First(line);
    if (kind == u'S') import.Begin(record.Text(1));
    if (kind == u'I' && import.Station()) import.Station()->instrumentHeight = import.Length(record[1]);
    if (kind == u'Z') targetHeight = import.Length(record[1]);
    if (kind == u'X') Take(import, Role::Point, Read(import, record, "nxyh"));
    if (!IsOneOf(line.left(1), u"N F O") || !import.NeedStation()) return;
    Values sight = Read(import, record, "ndvs");
    sight.reading.targetHeight = targetHeight;
    Take(import, kind == u'N' ? Role::Sight : Role::Reference, std::move(sight));
});
}

void ParseAlphacordFile(const QByteArray& file, FieldImport& import) {
    static constexpr Layout kRecords[] = {{u"2", Role::Station, "*ni"}, {u"3", Role::Sight, "*ntkdvs"}};
    EachAlphacordRecord(file, import, [&](const Record& record) {
        Layouts{.rows = kRecords, .scales = kAlphacordScales}.TakeNumbered(import, record, 1);
    });
}

void ParseAlphacord128File(const QByteArray& file, FieldImport& import) {
    constexpr qsizetype kDigitsOfDirection = 7;  // a shorter word before them is a code
    static constexpr Layout kPlain[] = {
        {u"1", Role::Station, "*ni"}, {u"3", Role::Reference, "*ndvst"}, {u"4", Role::Sight, "*ndvst"}};
    static constexpr Layout kCoded[] = {
        {u"1", Role::Station, "*ni"}, {u"3", Role::Reference, "*nkdvst"}, {u"4", Role::Sight, "*nkdvst"}};
    EachAlphacordRecord(file, import, [&](const Record& record) {
        Layouts{.rows = record[3].size() < kDigitsOfDirection ? kCoded : kPlain, .scales = kAlphacordScales}
            .TakeNumbered(import, record, 1);
    });
}

// Records have no line ends: the lines of remarks count records.
void ParseUom3File(const QByteArray& file, FieldImport& import) {
    constexpr int kFieldSize = 12, kRecordSize = 7 * kFieldSize;
    const QString text = platform::Decode(file).replace(QChar(0), u' ').replace(QChar(0x1A), u' ');
    for (QStringView rest = text; !rest.trimmed().isEmpty(); rest = From(rest, kRecordSize)) {
        ++import.line;
        Record record;
        for (int from = 1; from < kRecordSize && from + kFieldSize - 1 <= rest.size(); from += kFieldSize)
            record.Append(Cut(rest, {from, kFieldSize}));
        if (rest.size() < kRecordSize) import.Remark(QStringLiteral("ostatni rekord jest ucięty"));
        ReadUom3Record(import, record);
    }
}

void ParseNmeaFile(const QByteArray& file, FieldImport& import) {
    static int lastNumber = 0;
    import.EachLine(file, [&](QStringView line) {
        const QStringView type = Cut(line, {4, 3});
    if (!line.startsWith(u'$') || (type != u"GGA" && type != u"GLL")) return;
    if (HasWrongChecksum(line)) return import.Remark(QStringLiteral("błędna suma kontrolna"));
    const Record record = Record::Split(line, u",");
    const int first = type == u"GGA" ? 3 : 2;
    const auto latitude = NmeaAngle(import, record, first, u'S'),
               longitude = NmeaAngle(import, record, first + 2, u'W');
    if (!latitude || !longitude || record[first + 3].isEmpty()) return import.Remark(QStringLiteral("brak pozycji"));
    import.AddPoint(QStringLiteral("GPS%1").arg(++lastNumber), {}, {latitude, longitude});
});
import.pointsMessage =
    QStringLiteral("%d punktów dopisano do bazy, ostatni dopisany to GPS") + QString::number(lastNumber);
}

}  // namespace fieldor
