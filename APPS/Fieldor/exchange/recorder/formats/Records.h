#pragma once
#include <QVarLengthArray>
#include <span>
#include <string_view>

#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// What the parsers share: lines cut into fields, and tables that say what the fields are.
namespace fieldor::raw {

// Columns of a line, counted from 1; what lies beyond its end is empty.
struct Span {
    int from = 0, count = 0;
};
inline QStringView Cut(QStringView line, Span span) {
    return line.sliced(std::clamp<qsizetype>(span.from - 1, 0, line.size())).left(span.count);
}
inline QStringView From(QStringView text, qsizetype skipped) { return text.sliced(std::min(skipped, text.size())); }
inline QStringView Before(QStringView text, QChar end) {
    const qsizetype at = text.indexOf(end);
    return at < 0 ? text : text.left(at);
}
inline char16_t First(QStringView text) { return text.isEmpty() ? u'\0' : text[0].unicode(); }

QString Plain(QStringView text);                    // without blanks and tabs
bool IsOneOf(QStringView word, QStringView words);  // "SS F1 F2"

// Takes the next token off `rest`, by the rules of platform::Tokenizer but without a copy.
QStringView Next(QStringView& rest, QStringView delimiters);

// The fields of a line, counted from 1; those that it lacks are empty. They are views of that line.
class Record {
public:
    static Record Split(QStringView line, QStringView delimiters);
    // The first field is the name of the record, and has delimiters of its own.
    static Record Named(QStringView line, QStringView afterName, QStringView delimiters);
    static Record Words(QStringView line);  // apart by any number of blanks and tabs
    static Record InColumns(QStringView line, std::initializer_list<Span> spans);

    QStringView operator[](int field) const { return field <= Count() ? fFields[field - 1] : QStringView(); }
    QString Text(int field) const { return Plain((*this)[field]); }
    int Count() const { return int(fFields.size()); }
    void Append(QStringView field) { fFields.append(field); }

private:
    QVarLengthArray<QStringView, 24> fFields;
};

// What the numbers of a format are divided by.
struct Scales {
    double angles = 1, distances = 1, heights = 1, coordinates = 1;
};

struct Values {
    QString nr, code;
    TargetReading reading;
    std::optional<double> instrumentHeight;
    RecordedPosition position;
};

// By a letter for each field, "*" for one that is passed over:
//
//     n number   k code   i height of the instrument   t of the target
//     d direction   s distance   v vertical reading
//     x y h coordinates; x and y change places where the file has said so
Values Read(FieldImport& book, const Record& record, std::string_view letters, const Scales& scales = {});

enum class Role {
    Station,          // the code is its own
    StationAndPoint,  // the code is the point's
    Sight,
    Reference,
    Point,
};
void Take(FieldImport& book, Role role, Values values);

struct Layout {
    QStringView kinds;  // of the records that have it: "SS F1 F2"
    Role role;
    std::string_view letters;
};

// What becomes of sights before the first station: they begin one without a number, or are left out with a remark.
enum class EarlySights { Kept, Dropped };

struct Layouts {
    std::span<const Layout> rows;
    EarlySights early = EarlySights::Kept;
    Scales scales = {};

    void Take(FieldImport& book, QStringView kind, const Record& record) const;  // other kinds are passed over
    // Where the kind is a number, in this field. A line with anything else there is remarked upon.
    void TakeNumbered(FieldImport& book, const Record& record, int kindField) const;
};

// "UNITS M,D": metres or feet, then packed degrees or gon.
void ReadUnitLetters(FieldImport& book, QStringView lengths, QStringView angles);
// The letter behind an angle: d, g or m.
void ReadAngleLetter(FieldImport& book, QChar letter);

constexpr QStringView kLevelsImported = u"KONIEC - Obserwacje są w menu Rejestrator->Edycja pomiarów niwelacji";

// The lines of a digital level, one after the other.
class LevelLines {
public:
    explicit LevelLines(FieldImport& book);

    ImportedLevelLine& Begin(const QString& start = {});
    ImportedLevelLine& Current(const QString& start = {});  // the open one; without one, a new one that begins there
    bool IsOpen() const { return fIsOpen; }
    void Close() { fIsOpen = false; }
    void Add(StaffReading reading) { Current().readings.push_back(std::move(reading)); }

    // A reading that the file gives in metres, in units of the resolution.
    std::optional<double> Units(QStringView metres, coded_book::Resolution resolution);

private:
    FieldImport& fBook;
    bool fIsOpen = false;
};

}  // namespace fieldor::raw
