#include "PLATFORM/data/FormerTable.h"

#include <QFile>
#include <QtEndian>

namespace platform {

// Such a header says nothing like "I am one"; its size, block size and version together do.
bool IsFormerTable(const QString& file) {
    QFile f(file);
    if (!f.open(QIODevice::ReadOnly)) return false;
    const QByteArray head = f.read(0x58);
    if (head.size() < 0x58 || head.startsWith("SQLite format 3")) return false;
    const int headerSize = qFromLittleEndian<quint16>(head.constData() + 2);
    const int kind = quint8(head[4]), blockSize = quint8(head[5]), version = quint8(head[0x39]);
    return headerSize >= 0x58 && headerSize % 0x100 == 0 && headerSize <= f.size() && (kind == 0 || kind == 2) &&
           blockSize >= 1 && blockSize <= 32 && version >= 3 && version <= 12;
}

}  // namespace platform
