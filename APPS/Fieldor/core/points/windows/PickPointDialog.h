#pragma once
#include "APPS/Fieldor/core/points/windows/PointList.h"
#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Form.h"

class QTableView;

namespace fieldor {

class Session;

// "Lista punktów": the points of the job, to pick one for a number field of a task.
class TDlgPickPkt : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgPickPkt(Session& session);

    // Stands on the field's number at first and writes the chosen one into it. False: cancelled, the field stays.
    bool PickPkt(platform::Table& tab, const QString& field);

private:
    PointList LookupPkt;
    QTableView* Grid;
};

}  // namespace fieldor
