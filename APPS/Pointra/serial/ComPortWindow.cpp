#include "APPS/Pointra/serial/ComPortWindow.h"

#include "APPS/Pointra/serial/ComPort.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace pointra {
namespace {

constexpr int kFewestDataBits = 5;

QComboBox* AddList(QFormLayout& form, const QString& name, const QString& label, const QStringList& items, int chosen) {
    auto* list = new QComboBox;
    list->setObjectName(name);
    list->addItems(items);
    list->setCurrentIndex(chosen);
    form.addRow(label, list);
    return list;
}

QCheckBox* AddBox(QFormLayout& form, const QString& name, const QString& caption, bool on) {
    auto* box = new QCheckBox(caption);
    box->setObjectName(name);
    box->setChecked(on);
    form.addRow(box);
    return box;
}

}  // namespace

TCommFrm::TCommFrm(const TComPort& port) {
    setWindowTitle(u"Communication Settings"_s);
    auto* groups = new QHBoxLayout;
    groups->addWidget(CommonSettings(port));
    groups->addWidget(FlowControl(port));
    auto* column = new QVBoxLayout(this);
    column->addLayout(groups);
    AddButtons(*column, {{u"OK"_s, ModalResult::Ok}, {u"Cancel"_s, ModalResult::Cancel}});
}

QGroupBox* TCommFrm::CommonSettings(const TComPort& port) {
    QStringList ports, rates;
    for (int i = COM1; i <= COM30; ++i) ports << u"COM %1"_s.arg(i + 1);
    for (const int rate : kBaudRates) rates << QString::number(rate);
    auto* group = new QGroupBox(u"Common Settings"_s);
    auto& form = *new QFormLayout(group);
    fPort = AddList(form, u"Port"_s, u"Comm Port"_s, ports, port.Port);
    fBaudRate = AddList(form, u"BaudRate"_s, u"Baud Rate"_s, rates, port.BaudRate);
    fStopBits = AddList(form, u"StopBits"_s, u"Stop Bits"_s, {u"1"_s, u"1.5"_s, u"2"_s}, port.StopBits);
    fDataBits = AddList(form, u"DataBits"_s, u"Data Bits"_s, {u"5"_s, u"6"_s, u"7"_s, u"8"_s},
                        port.DataBits() - kFewestDataBits);
    fParity =
        AddList(form, u"Parity"_s, u"Parity"_s, {u"None"_s, u"Odd"_s, u"Even"_s, u"Mark"_s, u"Space"_s}, port.Parity);
    return group;
}

QGroupBox* TCommFrm::FlowControl(const TComPort& port) {
    const TFlowControl& flow = port.FlowControl;
    const QStringList modes = {u"Disable"_s, u"Enable"_s, u"Handshake"_s, u"Toggle"_s};
    auto* group = new QGroupBox(u"Flow Control"_s);
    auto& form = *new QFormLayout(group);
    fCts = AddBox(form, u"OutCts"_s, u"Cts output flow control"_s, flow.OutCtsFlow);
    fDsr = AddBox(form, u"OutDsr"_s, u"Dsr output flow control"_s, flow.OutDsrFlow);
    fXonOut = AddBox(form, u"XonOut"_s, u"Xon/Xoff output flow control"_s, flow.XonXoffOut);
    fXonIn = AddBox(form, u"XonIn"_s, u"Xon/Xoff input flow control"_s, flow.XonXoffIn);
    fRts = AddList(form, u"Rts"_s, u"Rts input flow control"_s, modes, flow.ControlRts);
    fDtr = AddList(form, u"Dtr"_s, u"Dtr input flow control"_s, modes.first(3), flow.ControlDtr);
    form.addRow(Presets());
    return group;
}

QLayout* TCommFrm::Presets() {
    auto* buttons = new QGridLayout;
    const auto add = [&](const QString& caption, std::function<void()> preset) {
        auto* button = new QPushButton(caption);
        platform::OnClick(button, std::move(preset));
        buttons->addWidget(button, buttons->count() / 2, buttons->count() % 2);
    };
    add(u"Hardware (Rts/Cts)"_s, [this] {
        fRts->setCurrentIndex(rtsHandshake);
        fCts->setChecked(true);
    });
    add(u"Hardware (Dtr/Dsr)"_s, [this] {
        fDtr->setCurrentIndex(dtrEnable);
        fDsr->setChecked(true);
    });
    add(u"Software (Xon/Xoff)"_s, [this] {
        for (QCheckBox* box : {fXonOut, fXonIn}) box->setChecked(true);
    });
    add(u"Clear all"_s, [this] {
        for (QCheckBox* box : {fCts, fDsr, fXonOut, fXonIn}) box->setChecked(false);
        fRts->setCurrentIndex(rtsDisable);
        fDtr->setCurrentIndex(dtrDisable);
    });
    return buttons;
}

void TCommFrm::Store(TComPort& port) const {
    port.Port = TPortType(fPort->currentIndex());
    port.BaudRate = TBaudRate(fBaudRate->currentIndex());
    port.StopBits = TStopBits(fStopBits->currentIndex());
    port.SetDataBits(fDataBits->currentIndex() + kFewestDataBits);
    port.Parity = TParity(fParity->currentIndex());
    port.FlowControl = {fCts->isChecked(),
                        fDsr->isChecked(),
                        TDtrFlowControl(fDtr->currentIndex()),
                        TRtsFlowControl(fRts->currentIndex()),
                        fXonOut->isChecked(),
                        fXonIn->isChecked()};
}

}  // namespace pointra
