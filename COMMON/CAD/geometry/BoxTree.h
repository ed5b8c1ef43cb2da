#pragma once
#include "COMMON/CAD/geometry/CadPoint.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

namespace cad {

struct Box {
    double MinX, MinY, MaxX, MaxY;

    static Box Around(const TCadPoint3D& a, const TCadPoint3D& b, double margin = 0) {
        return {std::min(a.X, b.X) - margin, std::min(a.Y, b.Y) - margin, std::max(a.X, b.X) + margin,
                std::max(a.Y, b.Y) + margin};
    }
    bool Meets(const Box& other) const {
        return MinX <= other.MaxX && other.MinX <= MaxX && MinY <= other.MaxY && other.MinY <= MaxY;
    }
    double Distance(const TCadPoint3D& p) const {
        return std::hypot(std::max({MinX - p.X, 0.0, p.X - MaxX}), std::max({MinY - p.Y, 0.0, p.Y - MaxY}));
    }
};

// Finds among many things those that are near to a place: a fixed set of boxes, halved again and again.
class BoxTree {
public:
    explicit BoxTree(std::vector<Box> boxes);

    // Calls `matches(i)` for the boxes that meet `query`, in no particular order, until it returns true.
    template <class Matches>
    bool AnyOf(const Box& query, Matches&& matches) const {
        return !fOrder.empty() && AnyOf({1, 0, int(fOrder.size())}, query, matches);
    }

    // Calls `visit(i, k)` with i < k once for every two boxes that meet. Neighbours come together, whatever their
    // numbers.
    template <class Visit>
    void ForEachPair(Visit&& visit) const {
        for (const int k : fOrder)
            AnyOf(fBoxes[k], [&](int i) {
                if (i < k) visit(i, k);
                return false;
            });
    }

    // The thing with the smallest `distance(i)`, the first of equally near ones; -1 if all are infinitely far.
    // No distance may be smaller than that of the thing's box.
    template <class DistanceOf>
    int Nearest(const TCadPoint3D& p, DistanceOf&& distance) const {
        Best best;
        if (!fOrder.empty()) Nearest({1, 0, int(fOrder.size())}, p, distance, best);
        return best.Item;
    }

private:
    static constexpr int kLeaf = 4;
    struct Node {
        int Id, First, End;  // part of fOrder

        bool IsLeaf() const { return End - First <= kLeaf; }
        Node Left() const { return {2 * Id, First, First + (End - First) / 2}; }
        Node Right() const { return {2 * Id + 1, First + (End - First) / 2, End}; }
    };
    struct Best {
        double Distance = std::numeric_limits<double>::infinity();
        int Item = -1;
    };

    void Build(const Node& node);

    template <class Matches>
    bool AnyOf(const Node& node, const Box& query, Matches& matches) const {
        if (!fNodes[node.Id].Meets(query)) return false;
        if (!node.IsLeaf()) return AnyOf(node.Left(), query, matches) || AnyOf(node.Right(), query, matches);
        return std::any_of(fOrder.begin() + node.First, fOrder.begin() + node.End,
                           [&](int i) { return fBoxes[i].Meets(query) && matches(i); });
    }

    template <class DistanceOf>
    void Nearest(const Node& node, const TCadPoint3D& p, DistanceOf& distance, Best& best) const {
        if (node.IsLeaf()) {
            for (int k = node.First; k < node.End; ++k) {
                const double d = distance(fOrder[k]);
                if (d < best.Distance || (d == best.Distance && fOrder[k] < best.Item)) best = {d, fOrder[k]};
            }
            return;
        }
        const Node left = node.Left(), right = node.Right();
        const double toLeft = fNodes[left.Id].Distance(p), toRight = fNodes[right.Id].Distance(p);
        const auto visit = [&](const Node& child, double lowest) {
            if (lowest <= best.Distance) Nearest(child, p, distance, best);
        };
        if (toLeft <= toRight) visit(left, toLeft);
        visit(right, toRight);
        if (toLeft > toRight) visit(left, toLeft);
    }

    std::vector<Box> fBoxes, fNodes;
    std::vector<int> fOrder;
};

}  // namespace cad
