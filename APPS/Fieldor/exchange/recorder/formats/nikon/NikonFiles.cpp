// The three generations of Nikon's files.
#include <QRegularExpression>

#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/nikon/Nikon.h"

namespace fieldor {

using namespace raw;

namespace {

// The kind of a line whose first field says that it holds data.
std::optional<int> DtmKind(const Record& record) {
    return platform::ReadInt(record[1]) == 1 ? platform::ReadInt(record[2]) : std::nullopt;
}

// A station's record has its reference too, if there was one.
void TakeStation(FieldImport& book, const Record& record, std::string_view station, std::string_view reference) {
    Take(book, Role::Station, Read(book, record, station));
    Values sight = Read(book, record, reference);
    if (!sight.nr.isEmpty()) Take(book, Role::Reference, std::move(sight));
}

// "1002-1.63": some write the height of the instrument behind the number of the station.
std::optional<double> TakeHeightOff(FieldImport& book, QString& nr) {
    static const QRegularExpression kBoth(QStringLiteral("^(.+)-([0-3]\\.[0-9]{2,3})$"));
    const QRegularExpressionMatch both = kBoth.match(nr);
    if (!both.hasMatch()) return {};
    nr = both.captured(1);
    return book.Length(both.capturedView(2));
}

void DropStationWithoutSights(FieldImport& book) {
    if (book.Station() && !book.LastSight()) book.stations.pop_back();
}

// The text between the next colon and `end`.
QStringView Labelled(QStringView& rest, QStringView end) {
    Next(rest, u":");
    return Next(rest, end);
}

// "Pt:12 Code:BUD X 100.0 m Y 200.0 m Z 10.0"
void ReadCommentPoint(FieldImport& book, QStringView rest) {
    const bool hasCode = rest.contains(u"Code:");
    const QString nr = Plain(Labelled(rest, u" ")), code = hasCode ? Plain(Labelled(rest, u" ")) : QString();
    const Record words = Record::Words(rest);
    RecordedPosition position;
    (words.Text(1).toUpper() == u"Y" ? position.Y : position.X) = book.Length(words[2]);
    (words.Text(4).toUpper() == u"X" ? position.X : position.Y) = book.Length(words[5]);
    position.H = book.Length(words[8]);
    book.AddPoint(nr, code, position);
}

void ReadMeanOfReference(FieldImport& book, QStringView rest) {
    ImportedSight* sight = book.LastSight();
    if (!sight) return;
    Next(rest, u":");
    Labelled(rest, u"G");
    sight->reading.vertical = book.Number(Labelled(rest, u"G"));
    sight->reading.distance = book.Length(Labelled(rest, u" "));
    sight->reading.targetHeight = book.Length(Labelled(rest, u"G"));
}

void ReadSetting(FieldImport& book, QStringView comment) {
    const QStringView name = Next(comment, u":").trimmed();
    const QString value = Plain(comment).toUpper();
    if (name == u"Coord Order") book.AxesAre(value.startsWith(u'E') ? AxisOrder::EastFirst : AxisOrder::NorthFirst);
    if (name == u"Dist Units" && !value.startsWith(u'M'))
        book.LengthsAreIn(value.contains(u"US") ? LengthUnit::SurveyFoot : LengthUnit::Foot);
    if (name == u"Angle Units") ReadAngleLetter(book, QChar(First(value)).toLower());  // DDDMMSS, Gons, Mils
    if (name == u"Zero VA" && value != u"ZENITH")
        book.Remark(QStringLiteral("według pliku kąty pionowe nie są zenitalne; wpisano je bez przeliczenia"));
}

// "TI  INPUT  th 2.000 m  ih 1.480 m": the M3 may tell the height of the instrument nowhere else.
void ReadTypedHeight(FieldImport& book, const Record& words) {
    for (int i = 1; words[1] == u"TI" && i < words.Count(); ++i)
        if (words[i] == u"ih") book.InstrumentIsAt(book.Length(words[i + 1]));
}

// The faces F1 and F2 of the backsight, read before the circle is set: their direction is not the station's. Where no
// backsight was named, they say nothing more. True: the record is one of them.
bool ReadFaceOfReference(FieldImport& book, const Record& record) {
    if (record.Text(2).isEmpty() && record.Text(4).isEmpty()) return true;
    ImportedSight* reference = book.LastSight();
    if (!reference || !reference->isReference || reference->nr != record.Text(2)) return false;
    if (record[1].trimmed() == u"F1" && !reference->reading.distance) {
        TargetReading read = Read(book, record, "*ntsdv").reading;
        if (const auto set = reference->reading.direction) read.direction = set;
        reference->reading = read;
    }
    return true;
}

void ReadComment(FieldImport& book, QStringView comment) {
    if (comment.contains(u"Pt:")) return ReadCommentPoint(book, comment);
    if (comment.contains(u"Resection")) return void(book.Begin({}));
    if (comment.contains(u"-->BS/RO mean")) return ReadMeanOfReference(book, comment);
    ReadSetting(book, comment);
}

}  // namespace

void ParseNikonDtm300File(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {{u"0", Role::Sight, "***nsdvt"}, {u"1 3", Role::Point, "***nxyh"}};
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u",");
        const auto kind = DtmKind(record);
        if (kind != 2) return kind ? Layouts{kRecords}.TakeNumbered(book, record, 2) : void();
        Values station = Read(book, record, "***nxyh");
        station.instrumentHeight = TakeHeightOff(book, station.nr);
        DropStationWithoutSights(book);
        Take(book, Role::StationAndPoint, std::move(station));
    });
    DropStationWithoutSights(book);
}

void ParseNikonDtm400File(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {{u"2 5", Role::Sight, "***nksdvt"}, {u"3 4", Role::Point, "***nkxyh"}};
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u",");
        const auto kind = DtmKind(record);
        if (!kind || line.size() < 5) return;
        if (kind == 0) return TakeStation(book, record, "***nki", "******nd");
        if (kind != 1 || !book.Station()) return Layouts{kRecords}.TakeNumbered(book, record, 2);
        const Values point = Read(book, record, "***nkxyh");
        if (point.nr == book.Station()->nr) book.PlaceStation(point.position);
        Take(book, Role::Point, point);
    });
}

void ParseNikonRawFile(const QByteArray& file, FieldImport& book) {
    static constexpr Layout kRecords[] = {{u"SS F1 F2", Role::Sight, "*ntsdv*k"},
                                          {u"CP SO", Role::Sight, "*n*tsdv*k"},
                                          {u"UP MP MC CC RE", Role::Point, "*n*xyhk"}};
    book.EachLine(file, [&](QStringView line) {
        const Record record = Record::Split(line, u",");
        const QStringView name = record[1].trimmed();
        if (name == u"CO") {
            ReadTypedHeight(book, Record::Words(record[2]));
            return ReadComment(book, From(line, record[1].size() + 1));
        }
        if (name == u"ST") return TakeStation(book, record, "*n***i", "***n***d");
        if (IsOneOf(name, u"F1 F2") && ReadFaceOfReference(book, record)) return;
        Layouts{kRecords}.Take(book, name, record);
    });
}

}  // namespace fieldor
