#include "APPS/Pointra/core/Rows.h"

#include "COMMON/Misc/text/Numbers.h"
#include "PLATFORM/system/Progress.h"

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
    std::vector<int> columns;
    for (const QChar letter : letters)
        if (const auto place = QStringView(u"NXYHK").indexOf(letter); place >= 0)
            columns.push_back(kColNr + int(place));
    const std::string between = separator.isEmpty() ? " " : separator.toStdString();

    Progress progress(u"Zapis punktów"_s, std::ssize(which));
    std::string text, line;
    for (const int row : which) {
        progress.Step();
        line.clear();
        bool hasText = false;
        for (std::size_t i = 0; i < columns.size(); ++i) {
            if (start == EmptyStart::Kept ? i > 0 : hasText) line += between;
            const std::string_view cell = rows[row].Utf8(columns[i]);
            line += cell;
            hasText = hasText || !cell.empty();
        }
        if (hasText) (text += line) += '\n';
    }
    return QString::fromStdString(text);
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
