#include "COMMON/CAD/standin/core/RecordPacker.h"

#include <QDataStream>

namespace cad::standin {
namespace {

enum Tag : quint8 { kWhole, kReal, kArray, kHeld };

template <class T>
T Take(QDataStream& in) {
    T value{};
    in >> value;
    return value;
}

}  // namespace

PackedRecord RecordPacker::Pack(const Record& record) {
    QByteArray bytes;
    QDataStream out(&bytes, QIODevice::WriteOnly);
    Write(out, record.kind);
    Write(out, record.groups);
    out << record.handle << record.owner << record.erased;
    for (const auto& [application, groups] : record.xdata) {
        Write(out, application);
        Write(out, groups);
    }
    return {QByteArray(bytes.constData(), bytes.size()), record.parts};  // without the room to grow
}

Record RecordPacker::Unpack(const PackedRecord& packed) const {
    QDataStream in(packed.bytes);
    Record record(ReadValue(in).Text());
    record.groups = ReadGroups(in);
    in >> record.handle >> record.owner >> record.erased;
    while (!in.atEnd()) {
        const QString application = ReadValue(in).Text();
        record.xdata[application] = ReadGroups(in);
    }
    record.parts = packed.parts;
    return record;
}

void RecordPacker::Write(QDataStream& out, const HostValue& value) {
    if (const auto whole = value.If<int>()) {
        out << kWhole << *whole;
    } else if (const auto real = value.If<double>()) {
        out << kReal << *real;
    } else if (const auto array = value.If<HostArray>()) {
        out << kArray << quint32(array->size());
        for (const HostValue& item : *array) Write(out, item);
    } else {
        const auto next = quint32(fValues.size());
        const auto text = value.If<QString>();
        const quint32 place = text ? fPlaceOfText.value(*text, next) : next;
        if (place == next) fValues.push_back(value);
        if (place == next && text) fPlaceOfText.insert(*text, place);
        out << kHeld << place;
    }
}

void RecordPacker::Write(QDataStream& out, const Groups& groups) {
    out << quint32(groups.size());
    for (const auto& [code, value] : groups) Write(out << code, value);
}

HostValue RecordPacker::ReadValue(QDataStream& in) const {
    const auto tag = Take<Tag>(in);
    if (tag == kWhole) return Take<int>(in);
    if (tag == kReal) return Take<double>(in);
    if (tag == kHeld) return fValues[Take<quint32>(in)];
    HostArray items(Take<quint32>(in));
    for (HostValue& item : items) item = ReadValue(in);
    return items;
}

Groups RecordPacker::ReadGroups(QDataStream& in) const {
    Groups groups(Take<quint32>(in));
    for (auto& [code, value] : groups) value = ReadValue(in >> code);
    return groups;
}

}  // namespace cad::standin
