#pragma once
#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;

// "Przenoszenie pikiet": observations of one station are moved to another one or to a new one, or deleted.
class TDlgMvPikiety : public platform::Form {
    Q_OBJECT
public:
    // `station` stands on the station, `rows` shows its observations.
    TDlgMvPikiety(Session& session, platform::Table& station, platform::Table& rows);

private:
    void Fill();
    bool HasChoice();
    bool TakesReadings();
    void MoveToNew();
    void Move(std::int64_t to);  // 0: deletes them

    Session& fSession;
    platform::Table& fStation;
    platform::Table& fRows;
    platform::Table Ms;  // the station to which they go
    platform::ListBox* Lista;
};

}  // namespace fieldor
