#pragma once
#include "PLATFORM/ui/Form.h"

class QListWidget;
class QRadioButton;

namespace fieldor {

class Session;

// "Lista kodów": the point codes of the file k1.lst. A line begins with the code and its number.
class TDlgPickKod : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgPickKod(Session& session);

    // Types the chosen code into the control that has the focus.
    void PickKod();
    QString str;  // the code chosen last; empty: none

private:
    void Find();

    Session& fSession;
    QListWidget* List;
    QRadioButton* fAsNumber;
};

}  // namespace fieldor
