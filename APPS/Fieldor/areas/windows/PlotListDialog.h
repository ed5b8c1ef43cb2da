#pragma once
#include "APPS/Fieldor/areas/Plots.h"
#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

namespace fieldor {

// "Lista działek": picks plots of the job.
//
//     for (const TDzialka& plot : TDlgArea(session).Choose()) ...
class TDlgArea : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgArea(Session& session);
    std::vector<TDzialka> Choose();  // the marked ones, from the top, else the current one; none: cancelled

private:
    void Find();
    void SelectAll();

    Session& fSession;
    platform::Table Dt;
    platform::DataGrid* Grid;
    std::vector<std::int64_t> fChosen;
};

}  // namespace fieldor
