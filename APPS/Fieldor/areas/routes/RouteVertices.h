#pragma once
#include <QString>
#include <vector>

namespace fieldor {

// A vertex as its row tells it. The vertices before and after it stand here only where the user typed them: otherwise
// they are those of the rows beside it.
struct RouteVertex {
    QString number, before, after;
    bool hasChainage = false;  // that the user typed
    bool hasCurve = false;     // otherwise the route bends there, begins or ends
};

// Rows that follow each other, from the first to the last one.
struct RouteRows {
    int first, last;
    bool Has(int row) const { return first <= row && row <= last; }
    bool IsAlone() const { return first == last; }
    bool operator==(const RouteRows&) const = default;
};

// A route begins in the first row, and wherever the user typed a chainage. So does a curve that he typed between other
// vertices than those of the rows beside it.
std::vector<RouteRows> RoutesOf(const std::vector<RouteVertex>& vertices);

}  // namespace fieldor
