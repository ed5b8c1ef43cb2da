// Records whose fields begin with two letters that say what they are: "SS,OP1,FP3,AR90.3000".
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/programs/Programs.h"

namespace fieldor {

using namespace raw;

namespace {

QString CodeOf(QStringView field) { return Plain(field.left(2)).toUpper(); }

// The value of the last field with one of these codes; nothing when the record has none.
std::optional<QStringView> Coded(const Record& record, QStringView codes) {
    for (int i = record.Count(); i > 1; --i)
        if (IsOneOf(CodeOf(record[i]), codes)) return From(record[i], 2);
    return {};
}
QStringView ValueOf(const Record& record, QStringView codes) { return Coded(record, codes).value_or(QStringView()); }

// The record MO.
void ReadLengthUnit(FieldImport& book, const Record& record) {
    const QStringView unit = ValueOf(record, u"UN").trimmed();
    book.LengthsAreIn(unit == u"0" ? LengthUnit::Foot : unit == u"2" ? LengthUnit::SurveyFoot : LengthUnit::Metre);
}

class Rw5Parser {
public:
    explicit Rw5Parser(FieldImport& book) : fBook(book) { book.AnglesAreIn(AngleUnit::Dms); }

    void ReadLine(QStringView line) {
        const Record record = Record::Named(line, u",:", u",");
        const QString name = record.Text(1);
        if (IsOneOf(name, u"SS BD TR FD")) return ReadSight(record);
        if (IsOneOf(name, u"BR FR OF GPS")) return TellSkipped(name);
        if (name == u"MO" || name == u"--MO") return ReadModes(record);
        if (name == u"LS") return ReadHeights(record);
        if (name == u"BK") return ReadStation(WithoutCodes(record));
        if (name == u"SP" || name == u"OC") return ReadPoint(record);
        if (name == u"--GSAL") fSatellite = Read(fBook, WithoutCodes(record, 3), "*yxh").position;
        if (IsOneOf(name, u"--Reading1(D) --Reading2(D) --Reading3(D)")) ReadRepeatedSight(line);
    }

private:
    static Record WithoutCodes(const Record& record, int length = 2) {
        Record values;
        for (int i = 1; i <= record.Count(); ++i) values.Append(From(record[i], length));
        return values;
    }

    // Readings in the second face, corrections of eccentric sights, and points of a receiver.
    void TellSkipped(const QString& name) {
        if (fSkipped.contains(name)) return;
        fSkipped << name;
        fBook.Remark(QStringLiteral("pominięto ten i dalsze rekordy %1").arg(name));
    }

    void ReadModes(const Record& record) {
        ReadLengthUnit(fBook, record);
        fBook.AnglesAreIn(ValueOf(record, u"AU").trimmed() == u"1" ? AngleUnit::Gon : AngleUnit::Dms);
    }

    // Either may come alone, and both may come behind the station's reference.
    void ReadHeights(const Record& record) {
        if (const auto rod = Coded(record, u"HR")) fRodHeight = fBook.Length(*rod);
        const auto instrument = Coded(record, u"HI");
        if (!instrument) return;
        fBook.InstrumentIsAt(fInstrumentHeight = fBook.Length(*instrument));
    }

    void Begin(const QString& station) {
        fBook.Begin(station);
        fBook.InstrumentIsAt(fInstrumentHeight);
    }

    void ReadStation(const Record& values) {
        Begin(values.Text(2));
        Take(fBook, Role::Reference, Read(fBook, values, "**n*d"));
    }

    void ReadSight(const Record& record) {
        const QString station = Plain(From(record[2], 2));
        if (!station.isEmpty() && (!fBook.Station() || fBook.Station()->nr != station)) Begin(station);
        TargetReading reading = Read(fBook, WithoutCodes(record), "***dvs").reading;
        reading.targetHeight = fRodHeight;
        reading.isHorizontal = CodeOf(record[6]) == u"HD";
        reading.isHeightDifference = CodeOf(record[5]) == u"CE";
        if (reading.isHeightDifference && reading.vertical) reading.vertical = fBook.Length(From(record[5], 2));
        for (const int field : {4, 5})
            if (IsOneOf(CodeOf(record[field]), u"AZ AL DL DR BR VA"))
                fBook.Remark(QStringLiteral("kąt [%1] nie jest kierunkiem ani kątem zenitalnym; wpisano go bez "
                                            "przeliczenia")
                                 .arg(record[field]));
        fBook.Add({.nr = Plain(From(record[3], 2)),
                   .code = record.Text(7),
                   .reading = reading,
                   .satellite = std::exchange(fSatellite, {})});
    }

    // A comment may follow the distance without a comma.
    void ReadRepeatedSight(QStringView rest) {
        Next(rest, u",:");
        Record record;
        while (!rest.isEmpty()) record.Append(Next(rest, record.Count() == 3 ? u",-" : u",").trimmed());
        Take(fBook, Role::Sight, Read(fBook, WithoutCodes(record), "ndvs*t"));
    }

    void ReadPoint(const Record& record) {
        const Values point = Read(fBook, WithoutCodes(record), "*nxyh");
        fBook.AddPoint(point.nr, record[6].trimmed().toString(), point.position);
    }

    FieldImport& fBook;
    std::optional<double> fInstrumentHeight, fRodHeight;
    QStringList fSkipped;
    RecordedPosition fSatellite;  // for the next sight
};

class PowerTopoParser {
public:
    explicit PowerTopoParser(FieldImport& book) : fBook(book) {}

    void ReadLine(QStringView line) {
        const Record record = Record::Split(line, u",");
        const QString name = record.Text(1);
        if (IsOneOf(name, u"SS SK OB TR BR")) return ReadSight(record);
        if (name == u"MO") return ReadLengthUnit(fBook, record);
        if (name == u"OC") return ReadStation(record);
        if (name == u"LS") return ReadHeights(record);
        if (name == u"SP" || name == u"DE") return ReadPoint(record, u"N", u"E", Plain(ValueOf(record, u"CD")));
        if (name == u"GPS") return ReadPoint(record, u"LA", u"LN", {});
        ImportedSight* last = fBook.LastSight();
        if (name == u"BK" && last && last->nr == Plain(ValueOf(record, u"BP"))) last->isReference = true;
    }

private:
    void ReadStation(const Record& record) {
        const auto nr = Coded(record, u"PN OP");
        ImportedStation& station = std::exchange(fAwaitsName, false) ? *fBook.Station() : fBook.Begin({});
        if (nr) station.nr = Plain(*nr);
    }

    void ReadHeights(const Record& record) {
        if (const auto target = Coded(record, u"HR")) fTargetHeight = fBook.Length(*target);
        fBook.InstrumentIsAt(fBook.Length(ValueOf(record, u"HI")));
    }

    void ReadSight(const Record& record) {
        const QString station = Plain(ValueOf(record, u"OP"));
        if (!station.isEmpty() && (!fBook.Station() || fBook.Station()->nr != station)) {
            fBook.Begin(station);
            fAwaitsName = true;
        }
        fBook.AnglesAreIn({});
        fBook.Add({.nr = Plain(ValueOf(record, u"FP BP")),
                   .code = Plain(ValueOf(record, u"CD")),
                   .reading = {.direction = ParseDmsAngleText(ValueOf(record, u"AR")),
                               .distance = fBook.Length(ValueOf(record, u"SD")),
                               .vertical = ParseDmsAngleText(ValueOf(record, u"ZE")),
                               .targetHeight = fTargetHeight}});
    }

    void ReadPoint(const Record& record, QStringView north, QStringView east, const QString& code) {
        const auto value = [&](QStringView which) { return fBook.Length(ValueOf(record, which)); };
        fBook.AddPoint(Plain(ValueOf(record, u"PN")), code, {value(north), value(east), value(u"EL")});
    }

    // A number, or 123°45'30" as a packed one. In UTF-8 the degree sign has a letter before it.
    std::optional<double> ParseDmsAngleText(QStringView text) {
        if (!text.contains(u'°')) return fBook.Number(text);
        fBook.AnglesAreIn(AngleUnit::Dms);
        const QString plain = Plain(text).remove(u'Â');
        QStringView rest = plain;
        const QString degrees = Next(rest, u"°").toString(), minutes = Next(rest, u"'").toString();
        const QString seconds = Next(rest, u".\"").toString();
        return fBook.Number(degrees + u'.' + minutes.rightJustified(2, u'0') + seconds.rightJustified(2, u'0') +
                            Before(rest, u'"').toString());
    }

    FieldImport& fBook;
    std::optional<double> fTargetHeight;
    bool fAwaitsName = false;  // a free station: its sights come before its own record
};

}  // namespace

void ParseCarlsonRw5File(const QByteArray& file, FieldImport& book) {
    Rw5Parser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadLine(line); });
}

void ParseRecordCodeFile(const QByteArray& file, FieldImport& book) {
    PowerTopoParser parser(book);
    book.EachLine(file, [&](QStringView line) { parser.ReadLine(line); });
}

}  // namespace fieldor
