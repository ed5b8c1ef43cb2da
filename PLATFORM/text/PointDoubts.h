#pragma once
#include <QString>
#include <string>
#include <vector>

#include "PLATFORM/text/PointRules.h"

namespace platform {

// What no single line can tell: whether all of them together look like another layout. Titles settle it, but not the
// columns that a caller names: his window may have proposed them.
class PointDoubts {
public:
    void Note(const PointLine& line, int lineNumber);
    QString Question() const;  // empty: none

private:
    // Lines that are written alike, by letters that PointDoubts.cpp explains. A text of any length has but a few kinds.
    struct Lines {
        std::string kind;
        std::vector<int> numbers;
        double height;  // of the first one
    };
    bool Has(const char* kind) const;
    std::vector<Lines> fLines;
};

}  // namespace platform
