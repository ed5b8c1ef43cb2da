// Files of Leica in sections: IDEX, and the report of the TPS 1200.
#include <cmath>

#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/leica/Leica.h"

namespace fieldor {

using namespace raw;

namespace {

QString Unquoted(QStringView field) { return Plain(field).remove(u'"').remove(u';'); }

class IdexParser {
public:
    explicit IdexParser(FieldImport& book) : fBook(book) {}

    void ReadLine(QStringView line) {
        // Names of points stand in quotes, and may hold any keyword.
        const QStringView words = Before(line, u'"').trimmed();
        if (words.isEmpty()) return;
        if (words[0].isDigit()) return ReadRow(line);
        if (words.contains(u"END")) return Enter(Block::Other);
        if (words.contains(u"SLOPE")) return ReadSlopeHeader(line);
        if (words.contains(u"POINTS")) return ReadPointsHeader(line);
        if (words.contains(u"STN_ID")) return void(fBook.Begin(Unquoted(Behind(line, u"STN_ID"))));
        if (words.contains(u"INST_HT")) return fBook.InstrumentIsAt(fBook.Length(Unquoted(Behind(line, u"INST_HT"))));
        if (words.startsWith(u"ANGULAR")) return ReadAngleUnit(Unquoted(Behind(line, u"ANGULAR")));
        if (words.startsWith(u"LINEAR")) return ReadLengthUnit(words);
        if (words.contains(u'(')) return Enter(Block::Other);  // attributes of the points follow them without an END
        if (!words.contains(u"PointID")) ReadRow(line);
    }

private:
    enum class Block { Other, Slope, Points };

    static QStringView Behind(QStringView line, QStringView word) {
        return line.sliced(line.indexOf(word) + word.size());
    }
    void Enter(Block block) { fBlock = block; }

    void ReadSlopeHeader(QStringView line) {
        constexpr std::pair<QStringView, char> kColumns[] = {{u"TgtID", 'n'}, {u"Hz", 'd'},    {u"Vz", 'v'},
                                                             {u"SDist", 's'}, {u"RefHt", 't'}, {u"Code", 'k'}};
        Enter(Block::Slope);
        const Record names = Record::Split(From(line, line.indexOf(u'(') + 1), u",");
        fLetters = "*";
        for (int i = 2; !names[i].isEmpty(); ++i) {
            const auto known = std::ranges::find_if(kColumns, [&](auto c) { return names[i].contains(c.first); });
            fLetters += known == std::end(kColumns) ? '*' : known->second;
        }
    }

    void ReadPointsHeader(QStringView line) {
        Enter(Block::Points);
        const qsizetype north = line.indexOf(u"North");
        fLetters = north >= 0 && north < line.indexOf(u"East") ? "*nxyhk" : "*nyxhk";
    }

    void ReadRow(QStringView line) {
        if (fBlock == Block::Other || (fBlock == Block::Slope && !fBook.NeedStation())) return;
        line = line.trimmed();
        if (line.endsWith(u';')) line.chop(1);
        Values values = Read(fBook, Record::Split(line, u","), fLetters);
        values.nr.remove(u'"');
        values.code.remove(u'"');
        // Every target is listed among the points, also one without coordinates.
        if (fBlock == Block::Points && !values.position.X && !values.position.Y) return;
        Take(fBook, fBlock == Block::Slope ? Role::Sight : Role::Point, std::move(values));
    }

    void ReadAngleUnit(const QString& name) {
        if (name.startsWith(u"GRAD") || name.startsWith(u"GON")) fBook.AnglesAreIn(AngleUnit::Gon);
        if (name.startsWith(u"DMS")) fBook.AnglesAreIn(AngleUnit::Dms);
        if (name.startsWith(u"DE")) fBook.AnglesAreIn(AngleUnit::Degrees);
        if (name.startsWith(u"MIL")) fBook.AnglesAreInMils();
    }

    void ReadLengthUnit(QStringView words) {
        if (words.contains(u"FEET") || words.contains(u"FOOT"))
            fBook.LengthsAreIn(words.contains(u"US") ? LengthUnit::SurveyFoot : LengthUnit::Foot);
    }

    FieldImport& fBook;
    Block fBlock = Block::Other;
    std::string fLetters;
};

constexpr Layout kTpsSections[] = {
    {u"Points", Role::Point, "nyxh*k"},
    {u"Lines", Role::Point, "nyxh"},
    {u"Station", Role::Station, "nyxhi"},
    {u"Measurements", Role::Sight, "ndvs**t"},
};

// Nothing: the line is no heading, though it may hold the word of one in a number or a code.
const Layout* TpsSection(const Record& words) {
    const auto section = std::ranges::find_if(
        kTpsSections, [&](const Layout& one) { return words[1].contains(one.kinds) || words[2].contains(one.kinds); });
    return section == std::end(kTpsSections) || platform::ReadNumber(words[3]) ? nullptr : section;
}

// The report names no unit of angles, but beside each slope distance stands the horizontal one.
class UnitFromDistances {
public:
    void Take(const TargetReading& reading, std::optional<double> horizontal) {
        if (!reading.distance || !reading.vertical || !horizontal) return;
        std::erase_if(fFitting, [&](AngleUnit unit) {
            const double reduced =
                *reading.distance * std::abs(std::sin(AngleToRad(unit, *reading.vertical).Radians()));
            return std::abs(reduced - *horizontal) > 0.002 + 0.001 * *horizontal;  // rounding, and the map's scale
        });
    }
    std::optional<AngleUnit> Unit() const {
        return fFitting.empty() || fFitting.size() == 3 ? std::nullopt : std::optional(fFitting.front());
    }

private:
    std::vector<AngleUnit> fFitting{AngleUnit::Gon, AngleUnit::Dms, AngleUnit::Degrees};
};

}  // namespace

void ParseLeicaIdexFile(const QByteArray& file, FieldImport& book) {
    IdexParser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadLine(line); });
}

void ParseLeicaTpsFile(const QByteArray& file, FieldImport& book) {
    constexpr int kHeadingLines = 2;
    const Layout* section = nullptr;
    int headingEnd = 0;
    bool ended = false;
    UnitFromDistances angles;
    book.EachLine(file, [&](QStringView line) {
        if (ended || book.line <= headingEnd || line.trimmed().size() < 4) return;
        const Record words = Record::Words(line);
        if (const Layout* next = TpsSection(words)) {
            section = next;
            headingEnd = book.line + kHeadingLines;
            return;
        }
        ended = section && line.contains(u"++++++++++++++++++++++++++");
        if (!section || ended) return;
        const Values values = Read(book, words, section->letters);
        angles.Take(values.reading, platform::ReadNumber(words[5]));
        Take(book, section->role, values);
    });
    for (ImportedStation& station : book.stations)
        for (ImportedSight& sight : station.sights) sight.unit = angles.Unit();
}

}  // namespace fieldor
