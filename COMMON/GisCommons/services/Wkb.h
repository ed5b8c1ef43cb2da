#pragma once
#include <QString>
#include <optional>
#include <vector>

// Geometry as the parcel service sends it: well-known binary, with or without a reference system, in hexadecimal.
namespace gis {

struct TParcelRec {
    struct Vertex {
        double first, second;  // east, north
        bool operator==(const Vertex&) const = default;
    };
    quint8 endian = 0;        // 1: little
    bool is_correct = false;  // the last ring ends on its first point
    QString geom_type;        // characters 7 to 10 of the text
    qint32 srid = 0;
    qint32 encl = 0;  // rings: the boundary, then the enclaves
    std::vector<qint32> numer_of_verices;
    std::vector<std::vector<Vertex>> verices;
};

// A polygon, or the parts of a multipolygon. Nothing for another kind of geometry, a character that is no digit,
// counts that don't fit the length, or an ordinate that is no finite number.
std::optional<std::vector<TParcelRec>> DecodeWkbPolygons(const QString& hex);

// Exactly one polygon; throws std::invalid_argument otherwise.
void DecodeWkbPolygon(const QString& hex, TParcelRec& parcel);

QString ReverseHexBytePairs(const QString& hex);

}  // namespace gis
