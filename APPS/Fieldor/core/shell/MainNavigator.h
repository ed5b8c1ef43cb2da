#pragma once
#include <QLabel>

#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;

// Leads the active calculation window from task to task of its kind.
class MainNavigator : public QWidget, public platform::Table::Watcher {
    Q_OBJECT
public:
    explicit MainNavigator(Session& session);
    void Follow(platform::Form* window);                  // hidden while it shows no task
    static QString TaskId(const platform::Form* window);  // of the stored task that it shows; empty: none
    void Next() { SBNext->click(); }
    void Prior() { SBPrev->click(); }
    void Changed() override;

private:
    void Step(int by);
    Session& fSession;
    platform::SpeedButton *SBPrev, *SBNext;
    QLabel* NavigatorIDLabel;
};

}  // namespace fieldor
