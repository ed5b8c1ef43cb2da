#include "APPS/Fieldor/exchange/points/PointRecords.h"

#include <QtEndian>
#include <cmath>

#include "PLATFORM/text/CodePage.h"

namespace fieldor {
namespace {

constexpr double kNoHeight = 100'000;  // what lies above is a mark of missing ones

double NumberAt(QByteArrayView record, qsizetype at) {
    return std::bit_cast<double>(qFromLittleEndian<quint64>(record.data() + at));
}

// A text behind the byte that holds its length; longer ones than `size` are damaged.
std::optional<QString> TextAt(QByteArrayView record, qsizetype at, int size) {
    const int length = uchar(record[at]);
    if (length > size) return {};
    return platform::Decode(record.sliced(at + 1, length));
}

std::optional<Punkt> Read35(QByteArrayView record) {
    const auto nr = TextAt(record, 0, 10);
    Punkt point{.X = NumberAt(record, 11), .Y = NumberAt(record, 19), .H = NumberAt(record, 27)};
    if (!nr || nr->isEmpty() || !std::isfinite(point.X + point.Y + point.H)) return {};
    point.Nr = *nr;
    if (point.H > kNoHeight) point.H = 0;
    return point;
}

int NumberOf22(QByteArrayView record) { return qFromLittleEndian<qint16>(record.data()); }

std::optional<Punkt> Read22(QByteArrayView record) {
    const auto suffix = TextAt(record, 2, 3);
    Punkt point{.X = NumberAt(record, 6), .Y = NumberAt(record, 14)};
    if (!suffix || !std::isfinite(point.X + point.Y)) return {};
    point.Nr = QString::number(NumberOf22(record)) + *suffix;
    return point;
}

template <class Read>
PointFile ReadRecords(QByteArrayView bytes, qsizetype size, Read read) {
    PointFile file;
    for (int number = 1; !bytes.isEmpty(); ++number) {
        const std::optional<Punkt> point = bytes.size() < size ? std::nullopt : read(bytes.first(size));
        if (point)
            file.points.push_back({.line = number, .point = *point, .hasCoordinates = true});
        else
            file.errors.push_back({QStringLiteral("uszkodzony rekord punktu"), number});
        bytes = bytes.sliced(std::min(size, bytes.size()));
    }
    return file;
}

}  // namespace

PointFile ReadPointRecords35(const QByteArray& bytes) { return ReadRecords(bytes, 35, Read35); }

PointFile ReadPointRecords22(const QByteArray& bytes) {
    constexpr qsizetype kSize = 22;
    const auto isEnd = [&](qsizetype at) {
        return at + 2 > bytes.size() ? at >= bytes.size() : NumberOf22(QByteArrayView(bytes).sliced(at)) == -1;
    };
    qsizetype end = 0;
    while (!isEnd(end)) end += kSize;
    return ReadRecords(QByteArrayView(bytes).first(std::min(end, bytes.size())), kSize, Read22);
}

}  // namespace fieldor
