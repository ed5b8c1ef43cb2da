#pragma once
#include <QCheckBox>
#include <QGroupBox>
#include <QLineEdit>
#include <optional>

#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

class Session;

// What an adjustment takes from recorded stations.
struct ObservationImport {
    bool all = false;                         // otherwise references only
    bool average = false;                     // repeated observations of a point
    double maxDHz = 0, maxDD = 0, maxDh = 0;  // how much these may differ: angle unit, metres
    bool weighted = false;                    // height differences
};

// "Import pomiarów". One for the run, session.The<TDlgImpKier>(): it offers the former choice again, but for averaging.
class TDlgImpKier : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgImpKier(Session& session);

    enum Kind { Directions, HeightDifferences };
    std::optional<ObservationImport> Ask(Kind kind);  // nothing: cancelled

private:
    QLineEdit* AddLimit(QGroupBox& group, const char* name, const char* caption, double limit, int decimals);
    void UsredniajClick();
    double LimitIn(QLineEdit& edit);
    void TakeChoice();

    Session& fSession;
    Kind fKind = Directions;
    platform::RadioGroup* Typ;
    QCheckBox *Usredniaj, *WagujCB;
    QGroupBox *MaxGroup, *MaxDhGroup;
    QLineEdit *MaxDHz, *MaxDD, *MaxDh;
    ObservationImport fChosen;
};

}  // namespace fieldor
