#pragma once
#include <vector>

namespace fieldor {

using Neighbours = std::vector<std::vector<int>>;  // of each item, by its place

// All items in an order in which neighbours stand near each other (reverse Cuthill-McKee): matrices with a row for each
// item then have their elements near the diagonal.
std::vector<int> NarrowOrder(const Neighbours& neighbours);

}  // namespace fieldor
