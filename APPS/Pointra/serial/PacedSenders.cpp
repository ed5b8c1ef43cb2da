#include "APPS/Pointra/serial/PacedSenders.h"

#include "APPS/Pointra/window/Dialog.h"
#include "COMMON/Misc/settings/Language.h"
#include "COMMON/Misc/settings/windows/FormTranslation.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using misc::GetTranslatedMessage;

namespace pointra {
namespace {

const QString kPortBusy = u"Port jest zajęty. Sprawdź ustawienia i spróbuj jeszcze raz"_s;
const QString kPortStillBusy =
    u"Port jest zajęty. Uruchom ponownie program Pointra, sprawdź ustawienia i spróbuj jeszcze raz"_s;

QString Millimetres(const QString& cell, const QString& ifEmpty) {
    return cell.isEmpty() ? ifEmpty : misc::FloatToStrFixedInv(misc::StrToFloatLoose(cell), 3);
}

}  // namespace

TPacedSenderFrm::TPacedSenderFrm(const Protocol& protocol, std::vector<RowToSend> rows, Link link)
    : fProtocol(protocol),
      fRows(std::move(rows)),
      fLink(std::move(link)),
      GroupBoxSetup(Named<QGroupBox>("GroupBoxSetup", u"Ustawienia"_s)),
      ComboBox1(NewPortList(u"ComboBox1"_s)),
      SpinEdit1(Named<QSpinBox>("SpinEdit1")),
      Label1(Named<QLabel>("Label1")),
      btnStop(Named<QPushButton>("btnStop")) {
    setWindowTitle(protocol.Title);
    SpinEdit1->setRange(0, 2000);
    SpinEdit1->setSingleStep(20);
    SpinEdit1->setValue(protocol.Latency);
    Label1->setTextFormat(Qt::PlainText);
    Label1->setWordWrap(true);
    Label1->setFixedSize(360, 3 * fontMetrics().lineSpacing());
    fSettings = new QFormLayout(GroupBoxSetup);
    fSettings->addRow(Named<QLabel>("LabelPort", u"Nazwa portu"_s), ComboBox1);
    fSettings->addRow(Named<QLabel>("LabelLatency", u"Opóźnienie transmisji (ms)"_s), SpinEdit1);
    auto* column = new QVBoxLayout(this);
    column->setSizeConstraint(QLayout::SetFixedSize);
    column->addWidget(GroupBoxSetup);
    column->addWidget(Label1);
    column->addWidget(btnStop, 0, Qt::AlignHCenter);

    platform::OnClick(btnStop, [this] { btnStopClick(); });
    Timer1.setTimerType(Qt::PreciseTimer);
    Timer1.callOnTimeout([this] { Timer1Timer(); });
    fLink->OnReceived = [this](qsizetype) {
        fLink->received.clear();
        if (lp == State::Opened && !fProtocol.AwaitedSignal.isEmpty()) BeginStream();
    };
    btnStop->setMinimumWidth(110);
    Enter(State::Idle, {});
    OnClose = [this] { Enter(State::Idle, {}); };
}

TPacedSenderFrm::~TPacedSenderFrm() {
    fLink->OnReceived = {};
    fLink->Close();
}

void TPacedSenderFrm::Enter(State state, const QString& status) {
    lp = state;
    Label1->setText(status);
    GroupBoxSetup->setEnabled(lp == State::Idle);
    btnStop->setText(lp == State::Idle       ? GetTranslatedMessage(u"msgStart"_s, u"Start"_s)
                     : lp == State::Finished ? GetTranslatedMessage(u"Quit"_s, u"Zamknij"_s)
                                             : GetTranslatedMessage(u"Break"_s, u"Przerwij"_s));
    if (lp == State::Idle || lp == State::Finished) Timer1.stop();
    if (lp == State::Idle) fLink->Close();  // a finished transfer may still have bytes on their way
}

void TPacedSenderFrm::btnStopClick() {
    switch (lp) {
        case State::Idle:
            return Start();
        case State::Opened:
            return Enter(State::Idle, {});
        case State::Sending:
            fNext = fRows.size();
            return;
        case State::Finished:
            Close();
    }
}

void TPacedSenderFrm::Start() {
    using enum platform::SerialSettings::Line;
    if (!fLink->Open({.port = SerialDeviceName(ComboBox1->currentText()), .dtr = On, .rts = On}))
        return ++trerrcount == 1 ? Enter(State::Idle, fProtocol.PortBusy)
                                 : Enter(State::Finished, fProtocol.PortStillBusy);
    fNext = 0;
    Enter(State::Opened, fProtocol.AwaitedSignal);
    if (fProtocol.AwaitedSignal.isEmpty()) Timer1.start(SpinEdit1->value());
}

void TPacedSenderFrm::BeginStream() {
    Enter(State::Sending, {});
    if (Send(StartLine())) Timer1.start(SpinEdit1->value());
}

void TPacedSenderFrm::Timer1Timer() {
    if (lp == State::Opened) return BeginStream();
    if (fNext < fRows.size()) {
        const Record record = PointRecord(fRows[fNext++]);
        if (Send(record.Sent)) Label1->setText(record.Shown);
    } else if (Send(EndMark())) {
        Enter(State::Finished, GetTranslatedMessage(u"msgTransferCompleted"_s, u"Transmisja zakończona"_s));
    }
}

bool TPacedSenderFrm::Send(const QString& text) {
    if (fLink->Write(platform::EncodeReplacing(text))) return true;
    Enter(State::Idle, fProtocol.PortBusy);
    return false;
}

TPvxxyoutFrm::TPvxxyoutFrm(std::vector<RowToSend> rows, Link link)
    : TPacedSenderFrm({u"Transmisja do Pavex (Workabout)"_s, 100,
                       u"Wybierz w Psion'ie opcję PAVEX/Zbiory/PC->WorkAbout"_s, kPortBusy, kPortStillBusy},
                      std::move(rows), std::move(link)) {}

QString TPvxxyoutFrm::StartLine() const { return u"1 1 1 1 1\r"_s; }
QString TPvxxyoutFrm::EndMark() const { return u"\x1B\r"_s; }

TPacedSenderFrm::Record TPvxxyoutFrm::PointRecord(const RowToSend& row) const {
    QStringList fields = {row.Nr, row.Code};
    fields.replaceInStrings(u" "_s, QString());
    for (const QString& cell : {row.X, row.Y, row.H}) fields << Millimetres(cell, u"-99999"_s);
    return {fields.join(u' ') + u'\r', fields.join(u' ')};
}

TGeodimxyoutFrm::TGeodimxyoutFrm(std::vector<RowToSend> rows, Link link)
    : TPacedSenderFrm({u"Transmisja do Geodimetr"_s,
                       200,
                       {},
                       GetTranslatedMessage(u"msgPortBusy1"_s, kPortBusy + u'.'),
                       GetTranslatedMessage(u"msgPortBusy2"_s, kPortStillBusy + u'.')},
                      std::move(rows), std::move(link)),
      Edit1(Named<QLineEdit>("Edit1", u"file"_s)) {
    fSettings->addRow(Named<QLabel>("LabelArea", u"Nazwa zbioru \"area\""_s), Edit1);
    misc::Translate(misc::TLanguage::The(), this, u"GeodimxyoutFrm"_s);
}

QString TGeodimxyoutFrm::StartLine() const { return u"LI=%1\r\n"_s.arg(WithoutControls(Edit1->text())); }
QString TGeodimxyoutFrm::EndMark() const { return u">\r\n"_s; }

TPacedSenderFrm::Record TGeodimxyoutFrm::PointRecord(const RowToSend& row) const {
    const std::pair<int, QString> labels[] = {{5, row.Nr},
                                              {4, row.Code},
                                              {37, Millimetres(row.X, {})},
                                              {38, Millimetres(row.Y, {})},
                                              {39, Millimetres(row.H, {})}};
    Record record{{}, row.Nr + u' ' + row.Code};
    for (const auto& [label, value] : labels)
        if (!value.isEmpty()) record.Sent += QString::number(label) + u'=' + value + u"\r\n"_s;
    for (const QString& cell : {row.X, row.Y, row.H}) record.Shown += u' ' + Millimetres(cell, u"_"_s);
    return record;
}

}  // namespace pointra
