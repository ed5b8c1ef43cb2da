#pragma once
#include <QTimer>
#include <bitset>
#include <stdexcept>

#include "PLATFORM/system/SerialLink.h"

class QComboBox;

namespace pointra {

using Link = std::shared_ptr<platform::SerialLink>;

// "COM3" is the third port on every system; another name is that of the system's device.
QString SerialDeviceName(const QString& port);
// An editable list of "COM1" to "COM4" and the machine's other ports.
QComboBox* NewPortList(const QString& name);

enum TBaudRate {
    br110,
    br300,
    br600,
    br1200,
    br2400,
    br4800,
    br9600,
    br14400,
    br19200,
    br38400,
    br56000,
    br57600,
    br115200
};
inline constexpr int kBaudRates[] = {110, 300, 600, 1200, 2400, 4800, 9600, 14400, 19200, 38400, 56000, 57600, 115200};
enum TPortType { COM1, COM2, COM3, COM4, COM30 = 29 };
enum TParity { prNone, prOdd, prEven, prMark, prSpace };
enum TStopBits { sbOneStopBit, sbOne5StopBits, sbTwoStopBits };
enum TDtrFlowControl { dtrDisable, dtrEnable, dtrHandshake };
enum TRtsFlowControl { rtsDisable, rtsEnable, rtsHandshake, rtsToggle };
enum TEvent { evRxChar, evTxEmpty, evRxFlag, evRing, evBreak, evCTS, evDSR, evError, evRLSD, evRx80Full };
using TEvents = std::bitset<evRx80Full + 1>;

// In milliseconds. An interval of -1 without totals: a read takes what has arrived.
struct TComTimeouts {
    int RdIntervalTO = -1, RdTotalTOMultiplier = 0, RdTotalTOConstant = 0;
    int WrTotalTOMultiplier = 100, WrTotalTOConstant = 1000;  // how long a write waits for DSR; both 0: without end
};

struct TFlowControl {
    bool OutCtsFlow = false, OutDsrFlow = false;
    TDtrFlowControl ControlDtr = dtrDisable;
    TRtsFlowControl ControlRts = rtsDisable;
    bool XonXoffOut = false, XonXoffIn = false;
};

// The message ends with the number of the system's last error.
struct EComPort : std::runtime_error {
    explicit EComPort(const char* text) : runtime_error(text + std::to_string(errno)) {}
};
struct EComHandle : EComPort {
    using EComPort::EComPort;
};
struct EComIO : EComPort {
    using EComPort::EComPort;
};
struct EComStatus : EComPort {
    using EComPort::EComPort;
};
struct EComPurge : EComPort {
    using EComPort::EComPort;
};

// One serial port with its settings, which count from the next Open(). It belongs to the thread of the windows, and
// its handlers run while that processes events. Received null bytes are dropped.
class TComPort {
public:
    explicit TComPort(Link link = platform::NewSerialPort());
    TComPort(const TComPort&) = delete;
    ~TComPort();

    TBaudRate BaudRate = br9600;
    TPortType Port = COM1;
    QString Device;  // in place of Port, for one that has no number
    TParity Parity = prNone;
    TStopBits StopBits = sbOneStopBit;
    int DataBits() const { return fDataBits; }
    void SetDataBits(int bits) { fDataBits = std::clamp(bits, 5, 8); }
    TEvents Events = TEvents().set();
    int ReadBufSize = 1024;  // what OnRx80Full measures by; nothing is lost beyond it
    TComTimeouts Timeouts;
    TFlowControl FlowControl;
    bool ShowPropForm();  // true: the user has accepted the settings

    std::function<void(int inQue)> OnRxChar;
    std::function<void()> OnTxEmpty, OnRing, OnCTS, OnDSR, OnRLSD, OnError, OnRx80Full, OnOpen, OnClose;

    void Open();
    void Close();
    bool Connected() const { return fConnected; }

    int InQue() const;
    int OutQue() const;
    // False while the transmission is held for want of that signal.
    bool ActiveCTS() const;
    bool ActiveDSR() const;
    bool ActiveRLSD() const;

    // They give the count of bytes, and have ended when they return. Without `waitFor` that count also stays for
    // WaitForLastIO().
    quint32 Write(const char* buffer, int count, bool waitFor) { return WriteString({buffer, count}, waitFor); }
    quint32 WriteString(const QByteArray& text, bool waitFor);
    quint32 Read(char* buffer, int count, bool waitFor);
    quint32 ReadString(QByteArray& text, int count, bool waitFor);  // the text is `count` long, filled up with nulls
    void PurgeIn();
    void PurgeOut();

    static constexpr quint32 kNothingPending = 0xFFFFFFFE;
    bool PendingIO() const { return !fStack.empty(); }
    quint32 WaitForLastIO();
    void AbortAllIO() { fStack.clear(); }

private:
    platform::SerialSettings Settings() const;
    template <class Error>
    void RequireOpen(const char* text) const;
    quint32 Finished(qsizetype count, bool waitFor);
    void AwaitInput(int count);
    void Received();
    void Dispatch();

    const Link fLink;
    int fDataBits = 8;
    bool fConnected = false;
    std::vector<quint32> fStack;
    QByteArray fInput;
    TEvents fOccurred;
    platform::SerialLink::Signals fSignals;
    QTimer fWatch;
};

}  // namespace pointra
