#include "APPS/Morvel/editing/windows/ToolWindows.h"

#include <QGridLayout>
#include <QLabel>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/ElementLabels.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/editing/Parcels.h"
#include "APPS/Morvel/editing/Surfaces.h"
#include "APPS/Morvel/editing/TextSpreading.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Waiting.h"
#include "COMMON/CAD/exchange/ElementPicks.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"

using namespace Qt::StringLiterals;
using cad::BridgeMessage;
using platform::ModalResult, platform::Prompts;

namespace morvel {
namespace {

constexpr std::pair<const char*, int> kPrecisions[] = {{"1", 0},    {"0.1", 1},   {"0.05", 50},
                                                       {"0.01", 2}, {"0.001", 3}, {"0.0001", 4}};

QStringList ArcSourceModes() {
    return {
        BridgeMessage("RadioGroupModeItem0", "Zastąp (konwersja elementu z zachowaniem relacji do innych elementów)"),
        BridgeMessage("RadioGroupModeItem1", "Usuń (usunięcie elementu i utworzenie nowego bez zachowania relacji)"),
        BridgeMessage("RadioGroupModeItem2", "Pozostaw (tworzony jest nowy element, oryginalny zostaje)")};
}

}  // namespace

TDistanceLabelSetupFrm::TDistanceLabelSetupFrm() : ToolDialog("DistanceLabelSetupFrm", "Ustawienia czołówek i miar") {
    for (const auto& [caption, mode] : kPrecisions) ComboBoxPrecision->addItem(caption, mode);
    platform::SetHint(CheckBoxSetupCfgOverride,
                      "Jeśli zaznaczone, ustawienia te będą dotyczyć wszystkich czołówek, \r"
                      "również tych, które są kreślone z poziomu listy elementów.");
    AddRow({New<QLabel>("Label1", "Precyzja:"), ComboBoxPrecision, CheckBoxDashes, CheckBoxSetupCfgOverride});

    const auto storeMode = [this] {
        HeadLinePrecisionMode = ComboBoxPrecision->currentData().toInt() * (CheckBoxDashes->isChecked() ? -1 : 1);
    };
    connect(ComboBoxPrecision, &QComboBox::currentIndexChanged, this, storeMode);
    connect(CheckBoxDashes, &QCheckBox::toggled, this, storeMode);
    connect(CheckBoxSetupCfgOverride, &QCheckBox::toggled, this, [](bool on) { HeadLineSettingsForAll = on; });
    OnShow = [this, translate = OnShow] {
        translate();
        ShowSettings();
    };
}

void TDistanceLabelSetupFrm::ShowSettings() {
    const QSignalBlocker precision(ComboBoxPrecision), dashes(CheckBoxDashes);
    if (const int item = ComboBoxPrecision->findData(std::abs(HeadLinePrecisionMode)); item >= 0)
        ComboBoxPrecision->setCurrentIndex(item);
    CheckBoxDashes->setChecked(HeadLinePrecisionMode < 0);
    CheckBoxSetupCfgOverride->setChecked(HeadLineSettingsForAll);
}

TTextAutoMoveSetupFrm::TTextAutoMoveSetupFrm() : ToolDialog("TextAutoMoveSetupFrm", "Rozsuwanie tekstów") {
    for (QCheckBox* box : {CheckBoxOnlySelected, CheckBoxAddLeader}) {
        box->setChecked(true);
        box->setMinimumWidth(310);
        AddRow({box});
    }
    AddStartAndCancel();
}

void TTextAutoMoveSetupFrm::Execute() {
    if (ShowModal() == ModalResult::Ok)
        TextAutoMoveRun(CheckBoxOnlySelected->isChecked(), CheckBoxAddLeader->isChecked());
}

TArcsToPolylinesFrm::TArcsToPolylinesFrm()
    : ToolDialog("ArcsToPolylinesFrm", "Zamiana łuków na polilinie"),
      RadioGroupMode(New<platform::RadioGroup>("RadioGroupMode", "Oryginalny element", ArcSourceModes())) {
    ValEditArrow->SetValue(0.1);
    RadioGroupMode->SetItemIndex(kReplaceSource);
    CheckBoxConfirm->setChecked(true);
    AddRow({New<QLabel>("LabelMaximumArrow", "Maksymalna strzałka:"), ValEditArrow, nullptr});
    AddRow({RadioGroupMode});
    AddRow({CheckBoxOnlySelected});
    AddRow({CheckBoxConfirm});
    AddStartAndCancel();
    OnCloseQuery = [this] {
        if (Result() != ModalResult::Ok || ValEditArrow->Value() > 0) return true;
        editing::ShowError(u"Strzałka musi być większa od zera."_s);
        ValEditArrow->setFocus();
        return false;
    };
}

void TArcsToPolylinesFrm::Execute() {
    if (ShowModal() != ModalResult::Ok) return;
    const HostCommand command({}, HostCommand::kPaletteStays);
    const auto processed = [](int count) {
        return BridgeMessage("msgProcessedElements", "Przetworzono %s elementów.", {QString::number(count)});
    };
    const auto isWanted = [&](int count) {
        const QString question = BridgeMessage("msgSaveOrUndoChangesQuery",
                                               "Kliknij TAK aby zachować wykonane zmiany.#13Kliknij NIE aby cofnąć.");
        return !CheckBoxConfirm->isChecked() || cad::GetCadClientApplication()->MessageDlg(
                                                    processed(count) + u'\r' + question, Prompts::Icon::Information,
                                                    Prompts::Buttons::YesNo, 0) != Prompts::Answer::No;
    };
    command.Prompt(processed(ArcsToPolylinesRun(CheckBoxOnlySelected->isChecked(), RadioGroupMode->ItemIndex(),
                                                ValEditArrow->Value(), isWanted)));
}

TAreasFrm::TAreasFrm() : ToolDialog("AreasFrm", "Obliczenia powierzchni") {
    setWindowFlag(Qt::WindowMinimizeButtonHint);
    auto* layers = new QGridLayout;
    fColumn->addLayout(layers);
    const auto addLayer = [&](int row, QLabel* label, QLineEdit* edit, const char* button) {
        layers->addWidget(label, row, 0);
        layers->addWidget(edit, row, 1);
        layers->addWidget(new platform::SpeedButton(button, "Wskaż", "Pobierz cechy elementu klikniętego na rysunku",
                                                    [this, edit] { TakeLayerOfPick(*edit); }),
                          row, 2);
    };
    addLayer(0, New<QLabel>("Label1", "Warstwa granic działek"), EditLayerLines, "ButtonGetLevelLines");
    addLayer(1, New<QLabel>("Label2", "Warstwa numerów działek"), EditLayerTexts, "ButtonGetLevelTexts");
    auto* start = New<QPushButton>("Button1", "Analizuj i oblicz");
    AddRow({CheckBoxOnlyWithNumber});
    AddRow({CheckBoxSetNewNr, Edit1});
    AddRow({CheckBoxEwMapaOut});
    AddRow({nullptr, start});

    CheckBoxOnlyWithNumber->setChecked(true);
    Edit1->setEnabled(false);
    Edit1->setFixedWidth(80);
    connect(CheckBoxSetNewNr, &QCheckBox::toggled, Edit1, &QWidget::setEnabled);
    platform::SetHint(CheckBoxEwMapaOut, "Tworzony jest plik DZIALKI.txt który można również zaimportować do C-GEO");
    platform::OnClick(start, [this] { Analyze(); });
}

void TAreasFrm::TakeLayerOfPick(QLineEdit& to) {
    SetStayOnTop(false);
    setEnabled(false);  // the program's windows go on working while the host asks
    const auto comeBack = qScopeGuard([this] {
        setEnabled(true);
        SetStayOnTop(Morvel().Config.AlwaysOnTop);
        raise();
    });
    const HostCommand command(windowTitle());
    if (cad::ElementProperties picked; WasPicked(cad::CadPickElementProperties(u"Wskaż element:"_s, picked)))
        to.setText(picked.Layer);
}

void TAreasFrm::Analyze() {
    AreaOptions options{EditLayerLines->text(), EditLayerTexts->text(), CheckBoxOnlyWithNumber->isChecked(),
                        CheckBoxEwMapaOut->isChecked()};
    if (CheckBoxSetNewNr->isChecked()) options.NextPointNumber = Edit1->text().trimmed();
    if (options.NextPointNumber && options.NextPointNumber->isEmpty()) {
        editing::ShowError(u"Podaj numer pierwszego nowego punktu."_s);
        return Edit1->setFocus();
    }
    setEnabled(false);
    const auto comeBack = qScopeGuard([&] {
        setEnabled(true);
        if (options.NextPointNumber) Edit1->setText(*options.NextPointNumber);
    });
    ComputeParcelAreas(options);
}

}  // namespace morvel
