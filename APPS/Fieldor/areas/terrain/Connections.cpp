// From triangles to the connections of a model, and back.
#include <numbers>
#include <unordered_set>

#include "APPS/Fieldor/areas/terrain/TerrainModel.h"
#include "PLATFORM/system/Stepping.h"

using namespace Qt::StringLiterals;

namespace fieldor::terrain {
namespace {

bool IsSame(const Connection& a, const Connection& b) {
    return (IsAt(a.P, b.P) && IsAt(a.Q, b.Q)) || (IsAt(a.P, b.Q) && IsAt(a.Q, b.P));
}

constexpr int kSides = kDrawing + 1;  // the layer of connections that triangles have made; 0 in older files
bool IsDrawn(const T_Line& connection) { return connection.LayerNumber == kDrawing; }

bool EndsAt(const Connection& c, PointXY p) { return IsAt(c.P, p) || IsAt(c.Q, p); }

bool Passes(const Connection& c, PointXY p) {
    return SnapToSegment(p.X, p.Y, c.P.X, c.P.Y, c.Q.X, c.Q.Y, 1e-6).has_value();
}

// Whether `whole` runs along `part` and on beyond one of its ends.
bool RunsOver(const Connection& whole, const Connection& part) {
    return !IsSame(whole, part) && Passes(whole, part.P) && Passes(whole, part.Q);
}

// The connections that a model has now.
class Network {
public:
    struct Link : Connection {
        const T_Line* line;
        bool loose = false;  // an end has lost its point
    };
    std::vector<Link> Links;

    explicit Network(const T_Object_List& model) {
        TerrainRect extent;
        for (const T_Line* line : model.All<T_Line>()) {
            if (!IsConnection(*line) || line->VertexList().size() < 2) continue;
            const T_Real_Point p = line->GetPoint(0), q = line->GetPoint(1);
            Links.push_back({{{p.X, p.Y}, {q.X, q.Y}}, line});
            line->GetMax(extent);
        }
        fIndex = PlanIndex(extent, Links.size());
        for (int i = 0; i < int(Links.size()); ++i) fIndex.Add(i, Links[i].P, Links[i].Q);
    }

    template <class Found>
    void Along(const Connection& way, const Found& found) const {
        fIndex.Along(way.P, way.Q, [&](int i) { found(Links[i]); });
    }
    template <class Test>
    bool AnyAlong(const Connection& way, const Test& test) const {
        bool any = false;
        Along(way, [&](const Link& link) { any = any || test(link); });
        return any;
    }
    bool Crosses(const Connection& way) const {
        return AnyAlong(way, [&](const Connection& other) { return SegmentCrossingStrict(way, other); });
    }

private:
    PlanIndex fIndex{{}, 0};
};

// Of each point, by rising azimuth. Marks the loose connections.
std::vector<std::vector<int>> Neighbours(std::span<const TerrainPoint> points, Network& network) {
    const PlanIndex index = IndexOf(points, &TerrainPoint::Plan);
    std::vector<std::vector<int>> neighbours(points.size());
    for (Network::Link& link : network.Links) {
        const int p = FirstAt(index, points, &TerrainPoint::Plan, link.P);
        const int q = FirstAt(index, points, &TerrainPoint::Plan, link.Q);
        link.loose = p < 0 || q < 0;
        if (link.loose || p == q || std::ranges::count(neighbours[p], q) > 0) continue;
        neighbours[p].push_back(q);
        neighbours[q].push_back(p);
    }
    for (size_t s = 0; s < points.size(); ++s)
        std::ranges::sort(neighbours[s], {}, [&](int n) {
            return std::pair(std::atan2(points[n].y - points[s].y, points[n].x - points[s].x), n);
        });
    return neighbours;
}

// Whether the gap from P clockwise to Q looks onto more of the model, not out of it. On a regular grid its bisector
// runs through points, so touching counts.
bool GapCrossesConnection(const Network& network, PointXY s, PointXY P, PointXY Q) {
    constexpr double kFar = 10000;
    const double from = std::atan2(P.Y - s.Y, P.X - s.X), to = std::atan2(Q.Y - s.Y, Q.X - s.X);
    const double bisector = (from + to) / 2 + (to < from ? std::numbers::pi : 0);
    const PointXY far{s.X + kFar * std::cos(bisector), s.Y + kFar * std::sin(bisector)};
    return network.AnyAlong({s, far}, [&](const Network::Link& c) {
        return !c.loose && !EndsAt(c, s) && SegmentIntersection(s.X, s.Y, far.X, far.Y, c.P.X, c.P.Y, c.Q.X, c.Q.Y);
    });
}

// Those of the model that such sides cross, each once.
template <class Test>
std::vector<Connection> Crossed(const T_Object_List& model, std::span<const Connection> sides, const Test& test) {
    const Network network(model);
    std::unordered_set<const T_Node*> known;
    std::vector<Connection> crossed;
    for (const Connection& side : sides)
        network.Along(side, [&](const Network::Link& link) {
            if (test(side, link) && SegmentCrossingStrict(side, link) && known.insert(link.line).second)
                crossed.push_back(link);
        });
    return crossed;
}

// Where four points share a circle, new triangles may have either diagonal.
bool ShareCircle(const Connection& a, const Connection& b) {
    const auto at = SegmentIntersection(a.P.X, a.P.Y, a.Q.X, a.Q.Y, b.P.X, b.P.Y, b.Q.X, b.Q.Y);
    const auto parts = [&](const Connection& c) {
        return DistXY(at->X, at->Y, c.P.X, c.P.Y) * DistXY(at->X, at->Y, c.Q.X, c.Q.Y);
    };
    return at && std::abs(parts(a) / parts(b) - 1) < 0.01;
}

}  // namespace

bool SegmentCrossingStrict(const Connection& a, const Connection& b) {
    const auto parts = [](const Connection& line, const Connection& ends) {
        constexpr double kOff = 1e-7;  // metres: the noise of national coordinates
        const auto [left, right] = std::minmax({Turn(line.P, line.Q, ends.P), Turn(line.P, line.Q, ends.Q)});
        return left < 0 && right > 0 && std::min(-left, right) > kOff * DistXY(line.P.X, line.P.Y, line.Q.X, line.Q.Y);
    };
    return parts(a, b) && parts(b, a) && !EndsAt(a, b.P) && !EndsAt(a, b.Q);
}

void AddConnections(T_Object_List& model, std::span<const Connection> connections, bool areDrawn) {
    const Network network(model);
    std::unordered_set<const T_Node*> replaced;
    std::vector<std::pair<Connection, bool>> fresh;
    for (const Connection& c : platform::Stepping(u"Tworzenie połączeń"_s, connections)) {
        if (IsAt(c.P, c.Q)) continue;
        bool exists = false, isDrawn = areDrawn;
        network.Along(c, [&](const Network::Link& link) {
            const bool isSame = IsSame(c, link), isToBeDrawn = areDrawn && !IsDrawn(*link.line);
            const bool isPart = RunsOver(link, c);
            exists = exists || (isSame && !isToBeDrawn);
            isDrawn = isDrawn || (isPart && IsDrawn(*link.line));
            if ((isSame && isToBeDrawn) || SegmentCrossingStrict(c, link) || isPart) replaced.insert(link.line);
        });
        if (!exists) fresh.emplace_back(c, isDrawn);
    }

    const UndoStep step(model);
    if (!replaced.empty()) model.RemoveWhere([&](const T_Node& node) { return replaced.contains(&node); });
    for (const auto& [c, isDrawn] : fresh) {
        constexpr int kDotted = 1;
        auto line = std::make_unique<T_Line>(0, 0, isDrawn ? kDrawing : kSides, 0, kDotted, 1.3);
        line->ContourHeight = 1;
        line->SetVertices({{c.P.X, c.P.Y}, {c.Q.X, c.Q.Y}});
        model.Add(std::move(line));
    }
}

void AddConnection(T_Object_List& model, PointXY P, PointXY Q) {
    std::vector<PointXY> way{P, Q};
    for (const T_Free_Point* point : model.All<T_Free_Point>())
        if (const PointXY at{point->X, point->Y}; point->Height != 0 && Passes({P, Q}, at)) way.push_back(at);
    std::ranges::sort(way, {}, [&](PointXY p) { return DistXY(P.X, P.Y, p.X, p.Y); });
    std::vector<Connection> parts;
    for (size_t i = 1; i < way.size(); ++i) parts.push_back({way[i - 1], way[i]});
    AddConnections(model, parts, true);
}

std::vector<Connection> SidesOf(const TTriangulation& T) {
    std::vector<Connection> sides;
    std::vector<std::vector<int>> joined(T.Punkty.size());
    for (const Trojkat& t : T.Trojkaty)
        for (const auto& [from, to] : {std::minmax(t.a, t.b), std::minmax(t.a, t.c), std::minmax(t.c, t.b)}) {
            if (std::ranges::count(joined[from], to) > 0) continue;
            joined[from].push_back(to);
            sides.push_back({T.Punkty[from].Plan(), T.Punkty[to].Plan()});
        }
    return sides;
}

bool IsDrawnTo(const T_Object_List& model, PointXY at) {
    return Network(model).AnyAlong({at, at},
                                   [&](const Network::Link& link) { return IsDrawn(*link.line) && EndsAt(link, at); });
}

std::vector<Connection> DrawnAcross(const T_Object_List& model, std::span<const Connection> sides) {
    return Crossed(model, sides, [](const Connection&, const Network::Link& link) { return IsDrawn(*link.line); });
}

void FindDrawn(T_Object_List& model) {
    const Network network(model);
    TTriangulation T;
    for (const Network::Link& link : network.Links) {
        if (link.line->LayerNumber != 0 || network.Crosses(link)) return;  // a moved point needs new triangles
        for (const PointXY end : {link.P, link.Q}) T.Punkty.push_back({end.X, end.Y});
    }
    T.RemoveDuplicates();
    T.Make();
    const UndoOff unrecorded(model);
    AddConnections(model, Crossed(model, SidesOf(T), std::not_fn(ShareCircle)), true);
}

std::expected<std::vector<Connection>, QString> TrianglesFromConnections(TTriangulation& T,
                                                                         const T_Object_List& model) {
    T.Trojkaty.clear();
    Network network(model);
    for (const Connection& c : platform::Stepping(u"Sprawdzanie połączeń"_s, network.Links))
        if (network.Crosses(c))
            return std::unexpected(u"Połączenia się przecinają - powtórz podział obszaru na trójkąty."_s);

    const auto neighbours = Neighbours(T.Punkty, network);
    std::vector<std::array<int, 3>> found;
    std::vector<Connection> missing;
    platform::Progress progress(u"Trójkąty z połączeń"_s, std::ssize(neighbours));
    for (int s = 0; s < int(neighbours.size()); ++s) {
        progress.Step();
        const std::vector<int>& around = neighbours[s];
        for (size_t k = 0; around.size() > 1 && k < around.size(); ++k) {
            const int p = around[k], q = around[(k + 1) % around.size()];
            const PointXY S = T.Punkty[s].Plan(), P = T.Punkty[p].Plan(), Q = T.Punkty[q].Plan();
            if (std::ranges::count(neighbours[p], q) == 0) {
                if (GapCrossesConnection(network, S, P, Q)) missing.push_back({P, Q});
            } else if (Turn(S, P, Q) > 1e-5) {
                std::ranges::sort(found.emplace_back(std::array{s, p, q}));
            }
        }
    }
    std::ranges::sort(found);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    for (const auto& [a, b, c] : found) T.Trojkaty.push_back({a, b, c});
    T.UsunZewnetrzneTrojkaty();
    return missing;
}

}  // namespace fieldor::terrain
