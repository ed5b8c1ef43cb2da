#pragma once
#include <QDateTime>
#include <QString>

namespace fieldor {

struct TSetup;

constexpr int kKeySize = 20;   // characters of a point number
constexpr int kCodeSize = 12;  // characters of a point code

// A point as the calculations pass it. X points north, Y east. 0 means "not known": see HasPosition; one with H = 0 has
// no height.
struct Punkt {
    QString Nr;
    double X = 0, Y = 0, H = 0;
    QString kod;
    int typ = 0;  // 0 none, 1 control point XY, 2 control point H, 3 control point XYH, -1 to be adjusted

    bool HasHeight() const { return H != 0; }
};

// With its key in the job. 0: it isn't there.
struct StoredPoint : Punkt {
    std::int64_t id = 0;
};

// Whether the record holds a position. In a national system that takes both X and Y; in a local one a single 0 lies on
// an axis, also when a national job keeps such points to transform them. Calculations ask IsPlaced.
bool HasPosition(const TSetup& setup, const Punkt& point);
// In the plan and in height; 0 where one of them has none.
double Apart(const TSetup& setup, const Punkt& a, const Punkt& b);

// Whether a calculation may use the point's X and Y. In a national system (0, 0) is never a position. In a local one
// it is the origin, unless the point is a benchmark: one that has a height and is no control point of the plane.
bool IsPlaced(const TSetup& setup, const Punkt& point);
// The word for the user when it may not.
QString NoPosition(const TSetup& setup, const QString& nr);

// What is wrong with X and Y that are typed or read from a file; empty: nothing. In a national system one of them alone
// is no position, and both must lie in the zone of the job or less than some 100 km beside it. Neither of them is right
// too: a benchmark. Jobs may hold other points, which are computed with all the same.
QString WhatIsWrongWithPosition(const TSetup& setup, double X, double Y);

// `now` with what it does not know taken from `old`: a height alone joins a known position, and the other way round.
Punkt Completed(const TSetup& setup, Punkt now, const Punkt& old);
// `now` with the means of what both know.
Punkt Averaged(const TSetup& setup, const Punkt& old, Punkt now);

// The full record of a point.
struct PunktEx {
    QString Nr, Nr2;
    double X = 0, Y = 0, H = 0, H2 = 0, mp = 0, mh = 0;
    QString kod;
    int typ = 0, zrd = 0, bpp = 0, stb = 0, rzg = 0;
    QString operat, comment;
    QDateTime data, data_m;
};

}  // namespace fieldor
