#include "APPS/Pointra/core/Duplicates.h"

#include "APPS/Pointra/core/Precision.h"
#include "COMMON/GisCommons/tables/PointTree.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using platform::Progress;

namespace pointra {
namespace {

const QString kTitle = u"Kontrola punktów"_s;

template <class KeyOf>
RowGroups EqualRows(TableRows rows, const KeyOf& keyOf) {
    Progress progress(kTitle, std::ssize(rows));
    std::vector<std::pair<std::size_t, int>> hashed;
    hashed.reserve(rows.size());
    for (int row = 1; row < std::ssize(rows); ++row) {
        progress.Step();
        if (const std::string_view key = keyOf(rows[row]); !key.empty())
            hashed.emplace_back(std::hash<std::string_view>()(key), row);
    }
    std::ranges::sort(hashed, [&](const auto& a, const auto& b) {
        if (a.first != b.first) return a.first < b.first;
        return std::pair(keyOf(rows[a.second]), a.second) < std::pair(keyOf(rows[b.second]), b.second);
    });

    RowGroups groups;
    for (auto first = hashed.begin(); first != hashed.end();) {
        const auto end = std::find_if(first + 1, hashed.end(), [&](const auto& other) {
            return other.first != first->first || keyOf(rows[other.second]) != keyOf(rows[first->second]);
        });
        if (end - first > 1)
            std::transform(first, end, std::back_inserter(groups.emplace_back()), [](auto& h) { return h.second; });
        first = end;
    }
    std::ranges::sort(groups);
    return groups;
}

class NearSearch {
public:
    NearSearch(TableRows rows, const Nearness& nearness)
        : fRows(rows), fNearness(nearness), fTree(PlacesOf(rows)), fTaken(rows.size()) {}

    RowGroups Groups() {
        Progress progress(kTitle, 2 * std::ssize(fTree.Places()));
        std::vector<Place> crowded;  // most points stand alone, and the tree tells that quickest in its own order
        for (const Place& place : fTree.Places()) {
            progress.Step();
            if (HasNeighbour(place)) crowded.push_back(place);
        }
        std::ranges::sort(crowded, {}, &Place::id);

        RowGroups groups;
        for (const Place& place : crowded) {
            progress.Step();
            if (fTaken[place.id]) continue;
            fTaken[place.id] = true;
            RowNumbers group = PartnersOf(place);
            if (group.empty()) continue;
            for (const int row : group) fTaken[row] = true;
            group.push_back(place.id);
            std::ranges::sort(group);
            groups.push_back(std::move(group));
        }
        return groups;
    }

private:
    using Place = gis::PointTree::Place;

    static std::vector<Place> PlacesOf(TableRows rows) {
        std::vector<Place> places;
        places.reserve(rows.size());
        for (int row = 1; row < std::ssize(rows); ++row) {
            const Place place{gis::CoordinateOf(rows[row], kColX), gis::CoordinateOf(rows[row], kColY), row};
            if (place.x != kEmptyCoordinate && place.y != kEmptyCoordinate) places.push_back(place);
        }
        return places;
    }

    // Two national coordinates that differ by 0.05 as texts differ by a hair more as numbers.
    double Reach(const Place& from) const { return fNearness.distance + (std::abs(from.x) + std::abs(from.y)) * 4e-16; }

    static double Apart(const Place& a, const Place& b) {
        return std::sqrt((a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y));
    }
    // Nobody knows how far a point without a height is from another one.
    double Rise(const Place& a, const Place& b) const {
        const double from = gis::CoordinateOf(fRows[a.id], kColH), to = gis::CoordinateOf(fRows[b.id], kColH);
        return from == kEmptyCoordinate || to == kEmptyCoordinate ? 0 : to - from;
    }

    bool HasNeighbour(const Place& place) const {
        constexpr double kEnough = -1;
        double reach = Reach(place);
        bool found = false;
        fTree.Around(place.x, place.y, reach, [&](const Place& other) {
            if (other.id == place.id || Apart(place, other) > reach) return;
            found = true;
            reach = kEnough;
        });
        return found;
    }

    RowNumbers PartnersOf(const Place& place) const {
        double reach = Reach(place);
        RowNumbers partners;
        fTree.Around(place.x, place.y, reach, [&](const Place& other) {
            double distance = Apart(place, other);
            if (distance > reach || fTaken[other.id]) return;
            if (fNearness.withHeight) distance = std::hypot(distance, Rise(place, other));
            if (distance > reach) return;
            if (!fNearness.pairsOnly) return partners.push_back(other.id);
            if (partners.empty() || distance < reach || other.id < partners[0]) partners = {other.id};
            reach = distance;
        });
        return partners;
    }

    const TableRows fRows;
    const Nearness fNearness;
    const gis::PointTree fTree;
    std::vector<bool> fTaken;
};

}  // namespace

RowGroups SameNumbers(TableRows rows) {
    return EqualRows(rows, [](const GridRow& row) { return row.Utf8(kColNr); });
}

RowGroups IdenticalPoints(TableRows rows) {
    return EqualRows(rows, [](const GridRow& row) { return row.From(kColNr); });
}

RowGroups NearPoints(TableRows rows, const Nearness& nearness) { return NearSearch(rows, nearness).Groups(); }

RowNumbers FarApart(TableRows rows, const RowGroups& groups) {
    constexpr double kMetreInDegrees = 1e-5;
    RowNumbers far;
    for (const RowNumbers& group : groups) {
        const double metreInPlan = AreInDegrees(rows, group) ? kMetreInDegrees : 1;
        for (const int column : {kColX, kColY, kColH}) {
            std::vector<double> values;
            for (const int row : group)
                if (const double value = gis::CoordinateOf(rows[row], column); value != kEmptyCoordinate)
                    values.push_back(value);
            if (values.empty()) continue;
            const auto [least, most] = std::ranges::minmax(values);
            if (most - least <= (column == kColH ? 1 : metreInPlan)) continue;
            far.push_back(group.front());
            break;
        }
    }
    return far;
}

GridRow JoinedPoint(TableRows rows, const RowNumbers& group, Joining joining, gis::Decimals decimals) {
    decimals = DecimalsOf(rows, group, decimals);
    GridRow joined = rows[group.front()];
    for (const int column : {kColNr, kColCode})
        for (const int row : group)
            if (joined.Utf8(column).empty()) joined.SetUtf8(column, rows[row].Utf8(column));
    for (const int column : {kColX, kColY, kColH}) {
        long double sum = 0;
        int count = 0;
        for (const int row : group) {
            const double value = gis::CoordinateOf(rows[row], column);
            if (value == kEmptyCoordinate || (joining == Joining::First && count > 0)) continue;
            sum += value;
            ++count;
        }
        if (count > 0) gis::SetCoordinate(joined, column, double(sum / count), decimals.Of(column));
    }
    return joined;
}

}  // namespace pointra
