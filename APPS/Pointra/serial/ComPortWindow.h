#pragma once
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QComboBox;
class QGroupBox;

namespace pointra {

class TComPort;

// The settings of a serial port.
class TCommFrm : public platform::Form {
    Q_OBJECT
public:
    explicit TCommFrm(const TComPort& port);
    void Store(TComPort& port) const;

private:
    QGroupBox* CommonSettings(const TComPort& port);
    QGroupBox* FlowControl(const TComPort& port);
    QLayout* Presets();

    QComboBox *fPort, *fBaudRate, *fStopBits, *fDataBits, *fParity, *fRts, *fDtr;
    QCheckBox *fCts, *fDsr, *fXonOut, *fXonIn;
};

}  // namespace pointra
