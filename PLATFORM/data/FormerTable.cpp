#include "PLATFORM/data/FormerTable.h"

#include <QDate>
#include <QDir>
#include <QFile>
#include <QtEndian>
#include <bit>
#include <cmath>

namespace platform {
namespace {

// Places in the header.
constexpr int kRowSize = 0x00, kHeaderSize = 0x02, kFileKind = 0x04, kBlockSize = 0x05, kRowCount = 0x06,
              kFirstBlock = 0x0E, kColumnCount = 0x21, kPassword = 0x25, kVersion = 0x39, kLastSerial = 0x49,
              kNewPassword = 0x5C, kCodePage = 0x6A;
// Where the columns are described. The oldest versions have no room for a code page before.
constexpr int kColumnsOfOld = 0x58, kColumns = 0x78;
constexpr int kBlockHeader = 6;  // the numbers of the next and the previous one, and where its last row begins

template <class T>
T Number(const QByteArray& bytes, qsizetype at) {
    return qFromLittleEndian<T>(bytes.constData() + at);
}

// Such a header says nothing like "I am one"; its size, block size and version together do.
bool IsHeader(const QByteArray& head, qint64 fileSize) {
    if (head.size() < kColumnsOfOld || head.startsWith("SQLite format 3")) return false;
    const int size = Number<quint16>(head, kHeaderSize);
    const int kind = quint8(head[kFileKind]), blockSize = quint8(head[kBlockSize]), version = quint8(head[kVersion]);
    return size >= kColumnsOfOld && size % 0x100 == 0 && size <= fileSize && (kind == 0 || kind == 2) &&
           blockSize >= 1 && blockSize <= 32 && version >= 3 && version <= 12;
}

bool IsOld(const QByteArray& bytes) { return bytes[kVersion] < 5; }

bool HasPassword(const QByteArray& bytes) {
    constexpr quint32 kSeeNewPassword = 0xFF00FF00;
    const auto password = Number<quint32>(bytes, kPassword);
    return password == kSeeNewPassword && !IsOld(bytes) ? Number<quint32>(bytes, kNewPassword) != 0 : password != 0;
}

// The bytes of a number stand so that they sort as texts do: the highest first, its sign bit turned. An empty value is
// all zeros.
template <class T>
Value Integer(const char* bytes, int, CodePage) {
    const T stored = qFromBigEndian<T>(bytes);
    if (stored == 0) return {};
    return std::int64_t(std::make_signed_t<T>(stored ^ T(T(1) << (8 * sizeof(T) - 1))));
}

Value Real(const char* bytes, int, CodePage) {
    constexpr quint64 kSign = quint64(1) << 63;
    const auto stored = qFromBigEndian<quint64>(bytes);
    if (stored == 0) return {};
    return std::bit_cast<double>(stored & kSign ? stored ^ kSign : ~stored);
}

Value Date(const char* bytes, int size, CodePage page) {
    constexpr std::int64_t kDayBeforeFirst = 1721425;  // the first is that of the year 1
    const Value days = Integer<quint32>(bytes, size, page);
    if (IsNull(days)) return {};
    return QDate::fromJulianDay(kDayBeforeFirst + std::get<std::int64_t>(days)).toString(Qt::ISODate);
}

Value Text(const char* bytes, int size, CodePage page) {
    const auto length = qsizetype(qstrnlen(bytes, size));
    return length ? Value(Decode({bytes, length}, page)) : Value();
}

struct Kind {
    int type;
    int size;                                                   // 0: as the table says
    Value (*read)(const char* bytes, int size, CodePage page);  // none: no job has such a column
};
constexpr Kind kKinds[] = {
    {0x01, 0, Text},
    {0x02, 4, Date},
    {0x03, 2, Integer<quint16>},
    {0x04, 4, Integer<quint32>},
    {0x05, 8, Real},  // money
    {0x06, 8, Real},
    {0x09, 1, nullptr},  // yes or no
    {0x0C, 0, nullptr},  // texts, pictures and others that stand in a file of their own
    {0x0D, 0, nullptr},
    {0x0E, 0, nullptr},
    {0x0F, 0, nullptr},
    {0x10, 0, nullptr},
    {0x14, 4, nullptr},           // time
    {0x15, 8, nullptr},           // date and time
    {0x16, 4, Integer<quint32>},  // serial number
    {0x17, 17, nullptr},          // decimal
    {0x18, 0, nullptr},           // bytes
};

const Kind* KindOf(int type) {
    for (const Kind& kind : kKinds)
        if (kind.type == type) return &kind;
    return nullptr;
}

// Bytes at random are often no number and no date.
bool HasSense(const Value& value) {
    const double* number = std::get_if<double>(&value);
    const QString* text = std::get_if<QString>(&value);
    return number ? std::isfinite(*number) : !text || !text->isEmpty();
}

}  // namespace

bool IsFormerTable(const QString& file) {
    QFile f(file);
    return f.open(QIODevice::ReadOnly) && IsHeader(f.read(kColumnsOfOld), f.size());
}

std::expected<FormerTable, QString> FormerTable::Open(const QString& file, const QStringList& columns) {
    const auto refuse = [&](const char16_t* why) {
        return std::unexpected(QString::fromUtf16(why).arg(QDir::toNativeSeparators(file)));
    };
    QFile f(file);
    if (!f.open(QIODevice::ReadOnly)) return refuse(u"Nie mogę odczytać tablicy %1.");
    FormerTable table;
    table.fBytes = f.readAll();
    if (f.error() != QFile::NoError) return refuse(u"Nie mogę odczytać tablicy %1.");
    const bool isOne = IsHeader(table.fBytes, table.fBytes.size()) && table.fBytes.size() >= kColumns;
    if (isOne && HasPassword(table.fBytes))
        return refuse(u"Tablica %1 jest zabezpieczona hasłem. Usuń je w dawnym programie.");
    if (!isOne || !table.FindColumns(columns) || !table.FindRows() || !table.IsSound())
        return refuse(u"Tablica %1 jest uszkodzona. Pozostała bez zmian.");
    return table;
}

// After the kinds and sizes of the columns stand addresses that meant something in memory only, the name of the table
// in a field of fixed size, and the names of the columns, each ended by a zero.
bool FormerTable::FindColumns(const QStringList& wanted) {
    constexpr int kAddress = 4, kNameField = 79, kLongNameField = 261;
    const int count = Number<quint16>(fBytes, kColumnCount), headerSize = Number<quint16>(fBytes, kHeaderSize);
    const int kinds = IsOld(fBytes) ? kColumnsOfOld : kColumns;
    qsizetype name = kinds + 2 * count + kAddress * (1 + count) + (fBytes[kVersion] < 12 ? kNameField : kLongNameField);
    if (count == 0 || name >= headerSize) return false;
    // Programs for Windows keep texts in the system's page, whichever Western one the header names.
    const int page = IsOld(fBytes) ? 0 : Number<quint16>(fBytes, kCodePage);
    fPage = page >= 1250 && page <= 1258 ? CodePage::Windows1250 : CodePage::Dos852;
    fLastSerial = Number<qint32>(fBytes, kLastSerial);

    fColumns.resize(wanted.size());
    int offset = 0;
    for (int i = 0; i < count; ++i) {
        const Kind* kind = KindOf(quint8(fBytes[kinds + 2 * i]));
        const qsizetype end = fBytes.indexOf('\0', name);
        if (!kind || end < 0 || end >= headerSize) return false;
        const int size = kind->size ? kind->size : quint8(fBytes[kinds + 2 * i + 1]);
        if (size == 0) return false;
        const QString itsName = Decode(fBytes.sliced(name, end - name), fPage);
        for (int column = 0; column < wanted.size(); ++column) {
            if (wanted[column].compare(itsName, Qt::CaseInsensitive) != 0) continue;
            if (!kind->read) return false;
            fColumns[column] = {offset, size, kind->read};
        }
        offset += size;
        name = end + 1;
    }
    return offset == Number<quint16>(fBytes, kRowSize);
}

// The blocks are chained in the order of the rows. Those that are free stand outside the chain.
bool FormerTable::FindRows() {
    const int rowSize = Number<quint16>(fBytes, kRowSize), count = Number<qint32>(fBytes, kRowCount);
    const qsizetype headerSize = Number<quint16>(fBytes, kHeaderSize), blockSize = quint8(fBytes[kBlockSize]) * 1024;
    const qsizetype blocks = (fBytes.size() - headerSize + blockSize - 1) / blockSize;
    int block = Number<quint16>(fBytes, kFirstBlock);
    for (qsizetype walked = 0; block != 0; ++walked) {
        const qsizetype start = headerSize + (block - 1) * blockSize;
        if (walked == blocks || start + kBlockHeader > fBytes.size()) return false;
        const int last = Number<qint16>(fBytes, start + 4);  // below 0 in an empty block
        const qsizetype end = start + kBlockHeader + last + rowSize;
        if (last % rowSize != 0 || end > std::min(fBytes.size(), start + blockSize)) return false;
        for (int row = 0; row <= last; row += rowSize) fRows.push_back(start + kBlockHeader + row);
        block = Number<quint16>(fBytes, start);
    }
    return Count() == count;
}

bool FormerTable::IsSound() const {
    for (int column = 0; column < int(fColumns.size()); ++column) {
        if (fColumns[column].read != Real && fColumns[column].read != Date) continue;
        for (int row = 0; row < Count(); ++row)
            if (!HasSense(At(row, column))) return false;
    }
    return true;
}

Value FormerTable::At(int row, int column) const {
    const Column& c = fColumns[column];
    return c.read ? c.read(fBytes.constData() + fRows[row] + c.offset, c.size, fPage) : Value();
}

}  // namespace platform
