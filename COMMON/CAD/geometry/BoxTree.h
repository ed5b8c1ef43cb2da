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
    double Distance(const Box& other) const {
        return std::hypot(std::max({MinX - other.MaxX, 0.0, other.MinX - MaxX}),
                          std::max({MinY - other.MaxY, 0.0, other.MinY - MaxY}));
    }
    double Distance(const TCadPoint3D& p) const { return Distance({p.X, p.Y, p.X, p.Y}); }
};

// Finds among many things those that are near to a place: a fixed set of boxes, halved again and again.
class BoxTree {
public:
    explicit BoxTree(std::vector<Box> boxes);

    // Calls `matches(i)` for the boxes that meet `query`, in no particular order, until it returns true.
    template <class Matches>
    bool AnyOf(const Box& query, Matches&& matches) const {
        return AnyReached([&](const Box& box) { return box.Meets(query); }, matches);
    }
    // The same for those that are nearer to `query` than a distance.
    template <class Matches>
    bool AnyNearer(const Box& query, double distance, Matches&& matches) const {
        return AnyReached([&](const Box& box) { return box.Distance(query) < distance; }, matches);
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

    template <class IsReached, class Matches>
    bool AnyReached(const IsReached& isReached, Matches& matches) const {
        return !fOrder.empty() && AnyReached({1, 0, int(fOrder.size())}, isReached, matches);
    }
    template <class IsReached, class Matches>
    bool AnyReached(const Node& node, const IsReached& isReached, Matches& matches) const {
        if (!isReached(fNodes[node.Id])) return false;
        if (!node.IsLeaf())
            return AnyReached(node.Left(), isReached, matches) || AnyReached(node.Right(), isReached, matches);
        return std::any_of(fOrder.begin() + node.First, fOrder.begin() + node.End,
                           [&](int i) { return isReached(fBoxes[i]) && matches(i); });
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
