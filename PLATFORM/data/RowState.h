#pragma once
#include "PLATFORM/data/RowBuffer.h"

namespace platform {

enum class TableState { Closed, Browse, Edit, Insert };

// Where a table's cursor stands and what was typed into its row.
struct RowState {
    TableState state = TableState::Closed;
    std::int64_t id = 0;        // 0: no row, or a new one
    std::int64_t idBefore = 0;  // of a new row: the one that was current before
    int at = 0;
    bool placed = false;
    RowBuffer row;
    int posts = 0;  // how often the cursor had stored something
};

}  // namespace platform
