#include "APPS/Pointra/core/Rows.h"

#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/PointReader.h"

using namespace Qt::StringLiterals;
using platform::Progress;

namespace pointra {
namespace {

// Decides nearly every comparison without a look at the row, which is far away in memory.
struct SortKey {
    double value;
    int row;
    quint8 rank;
    bool textMatters;  // when rank and value are equal
};

SortKey KeyOf(std::string_view cell, int column, int row) {
    if (cell.empty()) return {0, row, 0, false};
    if (column == kColNr) return {gis::LooseNumber(cell), row, quint8(std::isdigit(uchar(cell[0])) ? 2 : 1), true};
    if (column != kColCode) return {gis::LooseNumber(cell), row, 1, false};
    constexpr std::size_t kExactBytes = 6;
    double beginning = 0;
    for (std::size_t i = 0; i < kExactBytes; ++i) beginning = beginning * 256 + (i < cell.size() ? uchar(cell[i]) : 0);
    return {beginning, row, 1, cell.size() > kExactBytes};
}

struct Spot {
    double X, Y, H;
};

Spot SpotOf(const GridRow& row) {
    return {gis::CoordinateOf(row, kColX), gis::CoordinateOf(row, kColY), gis::CoordinateOf(row, kColH)};
}

double HeightAt(const Spot& place, const std::vector<Spot>& sources) {
    constexpr double kSamePlace = 0.001;
    double heights = 0, weights = 0;
    for (const Spot& source : sources) {
        const double dx = source.X - place.X, dy = source.Y - place.Y, squared = dx * dx + dy * dy;
        if (squared < kSamePlace * kSamePlace) return source.H;
        heights += source.H / squared;
        weights += 1 / squared;
    }
    return heights / weights;
}

std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (const char c : text) quoted.append(c == '"' ? 2 : 1, c);
    return quoted + '"';
}

// Coordinates that were typed with a decimal comma or with thousands apart would be misread beside the others.
std::string PlainNumber(std::string_view cell) {
    std::string plain(cell);
    if (cell.find_first_of(", ") == cell.npos || cell.find_first_not_of("+-0123456789,. ") != cell.npos) return plain;
    std::erase(plain, ' ');
    if (std::ranges::count(plain, ',') == 1 && !plain.contains('.')) std::ranges::replace(plain, ',', '.');
    return plain;
}

bool IsSame(const platform::PointText& point, const GridRow& row, int column) {
    if (column == kColNr) return point.number == row.Utf8(column);
    if (column == kColCode) return point.code == row.Utf8(column);
    const std::optional<double> coordinates[] = {point.X, point.Y, point.H};
    return coordinates[column - kColX].value_or(kEmptyCoordinate) == gis::CoordinateOf(row, column);
}

// Lines as other programs read them. Where Pointra itself would read another point ("7 100.25 200.50  1.5" has a
// height), the texts and the empty fields stand in quotes.
class RowText {
public:
    RowText(const QString& letters, const QString& separator, EmptyStart start)
        : fSeparator(separator.isEmpty() ? " " : separator.toStdString()), fStart(start) {
        for (const QChar letter : letters) {
            const std::size_t place = kColumns.find(letter.toLatin1());
            if (place == kColumns.npos) continue;
            fLetters += letter.toLatin1();
            fColumns.push_back(kColNr + int(place));
        }
        if (fLetters != kColumns) fFormat = {.columns = fLetters, .separator = fSeparator};
    }

    std::string LineOf(const GridRow& row) const {
        const std::string plain = Joined(row, false);
        if (plain.empty() || fStart == EmptyStart::Kept || IsUsual(row) || ComesBack(plain, row)) return plain;
        std::string quoted = Joined(row, true);
        return ComesBack(quoted, row) ? quoted : plain;
    }

private:
    static constexpr std::string_view kColumns = "NXYHK";

    std::string Joined(const GridRow& row, bool quoted) const {
        std::string line;
        bool hasText = false;
        for (std::size_t i = 0; i < fColumns.size(); ++i) {
            if (fStart == EmptyStart::Kept || quoted ? i > 0 : hasText) line += fSeparator;
            const std::string_view cell = row.Utf8(fColumns[i]);
            const bool isText = fColumns[i] == kColNr || fColumns[i] == kColCode;
            line += quoted && (isText || cell.empty()) ? Quoted(cell) : isText ? std::string(cell) : PlainNumber(cell);
            hasText = hasText || !cell.empty();
        }
        return hasText ? line : std::string();
    }

    // Quicker to tell than by reading the line: all is there, and the texts are words.
    bool IsUsual(const GridRow& row) const {
        const std::string_view number = row.Utf8(kColNr), code = row.Utf8(kColCode);
        const auto isWord = [](char c) { return std::isalnum(uchar(c)) || (c & 0x80); };
        return !number.empty() && std::ranges::all_of(number, isWord) && std::ranges::all_of(code, isWord) &&
               (code.empty() || !std::isdigit(uchar(code[0]))) && !row.Utf8(kColX).empty() &&
               !row.Utf8(kColY).empty() && !row.Utf8(kColH).empty();
    }

    bool ComesBack(const std::string& line, const GridRow& row) const {
        platform::PointReader reader(fFormat);
        const auto read = reader.Read(line);
        return read && *read && std::ranges::all_of(fColumns, [&](int column) { return IsSame(**read, row, column); });
    }

    const std::string fSeparator;
    const EmptyStart fStart;
    std::string fLetters;
    std::vector<int> fColumns;
    platform::PointTextFormat fFormat;
};

}  // namespace

RowNumbers SortedRows(TableRows rows, int column) {
    Progress progress(u"Sortowanie"_s, std::ssize(rows));
    std::vector<SortKey> keys;
    keys.reserve(rows.size());
    for (int row = 1; row < std::ssize(rows); ++row) {
        progress.Step();
        keys.push_back(KeyOf(rows[row].Utf8(column), column, row));
    }
    std::ranges::sort(keys, [&](const SortKey& a, const SortKey& b) {
        if (a.rank != b.rank) return a.rank < b.rank;
        if (a.value != b.value) return a.value < b.value;
        const int text =
            a.textMatters || b.textMatters ? rows[a.row].Utf8(column).compare(rows[b.row].Utf8(column)) : 0;
        return text != 0 ? text < 0 : a.row < b.row;
    });
    RowNumbers order(keys.size());
    std::ranges::transform(keys, order.begin(), &SortKey::row);
    return order;
}

QString RowsAsText(TableRows rows, const RowNumbers& which, const QString& letters, const QString& separator,
                   EmptyStart start) {
    const RowText text(letters, separator, start);
    Progress progress(u"Zapis punktów"_s, std::ssize(which));
    std::string all;
    for (const int row : which) {
        progress.Step();
        const std::string line = text.LineOf(rows[row]);
        if (!line.empty()) (all += line) += '\n';
    }
    return QString::fromStdString(all);
}

bool IsReadAs(const QString& text, TableRows rows) {
    const std::string all = text.toStdString();
    std::string_view rest = all;
    platform::PointReader reader;
    for (const GridRow& row : rows.subspan(1)) {
        if (row.From(kColNr).empty()) continue;
        const auto point = reader.Read(platform::TakeLine(rest));
        if (!point || !*point) return false;
        for (int column = kColNr; column <= kColCode; ++column)
            if (!IsSame(**point, row, column)) return false;
    }
    return rest.empty() && reader.Finish();
}

RowChanges InterpolatedHeights(TableRows rows, const RowNumbers& which, int decimals) {
    std::vector<Spot> sources;
    for (const GridRow& row : rows.subspan(1))
        if (const Spot spot = SpotOf(row); std::max({spot.X, spot.Y, spot.H}) != kEmptyCoordinate)
            sources.push_back(spot);
    if (sources.empty()) return {};

    Progress progress(u"Rzędna interpolowana"_s, std::ssize(which));
    RowChanges changes;
    for (const int row : which) {
        progress.Step();
        const Spot place = SpotOf(rows[row]);
        // A measured height stays, also where an earlier point of another height stands in the same place.
        if (place.X == kEmptyCoordinate || place.Y == kEmptyCoordinate || place.H != kEmptyCoordinate) continue;
        gis::SetCoordinate(changes.emplace_back(row, rows[row]).second, kColH, HeightAt(place, sources), decimals);
    }
    return changes;
}

QString CompletedCoordinate(const QString& above, const QString& typed) {
    const auto wholePart = [](const QString& text) { return text.trimmed().replace(u',', u'.').section(u'.', 0, 0); };
    if (!misc::IsFloatText(above) || !misc::IsFloatText(typed) || !typed.front().isDigit()) return typed;
    const QString known = wholePart(above);
    const QString missing = known.left(std::max<qsizetype>(known.size() - wholePart(typed).size(), 0));
    return missing == u"-" ? typed : missing + typed;
}

}  // namespace pointra
