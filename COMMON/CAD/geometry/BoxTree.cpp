#include "COMMON/CAD/geometry/BoxTree.h"

#include <numeric>

namespace cad {

BoxTree::BoxTree(std::vector<Box> boxes) : fBoxes(std::move(boxes)), fOrder(fBoxes.size()) {
    std::iota(fOrder.begin(), fOrder.end(), 0);
    if (!fOrder.empty()) Build({1, 0, int(fOrder.size())});
}

void BoxTree::Build(const Node& node) {
    Box all = fBoxes[fOrder[node.First]];
    for (int k = node.First; k < node.End; ++k) {
        const Box& box = fBoxes[fOrder[k]];
        all = {std::min(all.MinX, box.MinX), std::min(all.MinY, box.MinY), std::max(all.MaxX, box.MaxX),
               std::max(all.MaxY, box.MaxY)};
    }
    if (int(fNodes.size()) <= node.Id) fNodes.resize(2 * node.Id);
    fNodes[node.Id] = all;
    if (node.IsLeaf()) return;

    const bool wide = all.MaxX - all.MinX > all.MaxY - all.MinY;
    const auto middle = [&](int i) { return wide ? fBoxes[i].MinX + fBoxes[i].MaxX : fBoxes[i].MinY + fBoxes[i].MaxY; };
    std::nth_element(fOrder.begin() + node.First, fOrder.begin() + node.Left().End, fOrder.begin() + node.End,
                     [&](int a, int b) { return middle(a) < middle(b); });
    Build(node.Left());
    Build(node.Right());
}

}  // namespace cad
