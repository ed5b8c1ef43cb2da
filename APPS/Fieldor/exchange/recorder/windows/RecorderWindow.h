#pragma once
#include "APPS/Fieldor/exchange/recorder/serial/Sending.h"
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QComboBox;
class QLabel;
class QPushButton;

namespace platform {
class RadioGroup;
}

namespace fieldor {

// "Komunikacja z rejestratorem": measurements and points from an instrument or its file, points to an instrument.
class TDlgComm : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgComm(Session& session);

    std::unique_ptr<platform::SerialLink> MSComm = platform::NewSerialPort();  // tests put in their own

    // For other windows: sends their file with the settings that were chosen last. This window is shown meanwhile, so
    // that the transfer can be broken off.
    void ExportGeneric(const QString& file);

private:
    void MakeSettings(QBoxLayout& to);
    void MakeCommands(QBoxLayout& to);
    void ShowOptions();
    void KeepOptions();
    void FillPorts();

    const InstrumentRecord& Instrument() const;
    DataKind Kind() const;
    void RejestratorChange();
    void SwitchBack();
    void SetInstrumentDefaults();
    platform::SerialSettings ChosenSettings() const;

    void ImportFromInstrument();
    void ImportFromFile();
    void Export();
    void Send(SendRoutine routine, const QString& file);
    void Read(const QString& file);
    bool ReceiveInto(const QString& file);
    void SetBusy(Transfer* transfer);
    void Status(const QString& text);

    Session& fSession;
    Transfer* fTransfer = nullptr;  // the running one
    bool fHasSettings = false, fKeepsSettings = false;
    int fOldRejestratorIndex = 0;
    QComboBox *Rejestrator, *cboPort, *cboBaud, *cboParity, *cboData, *cboStop, *cboFlow, *cboDTR, *cboRTS;
    QCheckBox* AdvancedCB;
    platform::RadioGroup* RBTypDanych;
    QPushButton* CancelBtn;
    QLabel* Panel;
    QWidget* fControls;  // all that is locked during a transfer
};

}  // namespace fieldor
