#include "APPS/Fieldor/network/adjustment/FactorMatrix.h"

#include <QFile>
#include <QSaveFile>
#include <QtEndian>
#include <algorithm>
#include <cmath>

namespace fieldor {

using Eigen::VectorXd;

FactorMatrix::FactorMatrix(std::vector<int> first) : fFirst(std::move(first)), fInverse(VectorXd::Zero(Size())) {
    size_t size = 0;
    for (int row = 0; row < Size(); ++row) {
        fStart.push_back(size);
        size += size_t(row - fFirst[row]) + 1;
    }
    fValues.resize(size);
}

void FactorMatrix::FactorizeRow(int row) {
    double* const values = &fValues[fStart[row]];
    for (int j = fFirst[row]; j < row; ++j) {
        const int from = std::max(fFirst[row], fFirst[j]);
        const double known = from < j ? Row(row, from, j).dot(Row(j, from, j)) : 0;
        values[j - fFirst[row]] = (values[j - fFirst[row]] - known) * fInverse[j];
    }
}

std::vector<int> FactorMatrix::CholeskyFactorize() {
    // What is left of a diagonal element tells how firmly its unknown is tied to those before it. Next to nothing may
    // be a long open traverse or no tie at all: then the easiest common movement decides, by how much of all the
    // observations of the moved unknowns it is felt in.
    constexpr double kDoubtful = 1e-6, kUnfelt = 1e-13, kMoves = 1e-3;
    VectorXd diagonal(Size());
    std::vector<bool> loose(fFirst.size());
    for (int i = 0; i < Size(); ++i) {
        diagonal[i] = At(i, i);
        FactorizeRow(i);
        const double left = diagonal[i] - Row(i, fFirst[i], i).squaredNorm();
        if (!(left > kDoubtful * diagonal[i])) {
            VectorXd movement = VectorXd::Zero(i + 1);
            movement.segment(fFirst[i], i - fFirst[i]) = -Row(i, fFirst[i], i);
            BackSubstitute(movement, i);
            movement[i] = 1;
            const VectorXd felt = movement.array().square() * diagonal.head(i + 1).array();
            if (!(left > kUnfelt * felt.sum())) {
                const double most = felt.maxCoeff();
                for (int j = 0; j <= i; ++j)
                    if (!(felt[j] < kMoves * most)) loose[size_t(j)] = true;
                std::fill_n(&fValues[fStart[i]], i - fFirst[i] + 1, 0);
                continue;  // held, so that further faults are found
            }
        }
        At(i, i) = std::sqrt(left);
        fInverse[i] = 1 / At(i, i);
    }
    std::vector<int> unknowns;
    for (int i = 0; i < Size(); ++i)
        if (loose[size_t(i)]) unknowns.push_back(i);
    return unknowns;
}

void FactorMatrix::BackSubstitute(VectorXd& x, int size) const {
    for (int i = size - 1; i >= 0; --i) {
        x[i] *= fInverse[i];
        x.segment(fFirst[i], i - fFirst[i]) -= x[i] * Row(i, fFirst[i], i);
    }
}

VectorXd FactorMatrix::Solve(VectorXd x) const {
    for (int i = 0; i < Size(); ++i)
        x[i] = (x[i] - Row(i, fFirst[i], i).dot(x.segment(fFirst[i], i - fFirst[i]))) * fInverse[i];
    BackSubstitute(x, Size());
    return x;
}

// Of the inverse of L, from the diagonal down.
VectorXd FactorMatrix::Column(int unknown) const {
    VectorXd column(Size() - unknown);
    column[0] = fInverse[unknown];
    for (int i = unknown + 1; i < Size(); ++i) {
        const int from = std::max(fFirst[i], unknown);
        column[i - unknown] = -Row(i, from, i).dot(column.segment(from - unknown, i - from)) * fInverse[i];
    }
    return column;
}

FactorMatrix::Cofactors FactorMatrix::OfPair(int y) const {
    const VectorXd x = Column(y - 1), own = Column(y);
    return {x.squaredNorm(), own.squaredNorm(), x.tail(own.size()).dot(own)};
}

// --- the file

std::expected<void, QString> FactorMatrix::SaveFactorMatrix(const QString& path) const {
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly)) return std::unexpected(file.errorString());
    const auto write = [&](const std::vector<float>& values) {
        QByteArray bytes(qsizetype(values.size() * sizeof(float)), Qt::Uninitialized);
        qToLittleEndian<float>(values.data(), qsizetype(values.size()), bytes.data());
        file.write(bytes);
    };
    write({float(Size())});
    for (int i = 0; i < Size(); ++i) {
        std::vector<float> row(size_t(i) + 1);
        const Part stored = Row(i, fFirst[i], i + 1);
        std::copy(stored.begin(), stored.end(), row.begin() + fFirst[i]);
        write(row);
    }
    if (!file.commit()) return std::unexpected(file.errorString());
    return {};
}

std::expected<FactorMatrix, QString> FactorMatrix::LoadFactorMatrix(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return std::unexpected(QStringLiteral("Brak danych - wykonaj Obliczenia"));
    const auto read = [&](qint64 count) {
        const QByteArray bytes = file.read(count * qint64(sizeof(float)));
        std::vector<float> values(size_t(bytes.size()) / sizeof(float));
        qFromLittleEndian<float>(bytes.data(), qsizetype(values.size()), values.data());
        return values;
    };
    const auto damaged = std::unexpected(QStringLiteral("Plik %1 jest uszkodzony - wykonaj Obliczenia").arg(path));
    const auto head = read(1);
    const double size = head.empty() ? 0 : std::round(double(head[0]));
    if (!(size >= 1) || double(file.size()) != 4 * (1 + size * (size + 1) / 2)) return damaged;

    std::vector<std::vector<float>> rows;
    std::vector<int> first;
    for (int i = 0; i < int(size); ++i) {
        std::vector<float> row = read(i + 1);
        if (int(row.size()) <= i || !(row.back() > 0)) return damaged;
        const auto begin = std::ranges::find_if(row, [](float v) { return v != 0; });
        first.push_back(int(begin - row.begin()));
        rows.emplace_back(begin, row.end());
    }
    FactorMatrix factor(std::move(first));
    for (int i = 0; i < factor.Size(); ++i) {
        std::ranges::copy(rows[size_t(i)], &factor.fValues[factor.fStart[size_t(i)]]);
        factor.fInverse[i] = 1 / factor.At(i, i);
    }
    return factor;
}

}  // namespace fieldor
