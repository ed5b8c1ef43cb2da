#include "APPS/Fieldor/exchange/recorder/formats/Records.h"

#include "APPS/Fieldor/levelling/PreciseBook.h"

namespace fieldor::raw {
namespace {

bool IsBlank(QChar c) { return c == u' ' || c == u'\t'; }

bool IsAmong(QChar c, QStringView set) { return std::find(set.begin(), set.end(), c) != set.end(); }

void SkipSpaces(QStringView& text) {
    while (First(text) == u' ') text = text.sliced(1);
}

void BeginStation(FieldImport& book, const Values& values) {
    book.Begin(values.nr);
    book.InstrumentIsAt(values.instrumentHeight);
    book.PlaceStation(values.position);
}

}  // namespace

QString Plain(QStringView text) {
    text = text.trimmed();
    QString plain = text.toString();
    return std::any_of(text.begin(), text.end(), IsBlank) ? plain.removeIf(IsBlank) : plain;
}

bool IsOneOf(QStringView word, QStringView words) {
    while (!words.isEmpty())
        if (Next(words, u" ") == word) return true;
    return false;
}

QStringView Next(QStringView& rest, QStringView delimiters) {
    if (IsAmong(u' ', delimiters)) SkipSpaces(rest);
    const auto end = std::find_if(rest.begin(), rest.end(), [&](QChar c) { return IsAmong(c, delimiters); });
    const QStringView token = rest.left(end - rest.begin());
    const bool endsWithSpace = end != rest.end() && *end == u' ';
    rest = From(rest, token.size() + 1);
    if (endsWithSpace) {
        SkipSpaces(rest);
        if (!rest.isEmpty() && IsAmong(rest[0], delimiters)) rest = rest.sliced(1);
    }
    return token;
}

Record Record::Split(QStringView line, QStringView delimiters) { return Named(line, delimiters, delimiters); }

Record Record::Named(QStringView line, QStringView afterName, QStringView delimiters) {
    Record record;
    if (!line.isEmpty()) record.Append(Next(line, afterName));
    while (!line.isEmpty()) record.Append(Next(line, delimiters));
    return record;
}

Record Record::Words(QStringView line) {
    Record record;
    for (auto at = line.begin(); (at = std::find_if_not(at, line.end(), IsBlank)) != line.end();) {
        const auto end = std::find_if(at, line.end(), IsBlank);
        record.Append(QStringView(at, end));
        at = end;
    }
    return record;
}

Record Record::InColumns(QStringView line, std::initializer_list<Span> spans) {
    Record record;
    for (const Span span : spans) record.Append(Cut(line, span));
    return record;
}

Values Read(FieldImport& book, const Record& record, std::string_view letters, const Scales& scales) {
    Values values;
    std::optional<double> first, second, H;
    for (int i = 1; i <= int(letters.size()); ++i) {
        const QStringView field = record[i];
        // clang-format off
        switch (letters[size_t(i - 1)]) {
            case 'n': values.nr = Plain(field); break;
            case 'k': values.code = Plain(field); break;
            case 'i': values.instrumentHeight = book.Length(field, scales.heights); break;
            case 't': values.reading.targetHeight = book.Length(field, scales.heights); break;
            case 'd': values.reading.direction = book.Number(field, scales.angles); break;
            case 's': values.reading.distance = book.Length(field, scales.distances); break;
            case 'v': values.reading.vertical = book.Number(field, scales.angles); break;
            case 'x': first = book.Length(field, scales.coordinates); break;
            case 'y': second = book.Length(field, scales.coordinates); break;
            case 'h': H = book.Length(field, scales.coordinates); break;
        }
        // clang-format on
    }
    values.position = book.Position(first, second, H);
    return values;
}

void Take(FieldImport& book, Role role, Values values) {
    switch (role) {
        case Role::Station:
            BeginStation(book, values);
            book.Station()->code = values.code;
            return;
        case Role::StationAndPoint:
            BeginStation(book, values);
            [[fallthrough]];
        case Role::Point:
            return book.AddPoint(values.nr, values.code, values.position);
        case Role::Sight:
        case Role::Reference:
            book.Add({.nr = std::move(values.nr),
                      .code = std::move(values.code),
                      .reading = values.reading,
                      .isReference = role == Role::Reference});
    }
}

void Layouts::Take(FieldImport& book, QStringView kind, const Record& record) const {
    kind = kind.trimmed();
    const auto layout = std::ranges::find_if(rows, [&](const Layout& row) { return IsOneOf(kind, row.kinds); });
    if (layout == rows.end()) return;
    const bool isSight = layout->role == Role::Sight || layout->role == Role::Reference;
    if (isSight && early == EarlySights::Dropped && !book.NeedStation()) return;
    raw::Take(book, layout->role, Read(book, record, layout->letters, scales));
}

void Layouts::TakeNumbered(FieldImport& book, const Record& record, int kindField) const {
    if (const auto kind = platform::ReadInt(record[kindField])) return Take(book, QString::number(*kind), record);
    book.UnknownRecord(record[kindField].isEmpty() ? record[1] : record[kindField]);
}

void ReadUnitLetters(FieldImport& book, QStringView lengths, QStringView angles) {
    book.LengthsAreIn(First(lengths.trimmed()) == u'F' ? LengthUnit::Foot : LengthUnit::Metre);
    ReadAngleLetter(book, QChar(First(angles.trimmed())).toLower());
}

void ReadAngleLetter(FieldImport& book, QChar letter) {
    if (letter == u'd') book.AnglesAreIn(AngleUnit::Dms);
    if (letter == u'g') book.AnglesAreIn(AngleUnit::Gon);
    if (letter == u'm') book.AnglesAreInMils();
}

LevelLines::LevelLines(FieldImport& book) : fBook(book) { book.lastMessage = kLevelsImported.toString(); }

ImportedLevelLine& LevelLines::Begin(const QString& start) {
    fIsOpen = true;
    return fBook.levelLines.emplace_back(ImportedLevelLine{.start = start});
}

ImportedLevelLine& LevelLines::Current(const QString& start) {
    return fIsOpen ? fBook.levelLines.back() : Begin(start);
}

std::optional<double> LevelLines::Units(QStringView metres, coded_book::Resolution resolution) {
    const auto reading = fBook.Length(metres);
    return reading ? std::optional(*reading * *UnitsPerMetre(int(resolution))) : std::nullopt;
}

}  // namespace fieldor::raw
