#include "APPS/Fieldor/exchange/recorder/windows/RecorderWindow.h"

#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QScopeGuard>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/FileDialogs.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/CalcForm.h"
#include "APPS/Fieldor/exchange/points/windows/PointFileSteps.h"
#include "APPS/Fieldor/exchange/recorder/upload/Uploads.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Look.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

using platform::SerialSettings;

namespace {

constexpr int kPortNameSize = 10;

QComboBox* MakeList(const char* name, const QStringList& items) {
    auto* list = new QComboBox;
    list->setObjectName(QString::fromLatin1(name));
    list->addItems(items);
    return list;
}

QPushButton* MakeButton(const char* name, const char* caption, std::function<void()> command) {
    auto* button = new QPushButton(QString::fromUtf8(caption));
    button->setObjectName(QString::fromLatin1(name));
    platform::OnClick(button, std::move(command));
    return button;
}

// What an earlier transfer brought stays, under a free name.
void SaveFormerFile(const QString& file) {
    if (!QFile::exists(file)) return;
    const QString stem = file.left(file.lastIndexOf(u'.') + 1);
    int number = 0;
    const auto name = [&] { return stem + QStringLiteral("%1").arg(number, 4, 10, QLatin1Char('0')); };
    while (QFile::exists(name())) ++number;
    QFile former(file);
    if (!former.rename(name())) throw FileError(former);
}

}  // namespace

TDlgComm::TDlgComm(Session& session) : fSession(session), fControls(new QWidget) {
    setObjectName(QStringLiteral("DlgComm"));
    setWindowTitle(QStringLiteral("Komunikacja z rejestratorem"));
    auto* all = new QVBoxLayout(this);
    all->addWidget(fControls);
    auto* controls = new QVBoxLayout(fControls);
    controls->setContentsMargins({});
    MakeSettings(*controls);
    MakeCommands(*controls);

    auto* end = new QHBoxLayout;
    all->addLayout(end);
    Panel = new QLabel;
    Panel->setObjectName(QStringLiteral("Panel"));
    Panel->setFrameStyle(QFrame::Panel | QFrame::Sunken);
    end->addWidget(Panel, 1);
    CancelBtn = new QPushButton(QStringLiteral("&Przerwij"));
    CancelBtn->setObjectName(QStringLiteral("CancelBtn"));
    // Not as a command: one is running.
    connect(CancelBtn, &QPushButton::clicked, this, [this] {
        if (fTransfer) fTransfer->Cancel();
    });
    end->addWidget(CancelBtn);
    auto* close = new QPushButton(QStringLiteral("&Zamknij"));
    close->setObjectName(QStringLiteral("CloseBtn"));
    SetResultOf(close, platform::ModalResult::Cancel);
    end->addWidget(close);
    SetBusy(nullptr);

    InitCalcForm(session, *this);
    platform::RememberPlacement(*this, objectName());
    OnShow = [this] {
        if (!fKeepsSettings) ShowOptions();
    };
    OnCloseQuery = [this] {
        if (fTransfer) return false;
        KeepOptions();
        return true;
    };
}

void TDlgComm::MakeSettings(QBoxLayout& to) {
    QStringList names;
    for (const InstrumentRecord& one : Instruments()) names << QString::fromUtf8(one.Name);
    Rejestrator = MakeList("Rejestrator", names);
    Rejestrator->setMaxVisibleItems(25);
    auto* label = new QLabel(QStringLiteral("Wybierz rejestrator (program rejestrujący):"));
    label->setBuddy(Rejestrator);
    to.addWidget(label);
    auto* row = new QHBoxLayout;
    to.addLayout(row);
    row->addWidget(Rejestrator, 1);
    row->addWidget(new platform::SpeedButton(QStringLiteral("PrevSB"), QStringLiteral("↔"),
                                             QStringLiteral("Poprzednio wybrany rejestrator"),
                                             [this] { SwitchBack(); }));
    connect(Rejestrator, &QComboBox::activated, this, &TDlgComm::RejestratorChange);

    const QStringList lines{QStringLiteral("Wyłącz"), QStringLiteral("Włącz"), QStringLiteral("Handshake")};
    const QString none = QStringLiteral("(Brak)");
    QStringList speeds;
    for (int baud : {110, 300, 600, 1200, 2400, 4800, 9600, 14400, 19200, 38400, 56000, 57600, 115200, 128000})
        speeds << QString::number(baud);
    cboPort = MakeList("cboPort", {});
    cboBaud = MakeList("cboBaud", speeds);
    cboParity = MakeList("cboParity", {none, "Odd", "Even", "Mark", "Space"});
    cboData = MakeList("cboData", {"4", "5", "6", "7", "8"});
    cboStop = MakeList("cboStop", {"1", "1.5", "2"});
    cboFlow = MakeList("cboFlow", {none, "RTS/CTS", "XON/XOFF"});
    cboDTR = MakeList("cboDTR", lines);
    cboRTS = MakeList("cboRTS", lines);
    AdvancedCB = new QCheckBox(QStringLiteral("Więcej:"));
    AdvancedCB->setObjectName(QStringLiteral("AdvancedCB"));
    auto* more = new QWidget;
    auto* moreRows = new platform::FieldRows(more);
    moreRows->setContentsMargins({});
    moreRows->Row({{QStringLiteral("DTR:"), cboDTR}, {QStringLiteral("RTS:"), cboRTS}});
    platform::AddGroup(to, QStringLiteral("Parametry transmisji"))
        .Row({{QStringLiteral("Port COM:"), cboPort}, {QStringLiteral("Szybkość:"), cboBaud}})
        .Row({{QStringLiteral("Parzystość:"), cboParity}, {QStringLiteral("Bity danych:"), cboData}})
        .Row({{QStringLiteral("Bity stopu:"), cboStop}, {QStringLiteral("Sterowanie:"), cboFlow}})
        .Wide(AdvancedCB)
        .Wide(more);
    more->hide();
    connect(AdvancedCB, &QCheckBox::toggled, more, &QWidget::setVisible);
}

void TDlgComm::MakeCommands(QBoxLayout& to) {
    RBTypDanych = new platform::RadioGroup(QStringLiteral("Typ danych"),
                                           {QStringLiteral("Obserwacje"), QStringLiteral("Współrzędne")}, 2);
    RBTypDanych->setObjectName(QStringLiteral("RBTypDanych"));
    RBTypDanych->SetItemIndex(0);
    platform::AddGroup(to, QStringLiteral("Import"))
        .Wide(RBTypDanych)
        .Wide(MakeButton("ImportInstrBtn", "Transmisja z instrumentu", [this] { ImportFromInstrument(); }))
        .Wide(MakeButton("ImportPlikBtn", "Odczyt z dysku (z pliku)", [this] { ImportFromFile(); }));
    platform::AddGroup(to, QStringLiteral("Eksport")).Wide(MakeButton("ExpPktBtn", "Eksport punktów", [this] {
        Export();
    }));
}

void TDlgComm::ShowOptions() {
    const TSetup& setup = fSession.Setup();
    fHasSettings = true;
    Rejestrator->setCurrentIndex(setup.rejestratorIndex);
    if (Rejestrator->currentIndex() < 0) Rejestrator->setCurrentIndex(0);
    fOldRejestratorIndex = setup.rejestratorIndex2;
    SetInstrumentDefaults();
    FillPorts();
}

void TDlgComm::FillPorts() {
    const TSetup& setup = fSession.Setup();
    cboPort->clear();
    cboPort->addItems(platform::SerialPorts());
    const int named = setup.comPortName.isEmpty() ? -1 : cboPort->findText(setup.comPortName);
    const int index = named >= 0 ? named : std::max(setup.comPort, 1);
    cboPort->setCurrentIndex(index < cboPort->count() ? index : 0);
}

void TDlgComm::KeepOptions() {
    TSetup& setup = fSession.Setup();
    if (cboPort->currentIndex() >= 0) {
        setup.comPort = cboPort->currentIndex();
        setup.comPortName = cboPort->currentText().left(kPortNameSize);
    }
    setup.rejestratorIndex = Rejestrator->currentIndex();
    setup.rejestratorIndex2 = fOldRejestratorIndex;
}

const InstrumentRecord& TDlgComm::Instrument() const { return Instruments()[Rejestrator->currentIndex()]; }

DataKind TDlgComm::Kind() const {
    return RBTypDanych->ItemIndex() == 1 ? DataKind::Coordinates : DataKind::Observations;
}

void TDlgComm::RejestratorChange() {
    fOldRejestratorIndex = std::exchange(fSession.Setup().rejestratorIndex, Rejestrator->currentIndex());
    SetInstrumentDefaults();
}

void TDlgComm::SwitchBack() {
    Rejestrator->setCurrentIndex(fOldRejestratorIndex);
    RejestratorChange();
}

void TDlgComm::SetInstrumentDefaults() {
    const SerialSettings settings = Instrument().Settings();
    cboBaud->setCurrentText(QString::number(settings.baud));
    cboParity->setCurrentIndex(int(settings.parity));
    cboData->setCurrentText(QString::number(settings.dataBits));
    cboStop->setCurrentIndex(int(settings.stopBits));
    cboFlow->setCurrentIndex(settings.xonXoff ? 2 : 0);
}

SerialSettings TDlgComm::ChosenSettings() const {
    return {.port = cboPort->currentText(),
            .baud = cboBaud->currentText().toInt(),
            .parity = SerialSettings::Parity(cboParity->currentIndex()),
            .dataBits = std::max(cboData->currentText().toInt(), 5),
            .stopBits = SerialSettings::StopBits(cboStop->currentIndex()),
            .xonXoff = cboFlow->currentIndex() == 2,
            .dtr = SerialSettings::Line(cboDTR->currentIndex()),
            .rts = SerialSettings::Line(cboRTS->currentIndex())};
}

void TDlgComm::SetBusy(Transfer* transfer) {
    fTransfer = transfer;
    fControls->setEnabled(!transfer);
    CancelBtn->setEnabled(transfer);
}

void TDlgComm::Status(const QString& text) { Panel->setText(text); }

void TDlgComm::ImportFromInstrument() {
    const QString file = fSession.Job().FileToWrite(QStringLiteral("~trans.odb"));
    if (ReceiveInto(file)) Read(file);
}

bool TDlgComm::ReceiveInto(const QString& file) {
    const ReceiveRoutine routine = FindReceiveRoutine(Instrument().ReceiveRoutine);
    if (!routine) {
        fSession.Mesg().error(QStringLiteral("Dla tego instrumentu nie ma funkcji transmisji"));
        return false;
    }
    SaveFormerFile(file);
    Transfer transfer(*MSComm, {ChosenSettings(), file, Kind()}, fSession.Mesg());
    transfer.OnStatus = [this](const QString& text) { Status(text); };
    Status(QStringLiteral("Uruchom transmisję w instrumencie"));
    qint64 bytes = 0;
    MSComm->OnReceived = [&](qsizetype count) {
        bytes += count;
        Status(QStringLiteral("Odebrano %1 znaków").arg(bytes));
    };
    SetBusy(&transfer);
    const auto end = qScopeGuard([this] {
        SetBusy(nullptr);
        MSComm->OnReceived = {};
        Status({});
    });
    return Receive(transfer, routine);
}

void TDlgComm::ImportFromFile() {
    platform::Prompts::FileQuestion question{.title = QStringLiteral("Otwórz"),
                                             .filter = QStringLiteral("Wszystkie pliki (*)")};
    if (const auto file = AskFileToOpen(fSession, question)) Read(*file);
}

void TDlgComm::Read(const QString& file) {
    const MessageMode batch(fSession.Mesg(), TMsgType::mtWsad);
    const platform::BusyCursor busy;
    ReadInstrumentFile(fSession, Instrument(), Kind(), file);
}

void TDlgComm::Export() {
    const UploadFormat* format = FindUploadFormat(Instrument().UploadWriter);
    if (!format) return fSession.Mesg().error(QStringLiteral("Dla tego instrumentu nie ma funkcji eksportu"));
    const auto file = format->write ? WriteUploadFile(fSession, *format, fSession.The<TDlgListPkt>().ChoosePlaced())
                                    : AskFileToOpen(fSession);
    if (file && format->send) Send(format->send, *file);
}

void TDlgComm::Send(SendRoutine routine, const QString& file) {
    const QByteArray content = ReadWholeFile(file);
    Transfer transfer(*MSComm, {.settings = ChosenSettings(), .file = {}}, fSession.Mesg());
    transfer.OnStatus = [this](const QString& text) { Status(text); };
    Status(QStringLiteral("Export..."));
    SetBusy(&transfer);
    const auto end = qScopeGuard([this] {
        SetBusy(nullptr);
        Status({});
    });
    routine(transfer, content);
}

void TDlgComm::ExportGeneric(const QString& file) {
    if (!fHasSettings) ShowOptions();
    fKeepsSettings = true;
    const auto end = qScopeGuard([this, modality = windowModality()] {
        hide();
        setWindowModality(modality);
        fKeepsSettings = false;
    });
    setWindowModality(Qt::ApplicationModal);
    show();
    Send(fieldor::ExportGeneric, file);
}

namespace {

using Call = KnownRoutine::Call;
const KnownRoutine kKnown[] = {
    {"TDlgComm", [](const Call& call) { call.session.The<TDlgComm>().ShowModal(); }},
    // The text of a file for the instrument.
    {"ExportGeneric",
     [](const Call& call) {
         const QString file = UploadFileOf(call.session);
         OrTell(platform::WriteTextFile(file, call.arguments.value(0)));
         call.session.The<TDlgComm>().ExportGeneric(file);
     }},
};

}  // namespace

}  // namespace fieldor
