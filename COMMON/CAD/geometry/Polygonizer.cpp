#include "COMMON/CAD/geometry/Polygonizer.h"

#include "COMMON/CAD/geometry/Polygons.h"

#include <algorithm>
#include <cmath>

namespace cad {
namespace {

std::uint64_t KeyOf(int from, int to) {
    const auto [low, high] = std::minmax(from, to);
    return std::uint64_t(low) << 32 | std::uint64_t(high);
}

}  // namespace

int TNvPolygonizer::NodeAt(const TCadPoint3D& p) {
    const auto round = [](double coordinate) { return std::nearbyint(coordinate * 10000) / 10000; };
    return fNodes.At({round(p.X), round(p.Y), 0});
}

void TNvPolygonizer::AddVector(const TCadPoint3D& p1, const TCadPoint3D& p2) {
    const int from = NodeAt(p1);
    fSources.push_back({from, NodeAt(p2)});
}

void TNvPolygonizer::AddVectors(Vertices vertices, bool isClosed) {
    const Edges edges(vertices, isClosed);
    for (int i = 0; i < edges.Count(); ++i) AddVector(edges.Start(i), edges.End(i));
}

void TNvPolygonizer::AddVectorsOrSubstarctIfExists(Vertices outline) {
    const Edges edges(outline, true);
    for (int i = edges.Count() - 1; i >= 0; --i) {
        for (; fIndexed < int(fSources.size()); ++fIndexed)
            fSourceOf.emplace(KeyOf(fSources[fIndexed].From, fSources[fIndexed].To), fIndexed);
        const int from = NodeAt(edges.Start(i)), to = NodeAt(edges.End(i));
        const auto existing = fSourceOf.find(KeyOf(from, to));
        if (existing == fSourceOf.end()) {
            AddVector(edges.End(i), edges.Start(i));
        } else {
            fSources[existing->second] = {from, from};  // a line without length is none
            fSourceOf.erase(existing);
        }
    }
}

void TNvPolygonizer::CreatePolygons() {
    fResult.clear();
    const PlanarGraph graph(fNodes, fSources);
    const std::vector<int> partOfNode = graph.Parts();
    std::vector<int> parts;
    for (const PlanarGraph::Face& face : graph.Faces()) {
        auto polygon = std::make_unique<Polygon>();
        for (const int node : face) polygon->Outline.AddPoint(graph.Place(node));
        if (polygon->Outline.Area() >= 0) continue;  // clockwise: the outside of what is connected
        fResult.push_back(std::move(polygon));
        parts.push_back(partOfNode[face.front()]);
    }
    FindHoles(parts);
}

void TNvPolygonizer::FindHoles(const std::vector<int>& parts) {
    std::vector<Box> boxes;
    for (const auto& polygon : fResult) {
        const auto [min, max] = polygon->Outline.GetBoundingBox();
        boxes.push_back(Box::Around(min, max));
    }
    const BoxTree tree(std::move(boxes));
    std::vector<std::optional<PolygonTester>> testers(fResult.size());
    const auto contains = [&](int i, const TCadPoint3D& p) {
        if (!testers[i]) testers[i].emplace(fResult[i]->Outline);
        return testers[i]->Contains(p);
    };
    // What is connected lies inside or outside another polygon as a whole.
    std::unordered_map<int, Polygon*> around;
    for (std::size_t k = 0; k < fResult.size(); ++k) {
        const auto [place, isNew] = around.try_emplace(parts[k], nullptr);
        Polygon*& smallest = place->second;
        const TCadPoint3D p = fResult[k]->Outline.FirstPoint();
        if (isNew)
            tree.AnyOf(Box::Around(p, p), [&](int i) {
                Polygon& outer = *fResult[i];
                if (parts[i] != parts[k] && contains(i, p) &&
                    (!smallest || std::abs(outer.Outline.Area()) < std::abs(smallest->Outline.Area())))
                    smallest = &outer;
                return false;
            });
        if (smallest) smallest->Holes.push_back(fResult[k].get());
    }
}

void TNvPolygonizer::CreateJoinPolygons() {
    CreatePolygons();
    if (fResult.size() < 2) return;
    TNvPolygonizer joined;
    for (const auto& polygon : fResult) joined.AddVectorsOrSubstarctIfExists(polygon->Outline);
    joined.CreatePolygons();
    *this = std::move(joined);
}

void TNvPolygonizer::DeletePolygon(int index) {
    const Polygon* deleted = fResult.at(index).get();
    for (const auto& polygon : fResult) std::erase(polygon->Holes, deleted);
    fResult.erase(fResult.begin() + index);
}

bool PolygonWithHolesContains(const TNvPolygonizer::Polygon& polygon, bool checkHoles, double x, double y) {
    return polygon.Outline.IsPointInPolygon(x, y) &&
           !(checkHoles && std::ranges::any_of(polygon.Holes, [&](const TNvPolygonizer::Polygon* hole) {
                 return hole->Outline.IsPointInPolygon(x, y);
             }));
}

}  // namespace cad
