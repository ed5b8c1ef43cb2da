#pragma once
#include <QHash>

#include "COMMON/CAD/standin/core/Record.h"

namespace cad::standin {

// What a record was at one moment, in a fifth of the room.
struct PackedRecord {
    QByteArray bytes;
    std::vector<Ref> parts;
};

// Holds the texts of all that it has packed, each once and sharing its letters with the drawing's.
class RecordPacker {
public:
    PackedRecord Pack(const Record& record);
    Record Unpack(const PackedRecord& packed) const;

private:
    void Write(QDataStream& out, const HostValue& value);
    void Write(QDataStream& out, const Groups& groups);
    HostValue ReadValue(QDataStream& in) const;
    Groups ReadGroups(QDataStream& in) const;

    HostArray fValues;
    QHash<QString, quint32> fPlaceOfText;
};

}  // namespace cad::standin
