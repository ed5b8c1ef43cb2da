#pragma once
#include <QStringList>
#include <QVariant>
#include <optional>
#include <vector>

// What a levelling line gives to the adjustment of a network.
namespace fieldor {

struct NamedSight {
    QString from;  // the point of the back sight; empty: where the line has got to
    QString to;
    bool ahead;                // otherwise beside the line
    std::optional<double> dH;  // nothing: not computed
};

struct NamedDifference {
    QString from, to;
    double dH;
};

// Differences between points that have numbers: turning points without one join theirs, and a line whose last point has
// none ends at `end`.
std::vector<NamedDifference> NamedDifferences(QString start, const std::vector<NamedSight>& sights, const QString& end);

}  // namespace fieldor
