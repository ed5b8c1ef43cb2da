// Files of Leica in sections: IDEX, and the report of the TPS 1200.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/leica/Leica.h"

namespace fieldor {

using namespace raw;

namespace {

QString Unquoted(QStringView field) { return Plain(field).remove(u'"').remove(u';'); }

class IdexParser {
public:
    explicit IdexParser(FieldImport& import) : fImport(import) {}

    void ReadLine(QStringView line) {
        // Names of points stand in quotes, and may hold any keyword.
        const QStringView words = Before(line, u'"').trimmed();
        if (words.isEmpty()) return;
        if (words[0].isDigit()) return ReadRow(line);
        if (words.contains(u"END")) return Enter(Block::Other);
        if (words.contains(u"SLOPE")) return ReadSlopeHeader(line);
        if (words.contains(u"POINTS")) return ReadPointsHeader(line);
        if (words.contains(u"STN_ID")) return void(fImport.Begin(Unquoted(Behind(line, u"STN_ID"))));
        if (words.contains(u"INST_HT")) return ReadInstrumentHeight(Behind(line, u"INST_HT"));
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
        if (fBlock == Block::Other || (fBlock == Block::Slope && !fImport.NeedStation())) return;
        line = line.trimmed();
        if (line.endsWith(u';')) line.chop(1);
        Values values = Read(fImport, Record::Split(line, u","), fLetters);
        values.nr.remove(u'"');
        values.code.remove(u'"');
        // Every target is listed among the points, also one without coordinates.
        if (fBlock == Block::Points && !values.position.X && !values.position.Y) return;
        Take(fImport, fBlock == Block::Slope ? Role::Sight : Role::Point, std::move(values));
    }

    void ReadInstrumentHeight(QStringView text) {
        if (ImportedStation* station = fImport.Station()) station->instrumentHeight = fImport.Length(Unquoted(text));
    }

    void ReadAngleUnit(const QString& name) {
        if (name.startsWith(u"GRAD") || name.startsWith(u"GON")) fImport.AnglesAreIn(AngleUnit::Gon);
        if (name.startsWith(u"DMS")) fImport.AnglesAreIn(AngleUnit::Dms);
        if (name.startsWith(u"DE")) fImport.AnglesAreIn(AngleUnit::Degrees);
        if (name.startsWith(u"MIL")) fImport.AnglesAreInMils();
    }

    void ReadLengthUnit(QStringView words) {
        if (words.contains(u"FEET") || words.contains(u"FOOT"))
            fImport.LengthsAreIn(words.contains(u"US") ? LengthUnit::SurveyFoot : LengthUnit::Foot);
    }

    FieldImport& fImport;
    Block fBlock = Block::Other;
    std::string fLetters;
};

constexpr Layout kTpsSections[] = {
    {u"Points", Role::Point, "nyxh*k"},
    {u"Station", Role::Station, "nyxhi"},
    {u"Measurements", Role::Sight, "ndvs**t"},
};

}  // namespace

void ParseLeicaIdexFile(const QByteArray& file, FieldImport& import) {
    IdexParser parser(import);
    import.EachLine(file, [&](QStringView line) { parser.ReadLine(line);
});
}  // namespace fieldor

void ParseLeicaTpsFile(const QByteArray& file, FieldImport& import) {
    constexpr int kHeadingLines = 2;
    const Layout* section = nullptr;
    int headingEnd = 0;
    bool ended = false;
    import.EachLine(file, [&](QStringView line) {
        if (ended || import.line <= headingEnd || line.trimmed().size() < 4) return;
    for (const Layout& one : kTpsSections) {
        if (!line.contains(one.kinds)) continue;
        section = &one;
        headingEnd = import.line + kHeadingLines;
        return;
    }
    if (!section) return;
    ended = line.contains(u"++++++++++++++++++++++++++");
    if (!ended) Take(import, section->role, Read(import, Record::Words(line), section->letters));
});
}

}  // namespace fieldor
