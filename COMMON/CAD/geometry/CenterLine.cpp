#include "COMMON/CAD/geometry/CenterLine.h"

#include "COMMON/CAD/geometry/Polylines.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace cad {
namespace {

constexpr double kSameLink = 0.01;

// A short way from one line to the other. The centre line passes through its middle.
struct Link {
    double Station, OtherStation;  // of its ends, along the two lines
    double Length;
    TCadPoint3D Middle;

    friend bool operator<(const Link& a, const Link& b) {
        return std::pair(a.Station, a.OtherStation) < std::pair(b.Station, b.OtherStation);
    }
};

class Bank {
public:
    explicit Bank(Vertices line) : fLine(line), fEdges(line, false), fTree(fEdges.Tree()) {
        fStations.push_back(0);
        for (int i = 0; i < fEdges.Count(); ++i) fStations.push_back(fStations.back() + fEdges.Length(i));
    }
    Vertices Line() const { return fLine; }
    const Edges& GetEdges() const { return fEdges; }
    double StationOfVertex(int i) const { return fStations[i]; }
    double StationOf(int edge, const TCadPoint3D& p) const {
        return fStations[edge] + fEdges.Start(edge).DistanceHorizontal(p);
    }
    int NearestEdge(const TCadPoint3D& p) const {
        const int nearest = fTree.Nearest(p, [&](int i) { return Foot(i, p).DistanceHorizontal(p); });
        return std::max(nearest, 0);  // all are infinitely far from an infinite place
    }
    // A foot beside a vertex is the vertex, so that links which meet there have exactly the same station.
    TCadPoint3D Foot(int edge, const TCadPoint3D& p) const {
        const TCadPoint3D foot = ClosestOnSegment(p, fEdges.Start(edge), fEdges.End(edge));
        for (const TCadPoint3D& end : {fEdges.Start(edge), fEdges.End(edge)})
            if (end.DistanceHorizontal(foot) < kZeroLength) return end;
        return foot;
    }

    // Whether a link that leaves this line at `from` meets it again.
    bool IsCrossedBy(const TCadPoint3D& from, const TCadPoint3D& to) const {
        return fTree.AnyOf(Box::Around(from, to), [&](int i) {
            const TCadPoint3D &start = fEdges.Start(i), &end = fEdges.End(i);
            return start.DistanceHorizontal(from) >= kZeroLength && end.DistanceHorizontal(from) >= kZeroLength &&
                   IntersectLines(from, to, start, end).Code == CrossingCode::OnBoth;
        });
    }
    bool BendsRound(const TCadPoint3D& from, const TCadPoint3D& to) const {
        const double length = from.DistanceHorizontal(to);
        return fTree.AnyOf(Box::Around(from, to, length / 5), [&](int i) {
            return std::ranges::any_of(std::array{fEdges.Start(i), fEdges.End(i)}, [&](const TCadPoint3D& vertex) {
                const auto [station, offset] = StationOffset(vertex, from, to);
                return station > kSameLink && station < length - kSameLink && std::abs(offset) < length / 5;
            });
        });
    }

private:
    Vertices fLine;
    Edges fEdges;
    BoxTree fTree;
    std::vector<double> fStations;
};

// Links from every vertex of one line to the nearest place of the other.
void LinkVertices(const Bank& from, const Bank& to, bool keepClear, std::vector<Link>& links) {
    for (std::size_t i = 0; i < from.Line().size(); ++i) {
        const TCadPoint3D& vertex = from.Line()[i];
        const int edge = to.NearestEdge(vertex);
        const TCadPoint3D foot = to.Foot(edge, vertex);
        const double length = vertex.DistanceHorizontal(foot);
        if (length >= kSameLink && (from.IsCrossedBy(vertex, foot) || (keepClear && from.BendsRound(vertex, foot))))
            continue;
        links.push_back({from.StationOfVertex(int(i)), to.StationOf(edge, foot), length, MidPoint(vertex, foot)});
    }
}

void LinkCrossings(const Bank& a, const Bank& b, std::vector<Link>& links) {
    const Edges &one = a.GetEdges(), &two = b.GetEdges();
    AnyNearEdges(one, two, [&](int i, int j) {
        const LineCrossing crossing = IntersectLines(one.Start(i), one.End(i), two.Start(j), two.End(j));
        if (crossing.Code == CrossingCode::OnBoth) {
            const TCadPoint3D onOther = b.Foot(j, crossing.Point);
            links.push_back(
                {a.StationOf(i, crossing.Point), b.StationOf(j, onOther), 0, MidPoint(crossing.Point, onOther)});
        }
        return false;
    });
}

// Keeps the links that follow each other along both lines. Where two contradict each other, the shorter one stays.
std::set<Link> InOrder(std::vector<Link> links) {
    std::ranges::stable_sort(links, {}, &Link::Length);
    std::set<Link> kept;
    const auto same = [](const Link& a, const Link& b) {
        return std::abs(a.Station - b.Station) < kSameLink && std::abs(a.OtherStation - b.OtherStation) < kSameLink;
    };
    for (const Link& link : links) {
        const auto next = kept.lower_bound(link);
        if (next != kept.end() && (next->OtherStation < link.OtherStation || same(*next, link))) continue;
        if (next != kept.begin())
            if (const Link& previous = *std::prev(next);
                previous.OtherStation > link.OtherStation || same(previous, link))
                continue;
        kept.insert(next, link);
    }
    return kept;
}

}  // namespace

TCadPoint3DArray PolylinesCenterLine(Vertices line, Vertices other, CenterLineRules rules) {
    if (line.size() < 2 || other.size() < 2) return {};
    TCadPoint3DArray turned(other.begin(), other.end());
    if (!rules.RunAlike && !PolylinesRunAlike(other, line)) std::ranges::reverse(turned);

    const Bank a(line), b(turned);
    std::vector<Link> links, back;
    LinkVertices(a, b, rules.KeepClear, links);
    LinkVertices(b, a, rules.KeepClear, back);
    for (Link& link : back) std::swap(link.Station, link.OtherStation);
    links.insert(links.end(), back.begin(), back.end());
    LinkCrossings(a, b, links);

    TCadPoint3DArray centerLine;
    for (const Link& link : InOrder(std::move(links))) centerLine.push_back(link.Middle);
    return centerLine;
}

}  // namespace cad
