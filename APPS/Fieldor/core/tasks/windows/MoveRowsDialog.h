#pragma once
#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;

// "Przenoszenie pikiet": rows of a task are moved to another task of its kind or to a new one, or deleted.
class DlgMoveRows : public platform::Form {
    Q_OBJECT
public:
    struct Kind {
        QString dialog, code;
        QString number;          // the column that the list shows
        QStringList meanings;    // header columns that tell what the readings mean: both tasks must agree in them
        bool hasAngles = false;  // their unit and zero must agree too
        bool toEnd = false;      // the rows go behind those of the other task; otherwise they keep their keys
    };
    // `station` stands on the task, `rows` shows its rows.
    DlgMoveRows(Session& session, platform::Table& station, platform::Table& rows, Kind kind);

private:
    void Fill();
    bool HasChoice();
    bool TakesReadings();
    void MoveToNew();
    void Move(std::int64_t to);  // 0: deletes them

    Session& fSession;
    const Kind fKind;
    platform::Table& fStation;
    platform::Table& fRows;
    platform::Table Ms;  // the task to which they go
    platform::ListBox* Lista;
};

}  // namespace fieldor
