#pragma once
#include <QLabel>

#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

// "Dane do obliczenia odchyłek wysokościowych": what was read to the two references of a tachimetry task besides their
// directions. It stays open beside the task's window.
class TDlgTachOdch : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgTachOdch(platform::Table& task);
    void Show(int reference);  // 1 or 2: where typing starts
    QLabel* VLabel;            // what the first column holds
};

}  // namespace fieldor
