#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

#include <algorithm>
#include <cmath>

#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr char16_t kEndOfText = 3, kEndOfMedium = 0x19;
constexpr double kLargestValue = 1e12;  // beyond it lie only the marks of missing values, and damage

bool IsPadding(QChar c) { return c.unicode() < u' ' && c != u'\t' && c.unicode() != kEndOfMedium; }

// Behind ETX stands only a checksum.
QString WithoutFraming(QStringView line) {
    const qsizetype end = line.indexOf(QChar(kEndOfText));
    return (end < 0 ? line : line.left(end)).toString().removeIf(IsPadding);
}

// Behind the end of the line at `at`. Some transfers double the CR before LF.
qsizetype NextLineAt(QStringView text, qsizetype at) {
    qsizetype next = at;
    while (next < text.size() && next < at + 2 && text[next] == u'\r') ++next;
    return next < text.size() && text[next] == u'\n' ? next + 1 : at + 1;
}

// A sign, digits and a decimal mark: what nearly all fields hold, read without a copy. Up to 15 digits the quotient is
// the nearest double.
std::optional<double> PlainNumber(QStringView text) {
    constexpr std::int64_t kMostExact = 999'999'999'999'999;
    const bool negative = text[0] == u'-';
    std::int64_t digits = 0, divisor = 0;
    bool any = false;
    for (const QChar c : text.sliced(negative || text[0] == u'+')) {
        const int digit = c.unicode() - u'0';
        if (digit >= 0 && digit <= 9) {
            digits = digits * 10 + digit;
            divisor *= 10;
            any = true;
        } else if ((c == u'.' || c == u',') && divisor == 0) {
            divisor = 1;
        } else {
            return {};
        }
        if (std::max(digits, divisor) > kMostExact) return {};
    }
    if (!any) return {};
    return double(negative ? -digits : digits) / double(std::max<std::int64_t>(divisor, 1));
}

// Also with blanks behind its sign.
std::optional<double> SignedNumber(QStringView text) {
    if (const auto plain = PlainNumber(text)) return plain;
    const bool apart = text.size() > 1 && (text[0] == u'-' || text[0] == u'+') && text[1] == u' ';
    if (!apart) return platform::ReadNumber(text, platform::DecimalMark::Either);
    return platform::ReadNumber(text[0] + text.mid(1).trimmed().toString(), platform::DecimalMark::Either);
}

QString InUnit(AngleUnit unit) {
    constexpr QStringView kNames[] = {u"stopniach, minutach i sekundach", u"gradach", u"stopniach dziesiętnych",
                                      u"radianach"};
    return kNames[int(unit)].toString();
}

bool CanBeIn(AngleUnit unit, double angle) {
    constexpr double kCircle[] = {360, 400, 360, 6.2832};
    if (std::abs(angle) > kCircle[int(unit)]) return false;
    if (unit != AngleUnit::Dms) return true;
    const long long hundredthsOfSeconds = std::llround(std::abs(angle) * 1e6);
    return hundredthsOfSeconds / 10000 % 100 < 60 && hundredthsOfSeconds % 10000 <= 6000;
}

template <class Visit>
void EachAngle(std::vector<ImportedStation>& stations, std::optional<AngleUnit> unit, Visit visit) {
    for (ImportedStation& station : stations)
        for (ImportedSight& sight : station.sights) {
            if (sight.unit != unit) continue;
            TargetReading& reading = sight.reading;
            if (reading.direction) visit(*reading.direction, sight.line);
            if (reading.vertical && !reading.isHeightDifference) visit(*reading.vertical, sight.line);
        }
}

ImportedStation Continuation(const ImportedStation& station) {
    ImportedStation next{.nr = station.nr, .X = station.X, .Y = station.Y, .H = station.H};
    for (const ImportedSight& sight : station.sights)
        if (sight.isReference) next.sights.emplace_back(sight).reading = {.direction = sight.reading.direction};
    return next;
}

bool HasValues(const ImportedStation& station) {
    return station.instrumentHeight || station.X || std::ranges::any_of(station.sights, [](const ImportedSight& s) {
               return s.reading.direction || s.reading.distance || s.reading.vertical;
           });
}
bool HasValues(const ImportedLevelLine& line) {
    return std::ranges::any_of(line.readings, [](const StaffReading& row) { return row.reading.has_value(); });
}
bool HasValues(const ImportedPreciseLine& line) {
    return std::ranges::any_of(line.rows, [](const auto& row) { return row.back || row.ahead || row.side; });
}
bool HasValues(const ImportedMeasuringLine& line) {
    return std::ranges::any_of(line.rows, [](const auto& row) { return row.chainage || row.offset; });
}
template <class Task>
bool AnyHasValues(const std::vector<Task>& tasks) {
    return std::ranges::any_of(tasks, [](const Task& task) { return HasValues(task); });
}

}  // namespace

void FieldImport::EachLine(const QByteArray& file, const std::function<void(QStringView)>& read) {
    const QString decoded = platform::DecodeFile(file);
    const QStringView text = decoded;
    const char16_t* const chars = text.utf16();
    line = 0;
    for (qsizetype from = 0, end = 0; from < text.size(); from = NextLineAt(text, end)) {
        bool framed = false;
        for (end = from; end < text.size(); ++end) {
            if (chars[end] >= u' ') continue;
            if (chars[end] == u'\r' || chars[end] == u'\n') break;
            framed |= IsPadding(chars[end]);
        }
        ++line;
        const QStringView raw = text.sliced(from, end - from);
        framed ? read(WithoutFraming(raw)) : read(raw);
        if (end == text.size() && fLineOfNumber == line && !raw.contains(QChar(kEndOfText)))
            Remark(QStringLiteral("ostatni rekord nie ma końca linii: mógł zostać ucięty, sprawdź jego wartości"));
    }
}

ImportedStation& FieldImport::Begin(const QString& nr) { return stations.emplace_back(ImportedStation{.nr = nr}); }

bool FieldImport::NeedStation() {
    if (stations.empty()) Remark(QStringLiteral("pomiar przed pierwszym stanowiskiem pominięto"));
    return !stations.empty();
}

ImportedSight* FieldImport::LastSight() {
    ImportedStation* station = Station();
    return station && !station->sights.empty() ? &station->sights.back() : nullptr;
}

ImportedSight& FieldImport::Add(ImportedSight sight) {
    if (stations.empty()) Begin({});
    sight.line = line;
    sight.unit = fAngles;
    return stations.back().sights.emplace_back(std::move(sight));
}

void FieldImport::MeasuredFrom(std::optional<double> instrumentHeight) {
    if (!instrumentHeight) return;
    const ImportedStation& station = stations.empty() ? Begin({}) : stations.back();
    const auto dependsOnIt = [](const ImportedSight& sight) { return sight.reading.vertical.has_value(); };
    if (station.instrumentHeight && station.instrumentHeight != instrumentHeight &&
        std::ranges::any_of(station.sights, dependsOnIt)) {
        Remark(QStringLiteral("zmieniła się wysokość instrumentu: dalsze pomiary wpisano jako osobne stanowisko"));
        stations.push_back(Continuation(station));
    }
    stations.back().instrumentHeight = instrumentHeight;
}

void FieldImport::AddPoint(const QString& nr, const QString& code, const RecordedPosition& position) {
    if (nr.isEmpty()) return Remark(QStringLiteral("współrzędne bez numeru punktu"));
    if (!position.X || !position.Y) return Remark(QStringLiteral("brak współrzędnej punktu %1").arg(nr));
    points.push_back({.line = line,
                      .point = {.Nr = nr.left(kKeySize),
                                .X = *position.X,
                                .Y = *position.Y,
                                .H = position.H.value_or(0),
                                .kod = code.left(kCodeSize)},
                      .hasCoordinates = true});
}

void FieldImport::UnknownRecord(QStringView text) {
    if (!text.trimmed().isEmpty()) Remark(QStringLiteral("nieznany rekord [%1]").arg(text.left(20)));
}

std::optional<double> FieldImport::Number(QStringView field, double divisor) {
    fLineOfNumber = line;
    field = field.trimmed();
    if (field.isEmpty()) return {};
    const auto number = SignedNumber(field);
    if (number && std::abs(*number) < kLargestValue) return *number / divisor;
    Remark(QStringLiteral("Błędny format liczby [%1]").arg(field.left(40)));
    return {};
}

std::optional<double> FieldImport::Length(QStringView field, double divisor) {
    const auto number = Number(field, divisor);
    return number ? std::optional(*number * fMetresPerUnit) : std::nullopt;
}

void FieldImport::Converted(const QString& what) {
    if (!conversions.contains(what)) conversions << what;
}

void FieldImport::AnglesAreInMils() {
    fAngles.reset();
    if (!std::exchange(fToldMils, true))
        Remark(QStringLiteral("według pliku kąty są w tysięcznych; wpisano je bez przeliczenia"));
}

void FieldImport::LengthsAreIn(LengthUnit unit) {
    constexpr double kMetres[] = {1, 0.3048, 1200.0 / 3937};
    fMetresPerUnit = kMetres[int(unit)];
    if (unit != LengthUnit::Metre) Converted(QStringLiteral("Długości w pliku są w stopach: przeliczono je na metry"));
}

void FieldImport::AxesAre(AxisOrder order) {
    fAxes = order;
    if (order == AxisOrder::EastFirst)
        Converted(QStringLiteral("Według pliku współrzędna wschodnia jest pierwsza: wpisano ją jako Y"));
}

RecordedPosition FieldImport::Position(std::optional<double> first, std::optional<double> second,
                                       std::optional<double> H) const {
    return fAxes == AxisOrder::NorthFirst ? RecordedPosition{first, second, H} : RecordedPosition{second, first, H};
}

void FieldImport::ConvertAngles(std::optional<AngleUnit> inFile, AngleUnit ofJob) {
    const AngleUnit unit = inFile.value_or(ofJob);
    bool any = false;
    std::optional<platform::ReadError> contradiction;
    EachAngle(stations, inFile, [&](double angle, int itsLine) {
        any = true;
        if (contradiction || CanBeIn(unit, angle)) return;
        contradiction = {QStringLiteral("odczyt %1 nie może być kątem w %2; kąty wpisano bez przeliczenia")
                             .arg(platform::GeneralNumber(angle, 10), InUnit(unit)),
                         itsLine};
    });
    if (contradiction) return remarks.push_back(*contradiction);
    if (!any || unit == ofJob) return;
    EachAngle(stations, inFile, [&](double& angle, int) { angle = RadToAngle(ofJob, AngleToRad(unit, angle)); });
    Converted(QStringLiteral("Kąty w pliku są w %1: przeliczono je i wpisano w %2").arg(InUnit(unit), InUnit(ofJob)));
}

void FieldImport::Finish(AngleUnit ofJob) {
    if (FoundNothing()) {
        stations.clear();
        levelLines.clear();
        preciseLines.clear();
        measuringLines.clear();
        conversions.clear();
    }
    for (ImportedStation& station : stations)
        for (ImportedSight& sight : station.sights) {
            sight.reading.isHorizontal |= station.hasHorizontalDistances;
            sight.reading.isHeightDifference |= station.hasHeightDifferences;
        }
    if (!fToldMils) ConvertAngles({}, ofJob);
    for (const AngleUnit unit : {AngleUnit::Dms, AngleUnit::Gon, AngleUnit::Degrees, AngleUnit::Radians})
        ConvertAngles(unit, ofJob);
}

bool FieldImport::FoundNothing() const {
    return points.empty() && heights.empty() && !AnyHasValues(stations) && !AnyHasValues(levelLines) &&
           !AnyHasValues(preciseLines) && !AnyHasValues(measuringLines);
}

FieldImport ParseFieldFile(Parser parser, const QByteArray& file, const TSetup& setup) {
    FieldImport book;
    parser(file, book);
    book.Finish(UnitOfAngles(setup));
    return book;
}

QString NormalizePointNumber(QString nr) {
    if (nr.startsWith(u'+')) nr.remove(0, 1);
    if (nr.startsWith(u'-')) nr.remove(0, 1);
    qsizetype zeros = 0;
    while (zeros < nr.size() - 1 && nr.at(zeros) == u'0') ++zeros;
    return nr.isEmpty() ? QStringLiteral("0") : nr.remove(0, zeros);
}

QString NumberWithCode(const QString& nr, const QString& code) { return code.isEmpty() ? nr : nr + u',' + code; }

}  // namespace fieldor
