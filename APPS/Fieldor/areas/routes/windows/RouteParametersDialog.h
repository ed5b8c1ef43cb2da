#pragma once
#include <QCheckBox>
#include <QLineEdit>

#include "APPS/Fieldor/areas/routes/RouteAxis.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

class Session;

// How a whole route is staked out.
struct Staking {
    PicketSteps steps;
    bool numberedByChainage = false, centimetres = false;
    QString firstNumber;
};

// "Parametry trasy". One for the run, session.The<TDlgTrasa>(): it offers the former choice again.
class TDlgTrasa : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgTrasa(Session& session);
    // `formerNumber`: of the first picket, if there are some. Nothing: cancelled.
    std::optional<Staking> Ask(double start, const QString& formerNumber);

private:
    double NumberIn(QLineEdit& edit);
    double StepIn(QLineEdit& edit);
    void TakeChoice();

    Session& fSession;
    QLineEdit *Km, *KrokP, *KrokL, *NrPocz;
    platform::RadioGroup* Numeracja;
    QCheckBox *DoCm, *DodajPKGL, *DodajHektom;
    Staking fChosen;
};

}  // namespace fieldor
