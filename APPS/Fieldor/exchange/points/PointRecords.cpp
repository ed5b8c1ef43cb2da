#include "APPS/Fieldor/exchange/points/PointRecords.h"

#include <QtEndian>
#include <cmath>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/system/Stepping.h"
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

// Characters of a text, read as one, make numbers of some 200 digits, before the decimal point or behind it.
bool IsCoordinate(double value) { return value == 0 || (std::abs(value) > 1e-20 && std::abs(value) < 1e20); }

std::optional<Punkt> Read35(QByteArrayView record) {
    const auto nr = TextAt(record, 0, 10);
    Punkt point{.X = NumberAt(record, 11), .Y = NumberAt(record, 19), .H = NumberAt(record, 27)};
    if (!nr || nr->isEmpty() || !IsCoordinate(point.X) || !IsCoordinate(point.Y) || !std::isfinite(point.H)) return {};
    point.Nr = *nr;
    if (point.H > kNoHeight) point.H = 0;
    return point;
}

int NumberOf22(QByteArrayView record) { return qFromLittleEndian<qint16>(record.data()); }

std::optional<Punkt> Read22(QByteArrayView record) {
    const auto suffix = TextAt(record, 2, 3);
    Punkt point{.X = NumberAt(record, 6), .Y = NumberAt(record, 14)};
    if (!suffix || !IsCoordinate(point.X) || !IsCoordinate(point.Y)) return {};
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

template <class Bits>
QByteArray LittleEndian(Bits bits) {
    QByteArray bytes(sizeof bits, '\0');
    qToLittleEndian(bits, bytes.data());
    return bytes;
}
QByteArray BytesOf(double number) { return LittleEndian(std::bit_cast<quint64>(number)); }

QByteArray BytesOf(const QString& text, int size) {
    const QByteArray characters = platform::EncodeReplacing(text).left(size);
    return char(characters.size()) + characters.leftJustified(size, '\0');
}

}  // namespace

WrittenRecords WritePointRecords35(const std::vector<Punkt>& points) {
    constexpr int kNumberSize = 10;
    WrittenRecords records;
    for (const Punkt& p : platform::Stepping(QStringLiteral("Eksport punktów"), points)) {
        if (p.Nr.size() > kNumberSize) records.cut << p.Nr;
        if (!p.HasHeight()) records.zeroHeights << p.Nr;
        records.bytes += BytesOf(p.Nr, kNumberSize) + BytesOf(p.X) + BytesOf(p.Y) + BytesOf(p.H);
    }
    return records;
}

WrittenRecords WritePointRecords22(const std::vector<Punkt>& points) {
    constexpr int kSuffixSize = 3;
    WrittenRecords records;
    for (const Punkt& p : platform::Stepping(QStringLiteral("Eksport punktów"), points)) {
        const std::int64_t number = PktNrNum(p.Nr);
        const QString digits = QString::number(number), suffix = p.Nr.mid(digits.size());
        if (number < 0 || number > INT16_MAX || !p.Nr.startsWith(digits) || suffix.size() > kSuffixSize)
            records.leftOut << p.Nr;
        else
            records.bytes += LittleEndian(qint16(number)) + BytesOf(suffix, kSuffixSize) + BytesOf(p.X) + BytesOf(p.Y);
    }
    return records;
}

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
