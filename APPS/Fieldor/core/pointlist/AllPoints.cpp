#include "APPS/Fieldor/core/pointlist/AllPoints.h"

#include "PLATFORM/data/Database.h"

namespace fieldor {

std::vector<Punkt> AllPoints(platform::Database& job) {
    std::vector<Punkt> points;
    platform::Statement& rows = job.Sql("select Nr, X, Y, H, Code, Type from POINTS order by NrNum, Nr");
    while (rows.Step())
        points.push_back({.Nr = rows.Text(0),
                          .X = rows.Number(1),
                          .Y = rows.Number(2),
                          .H = rows.Number(3),
                          .kod = rows.Text(4).left(kCodeSize),
                          .typ = int(rows.Integer(5))});
    return points;
}

PointKeys KeysOfPoints(platform::Database& job) {
    PointKeys keys;
    platform::Statement& rows = job.Sql("select rowid, Nr from POINTS order by rowid");
    while (rows.Step()) keys.insert(keys.cend(), rows.Integer(0), rows.Text(1));
    return keys;
}

}  // namespace fieldor
