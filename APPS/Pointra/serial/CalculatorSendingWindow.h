#pragma once
#include "APPS/Pointra/serial/ComPort.h"
#include "PLATFORM/ui/Form.h"

class QLabel;
class QProgressBar;

namespace pointra {

// Sends a program image to the calculator once it is shown, and closes by itself.
class TPutCasFrm : public platform::Form {
    Q_OBJECT
public:
    TPutCasFrm(QByteArray image, const QString& port, Link link);

    bool IsSent() const { return fSent; }
    const QString& Failure() const { return fFailure; }  // empty also when the user stopped it

private:
    void Run();
    void Transmit();
    char Exchange(char byte);

    const QByteArray fImage;
    TComPort ComPort1;
    QProgressBar* const ProgressBar1;
    QLabel* const Label1;
    bool fRunning = false, fCancelled = false, fSent = false;
    QString fFailure;
};

// True when all was sent. A failure of the port is told to the user.
bool TransmitToCalculator(const QByteArray& image, const QString& port, Link link);

}  // namespace pointra
