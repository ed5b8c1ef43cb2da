#include "APPS/Fieldor/levelling/CodedLine.h"

#include <QHash>
#include <algorithm>

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;
using coded_book::Kind;

class Grouping {
public:
    explicit Grouping(QString start) : fExpected(std::move(start)) {}

    void Add(const CodedRow& row) {
        const int place = PlaceFor(row);
        fLine.entryOfRow.push_back(place);
        CodedEntry& entry = fLine.entries[place];
        if (row.IsSide()) return AddSide(place, row);
        if (row.kind == Kind::Back) return AddBack(entry, row);
        if (row.kind == Kind::Back2) return AddSecondBack(entry, row);
        if (row.kind != Kind::Unknown) return AddAhead(entry, row);
        fUnknown += row.reading.has_value();
    }

    CodedLine Finish(const QString& end) {
        fLine.entries.resize(fBegun == 0 && fLine.entries.size() == 1 && fLine.entries[0].looksAhead ? 1 : fBegun);
        if (fUnknown > 0) Warn(u"Pominięto odczyty bez typu pomiaru: "_s + QString::number(fUnknown));
        if (!end.isEmpty() && end != fExpected) Warn(u"Ostatni pomiar w przód powinien być na reper końcowy "_s + end);
        return std::move(fLine);
    }

private:
    // What was read before the first back sight belongs to its station.
    int PlaceFor(const CodedRow& row) {
        int place = fStation.value_or(std::max(fBegun - 1, 0));
        if (row.kind == Kind::Back || row.IsSide()) place = fBegun++;
        if (row.kind == Kind::Back) fStation = place;
        if (place == std::ssize(fLine.entries)) fLine.entries.push_back({.row = int(fLine.entryOfRow.size())});
        return place;
    }

    void AddBack(CodedEntry& entry, const CodedRow& row) {
        if (!fExpected.isEmpty() && fExpected != row.nr) Warn(u"Pomiar wstecz powinien być na punkt "_s + fExpected);
        entry.from = row.nr;
        entry.sights.back = row.reading;
        entry.backLength = row.length;
    }

    void AddSecondBack(CodedEntry& entry, const CodedRow& row) {
        if (entry.from.isEmpty()) entry.from = row.nr;
        if (entry.from != row.nr) Warn(u"Pomiar wstecz2 powinien być na punkt "_s + entry.from);
        if (entry.sights.back2) Warn(u"Drugi pomiar wstecz2 na punkt "_s + entry.from);
        entry.sights.back2 = row.reading;
    }

    void AddAhead(CodedEntry& entry, const CodedRow& row) {
        const bool first = row.kind == Kind::Ahead;
        QString& nr = entry.sights.nr;
        std::optional<double>& reading = first ? entry.sights.ahead : entry.sights.ahead2;
        if (reading) Warn((first ? u"Drugi pomiar w przód na punkt "_s : u"Drugi pomiar w przód 2 na punkt "_s) + nr);
        if (nr.isEmpty()) nr = row.nr;
        if (nr != row.nr)
            Warn((first ? u"Pomiar w przód powinien być na punkt "_s : u"Pomiar w przód 2 powinien być na punkt "_s) +
                 nr);
        reading = row.reading;
        entry.looksAhead = true;
        if (!first) return;
        entry.aheadLength = row.length;
        fExpected = row.nr;
    }

    void AddSide(int place, const CodedRow& row) {
        CodedEntry& entry = fLine.entries[place];
        entry.isSide = true;
        entry.sights.nr = row.nr;
        if (place > 0) entry.from = fLine.entries[place - 1].from;
        (row.kind == Kind::Side ? entry.sights.side : entry.sights.side2) = row.reading;
        if (row.kind == Kind::Side) entry.aheadLength = row.length;
    }

    void Warn(const QString& text) { fLine.warnings << text; }

    CodedLine fLine;
    QString fExpected;            // where the next back sight should go
    std::optional<int> fStation;  // of the last back sight
    int fBegun = 0, fUnknown = 0;
};

// A sight beside the line is read like a forward sight of its station.
std::optional<double> SideDifference(PreciseRow station, const PreciseRow& side, double unitsPerMetre) {
    station.ahead = side.side;
    station.ahead2 = side.side2;
    return station.Difference(unitsPerMetre);
}

}  // namespace

Kind CodedKindOf(const QString& text) {
    const QString written = text.trimmed().replace(u"Posredni"_s, u"Pośredni"_s, Qt::CaseInsensitive);
    for (int kind = 0; kind < int(Kind::Unknown); ++kind)
        if (written.compare(coded_book::TextOf(Kind(kind)), Qt::CaseInsensitive) == 0) return Kind(kind);
    return Kind::Unknown;
}

CodedLine GroupReadings(const std::vector<CodedRow>& rows, const QString& start, const QString& end) {
    Grouping grouping(start);
    for (const CodedRow& row : rows) grouping.Add(row);
    return grouping.Finish(end);
}

std::expected<LevelSights, RowFault> SightsOf(const CodedLine& line, double unitsPerMetre) {
    LevelSights sights;
    PreciseRow station;
    int place = 0, next = 0;
    for (const CodedEntry& entry : line.entries) {
        if (!entry.isSide) station = entry.sights, place = next;
        if (!entry.isSide && !entry.looksAhead) {
            sights.emplace_back();
            continue;
        }
        const auto dH =
            entry.isSide ? SideDifference(station, entry.sights, unitsPerMetre) : station.Difference(unitsPerMetre);
        if (!dH)
            return std::unexpected(RowFault{entry.row, entry.isSide ? u"Brak odczytu wstecz lub pośredniego"_s
                                                                    : u"Brak odczytu wstecz lub w przód"_s});
        sights.push_back(LevelSight{place, !entry.isSide, *dH});
        next += !entry.isSide;
    }
    return sights;
}

std::vector<std::optional<double>> HeightsOfRows(const std::vector<CodedRow>& rows, const CodedLine& line,
                                                 const std::vector<std::optional<double>>& heights) {
    QHash<QString, std::vector<int>> entriesOf;
    for (int i = 0; i < std::ssize(line.entries); ++i)
        if (const QString& nr = line.entries[i].sights.nr; !nr.isEmpty()) entriesOf[nr].push_back(i);
    std::vector<std::optional<double>> ofRows;
    for (size_t row = 0; row < rows.size(); ++row) {
        const std::vector<int>& entries = entriesOf[rows[row].nr];
        const auto later = std::ranges::upper_bound(entries, line.entryOfRow[row]);
        ofRows.push_back(later == entries.begin() ? std::nullopt : heights[*std::prev(later)]);
    }
    return ofRows;
}

}  // namespace fieldor
