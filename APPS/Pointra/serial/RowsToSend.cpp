#include "APPS/Pointra/serial/RowsToSend.h"

#include "COMMON/GisCommons/tables/PointRow.h"
#include "COMMON/Misc/controls/NvGrid.h"

namespace pointra {

QString WithoutControls(QString text) {
    std::ranges::replace_if(
        text, [](QChar c) { return c < u' '; }, u' ');
    return text;
}

std::vector<RowToSend> RowsToSend(const misc::TNvGrid& grid) {
    const bool all = grid.SelectedRowCount() == 0;
    std::vector<RowToSend> rows;
    for (int row = 1; row < grid.RowCount(); ++row) {
        const auto cell = [&](int column) { return WithoutControls(grid.Cell(column, row)).trimmed(); };
        if ((all || grid.RowSelected(row)) && !cell(gis::kColNr).isEmpty())
            rows.push_back(
                {row, cell(gis::kColNr), cell(gis::kColX), cell(gis::kColY), cell(gis::kColH), cell(gis::kColCode)});
    }
    return rows;
}

}  // namespace pointra
