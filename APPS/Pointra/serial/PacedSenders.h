#pragma once
#include "APPS/Pointra/serial/ComPort.h"
#include "APPS/Pointra/serial/RowsToSend.h"
#include "PLATFORM/ui/Form.h"

class QFormLayout;
class QGroupBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QSpinBox;

namespace pointra {

// Sends one point at each tick of a pace that the user chooses, at 9600 baud, 8N1. Its one button starts, stops and
// closes. After a write has failed the transfer can be started again, from the first point.
class TPacedSenderFrm : public platform::Form {
    Q_OBJECT
protected:
    struct Protocol {
        QString Title;
        int Latency;
        QString AwaitedSignal;  // what the user is told while a first byte is awaited; empty: none is
        QString PortBusy, PortStillBusy;
    };
    struct Record {
        QString Sent, Shown;
    };
    TPacedSenderFrm(const Protocol& protocol, std::vector<RowToSend> rows, Link link);
    ~TPacedSenderFrm() override;

    virtual QString StartLine() const = 0;
    virtual Record PointRecord(const RowToSend& row) const = 0;
    virtual QString EndMark() const = 0;

    QFormLayout* fSettings;

private:
    enum class State { Finished = -2, Idle = -1, Opened = 0, Sending = 1 };
    void Enter(State state, const QString& status);
    void btnStopClick();
    void Start();
    void BeginStream();
    void Timer1Timer();
    bool Send(const QString& text);

    const Protocol fProtocol;
    const std::vector<RowToSend> fRows;
    const Link fLink;
    State lp = State::Idle;
    int trerrcount = 0;
    size_t fNext = 0;
    QGroupBox* GroupBoxSetup;
    QComboBox* ComboBox1;
    QSpinBox* SpinEdit1;
    QLabel* Label1;
    QPushButton* btnStop;
    QTimer Timer1;
};

// To the field program Pavex on a hand-held.
class TPvxxyoutFrm : public TPacedSenderFrm {
    Q_OBJECT
public:
    explicit TPvxxyoutFrm(std::vector<RowToSend> rows, Link link = platform::NewSerialPort());

private:
    QString StartLine() const override;
    Record PointRecord(const RowToSend& row) const override;
    QString EndMark() const override;
};

// To a Geodimeter total station, as an area.
class TGeodimxyoutFrm : public TPacedSenderFrm {
    Q_OBJECT
public:
    explicit TGeodimxyoutFrm(std::vector<RowToSend> rows, Link link = platform::NewSerialPort());

private:
    QString StartLine() const override;
    Record PointRecord(const RowToSend& row) const override;
    QString EndMark() const override;

    QLineEdit* Edit1;
};

}  // namespace pointra
