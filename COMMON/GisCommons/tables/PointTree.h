#pragma once
#include <algorithm>
#include <cmath>
#include <limits>
#include <span>
#include <vector>

namespace gis {

// Finds places of a plane near another one in logarithmic time, however they are spread (a k-d tree).
class PointTree {
public:
    struct Place {
        double x, y;
        int id;
    };
    explicit PointTree(std::vector<Place> places) : fPlaces(std::move(places)) { Arrange(fPlaces, true); }

    // Calls `visit(place)` for every place that is at most `reach` away, and for some more. The visitor may lessen
    // `reach` meanwhile.
    template <class Visit>
    void Around(double x, double y, const double& reach, const Visit& visit) const {
        Search(fPlaces, true, x, y, reach, visit);
    }

    // The id of the nearest place that `accepts(id)`; of equally near ones the lowest. -1: none.
    template <class Accepts>
    int Nearest(double x, double y, const Accepts& accepts) const {
        double best = std::numeric_limits<double>::infinity();
        int found = -1;
        Around(x, y, best, [&](const Place& place) {
            const double distance = std::hypot(place.x - x, place.y - y);
            if (!(distance < best || (distance == best && place.id < found)) || !accepts(place.id)) return;
            best = distance;
            found = place.id;
        });
        return found;
    }

    // Neighbours mostly stand together here, so that questions asked in this order stay in the processor's cache.
    std::span<const Place> Places() const { return fPlaces; }

private:
    static constexpr std::size_t kLeaf = 8;

    static void Arrange(std::span<Place> places, bool byX) {
        if (places.size() <= kLeaf) return;
        const std::size_t middle = places.size() / 2;
        std::ranges::nth_element(places, places.begin() + middle, {}, byX ? &Place::x : &Place::y);
        Arrange(places.first(middle), !byX);
        Arrange(places.subspan(middle + 1), !byX);
    }

    template <class Visit>
    static void Search(std::span<const Place> places, bool byX, double x, double y, const double& reach,
                       const Visit& visit) {
        if (places.size() <= kLeaf) {
            for (const Place& place : places) visit(place);
            return;
        }
        const std::size_t middle = places.size() / 2;
        const double beyond = byX ? x - places[middle].x : y - places[middle].y;
        const auto lower = places.first(middle), upper = places.subspan(middle + 1);
        Search(beyond < 0 ? lower : upper, !byX, x, y, reach, visit);
        if (std::abs(beyond) > reach) return;
        visit(places[middle]);
        Search(beyond < 0 ? upper : lower, !byX, x, y, reach, visit);
    }

    std::vector<Place> fPlaces;
};

}  // namespace gis
