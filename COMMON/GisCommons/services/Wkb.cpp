#include "COMMON/GisCommons/services/Wkb.h"

#include <algorithm>
#include <bit>
#include <cctype>
#include <cmath>
#include <stdexcept>

namespace gis {
namespace {

constexpr quint32 kPolygon = 3, kMultiPolygon = 6, kHasSrid = 0x20000000;

struct Damaged {};

class WkbReader {
public:
    explicit WkbReader(QStringView hex) : fRest(hex) {}

    std::vector<TParcelRec> Polygons() {
        TParcelRec head;
        const quint32 type = Head(head);
        std::vector<TParcelRec> parts(type == kMultiPolygon ? Count(18) : 1, head);
        for (TParcelRec& part : parts) {
            if ((type == kMultiPolygon ? Head(part) : type) != kPolygon) throw Damaged();
            Rings(part);
        }
        if (!fRest.isEmpty()) throw Damaged();
        return parts;
    }

private:
    quint32 Head(TParcelRec& parcel) {
        fLittle = Number(2) == 1;
        parcel.endian = fLittle;
        parcel.geom_type = fRest.mid(4, 4).toString();
        const auto type = quint32(Number(8));
        if (type & kHasSrid) parcel.srid = qint32(Number(8));
        return type & ~kHasSrid;
    }

    void Rings(TParcelRec& parcel) {
        parcel.encl = Count(8);
        parcel.verices.resize(parcel.encl);
        for (auto& ring : parcel.verices) {
            ring.resize(parcel.numer_of_verices.emplace_back(Count(32)));
            for (TParcelRec::Vertex& vertex : ring) vertex = {Ordinate(), Ordinate()};
            parcel.is_correct = !ring.empty() && ring.front() == ring.back();
        }
    }

    // Of things that take at least so many characters each.
    qint32 Count(int characters) {
        const quint64 count = Number(8);
        if (count > quint64(fRest.size() / characters)) throw Damaged();
        return qint32(count);
    }

    double Ordinate() {
        const double value = std::bit_cast<double>(Number(16));
        if (!std::isfinite(value)) throw Damaged();
        return value;
    }

    quint64 Number(int characters) {
        if (fRest.size() < characters) throw Damaged();
        const QString digits = fRest.first(characters).toString();
        fRest = fRest.sliced(characters);
        if (!std::ranges::all_of(digits, [](QChar c) { return std::isxdigit(uchar(c.toLatin1())); })) throw Damaged();
        return (fLittle ? ReverseHexBytePairs(digits) : digits).toULongLong(nullptr, 16);
    }

    QStringView fRest;
    bool fLittle = false;
};

}  // namespace

std::optional<std::vector<TParcelRec>> DecodeWkbPolygons(const QString& hex) {
    try {
        return WkbReader(hex).Polygons();
    } catch (const Damaged&) {
        return std::nullopt;
    }
}

void DecodeWkbPolygon(const QString& hex, TParcelRec& parcel) {
    const auto parts = DecodeWkbPolygons(hex);
    if (!parts || parts->size() != 1) throw std::invalid_argument("Niepoprawny zapis geometrii działki.");
    parcel = parts->front();
}

QString ReverseHexBytePairs(const QString& hex) {
    QString reversed;
    reversed.reserve(hex.size());
    for (qsizetype at = hex.size() - 2; at >= 0; at -= 2) reversed += QStringView(hex).sliced(at, 2);
    return reversed;
}

}  // namespace gis
