#include "APPS/Fieldor/exchange/recorder/upload/PointWriters.h"

#include <cmath>

#include "APPS/Fieldor/core/services/Setup.h"
#include "APPS/Fieldor/exchange/points/PointText.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {

using namespace Qt::StringLiterals;
using platform::FixedNumber;
using platform::Format;

namespace {

// What the fields of a format have room for: the characters of numbers and codes, and the digits before the decimal
// point.
struct Room {
    static constexpr int kAny = 100;
    int number = kAny, code = kAny, digits = kAny, digitsOfNegative = digits, decimals = 3;

    bool Holds(double value) const {
        return FixedNumber(std::abs(value), decimals).indexOf(u'.') <= (value < 0 ? digitsOfNegative : digits);
    }
};

void NoteMisfit(const Upload& upload, const Punkt& p, const Room& room) {
    if (!upload.misfits) return;
    if (p.Nr.size() > room.number) upload.misfits->cutNumbers << p.Nr;
    if (p.kod.size() > room.code) upload.misfits->changedCodes << p.Nr;
    if (!room.Holds(p.X) || !room.Holds(p.Y) || !room.Holds(p.H)) upload.misfits->cutCoordinates << p.Nr;
}

void NoteMisfits(const Upload& upload, const Room& room) {
    for (const Punkt& point : upload.points) NoteMisfit(upload, point, room);
}

// A code as one field of a line. Between blanks an empty one would be none, and the values behind it would move.
QString CodeBetween(QChar separator, const Upload& upload, const Punkt& p) {
    const bool isBlank = separator == u' ';
    if (p.kod.isEmpty()) return isBlank ? u"-"_s : QString();
    QString code = p.kod;
    for (QChar& c : code)
        if (c == separator || (isBlank && u",:;|"_s.contains(c))) c = u'.';  // readers take these for blanks
    if (code != p.kod && upload.misfits) upload.misfits->changedCodes << p.Nr;
    return code;
}

template <class Fits>
std::vector<Punkt> PointsThat(const Upload& upload, Fits fit) {
    std::vector<Punkt> points;
    for (const Punkt& p : upload.points)
        if (fit(p))
            points.push_back(p);
        else if (upload.misfits)
            upload.misfits->leftOut << p.Nr;
    return points;
}

// The points whose numbers a line of fields can hold.
std::vector<Punkt> WithoutInNumber(QChar separator, const Upload& upload) {
    return PointsThat(upload, [&](const Punkt& p) { return !p.Nr.contains(separator); });
}

// Two points must not become one: a format that fills up numbers with zeros knows no "0012" beside "12", which stays.
template <class Written>
std::vector<Punkt> WithOwnNumbers(const Upload& upload, Written written) {
    QHash<QString, QString> owners;
    for (const Punkt& p : upload.points) {
        QString& owner = owners[written(p.Nr)];
        if (owner.isEmpty() || p.Nr.size() < owner.size()) owner = p.Nr;
    }
    return PointsThat(upload, [&](const Punkt& p) { return owners[written(p.Nr)] == p.Nr; });
}

// Where the format has no way to leave it out.
double HeightOf(const Upload& upload, const Punkt& p) {
    if (!p.HasHeight() && upload.misfits) upload.misfits->zeroHeights << p.Nr;
    return p.H;
}

auto EachPoint(const Upload& upload) { return platform::Stepping(u"Eksport punktów"_s, upload.points); }

// `line` gets each point and its place, counted from `first`.
template <class Line>
QString Lines(const Upload& upload, Line line, qint64 first = 1) {
    QString text;
    for (const Punkt& point : EachPoint(upload)) text += line(point, first++) + u'\n';
    return text;
}

// By letters: n number, k code, and x, y, h with the decimals of the options. Between tabs an unknown height is empty.
QString Lines(const Upload& upload, QStringView format, std::string_view letters) {
    const QChar separator = format[format.indexOf(u"%s") + 2];
    const auto height = [&](const Punkt& p) {
        if (!p.HasHeight() && separator == u'\t') return QString();
        return FixedNumber(HeightOf(upload, p), upload.setup.ndigh);
    };
    return Lines(upload, [&](const Punkt& p, qint64) {
        std::vector<platform::FormatArg> values;
        for (const char letter : letters)
            values.emplace_back(letter == 'n'   ? p.Nr
                                : letter == 'k' ? CodeBetween(separator, upload, p)
                                : letter == 'h' ? height(p)
                                                : FixedNumber(letter == 'x' ? p.X : p.Y, upload.setup.ndig));
        return Format(format, values);
    });
}

QString GsiSign(double value) { return value < 0 ? u"-"_s : u"+"_s; }
QString Millimetres(double value, int width) { return GsiDigits(FixedNumber(std::abs(value) * 1000, 0), width); }

// The words of a block. That of an unknown height is left out.
struct GsiFormat {
    int width;
    QStringView position, height, code = {};
};
constexpr GsiFormat kGsi8{8, u"11%4.4d+%s 81...0%s%s 82...0%s%s ", u"83...0%s%s "};
constexpr GsiFormat kGsi8Coded{8, kGsi8.position, kGsi8.height, u"71....+%s "};
constexpr GsiFormat kGsi16{16, u"*11%4.4d+%s 81..10%s%s 82..10%s%s ", u"83..10%s%s "};
constexpr GsiFormat kGre{8, u"11%4.4d+%s.71....+10000000.81....%s%s.82....%s%s.", u"83....%s%s."};

QString GsiBlocks(const Upload& upload, const GsiFormat& format, int firstBlock) {
    constexpr int kBlockNumbers = 10000;  // a fifth digit would move all that follows it
    const int width = format.width;
    const auto digits = [width](const QString& nr) { return GsiDigits(nr, width); };
    const std::vector<Punkt> points = WithOwnNumbers(upload, digits);
    const Upload fitting{points, upload.setup, {}, upload.misfits};
    NoteMisfits(fitting, {.number = width, .code = format.code.isEmpty() ? Room::kAny : width, .digits = width - 3});
    const auto block = [&](const Punkt& p, qint64 number) {
        QString words = Format(format.position, {number % kBlockNumbers, digits(p.Nr), GsiSign(p.Y),
                                                 Millimetres(p.Y, width), GsiSign(p.X), Millimetres(p.X, width)});
        if (p.HasHeight()) words += Format(format.height, {GsiSign(p.H), Millimetres(p.H, width)});
        if (!format.code.isEmpty()) words += Format(format.code, {GsiDigits(p.kod, width)});
        return words;
    };
    return Lines(fitting, block, firstBlock);
}

QString FormatTopconRecord(const Upload& upload, const Punkt& p, int width) {
    return Format(u"_+%-10.10s_ x%10s_ y%10s_ z%10s",
                  {p.Nr, TopconValue(width, p.X), TopconValue(width, p.Y), TopconValue(width, HeightOf(upload, p))});
}

QString TopconRecords(const Upload& upload, int width) {
    const std::vector<Punkt> points = WithoutInNumber(u'_', upload);
    const Upload fitting{points, upload.setup, {}, upload.misfits};
    NoteMisfits(fitting, {.number = 10, .digits = width - 3, .digitsOfNegative = 6});
    QString text;
    for (const Punkt& point : EachPoint(fitting)) text += FormatTopconRecord(fitting, point, width);
    return text;
}

QString CsvLines(const Upload& upload, double Punkt::*first, double Punkt::*second, double factor = 1) {
    const auto line = [&](const Punkt& p, qint64) {
        return Format(u"%s,%0.3f,%0.3f,%0.3f,%s,%d",
                      {p.Nr, p.*first * factor, p.*second * factor, HeightOf(upload, p) * factor,
                       CodeBetween(u',', upload, p), qint64(p.typ)});
    };
    return Lines(upload, line) + u"\x04\n"_s;
}

enum class Codes { LeftOut, Written };
QString Labels(const Upload& upload, int integerDigits, Codes codes = Codes::LeftOut) {
    NoteMisfits(upload, {.digits = integerDigits});
    const auto labels = [&](const Punkt& p, qint64) {
        const QString code = codes == Codes::Written && !p.kod.isEmpty() ? u"4="_s + p.kod + u'\n' : QString();
        const QString height = p.HasHeight() ? u"\n39="_s + FormatFixedDecimals(integerDigits, p.H) : QString();
        return Format(u"5=%s\n%s37=%s\n38=%s%s", {p.Nr, code, FormatFixedDecimals(integerDigits, p.X),
                                                  FormatFixedDecimals(integerDigits, p.Y), height});
    };
    return Lines(upload, labels) + u">\n"_s;
}

QString Address(qint64 place, int width) { return GsiDigits(QString::number(place), width); }

QString M5Lines(const Upload& upload, QStringView format) {
    const std::vector<Punkt> points = WithoutInNumber(u'|', upload);
    const Upload fitting{points, upload.setup, {}, upload.misfits};
    NoteMisfits(fitting, {.number = 13, .code = 5});
    return Lines(fitting, [&](const Punkt& p, qint64 place) {
        return Format(format,
                      {Address(place, 5), p.Nr, p.kod.toUpper().replace(u'|', u'.'), p.X, p.Y, HeightOf(fitting, p)});
    });
}

QString Rec500Lines(const Upload& upload, double Punkt::*first, double Punkt::*second) {
    NoteMisfits(upload, {.number = 12});
    const auto line = [&](const Punkt& p, qint64 place) {
        return Format(u"   %s %12.12s                X %12.2f Y %13.2f Z %9.2f ",
                      {Address(place, 4), p.Nr, p.*first, p.*second, HeightOf(upload, p)});
    };
    return Lines(upload, line) + u"Z\n"_s;
}

const QString kSdr33Header = u"00NMSDR33 V04-04.02 000000-000-00 00:00 111111"_s;

}  // namespace

QString GsiDigits(const QString& text, int width) { return text.right(width).rightJustified(width, u'0'); }

QString TopconValue(int width, double value) {
    const QString digits = Millimetres(value, width);
    if (width < 10) return GsiSign(value) + digits;
    return value < 0 ? u'-' + digits.mid(1) : digits;
}

QString SdrText(const Upload& upload, const SdrFormat& format) {
    const int width = format.numberWidth;
    const bool isWide = width >= 12;
    const auto number = [&](const QString& nr) { return isWide ? nr.left(width) : GsiDigits(nr, width); };
    const std::vector<Punkt> points = WithOwnNumbers(upload, number);
    const Upload fitting{points, upload.setup, {}, upload.misfits};
    // Short numbers go with columns of ten characters; a longer value runs into the next one.
    NoteMisfits(fitting, isWide ? Room{.number = width}
                                : Room{.number = width, .digits = 7, .digitsOfNegative = 6, .decimals = 2});
    // In the mountains six decimals would push a height into the code.
    const QString recordOfHigh = QString(format.record).replace(u"%-10.6f"_s, u"%-10.4f"_s);
    constexpr int kCode = 16;
    const int heightWidth = isWide ? 16 : 10;
    QStringList lines(format.header);
    for (const Punkt& p : EachPoint(fitting)) {
        QString line = Format(FixedNumber(p.H, 6).size() > 10 ? recordOfHigh : format.record,
                              {number(p.Nr), p.X, p.Y, p.H, p.kod});
        // An unknown height is blank. It stands before the code.
        if (!p.HasHeight()) line.replace(line.size() - kCode - heightWidth, heightWidth, QString(heightWidth, u' '));
        lines << line;
    }
    quint16 checksum = 0;
    for (const char c : platform::EncodeReplacing(lines.join(QString()))) checksum += quint8(c);
    return u"\x02\n"_s + lines.join(u'\n') + u"\n\x03"_s + QString::number(checksum) + u'\n';
}

namespace writers {

QString Gsi8(const Upload& u) { return GsiBlocks(u, kGsi8, 0) + u"c\n"_s; }

QString Gif10(const Upload& u) { return u"c\nRCV"_s + u.answer + u'\n' + GsiBlocks(u, kGsi8, 1) + u"c\n"_s; }

QString Gre(const Upload& u) {
    return u"GBLMOP\nGDIAO"_s + QChar(u'A' + u.answer.toInt()) + u"OO\n"_s + GsiBlocks(u, kGre, 0);
}

QString Gsi16Stonex(const Upload& u) {
    return u"c\nFORM/SET/0\nJOB/SND/COORD/"_s + u.answer + u'\n' + GsiBlocks(u, kGsi16, 1);
}

QString Gsi16(const Upload& u) { return Gsi16Stonex(u) + u"c\n"_s; }

QString Gsi16FlexLine(const Upload& u) {
    return u"c\nFORM/SET/0\nc\nJOB/SND/COORD/"_s + u.answer + u'\n' + GsiBlocks(u, kGsi16, 1);
}

QString Gsi16SndCoords(const Upload& u) { return u"c\nSND/COORDS\n"_s + GsiBlocks(u, kGsi16, 1) + u"c\n"_s; }

QString Gsi8File(const Upload& u) { return GsiBlocks(u, kGsi8Coded, 0) + u"! ----+\n"_s; }

QString Gsi16File(const Upload& u) { return GsiBlocks(u, kGsi16, 0); }

QString Topcon9(const Upload& u) { return TopconRecords(u, 9); }

QString Topcon10(const Upload& u) { return TopconRecords(u, 10); }

QString Sdr33(const Upload& u) { return SdrText(u, {kSdr33Header, u"08TP%16.16s%-16.4f%-16.4f%-16.4f%-16.16s"_s, 12}); }

QString SdrToposet(const Upload& u) {
    return SdrText(u, {kSdr33Header, u"08KI%4.4s%-10.2f%-10.2f%-10.2f%-16.16s"_s, 4});
}

QString Sdr20(const Upload& u) {
    return SdrText(
        u, {u"00NMSDR20     V03-05    Oct-30-01 12:05 212111"_s, u"08TP%4.4s%-10.2f%-10.2f%-10.6f%-16.16s"_s, 4});
}

QString CsvYX(const Upload& u) { return CsvLines(u, &Punkt::Y, &Punkt::X); }

QString CsvXY(const Upload& u) { return CsvLines(u, &Punkt::X, &Punkt::Y); }

QString Foif(const Upload& u) { return CsvLines(u, &Punkt::X, &Punkt::Y, 1000); }

QString CommasXY(const Upload& u) { return Lines(u, u"%s,%s,%s,%s,%s", "nxyhk"); }

QString CommasYX(const Upload& u) { return Lines(u, u"%s,%s,%s,%s,%s", "nyxhk"); }

QString Blanks(const Upload& u) { return Lines(u, u"%s %s %s %s", "nxyh"); }

QString PavexWorkabout(const Upload& u) { return Lines(u, u"%s %s %s %s %s", "nkxyh") + u"\x1B\n"_s; }

QString PavexPsion(const Upload& u) { return Lines(u, u"%s\n%s\n%s\n%s", "nxyh"); }

QString DgCommands(const Upload& u) { return Lines(u, u"/Dg %s,%s,%s,%s", "xyhn"); }

QString TabbedXY(const Upload& u) { return Lines(u, u"%s\t%s\t%s", "nxy"); }

QString TabbedXYH(const Upload& u) { return Lines(u, u"%s\t%s\t%s\t%s", "nxyh"); }

QString Draw(const Upload& u) { return Lines(u, u"%s\n%s %s 0.00\n0.0 %s spch", "nxyh"); }

QString Geodimeter(const Upload& u) { return Labels(u, 10); }

QString Geodimeter400(const Upload& u) { return Labels(u, 5); }

QString Geodat(const Upload& u) { return u"LI="_s + u.answer + u'\n' + Labels(u, 5); }

QString Geodat600(const Upload& u) { return u"LI="_s + u.answer + u'\n' + Labels(u, 10, Codes::Written); }

// The instrument knows only digits.
QString ZeissR5(const Upload& u) {
    const auto number = [](const QString& nr) { return GsiDigits(nr, 4); };
    const std::vector<Punkt> numbered = PointsThat(u, [](const Punkt& p) { return !!platform::ReadInteger(p.Nr); });
    const std::vector<Punkt> points = WithOwnNumbers({numbered, u.setup, {}, u.misfits}, number);
    const Upload fitting{points, u.setup, {}, u.misfits};
    QString text;
    qint64 place = 0;
    for (const Punkt& p : EachPoint(fitting)) {
        const bool takesCode = p.kod.isEmpty() || platform::ReadInteger(p.kod);
        NoteMisfit(u, p, {.number = 4, .code = takesCode ? 3 : 0});
        text += Format(u"For R5|Adr %s|KR %3.3s%s|x %12.3f m   |y %12.3f m   |h %12.3f m   |\n",
                       {Address(++place, 4), takesCode ? p.kod : QString(), number(p.Nr), p.X, p.Y, HeightOf(u, p)});
    }
    return text + u"END\n"_s;
}

QString ZeissM5(const Upload& u) {
    return u'\n' + M5Lines(u, u"For M5|Adr %s|PI1%13.13s %5.5s         |X %15.3f m   |Y %15.3f m   |Z %15.3f m   | ") +
           u"END \n"_s;
}

QString ZeissM5File(const Upload& u) {
    return M5Lines(u, u"For M5|Adr %s|KD1%13.13s %5.5s         |X %15.3f m   |Y %15.3f m   |Z %15.3f m   | ");
}

QString ZeissRec(const Upload& u) { return u"A\n"_s + Rec500Lines(u, &Punkt::X, &Punkt::Y); }

QString ZeissElta2(const Upload& u) { return u'\n' + Rec500Lines(u, &Punkt::Y, &Punkt::X); }

// The first line stands twice.
QString Target(const Upload& u) {
    std::vector<Punkt> points(u.points.begin(), u.points.end());
    if (!points.empty()) points.insert(points.begin(), u.points.front());
    for (Punkt& p : points)
        if (p.kod.isEmpty()) p.kod = u"Kod"_s;
    const QString text = Lines({points, u.setup, {}, u.misfits}, u"%s %s 0 %s %s %s 0", "nkxyh");
    if (u.misfits)
        for (QStringList* numbers : {&u.misfits->changedCodes, &u.misfits->zeroHeights}) numbers->removeDuplicates();
    return text;
}

QString Nikon(const Upload& u) {
    const auto line = [&](const Punkt& p, qint64) {
        return Format(u"G,%s,%0.4f,%0.4f,%0.4f,%s", {p.Nr, p.X, p.Y, HeightOf(u, p), CodeBetween(u',', u, p)});
    };
    return u"A,01\n"_s + Lines(u, line) + u"Z\n"_s;
}

QString Pentax(const Upload& u) {
    const std::vector<Punkt> points = WithoutInNumber(u':', u);
    return Lines({points, u.setup, {}, u.misfits}, [&](const Punkt& p, qint64) {
        return Format(u"0022:%s:%10.3f:%10.3f:%10.3f:", {p.Nr, p.X, p.Y, HeightOf(u, p)});
    });
}

QString Uom3(const Upload& u) {
    NoteMisfits(u, {.number = 12});
    QString text;
    for (const Punkt& p : EachPoint(u))
        text += Format(u"%12.12s%12.12s%12.12s%12.3f%12.3f%12.3f%12.12s",
                       {u"2100"_s, p.Nr, p.kod, p.X, p.Y, HeightOf(u, p), QString()});
    return text;
}

QString South(const Upload& u) {
    return Lines(u, [&](const Punkt& p, qint64) {
        return Format(u"%s,%0.3f,%0.3f,%0.3f,%s", {p.Nr, p.Y, p.X, HeightOf(u, p), CodeBetween(u',', u, p)});
    });
}

QString PocketIni(const Upload& u) {
    const std::vector<Punkt> points = WithoutInNumber(u';', u);
    const auto line = [&](const Punkt& p, qint64 place) {
        return Format(u"%d=%s;0;%0.2f;%0.2f;%0.2f;%s;;;",
                      {place, p.Nr, p.X, p.Y, HeightOf(u, p), CodeBetween(u';', u, p)})
            .replace(u',', u'.');
    };
    return u"[Points]\n"_s + Lines({points, u.setup, {}, u.misfits}, line) +
           Format(u"[cGeo]\nVersion=1.0\nPtsCount=%d\nObjCount=0\n", {qint64(points.size())});
}

}  // namespace writers
}  // namespace fieldor
