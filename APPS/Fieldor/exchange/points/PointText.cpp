#include "APPS/Fieldor/exchange/points/PointText.h"

#include <QScopeGuard>
#include <algorithm>
#include <stdexcept>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

using platform::FormatArg;
using platform::NumberStyle;
using platform::Value;

constexpr int kOfDegrees = 8;  // decimals: a few millimetres

const QString kBlank = QStringLiteral(" "), kUnknown = QStringLiteral("-");

QString SeparatorsOf(const PointFormat& format) {
    QString separators = QStringLiteral(",;|\t");
    separators.removeIf([&](QChar c) { return !format.line.contains(c); });
    return separators.isEmpty() ? kBlank : separators;
}

// How many values a format takes.
size_t FieldsOf(QStringView format) {
    size_t fields = 0;
    for (qsizetype i = 0; i < format.size(); ++i) {
        if (format[i] != u'%') continue;
        if (i + 1 < format.size() && format[i + 1] == u'%')
            ++i;
        else
            ++fields;
    }
    return fields;
}

// Whether a mere blank parts this field from the next one, which would take the place of an empty value. Fields that
// the line lacks are added behind blanks.
bool IsBeforeBlank(const PointFormat& format, qsizetype field) {
    const QString separators = SeparatorsOf(format);
    if (separators == kBlank) return true;
    const qsizetype known = FieldsOf(format.line);
    return field + 1 < format.columns.size() &&
           (field >= known || (field + 1 == known && !separators.contains(format.line.back())));
}

// How many characters of a text each field takes. Throws std::invalid_argument.
std::vector<qsizetype> RoomsOf(const QString& line) {
    constexpr int kLongest = 500;
    constexpr QChar kMark(1);
    std::vector<qsizetype> rooms(FieldsOf(line));
    for (size_t i = 0; i < rooms.size(); ++i) {
        std::vector<FormatArg> texts(rooms.size(), QString());
        texts[i] = QString(kLongest, kMark);
        rooms[i] = platform::Format(line, texts).count(kMark);
    }
    return rooms;
}

// A number is never changed: quotes keep readers from parting it at a mark that isn't even this line's separator.
QString NumberInLine(const PointFormat& format, const QString& nr) {
    if (format.asData) return format.asData(nr);
    return nr.contains(u';') || nr.contains(u'|') ? u'"' + nr + u'"' : nr;
}

class ValueWriter {
public:
    ValueWriter(const TSetup& setup, NumberStyle style, const PointFormat& format)
        : fSetup(setup), fStyle(style), fZeroForEmpty(format.zeroForEmpty), fFormat(format) {}

    // `decimals`: of X and Y.
    QString Text(const PointLetter& letter, const Value& value, bool isPlaced, int decimals, qsizetype field,
                 qsizetype room) const {
        if (letter.letter == u'n') return NumberInLine(fFormat, platform::ToText(value));
        if (letter.value == PointLetter::Value::Text) return TextInLine(fFormat, platform::ToText(value), field);
        const bool keepsPlace = fZeroForEmpty && IsBeforeBlank(fFormat, field);
        const QString unknown = keepsPlace ? kUnknown : QString();
        if (letter.IsPosition() && !isPlaced) return unknown;
        const double number = platform::ToNumber(value).value_or(0);
        switch (letter.value) {
            case PointLetter::Value::Integer:
                return fZeroForEmpty && platform::IsNull(value) ? QStringLiteral("0") : platform::ToText(value);
            case PointLetter::Value::Coordinate:
                if (!letter.IsPosition() && number == 0) return unknown;  // mp or mh
                return Rounded(number, letter.IsPosition() ? decimals : fSetup.ndig, room);
            case PointLetter::Value::Height:
                if (letter.letter == u'H' && number == 0) return QStringLiteral(" ");
                if (letter.letter == u'2' && number == 0) return unknown;
                if (number == 0 && (!keepsPlace || field + 1 == fFormat.columns.size())) return {};
                return Rounded(number, fSetup.ndigh, room);
            case PointLetter::Value::Date:
                if (platform::IsNull(value)) return unknown;
                return ShortDate(QDate::fromString(platform::ToText(value).left(10), Qt::ISODate));
            case PointLetter::Value::SpdWords:
                return SpdText(int(number));
            case PointLetter::Value::IsdWords:
                return IsdText(int(number));
            case PointLetter::Value::DecimalDegrees:
                return FormatAngleText(AngleText::DecimalDegrees, number, fDegrees, fStyle);
            case PointLetter::Value::Dms:
                return FormatAngleText(AngleText::Dms, number, fDegrees, fStyle);
            default:
                return {};
        }
    }

private:
    // To the decimals that the field holds: it would cut the others off.
    QString Rounded(double number, int decimals, qsizetype room) const {
        QString text = platform::FixedNumber(number, decimals, fStyle);
        while (text.size() > room && decimals > 0) text = platform::FixedNumber(number, --decimals, fStyle);
        return text;
    }

    const TSetup& fSetup;
    const int fDegrees = std::max(fSetup.ndigwsp, kOfDegrees);
    const NumberStyle fStyle;
    const bool fZeroForEmpty;
    const PointFormat& fFormat;
};

std::vector<const PointLetter*> LettersOf(const QString& columns) {
    std::vector<const PointLetter*> letters;
    for (const QChar letter : columns) letters.push_back(FindPointLetter(letter));
    return letters;
}

platform::Statement& RowOf(platform::Database& job, const std::vector<const PointLetter*>& letters) {
    QByteArray columns = "X, Y, H, Type";
    for (const PointLetter* letter : letters) columns.append(", ").append(letter->column);
    return job.Sql("select " + columns + " from POINTS where NrNum = ?1 and Nr = ?2");
}

// A transformation has stored latitudes and longitudes among the points. The decimals of metres would leave these half
// a kilometre off.
bool HasDegrees(platform::Database& job) {
    platform::Query tasks(job, "select 1 from MASTER where Type = 'TRU' and (TYP1 in (0, 2) or TYP2 in (0, 2))");
    tasks.Open();
    return !tasks.Eof();
}

bool LiesInPoland(double latitude, double longitude) {
    return latitude >= 49 && latitude < 55 && longitude >= 14 && longitude < 25;
}

}  // namespace

QString TextInLine(const PointFormat& format, QString text, qsizetype field) {
    if (format.asData) return format.asData(std::move(text));
    const QString separators = SeparatorsOf(format);
    const bool isLast = field + 1 == format.columns.size(), isBeforeBlank = IsBeforeBlank(format, field);
    if (separators == kBlank && isLast && format.line.endsWith(u's'))
        return text;  // it is all that is left of the line
    if (isBeforeBlank && format.zeroForEmpty && text.isEmpty()) return kUnknown;
    // Between blanks, readers take the other marks for separators, too.
    for (const QChar separator : isBeforeBlank ? QStringLiteral(" ,;|") : separators) text.replace(separator, u'.');
    return text;
}

bool HasZeroHeights(const PointFormat& format) {
    const qsizetype height = format.columns.indexOf(u'h');
    return height >= 0 && height + 1 < format.columns.size() && IsBeforeBlank(format, height);
}

std::expected<QStringList, QString> FormatPoints(platform::Database& job, const TSetup& setup,
                                                 const std::vector<Punkt>& points, const PointFormat& format,
                                                 NumberStyle style) {
    if (const auto usable = CheckWritable(format.columns); !usable) return std::unexpected(usable.error());
    const std::vector<const PointLetter*> letters = LettersOf(format.columns);
    QString line = format.line;
    while (FieldsOf(line) < letters.size()) line += QLatin1String(" %s");
    std::vector<FormatArg> texts(FieldsOf(line), QString());  // a format may have more fields than there are values
    std::vector<qsizetype> rooms;
    try {
        rooms = RoomsOf(line);
    } catch (const std::invalid_argument&) {
        return std::unexpected(QStringLiteral("Błędny format wiersza: ") + line);
    }

    const ValueWriter writer(setup, style, format);
    const bool hasDegrees = HasDegrees(job);
    platform::Statement& row = RowOf(job, letters);
    // While one statement stands on a row, the file is not locked anew for each point.
    platform::Statement& reading = job.Sql("select 1 from POINTS limit 1");
    const auto done = qScopeGuard([&] { reading.Reset(); });
    reading.Step();
    QStringList lines;
    for (const Punkt& point : platform::Stepping(QStringLiteral("Eksport punktów"), points)) {
        const auto parts = [&](QChar separator) { return point.Nr.contains(separator); };
        if (format.columns.contains(u'n') && !format.asData && std::ranges::any_of(SeparatorsOf(format), parts))
            return std::unexpected(QStringLiteral("W numerze punktu %1 jest znak, który rozdziela pola").arg(point.Nr));
        const QString nr = NumberInLine(format, point.Nr);
        row.Bind(1, PktNrNum(point.Nr)).Bind(2, QStringView(point.Nr));
        if (!row.Step()) continue;
        const bool isPlaced =
            IsPlaced(setup, {.X = row.Number(0), .Y = row.Number(1), .H = row.Number(2), .typ = int(row.Integer(3))});
        const bool isInDegrees = hasDegrees && LiesInPoland(row.Number(0), row.Number(1));
        const int decimals = isInDegrees ? std::max(setup.ndig, kOfDegrees) : setup.ndig;
        bool isCut = false;
        for (size_t i = 0; i < letters.size(); ++i) {
            const QString text = writer.Text(*letters[i], row.Column(int(i) + 4), isPlaced, decimals, i, rooms[i]);
            texts[i] = text.isEmpty() && format.asData ? kBlank : text;  // an empty cell would end its row
            using enum PointLetter::Value;
            isCut |= (letters[i]->value == Coordinate || letters[i]->value == Height) && text.size() > rooms[i];
        }
        row.Reset();
        if (isCut) return std::unexpected(QStringLiteral("Format wiersza obcina współrzędne punktu ") + point.Nr);
        lines << platform::Format(line, texts);
        if (format.columns.contains(u'n') && !lines.back().contains(nr))
            return std::unexpected(QStringLiteral("Format wiersza obcina numer punktu ") + point.Nr);
    }
    return lines;
}

std::expected<QString, QString> PointFileText(platform::Database& job, const TSetup& setup,
                                              const std::vector<Punkt>& points, const PointFormat& format,
                                              NumberStyle style) {
    auto lines =
        FormatPoints(job, setup, points, {.line = format.line, .columns = format.columns, .zeroForEmpty = true}, style);
    if (!lines) return std::unexpected(lines.error());
    if (!format.header.isEmpty()) lines->prepend(format.header);
    if (!format.trailer.isEmpty()) lines->append(format.trailer);
    return lines->isEmpty() ? QString() : lines->join(u'\n') + u'\n';
}

QString FormatAngleText(AngleText kind, double packed, int decimals, NumberStyle style) {
    if (kind == AngleText::DecimalDegrees)
        return platform::FixedNumber(AngleToRad(AngleUnit::Dms, packed).Degrees(), decimals, style);
    const QString text = platform::FixedNumber(RoundDms(decimals, packed), decimals, style);
    const qsizetype point = text.indexOf(style.separator);
    if (point < 0) return text + u'°';
    return text.left(point) + u'°' + text.mid(point + 1, 2) + u'\'' + text.mid(point + 3, 2) + style.separator +
           text.mid(point + 5);
}

QString FormatFixedDecimals(int integerDigits, double value) {
    const QString digits = platform::FixedNumber(std::abs(value), 3).right(integerDigits + 4);
    return value < 0 ? u'-' + digits : digits;
}

}  // namespace fieldor
