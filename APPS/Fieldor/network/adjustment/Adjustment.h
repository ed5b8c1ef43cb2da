#pragma once
#include "APPS/Fieldor/network/adjustment/FactorMatrix.h"
#include "APPS/Fieldor/network/adjustment/Network.h"

namespace fieldor {

struct Adjustment {
    FactorMatrix factor;                 // of the normal matrix
    std::vector<Network::Point> points;  // the adjusted ones, where they now lie
    double m0 = 0;                       // error of an observation of unit weight; 0: there are no redundant ones
    bool converged = true;  // false: the approximate values are too far off, or observations are grossly wrong
};

// The numbers of the points that nothing holds in their places.
using LoosePoints = QStringList;

// Least squares. Equations of a plane network are linear near the true points only, so they are solved again from where
// the points have moved to until these rest.
std::expected<Adjustment, LoosePoints> AdjustNetwork(Network network);

// How exact the points will be, from the places of the points and the errors of the observations alone.
std::expected<FactorMatrix, LoosePoints> FactorOf(const Network& network);

struct PointAccuracy {
    double mx, my;
    double A, B;  // semi-axes of the error ellipse
    Angle phi;    // bearing of A, from -50 to 50 gon
};
// `factor` enlarges the ellipse; 1 gives the one that bears the option's usual name.
PointAccuracy AccuracyOf(const FactorMatrix::Cofactors& cofactors, double m0, double factor);

}  // namespace fieldor
