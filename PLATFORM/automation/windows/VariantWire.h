// The wire of PLATFORM/automation/Wire.h, for programs of Windows: its values are those of COM.
#pragma once
#include <algorithm>
#include <cstdint>

#include "PLATFORM/automation/windows/Variants.h"

namespace platform {

using Bytes = std::vector<uint8_t>;

enum Tag : uint8_t { kEmpty, kNull, kBool, kShort, kInt, kLong, kDouble, kText, kArray, kObject };  // as in Wire.cpp
enum Access { kGet, kPut, kCall };                                                                  // as in HostObject

// Objects travel as numbers.
struct Numbering {
    virtual int64_t NumberOf(IDispatch* object) = 0;
    virtual IDispatch* ObjectOf(int64_t number) = 0;  // held once more
};

// A message that is cut or has other values than expected ends the program.
class Reader {
public:
    Reader(const Bytes& bytes, Numbering& numbering)
        : fNumbering(numbering), fNext(bytes.data()), fEnd(fNext + bytes.size()) {}

    template <class T>
    T Take() {
        T value;
        const uint8_t* from = Skip(sizeof value);
        std::reverse_copy(from, from + sizeof value, reinterpret_cast<uint8_t*>(&value));
        return value;
    }
    template <class T>
    T Take(Tag tag) {
        if (Take<uint8_t>() != tag) Fail();
        return Take<T>();
    }
    uint32_t TakeArray() { return Take<uint32_t>(kArray); }
    std::wstring TakeText();
    Variant TakeValue();
    Arguments TakeArguments();

private:
    [[noreturn]] static void Fail() { ExitProcess(2); }
    const uint8_t* Skip(size_t bytes) {
        if (bytes > size_t(fEnd - fNext)) Fail();
        return std::exchange(fNext, fNext + bytes);
    }

    Numbering& fNumbering;
    const uint8_t *fNext, *fEnd;
};

class Writer {
public:
    explicit Writer(Numbering& numbering) : fNumbering(numbering) {}

    template <class T>
    Writer& Put(T value) {
        const auto from = reinterpret_cast<const uint8_t*>(&value);
        bytes.resize(bytes.size() + sizeof value);
        std::reverse_copy(from, from + sizeof value, bytes.end() - sizeof value);
        return *this;
    }
    template <class T>
    Writer& Put(Tag tag, T value) {
        return Put(uint8_t(tag)).Put(value);
    }
    Writer& PutArray(size_t size) { return Put(kArray, uint32_t(size)); }
    Writer& PutText(const wchar_t* text, size_t size);
    Writer& PutText(const std::wstring& text) { return PutText(text.data(), text.size()); }
    Writer& PutValue(const VARIANT& value);

    Bytes bytes;

private:
    Writer& PutRecord(IRecordInfo* record, void* data);
    Writer& PutItems(const VARIANT& array, UINT dimension, std::vector<LONG> index);

    Numbering& fNumbering;
};

}  // namespace platform
