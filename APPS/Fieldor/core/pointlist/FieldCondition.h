#pragma once
#include <functional>

#include "PLATFORM/data/Table.h"

namespace fieldor {

enum class FieldOperator { Equal, Contains, Pattern, AtMost, AtLeast, Differs, Between };  // as the dialog lists them

// What the user asks of one field: "H" at least 100. Texts are compared as they are shown; an empty number counts as 0.
struct FieldCondition {
    QString field;
    FieldOperator how = FieldOperator::Equal;
    QString value, value2;  // the second one only for Between, in whichever order
    bool caseSensitive = false;

    // Tests the current record of the table, which must outlive it. Throws DataError when the field can't hold such a
    // value.
    std::function<bool()> FieldMatch(platform::Table& table) const;
};

}  // namespace fieldor
