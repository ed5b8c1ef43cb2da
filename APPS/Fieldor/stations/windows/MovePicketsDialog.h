#pragma once
#include "APPS/Fieldor/core/tasks/windows/MoveRowsDialog.h"

namespace fieldor {

// Moves the observations of a recorded station.
class TDlgMvPikiety : public DlgMoveRows {
    Q_OBJECT
public:
    TDlgMvPikiety(Session& session, platform::Table& station, platform::Table& rows)
        : DlgMoveRows(session, station, rows,
                      {.dialog = "DlgMvPikiety",
                       .code = "STN",
                       .number = "Nr",
                       .meanings = {"Typ1", "Typ2"},
                       .hasAngles = true}) {}
};

}  // namespace fieldor
