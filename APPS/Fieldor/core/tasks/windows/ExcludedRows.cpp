#include "APPS/Fieldor/core/tasks/windows/ExcludedRows.h"

namespace fieldor {

void PaintExcluded(platform::DataGrid& grid) {
    grid.OnDrawCell = [](platform::GridCell& cell) {
        if (IsExcluded(cell.field.Owner())) cell.paper = QColor(128, 128, 128);
    };
}

void ExcludeRow(TaskWindow& window) {
    platform::Table& rows = window.Rows();
    if (rows.Id() == 0 && !rows.Modified()) return;  // a new one, and what is typed there next must count
    rows[u"TYPE"].Set(IsExcluded(rows) ? platform::Value() : platform::Value(std::int64_t(-1)));
    rows.Post();
}

}  // namespace fieldor
