#include "APPS/Fieldor/network/observations/Repeated.h"

#include <QHash>
#include <algorithm>
#include <cmath>
#include <numbers>

namespace fieldor {
namespace {

using Places = std::vector<int>;

// Rows with the same key, in the order of their first ones.
std::vector<Places> Group(const std::vector<RepeatedRow>& rows,
                          const std::function<QStringList(const RepeatedRow&)>& key) {
    QHash<QStringList, size_t> known;
    std::vector<Places> groups;
    for (int i = 0; i < int(rows.size()); ++i) {
        const QStringList own = key(rows[size_t(i)]);
        if (own.isEmpty()) continue;
        const auto found = known.constFind(own);
        const size_t place = found == known.constEnd() ? groups.size() : *found;
        if (place == groups.size()) {
            known[own] = place;
            groups.emplace_back();
        }
        groups[place].push_back(i);
    }
    return groups;
}

// What an observation differs by from another one of the same quantity.
std::array<double, 2> Difference(ObservationKind kind, const RepeatedRow& row, const RepeatedRow& from) {
    const bool isSame = row.Nr == from.Nr && row.Nr1 == from.Nr1;
    const double sign = isSame || kind == ObservationKind::Boki ? 1 : -1;
    const double first = sign * row.value[0] - from.value[0];
    if (kind == ObservationKind::Katy) return {std::remainder(first, 2 * std::numbers::pi), 0};
    return {first, sign * row.value[1] - from.value[1]};
}

class RunningMean {
public:
    bool Takes(std::optional<double> value, double limit) const {
        return !value || fCount == 0 || std::abs(*Mean() - *value) <= limit + 1e-12;
    }
    void Add(std::optional<double> value) {
        fSum += value.value_or(0);
        fCount += value.has_value();
    }
    std::optional<double> Mean() const { return fCount > 0 ? std::optional(fSum / fCount) : std::nullopt; }

private:
    double fSum = 0;
    int fCount = 0;
};

}  // namespace

std::vector<MeanOfRows> AverageRows(ObservationKind kind, const std::vector<RepeatedRow>& rows) {
    const auto quantity = [kind](const RepeatedRow& row) -> QStringList {
        if (row.isLeftOut) return {};
        QStringList ends = kind == ObservationKind::Katy ? QStringList{row.Nr1, row.Nr2} : QStringList{row.Nr, row.Nr1};
        ends.sort();
        return kind == ObservationKind::Katy ? QStringList{row.Nr} + ends : ends;
    };
    std::vector<MeanOfRows> means;
    for (const Places& places : Group(rows, quantity)) {
        if (places.size() < 2) continue;
        const RepeatedRow& first = rows[size_t(places.front())];
        MeanOfRows& mean = means.emplace_back(MeanOfRows{{}, first.value});
        std::array<double, 2> least{}, most{};  // from the first one
        for (int place : places) {
            const RepeatedRow& row = rows[size_t(place)];
            const auto difference = Difference(kind, row, first);
            mean.rows.push_back(row.id);
            for (size_t i : {0, 1}) {
                mean.value[i] += difference[i] / double(places.size());
                least[i] = std::min(least[i], difference[i]);
                most[i] = std::max(most[i], difference[i]);
            }
        }
        mean.apart = std::hypot(most[0] - least[0], most[1] - least[1]);
    }
    return means;
}

std::vector<MeanOfRows> AverageHeightDiffs(const std::vector<RepeatedRow>& rows, double tolerance) {
    std::vector<MeanOfRows> means;
    const auto way = [](const RepeatedRow& row) {
        return row.isLeftOut ? QStringList() : QStringList{row.Nr, row.Nr1};
    };
    for (Places places : Group(rows, way)) {
        while (!places.empty()) {
            MeanOfRows mean{{}, {}};
            Places others;
            double sum = 0;
            int count = 0;
            for (int place : places) {
                const RepeatedRow& row = rows[size_t(place)];
                const double dh = row.value[0];
                if (dh != 0 && count > 0 && std::abs(sum / count - dh) > tolerance) {
                    others.push_back(place);
                    continue;
                }
                mean.rows.push_back(row.id);
                if (dh == 0) continue;
                sum += dh;
                ++count;
            }
            mean.value[0] = count > 0 ? sum / count : 0;
            if (mean.rows.size() > 1) means.push_back(mean);
            places = others;
        }
    }
    return means;
}

std::vector<MeanOfDirections> AverageRepeatedObservations(const std::vector<RepeatedDirection>& rows, double maxD,
                                                          Angle maxHz) {
    struct Sums {
        Places rows;
        RunningMean direction, distance;
    };
    std::vector<Sums> all;
    QHash<QString, std::vector<size_t>> sumsOf;
    for (int i = 0; i < int(rows.size()); ++i) {
        const RepeatedDirection& row = rows[size_t(i)];
        const auto direction = row.direction ? std::optional(row.direction->Radians()) : std::nullopt;
        static constexpr std::optional<double> kNone;
        const std::optional<double>& distance = row.distance > 0 ? row.distance : kNone;
        std::vector<size_t>& known = sumsOf[row.nr];
        auto place = std::ranges::find_if(known, [&](size_t k) {
            return all[k].direction.Takes(direction, maxHz.Radians()) && all[k].distance.Takes(distance, maxD);
        });
        if (place == known.end() || row.nr.isEmpty()) {
            place = known.insert(known.end(), all.size());
            all.emplace_back();
        }
        Sums& sums = all[*place];
        sums.rows.push_back(i);
        sums.direction.Add(direction);
        sums.distance.Add(distance);
    }
    std::vector<MeanOfDirections> means;
    for (const Sums& sums : all) {
        const auto radians = sums.direction.Mean();
        means.push_back(
            {sums.rows, radians ? std::optional(Angle::FromRadians(*radians)) : std::nullopt, sums.distance.Mean()});
    }
    return means;
}

std::vector<std::pair<int, int>> FindDuplicates(const std::vector<RepeatedRow>& rows) {
    std::vector<std::pair<int, int>> pairs;
    for (const Places& places : Group(rows, [](const RepeatedRow& r) { return QStringList{r.Nr, r.Nr1, r.Nr2}; }))
        for (size_t i = 0; i < places.size(); ++i)
            for (size_t j = i + 1; j < places.size(); ++j) pairs.emplace_back(places[i], places[j]);
    std::ranges::sort(pairs);
    return pairs;
}

}  // namespace fieldor
