#include "APPS/Fieldor/exchange/recorder/SokkiaSdr.h"

#include "APPS/Fieldor/core/services/Formats.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

struct Field {
    int from = 0, count = 0;
};
constexpr Field kFormatName{5, 5}, kAngleFlag{41, 1}, kDerivation{3, 2};

struct Layout {
    const char* name;
    bool keepsDashes;  // a number such as 0012-1 stays as it is
    struct {
        Field nr, X, Y, H, height, code;
    } station;           // 02
    Field targetHeight;  // 03
    struct {
        Field nr, direction;
    } backsight;  // 07
    struct {
        Field nr, X, Y, H, code;
    } point;  // 08
    struct {
        Field station, nr, distance, zenith, direction, code;
    } sight;  // 09
};

constexpr Layout kSdr33 = {
    .name = "SDR33",
    .keepsDashes = true,
    .station = {{5, 16}, {21, 16}, {37, 16}, {53, 16}, {69, 16}, {85, 16}},
    .targetHeight = {5, 16},
    .backsight = {{21, 16}, {53, 16}},
    .point = {{5, 16}, {21, 16}, {37, 16}, {53, 16}, {69, 16}},
    .sight = {{5, 16}, {21, 16}, {37, 16}, {53, 16}, {69, 16}, {85, 16}},
};
constexpr Layout kSdr20 = {
    .name = "SDR20",
    .keepsDashes = false,
    .station = {{5, 4}, {9, 10}, {19, 10}, {29, 10}, {39, 10}, {49, 16}},
    .targetHeight = {5, 10},
    .backsight = {},
    .point = {{5, 4}, {9, 10}, {19, 10}, {29, 10}, {39, 16}},
    .sight = {{}, {9, 4}, {13, 10}, {23, 10}, {33, 10}, {43, 16}},
};

class SdrParser {
public:
    SdrParser(const Layout& layout, const TSetup& setup) : fLayout(layout), fUnit(UnitOfAngles(setup)) {}

    FieldImport Parse(platform::TextReader& file) {
        for (const RawLine& line : RawLines(file)) {
            fImport.line = line.number;
            fLine = line.text;
            if (!fLine.trimmed().isEmpty()) ReadRecord();
        }
        return std::move(fImport);
    }

private:
    void ReadRecord() {
        const auto kind = platform::ReadInt(QStringView(fLine).left(2));
        if (!kind) return fImport.Remark(QStringLiteral("nieznany rekord [%1]").arg(fLine.left(20)));
        const QString derivation = Text(kDerivation);
        if (derivation == u"MC" && (kind == 7 || kind == 9)) return;  // computed from other records
        switch (*kind) {
            case 0:
                return ReadHeader();
            case 2:
                return ReadStation();
            case 3:
                fTargetHeight = Value(fLayout.targetHeight);
                return;
            case 7:
                if (fLayout.backsight.nr.from) ReadBacksight();
                return;
            case 8:
                return ReadPoint();
            case 13:
                if (derivation != u"F1") return;
                [[fallthrough]];
            case 9:
                return ReadSight();
        }
    }

    void ReadHeader() {
        const QString name = Text(kFormatName), expected = QString::fromLatin1(fLayout.name);
        if (name != expected)
            fImport.Remark(QStringLiteral("Ten plik nie jest w formacie %1, ale %2 , import może być niepoprawny")
                               .arg(expected, name));
        fIsJobUnit = Text(kAngleFlag) == u"1";
    }

    void ReadStation() {
        const auto& at = fLayout.station;
        const QString code = Text(at.code), nr = NumberOfPoint(at.nr);
        ImportedStation& station = fImport.Begin(code.isEmpty() ? nr : nr + u',' + code);
        station.X = Value(at.X);
        station.Y = Value(at.Y);
        station.H = Value(at.H);
        station.instrumentHeight = Value(at.height);
    }

    void ReadBacksight() {
        const auto& at = fLayout.backsight;
        fImport.Add({.nr = NumberOfTarget(at.nr),
                     .reading = {.direction = AngleIn(at.direction), .targetHeight = fTargetHeight},
                     .isReference = true});
    }

    void ReadSight() {
        const auto& at = fLayout.sight;
        fImport.Add({.nr = NumberOfTarget(at.nr),
                     .code = Text(at.code),
                     .reading = {.direction = AngleIn(at.direction),
                                 .distance = Value(at.distance),
                                 .vertical = AngleIn(at.zenith),
                                 .targetHeight = fTargetHeight}});
    }

    void ReadPoint() {
        const auto& at = fLayout.point;
        fImport.AddPoint(NumberOfPoint(at.nr), Text(at.code), {Value(at.X), Value(at.Y), Value(at.H)});
    }

    QString Text(Field field) const { return DelSpacesTabs(platform::Columns(fLine, field.from, field.count)); }

    QString NumberOfPoint(Field field) const {
        const QString nr = Text(field);
        return nr.isEmpty() || (fLayout.keepsDashes && nr.contains(u'-')) ? nr : NormalizePointNumber(nr);
    }
    QString NumberOfTarget(Field field) const {
        const QString nr = NumberOfPoint(field);
        return nr.isEmpty() && fLayout.sight.station.from ? NumberOfPoint(fLayout.sight.station) : nr;
    }

    // Some instruments write the next field's sign into the blanks behind a number.
    std::optional<double> Value(Field field) {
        const QString text = Text(field);
        const qsizetype next = text.indexOf(u'+', 1);
        return fImport.Number(next < 0 ? text : text.left(next));
    }

    std::optional<double> AngleIn(Field field) {
        const auto value = Value(field);
        return value && !fIsJobUnit ? RadToAngle(fUnit, Angle::FromDegrees(*value)) : value;
    }

    const Layout& fLayout;
    const AngleUnit fUnit;
    FieldImport fImport;
    QString fLine;
    bool fIsJobUnit = false;
    std::optional<double> fTargetHeight;
};

}  // namespace

FieldImport ParseSdr33File(platform::TextReader& file, const TSetup& setup) {
    return SdrParser(kSdr33, setup).Parse(file);
}

FieldImport ParseSdr20File(platform::TextReader& file, const TSetup& setup) {
    return SdrParser(kSdr20, setup).Parse(file);
}

}  // namespace fieldor
