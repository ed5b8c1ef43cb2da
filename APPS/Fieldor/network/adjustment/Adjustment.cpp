#include "APPS/Fieldor/network/adjustment/Adjustment.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace fieldor {
namespace {

std::vector<DesignRow> RowsOf(const Network& network) {
    std::vector<DesignRow> rows;
    for (int i = 0; i < network.Equations(); ++i) rows.push_back(network.Row(i));
    return rows;
}

std::span<const std::pair<int, double>> Coefficients(const DesignRow& row) {
    return {row.coefficients.data(), size_t(row.count)};
}

FactorMatrix FormNormalEquations(const std::vector<DesignRow>& rows, int unknowns) {
    std::vector<int> first(size_t(unknowns), unknowns);
    for (int i = 0; i < unknowns; ++i) first[size_t(i)] = i;
    for (const DesignRow& row : rows) {
        const int lowest = std::ranges::min(Coefficients(row), {}, &std::pair<int, double>::first).first;
        for (const auto& [i, a] : Coefficients(row)) first[size_t(i)] = std::min(first[size_t(i)], lowest);
    }
    FactorMatrix normal(std::move(first));
    for (const DesignRow& row : rows)
        for (const auto& [i, a] : Coefficients(row))
            for (const auto& [j, b] : Coefficients(row))
                if (j <= i) normal.At(i, j) += a * b;
    return normal;
}

LoosePoints PointsWith(const Network& network, const std::vector<int>& unknowns) {
    LoosePoints points;
    for (const Network::Point& point : network.AdjustedPoints())
        if (std::ranges::binary_search(unknowns, point.xi) || std::ranges::binary_search(unknowns, point.yi))
            points << point.at.Nr;
    return points;
}

std::expected<FactorMatrix, LoosePoints> Factorize(const Network& network, const std::vector<DesignRow>& rows) {
    FactorMatrix normal = FormNormalEquations(rows, network.Unknowns());
    const std::vector<int> loose = normal.CholeskyFactorize();
    if (!loose.empty()) return std::unexpected(PointsWith(network, loose));
    return normal;
}

Eigen::VectorXd MultiplyDesignTransposed(const std::vector<DesignRow>& rows, int unknowns) {
    Eigen::VectorXd right = Eigen::VectorXd::Zero(unknowns);
    for (const DesignRow& row : rows)
        for (const auto& [i, a] : Coefficients(row)) right[i] += a * row.free;
    return right;
}

double LongestMove(const Network& network, const Eigen::VectorXd& corrections) {
    double longest = 0;
    for (const Network::Point& point : network.AdjustedPoints())
        for (int unknown : {point.xi, point.yi})
            if (unknown >= 0) longest = std::max(longest, std::abs(corrections[unknown]));
    return longest;
}

double UnitError(const Network& network, const std::vector<DesignRow>& rows) {
    const int redundant = network.Equations() - network.Unknowns();
    double squares = 0;
    for (const DesignRow& row : rows) squares += row.free * row.free;
    return redundant > 0 ? std::sqrt(squares / redundant) : 0;
}

}  // namespace

std::expected<FactorMatrix, LoosePoints> FactorOf(const Network& network) {
    return Factorize(network, RowsOf(network));
}

std::expected<Adjustment, LoosePoints> AdjustNetwork(Network network) {
    constexpr int kMostSteps = 20;
    constexpr double kRest = 1e-5;  // metres
    std::vector<DesignRow> rows = RowsOf(network);
    for (int step = 1;; ++step) {
        auto factor = Factorize(network, rows);
        if (!factor) return std::unexpected(factor.error());
        const Eigen::VectorXd corrections = factor->Solve(MultiplyDesignTransposed(rows, network.Unknowns()));
        network.Move([&](int unknown) { return corrections[unknown]; });
        rows = RowsOf(network);
        const bool rests = LongestMove(network, corrections) < kRest;
        if (rests || step == kMostSteps)
            return Adjustment{*std::move(factor), network.AdjustedPoints(), UnitError(network, rows), rests};
    }
}

PointAccuracy AccuracyOf(const FactorMatrix::Cofactors& q, double m0, double factor) {
    const double phi = q.Qxy == 0 ? 0 : std::atan(2 * q.Qxy / (q.Qxx - q.Qyy)) / 2;
    const double c = std::cos(phi), s = std::sin(phi), k = m0 * std::numbers::sqrt2 * factor;
    const auto axis = [&](double square) { return k * std::sqrt(std::max(0.0, square)); };
    return {m0 * std::sqrt(q.Qxx), m0 * std::sqrt(q.Qyy), axis(c * c * q.Qxx + 2 * c * s * q.Qxy + s * s * q.Qyy),
            axis(s * s * q.Qxx - 2 * c * s * q.Qxy + c * c * q.Qyy), Angle::FromRadians(phi)};
}

}  // namespace fieldor
