#pragma once
#include <QString>
#include <expected>

#include "APPS/Fieldor/core/geometry/Plane.h"

// Lengths and areas between the terrain and the map plane of the job's coordinate system (`nr_strefy`). The options
// also tell whether they are reduced to the job's mean height (`RedukcjaNPM`, `Hsrednie`).
namespace fieldor {

double GroundToGridDist(const TSetup& setup, double D, double X, double Y);
double GridToGroundDist(const TSetup& setup, double D, double X, double Y);

// The terrain length of a side given by its ends.
double GroundDistXY(const TSetup& setup, double X1, double Y1, double X2, double Y2);
double GroundDistPkt(const TSetup& setup, const Punkt& p1, const Punkt& p2);
// And in the system of a number, without the height term.
double GroundDistSys(int System, double X1, double Y1, double X2, double Y2);

double GridToGroundArea(const TSetup& setup, double P, double X, double Y);
double GroundToGridArea(const TSetup& setup, double P, double X, double Y);

// How much a length grows in the zones 1-5 of the system 1965, millimetres per kilometre; 0 outside them.
double Distortion65(int zone, double X, double Y);
// How much a side grows in the system 2000, relative to its terrain length; 0 outside its zones.
double LineScale2000(double X1, double Y1, double X2, double Y2);
// And an area.
double AreaCorr2000(double P, double X, double Y);

// What the curvature of the earth and refraction add to a height difference measured over D metres.
double CurvRefrCorr(const TSetup& setup, Angle V, double D);

// The base line of a task: two points, a shift to the right (terrain metres) and a turn.
struct LineFields {
    std::optional<double> X1, Y1, X2, Y2;
    double offset = 0;
    Angle turn;
};
struct StraightLine {
    double X, Y;
    Angle azimuth;
};
// Fails with a word for the user.
std::expected<StraightLine, QString> LineFromFields(const TSetup& setup, const LineFields& fields);

}  // namespace fieldor
