#pragma once
#include "APPS/Fieldor/core/pointlist/Screening.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

class QCheckBox;
class QGroupBox;
class QLineEdit;

namespace fieldor {

class Session;

// "Przesiewanie punktów": the points of an area, with plain numbers, with a code. The program has one, which keeps what
// the user left in it.
class TDlgPrzesiewanie : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgPrzesiewanie(Session& session);

    std::optional<Screening> Ask();  // nothing: cancelled
    void ShowArea(const Screening& area);
    Screening Typed() const;  // what the edits hold, however the dialog was closed; 0 for what is no number

private:
    void CheckNumbers() const;  // those that the chosen area needs. Throws DataError
    static QLineEdit* MakeEdit(const char* name);
    QGroupBox* MakePoint(const char* name, QLineEdit& x, QLineEdit& y);
    void MakeSheet();
    void MakeOthers(QBoxLayout& to);
    void ShowGroups();
    void TakePoint(QLineEdit& x, QLineEdit& y);
    void TakeSheet();

    Session& fSession;
    platform::RadioGroup* Przesiewanie;
    QLineEdit *X1, *Y1, *X2, *Y2, *R, *Godlo, *Kod;
    QGroupBox *min, *max, *promien, *GodloGB;
    QCheckBox *NumOnly, *KodOnly;
};

}  // namespace fieldor
