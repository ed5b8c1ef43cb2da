#pragma once
#include <cstdint>
#include <vector>

#include "PLATFORM/data/Value.h"

namespace platform {

// A row in memory: its values, by field, and what was changed in them since it was read.
class RowBuffer {
public:
    std::vector<Value> Values;
    bool IsRead = false;        // the values are those of the row on which the table stands
    bool IsCalculated = false;  // so are those of its calculated fields
    bool IsModified = false;    // by somebody: defaults alone don't make a row

    void SetFields(size_t count) {
        Values.resize(count);
        fStored.resize(count);
    }
    // `column`: a bit for each column of the file.
    void Change(size_t field, std::uint64_t column, Value v) {
        if (!(fChanged & column)) fStored[field] = std::move(Values[field]);
        fChanged |= column;
        Values[field] = std::move(v);
    }
    bool HasChanged(size_t field, std::uint64_t column) const {
        return (fChanged & column) && Values[field] != fStored[field];
    }
    void ForgetChanges() { fChanged = 0; }
    // Somebody else has stored a value; what is typed here stands beside it.
    void TakeStored(size_t field, std::uint64_t column, Value v) {
        (fChanged & column ? fStored : Values)[field] = std::move(v);
    }

private:
    std::vector<Value> fStored;  // where fChanged has the column's bit
    std::uint64_t fChanged = 0;
};

}  // namespace platform
