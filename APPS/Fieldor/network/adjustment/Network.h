#pragma once
#include <array>
#include <expected>

#include "APPS/Fieldor/network/adjustment/NetworkObservations.h"

namespace fieldor {

// An observation as a linear equation of the corrections to the approximate values, divided by its standard error.
struct DesignRow {
    std::array<std::pair<int, double>, 6> coefficients;  // by unknown
    int count = 0;
    double free = 0;
};

// The points and observations of a plane or levelling network, ready to be adjusted. Points of type -1 are adjusted,
// all others stand fixed. Unknowns are numbered in the order in which observations first meet them; those of a large
// network in one that keeps the normal matrix small.
class Network {
public:
    struct Point {
        Punkt at;              // where it is assumed to lie
        int xi = -1, yi = -1;  // numbers of its unknowns; a benchmark has only yi, a fixed point none
        bool isFixed = false;
    };
    static constexpr int kMaxEquations = 12000;

    const std::vector<Point>& Points() const { return fPoints; }
    std::vector<Point> AdjustedPoints() const;  // in the order of their unknowns
    int Unknowns() const { return fUnknowns; }
    int Equations() const { return int(fEquations.size()); }
    bool HasMeasurements() const { return fHasMeasurements; }  // not only GPS vectors and uncertain points
    const QStringList& Warnings() const { return fWarnings; }  // about observations left out

    DesignRow Row(int equation) const;
    void Move(const std::function<double(int)>& corrections);  // by unknown

private:
    friend class NetworkBuilder;
    void Renumber();
    enum class Kind { X, Y, DX, DY, Side, Angle, Azimuth, Direction, Height };
    struct Equation {
        Kind kind;
        std::array<int, 3> points;  // places in fPoints; -1: it has fewer
        double value, error;
        int orientation = -1;  // place in fOrientations
    };
    struct Orientation {
        double z;
        int unknown;
    };
    std::vector<Point> fPoints;
    std::vector<Orientation> fOrientations;
    std::vector<Equation> fEquations;
    QStringList fWarnings;
    int fUnknowns = 0;
    bool fHasMeasurements = false;
};

// Observations of points that lack coordinates are left out with a warning. Uncertain points are adjusted whatever
// their type is. Fails with a word for the user: an observation with the standard error 0, or too many of them.
std::expected<Network, QString> BuildPlaneNetworkEquations(const TSetup& setup, const PlaneObservations& observations,
                                                           NetworkPoints points);
std::expected<Network, QString> BuildLevellingNetworkEquations(const HeightDiffs& observations,
                                                               const NetworkPoints& points);

}  // namespace fieldor
