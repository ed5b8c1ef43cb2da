#pragma once
#include "APPS/Fieldor/core/points/Points.h"
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QLabel;

namespace fieldor {

class Session;

// "Kolizja numeracji punktów": what becomes of a point whose number the job already has.
class TDlgKolizja : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgKolizja(Session& session);

    // The whole question. Throws Abort on "Przerwij", Esc too.
    CollisionAnswer Ask(const Punkt& old, const Punkt& now);

    void setpkt(const Punkt& o, const Punkt& n);
    bool getnewpkt(Punkt& n) const;
    void calcDx();

private:
    enum Rule { SaveNew, KeepOld, Average, NewNumber, AutoNumber };  // the values of the option
    void Choose(Rule rule);
    bool Settle(Rule rule);
    bool AskNumber();
    void Compose();
    void ApplyToAll(const Punkt& now);

    Session& fSession;
    Punkt pktold, pktnew;
    bool insert = false;
    Rule fRule = NewNumber;  // chosen last
    QLabel *Nr, *dx, *dy, *dh, *Warn;
    QCheckBox* All;
};

}  // namespace fieldor
