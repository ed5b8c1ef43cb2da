#include "APPS/Pointra/serial/ComPort.h"

#include <QComboBox>

#include "APPS/Pointra/serial/ComPortWindow.h"
#include "PLATFORM/system/Clock.h"

using namespace Qt::StringLiterals;
using platform::SerialSettings;

namespace pointra {
namespace {

constexpr int kWatchMilliseconds = 20;
constexpr const char *kNoStatus = "Unable to read com status: ", *kFailed = "Operation failed: ",
                     *kNoPurge = "Unable to purge com: ";

// A total of 0 sets no limit.
int TimeLimit(qint64 total) {
    constexpr int kEndless = std::numeric_limits<int>::max();
    return total == 0 || total > kEndless ? kEndless : int(total);
}

}  // namespace

QString SerialDeviceName(const QString& port) {
    const QString name = port.trimmed();
#ifndef Q_OS_WIN
    if (const int number = name.mid(3).toInt(); number > 0 && name.startsWith(u"COM", Qt::CaseInsensitive))
        return u"ttyS%1"_s.arg(number - 1);
#endif
    return name;
}

QComboBox* NewPortList(const QString& name) {
    const QStringList usual = {u"COM1"_s, u"COM2"_s, u"COM3"_s, u"COM4"_s};
    QStringList others = platform::SerialPorts();
    for (const QString& port : usual) others.removeAll(SerialDeviceName(port));
    auto* list = new QComboBox;
    list->setObjectName(name);
    list->setEditable(true);
    list->addItems(usual + others);
    return list;
}

TComPort::TComPort(Link link) : fLink(std::move(link)) {
    fWatch.callOnTimeout([this] { Dispatch(); });
}

TComPort::~TComPort() { Close(); }

SerialSettings TComPort::Settings() const {
    using Line = SerialSettings::Line;
    const Line rts = FlowControl.ControlRts == rtsToggle ? Line::On : Line(FlowControl.ControlRts);
    return {.port = SerialDeviceName(Device.isEmpty() ? u"COM%1"_s.arg(Port + 1) : Device),
            .baud = kBaudRates[BaudRate],
            .parity = SerialSettings::Parity(Parity),
            .dataBits = fDataBits,
            .stopBits = SerialSettings::StopBits(StopBits),
            .xonXoff = FlowControl.XonXoffOut || FlowControl.XonXoffIn,
            .dtr = Line(FlowControl.ControlDtr),
            .rts = FlowControl.OutCtsFlow ? Line::Handshake : rts};
}

void TComPort::Open() {
    Close();
    if (!fLink->Open(Settings())) throw EComHandle("Unable to open com port: ");
    fLink->OnReceived = [this](qsizetype) { Received(); };
    fInput.clear();
    fOccurred.reset();
    fSignals = fLink->LineSignals();
    if (Events.any()) fWatch.start(kWatchMilliseconds);
    fConnected = true;
    if (OnOpen) OnOpen();
}

void TComPort::Close() {
    if (!std::exchange(fConnected, false)) return;
    AbortAllIO();
    fWatch.stop();
    fLink->OnReceived = {};
    fLink->Close();
    if (OnClose) OnClose();
}

template <class Error>
void TComPort::RequireOpen(const char* text) const {
    if (fConnected) return;
    errno = EBADF;
    throw Error(text);
}

int TComPort::InQue() const {
    RequireOpen<EComStatus>(kNoStatus);
    return int(fInput.size());
}

int TComPort::OutQue() const {
    RequireOpen<EComStatus>(kNoStatus);
    return 0;  // a write returns when the line has taken all
}

bool TComPort::ActiveCTS() const {
    RequireOpen<EComStatus>(kNoStatus);
    return !FlowControl.OutCtsFlow || fLink->LineSignals().cts;
}

bool TComPort::ActiveDSR() const {
    RequireOpen<EComStatus>(kNoStatus);
    return !FlowControl.OutDsrFlow || fLink->LineSignals().dsr;
}

bool TComPort::ActiveRLSD() const {
    RequireOpen<EComStatus>(kNoStatus);
    return true;  // no setting makes it wait for a carrier
}

quint32 TComPort::WriteString(const QByteArray& text, bool waitFor) {
    const int longestHold = TimeLimit(Timeouts.WrTotalTOMultiplier * text.size() + Timeouts.WrTotalTOConstant);
    RequireOpen<EComIO>(kFailed);
    errno = ETIMEDOUT;
    if (!platform::Clock::The().WaitUntil([this] { return ActiveDSR(); }, longestHold) || !fLink->Write(text)) {
        fOccurred.set(evError);
        throw EComIO(kFailed);
    }
    fOccurred.set(evTxEmpty);
    return Finished(text.size(), waitFor);
}

quint32 TComPort::Read(char* buffer, int count, bool waitFor) {
    RequireOpen<EComIO>(kFailed);
    AwaitInput(count);
    const qsizetype taken = std::min<qsizetype>(count, fInput.size());
    std::copy_n(fInput.constData(), taken, buffer);
    fInput.remove(0, taken);
    return Finished(taken, waitFor);
}

quint32 TComPort::ReadString(QByteArray& text, int count, bool waitFor) {
    RequireOpen<EComIO>("Operation aborted: ");
    text.fill('\0', count);
    return Read(text.data(), count, waitFor);
}

// Until all has come, the total time is over, or the pause after a byte is longer than the interval.
void TComPort::AwaitInput(int count) {
    const int total = Timeouts.RdTotalTOMultiplier * count + Timeouts.RdTotalTOConstant;
    if (total == 0 && Timeouts.RdIntervalTO < 0) return;
    platform::Clock& clock = platform::Clock::The();
    qint64 lastArrival = clock.Milliseconds();
    qsizetype seen = 0;
    const auto ended = [&] {
        if (std::exchange(seen, fInput.size()) != fInput.size()) lastArrival = clock.Milliseconds();
        const bool paused =
            seen > 0 && Timeouts.RdIntervalTO != 0 && clock.Milliseconds() - lastArrival > Timeouts.RdIntervalTO;
        return !fConnected || seen >= count || paused;
    };
    clock.WaitUntil(ended, TimeLimit(total));
}

quint32 TComPort::Finished(qsizetype count, bool waitFor) {
    if (!waitFor) fStack.push_back(quint32(count));
    return quint32(count);
}

quint32 TComPort::WaitForLastIO() {
    if (fStack.empty()) return kNothingPending;
    const quint32 count = fStack.back();
    fStack.pop_back();
    return count;
}

void TComPort::PurgeIn() {
    RequireOpen<EComPurge>(kNoPurge);
    fInput.clear();
}

void TComPort::PurgeOut() { RequireOpen<EComPurge>(kNoPurge); }

void TComPort::Received() {
    const QByteArray bytes = std::exchange(fLink->received, {}).replace('\0', "");
    if (bytes.isEmpty()) return;
    fInput += bytes;
    fOccurred.set(evRxChar);
    if (fInput.size() * 5 >= ReadBufSize * 4) fOccurred.set(evRx80Full);
}

void TComPort::Dispatch() {
    const auto now = fLink->LineSignals(), before = std::exchange(fSignals, now);
    fOccurred.set(evRing, now.ring && !before.ring).set(evCTS, now.cts != before.cts);
    fOccurred.set(evDSR, now.dsr != before.dsr).set(evRLSD, now.carrier != before.carrier);
    const TEvents due = std::exchange(fOccurred, {}) & Events;
    if (due[evRxChar] && OnRxChar) OnRxChar(InQue());
    const std::pair<TEvent, const std::function<void()>&> handlers[] = {
        {evTxEmpty, OnTxEmpty}, {evRing, OnRing},   {evCTS, OnCTS},           {evDSR, OnDSR},
        {evRLSD, OnRLSD},       {evError, OnError}, {evRx80Full, OnRx80Full},
    };
    for (const auto& [event, handler] : handlers)
        if (due[event] && handler) handler();
}

bool TComPort::ShowPropForm() {
    TCommFrm form(*this);
    if (form.ShowModal() != platform::ModalResult::Ok) return false;
    form.Store(*this);
    return true;
}

}  // namespace pointra
