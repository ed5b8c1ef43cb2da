#include <QDeadlineTimer>
#include <QSerialPort>
#include <QSerialPortInfo>
#include <QThread>
#include <algorithm>
#ifdef Q_OS_UNIX
#include <sys/ioctl.h>
#include <termios.h>
#endif

#include "PLATFORM/system/SerialLink.h"

namespace platform {
namespace {

constexpr int kLongestSilence = 10'000;  // an instrument that has sent XOFF may stay busy for some seconds

QSerialPort::Parity ParityOf(SerialSettings::Parity parity) {
    using enum SerialSettings::Parity;
    switch (parity) {
        case Odd:
            return QSerialPort::OddParity;
        case Even:
            return QSerialPort::EvenParity;
        case Mark:
            return QSerialPort::MarkParity;
        case Space:
            return QSerialPort::SpaceParity;
        default:
            return QSerialPort::NoParity;
    }
}

QSerialPort::StopBits StopBitsOf(SerialSettings::StopBits bits) {
    using enum SerialSettings::StopBits;
    return bits == Two ? QSerialPort::TwoStop : bits == OneAndHalf ? QSerialPort::OneAndHalfStop : QSerialPort::OneStop;
}

class SerialPort : public SerialLink {
public:
    SerialPort() {
        QObject::connect(&fPort, &QSerialPort::readyRead, &fPort, [this] { Arrived(fPort.readAll()); });
    }

    Signals LineSignals() override {
        const QSerialPort::PinoutSignals pins = fPort.isOpen() ? fPort.pinoutSignals() : QSerialPort::NoSignal;
        return {pins.testFlag(QSerialPort::ClearToSendSignal), pins.testFlag(QSerialPort::DataSetReadySignal),
                pins.testFlag(QSerialPort::DataCarrierDetectSignal), pins.testFlag(QSerialPort::RingIndicatorSignal)};
    }

protected:
    std::expected<void, QString> OnOpen(const SerialSettings& settings) override {
        using enum SerialSettings::Line;
        fPort.close();
        fPort.setPortName(settings.port);
        const bool hardware = settings.rts == Handshake || settings.dtr == Handshake;
        const auto flow = settings.xonXoff ? QSerialPort::SoftwareControl
                          : hardware       ? QSerialPort::HardwareControl
                                           : QSerialPort::NoFlowControl;
        const bool ready = fPort.open(QIODevice::ReadWrite) && fPort.setBaudRate(settings.baud) &&
                           fPort.setParity(ParityOf(settings.parity)) &&
                           fPort.setDataBits(QSerialPort::DataBits(settings.dataBits)) &&
                           fPort.setStopBits(StopBitsOf(settings.stopBits)) && fPort.setFlowControl(flow);
        if (!ready) {
            const QString why = fPort.errorString();
            fPort.close();
            return std::unexpected(why);
        }
        fPort.setDataTerminalReady(settings.dtr != Off);
        if (flow != QSerialPort::HardwareControl) fPort.setRequestToSend(settings.rts != Off);
        return {};
    }

    // Closing gives the port its former speed, at which what still waits would arrive as noise.
    void OnClose() override {
#ifdef Q_OS_UNIX
        int waiting = 0;
        const auto isWaiting = [&] { return ioctl(fPort.handle(), TIOCOUTQ, &waiting) == 0 && waiting > 0; };
        for (const QDeadlineTimer limit(kLongestSilence); isWaiting() && !limit.hasExpired();) QThread::msleep(10);
        if (waiting == 0) tcdrain(fPort.handle());  // the last ones stand in the port itself
#endif
        fPort.close();
    }

    bool OnWrite(const QByteArray& bytes) override {
        if (fPort.write(bytes) != bytes.size()) return false;
        while (fPort.bytesToWrite() > 0)
            if (!fPort.waitForBytesWritten(kLongestSilence)) return false;
        return true;
    }

private:
    QSerialPort fPort;
};

}  // namespace

QStringList SerialPorts() {
    QStringList names;
    for (const QSerialPortInfo& port : QSerialPortInfo::availablePorts()) names += port.portName();
    names.sort();
    return names;
}

std::unique_ptr<SerialLink> NewSerialPort() { return std::make_unique<SerialPort>(); }

}  // namespace platform
