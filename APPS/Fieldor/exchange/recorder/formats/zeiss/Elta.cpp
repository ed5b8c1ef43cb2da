// R4, R5 and M5: a number, a code and three values, each between its mark and its unit.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/zeiss/Zeiss.h"

namespace fieldor {

using namespace raw;

namespace {

struct EltaLayout {
    bool isR4;
    Span dataMark;  // of lines with measurements or coordinates
    QStringView data;
    Span nr, otherNr, code;
    int marks[3];    // the columns in which the marks of the values begin
    int valueWidth;  // behind the two characters of a mark; then a blank and four of the unit
};
constexpr EltaLayout kR4{true, {8, 2}, u"KR", {14, 4}, {}, {11, 3}, {19, 39, 59}, 12};
constexpr EltaLayout kM5{false, {18, 2}, u"PI", {21, 13}, {41, 8}, {35, 5}, {50, 73, 96}, 15};
constexpr EltaLayout kEltaC{false, {18, 2}, u"PI", {36, 13}, {}, {21, 15}, {50, 73, 96}, 15};

class EltaParser {
public:
    // `warned` outlives the import: the surveyor is told once that height differences are reduced.
    EltaParser(const EltaLayout& layout, FieldImport& book, bool& warned)
        : fLayout(layout), fBook(book), fWarned(warned) {}

    void Parse(const QByteArray& file) {
        fBook.EachLine(file, [this](QStringView line) {
            const bool isR5 = fLayout.isR4 && Cut(line, {6, 1}) != u"4";
            const QString withoutAddress = isR5 ? line.toString().remove(6, 9) : QString();
            fLine = isR5 ? QStringView(withoutAddress) : line;
            ReadLine();
        });
    }

private:
    // "KN STAT": sights to references follow, and then the line of the station with its number and place.
    bool IsSetUp() const {
        return fLayout.isR4 ? Cut(fLine, {12, 5}) == u"-STAT"
                            : Cut(fLine, {18, 2}) == u"TI" && Cut(fLine, {22, 27}).contains(u"STAT");
    }

    void ReadLine() {
        const bool isSetUp = IsSetUp();
        if (isSetUp || Code() == u"##") {
            fBook.Begin(isSetUp ? QString() : Number());
            fBook.InstrumentIsAt(fInstrumentHeight);
            fIsOrienting = isSetUp;
            return ReadHeights();
        }
        ReadHeights();
        if (Cut(fLine, fLayout.dataMark) != fLayout.data) return;
        if (Has(u"Hz")) return ReadSight();
        const bool isPoint = Has(u"x") || Has(u"X");
        const bool isStation = (fLayout.isR4 || fIsOrienting) && Code() == u"S" && !Has(u"ih") && fBook.Station();
        if (!isPoint && !isStation) return;
        const RecordedPosition position = Position();
        if (isStation) ReadStation(position);
        if (isPoint) fBook.AddPoint(Number(), isStation ? QString() : Code(), position);
    }

    void ReadStation(const RecordedPosition& position) {
        fIsOrienting = false;
        ImportedStation& station = *fBook.Station();
        if (station.nr.isEmpty()) station.nr = Number();
        if (position.X) std::tie(station.X, station.Y) = std::tie(position.X, position.Y);
        if (position.H) station.H = position.H;
    }

    // Either may come alone.
    void ReadHeights() {
        if (const auto target = Marked(u"th")) fTargetHeight = Length(*target);
        if (const auto instrument = Marked(u"ih")) fBook.InstrumentIsAt(fInstrumentHeight = Length(*instrument));
    }

    void ReadSight() {
        const int direction = Marked(u"Hz").value_or(1), distance = (direction + 2) % 3, vertical = (direction + 1) % 3;
        TargetReading reading{.isHorizontal = Has(u"HD"), .isHeightDifference = Mark(vertical) == u'h'};
        ReadAngleUnit(Unit(direction));
        reading.distance = Length(distance);
        reading.direction = fBook.Number(Value(direction));
        reading.vertical =
            reading.isHeightDifference ? ToAxisAndTarget(Length(vertical)) : fBook.Number(Value(vertical));
        reading.targetHeight = fTargetHeight;
        const bool isReference =
            Code() == u"#" || fIsOrienting || (fLayout.isR4 && IsOneOf(Cut(fLine, {11, 1}), u"A B"));
        fBook.Add({.nr = Number(), .code = Code(), .reading = reading, .isReference = isReference});
    }

    // The instrument gives height differences between the marks on the ground.
    std::optional<double> ToAxisAndTarget(std::optional<double> dh) {
        if (!dh) return {};
        const double correction = fTargetHeight.value_or(0) - fInstrumentHeight.value_or(0);
        if (std::abs(correction) > 0.001 && !std::exchange(fWarned, true))
            fBook.remarks.push_back(
                {QStringLiteral("Przewyższenia z Zeiss zostaną poprawione o różnicę wys. celu i instrumentu")});
        return *dh + correction;
    }

    RecordedPosition Position() {
        RecordedPosition position{Length(0), Length(1), Length(2)};
        if (Mark(0) != u'x' && Mark(0) != u'X') std::swap(position.X, position.Y);
        return position;
    }

    void ReadAngleUnit(QStringView unit) {
        if (unit == u"gon" || unit == u"grd") fBook.AnglesAreIn(AngleUnit::Gon);
        if (unit == u"DMS") fBook.AnglesAreIn(AngleUnit::Dms);
        if (unit == u"deg") fBook.AnglesAreIn(AngleUnit::Degrees);
        if (unit == u"mil") fBook.AnglesAreInMils();
    }

    // The R55 can also write its numbers up to column 40, which otherwise parts two fields, and its codes behind them.
    bool HasCodeBehindNumber() const {
        return &fLayout == &kM5 && Cut(fLine, {40, 1}) != u" " && Cut(fLine, {46, 3}) == u"   ";
    }
    QString Code() const { return Plain(Cut(fLine, HasCodeBehindNumber() ? Span{41, 5} : fLayout.code)); }
    QString Number() const {
        if (HasCodeBehindNumber()) return Plain(Cut(fLine, {22, 19}));
        const QString nr = Plain(Cut(fLine, fLayout.nr));
        if (nr.isEmpty()) return Plain(Cut(fLine, fLayout.otherNr));
        return fLayout.isR4 && nr.startsWith(u'0') ? NormalizePointNumber(nr) : nr;
    }

    // Not in the number or the code, which may hold any letters.
    bool Has(QStringView mark) const { return From(fLine, fLayout.marks[0] - 1).contains(mark); }
    std::optional<int> Marked(QStringView marks) const {
        for (const int value : {0, 1, 2})
            if (IsOneOf(Cut(fLine, {fLayout.marks[value], 2}).trimmed(), marks)) return value;
        return {};
    }
    char16_t Mark(int value) const { return First(From(fLine, fLayout.marks[value] - 1)); }
    QStringView Value(int value) const { return Cut(fLine, {fLayout.marks[value] + 2, fLayout.valueWidth}); }
    QStringView Unit(int value) const {
        return Cut(fLine, {fLayout.marks[value] + 3 + fLayout.valueWidth, 4}).trimmed();
    }
    std::optional<double> Length(int value) {
        fBook.LengthsAreIn(Unit(value) == u"ft" ? LengthUnit::Foot : LengthUnit::Metre);
        return fBook.Length(Value(value));
    }

    const EltaLayout& fLayout;
    FieldImport& fBook;
    bool& fWarned;
    QStringView fLine;
    std::optional<double> fTargetHeight, fInstrumentHeight;
    bool fIsOrienting = false;  // until the line of the station
};

template <const EltaLayout& layout>
void ParseElta(const QByteArray& file, FieldImport& book) {
    static bool warned = false;
    EltaParser(layout, book, warned).Parse(file);
}

}  // namespace

void ParseZeissR4R5File(const QByteArray& file, FieldImport& book) { ParseElta<kR4>(file, book); }

void ParseZeissM5File(const QByteArray& file, FieldImport& book) { ParseElta<kM5>(file, book); }

void ParseZeissEltaCFile(const QByteArray& file, FieldImport& book) { ParseElta<kEltaC>(file, book); }

}  // namespace fieldor
