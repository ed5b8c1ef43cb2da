#include "COMMON/CAD/geometry/PlanarGraph.h"

#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/geometry/Cells.h"
#include "COMMON/CAD/geometry/Segments.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <tuple>
#include <utility>

namespace cad {
namespace {

// Rounding to a tenth of a millimetre may move a node and the line on which it lies apart by 0.14 mm.
constexpr double kOnLine = 1.5 * kSamePointTolerance;

// A line is to be cut at a node.
struct Cut {
    int Line;
    double Station;
    int Node;
};

}  // namespace

int NodeTable::At(const TCadPoint3D& p) {
    int same = -1;
    Cell::ForEachNear(p, [&](const Cell& cell) {
        const auto last = fLastInCell.find(cell.Key());
        for (int node = last == fLastInCell.end() ? -1 : last->second; node >= 0 && same < 0; node = fNextInCell[node])
            if (fPoints[node].DistanceHorizontal(p) <= kSamePointReach) same = node;
    });
    if (same >= 0) return same;
    const int node = Count();
    fPoints.push_back(p);
    const auto [last, isNew] = fLastInCell.try_emplace(Cell::Of(p.X, p.Y).Key(), node);
    fNextInCell.push_back(isNew ? -1 : std::exchange(last->second, node));
    return node;
}

PlanarGraph::PlanarGraph(NodeTable nodes, std::vector<Line> lines)
    : fNodes(std::move(nodes)), fLines(std::move(lines)) {
    std::erase_if(fLines, [&](const Line& line) { return !IsOnMap(fNodes[line.From]) || !IsOnMap(fNodes[line.To]); });
    DropRepeated();
    // A cut may move a line by the tolerance, and so onto another node. That dies away after a round or two.
    constexpr int kMostRounds = 20;
    for (int round = 0; round < kMostRounds && CutWhereTheyMeet(); ++round) DropRepeated();
    DropFreeEnds();
}

void PlanarGraph::DropRepeated() {
    std::vector<std::tuple<int, int, int>> known;  // both ends, and the place in fLines
    for (int i = 0; i < int(fLines.size()); ++i) {
        const auto [from, to] = fLines[i];
        if (from != to) known.emplace_back(std::min(from, to), std::max(from, to), i);
    }
    std::ranges::sort(known);
    const auto sameEnds = [](const auto& a, const auto& b) {
        return std::get<0>(a) == std::get<0>(b) && std::get<1>(a) == std::get<1>(b);
    };
    known.erase(std::unique(known.begin(), known.end(), sameEnds), known.end());
    std::ranges::sort(known, {}, [](const auto& line) { return std::get<2>(line); });
    std::vector<Line> kept;
    for (const auto& [low, high, i] : known) kept.push_back(fLines[i]);
    fLines = std::move(kept);
}

bool PlanarGraph::CutWhereTheyMeet() {
    std::vector<Box> boxes;
    for (const Line& line : fLines) boxes.push_back(Box::Around(fNodes[line.From], fNodes[line.To], kOnLine));

    std::vector<Cut> cuts;
    // Cuts line i at a node that lies on it but is not one of its ends.
    const auto cutAtNode = [&](int i, int node) {
        const auto [from, to] = fLines[i];
        if (node == from || node == to) return false;
        const auto [station, offset] = StationOffset(fNodes[node], fNodes[from], fNodes[to]);
        const double length = fNodes[from].DistanceHorizontal(fNodes[to]);
        if (std::abs(offset) > kOnLine || station <= 0 || station >= length) return false;
        cuts.push_back({i, station, node});
        return true;
    };
    const auto cutBoth = [&](int i, int k) {
        const Line one = fLines[i], two = fLines[k];
        const bool touch =
            int(cutAtNode(i, two.From)) + cutAtNode(i, two.To) + cutAtNode(k, one.From) + cutAtNode(k, one.To);
        if (touch || one.From == two.From || one.From == two.To || one.To == two.From || one.To == two.To) return;
        const LineCrossing crossing =
            IntersectLines(fNodes[one.From], fNodes[one.To], fNodes[two.From], fNodes[two.To]);
        if (crossing.Code != CrossingCode::OnBoth) return;
        const int node = fNodes.At(crossing.Point);
        cuts.push_back({i, fNodes[one.From].DistanceHorizontal(crossing.Point), node});
        cuts.push_back({k, fNodes[two.From].DistanceHorizontal(crossing.Point), node});
    };
    BoxTree(std::move(boxes)).ForEachPair(cutBoth);
    if (cuts.empty()) return false;

    std::ranges::sort(cuts, {}, [](const Cut& cut) { return std::tuple(cut.Line, cut.Station, cut.Node); });
    std::vector<Line> pieces;
    auto cut = cuts.begin();
    for (int i = 0; i < int(fLines.size()); ++i) {
        int from = fLines[i].From;
        for (; cut != cuts.end() && cut->Line == i; ++cut)
            pieces.push_back({std::exchange(from, cut->Node), cut->Node});
        pieces.push_back({from, fLines[i].To});
    }
    fLines = std::move(pieces);
    return true;
}

void PlanarGraph::DropFreeEnds() {
    std::vector<std::vector<int>> linesAt(fNodes.Count());
    std::vector<int> degree(fNodes.Count());
    for (int i = 0; i < int(fLines.size()); ++i)
        for (const int node : {fLines[i].From, fLines[i].To}) {
            linesAt[node].push_back(i);
            ++degree[node];
        }
    std::vector<bool> isGone(fLines.size());
    for (int start = 0; start < fNodes.Count(); ++start)
        for (int node = start; degree[node] == 1;) {
            const int i = *std::ranges::find_if(linesAt[node], [&](int k) { return !isGone[k]; });
            isGone[i] = true;
            const int other = fLines[i].From == node ? fLines[i].To : fLines[i].From;
            --degree[node];
            --degree[other];
            node = other;
        }
    std::vector<Line> kept;
    for (std::size_t i = 0; i < fLines.size(); ++i)
        if (!isGone[i]) kept.push_back(fLines[i]);
    fLines = std::move(kept);
}

std::vector<PlanarGraph::Face> PlanarGraph::Faces() const {
    // Every line has two sides: 2i runs along it, 2i + 1 back. Those that leave a node stand together, by direction.
    const int count = 2 * int(fLines.size());
    const auto from = [&](int side) { return side % 2 ? fLines[side / 2].To : fLines[side / 2].From; };
    std::vector<double> direction(count);
    std::vector<int> order(count), position(count);
    for (int side = 0; side < count; ++side) direction[side] = fNodes[from(side)].AzimuthTo(fNodes[from(side ^ 1)]);
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, [&](int side) { return std::tuple(from(side), direction[side], side); });
    for (int i = 0; i < count; ++i) position[order[i]] = i;
    std::vector<int> firstAt(fNodes.Count() + 1);
    for (int side = 0; side < count; ++side) ++firstAt[from(side) + 1];
    std::partial_sum(firstAt.begin(), firstAt.end(), firstAt.begin());

    // The sharpest turn to the left: the next line clockwise from the way back.
    const auto next = [&](int side) {
        const int back = side ^ 1, node = from(back), here = position[back];
        return order[here > firstAt[node] ? here - 1 : firstAt[node + 1] - 1];
    };
    std::vector<Face> faces;
    std::vector<bool> isWalked(count);
    for (int first = 0; first < count; ++first) {
        if (isWalked[first]) continue;
        Face face;
        for (int side = first; !isWalked[side]; side = next(side)) {
            isWalked[side] = true;
            face.push_back(from(side));
        }
        faces.push_back(std::move(face));
    }
    return faces;
}

std::vector<int> PlanarGraph::Parts() const {
    std::vector<int> part(fNodes.Count());
    std::iota(part.begin(), part.end(), 0);
    const auto root = [&](int node) {
        while (part[node] != node) node = part[node] = part[part[node]];
        return node;
    };
    for (const Line& line : fLines) part[root(line.From)] = root(line.To);
    for (int node = 0; node < int(part.size()); ++node) part[node] = root(node);
    return part;
}

}  // namespace cad
