#pragma once
#include <QSet>

#include "APPS/Fieldor/core/points/PointMaker.h"

namespace fieldor {

// The points that the networks of a job have adjusted. They stay, whatever their approximate places came from. Those on
// which a network rests, or that a traverse has adjusted by itself, have their places from tasks.
class AdjustedPoints {
public:
    explicit AdjustedPoints(platform::Database& job);
    bool Has(const QString& nr, size_t part) const;         // kPartXY or kPartH
    bool HasResult(const QString& nr, size_t part) const;   // not of an analysis, nor where a traverse starts or ends
    bool IsObserved(const QString& nr, size_t part) const;  // by observations that take part
    // What the result has put there and no network has adjusted since. One of heights leaves X and Y as they were.
    Share OwnPartsOf(Share result) const;

private:
    QSet<QString> fObserved, fTakingPart, fAdjusted, fWithResult;  // with the kind of the network before each number
};

}  // namespace fieldor
