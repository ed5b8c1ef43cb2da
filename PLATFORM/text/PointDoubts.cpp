#include "PLATFORM/text/PointDoubts.h"

#include <QRegularExpression>
#include <QStringList>
#include <algorithm>
#include <cmath>
#include <ranges>

using namespace Qt::StringLiterals;
using std::string_view;

namespace platform {
namespace {

// How a line is written, by seven letters:
//   1  the columns: g without titles, k with titles and a code among them, - with titles and without a code
//   2  its marks: b blanks, s stronger ones
//   3  behind the number: x X, k a code; - there is no number
//   4  X, by its decimals: 0, 1, 2 for more
//   5  Y, the same
//   6  the height, the same, or with decimals h from 20 m on, c below 2 m (like a thickness), e below 0.2 m (like a
//      mean error); z zero, - none
//   7  what follows: a word, a number with 0 or 2 decimals, - an empty field, | the end of the line
std::string KindOf(const PointLine& line) {
    constexpr double kHigh = 20, kLargestError = 0.2;
    const auto decimals = [](const Measure& n) { return n.value == 0 ? '2' : "012"[std::clamp(n.decimals, 0, 2)]; };
    std::string kind = line.titles.empty() ? "g" : line.titles.contains('K') ? "k" : "-";
    kind += line.IsCutAtBlanks() ? 'b' : 's';
    kind += line.columns.starts_with("NK") ? 'k' : line.columns.starts_with('N') ? 'x' : '-';
    kind += decimals(*line.X);
    kind += decimals(*line.Y);

    const double height = line.H ? std::abs(line.H->value) : 0;
    if (!line.H || height == 0)
        kind += line.H ? 'z' : '-';
    else if (line.H->decimals < 2)
        kind += decimals(*line.H);
    else
        kind += height >= kHigh ? 'h' : height >= kThickestTree ? '2' : height >= kLargestError ? 'c' : 'e';

    const std::size_t behind = line.columns.find('H') + 1;
    const string_view next = line.At(behind).text;
    if (behind >= line.fields.size() || IsNoValue(next)) return kind += behind >= line.fields.size() ? '|' : '-';
    const auto number = ReadMeasure(next.substr(0, next.find(' ')));
    return kind += !number ? 'a' : number->decimals == 0 ? '0' : '2';
}

// Between blanks, what follows a missing height stands in its place.
constexpr char kMissingHeights[] =
    "Może brakować wysokości (linie: %1): nie wiadomo, czy %2 to wysokość. Jeśli nie, wpisz w pliku - przed tą liczbą, "
    "a jeśli tak, rozdziel pola tych linii średnikami";
constexpr char kShiftedColumns[] =
    "X nie ma miejsc po przecinku, a Y i H mają: kolumny są przesunięte? Jeśli tak, dopisz linię tytułów, np. Lp Nr X "
    "Y, a jeśli nie, Nr X Y H";
// A program that writes 3 for 3.00 writes 2.5 for 2.50, too.
constexpr char kShortened[] = "^...(.?[01])";

constexpr struct {
    const char *question, *lines;  // %1: their numbers, %2: the height of one
    const char *beside, *unless;   // lines of the same text
} kDoubts[] = {
    // "1 101 100.25 200.50"
    {kShiftedColumns, "^g.x02[2hce]", "", "^...[12]"},
    // "7 211 1.25 2.50" beside "8 OSP 1.25 2.50 3.75"
    {kShiftedColumns, "^g.x02[2hce]", "^..k", nullptr},
    // "7 1.25 2.50 211" in all lines
    {"nie wiadomo, czy całe liczby za Y to wysokości, czy kody. Dopisz linię tytułów, np. Nr X Y H albo Nr X Y Kod",
     "^(g.|kb)x220[|]", "", "[12hce].$|0[^|]$"},
    // "7 1.25 2.50 211" beside "8 1.25 2.50 3.75 OSP"
    {kMissingHeights, "^[gk]bx..0[|]", "[2h].$|1[a02]$", kShortened},
    // "7 1.25 2.50 30 dąb" beside "8 1.25 2.50 3.75 25 dąb"
    {kMissingHeights, "^.b...0a", "[12h]0$", kShortened},
    // "7 1.25 2.50 0.02" beside "8 1.25 2.50 3.75 0.02", "7 1.25 2.50 0.30" beside "8 1.25 2.50 118.97"
    {kMissingHeights, "^.b...e[^-]", "[2h]2$", nullptr},
    {kMissingHeights, "^.b...c[^-]", "^[gk].*h|h[^|]$", "[12].$"},
    // "7 1.25 2.50 0.02 0.01" in all lines
    {"Wszystkie H mają po kilka centymetrów. Jeśli to błędy średnie, dopisz tytuły Nr X Y mX mY, a jeśli nie, "
     "Nr X Y H Kod",
     "^g....e", "", "[^ez-].$|[^|2]$"},
};

}  // namespace

void PointDoubts::Note(const PointLine& line, int lineNumber) {
    if (!line.X || !line.Y) return;
    const std::string kind = KindOf(line);
    auto alike = std::ranges::find(fLines, kind, &Lines::kind);
    if (alike == fLines.end()) alike = fLines.insert(alike, {kind, {}, line.H ? line.H->value : 0});
    alike->numbers.push_back(lineNumber);
}

bool PointDoubts::Has(const char* kind) const {
    const QRegularExpression wanted(QString::fromLatin1(kind));
    return std::ranges::any_of(fLines,
                               [&](const Lines& l) { return wanted.match(QString::fromStdString(l.kind)).hasMatch(); });
}

QString PointDoubts::Question() const {
    const bool isOnePoint = fLines.size() == 1 && fLines[0].numbers.size() == 1;
    if (isOnePoint && fLines[0].kind.ends_with('|')) return {};
    for (const auto& [question, lines, beside, unless] : kDoubts) {
        const QRegularExpression doubtful(QString::fromLatin1(lines));
        const auto found = std::ranges::find_if(
            fLines, [&](const Lines& l) { return doubtful.match(QString::fromStdString(l.kind)).hasMatch(); });
        if (found == fLines.end() || !Has(beside) || (unless && Has(unless))) continue;
        constexpr std::size_t kShown = 20;
        QStringList numbers;
        for (const int number : found->numbers | std::views::take(kShown)) numbers << QString::number(number);
        if (found->numbers.size() > kShown) numbers << u"..."_s;
        const QString text = QString::fromUtf8(question);
        return text.contains(u"%1") ? text.arg(numbers.join(u", ")).arg(found->height) : text;
    }
    return {};
}

}  // namespace platform
