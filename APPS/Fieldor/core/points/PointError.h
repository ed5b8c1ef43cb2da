#pragma once
#include "PLATFORM/data/DataError.h"

namespace fieldor {

// A point that a task needs is missing or has no position, or its result can't be a point. This ends the task; a batch
// goes on with the next one.
struct PointError : platform::DataError {
    using DataError::DataError;
};

}  // namespace fieldor
