#pragma once
#include <QString>
#include <vector>

namespace fieldor {

// A vertex as its row tells it. The vertices before and after it stand here only where the user typed them: otherwise
// they are those of the rows beside it.
struct RouteVertex {
    QString number, before, after;
    bool hasCurve = false;
    bool hasStart = false;  // nothing but its number and a chainage
};

// Rows that follow each other, from the first to the last one.
struct RouteRows {
    int first, last;
    bool Has(int row) const { return first <= row && row <= last; }
    bool IsAlone() const { return first == last; }
    bool operator==(const RouteRows&) const = default;
};

// Rows are one route while what was typed in them agrees with the vertices beside them. A curve with only one of its
// neighbours is unfinished and joins nothing, and no route begins with a bend. After a bare vertex, which may be the
// end, a curve with both neighbours typed begins another route.
std::vector<RouteRows> RoutesOf(const std::vector<RouteVertex>& vertices);

// Rows without a curve, as the next one, although the user may have meant a route to end and the next one to begin
// there.
std::vector<int> DoubtfulBends(const std::vector<RouteVertex>& vertices);

// Rows whose routes end although the user may have meant them to go on in the next row.
std::vector<int> DoubtfulEnds(const std::vector<RouteVertex>& vertices);

}  // namespace fieldor
