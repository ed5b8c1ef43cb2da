#include "COMMON/CAD/bridge/windows/SmallWindows.h"

#include <QApplication>
#include <QFileInfo>
#include <QPushButton>
#include <QTimer>
#include <QWindow>

#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/bridge/Waiting.h"
#include "COMMON/Misc/controls/UrlLabel.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/settings/windows/FormTranslation.h"
#include "PLATFORM/automation/Automation.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/HostWindows.h"
#include "PLATFORM/system/Prompts.h"

namespace cad {
namespace {

using platform::HostWindows, platform::ModalResult;

QString ProgramTitle() { return QApplication::applicationDisplayName(); }

QString WhyNoHost() {
    if (const QString link = platform::Automation::The().BrokenLink(); !link.isEmpty())
        return BridgeMessage("TandemBrokenLink",
                             "Program %s nie łączy się z programami CAD systemu Windows, bo nie uruchamia się "
                             "plik#13%s.#13#13Sprawdź, czy ten plik istnieje i czy z terminala Linuksa uruchamiają się "
                             "inne programy Windows, np. notepad.exe.",
                             {ProgramTitle(), link});
    for (const HostWindows::Window& window : HostWindows::The().TopWindows())
        if (window.outOfReach && (window.program.contains("CAD", Qt::CaseInsensitive) || window.className == "MstnTop"))
            return BridgeMessage("TandemOtherRights",
                                 "Programy %s i %s mają różne uprawnienia, więc nie mogą się połączyć.#13Uruchom oba "
                                 "zwyczajnie, a nie jako administrator.",
                                 {window.program, ProgramTitle()});
    const QString host = Bridge().CadProductName;
    return BridgeMessage("TandemdetectFrmMsg3",
                         "Program %s w tej chwili nie jest uruchomiony#13lub nie jest otwarty żaden plik rysunkowy "
                         "(projekt).#13Uruchom %s, otwórz plik rysunkowy#13i ponownie uruchom program %s.",
                         {host, host, ProgramTitle()});
}

// The maker's page on a host that is not found. Its address is a setting, for each of two languages.
class SupportLink : public misc::TRUrllabel {
public:
    SupportLink() : TRUrllabel("Pomoc techniczna...") {
        const QString language = QFileInfo(misc::TLanguage::The().LanguageFile).completeBaseName();
        const bool polish = language.isEmpty() || language.compare("Polski", Qt::CaseInsensitive) == 0;
        fSetting = polish ? "CadSupport" : "CadSupportEnglish";
        UrlType = TUrlType::Custom;
        URL = misc::AppIniReadString("Addresses", fSetting);
    }

protected:
    void mouseReleaseEvent(QMouseEvent* event) override {
        if (!URL.isEmpty()) return TRUrllabel::mouseReleaseEvent(event);
        platform::Prompts::The().Tell("Nie podano adresu pomocy technicznej (plik ustawień, sekcja Addresses, klucz " +
                                      fSetting + ").");
    }

private:
    QString fSetting;
};

}  // namespace

BridgeForm::BridgeForm(const QString& name, const QString& caption, Frame frame) {
    setObjectName(name);
    setWindowTitle(caption);
    setWindowFlags(Qt::Dialog | Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowStaysOnTopHint);
    setWindowFlag(Qt::WindowCloseButtonHint, frame == Frame::Closable);
    fColumn->setSizeConstraint(QLayout::SetFixedSize);
    fColumn->setSpacing(10);
}

QLabel* BridgeForm::NewText(const QString& name, const QString& text) {
    auto* label = Named(name, new QLabel(text));
    label->setTextFormat(Qt::PlainText);
    label->setWordWrap(true);
    label->setFixedWidth(label->fontMetrics().averageCharWidth() * 64);
    return label;
}

QPushButton* BridgeForm::NewButton(const QString& name, const QString& caption, ModalResult result) {
    auto* button = Named(name, new QPushButton(caption));
    SetResultOf(button, result);
    return button;
}

void BridgeForm::AddButtonRow(std::initializer_list<QWidget*> buttons) {
    auto* row = new QHBoxLayout;
    for (QWidget* button : buttons) button ? row->addWidget(button) : row->addStretch();
    fColumn->addLayout(row);
}

void BridgeForm::Translate() { misc::Translate(misc::TLanguage::The(), this, objectName()); }

bool BridgeForm::ShowTicking(int milliseconds, const std::function<bool()>& tick) {
    bool ticksEnded = false;
    std::exception_ptr failure;
    QTimer next;
    next.setSingleShot(true);
    connect(&next, &QTimer::timeout, this, [&] {
        try {
            platform::Clock::The().Wait(milliseconds);
            ticksEnded = isVisible() && !tick() && isVisible();
        } catch (...) {  // not through Qt's event loop
            failure = std::current_exception();
        }
        if (!isVisible()) return;
        ticksEnded || failure ? void(Close()) : next.start();
    });
    next.start();
    ShowModal();
    if (failure) std::rethrow_exception(failure);
    return ticksEnded;
}

TWaitFrm::TWaitFrm(const QString& info) : BridgeForm("WaitFrm", "Oczekiwanie...", Frame::Closable) {
    setAttribute(Qt::WA_ShowWithoutActivating);  // the user may be typing in the host
    fColumn->addWidget(fInfo);
    AddButtonRow({nullptr, NewButton("BitBtn1", "Przerwij", ModalResult::Cancel), nullptr});
    Translate();
    if (!info.isEmpty()) fInfo->setText(info);
}

void TWaitFrm::ShowTimeIsUp(const QString& timeoutText) {
    setWindowTitle(ProgramTitle());
    const QString advice = BridgeMessage(
        "WaitFrmMsg1", "Limit czasu został przekroczony, możesz przerwać tę operację, jeśli nie można jej wykonać.");
    fInfo->setText(timeoutText.isEmpty() ? fInfo->text() + u' ' + advice : timeoutText);
}

int TWaitFrm::Await(const std::function<int()>& arrived) {
    int result = 0;
    return ShowTicking(200, [&] { return (result = arrived()) == 0; }) ? result : 0;
}

TTandemrunerrFrm::TTandemrunerrFrm() : BridgeForm("TandemrunerrFrm", {}, Frame::Closable) {
    QLabel* message = NewText("Label1", {});
    QPushButton* quit = NewButton("BitBtn1", {}, ModalResult::Cancel);
    QPushButton* settings = NewButton("BitBtn2", {}, ModalResult::Ok);
    fColumn->addWidget(message);
    AddButtonRow({Named("UrllabelSupport", new SupportLink), nullptr, quit, settings});
    Translate();

    setWindowTitle(ProgramTitle());
    message->setText(WhyNoHost());
    quit->setText(BridgeMessage("Quit", "Zakończ"));
    settings->setText(BridgeMessage("Tandemcadsetup", "Ustawienia CAD..."));
    quit->setFocus();
}

TTandemdetectFrm::TTandemdetectFrm() : BridgeForm("TandemdetectFrm", {}, Frame::Bare) {
    fProgress->setTextVisible(false);
    fProgress->setValue(0);
    fColumn->addWidget(fLabel);
    fColumn->addWidget(fProgress);
    fColumn->addWidget(NewButton("BitBtn1", "Przerwij, samodzielnie wybiorę platformę CAD...", ModalResult::Cancel));
    Translate();
    setWindowTitle(ProgramTitle());
    fLabel->setText(BridgeMessage("TandemdetectFrmMsg1", "Wykrywanie platformy CAD..."));
}

// The choice waits until the window has closed, since the button may be pressed in the middle of a try.
void TTandemdetectFrm::Run(Detection& detection) {
    detection.OnTrying = [this](const QString& text) {
        fLabel->setText(text);
        repaint();
    };
    const auto tick = [&] {
        fProgress->setValue(detection.Progress());
        return detection.Tick();
    };
    if (ShowTicking(Detection::kTickMs, tick)) return;
    ChangeBridge().CadType = kCadNone;
    ShowPlatformSelectDialog();
}

// Nothing ticks meanwhile, since whoever pauses runs inside a tick.
void TTandemdetectFrm::SetPaused(bool paused) {
    if (QWindow* window = windowHandle()) window->setFlag(Qt::WindowStaysOnTopHint, !paused);
}

TTandemselectFrm::TTandemselectFrm() : BridgeForm("TandemselectFrm", "Wybierz platformę CAD", Frame::Bare) {
    QPushButton* ok = NewButton("BitBtn1", "OK", ModalResult::Ok);
    QPushButton* cancel = NewButton("BitBtn2", {}, ModalResult::Cancel);
    fColumn->addWidget(fList);
    AddButtonRow({nullptr, ok, cancel});
    Translate();
    cancel->setText(BridgeMessage("Cancel", "Anuluj"));

    for (const TCadPlatformCode code : fPlatforms) fList->addItem(PlatformCodeToLongName(code));
    fList->setMinimumWidth(fList->sizeHintForColumn(0) + 40);
    fList->setFocus();
    ok->setEnabled(false);
    connect(fList, &QListWidget::itemSelectionChanged, ok,
            [this, ok] { ok->setEnabled(!fList->selectedItems().isEmpty()); });
    connect(fList, &QListWidget::itemDoubleClicked, this, &TTandemselectFrm::Choose);
    OnClose = [this] {
        if (Result() == ModalResult::Ok) Choose();
    };
}

void TTandemselectFrm::Choose() const {
    for (const QListWidgetItem* item : fList->selectedItems()) ChoosePlatform(fPlatforms[fList->row(item)]);
}

}  // namespace cad
