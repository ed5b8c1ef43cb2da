#pragma once
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

class QLineEdit;

namespace fieldor {

class Session;

// "Opcje zmiany numerów punktów": how points that are made of others get their numbers. The program has one, so the
// choice and the running number stay from one use to the next.
class TDlgOpcjeTrafo : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgOpcjeTrafo(Session& session);

    bool Ask();  // false: cancelled, and nothing has changed
    // The number of the point that is made of this one, at most 20 characters. Empty: it gets none, and isn't stored.
    QString MakeNr(const QString& nr);
    // The same for `to`, if it was formed of the number `from`. Other ones stay.
    QString MadeOfOther(const QString& made, const QString& from, const QString& to);
    bool KeepsNumbers();

private:
    QLineEdit* AddEdit(const char* name, int item);

    Session& fSession;
    platform::RadioGroup* OpcjeNr;
    QLineEdit *AutoNr, *Przedrostek, *Przyrostek;
};

}  // namespace fieldor
