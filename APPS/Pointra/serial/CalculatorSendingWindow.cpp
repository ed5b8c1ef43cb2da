#include "APPS/Pointra/serial/CalculatorSendingWindow.h"

#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace pointra {
namespace {

constexpr char kSyn = 0x16, kDc3 = 0x13;
constexpr int kByteMilliseconds = 40, kLingerMilliseconds = 2000;

}  // namespace

TPutCasFrm::TPutCasFrm(QByteArray image, const QString& port, Link link)
    : fImage(std::move(image)), ComPort1(std::move(link)), ProgressBar1(new QProgressBar), Label1(new QLabel) {
    ComPort1.Device = port;
    ComPort1.Parity = prEven;
    ComPort1.StopBits = sbTwoStopBits;
    ComPort1.FlowControl.ControlDtr = dtrEnable;

    setWindowTitle(u"Wysyłanie..."_s);
    setMinimumWidth(340);
    ProgressBar1->setRange(0, int(fImage.size()));
    ProgressBar1->setValue(0);
    Label1->setObjectName(u"Label1"_s);
    Label1->setAlignment(Qt::AlignCenter);
    auto* stop = new QPushButton(u"Przerwij"_s);
    stop->setObjectName(u"BitBtn2"_s);
    stop->setShortcut(Qt::Key_Escape);
    platform::OnClick(stop, [this] { fCancelled = true; });
    auto* column = new QVBoxLayout(this);
    column->addWidget(ProgressBar1);
    column->addWidget(Label1);
    column->addWidget(stop, 0, Qt::AlignHCenter);

    OnShow = [this] { QTimer::singleShot(0, this, [this] { Run(); }); };
    OnCloseQuery = [this] {
        fCancelled = true;
        return !fRunning;
    };
}

void TPutCasFrm::Run() {
    fRunning = true;
    try {
        Transmit();
    } catch (const EComPort& error) {
        fFailure = QString::fromUtf8(error.what());
    }
    if (fSent) platform::Clock::The().Wait(kLingerMilliseconds);
    ComPort1.Close();
    fRunning = false;
    Close();
}

void TPutCasFrm::Transmit() {
    ComPort1.Open();
    ComPort1.PurgeIn();
    ComPort1.PurgeOut();
    while (!fCancelled && Exchange(kSyn) != kDc3) continue;
    for (int i = 0; i < fImage.size(); ++i) {
        if (fCancelled) return;
        Label1->setText(u"%1 / %2"_s.arg(i + 1).arg(fImage.size()));
        if (i % 10 == 0) ProgressBar1->setValue(i);
        Exchange(fImage[i]);
    }
    fSent = !fCancelled;
    ProgressBar1->setValue(ProgressBar1->maximum());
}

// The calculator's answer, or 0.
char TPutCasFrm::Exchange(char byte) {
    ComPort1.Write(&byte, 1, true);
    platform::Clock::The().Wait(kByteMilliseconds);
    char answer = 0;
    ComPort1.Read(&answer, 1, true);
    return answer;
}

bool TransmitToCalculator(const QByteArray& image, const QString& port, Link link) {
    TPutCasFrm window(image, port, std::move(link));
    window.ShowModal();
    if (!window.Failure().isEmpty())
        platform::Prompts::The().Tell(u"Transmisja nie powiodła się.\n"_s + window.Failure(),
                                      platform::Prompts::Icon::Error);
    return window.IsSent();
}

}  // namespace pointra
