// The recorders REC 500, Rec 200 and DAC100, and the level DiNi.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/zeiss/Zeiss.h"

namespace fieldor {

using namespace raw;

using coded_book::Kind;

namespace {

void ReadRec500Line(FieldImport& import, QStringView line, Span nr, std::optional<double> targetHeight) {
    const Record record = Record::InColumns(line, {nr, {39, 12}, {55, 12}, {71, 9}});
    const QStringView mark = Cut(line, {37, 1});
    if (mark == u"X") return Take(import, Role::Point, Read(import, record, "nxyh"));
    if (!line.contains(u"Hz")) return;
    Values sight = Read(import, record, "nsdv");
    sight.reading.isHorizontal = mark == u"E";
    sight.reading.isHeightDifference = Cut(line, {68, 1}) == u"h";
    sight.reading.targetHeight = targetHeight;
    Take(import, Role::Sight, std::move(sight));
}

class DiniParser {
public:
    explicit DiniParser(FieldImport& import) : fImport(import), fLines(import) {}

    void ReadLine(QStringView line) {
        // The height of a point ends its station.
        if (!Cut(line, {104, 8}).trimmed().isEmpty()) fHasBack = fHasAhead = false;
        // The number of the point may hold the letters of a mark.
        const auto has = [&](QStringView mark) {
            return line.left(22).contains(mark) || From(line, 29).contains(mark);
        };
        if (has(u"Db")) {
            fLines.Begin();
            fHasStart = false;
        }
        if (has(u"Rb") || has(u"|R  ")) return Add(line, Alternate(fHasBack) ? Kind::Back2 : Kind::Back);
        if (has(u"Rf")) return Add(line, Alternate(fHasAhead) ? Kind::Ahead2 : Kind::Ahead);
        if (has(u"Rz")) Add(line, fIsSecond ? Kind::Side2 : Kind::Side);
    }

private:
    // True: this is the second reading of its side.
    bool Alternate(bool& hasFirst) { return fIsSecond = std::exchange(hasFirst, !hasFirst); }

    void Add(QStringView line, Kind kind) {
        const QString nr = Plain(Cut(line, {23, 7}));
        ImportedLevelLine& task = fLines.Current();
        if ((kind == Kind::Back || kind == Kind::Back2) && !std::exchange(fHasStart, true)) task.start = nr;
        if (kind == Kind::Ahead || kind == Kind::Ahead2) task.end = nr;
        fImport.LengthsAreIn(Cut(line, {68, 2}) == u"ft" ? LengthUnit::Foot : LengthUnit::Metre);
        fLines.Add({.nr = nr,
                    .kind = kind,
                    .reading = fLines.Units(Cut(line, {58, 10}), coded_book::Resolution::HundredthMm),
                    .length = fImport.Length(Cut(line, {79, 11}))});
    }

    FieldImport& fImport;
    LevelLines fLines;
    bool fHasBack = false, fHasAhead = false, fIsSecond = false, fHasStart = false;
};

}  // namespace

void ParseZeissRec500File(const QByteArray& file, FieldImport& import) {
    std::optional<double> targetHeight;
    import.EachLine(file, [&](QStringView line) {
        if (line.contains(u"MESSUNG")) return;
    ReadRec500Line(import, line, {9, 12}, targetHeight);
    if (Cut(line, {52, 2}) == u"th") targetHeight = import.Length(Cut(line, {55, 12}));
});
}  // namespace fieldor

void ParseZeissRec500bFile(const QByteArray& file, FieldImport& import) {
    constexpr Span kNumber{8, 5};
    bool stationEnded = false;
    import.EachLine(file, [&](QStringView line) {
        if (line.contains(u"MESSUNG")) return;
    if (Plain(Cut(line, kNumber)) == u"-999") {
        stationEnded = true;
        return;
    }
    const bool isSight = line.contains(u"Hz");
    if (isSight && std::exchange(stationEnded, false)) import.Begin({});
    ReadRec500Line(import, line, kNumber, isSight ? import.Length(Cut(line, {24, 5})) : std::nullopt);
});
}

void ParseZeissRec200File(const QByteArray& file, FieldImport& import) {
    import.EachLine(file, [&](QStringView line) {
        const Record record = Record::Words(line);
    const auto nr = platform::ReadInteger(record[4]);
    if (!nr) return import.UnknownRecord(line);
    import.Add({.nr = QString::number(*nr), .reading = Read(import, record, "****sdv").reading});
});
}

void ParseZeissDacFile(const QByteArray& file, FieldImport& import) {
    bool stationFollows = true;
    import.EachLine(file, [&](QStringView line) {
        if (line.trimmed().isEmpty())
            stationFollows = true;
    else if (std::exchange(stationFollows, false)) import.Begin(Plain(line)).hasHeightDifferences = true;
    else Take(import, Role::Sight, Read(import, Record::Words(line), "nsdvt"));
});
}

void ParseZeissDiniFile(const QByteArray& file, FieldImport& import) {
    DiniParser parser(import);
    import.EachLine(file, [&](QStringView line) { parser.ReadLine(line);
});
}

}  // namespace fieldor
