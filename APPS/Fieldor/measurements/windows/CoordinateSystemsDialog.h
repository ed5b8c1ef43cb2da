#pragma once
#include "APPS/Fieldor/measurements/SystemChange.h"
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;

namespace fieldor {

class Session;

// "Parametry transformacji układów": from which coordinate system to which, and how.
class TDlgUklady : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgUklady(Session& session);
    std::optional<SystemChange> Ask(const SystemChange& now);  // nothing: cancelled

private:
    void U1Change();
    void ProposeHeights();
    void SBZamienClick();
    void Show(const SystemChange& change);
    SystemChange Chosen() const;
    bool MayAccept();

    Session& fSession;
    QComboBox *U1, *U2, *Strefa65Src, *Strefa65Dst, *Osiowy, *Osiowy2000, *TypKata;
    QWidget *Strefa65Box, *Osiowy42Box, *Osiowy2000Box, *KatyBox;
    QLabel *fFromZone, *fToZone;
    QCheckBox *DontChangeH, *AddDH;
    QLineEdit* dH;
    SystemChange fShown;
    bool fHasSetHeights = false;  // the user, since then
};

}  // namespace fieldor
