#include "APPS/Fieldor/network/adjustment/NarrowOrder.h"

#include <algorithm>

namespace fieldor {
namespace {

// Everything that can be reached from `start`, ring by ring; `taken` marks it.
void Spread(const Neighbours& neighbours, int start, std::vector<bool>& taken, std::vector<int>& order) {
    size_t next = order.size();
    order.push_back(start);
    taken[size_t(start)] = true;
    for (; next < order.size(); ++next) {
        const size_t ring = order.size();
        for (int item : neighbours[size_t(order[next])]) {
            if (taken[size_t(item)]) continue;
            taken[size_t(item)] = true;
            order.push_back(item);
        }
        std::sort(order.begin() + std::ptrdiff_t(ring), order.end(),
                  [&](int a, int b) { return neighbours[size_t(a)].size() < neighbours[size_t(b)].size(); });
    }
}

}  // namespace

std::vector<int> NarrowOrder(const Neighbours& neighbours) {
    std::vector<int> order, trial;
    std::vector<bool> taken(neighbours.size()), tried(neighbours.size());
    for (int item = 0; item < int(neighbours.size()); ++item) {
        if (taken[size_t(item)]) continue;
        trial.clear();
        Spread(neighbours, item, tried, trial);
        Spread(neighbours, trial.back(), taken, order);  // from the far end the rings are smaller
    }
    std::ranges::reverse(order);
    return order;
}

}  // namespace fieldor
