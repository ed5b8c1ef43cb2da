/*
 * Collects the stations, sights, points and levelling rows of a field survey file and brings them
 * into the form and angle unit of a job. ParseFieldFile hands an empty FieldImport to a parser,
 * which can cut the file with EachLine, read fields with Number and Length, and store records with
 * Begin, Add and AddPosition. Units, axis order, target and instrument height are running state
 * that applies to what is read afterwards, so they must be set before the values they govern.
 * Finish then does what needs the whole file: it parts codes from numbers, splits stations, merges
 * points, refuses long numbers and converts angles, in an order on which the steps depend.
 */
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

#include <QHash>
#include <QSet>
#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr char16_t kEndOfText = 3, kEndOfMedium = 0x19;
constexpr double kLargestValue = 1e12;  // beyond it lie only the marks of missing values, and damage

// The end-of-medium mark stays in the line and reaches the reader. ETX counts as padding too, so
// WithoutFraming has to cut at it before it removes padding.
bool IsPadding(QChar c) { return c.unicode() < u' ' && c != u'\t' && c.unicode() != kEndOfMedium; }

// Behind ETX stands only a checksum.
QString WithoutFraming(QStringView line) {
    const qsizetype end = line.indexOf(QChar(kEndOfText));
    return (end < 0 ? line : line.left(end)).toString().removeIf(IsPadding);
}

// Behind the end of the line at `at`. Some transfers double the CR before LF.
qsizetype NextLineAt(QStringView text, qsizetype at) {
    // Up to two CRs are passed over, but only if LF follows. Otherwise the line end is the single
    // character at `at`, so two CRs without LF enclose an empty line.
    qsizetype next = at;
    while (next < text.size() && next < at + 2 && text[next] == u'\r') ++next;
    return next < text.size() && text[next] == u'\n' ? next + 1 : at + 1;
}

// A sign, digits and a decimal mark: what nearly all fields hold, read without a copy. Up to 15 digits the quotient is
// the nearest double.
std::optional<double> PlainNumber(QStringView text) {
    // Below 2^53 both integers convert to double exactly, so the one division is the only
    // rounding. The check after each character also keeps the 64-bit values from overflowing;
    // longer numbers go to ReadNumber.
    constexpr std::int64_t kMostExact = 999'999'999'999'999;
    // The text must not be empty; Number returns before it gets here with a blank field.
    const bool negative = text[0] == u'-';
    // A divisor of 0 means that no decimal mark has come yet, and multiplying by 10 leaves it so.
    // For "12,5" the mark sets it to 1 and the last digit to 10, which gives 125 / 10. A second
    // mark finds it nonzero and ends the attempt.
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
    // For "- 12.5" the sign is joined to the trimmed rest, and ReadNumber gets "-12.5".
    const bool apart = text.size() > 1 && (text[0] == u'-' || text[0] == u'+') && text[1] == u' ';
    if (!apart) return platform::ReadNumber(text, platform::DecimalMark::Either);
    return platform::ReadNumber(text[0] + text.mid(1).trimmed().toString(), platform::DecimalMark::Either);
}

QString InUnit(AngleUnit unit) {
    // Indexed by the value of AngleUnit, like kCircle in CanBeIn: a change in the order of that
    // enum must be made in both tables. The forms fit behind the Polish "w" in the messages of
    // ConvertAngles.
    constexpr QStringView kNames[] = {u"stopniach, minutach i sekundach", u"gradach", u"stopniach dziesiętnych",
                                      u"radianach"};
    return kNames[int(unit)].toString();
}

bool CanBeIn(AngleUnit unit, double angle) {
    constexpr double kCircle[] = {360, 400, 360, 6.2832};
    if (std::abs(angle) > kCircle[int(unit)]) return false;
    if (unit != AngleUnit::Dms) return true;
    // Such an angle is written as degrees, then two digits each of minutes and seconds behind the
    // decimal mark. 12.3045 becomes 12304500, from which come 30 minutes and 4500 hundredths of a
    // second; 12.75 would have 75 minutes and is refused. Rounding keeps binary fractions from
    // losing a unit, and exactly 60 seconds still passes, as a rounded reading may show it.
    const long long hundredthsOfSeconds = std::llround(std::abs(angle) * 1e6);
    return hundredthsOfSeconds / 10000 % 100 < 60 && hundredthsOfSeconds % 10000 <= 6000;
}

// Visits only the sights recorded under exactly this unit, where an empty one matches those
// without any. Angles are passed by reference, so a visitor may change them. A vertical reading
// that is a height difference is a length and is left out.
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

bool IsEqual(double a, double b) { return std::abs(a - b) < 0.0001; }

// A height that only one of the two points has is no disagreement; MergeEqualPoints then carries
// it over.
bool Agree(const Punkt& a, const Punkt& b) {
    return IsEqual(a.X, b.X) && IsEqual(a.Y, b.Y) && (!a.HasHeight() || !b.HasHeight() || IsEqual(a.H, b.H));
}

// Without a distance there is no height to compute.
bool DependsOnHeight(const ImportedSight& sight) {
    return sight.instrumentHeight && sight.reading.vertical && sight.reading.distance;
}

// With what may orient it too. Many formats mark no references: there it is the sights without a distance, or else the
// first one. Without a number, another height tells that the instrument stands on another point.
ImportedStation Continuation(const ImportedStation& station) {
    if (station.nr.isEmpty()) return {};
    ImportedStation next{
        .nr = station.nr, .code = station.code, .X = station.X, .Y = station.Y, .H = station.H, .line = station.line};
    // Only the direction is kept, so no distance or vertical reading is entered twice. The unit of
    // the sight stays, and ConvertAngles later converts the copy like the original. Having no
    // distance, a copy is copied again if the height changes once more.
    const auto copy = [&](const ImportedSight& sight) {
        next.sights.emplace_back(sight).reading = {.direction = sight.reading.direction};
    };
    for (const ImportedSight& sight : station.sights)
        if (sight.isReference || !sight.reading.distance) copy(sight);
    // PartByHeights gets here only after a sight has gone into the station, so there is a first
    // one.
    if (next.sights.empty()) copy(station.sights.front());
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

// Commas in the texts become dots because level numbers are joined with their codes again, and
// RefuseLongNumbers takes what stands before the first comma as the number.
void PartNumberAndCode(QString& nr, QString& code) {
    TakeCodeOff(nr, code);
    for (QString* text : {&nr, &code}) text->replace(u',', u'.');
}

}  // namespace

void FieldImport::EachLine(const QByteArray& file, const std::function<void(QStringView)>& read) {
    const QString decoded = platform::DecodeFile(file);
    // The views given to `read` point into this local text, or into a temporary copy for framed
    // lines. A reader that keeps any of it must copy it.
    const QStringView text = decoded;
    const char16_t* const chars = text.utf16();
    line = 0;
    for (qsizetype from = 0, end = 0; from < text.size(); from = NextLineAt(text, end)) {
        // Lines without padding, the usual case, are passed on without a copy.
        bool framed = false;
        for (end = from; end < text.size(); ++end) {
            if (chars[end] >= u' ') continue;
            if (chars[end] == u'\r' || chars[end] == u'\n') break;
            framed |= IsPadding(chars[end]);
        }
        // Counted before the call, since Add, AddPoint and Number note the current line with what
        // they store.
        ++line;
        const QStringView raw = text.sliced(from, end - from);
        framed ? read(WithoutFraming(raw)) : read(raw);
        // Only a last line from which a number was requested is worth the remark. An ETX shows
        // that the record is complete even without a line end.
        if (end == text.size() && fLineOfNumber == line && !raw.contains(QChar(kEndOfText)))
            Remark(QStringLiteral("ostatni rekord nie ma końca linii: mógł zostać ucięty, sprawdź jego wartości"));
    }
}

ImportedStation& FieldImport::Begin(const QString& nr) {
    NamesStation();
    return Append(nr);
}

// A height waiting in fNewHeight goes to this station and is used up. The reference returned, like
// those of Add and LastSight, holds only until the vector grows again.
ImportedStation& FieldImport::Append(const QString& nr) {
    fGoesOnAt.reset();
    return stations.emplace_back(
        ImportedStation{.nr = nr, .instrumentHeight = std::exchange(fNewHeight, {}), .line = line});
}

bool FieldImport::NeedStation() {
    if (stations.empty()) Remark(QStringLiteral("pomiar przed pierwszym stanowiskiem pominięto"));
    return !stations.empty();
}

ImportedSight* FieldImport::LastSight() {
    ImportedStation* station = Station();
    return station && !station->sights.empty() ? &station->sights.back() : nullptr;
}

// A sight before any station opens one without a number. Each sight keeps the unit and height in
// force when it was read, so later changes in the file don't touch it.
ImportedSight& FieldImport::Add(ImportedSight sight) {
    ImportedStation& station = stations.empty() ? Append({}) : *Station();
    sight.line = line;
    sight.unit = fAngles;
    sight.instrumentHeight = station.instrumentHeight;
    fNewHeight.reset();
    return station.sights.emplace_back(std::move(sight));
}

// Behind sights it is still open whether a height belongs to this station or the next, so it is
// noted for both. If 1.62 follows a sight taken at 1.50, another sight gets 1.62 and Add drops the
// waiting copy; if a new station follows instead, Append gives it the 1.62. An empty height
// changes nothing.
void FieldImport::InstrumentIsAt(std::optional<double> height) {
    if (!height) return;
    ImportedStation* station = Station();
    if (station) station->instrumentHeight = height;
    if (!station || !station->sights.empty()) fNewHeight = height;
}

void FieldImport::PlaceStation(const RecordedPosition& position) {
    if (ImportedStation* station = Station())
        std::tie(station->X, station->Y, station->H) = std::tie(position.X, position.Y, position.H);
}

// With a target set, the position belongs to that point. Otherwise it is the station's: it fills
// in coordinates the station lacks, and is listed as a point if the station has a number. Without
// any station the empty number leads to the remark in AddPoint.
void FieldImport::AddPosition(const RecordedPosition& position) {
    if (fTarget) return AddPoint(fTarget->first, fTarget->second, position);
    const ImportedStation* station = Station();
    if (station && !station->X) PlaceStation(position);
    if (!station || !station->nr.isEmpty()) AddPoint(station ? station->nr : QString(), {}, position);
}

// A position without number, X or Y is dropped with a remark, while a missing height goes in as 0.
void FieldImport::AddPoint(const QString& nr, const QString& code, const RecordedPosition& position,
                           std::optional<bool> isMeasured) {
    if (nr.isEmpty()) return Remark(QStringLiteral("współrzędne bez numeru punktu"));
    if (!position.X || !position.Y) return Remark(QStringLiteral("brak współrzędnej punktu %1").arg(nr));
    points.push_back(
        {.line = line,
         .point =
             {.Nr = nr, .X = *position.X, .Y = *position.Y, .H = position.H.value_or(0), .kod = code.left(kCodeSize)},
         .hasCoordinates = true,
         .isMeasured = isMeasured});
}

void FieldImport::UnknownRecord(QStringView text) {
    if (!text.trimmed().isEmpty()) Remark(QStringLiteral("nieznany rekord [%1]").arg(text.left(20)));
}

std::optional<double> FieldImport::Number(QStringView field, double divisor) {
    // Set even for a blank field, as EachLine needs to know only that the line was read as a
    // record with numbers.
    fLineOfNumber = line;
    field = field.trimmed();
    if (field.isEmpty()) return {};
    const auto number = SignedNumber(field);
    // The limit applies to the number as written, before the divisor: "12345" with divisor 1000
    // passes as 12345 and returns 12.345. A blank field gives nothing silently, an unreadable or
    // too large one gives nothing with a remark.
    if (number && std::abs(*number) < kLargestValue) return *number / divisor;
    Remark(QStringLiteral("Błędny format liczby [%1]").arg(field.left(40)));
    return {};
}

// The factor is applied on reading, so lengths read before LengthsAreIn keep the earlier unit.
std::optional<double> FieldImport::Length(QStringView field, double divisor) {
    const auto number = Number(field, divisor);
    return number ? std::optional(*number * fMetresPerUnit) : std::nullopt;
}

void FieldImport::Converted(const QString& what) {
    if (!conversions.contains(what)) conversions << what;
}

// Without a unit, sights would pass for ones in the unit of the job. fToldMils makes Finish leave
// all sights without a unit alone, including those read earlier.
void FieldImport::AnglesAreInMils() {
    fAngles.reset();
    if (!std::exchange(fToldMils, true))
        Remark(QStringLiteral("według pliku kąty są w tysięcznych; wpisano je bez przeliczenia"));
}

void FieldImport::LengthsAreIn(LengthUnit unit) {
    // The two feet differ by only 2 millionths, but that makes 0.6 m in a coordinate of 300 km.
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

// Passes the numbers by reference so that visitors can rewrite them. Measuring lines are not among
// them; RefuseLongNumbers goes through those itself.
void FieldImport::EachLevelNumber(const std::function<void(QString& nr)>& visit) {
    for (ImportedLevelLine& level : levelLines) {
        for (QString* nr : {&level.start, &level.end}) visit(*nr);
        for (StaffReading& row : level.readings) visit(row.nr);
    }
    for (ImportedPreciseLine& level : preciseLines) {
        for (QString* nr : {&level.start, &level.end}) visit(*nr);
        for (auto& row : level.rows) visit(row.nr);
    }
    for (auto& [nr, H] : heights) visit(nr);
}

void FieldImport::PartNumbersAndCodes() {
    for (ImportedStation& station : stations) {
        PartNumberAndCode(station.nr, station.code);
        for (ImportedSight& sight : station.sights) PartNumberAndCode(sight.nr, sight.code);
    }
    for (PointLine& line : points) PartNumberAndCode(line.point.Nr, line.point.kod);
    EachLevelNumber([](QString& nr) {
        QString code;
        PartNumberAndCode(nr, code);
        // These rows have no field of their own for a code, so it is put back behind the cleaned
        // number.
        nr = PktItem(nr, code);
    });
}

// A task has one height of the instrument. Where that changes between sights, the station goes on as another task.
void FieldImport::PartByHeights() {
    std::vector<ImportedStation> parted;
    for (ImportedStation& station : stations) {
        // The sights are taken out before the station is moved, so the first part starts empty but
        // keeps everything else.
        std::vector<ImportedSight> sights = std::exchange(station.sights, {});
        parted.push_back(std::move(station));
        std::optional<double> height;  // of the sights so far
        for (ImportedSight& sight : sights) {
            // Sights that need no height stay in the current part whatever their own height is.
            // The first one that needs it only sets the height; later ones part the station.
            // Heights 1.50, 1.62, 1.50 thus give three tasks, since each is compared with the
            // sight before and not with earlier parts.
            if (DependsOnHeight(sight) && sight.instrumentHeight != height) {
                if (height) {
                    remarks.push_back({QStringLiteral("zmieniła się wysokość instrumentu: dalsze pomiary wpisano jako "
                                                      "osobne stanowisko"),
                                       sight.line});
                    parted.push_back(Continuation(parted.back()));
                }
                parted.back().instrumentHeight = height = sight.instrumentHeight;
            }
            parted.back().sights.push_back(std::move(sight));
        }
    }
    stations = std::move(parted);
}

// Instruments repeat their points, as typed, measured and reduced. Only one that differs is news.
void FieldImport::MergeEqualPoints() {
    QHash<QString, Punkt*> last;  // of each number
    last.reserve(std::ssize(points));
    // The vector is compacted in place. Elements before `end` no longer move, so the pointers in
    // `last` stay valid throughout the loop.
    auto end = points.begin();  // of those that stay
    for (PointLine& line : points) {
        const Punkt& point = line.point;
        Punkt*& known = last[point.Nr];
        // Compared only with the last point kept under the number: of positions A, B, A all three
        // stay, of A, A, B only two. A repeated point still supplies a missing height and its
        // newer code.
        if (known && Agree(*known, point)) {
            if (!known->HasHeight()) known->H = point.H;
            if (!point.kod.isEmpty()) known->kod = point.kod;
            continue;
        }
        if (&*end != &line) *end = std::move(line);
        known = &end++->point;
    }
    points.erase(end, points.end());
    QHash<QString, double> lastHeight;
    std::erase_if(heights, [&](const auto& height) {
        const auto& [nr, H] = height;
        const bool isKnown = lastHeight.contains(nr) && IsEqual(lastHeight[nr], H);
        // Updated for dropped heights too, so each is compared with the one just before it: of
        // 1.00000, 1.00008 and 1.00016 only the first stays.
        lastHeight[nr] = H;
        return isKnown;
    });
}

// Cut to the columns of the job, the numbers of several points could become one.
void FieldImport::RefuseLongNumbers() {
    QSet<QString> told;
    const auto check = [&](QString& nr, int itsLine = 0) {
        // Level numbers may carry a code behind a comma, which doesn't count towards the length.
        if (nr.size() <= kKeySize || nr.section(u',', 0, 0).size() <= kKeySize) return;
        if (!told.contains(nr))
            remarks.push_back({QStringLiteral("numer %1 ma więcej niż %2 znaków, dane wpisano bez numeru")
                                   .arg(nr, QString::number(kKeySize)),
                               itsLine});
        // Every occurrence is cleared, but the remark comes only with the first.
        told << std::exchange(nr, {});
    };
    for (ImportedStation& station : stations) {
        check(station.nr);
        for (ImportedSight& sight : station.sights) check(sight.nr, sight.line);
    }
    EachLevelNumber(check);
    for (ImportedMeasuringLine& measuring : measuringLines) {
        for (QString* nr : {&measuring.start, &measuring.end}) check(*nr);
        for (auto& row : measuring.rows) check(row.item);
    }
    std::erase_if(heights, [](const auto& height) { return height.first.isEmpty(); });
}

// Without a unit in the file the angles are taken to be in that of the job: they are checked but
// not changed. The whole group is checked before anything is converted, so one impossible reading
// leaves all its angles as they were, with a single remark.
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

// The calculations take a slope distance without a vertical reading for a level one. Where a station has such readings,
// one was lost.
void FieldImport::RemarkOnLostVerticals(const ImportedStation& station) {
    const auto hasVertical = [](const ImportedSight& sight) { return sight.reading.vertical.has_value(); };
    // If no sight has a vertical reading, none was lost and the station gets no remark.
    if (std::ranges::none_of(station.sights, hasVertical)) return;
    for (const ImportedSight& sight : station.sights)
        if (sight.reading.distance.value_or(0) != 0 && !sight.reading.isHorizontal && !hasVertical(sight))
            remarks.push_back({QStringLiteral("brak kąta pionowego do punktu %1: jego odległość skośna nie będzie "
                                              "zredukowana")
                                   .arg(sight.nr),
                               sight.line});
}

void FieldImport::Finish(AngleUnit ofJob) {
    // Stations or rows with numbers but no values are cleared here, while the remarks stay to tell
    // what happened.
    if (FoundNothing()) {
        stations.clear();
        levelLines.clear();
        preciseLines.clear();
        measuringLines.clear();
        conversions.clear();
    }
    // Typed points before the first station: nothing was measured there.
    std::erase_if(stations, [](const ImportedStation& station) { return station.nr.isEmpty() && !HasValues(station); });
    for (ImportedStation& station : stations)
        for (ImportedSight& sight : station.sights) {
            // Spread over the sights only now, so the station's flags also reach sights read
            // before they were set. Both the search for lost verticals and the choice of angles to
            // convert rely on it.
            sight.reading.isHorizontal |= station.hasHorizontalDistances;
            sight.reading.isHeightDifference |= station.hasHeightDifferences;
        }
    // Comes first because points are merged by bare number and lengths are checked without the
    // code. Lost verticals are looked for before the split, while each station still has all its
    // sights.
    PartNumbersAndCodes();
    for (const ImportedStation& station : stations) RemarkOnLostVerticals(station);
    PartByHeights();
    MergeEqualPoints();
    RefuseLongNumbers();
    if (!fToldMils) ConvertAngles({}, ofJob);
    // Conversion leaves the unit of a sight as it was in the file, so angles already converted are
    // not picked up again under another unit. For the same reason Finish must run only once.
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
    // The last character is spared, so "000" becomes "0" and "+0012" becomes "12". The signed type
    // matters for an empty text, where size() - 1 is -1 and the loop doesn't start.
    qsizetype zeros = 0;
    while (zeros < nr.size() - 1 && nr.at(zeros) == u'0') ++zeros;
    return nr.isEmpty() ? QStringLiteral("0") : nr.remove(0, zeros);
}

}  // namespace fieldor
