#pragma once
#include "APPS/Fieldor/core/taskmanager/TaskList.h"
#include "APPS/Fieldor/core/tasks/TaskOrder.h"
#include "APPS/Fieldor/core/tasks/TaskWalk.h"

namespace fieldor {

// "Menedżer zadań": the stored tasks of the open job are opened, recalculated, printed, found, put in order, commented
// and deleted here, and copied from other jobs.
class TManagerZadan : public TaskList {
    Q_OBJECT
public:
    TManagerZadan(Session& session, QWidget* owner);

private:
    void OpenTask();
    void Recalculate();
    void Print();
    void Delete();
    void Import();

    void Find();
    void FindNext();
    bool FindInRows();
    bool FindInList();

    void Renumber();
    void Comment();
    void FileTask();
    void FilePoints();
    TaskIds Listed();

    void Cut();
    void Insert();

    TaskOrder fOrder;
    QToolButton* NextBtn;
};

}  // namespace fieldor
