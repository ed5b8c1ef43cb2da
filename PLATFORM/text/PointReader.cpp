#include "PLATFORM/text/PointReader.h"

#include <QRegularExpression>
#include <algorithm>
#include <ranges>

#include "PLATFORM/text/PointTitles.h"

using namespace Qt::StringLiterals;
using std::string_view;

namespace platform {
namespace {

bool IsBlank(char c) { return c == ' ' || c == '\t'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool HasDecimals(string_view text) {
    return std::ranges::any_of(text, [](char c) { return c == '.' || c == ','; });
}
bool BeginsAsNumber(string_view text) { return !text.empty() && IsDigit(text[text.size() > 1 && text[0] == '-']); }

QString Shown(string_view text) { return QString::fromUtf8(QByteArrayView(text)); }

string_view Trimmed(string_view text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    return text;
}

// Where all fields stand two blanks apart, one blank parts none.
bool HasSingleBlank(string_view line) {
    for (std::size_t at = 0; (at = line.find(' ', at)) != line.npos;) {
        const std::size_t end = std::min(line.find_first_not_of(' ', at), line.size());
        if (end == at + 1 && end < line.size()) return true;
        at = end;
    }
    return false;
}

// Behind the quotes that begin at `at`, if any do.
std::size_t AfterQuotes(string_view line, std::size_t at) {
    while (at < line.size() && line[at] == '"') {
        const std::size_t closing = line.find('"', at + 1);
        if (closing == line.npos) break;
        at = closing + 1;
    }
    return at;
}

// Frames of tables, and what spreadsheets write for an empty row.
bool IsRule(string_view line) { return line.find_first_not_of("-=_+;,|\t \x1A") == line.npos; }

bool IsComment(string_view line) { return Trimmed(line).starts_with('#') || Trimmed(line).starts_with("//"); }

constexpr std::size_t kLongestHeading = 1000;

// Or what a spreadsheet shows in place of a number.
bool HoldsDigit(string_view line) { return line.find_first_of("0123456789#") != line.npos; }

// How many fields are whole numbers. "X 2000" is a title.
int CountWholeNumbers(string_view line) {
    const string_view marks = line.find_first_of(",;|\t") == line.npos ? " " : ",;|\t";
    int count = 0;
    for (std::size_t at = 0; at < line.size();) {
        const std::size_t end = std::min(line.find_first_of(marks, at), line.size());
        string_view field = Trimmed(line.substr(at, end - at));
        field.remove_prefix(field.starts_with('-'));
        count += !field.empty() && std::ranges::all_of(field, IsDigit);
        at = end + 1;
    }
    return count;
}

// Dates, versions and "141204_5.0004" aren't measured. No heading is as long as the longest line.
bool HoldsMeasuredNumber(string_view line) {
    static const QRegularExpression measured(
        uR"((?<![\d._])\d+\.\d{2,}(?![\d.])|(?<![\d,])\d+,\d{2,}(?![\d,])|\d\.\d{3},\d|\d,\d{3}\.\d)"
        uR"(|(?<!\d)\d{7}(?!\d)|\d\s\d{3}\s\d{3}(?!\d)|###)"_s),
        ofPoint(uR"((?<![\d.,])\d+[.,]\d(?![\d.,])|\d{6})"_s);
    if (line.size() > kLongestHeading || CountWholeNumbers(line) >= 3) return true;
    line = Trimmed(line);
    const string_view first = line.substr(0, line.find_first_of(" \t;,|"));
    const bool isNumbered = std::ranges::any_of(first, IsDigit);
    const string_view rest = line.substr(first.size());
    return measured.match(Shown(line)).hasMatch() ||
           (isNumbered && (CountWholeNumbers(rest) >= 2 || ofPoint.match(Shown(rest)).hasMatch()));
}

bool IsNoValue(string_view field) {
    if (field.empty()) return true;
    static constexpr string_view kNoValues[] = {"-", "--", "---", "–", "brak", "b.d.", "bd", "n/a", "NaN", "?"};
    return !IsDigit(field[0]) && std::ranges::find(kNoValues, field) != std::end(kNoValues);
}

// "Strona 2 z 12", "Data: 12.05.2024", "Działka 123/4": begins with a word, and has another one, a colon or a single
// number. "Reper ścienny 118.9" isn't, and "Rp 118" may be a point.
bool IsProse(string_view line) {
    constexpr std::size_t kLongestName = 3;
    line = Trimmed(line);
    const bool isNamed = line.find_first_of(" \t;,|") <= kLongestName;
    const string_view last = line.substr(line.find_last_of(" \t;|") + 1);
    if (HasDecimals(last) && ReadMeasure(last)) return false;
    int words = 0, others = 0, decimals = 0;
    while (!line.empty()) {
        const string_view word = line.substr(0, line.find_first_of(" \t;,|"));
        line = Trimmed(line.substr(std::min(word.size() + 1, line.size())));
        if (word.empty()) continue;
        const bool isWord = word.find_first_of("0123456789") == word.npos && !IsNoValue(word);
        if (words == 0 && !isWord) return false;
        words += word.ends_with(':') ? 2 : isWord;
        others += !isWord;
        decimals += !isWord && HasDecimals(word) && ReadMeasure(word);
    }
    return decimals < 2 && (words >= 2 || (others == 1 && !isNamed));
}

// Areas, versions and what a colon explains: measured, but no part of a point.
std::string WithoutRemarks(string_view line) {
    static const QRegularExpression remarks(
        uR"(\d+([.,]\d+)?\s*(ha|m2|m²)(?!\w))"                                                // "0.1234 ha"
        uR"(|\bv\.?\s*\d[\d.]*|(?i:\b(program.*|(ver|wer|wersja|version)\b\.?\s*\d[\d.]*)))"  // "wersja 5.12"
        uR"(|^([^\d:]|m2){3,}:\K\s*\d+([.,]\d+)?\s*(g|[mck]?m)?\s*$)"_s,                      // "Skala: 0.99992"
        QRegularExpression::UseUnicodePropertiesOption);
    const bool mayBeWords = line.size() <= kLongestHeading && !BeginsAsNumber(Trimmed(line));
    return mayBeWords ? Shown(line).remove(remarks).toStdString() : std::string(line);
}

// "118.9O" is a slip, "2xfi50" a code.
bool MayBeHeight(string_view field) { return BeginsAsNumber(field) && (HasDecimals(field) || ReadMeasure(field)); }

bool IsMeasured(const std::optional<Measure>& number) { return number && number->decimals >= 2; }
bool IsWhole(const std::optional<Measure>& number) { return number && number->decimals == 0; }
bool IsNational(const std::optional<Measure>& number) { return IsMeasured(number) && number->value >= 100'000; }

// Of one field.
struct Words {
    int count = 0, numbers = 0;
    bool hasMeasured = false, hasNational = false;
    explicit Words(string_view text) {
        for (text = Trimmed(text); !text.empty(); ++count) {
            const string_view word = text.substr(0, text.find_first_of(" \t"));
            const auto number = ReadMeasure(word);
            numbers += number.has_value();
            hasMeasured |= IsMeasured(number) || (number && number->value >= 100'000);
            hasNational |= IsNational(number);
            text = Trimmed(text.substr(word.size()));
        }
    }
};

// "12,1 100,3 200,5": what stands between the commas would be numbers with blanks in them.
bool HasNumbersBetweenCommas(string_view line) {
    while (line.contains(',')) {
        line.remove_prefix(line.find(',') + 1);
        if (!line.contains(',')) return false;
        const string_view text = line.substr(0, line.find(','));
        const Words words(text);
        if (!text.contains('.') && !text.starts_with(' ') && words.count > 1 && words.numbers == words.count)
            return true;
    }
    return false;
}

// "7 100.25 200.50 118 ", as our programs write a point without a code.
bool HasEmptyCode(string_view line) { return line.ends_with(' ') && std::ranges::count(line, ' ') == 4; }

// The column of a height that follows X and Y.
std::optional<std::size_t> HeightIn(string_view columns) {
    const std::size_t height = columns.find('H');
    const bool follows = height < columns.size() && height > 2 && string_view("XY").contains(columns[height - 1]);
    return follows ? std::optional(height) : std::nullopt;
}

// The same where a code may stand in its place: terrain models, which have no numbers, have no codes.
std::optional<std::size_t> HeightOrCodeIn(string_view columns) {
    return columns.contains('N') && columns.find('K') > columns.find('H') ? HeightIn(columns) : std::nullopt;
}

// "1;2;3;4" below the titles, as printed lists have it.
bool IsNumbering(string_view line) {
    constexpr string_view kBetween = " \t,;|\"";
    int column = 0;
    while (line.remove_prefix(std::min(line.find_first_not_of(kBetween), line.size())), !line.empty()) {
        const string_view number = line.substr(0, line.find_first_of(kBetween));
        if (number != std::to_string(++column)) return false;
        line.remove_prefix(number.size());
    }
    return column >= 3;
}

// --- what coordinates can be, whatever the system

const QString kMayBeNameless = u"nie wiadomo, czy pierwsza liczba to numer punktu, czy X"_s;

constexpr double kThickestTree = 2;  // is a code, not a height
constexpr double kLargestMeanError = 0.2;
constexpr double kHeightsApart = 10;  // times: nothing lies so far below all other points
constexpr double kNoHeight = -9999;   // as instruments and terrain models write it
constexpr double kLargestHeight = 10'000, kLargestNorthing = 6'300'000, kMillion = 1'000'000;

// "7 1.25 2.50 OSP 118.97"
bool EndsWithHeight(string_view line) {
    line = Trimmed(line);
    const auto last = ReadMeasure(line.substr(line.find_last_of(" \t") + 1));
    return IsMeasured(last) && last->value >= kThickestTree;
}

bool CanBeNorthing(double value) { return std::abs(value) <= kLargestNorthing; }

// From five million on, the number of a zone of three degrees stands before an easting of some 500 km.
bool CanBeEasting(double value) {
    const double inZone = std::fmod(value, kMillion);
    return value < 5 * kMillion || (inZone > 300'000 && inZone < 700'000);
}

bool IsPolishLongitude(const Measure& number) {
    return number.decimals >= 5 && number.value > 14 && number.value < 24.5;
}
bool IsPolishLatitude(const Measure& number) { return number.decimals >= 5 && number.value > 48 && number.value < 55; }

// "494034 619801 118.97" are X, Y and H, and "7  619801.70 118.97" lacks X.
bool CanBePlace(const std::optional<Measure>& X, const std::optional<Measure>& Y) {
    if ((X && !CanBeNorthing(X->value)) || (Y && !CanBeEasting(Y->value))) return false;
    if (!X || !Y) return true;
    if (X->value >= kMillion && X->value < 5 * kMillion && Y->value >= 5 * kMillion) return false;
    const auto [less, more] = std::minmax({std::abs(X->value), std::abs(Y->value)});
    return more < kMillion / 10 || less >= more / 100;
}

}  // namespace

struct PointReader::CodeAsNumbers {
    Words words;
    std::optional<Measure> number;
};

// In the order in which they are tried. A comma may be a decimal one, so it comes late.
const PointReader::Separator PointReader::kSeparators[] = {{";"}, {"\t"}, {"|"}, {", "},
                                                           {""},  {","},  {" "}, {.text = ",", .isAny = true}};

PointReader::PointReader(PointTextFormat format) : fFormat(std::move(format)) {}

std::expected<const PointText*, ReadError> PointReader::Refuse(const Wrong& wrong) const {
    return std::unexpected(ReadError{wrong.what, fLineNumber, wrong.field});
}

std::expected<const PointText*, ReadError> PointReader::Read(string_view line) {
    ++fLineNumber;
    if (IsRule(line) || (!fColumns.empty() && fInHeading && IsNumbering(line))) return nullptr;
    std::optional<Wrong> wrong;
    bool found = false;
    const std::string& columns = fFormat.columns;
    const std::size_t enough = IsNamed() ? std::min(columns.find_last_of("XYH"), columns.size() - 1) + 1 : 4;
    const auto isDone = [&](const Separator& by) {
        if (!Cut(line, by)) return false;
        const std::size_t fields = fFields.size();
        const Taken taken = Take(line, by);
        found = taken.has_value();
        if (!found && (!wrong || taken.error().field > wrong->field)) wrong = taken.error();
        return found || taken.error().isFinal || (fields >= enough && PartsFields(by));
    };
    if (fFormat.separator.empty())
        (void)std::ranges::any_of(kSeparators, isDone);
    else if (isDone({fFormat.separator == " " && fFormat.joined ? string_view() : fFormat.separator, fFormat.joined});
             !wrong)
        wrong = Wrong{u"brak separatora"_s};
    if (!found) return ReadWords(line, *wrong);
    fInHeading = fInHeading && !fPoint.X && !fPoint.Y && !fPoint.H;
    return &fPoint;
}

// Headings, titles, and what stands between points or below them. Any other line should have been a point.
std::expected<const PointText*, ReadError> PointReader::ReadWords(string_view line, const Wrong& asPoint) {
    if (IsComment(line)) return nullptr;
    const std::string text = WithoutRemarks(line);
    const bool isProse = IsProse(text);
    if (HoldsMeasuredNumber(text) || !(isProse || fInHeading || !HoldsDigit(text))) return Refuse(asPoint);
    if (IsExact()) return nullptr;
    if (const auto titled = TakeTitles(line); !titled) return Refuse(titled.error());
    if (isProse || !IsNamed() || !fColumns.empty() || !HoldsDigit(text)) return nullptr;
    return Refuse(asPoint);
}

// Whether all fields of a line stand between these marks: not if some are left together, as in
// "7<tab>1.25 2.50<tab>3.75" or before a code with such marks, "7 1.25 2.50 3.75 a;b;c;d".
bool PointReader::PartsFields(const Separator& by) const {
    if (by.text == ", " ? fFields[0].text.contains(',') : !by.IsStrong()) return false;
    return std::ranges::none_of(fFields, [](const Field& field) { return Words(field.text).numbers > 1; });
}

void PointReader::DoubtfulHeights::Note(int line, double height) {
    constexpr std::size_t kShown = 20;
    if (lines.empty()) first = height;
    largest = std::max(largest, std::abs(height));
    lines.size() < kShown ? lines.push_back(line) : void(++others);
}

QString PointReader::DoubtfulHeights::Question(bool mayGoOn) const {
    QStringList shown;
    for (const int line : lines) shown << QString::number(line);
    const QString more = others > 0 ? u" i dalsze (%1)"_s.arg(others) : QString();
    return u"Może brakować wysokości (linie: %1%2): nie wiadomo, czy %3 to wysokość. "_s.arg(shown.join(u", "), more)
               .arg(first) +
           (mayGoOn
                ? u"Jeśli nie, przerwij i wpisz w pliku - przed tą liczbą"_s
                : u"Jeśli nie, wpisz w pliku - przed tą liczbą, a jeśli tak, rozdziel pola tych linii średnikami"_s);
}

std::expected<void, ReadError> PointReader::Finish() const {
    const auto& [points, wholeX, hasMeasuredBehind, hasUnclearHeight, hasClearHeight, hasCodeBeforeX, hasMeanErrors,
                 hasOtherHeights] = fDoubts;
    if (hasMeasuredBehind && ((wholeX >= 2 && wholeX == points) || hasCodeBeforeX))
        return std::unexpected(
            ReadError{u"X nie ma miejsc po przecinku, a Y i H mają: kolumny są przesunięte? "_s +
                      (IsNamed() ? u"Jeśli tak, przerwij i wybierz kolumny tak, by pominąć pierwszą"_s
                                 : u"Jeśli tak, dopisz linię tytułów, np. Lp Nr X Y, a jeśli nie, Nr X Y H"_s)});
    // "12.10 1.25 2.50" and "12.11 1.25 2.50" have numbers.
    if (fNumbersLikeX.count >= 2 && fNumbersLikeX.count == points && fNumbersLikeX.Size() >= 1)
        return std::unexpected(
            ReadError{u"Numery punktów mają tyle miejsc po przecinku co X: czy plik jest bez numerów? Jeśli tak, "
                      "przerwij i wybierz kolumny bez numeru"_s});
    if (fHs.count >= 3 && fFirsts.Size() < 1 && std::min(fSeconds.Size(), fHs.Size()) > 5)
        return std::unexpected(ReadError{
            u"Wszystkie punkty leżą w pasie o szerokości poniżej metra, a ich wysokości różnią się o wiele "
            "metrów: czy H stoi w pliku przed X i Y? Jeśli tak, przerwij i wybierz kolumny w tej kolejności"_s});
    if (hasUnclearHeight && points >= 2 && !hasClearHeight)
        return std::unexpected(ReadError{u"nie wiadomo, czy całe liczby za Y to wysokości, czy kody. "_s +
                                         (IsNamed() ? u"Jeśli kody, przerwij i wybierz te same kolumny bez H"_s
                                                    : u"Dopisz linię tytułów, np. Nr X Y H albo Nr X Y Kod"_s)});
    const bool areShortened = fPlaceDecimals.Vary() || fHeightDecimals.Vary();
    const bool mayBeCodes = fCodes.follow || (fHeightDecimals.many && !fTitlesLackCode);
    const std::pair<const DoubtfulHeights&, bool> doubts[] = {
        {fWholeHeights, mayBeCodes && !areShortened},
        {fWholeBeforeText, fCodes.areCounted && !areShortened},
        {fLowHeights, fCodes.areMeasured && fLowHeights.largest * kHeightsApart < fLowestHeight}};
    for (const auto& [heights, isDoubtful] : doubts)
        if (isDoubtful && !heights.lines.empty()) return std::unexpected(ReadError{heights.Question(IsNamed())});
    if (hasMeanErrors && !hasOtherHeights && fColumns.empty())
        return std::unexpected(
            ReadError{u"Wszystkie H mają po kilka centymetrów. Jeśli to błędy średnie, "_s +
                      (IsNamed() ? u"przerwij i wybierz kolumny tak, by je pominąć"_s
                                 : u"dopisz linię tytułów Nr X Y mX mY, a jeśli nie, Nr X Y H Kod"_s)});
    return {};
}

// --- titles

std::expected<void, PointReader::Wrong> PointReader::TakeTitles(string_view line) {
    const std::vector<std::string> above = std::exchange(fTitles, {});
    const auto isMark = [](char c) { return string_view(",;|\t").contains(c); };
    const bool isMarked = std::ranges::count_if(line, isMark) >= 2;  // then the blanks stand inside the titles
    for (const Separator& by : kSeparators) {
        if ((isMarked && (by.IsBlanks() || by.isAny)) || !Cut(line, by)) continue;
        std::vector<string_view> titles;
        for (const Field& field : fFields) titles.push_back(field.text);
        if (!by.IsBlanks() && titles.size() > fTitles.size()) fTitles.assign(titles.begin(), titles.end());
        if (ColumnsByTitles(titles, by.IsBlanks()).empty()) continue;
        for (std::size_t i = 0; i < std::min(titles.size(), above.size()); ++i)
            if (titles[i].empty()) titles[i] = above[i];  // "Nr" stands over two rows, "X" below "Współrzędne"
        while (titles.back().empty()) titles.pop_back();
        const std::string columns = ColumnsByTitles(titles, by.IsBlanks());
        // "H Kronsztadt" and "H EVRF2007"
        if (!IsNamed() && (std::ranges::count(columns, 'H') > 1 || columns.contains(kSomeHeight)))
            return std::unexpected(
                Wrong{u"nie wiadomo, która kolumna to wysokość punktu. Zatytułuj H tylko tę jedną"_s});
        fInHeading = true;
        fColumns = columns;
        if (const auto height = HeightIn(columns); height && by.text.empty() && columns.size() == titles.size())
            RememberHeight(line, *height);
        fTitlesLackCode = !columns.contains('K');
        if (!columns.contains('K') && !columns.contains(kUnknownTitle))  // what has no title may follow
            fColumns += columns.contains('H') || !columns.contains('N') ? "K" : "HK";
        if (!Contradicts(columns)) return {};
        return std::unexpected(Wrong{kContradictingTitles + u": "_s + Shown(line)});
    }
    return {};
}

// The titles say another order than the user.
bool PointReader::Contradicts(string_view columns) const {
    constexpr string_view kCompared = "NXYH";
    for (std::size_t i = 0; i < std::min(columns.size(), fFormat.columns.size()); ++i) {
        const char said = columns[i], chosen = fFormat.columns[i];
        const bool isElsewhere = said != 'P' && string_view("XYHK").contains(chosen) && columns.contains(chosen);
        const bool isNoHeight = chosen == 'H' && (said == 'K' || said == kUnknownTitle);  // "mp"
        if (said != chosen && (isElsewhere || isNoHeight || (kCompared.contains(said) && kCompared.contains(chosen))))
            return true;
    }
    return false;
}

// --- cutting

bool PointReader::Cut(string_view line, const Separator& by) {
    fFields.clear();
    fUnquoted.clear();
    if (by.isAny) {
        if (!IsNamed()) return false;
        CutAtAny(line);
    } else if (by.text.empty()) {
        CutAtBlanks(line);
        if (fFields.size() == 1 && fFormat.columns.size() != 1 && line.contains(',')) return false;
    } else {
        if (!line.contains(by.text) || (fFormat.separator.empty() && !MayPart(line, by.text))) return false;
        CutAtText(WithoutFrame(line, by), by);
    }
    return true;
}

// A comma that a blank follows leaves the others to the decimals, one before quotes parts. One blank after the other
// stands for empty fields only as our programs write them, with all five columns.
bool PointReader::MayPart(string_view line, string_view separator) const {
    if (separator == ",")
        return line.contains(",\"") ||
               (fFormat.mark != DecimalMark::Comma && (!line.contains(", ") || line.contains('.')));
    const auto blanks = std::ranges::count(line, ' ');
    return separator != " " || (!IsNamed() && (blanks == 4 || (blanks > 2 && HasSingleBlank(line))));
}

// Without the quotes around it; spreadsheets write ="101" for a text that looks like a number.
PointReader::Field PointReader::FieldOf(string_view text) {
    text = Trimmed(text);
    const string_view quoted = text.substr(text.starts_with("=\""));
    if (quoted.size() < 2 || quoted.back() != '"' || AfterQuotes(quoted, 0) != quoted.size())
        return {text, false, text.data()};
    const string_view inner = quoted.substr(1, quoted.size() - 2);
    if (!inner.contains("\"\"")) return {inner, true, text.data()};
    return {fUnquoted.emplace_back(Shown(inner).replace(u"\"\""_s, u"\""_s).toStdString()), true, text.data()};
}

void PointReader::CutAtBlanks(string_view line) {
    for (auto at = line.begin(); (at = std::find_if_not(at, line.end(), IsBlank)) != line.end();) {
        auto end = line.begin() + AfterQuotes(line, at - line.begin());
        if (end != line.end() && !IsBlank(*end)) end = at;  // a quote inside a word
        end = std::find_if(end, line.end(), IsBlank);
        fFields.push_back(FieldOf({std::exchange(at, end), end}));
    }
}

// "| 101 | 1.25 | 2.50 |": the outer marks part nothing, unless a column is named for what stands before the first one.
string_view PointReader::WithoutFrame(string_view line, const Separator& by) const {
    const string_view text = Trimmed(line);
    const bool isFramed = by.text == "|" && text.size() > 1 && text.starts_with('|') && text.ends_with('|');
    return isFramed && !IsExact() && !fFormat.columns.starts_with('P') ? text.substr(1, text.size() - 2) : line;
}

void PointReader::CutAtText(string_view line, const Separator& by) {
    for (std::size_t at = 0; at <= line.size();) {
        const std::size_t end = std::min(line.find(by.text, AfterQuotes(line, at)), line.size());
        const Field field = FieldOf(line.substr(at, end - at));
        if (!field.text.empty() || field.quoted || !by.joined) fFields.push_back(field);
        at = end + by.text.size();
    }
}

// A comma inside a number that stands between other marks is its decimal one.
void PointReader::CutAtAny(string_view line) {
    const string_view marks = fFormat.mark == DecimalMark::Comma ? ":;|" : ",:;|";
    const auto skipBlanks = [&] { line.remove_prefix(std::min(line.find_first_not_of(' '), line.size())); };
    for (char before = ' '; skipBlanks(), !line.empty();) {
        string_view field = line.substr(0, line.find_first_of(" \t:;|"));
        const auto number = before == ',' ? std::nullopt : ReadMeasure(field);
        if (!number || number->mark != ',' || number->decimals == 0)
            field = line.substr(0, std::min(line.find_first_of(marks), field.size()));
        fFields.push_back(FieldOf(field));
        line.remove_prefix(field.size());
        before = ' ';
        skipBlanks();
        if (line.empty() || (!marks.contains(line.front()) && line.front() != '\t')) continue;
        before = line.front();
        line.remove_prefix(1);
    }
}

// --- meaning

// Between blanks, what is missing or has two words moves the fields behind it.
PointReader::Taken PointReader::CheckTitled() const {
    const std::size_t last = fColumns.find_last_of("XYH");
    if (fFields.size() <= last) {
        const std::size_t beforeX = fColumns.find_first_of("XY") - 1;
        const bool lacksCode = fColumns.find('K') <= beforeX && beforeX < fFields.size() &&
                               BeginsAsNumber(fFields[beforeX].text) && HasDecimals(fFields[beforeX].text);
        if (lacksCode || fColumns.find(kUnknownTitle) < last) return std::unexpected(Wrong{u"mniej pól niż tytułów"_s});
    }
    return {};
}

// "7 dąb 30 1.25 2.50": between blanks, a code of two words moves the coordinates behind it.
bool PointReader::MayHaveLongCode(string_view columns) const {
    const auto holdsText = [](const Field& field) { return !field.text.empty(); };
    return columns.find('K') < columns.find_last_of("XYH") &&
           std::ranges::any_of(fFields | std::views::drop(columns.size()), holdsText);
}

PointReader::Taken PointReader::Take(string_view line, const Separator& by) {
    if (!IsNamed() && fColumns.empty()) return TakeUntitled(line, by);
    const string_view columns = IsNamed() ? fFormat.columns : fColumns;
    if (IsExact()) return TakeColumns(columns, line, by);
    if (Taken good = by.IsBlanks() && !IsNamed() ? CheckTitled() : Taken(); !good) return good;
    if ((by.IsBlanks() || by.isAny) && MayHaveLongCode(columns))
        return std::unexpected(Wrong{u"więcej pól niż kolumn"_s});
    if (const auto height = HeightIn(columns); height && by.text.empty()) FindEmptyHeight(line, *height);
    const Taken taken = TakeColumns(columns, line, by);
    return taken || !by.IsBlanks() || !columns.ends_with("HK") ? taken : TakeWithoutHeight(columns, line, by, taken);
}

// "7 1.25 2.50 * OSP". At the end of a line it may be the code.
bool PointReader::LacksHeight(std::size_t field) const {
    return fFields[field].text.find_first_not_of('*') == string_view::npos && field + 1 < fFields.size();
}

// "7 1.25 2.50 OSP", but not "7 1.25 2.50 OSP 118.97".
PointReader::Taken PointReader::TakeWithoutHeight(string_view columns, string_view line, const Separator& by,
                                                  const Taken& otherwise) {
    const std::size_t height = columns.size() - 2;
    if (fFields.size() <= height || fFields[height].text.empty() || MayBeHeight(fFields[height].text) ||
        EndsWithHeight(line))
        return otherwise;
    fFields.insert(fFields.begin() + height, Field());
    return TakeColumns(columns, line, by);
}

// Quotes make a text of a number, unless coordinates have them, too, or a decimal comma needs them.
bool PointReader::IsText(const Field& field) const {
    return field.quoted && !field.text.contains(',') &&
           (fFields.size() < 3 || !fFields[2].quoted || fFields[2].text.empty());
}

std::optional<Measure> PointReader::NumberIn(const Field& field) const {
    return IsText(field) ? std::nullopt : ReadMeasure(field.text);
}

// Neither a number nor a slip in one.
bool PointReader::IsWord(const Field& field) const {
    const bool mayBeSlip = !field.quoted && BeginsAsNumber(field.text) && HasDecimals(field.text);
    return !IsNoValue(field.text) && !mayBeSlip && !NumberIn(field);
}

// "7 1.25 2.50 dąb 0.30", but not "7 1.25 2.50 OSP 118.97".
bool PointReader::HasCodeForHeight(std::size_t height, string_view line, const Separator& by) const {
    if (by.text == " " || fFields.size() <= height || !IsWord(fFields[height]) || LacksHeight(height)) return false;
    const auto& [text, quoted, begin] = fFields[height];
    return fFields.size() == height + 1 ||
           (by.IsBlanks() && (quoted || !BeginsAsNumber(text)) && !EndsWithHeight(line));
}

// "7;OSP;1.25;2.50;3.75", and "8;211;1.25;2.50;3.75" below it.
bool PointReader::HasCodeBeforeX() const {
    if (fCodeComesSecond) return true;
    if (!IsNoValue(fFields[1].text)) return IsWord(fFields[1]) && !IsWord(fFields[2]);
    const auto easting = NumberIn(fFields[3]);
    return easting && (easting->value >= kLargestHeight || NumberIn(fFields[4]));
}

PointReader::Taken PointReader::TakeUntitled(string_view line, const Separator& by) {
    if (by.text.empty()) FindEmptyHeight(line, 3);
    // A national coordinate is nobody's number.
    const auto first = fFields.size() >= 2 ? NumberIn(fFields[0]) : std::nullopt;
    const bool nameless = first && first->decimals > 0 && first->value >= kMillion / 10;
    const std::size_t height = nameless ? 2 : 3;
    const bool isInColumns =  // "A2  577.37 1027.76 110.12 211    0.01 0.01"
        by.text == " " && fFields.size() > 5 && (fFields[1].text.empty() || fFields[4].text.empty());
    if (fFields.size() < height || isInColumns) return std::unexpected(Wrong{u"za mało pól"_s});
    const bool codeForHeight = HasCodeForHeight(height, line, by);
    const bool codeComesSecond = fFields.size() >= 5 && HasCodeBeforeX();
    const string_view columns =
        codeComesSecond ? "NKXYH" : string_view(codeForHeight ? "NXYK" : "NXYHK").substr(nameless);
    if (Taken taken = TakeColumns(columns, line, by); !taken) return taken;
    if (!nameless && MayBeNameless(2)) return std::unexpected(Wrong{kMayBeNameless, 1, true});
    fCodeComesSecond = codeComesSecond && !by.IsBlanks();
    fDoubts.hasCodeBeforeX |= codeComesSecond;
    return {};
}

// One line can't tell whether "7 1.25 2.50 211" ends with a height or a code.
void PointReader::NoteDoubts(string_view columns, string_view line) {
    if (!fH || fH->value == 0 || IsExact() || !fColumns.empty()) return;
    const bool isInMetres = IsMeasured(fX) && IsMeasured(fY) && !IsPolishLatitude(*fX);
    const auto last = HeightOrCodeIn(columns);
    if (IsWhole(fH) && last && fFields.size() == *last + 1 && !HasEmptyCode(line))
        fDoubts.hasUnclearHeight |= isInMetres;
    else  // codes stand behind the heights
        fDoubts.hasClearHeight = true;
}

// Nor whether "1 101 100.25 200.50" begins with an ordinal.
void PointReader::NoteShift(string_view columns) {
    if (IsExact() || !fColumns.empty()) return;
    fDoubts.points += fX && fY;
    if (IsNamed()) NoteOrder(columns);
    if (!columns.starts_with("NX") || !IsWhole(fX) || fX->value == 0) return;
    ++fDoubts.wholeX;
    fDoubts.hasMeasuredBehind |= IsMeasured(fY) && IsMeasured(fH);  // spreadsheets shorten some
}

// Nor whether "12.34 67.89 101.20" lacks a number, and whether "7 101.20 12.34 67.89" begins with the height.
void PointReader::NoteOrder(string_view columns) {
    if (columns[0] == 'N' && MayBeNameless(2)) fNumbersLikeX.Note(NumberIn(fFields[0])->value);
    const bool isLocal = fX && fY && fH && std::max(fX->value, fY->value) < kMillion / 10;
    if (!isLocal) return;
    const bool isXFirst = columns.find('X') < columns.find('Y');
    fFirsts.Note((isXFirst ? fX : fY)->value);
    fSeconds.Note((isXFirst ? fY : fX)->value);
    fHs.Note(fH->value);
}

// "7 1.25 2.50 0.02 0.01", "7 1.25 2.50 0.02 118.97", "7 1.25 2.50 0.10": if all lines are like this one, these are
// mean errors.
void PointReader::NoteWhatFollows(string_view columns, string_view line, const Separator& by) {
    if (!fH || IsExact()) return;
    const std::size_t height = columns.find('H');
    const string_view behind = height + 1 < fFields.size() ? fFields[height + 1].text : string_view();
    const auto next = ReadMeasure(behind.substr(0, behind.find(' ')));
    const bool lacksCode = behind == "-" || HasEmptyCode(line);
    const bool isMeanError = IsMeasured(fH) && fH->value >= 0 && fH->value < kLargestMeanError && !lacksCode &&
                             (behind.empty() || IsMeasured(next));
    fDoubts.hasMeanErrors |= isMeanError && fH->value > 0 && (next || fDoubts.points > 1);
    fDoubts.hasOtherHeights |= !isMeanError;
    if (by.IsBlanks() && HeightOrCodeIn(columns) && fH->value != 0) NoteHeight(behind, lacksCode);
}

// "7 1.25 2.50 211" and "9 1.25 2.50 0.30" beside "8 1.25 2.50 118.97 0.30"
void PointReader::NoteHeight(string_view behind, bool isConfirmed) {
    fPlaceDecimals.Note(fX), fPlaceDecimals.Note(fY);
    const bool isWhole = IsWhole(fH), isLow = std::abs(fH->value) < kThickestTree;
    if ((isWhole || isLow) && !isConfirmed)
        (!isWhole ? fLowHeights : behind.empty() ? fWholeHeights : fWholeBeforeText).Note(fLineNumber, fH->value);
    if (isWhole) return;
    fHeightDecimals.Note(fH);
    fCodes.follow |= !behind.empty();
    if (isLow) return;
    const auto next = ReadMeasure(behind.substr(0, behind.find(' ')));
    fCodes.areMeasured |= IsMeasured(next);
    fCodes.areCounted |= IsWhole(next) && behind.contains(' ');
    fLowestHeight = std::min(fLowestHeight, std::abs(fH->value));
}

void PointReader::RememberHeight(string_view line, std::size_t height) {
    fEastingEnd = fFields[height - 1].EndIn(line), fHeightEnd = fFields[height].EndIn(line);
}

// "12   100.25   200.50            30": in columns below one another, what begins behind the heights is a code.
void PointReader::FindEmptyHeight(string_view line, std::size_t height) {
    if (fFields.size() > height && fHeightEnd > 0 && fFields[height - 1].EndIn(line) == fEastingEnd &&
        std::size_t(fFields[height].begin - line.data()) >= fHeightEnd)
        fFields.insert(fFields.begin() + height, Field());
    else if (height == 3)
        CutAtGap(line);
}

// "7 100.25 200.50  15": the five columns with the same blanks between them, as the programs write a point that lacks a
// coordinate. Its code must not be taken for that coordinate.
void PointReader::CutAtGap(string_view line) {
    if (fFields.size() < 3 || fFields.size() > 4 || IsBlank(line.front()) || IsBlank(line.back())) return;
    if (!line.contains(' ')) return;  // but tabs
    string_view blanks = line.substr(line.find(' '));
    blanks = blanks.substr(0, blanks.find_first_not_of(' '));
    if ((blanks.size() == 1 || !fColumns.empty()) && std::ranges::count(line, ' ') == 4 * std::ssize(blanks) &&
        (fFields.back().quoted || !HasDecimals(fFields.back().text)) &&
        std::all_of(fFields.begin() + 1, fFields.end() - 1, [](const Field& f) { return HasDecimals(f.text); })) {
        std::vector<Field> before = std::exchange(fFields, {});
        CutAtText(line, {blanks});
        if (fFields.size() != 5) fFields = std::move(before);
    }
}

// "100.25 200.50 7.10": the number of the point would be written like its coordinates. Who says that there are numbers
// may have a point 12.10, but none 12.100, or 494033.81 beside a Y of a few metres.
bool PointReader::MayBeNameless(int decimals) const {
    constexpr std::size_t kNationalSize = 8;
    const bool hasFieldForHeight = fFields.size() > 4 && fFields[3].begin != nullptr;
    if (!fColumns.empty() || hasFieldForHeight || fFields.back().text == "brak") return false;
    if (fH && fFields[0].text.size() < kNationalSize) return false;
    const auto number = NumberIn(fFields[0]);
    if (!IsMeasured(number) || !fX || !fY) return false;
    if (number->value >= kMillion / 10) return IsNamed() && std::abs(fY->value) < kMillion / 10;
    return !fH && fX->decimals == number->decimals && number->decimals >= decimals &&
           std::abs(fX->value) < kMillion / 10;
}

PointReader::Taken PointReader::TakeColumns(string_view columns, string_view line, const Separator& by) {
    const std::size_t last = columns.size() - 1;
    // Then the code is one field.
    const bool hasAllTitles = fFields.size() == fColumns.size() && fColumns.find('K') == last;
    if (by.IsBlanks() && columns[last] == 'K' && fFields.size() > columns.size() && !hasAllTitles) {  // a code of words
        fFields[last] = {Trimmed({fFields[last].begin, line.end()})};
        fFields.resize(columns.size());
    }
    fPoint.number = fPoint.code = {};
    fX = fY = fH = std::nullopt;
    for (std::size_t i = 0; i < std::min(fFields.size(), columns.size()); ++i) {
        const Field& field = fFields[i];
        if (columns[i] == 'N') {
            if (const Taken good = IsExact() ? Taken() : CheckNumber(int(i), by); !good) return good;
            fPoint.number = field.text;
        }
        if (columns[i] == 'K' && (IsExact() || field.quoted || field.text != "-")) fPoint.code = field.text;
        const bool isOther = !string_view("NXYHK").contains(columns[i]);
        if (isOther && by.IsBlanks() && !field.quoted && field.text.find_first_of(";|") != field.text.npos)
            return std::unexpected(Wrong{u"Błędny format liczby [%1]"_s.arg(Shown(field.text))});
        auto* const measure = columns[i] == 'X' ? &fX : columns[i] == 'Y' ? &fY : columns[i] == 'H' ? &fH : nullptr;
        if (!measure || IsNoValue(field.text) || (measure == &fH && LacksHeight(i))) continue;
        *measure = ReadMeasure(field.text, fFormat.mark);
        if (!*measure) return std::unexpected(Wrong{u"Błędny format liczby [%1]"_s.arg(Shown(field.text)), int(i) + 1});
        if (measure == &fH && fH->value == kNoHeight && !IsExact()) fH.reset();
    }
    if (Taken good = Check(columns, line, by); !good) return good;
    if (const auto height = HeightIn(columns); height && fH && by.text.empty()) RememberHeight(line, *height);
    NoteDoubts(columns, line);
    NoteShift(columns);
    NoteWhatFollows(columns, line, by);
    const auto value = [](const auto& measure) { return measure ? std::optional(measure->value) : std::nullopt; };
    fPoint.X = value(fX), fPoint.Y = value(fY), fPoint.H = value(fH);
    fPoint.decimals = std::max(fX ? fX->decimals : 0, fY ? fY->decimals : 0);
    if (!IsNamed()) return {};
    fPoint.fields.clear();
    for (const Field& field : fFields) fPoint.fields.push_back(field.text);
    return {};
}

// "Skala 1:500", "Pomiar 12:30:15"
bool PointReader::MayBeScaleOrTime(string_view line) const {
    const std::size_t colon = line.find(':');
    return colon < line.size() - 1 && IsDigit(line[colon + 1]) && line.contains(' ') && IsWhole(fX) && IsWhole(fY);
}

// "7,100,25,200,50"
bool PointReader::MayBeDecimalCommas(string_view columns, string_view line) const {
    if (!IsWhole(fX) || !IsWhole(fY) || std::min(fX->value, fY->value) >= kMillion / 10) return false;
    const bool hasNumberForCode = !IsNamed() && fColumns.empty() && IsWhole(ReadMeasure(fPoint.code));
    return (fFields.size() > columns.size() || hasNumberForCode) && !line.contains('.');
}

// Exact columns are taken at their word.
PointReader::Taken PointReader::Check(string_view columns, string_view line, const Separator& by) {
    if (IsExact()) return CheckIsWhole(columns);
    if (HoldsOnlyWords() || MayBeWords(line, by)) return std::unexpected(Wrong{u"za mało pól"_s});
    if (Taken good = IsNamed() ? CheckNamed(columns, by) : CheckIsWhole(columns); !good) return good;
    if (!IsNamed() && IsHalf(columns)) return std::unexpected(Wrong{u"brak jednej ze współrzędnych"_s});
    if (Taken good = CheckPlace(); !good) return good;
    if (Taken good = CheckWhatIsLeft(columns, by); !good) return good;
    // "12,SL 30 500.25 600.25 7": the code was cut off, and another number stands before X.
    if (by.isAny && fFields.size() > columns.size() && fX && fY && fX->decimals < fY->decimals)
        return std::unexpected(Wrong{u"więcej pól niż kolumn"_s});
    if (by.isAny && MayBeScaleOrTime(line)) return std::unexpected(Wrong{u"dwukropek między liczbami"_s});
    const bool isFinal = by.text == "," && !by.isAny && HasNumbersBetweenCommas(line);
    if (isFinal || (by.text == "," && MayBeDecimalCommas(columns, line)))
        return std::unexpected(Wrong{u"nie wiadomo, które przecinki są dziesiętne"_s, 0, isFinal});
    return {};
}

// "Rp 118.97 -" may lack both coordinates, and "7;;1.25;2.50" a code. Quotes say that one is missing.
bool PointReader::IsHalf(string_view columns) const {
    const std::size_t missing = columns.find(fX ? 'Y' : 'X');
    return fX.has_value() != fY.has_value() && !(missing < fFields.size() && fFields[missing].quoted);
}

// Without coordinates, "Razem: 5" is no point 5, and between single blanks only "7    OSP" is one: not
// "Nr     X     Y     H" or "101    OSP  100.25 200.50".
bool PointReader::MayBeWords(string_view line, const Separator& by) const {
    if (fX || fY || fH) return false;
    if (by.IsStrong() && !fPoint.code.empty()) return false;
    if (IsNamed()) return fFormat.columns.find_first_of("XYH") != fFormat.columns.npos && IsProse(line);
    return by.text == " " && (std::ranges::count(line, ' ') != 4 || !HoldsDigit(fPoint.number));
}

// "Sporządził: Jan Nowak;;;;", as spreadsheets fill up the rows above and below a table.
bool PointReader::HoldsOnlyWords() const {
    if (fX || fY || fH) return false;
    const auto holdsText = [](const Field& field) { return !field.text.empty(); };
    const auto words = std::ranges::find_if(fFields, holdsText);
    return words != fFields.end() && !words->quoted && std::none_of(words + 1, fFields.end(), holdsText) &&
           (!HoldsDigit(words->text) || IsProse(words->text));
}

// "12,SL 500.25 600.34": number and code are one word, and no column is theirs alone.
bool PointReader::HoldsCode(int field) const {
    const string_view text = fFields[field].text, code = text.substr(std::min(text.find(',') + 1, text.size()));
    const bool isWord = !code.empty() && ((code[0] & 0x80) || std::isalpha(code[0]));
    return IsNamed() && isWord && code.find_first_of(",;|") == code.npos &&
           !fFormat.columns.substr(field).starts_with("NK");
}

// A number with marks that part the fields elsewhere, or with a coordinate inside it, is several fields.
PointReader::Taken PointReader::CheckNumber(int field, const Separator& by) const {
    const auto& [text, quoted, begin] = fFields[field];
    bool good =
        quoted || by.IsStrong() || text.find_first_of(",;|\t") == text.npos || (by.text.empty() && HoldsCode(field));
    if (good && !quoted && text.contains(' ')) {
        const Words words(text);
        good = !words.hasMeasured && (by.IsStrong() || words.count < 3 || words.numbers < words.count);
    }
    const bool isLabel =  // "tel. 600 100 200"
        !quoted && !by.IsStrong() && (text.ends_with(':') || text.ends_with('.')) && !HoldsDigit(text);
    if (good && !isLabel) return {};
    const auto number = by.text == ", " && fFields.size() > 2 ? ReadMeasure(text) : std::nullopt;
    const bool isCut = number && number->decimals > 0;  // "12,1, 500.25, 600.25" is not point 12 at X = 1
    return std::unexpected(Wrong{u"Błędny format liczby [%1]"_s.arg(Shown(text)), field + 1, isLabel || isCut});
}

// "7  100.25  200.50    211", where no line before shows the place of the heights. An empty one leaves its blanks.
bool PointReader::MayBeCode(string_view columns) const {
    return columns.ends_with("HK") && fFields.size() + 1 == columns.size() && fHeightEnd == 0 && IsMeasured(fX) &&
           IsMeasured(fY) && IsWhole(fH) && fH->value != 0 && IsBlank(fFields.back().begin[-2]);
}

// Where the columns are known, a lone X or Y means that the fields have moved, and a point without any coordinate that
// the line was cut at the wrong places.
PointReader::Taken PointReader::CheckNamed(string_view columns, const Separator& by) const {
    const std::size_t missing = columns.find(fX ? 'Y' : 'X');
    if (fX.has_value() != fY.has_value() && missing != columns.npos)
        return std::unexpected(Wrong{u"Błędny format liczby []"_s, int(missing) + 1});
    if (by.IsBlanks() && MayBeCode(columns))
        return std::unexpected(Wrong{
            u"nie wiadomo, czy %1 to wysokość, czy kod: wpisz w pliku - w miejscu tego, czego brak"_s.arg(fH->value),
            int(columns.size()) - 1, true});
    if (columns[0] == 'N' && MayBeNameless(3)) return std::unexpected(Wrong{kMayBeNameless, 1, true});
    // "12  500.25 600.25 7.10" between blanks: X stands where the code is missing.
    const std::size_t place = columns.find_first_of("XY");
    const bool mayLackCode = !by.IsStrong() && fFields.size() < columns.size() && columns.find('K') < place &&
                             place != columns.npos && place <= fFields.size();
    const auto beforePlace = mayLackCode ? NumberIn(fFields[place - 1]) : std::nullopt;
    if (IsMeasured(beforePlace) && std::abs(beforePlace->value) >= kThickestTree)
        return std::unexpected(Wrong{u"mniej pól niż kolumn"_s});
    if (fX || fY || fH || columns.find_first_of("XYH") == columns.npos) return {};
    const bool isShort = !by.IsStrong() && fFields.size() < columns.size();  // "12,SL 500.25 600.34" at the comma
    const auto isUncut = [&](const Field& field) {
        const Words words(isShort ? field.text : string_view());
        return !field.quoted && (field.text.find_first_of(",;|\t") != field.text.npos ||
                                 (words.count > 1 && (words.hasMeasured || words.numbers > 1)));
    };
    if (fFields.size() > 1 && std::ranges::none_of(fFields, isUncut)) return {};
    return std::unexpected(Wrong{u"za mało pól"_s});
}

PointReader::Taken PointReader::CheckIsWhole(string_view columns) const {
    const bool cutShort = columns.contains('Y') && fFields.size() <= columns.find('Y');
    const bool hasText = !fPoint.number.empty() || (IsExact() && !fPoint.code.empty());
    const bool onlyNamed = fFields.size() == columns.size() && hasText;
    if (!cutShort && (fX || fY || fH || onlyNamed)) return {};
    return std::unexpected(Wrong{u"za mało pól"_s});
}

// Programs that call the easting X are understood where the size tells it.
PointReader::Taken PointReader::CheckPlace() {
    if (fH && std::abs(fH->value) >= kLargestHeight)
        return std::unexpected(Wrong{u"%1 nie może być wysokością"_s.arg(GeneralNumber(fH->value))});
    // "1,234" beside "2.50" may be a thousand.
    const auto isGrouped = [](const auto& one, const auto& other) {
        return one && other && one->mark == ',' && one->decimals == 3 && other->mark == '.';
    };
    if (isGrouped(fX, fY) || isGrouped(fY, fX) || isGrouped(fX, fH) || isGrouped(fY, fH))
        return std::unexpected(Wrong{u"przecinki i kropki w liczbach"_s});
    const bool isLongitudeFirst = fX && fY && IsPolishLongitude(*fX) && IsPolishLatitude(*fY);
    if (CanBePlace(fX, fY) && !isLongitudeFirst) return {};
    const bool isExchanged = fX && fY && CanBePlace(fY, fX);
    if (isExchanged && !IsNamed()) {
        std::swap(fX, fY);
        return {};
    }
    const auto shown = [](const auto& measure) { return measure ? GeneralNumber(measure->value) : u"-"_s; };
    return std::unexpected(Wrong{u"X = %1, Y = %2 nie może być położeniem punktu"_s.arg(shown(fX), shown(fY)) +
                                 (isExchanged ? u". Wyglądają na zamienione: sprawdź kolejność kolumn"_s : u""_s)});
}

// "1;5796218.90;7483453.27;1;3;1": the register's marks of a boundary point, and no height.
bool PointReader::MayBeRegister(string_view columns) const {
    if (!IsWhole(fH) || IsWhole(fX) || fH->value < 1 || fH->value > 9) return false;
    const std::size_t next = columns.find('H') + 1;
    return next < fFields.size() && fFields[next].text.size() == 1 && !fFields[next].quoted &&
           IsDigit(fFields[next].text[0]);
}

// "12 4" may be a code and its attribute, but only where all before it is clear.
bool PointReader::IsStrangeCode(std::size_t code, const CodeAsNumbers& read, bool measuredFollows) const {
    const auto& [words, number] = read;
    const bool isClear =
        (code > 0 && fFields[code - 1].text.empty()) || (IsMeasured(fX) && IsMeasured(fY) && IsMeasured(fH));
    if (words.hasNational) return true;
    const bool mayBeNumbers = words.numbers > 1 && (words.numbers == words.count || words.numbers > 2);
    if (mayBeNumbers && !(isClear && (IsNamed() || !words.hasMeasured))) return true;
    if (!IsMeasured(number)) return false;
    return IsNamed() ? number->value >= kLargestHeight
                     : number->value >= kThickestTree || number->decimals > 2 || measuredFollows;
}

// A thickness is measured, too, but a code.
bool PointReader::MayBeCoordinate(const CodeAsNumbers& code) const {
    const auto& [words, number] = code;
    if (words.count > 1) return words.hasMeasured;
    const bool isPlaceClear = IsNamed() || !fColumns.empty() || !(IsWhole(fX) || IsWhole(fY));
    return number && number->decimals > 0 && !(isPlaceClear && number->value < kThickestTree);
}

// Numbers that no column takes, or that would be a code, mean that a number has come apart ("5 796 218,90") or that
// something stands before the columns.
PointReader::Taken PointReader::CheckWhatIsLeft(string_view columns, const Separator& by) const {
    int measuredLeft = 0, numbersLeft = 0;
    bool holdsSecondPoint = false;
    for (std::size_t i = columns.size(); i < fFields.size(); ++i) {
        const auto number = NumberIn(fFields[i]);
        measuredLeft += IsMeasured(number);
        numbersLeft += number.has_value();
        holdsSecondPoint |= IsNational(number);  // beside the first one, as in printed lists
    }
    bool isStrange = MayBeRegister(columns) || holdsSecondPoint;
    const std::size_t code = columns.find('K');
    if (code < fFields.size() && !IsText(fFields[code]) && BeginsAsNumber(fPoint.code)) {
        const CodeAsNumbers read{Words(fPoint.code), ReadMeasure(fPoint.code)};
        isStrange |= IsStrangeCode(code, read, measuredLeft > 0);
        measuredLeft += MayBeCoordinate(read);
    }
    const bool isPlaceWhole = IsWhole(fX) && IsWhole(fY), hasWhole = IsWhole(fX) || IsWhole(fY) || IsWhole(fH);
    const bool isNational = fX && fY && std::min(fX->value, fY->value) >= kMillion / 10;
    const bool isUnwantedHeight = measuredLeft == 1 && !columns.contains('H') && (isPlaceWhole || isNational);
    const bool mayHaveMoved = (measuredLeft > 0 && hasWhole && !isUnwantedHeight) ||
                              (numbersLeft >= 2 && isPlaceWhole && (!fH || IsWhole(fH)));
    // Then the titles say what is left.
    const auto isTitled = [&] { return by.IsStrong() && !fColumns.empty() && !Contradicts(fColumns); };
    isStrange |= mayHaveMoved && !isTitled();
    if (!isStrange) return {};
    return std::unexpected(Wrong{u"więcej liczb niż kolumn"_s, int(std::min(columns.size(), fFields.size()))});
}

string_view TakeLine(string_view& text) {
    const string_view line(text.begin(), std::ranges::find_if(text, [](char c) { return c == '\n' || c == '\r'; }));
    text.remove_prefix(line.size());
    text.remove_prefix(text.starts_with("\r\n") ? 2 : text.empty() ? 0 : 1);
    return line;
}

}  // namespace platform
