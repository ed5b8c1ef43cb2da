#pragma once
#include <QByteArray>
#include <QString>
#include <QStringList>
#include <expected>
#include <functional>
#include <memory>

namespace platform {

struct SerialSettings {
    enum class Parity { None, Odd, Even, Mark, Space };
    enum class StopBits { One, OneAndHalf, Two };
    enum class Line { Off, On, Handshake };

    QString port;
    int baud = 9600;
    Parity parity = Parity::None;
    int dataBits = 8;
    StopBits stopBits = StopBits::One;
    bool xonXoff = false;
    Line dtr = Line::Off, rts = Line::Off;
};

// A line to an instrument. What arrives while the program processes events gathers in `received`, which protocols
// search, take from and clear.
class SerialLink {
public:
    virtual ~SerialLink() = default;

    std::expected<void, QString> Open(const SerialSettings& settings);  // forgets what was received before
    void Close() { OnClose(); }
    // Returns once the line has taken all bytes; false when it broke.
    bool Write(const QByteArray& bytes) { return OnWrite(bytes); }

    struct Signals {
        bool cts = false, dsr = false, carrier = false, ring = false;
    };
    virtual Signals LineSignals() { return {}; }  // that the instrument raises

    QByteArray received;
    std::function<void(qsizetype count)> OnReceived;  // after `count` bytes were added

protected:
    virtual std::expected<void, QString> OnOpen(const SerialSettings& settings) = 0;
    virtual void OnClose() = 0;
    virtual bool OnWrite(const QByteArray& bytes) = 0;
    void Arrived(const QByteArray& bytes);
};

QStringList SerialPorts();  // short names, sorted: COM1, ttyUSB0
std::unique_ptr<SerialLink> NewSerialPort();

// An instrument that plays its part from a script: once it has been sent `expected`, it answers.
class ScriptedLink : public SerialLink {
public:
    struct Step {
        QByteArray expected, answer;  // nothing expected: answers at once
    };
    explicit ScriptedLink(std::vector<Step> steps) : fSteps(std::move(steps)) {}

    SerialSettings settings;     // of the last opening
    QByteArray sent;             // everything written to it
    qsizetype breaksAfter = -1;  // bytes that it takes before the line fails; -1: it holds
    bool isOpen = false;
    Signals raised;

    Signals LineSignals() override { return raised; }

protected:
    std::expected<void, QString> OnOpen(const SerialSettings& asked) override;
    void OnClose() override { isOpen = false; }
    bool OnWrite(const QByteArray& bytes) override;

private:
    void Answer();

    std::vector<Step> fSteps;
    size_t fNext = 0;
    qsizetype fHeard = 0;
    std::shared_ptr<int> fAlive = std::make_shared<int>();
};

}  // namespace platform
