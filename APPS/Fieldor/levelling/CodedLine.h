#pragma once
#include <QStringList>

#include "APPS/Fieldor/levelling/CodedBook.h"
#include "APPS/Fieldor/levelling/PreciseBook.h"

// The line of a digital level: single readings, each with its kind, grouped into stations.
namespace fieldor {

coded_book::Kind CodedKindOf(const QString& text);  // also as written without Polish letters

struct CodedRow {
    QString nr;
    coded_book::Kind kind;
    std::optional<double> reading = {}, length = {};

    bool IsSide() const { return kind == coded_book::Kind::Side || kind == coded_book::Kind::Side2; }
};

// A station, or one sight beside the line. Sights beside the line follow their station.
struct CodedEntry {
    QString from;       // the point of the back sight
    PreciseRow sights;  // with the point that they lead to
    std::optional<double> backLength, aheadLength;
    bool isSide = false, looksAhead = false;
    int row = 0;  // its first one
};

struct CodedLine {
    std::vector<CodedEntry> entries;
    std::vector<int> entryOfRow;
    QStringList warnings;  // about the order of the sights
};

// `start`, `end`: the numbers of the benchmarks; may be empty.
CodedLine GroupReadings(const std::vector<CodedRow>& rows, const QString& start, const QString& end);

// By entry. A station without a forward sight leads nowhere; one whose readings are incomplete is a fault.
std::expected<LevelSights, RowFault> SightsOf(const CodedLine& line, double unitsPerMetre);

// By row: the height that the line had last given to the row's point. `heights`: by entry.
std::vector<std::optional<double>> HeightsOfRows(const std::vector<CodedRow>& rows, const CodedLine& line,
                                                 const std::vector<std::optional<double>>& heights);

}  // namespace fieldor
