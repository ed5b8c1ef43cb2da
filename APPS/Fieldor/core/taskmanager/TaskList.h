#pragma once
#include "APPS/Fieldor/core/data/PointBase.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Grid.h"

class QToolButton;

namespace fieldor {

// A window with the tasks of a job, all kinds together, to be marked and filtered.
class TaskList : public platform::Form {
    Q_OBJECT
public:
    // `folder`: another job, which is only read. Throws platform::DataError.
    TaskList(Session& session, QWidget* owner, const QString& folder = {});

protected:
    using Action = void (TaskList::*)();
    struct Item {
        const char *name, *caption, *hint;
        Action run;
    };
    template <class W>
    static Action Do(void (W::*run)()) {
        return static_cast<Action>(run);
    }
    using Group = std::initializer_list<Item>;
    void MakeLayout(std::initializer_list<Group> buttons, std::initializer_list<Group> menuItems);

    void SelectAll() { Grid->selectAll(); }
    void Unselect() { Grid->clearSelection(); }

    Session& fSession;
    const std::unique_ptr<OtherJob> fOther;
    platform::Table Ms;
    platform::DataGrid* Grid;

private:
    void SelectType();
    void FilterType();
    void FilterMarked();
    void Filter(QSet<QString> codes);
    void ClearFilter();
};

}  // namespace fieldor
