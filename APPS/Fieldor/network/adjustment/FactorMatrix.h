#pragma once
#include <Eigen/Core>
#include <QString>
#include <expected>
#include <vector>

namespace fieldor {

// The normal matrix of a network, and then its Cholesky factor L: the lower triangle, each row from its first element
// that isn't 0. Unknowns that are observed together mostly have near numbers, so rows are short.
class FactorMatrix {
public:
    // Row i begins in column `first[i]`; all elements are 0.
    explicit FactorMatrix(std::vector<int> first);

    int Size() const { return int(fFirst.size()); }
    double& At(int row, int column) { return fValues[fStart[row] + size_t(column - fFirst[row])]; }  // of the triangle

    // Replaces the matrix by its factor. Returns the unknowns that can move without any observation noticing; there are
    // none in a sound network.
    std::vector<int> CholeskyFactorize();

    // What follows needs the factor.
    Eigen::VectorXd Solve(Eigen::VectorXd right) const;
    struct Cofactors {
        double Qxx = 0, Qyy = 0, Qxy = 0;
    };
    Cofactors OfPair(int y) const;  // of the unknowns y - 1 and y in the inverse of the normal matrix
    double Of(int unknown) const { return Column(unknown).squaredNorm(); }

    // A file of 4-byte numbers: the size and then the whole triangle, row by row. The errors are words for the user.
    std::expected<void, QString> SaveFactorMatrix(const QString& path) const;
    static std::expected<FactorMatrix, QString> LoadFactorMatrix(const QString& path);

private:
    using Part = Eigen::Map<const Eigen::VectorXd>;
    Part Row(int row, int from, int to) const { return {&fValues[fStart[row]] + (from - fFirst[row]), to - from}; }
    void FactorizeRow(int row);
    void BackSubstitute(Eigen::VectorXd& x, int size) const;
    Eigen::VectorXd Column(int unknown) const;

    std::vector<int> fFirst;
    std::vector<size_t> fStart;
    std::vector<double> fValues;
    Eigen::VectorXd fInverse;  // of the diagonal; 0: the unknown is held
};

}  // namespace fieldor
