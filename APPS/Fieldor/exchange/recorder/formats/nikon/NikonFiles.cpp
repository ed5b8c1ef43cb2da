// The three generations of Nikon's files.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/nikon/Nikon.h"

namespace fieldor {

using namespace raw;

namespace {

// The kind of a line whose first field says that it holds data.
std::optional<int> DtmKind(const Record& record) {
    return platform::ReadInt(record[1]) == 1 ? platform::ReadInt(record[2]) : std::nullopt;
}

// A station's record has its reference too.
void TakeStation(FieldImport& import, const Record& record, std::string_view station, std::string_view reference) {
    Take(import, Role::Station, Read(import, record, station));
    Values sight = Read(import, record, reference);
    if (!sight.nr.isEmpty() || sight.reading.direction) Take(import, Role::Reference, std::move(sight));
}

void DropStationWithoutSights(FieldImport& import) {
    if (import.Station() && !import.LastSight()) import.stations.pop_back();
}

// The text between the next colon and `end`.
QStringView Labelled(QStringView& rest, QStringView end) {
    Next(rest, u":");
    return Next(rest, end);
}

// "Pt:12 Code:BUD X 100.0 m Y 200.0 m Z 10.0"
void ReadCommentPoint(FieldImport& import, QStringView rest) {
    const bool hasCode = rest.contains(u"Code:");
    const QString nr = Plain(Labelled(rest, u" ")), code = hasCode ? Plain(Labelled(rest, u" ")) : QString();
    const Record words = Record::Words(rest);
    RecordedPosition position;
    (words.Text(1).toUpper() == u"Y" ? position.Y : position.X) = import.Length(words[2]);
    (words.Text(4).toUpper() == u"X" ? position.X : position.Y) = import.Length(words[5]);
    position.H = import.Length(words[8]);
    import.AddPoint(nr, code, position);
}

void ReadMeanOfReference(FieldImport& import, QStringView rest) {
    ImportedSight* sight = import.LastSight();
    if (!sight) return;
    Next(rest, u":");
    Labelled(rest, u"G");
    sight->reading.vertical = import.Number(Labelled(rest, u"G"));
    sight->reading.distance = import.Length(Labelled(rest, u" "));
    sight->reading.targetHeight = import.Length(Labelled(rest, u"G"));
}

void ReadSetting(FieldImport& import, QStringView comment) {
    const QStringView name = Next(comment, u":").trimmed();
    const QString value = Plain(comment).toUpper();
    if (name == u"Coord Order") import.AxesAre(value.startsWith(u'E') ? AxisOrder::EastFirst : AxisOrder::NorthFirst);
    if (name == u"Dist Units" && !value.startsWith(u'M'))
        import.LengthsAreIn(value.contains(u"US") ? LengthUnit::SurveyFoot : LengthUnit::Foot);
    if (name == u"Angle Units") ReadAngleLetter(import, QChar(First(value)).toLower());  // DDDMMSS, Gons, Mils
}

void ReadComment(FieldImport& import, QStringView comment) {
    if (comment.contains(u"Pt:")) return ReadCommentPoint(import, comment);
    if (comment.contains(u"Resection")) return void(import.Begin({}));
    if (comment.contains(u"-->BS/RO mean")) return ReadMeanOfReference(import, comment);
    ReadSetting(import, comment);
}

}  // namespace

void ParseNikonDtm300File(const QByteArray& file, FieldImport& import) {
    static constexpr Layout kRecords[] = {{u"0", Role::Sight, "***nsdvt"}, {u"1 2 3", Role::Point, "***nxyh"}};
    import.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u",");
    const auto kind = DtmKind(record);
    if (kind) Layouts{kRecords}.TakeNumbered(import, record, 2);
    if (kind != 2) return;
    DropStationWithoutSights(import);
    import.Begin(record.Text(4));
});
DropStationWithoutSights(import);
}  // namespace fieldor

void ParseNikonDtm400File(const QByteArray& file, FieldImport& import) {
    static constexpr Layout kRecords[] = {{u"2 5", Role::Sight, "***nksdvt"}, {u"3 4", Role::Point, "***nkxyh"}};
    import.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u",");
    const auto kind = DtmKind(record);
    if (!kind || line.size() < 5) return;
    if (kind == 0) return TakeStation(import, record, "***nki", "******nd");
    ImportedStation* station = import.Station();
    if (kind != 1 || !station) return Layouts{kRecords}.TakeNumbered(import, record, 2);
    const Values point = Read(import, record, "***nkxyh");
    std::tie(station->X, station->Y, station->H) = std::tie(point.position.X, point.position.Y, point.position.H);
    Take(import, Role::Point, point);
});
}

void ParseNikonRawFile(const QByteArray& file, FieldImport& import) {
    static constexpr Layout kRecords[] = {{u"SS F1 F2", Role::Sight, "*ntsdv*k"},
                                          {u"CP SO", Role::Sight, "*n*tsdv*k"},
                                          {u"UP MP CC RE", Role::Point, "*n*xyhk"}};
    import.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u",");
    const QStringView name = record[1].trimmed();
    if (name == u"CO") return ReadComment(import, From(line, record[1].size() + 1));
    if (name == u"ST") return TakeStation(import, record, "*n***i", "***n***d");
    Layouts{kRecords}.Take(import, name, record);
});
}

}  // namespace fieldor
