#pragma once
#include <vector>

#include "PLATFORM/ui/Form.h"

class QListWidget;

namespace fieldor {

// "Widoczność kolumn".
class TDlgPktColumns : public platform::Form {
    Q_OBJECT
public:
    struct Line {
        QString column;
        bool shown;
    };
    TDlgPktColumns();
    bool Ask(std::vector<Line>& lines);  // false: cancelled, the lines stay

private:
    void CheckAll(bool on);
    QListWidget* List;
};

}  // namespace fieldor
