#pragma once
#include <vector>

#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

class QPushButton;

namespace fieldor {

class Session;

using TaskListColumns = std::vector<std::pair<const char*, const char*>>;  // of MASTER, with their captions

// Lets the user pick a stored task of one kind. True: `tasks` then stands on it.
bool ChooseTask(Session& session, platform::Table& tasks, const QString& code, const TaskListColumns& columns);

// "Lista zadań": picks, copies, deletes, finds, comments and prints the stored tasks of one kind.
class TDlgOpenZad : public platform::Form {
    Q_OBJECT
public:
    TDlgOpenZad(Session& session, const QString& code, const TaskListColumns& columns);
    std::int64_t Chosen() const { return fChosen; }

private:
    void MakeButtons(QBoxLayout& to);
    void MakeMenu();
    void Accept();
    void Delete();
    void Copy();
    void GoToMarked();
    void MarkCurrent();
    void Find();
    bool Holds(const QString& text);
    void Comment();
    void Print();

    Session& fSession;
    platform::Table Ms;
    platform::DataGrid* Grid;
    std::int64_t fChosen = 0;
    QPushButton *OKBtn, *DeleteBtn;
};

}  // namespace fieldor
