#include "COMMON/CAD/bridge/windows/SettingsDialog.h"

#include <QGroupBox>
#include <QLineEdit>

#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/CAD/bridge/State.h"
#include "PLATFORM/system/Help.h"

namespace cad {
namespace {

using Settings = TCadSettings;

constexpr int kHelpTopic = 2011;

struct Switch {
    const char* name;  // of its check box; %1 is the platform's text code
    const char* caption;
    std::variant<bool Settings::*, int Settings::*> field;
};

constexpr Switch kLock{"CheckBox%1tdLock", "Utrzymuj stałe połączenie", &Settings::KeepConnection};
constexpr Switch kCreate{"CheckBox%1UseCreateOleObject", "Zezwalaj na wywołania CreateOleObject",
                         &Settings::GetComObjMode};
constexpr Switch kUseVba{"CheckBox%1tdUseVbaMacro", "Zezwalaj na wykonywanie makr VBA", &Settings::UseVbaMacro};
constexpr Switch kPreferVba{"CheckBox%1tdPreferVbaMacro", "Preferuj realizację funkcji przy pomocy makr VBA",
                            &Settings::PreferVbaMacro};
constexpr Switch kRasterAsDxf{"CheckBoxIcadUseDXF", "Wstawiaj rastry jako blok DXF", &Settings::IcadUseDXF};
constexpr Switch kOnlyTfw{"CheckBoxIcadOnlyTFW",
                          "używaj georeferencji tylko z rozszerzeniem TFW (zalecane dla starszych wersji)",
                          &Settings::IcadOnlyTFW};
constexpr Switch kNoMacros{"CheckBoxDCADEx17DisableMacros", "Nie używaj makr w wersji Express v17",
                           &Settings::DcadEx17DisableMacros};

struct SheetRow {
    const char* caption;
    std::vector<TCadPlatformCode> platforms;  // it shows the first one's values
    int version;
    const char* ddeButton;  // where there is a choice of channel
    std::vector<Switch> switches;
};

const SheetRow kSheets[] = {
    {"MicroStation 95/SE/V7/J", {kCadUstn7}, 0, "RadioButton3", {kLock, kCreate}},
    {"MicroStation V8", {kCadUstn8}, 0, "RadioButton4", {kLock, kUseVba, kPreferVba, kCreate}},
    {"MicroStation XM", {kCadUstn8}, kUstnXm, nullptr, {kLock, kUseVba, kPreferVba, kCreate}},
    {"AutoCAD", {kCadAcad, kCadAcadR14}, 0, "RadioButton2", {kLock, kUseVba, kPreferVba}},
    {"IntelliCAD", {kCadIcad}, 0, nullptr, {kLock, kRasterAsDxf, kOnlyTfw}},
    {"DesignCAD", {kCadDcad}, 0, nullptr, {kLock, kNoMacros}},
    {"TurboCAD, CorelDRAW", {kCadTcad, kCadCorel}, 0, nullptr, {kLock}},
};

QGroupBox* NewChoice(const QString& title, QRadioButton* one, QRadioButton* other) {
    auto* group = new QGroupBox(title);
    auto* column = new QVBoxLayout(group);
    column->addWidget(one);
    column->addWidget(other);
    return group;
}

QString ModeLine() {
    const TCadBridgeState& b = Bridge();
    QStringList numbers;
    for (const int number :
         std::initializer_list<int>{b.CadType, b.CadVersion, b.Settings.UseOleAutomation, b.HandedOver,
                                    b.Settings.UseVbaMacro, b.Settings.PreferVbaMacro, b.Settings.IcadUseDXF})
        numbers << QString::number(number);
    return "( " + numbers.join(u',') + " )";
}

}  // namespace

// The page of one platform.
class TTandemcplFrm::Sheet : public QWidget {
public:
    explicit Sheet(const SheetRow& row) : fRow(row) {
        const QString code = PlatformCodeToName(row.platforms.front(), row.version);
        auto* column = new QVBoxLayout(this);
        if (row.ddeButton) {
            fAutomation =
                Named("RadioButton" + code + "useaxauto", new QRadioButton("użyj OLE Automation (większa wydajność)"));
            fDde = Named(row.ddeButton, new QRadioButton("użyj DDE (większa kompatybilność)"));
            column->addWidget(NewChoice("Technologia komunikacji", fAutomation, fDde));
        }
        for (const Switch& option : row.switches) {
            fBoxes.push_back(Named(QString(option.name).replace("%1", code), new QCheckBox(option.caption)));
            column->addWidget(fBoxes.back());
        }
        if (row.platforms.front() == kCadIcad) {
            fClassString = Named("EdittdIcadClassString", new QLineEdit);
            column->addWidget(new QLabel("Ciąg klasy obiektu:"));
            column->addWidget(fClassString);
        }
        column->addStretch();
    }

    bool Serves(TCadPlatformCode code, int version) const {
        return std::ranges::count(fRow.platforms, code) &&
               (code != kCadUstn8 || (version == kUstnXm) == (fRow.version == kUstnXm));
    }
    bool IsOffered() const { return std::ranges::any_of(fRow.platforms, IsPlatformSupported); }

    void Load() {
        const TCadBridgeState& bridge = LoadPlatform(fRow.platforms.front());
        if (fAutomation) (bridge.Settings.UseOleAutomation ? fAutomation : fDde)->setChecked(true);
        if (fClassString) fClassString->setText(bridge.Settings.IcadClassString);
        for (size_t i = 0; i < fBoxes.size(); ++i)
            fBoxes[i]->setChecked(
                std::visit([&](auto field) { return int(bridge.Settings.*field) > 0; }, fRow.switches[i].field));
    }

    // Each save writes the common values too: `takeCommon` puts them into the state.
    void Save(const std::function<void()>& takeCommon) const {
        for (const TCadPlatformCode code : fRow.platforms) {
            TCadBridgeState& bridge = LoadPlatform(code);  // for the values that have no control
            if (fAutomation) bridge.Settings.UseOleAutomation = fAutomation->isChecked();
            if (fClassString) bridge.Settings.IcadClassString = fClassString->text();
            for (size_t i = 0; i < fBoxes.size(); ++i)
                std::visit([&](auto field) { bridge.Settings.*field = fBoxes[i]->isChecked(); },
                           fRow.switches[i].field);
            takeCommon();
            CadSaveSettings();
        }
    }

private:
    TCadBridgeState& LoadPlatform(TCadPlatformCode code) const {
        ChangeBridge().CadType = code;
        ChangeBridge().CadVersion = fRow.version;
        CadLoadSettings();
        return ChangeBridge();
    }

    const SheetRow& fRow;
    QRadioButton *fAutomation = nullptr, *fDde = nullptr;
    QLineEdit* fClassString = nullptr;
    std::vector<QCheckBox*> fBoxes;
};

TTandemcplFrm::TTandemcplFrm() : BridgeForm("TandemcplFrm", "Ustawienia platform CAD", Frame::Closable) {
    platform::Help::SetContext(*this, kHelpTopic);
    fPages->setUsesScrollButtons(false);
    fPages->addTab(NewGeneralSheet(), "Ogólne");
    for (const SheetRow& row : kSheets)
        fPages->addTab(fSheets.emplace_back(std::make_unique<Sheet>(row)).get(), row.caption);
    fColumn->addWidget(fPages);
    AddButtonRow({fAutoSettings, nullptr, fOk, NewButton("BitBtn2", "Anuluj", platform::ModalResult::Cancel)});
    WatchForChanges();

    OnShow = [this] {
        Translate();
        Load();
    };
    OnClose = [this] {
        if (Result() == platform::ModalResult::Ok) Save();
    };
}

TTandemcplFrm::~TTandemcplFrm() = default;

QWidget* TTandemcplFrm::NewGeneralSheet() {
    auto* sheet = new QWidget;
    auto* grid = new QGridLayout(sheet);
    grid->addWidget(NewChoice("Jeżeli nie określono platformy CAD:", fAutoDetect, fAskUser), 0, 0, 1, 2);
    grid->addWidget(new QLabel("Preferowane platformy CAD:"), 1, 0, 1, 2);
    grid->addWidget(fOrder, 2, 0, 3, 1);
    grid->addWidget(fUp, 2, 1);
    grid->addWidget(fDown, 3, 1);
    grid->addWidget(fModeInfo, 5, 0, 1, 2);
    grid->setRowStretch(4, 1);
    grid->setColumnStretch(0, 1);
    fOrder->setMinimumWidth(fontMetrics().horizontalAdvance(PlatformCodeToLongName(kCadIcad)) + 40);

    connect(fOrder, &QListWidget::itemSelectionChanged, this, &TTandemcplFrm::EnableMoveButtons);
    connect(fUp, &QPushButton::clicked, this, [this] { MovePlatform(-1); });
    connect(fDown, &QPushButton::clicked, this, [this] { MovePlatform(1); });
    return sheet;
}

void TTandemcplFrm::WatchForChanges() {
    const auto changed = [this] { SetChanged(true); };
    for (QAbstractButton* button : findChildren<QAbstractButton*>())
        connect(button, &QAbstractButton::toggled, this, changed);
    for (QLineEdit* edit : findChildren<QLineEdit*>()) connect(edit, &QLineEdit::textChanged, this, changed);
}

void TTandemcplFrm::SetChanged(bool changed) {
    ConfigIsChanged = changed;
    fOk->setEnabled(changed);
}

void TTandemcplFrm::ShowSheetByCAD(TCadPlatformCode CadType, int CadVersion, bool ShowOtherSheets) {
    std::erase_if(fSheets, [&](const auto& sheet) {
        return ShowOtherSheets ? !sheet->IsOffered() : !sheet->Serves(CadType, CadVersion);
    });
    for (const auto& sheet : fSheets)
        if (sheet->Serves(CadType, CadVersion)) fPages->setCurrentWidget(sheet.get());
}

void TTandemcplFrm::EnableMoveButtons() {
    const int row = fOrder->selectedItems().isEmpty() ? -1 : fOrder->row(fOrder->selectedItems().front());
    fUp->setEnabled(row > 0);
    fDown->setEnabled(row >= 0 && row < fOrder->count() - 1);
}

void TTandemcplFrm::MovePlatform(int by) {
    const int row = fOrder->row(fOrder->selectedItems().value(0));
    fOrder->insertItem(row + by, fOrder->takeItem(row));
    fOrder->setCurrentRow(row + by);
    EnableMoveButtons();
    SetChanged(true);
}

void TTandemcplFrm::Load() {
    const TCadBridgeState& bridge = Bridge();
    fModeInfo->setText(ModeLine());
    CadLoadSettings();
    (bridge.Settings.AutoDetectPlatform ? fAutoDetect : fAskUser)->setChecked(true);
    fAutoSettings->setChecked(bridge.Settings.UseAutoSettings);
    fOrder->clear();
    for (const TCadPlatformCode code : bridge.Settings.PreferredPlatforms)
        (new QListWidgetItem(PlatformCodeToLongName(code), fOrder))->setData(Qt::UserRole, code);
    for (const auto& sheet : fSheets) sheet->Load();
    EnableMoveButtons();
    SetChanged(false);
}

void TTandemcplFrm::Save() {
    const auto takeCommon = [this] {
        TCadBridgeState& bridge = ChangeBridge();
        bridge.Settings.AutoDetectPlatform = fAutoDetect->isChecked();
        bridge.Settings.UseAutoSettings = fAutoSettings->isChecked();
        for (int i = 0; i < fOrder->count(); ++i)
            bridge.Settings.PreferredPlatforms[i] = fOrder->item(i)->data(Qt::UserRole).toInt();
    };
    for (const auto& sheet : fSheets) sheet->Save(takeCommon);
    if (!fSheets.empty()) return;
    ChangeBridge().CadType = kCadNone;
    takeCommon();
    CadSaveSettings();
}

}  // namespace cad
