#pragma once
#include "APPS/Fieldor/core/tasks/windows/MoveRowsDialog.h"

namespace fieldor {

// Moves the readings of a digital level's line.
class TDlgMvRepery : public DlgMoveRows {
    Q_OBJECT
public:
    TDlgMvRepery(Session& session, platform::Table& line, platform::Table& rows)
        : DlgMoveRows(session, line, rows,
                      {.dialog = "DlgMvRepery", .code = "NWK", .number = "Nr1", .meanings = {"Typ1"}, .toEnd = true}) {}
};

}  // namespace fieldor
