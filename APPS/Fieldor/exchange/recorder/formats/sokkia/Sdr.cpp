// SDR: records with fixed columns, whose first two give their kind.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/sokkia/SdrFields.h"
#include "APPS/Fieldor/exchange/recorder/formats/sokkia/Sokkia.h"

namespace fieldor {

using namespace raw;

namespace {

// Reads SDR records by cutting fixed columns out of each line, with one SdrLayout for each of
// three variants, so that SdrParser has the same steps for all of them. Record 00 sets units and
// axis order in the book and must come before the records that depend on them. A target height
// from record 03 is kept for the sights that follow, and a sight may itself begin a station when
// it names another than the current one. SdrFieldValue() and ReadSdrHeader() stand outside the
// class because the level formats use them as well.
constexpr Span kFormatName{5, 5}, kDerivation{3, 2}, kAngleUnit{41, 1}, kLengthUnit{42, 1}, kAxisOrder{45, 1};

// A Span is the first column, counted from 1, and the width: {5, 16} covers columns 5 to 20, and
// the next field begins at 21. An empty Span means that the variant has no such field.
struct SdrLayout {
    QStringView name;      // in the header; empty: any
    bool keepsDashes;      // a number such as 0012-1 stays as it is
    bool keepsPointZeros;  // in records 08
    bool hasNotedSights;   // a record 13F1 is a sight
    struct {
        Span nr, X, Y, H, height, code;
    } station;          // 02
    Span targetHeight;  // 03
    struct {
        Span nr, direction;
    } backsight;  // 07
    struct {
        Span nr, X, Y, H, code;
    } point;  // 08
    struct {
        Span station, nr, distance, zenith, direction, code;
    } sight;  // 09
};

// The only variant whose sights name their station and whose backsights are read.
constexpr SdrLayout kSdr33 = {
    .name = u"SDR33",
    .keepsDashes = true,
    .keepsPointZeros = false,
    .hasNotedSights = true,
    .station = {{5, 16}, {21, 16}, {37, 16}, {53, 16}, {69, 16}, {85, 16}},
    .targetHeight = {5, 16},
    .backsight = {{21, 16}, {53, 16}},
    .point = {{5, 16}, {21, 16}, {37, 16}, {53, 16}, {69, 16}},
    .sight = {{5, 16}, {21, 16}, {37, 16}, {53, 16}, {69, 16}, {85, 16}},
};
// The empty backsight makes ReadRecord() pass over records 07. Sights have no station column, so
// they never begin a station.
constexpr SdrLayout kSdr20 = {
    .name = u"SDR20",
    .keepsDashes = false,
    .keepsPointZeros = false,
    .hasNotedSights = true,
    .station = {{5, 4}, {9, 10}, {19, 10}, {29, 10}, {39, 10}, {49, 16}},
    .targetHeight = {5, 10},
    .backsight = {},
    .point = {{5, 4}, {9, 10}, {19, 10}, {29, 10}, {39, 16}},
    .sight = {{}, {9, 4}, {13, 10}, {23, 10}, {33, 10}, {43, 16}},
};
// Points have their number in column 9 here, not 5 as in SDR20, while stations still have it in 5.
constexpr SdrLayout kSdr5 = {
    .name = {},
    .keepsDashes = false,
    .keepsPointZeros = true,
    .hasNotedSights = false,
    .station = {{5, 4}, {9, 10}, {19, 10}, {29, 10}, {39, 10}, {49, 10}},
    .targetHeight = {5, 10},
    .backsight = {},
    .point = {{9, 4}, {13, 10}, {23, 10}, {33, 10}, {43, 10}},
    .sight = {{}, {9, 4}, {13, 10}, {23, 10}, {33, 10}, {43, 10}},
};

class SdrParser {
public:
    SdrParser(const SdrLayout& layout, FieldImport& book) : fLayout(layout), fBook(book) {}

    void Parse(const QByteArray& file) {
        // Comes before the first line, so that a header can replace it. The variant without a name
        // gets no unit beforehand.
        if (!fLayout.name.isEmpty()) fBook.AnglesAreIn(AngleUnit::Degrees);
        fBook.EachLine(file, [this](QStringView line) {
            fLine = line;
            ReadRecord();
        });
    }

private:
    void ReadRecord() {
        const auto kind = platform::ReadInt(fLine.left(2));
        // A line that doesn't begin with a number is reported, while a numbered record of a kind
        // not listed below is passed over silently.
        if (!kind) return fBook.UnknownRecord(fLine);
        const QStringView derivation = Cut(fLine, kDerivation);
        if (derivation == u"MC" && (kind == 7 || kind == 9)) return;  // computed from other records
        if (kind == 0) ReadSdrHeader(fBook, fLine, fLayout.name);
        if (kind == 2) ReadStation();
        // Stays in force until the next record 03, even across stations.
        if (kind == 3) fTargetHeight = Length(fLayout.targetHeight);
        if (kind == 7 && fLayout.backsight.nr.from) ReadBacksight();
        if (kind == 8) ReadPoint();
        if (kind == 9 || (kind == 13 && derivation == u"F1" && fLayout.hasNotedSights)) ReadSight();
    }

    void ReadStation() {
        const auto& at = fLayout.station;
        Take(fBook, Role::Station,
             {NumberOfPoint(at.nr), Text(at.code), {}, Length(at.height), Position(at.X, at.Y, at.H)});
    }

    // A sight names its station, whose own record may be missing.
    void SightedFrom(Span target) {
        const QString station = NumberOfPoint(fLayout.sight.station),
                      now = fBook.Station() ? fBook.Station()->nr : QString();
        // Without a target, the station column holds the target's number, as NumberOfTarget()
        // reads it, and mustn't begin a station. If the current station is 1, a sight from 2 to 15
        // begins station 2. Both numbers went through NumberOfPoint(), so they are written alike
        // when compared.
        if (!now.isEmpty() && !station.isEmpty() && !Text(target).isEmpty() && now != station) fBook.Begin(station);
    }

    void ReadBacksight() {
        const auto& at = fLayout.backsight;
        // Must come before Add(), or the reference would go to the previous station.
        SightedFrom(at.nr);
        fBook.Add({.nr = NumberOfTarget(at.nr),
                   .reading = {.direction = Circle(at.direction), .targetHeight = fTargetHeight},
                   .isReference = true});
    }

    void ReadSight() {
        const auto& at = fLayout.sight;
        SightedFrom(at.nr);
        fBook.Add({.nr = NumberOfTarget(at.nr),
                   .code = Text(at.code),
                   .reading = {.direction = Circle(at.direction),
                               .distance = Length(at.distance),
                               .vertical = Circle(at.zenith),
                               .targetHeight = fTargetHeight}});
    }

    void ReadPoint() {
        const auto& at = fLayout.point;
        // Only points can keep their numbers as written; those of stations and sights are
        // normalized in all variants.
        fBook.AddPoint(fLayout.keepsPointZeros ? Text(at.nr) : NumberOfPoint(at.nr), Text(at.code),
                       Position(at.X, at.Y, at.H));
    }

    QString Text(Span field) const { return Plain(Cut(fLine, field)); }

    QString NumberOfPoint(Span field) const {
        QString nr = Text(field);
        // Under kSdr33 a number with a dash is returned untouched.
        return nr.isEmpty() || (fLayout.keepsDashes && nr.contains(u'-')) ? nr : NormalizePointNumber(std::move(nr));
    }
    QString NumberOfTarget(Span field) const {
        const QString nr = NumberOfPoint(field);
        return nr.isEmpty() ? NumberOfPoint(fLayout.sight.station) : nr;
    }

    std::optional<double> Circle(Span field) { return fBook.Number(SdrFieldValue(fLine, field)); }
    std::optional<double> Length(Span field) { return fBook.Length(SdrFieldValue(fLine, field)); }
    RecordedPosition Position(Span first, Span second, Span H) {
        const RecordedPosition written{Length(first), Length(second), Length(H)};
        // X and Y in `written` mean only the first and second column. They are handed over in the
        // order of the file, which the header may have declared to be east first.
        return fBook.Position(written.X, written.Y, written.H);
    }

    const SdrLayout& fLayout;
    FieldImport& fBook;
    // Set anew for each line before ReadRecord(), as the helpers below cut their fields from it.
    QStringView fLine;
    std::optional<double> fTargetHeight;
};

}  // namespace

QStringView SdrFieldValue(QStringView line, Span field) {
    const QStringView text = Cut(line, field).trimmed();
    // The search begins at 1, so the number's own sign isn't taken for the next field's: "+12.5
    // +" is cut before the second plus.
    const qsizetype next = text.indexOf(u'+', 1);
    return next < 0 ? text : text.left(next);
}

void ReadSdrHeader(FieldImport& book, QStringView line, QStringView expected) {
    const QString name = Plain(Cut(line, kFormatName));
    // Another name only brings a remark; the file is still read with the layout that was chosen.
    if (!expected.isEmpty() && name != expected)
        book.Remark(QStringLiteral("Ten plik nie jest w formacie %1, ale %2 , import może być niepoprawny")
                        .arg(expected, name));
    // Any other character leaves the angle unit as it was, such as the degrees set by Parse().
    // Lengths and axes have no such gap: whatever isn't "2" means metres and north first.
    const QStringView angles = Cut(line, kAngleUnit);
    if (angles == u"1") book.AnglesAreIn(AngleUnit::Degrees);
    if (angles == u"2") book.AnglesAreIn(AngleUnit::Gon);
    if (angles == u"3") book.AnglesAreInMils();
    book.LengthsAreIn(Cut(line, kLengthUnit) == u"2" ? LengthUnit::Foot : LengthUnit::Metre);
    book.AxesAre(Cut(line, kAxisOrder) == u"2" ? AxisOrder::EastFirst : AxisOrder::NorthFirst);
}

void ParseSdr33File(const QByteArray& file, FieldImport& book) { SdrParser(kSdr33, book).Parse(file); }

void ParseSdr20File(const QByteArray& file, FieldImport& book) { SdrParser(kSdr20, book).Parse(file); }

void ParseSdrVariantFile(const QByteArray& file, FieldImport& book) { SdrParser(kSdr5, book).Parse(file); }

}  // namespace fieldor
