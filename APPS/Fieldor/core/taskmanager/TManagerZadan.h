#pragma once
#include "APPS/Fieldor/core/taskmanager/TaskList.h"
#include "APPS/Fieldor/core/tasks/TaskOrder.h"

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
    void Press(const QString& button);  // in the windows of all marked tasks
    void Delete();
    void Import();

    void Find();
    void FindNext();
    bool FindInRows();
    bool FindInList();

    void Renumber();
    void CommentTask();
    void FileTask();
    void EditText(const char* column, const QString& title, const QString& prompt);
    void FilePoints();

    void Cut();
    void Insert();
    bool Refused(bool isOpen);

    TaskOrder fOrder;
    QToolButton* NextBtn;
};

}  // namespace fieldor
