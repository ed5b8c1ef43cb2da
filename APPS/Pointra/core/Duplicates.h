#pragma once
#include "APPS/Pointra/core/Rows.h"

namespace pointra {

// Each holds two rows or more, in the order of the table; so do the groups by their first rows. Empty rows are in none.
using RowGroups = std::vector<RowNumbers>;

RowGroups SameNumbers(TableRows rows);  // points without a number have none in common
RowGroups IdenticalPoints(TableRows rows);

// Going down the table, a point that is in no group yet takes the later ones that are at most `distance` away from it.
// Points without X or Y are near nothing.
struct Nearness {
    double distance = 0;
    bool withHeight = false;  // where both have one
    bool pairsOnly = false;   // it takes only the nearest
};
RowGroups NearPoints(TableRows rows, const Nearness& nearness);

// The first rows of the groups that have coordinates more than a metre apart: no point was measured so badly.
RowNumbers FarApart(TableRows rows, const RowGroups& groups);

// One point for a group: the first number and code that it has, and of each coordinate the mean or the first. Degrees
// have more decimals than those given.
enum class Joining { Mean, First };
GridRow JoinedPoint(TableRows rows, const RowNumbers& group, Joining joining, gis::Decimals decimals);

}  // namespace pointra
