// Recorders and pocket computers with a record in each line, the 3Ta5, and satellite receivers.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/programs/Programs.h"

namespace fieldor {

using namespace raw;

namespace {

// Reads formats whose records each name their own kind, in a field or in the first characters.
// Where a kind has a fixed list of fields, a table of Layout rows describes it and
// Layouts::TakeNumbered() does the work; the other parsers test the kind by hand. Some carry a
// value from one record to the next, such as the target height in ParseTachFile and
// ParseSharpFile, so records must be read in file order. The scales here serve both Alphacord
// parsers.
constexpr Scales kAlphacordScales{.angles = 10000, .distances = 1000};

// Up to the line "EOF".
void EachAlphacordRecord(const QByteArray& file, FieldImport& book, const std::function<void(const Record&)>& read) {
    bool ended = false;
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
        // Once set, `ended` stays set: the EOF record itself and all lines behind it are passed
        // over.
        ended |= record[1] == u"EOF";
        if (!ended) read(record);
    });
}

void ReadUom3Record(FieldImport& book, const Record& record) {
    const QString type = record.Text(1);
    if (type.startsWith(u'0')) return Take(book, Role::Station, Read(book, record, "*nk***i"));
    // Must be tested before the single '2' below, which would take these points for sights: "21"
    // is a point, "22" a sight.
    if (type.startsWith(u"21")) return Take(book, Role::Point, Read(book, record, "*nkxyh"));
    if (type.startsWith(u'2')) return Take(book, Role::Sight, Read(book, record, "*nksdvt", {.angles = 10000}));
    // Gives coordinates to a station and adds no sight or point.
    if (type.startsWith(u'1')) book.PlaceStation(Read(book, record, "***xyh").position);
}

// Of the characters between "$" and "*". A sentence needn't have one.
bool HasWrongChecksum(QStringView sentence) {
    const QStringView checked = Before(sentence.sliced(1), u'*');
    // The 2 skips the "$" and the "*": in "$GA*06" two characters are checked, and "06" is what
    // follows. 'G' is 0x47 and 'A' is 0x41, which combine to 6, so this sentence is right.
    const QStringView written = From(sentence, checked.size() + 2).trimmed();
    int sum = 0;
    for (const QChar c : checked) sum ^= c.unicode();
    // Text that is no hexadecimal number reads as 0, and so is wrong unless the sum is 0 as well.
    return !written.isEmpty() && written.toInt(nullptr, 16) != sum;
}

std::optional<double> NmeaAngle(FieldImport& book, const Record& record, int field, char16_t negative) {
    // The value holds degrees and minutes in one number, and 100 moves the point between them:
    // 5213.5 becomes 52.135. The hemisphere is in the next field.
    const auto angle = book.Number(record[field], 100);
    return angle && First(record[field + 1].trimmed()) == negative ? -*angle : angle;
}

}  // namespace

void ParseTachTextFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {{u"10", Role::Station, "***ni"},
                                          {u"11", Role::Reference, "***n*********sdvt"},
                                          {u"31", Role::Sight, "***n*****sdvt"},
                                          {u"61", Role::Point, "***nxyh*k"}};
    book.EachLine(file, [&](QStringView line) {
        // Plain() gives a temporary string that lives until the end of this statement, so the
        // record is split and used up within it.
        Layouts{kRecords, EarlySights::Dropped}.TakeNumbered(book, Record::Split(Plain(line), u","), 2);
    });
}

void ParseImpexgeoFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {
        {u"2", Role::StationAndPoint, "*nxyhik"}, {u"4", Role::Reference, "*ndvstk"}, {u"5", Role::Sight, "*ndvstk"}};
    book.EachLine(file, [&](QStringView line) {
        Layouts{kRecords, EarlySights::Dropped}.TakeNumbered(book, Record::Words(line), 1);
    });
}

void ParseTachFile(const QByteArray& file, FieldImport& book) {
    // Set by a station's record and given to each sight until the next station, as the sights have
    // no target height of their own.
    std::optional<double> targetHeight;
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
        const QChar kind = QChar(First(record[1])).toUpper();
        // The kind is written together with the number: "C12" gives "12", while a plain "12" has
        // no letter to skip and is a sight.
        const QString nr = From(record[1], kind.isDigit() ? 0 : 1).toString();
        if (kind == u'S') {
            book.Begin(nr).instrumentHeight = book.Length(record[3]);
            targetHeight = book.Length(record[4]);
        }
        // A station's record ends here too, as its kind is neither C nor a digit.
        if ((kind != u'C' && !kind.isDigit()) || !book.NeedStation()) return;
        TargetReading reading = Read(book, record, "*svd").reading;
        reading.targetHeight = targetHeight;
        book.Add({.nr = nr, .reading = reading, .isReference = kind == u'C'});
    });
}

void ParseSharpFile(const QByteArray& file, FieldImport& book) {
    std::optional<double> targetHeight;
    book.EachLine(file, [&](QStringView line) {
        // sliced(2) below needs at least two characters, and a third leaves something to read.
        if (line.size() < 3) return;
        const Record record = Record::Split(line.sliced(2), u"\t ");
        const char16_t kind = First(line);
        if (kind == u'S') book.Begin(record.Text(1));
        if (kind == u'I') book.InstrumentIsAt(book.Length(record[1]));
        // Holds for all sights that follow until another Z. A new station doesn't reset it.
        if (kind == u'Z') targetHeight = book.Length(record[1]);
        if (kind == u'X') Take(book, Role::Point, Read(book, record, "nxyh"));
        // The other kinds were dealt with above. N becomes a sight, F and O become references.
        if (!IsOneOf(line.left(1), u"N F O") || !book.NeedStation()) return;
        Values sight = Read(book, record, "ndvs");
        sight.reading.targetHeight = targetHeight;
        Take(book, kind == u'N' ? Role::Sight : Role::Reference, std::move(sight));
    });
}

void ParseAlphacordFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {{u"2", Role::Station, "*ni"}, {u"3", Role::Sight, "*ntkdvs"}};
    EachAlphacordRecord(file, book, [&](const Record& record) {
        Layouts{.rows = kRecords, .scales = kAlphacordScales}.TakeNumbered(book, record, 1);
    });
}

void ParseAlphacord128File(const QByteArray& file, FieldImport& book) {
    constexpr qsizetype kDigitsOfDirection = 7;  // a shorter word before them is a code
    static constexpr Layout kPlain[] = {
        {u"1", Role::Station, "*ni"}, {u"3", Role::Reference, "*ndvst"}, {u"4", Role::Sight, "*ndvst"}};
    static constexpr Layout kCoded[] = {
        {u"1", Role::Station, "*ni"}, {u"3", Role::Reference, "*nkdvst"}, {u"4", Role::Sight, "*nkdvst"}};
    EachAlphacordRecord(file, book, [&](const Record& record) {
        // In "3 12 45 1234567" the third word has two characters, so it is a code and the
        // direction comes fourth. In "3 12 1234567" it has seven and is the direction itself. For
        // a station the choice makes no difference, as both tables have the same row for it.
        Layouts{.rows = record[3].size() < kDigitsOfDirection ? kCoded : kPlain, .scales = kAlphacordScales}
            .TakeNumbered(book, record, 1);
    });
}

// Records have no line ends: the lines of remarks count records.
void ParseUom3File(const QByteArray& file, FieldImport& book) {
    constexpr int kFieldSize = 12, kRecordSize = 7 * kFieldSize;
    // With these characters turned into blanks, a file padded with them at its end stops the loop
    // below. `text` must outlive `rest`, which only points into it.
    const QString text = platform::Decode(file).replace(QChar(0), u' ').replace(QChar(0x1A), u' ');
    for (QStringView rest = text; !rest.trimmed().isEmpty(); rest = From(rest, kRecordSize)) {
        ++book.line;
        Record record;
        // Columns count from 1, and only whole fields are taken. Of 30 characters left, the fields
        // from 1 and 13 fit, while the one from 25 would end at 36. In a full record the last
        // begins at 73 and ends at 84.
        for (int from = 1; from < kRecordSize && from + kFieldSize - 1 <= rest.size(); from += kFieldSize)
            record.Append(Cut(rest, {from, kFieldSize}));
        // The record is still read, with the fields that are whole.
        if (rest.size() < kRecordSize) book.Remark(QStringLiteral("ostatni rekord jest ucięty"));
        ReadUom3Record(book, record);
    }
}

void ParseNmeaFile(const QByteArray& file, FieldImport& book) {
    static int lastNumber = 0;
    book.EachLine(file, [&](QStringView line) {
        // Columns 4 to 6 lie behind the "$" and the two letters for the kind of receiver: "$GPGGA"
        // gives "GGA".
        const QStringView type = Cut(line, {4, 3});
        if (!line.startsWith(u'$') || (type != u"GGA" && type != u"GLL")) return;
        if (HasWrongChecksum(line)) return book.Remark(QStringLiteral("błędna suma kontrolna"));
        const Record record = Record::Split(line, u",");
        // GGA has the time before the latitude, GLL has it after the longitude. Latitude, its
        // letter, longitude and its letter are thus fields 3 to 6 or 2 to 5, and the state is
        // field 7 in both.
        const int first = type == u"GGA" ? 3 : 2;
        const auto latitude = NmeaAngle(book, record, first, u'S'),
                   longitude = NmeaAngle(book, record, first + 2, u'W');
        const bool isStale = record[7].startsWith(type == u"GGA" ? u'0' : u'V');  // the receiver has lost its fix
        // The longitude's letter must be there too, since without it west would pass for east.
        if (!latitude || !longitude || record[first + 3].isEmpty() || isStale)
            return book.Remark(QStringLiteral("brak pozycji"));
        book.AddPoint(QStringLiteral("GPS%1").arg(++lastNumber), {}, {latitude, longitude});
    });
    // The "%1" is left to be filled in later. The number is appended because arg() would put it in
    // place of that "%1".
    book.pointsMessage = QStringLiteral("%1 dopisano do bazy, ostatni dopisany to GPS") + QString::number(lastNumber);
}

}  // namespace fieldor
