#include "COMMON/Misc/projections/windows/ProjectionListWindow.h"

#include <QEvent>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

#include "COMMON/Misc/projections/windows/ProjectionsWindows.h"
#include "COMMON/Misc/settings/windows/FormTranslation.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Help.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;
using platform::Prompts;

namespace misc {
namespace {

const QString kOnlyEnabled = u"#"_s;

QString Label(const TProjectionData& data) {
    return data.EPSGcode > 0 ? u"%1 (EPSG:%2)"_s.arg(data.Name).arg(data.EPSGcode) : data.Name;
}

bool Fits(const TProjectionData& data, const QString& filter) {
    return filter == kOnlyEnabled ? data.Enabled : Label(data).contains(filter, Qt::CaseInsensitive);
}

// Which system of the list a row shows.
int SystemOf(const QListWidgetItem& item) { return item.data(Qt::UserRole).toInt(); }

}  // namespace

TProjectionsFrm::TProjectionsFrm(const QString& filter) {
    setObjectName(u"ProjectionsFrm"_s);
    platform::Help::SetContext(*this, 2001);
    setWindowTitle(GetTranslatedMessage(u"msgProjections"_s, u"Zarządzanie układami współrzędnych"_s));

    const auto mover = [this](const QString& name, const QString& caption, int by) {
        auto* button = new platform::SpeedButton(name, caption, {}, [this, by] { Move(by); });
        button->setAutoRepeat(true);
        button->setAutoRepeatInterval(10);
        return button;
    };
    BtnUp = mover(u"BtnUp"_s, u"Przesuń w górę"_s, -1);
    BtnDown = mover(u"BtnDown"_s, u"Przesuń w dół"_s, 1);
    auto* tools = new platform::SpeedButton(u"OptionsBtn"_s, GetTranslatedMessage(u"msgTools"_s, u"Narzędzia"_s), {});
    auto* menu = new QMenu(this);
    AddTools(*menu);
    tools->setMenu(menu);
    tools->setPopupMode(QToolButton::InstantPopup);

    EditFilterText = new QLineEdit(filter);
    EditFilterText->setObjectName(u"EditFilterText"_s);
    EditFilterText->setClearButtonEnabled(true);
    connect(EditFilterText, &QLineEdit::textChanged, this, &TProjectionsFrm::Fill);
    auto* caption = new QLabel(GetTranslatedMessage(u"msgFilter"_s, u"Filtr"_s) + u':');
    caption->setBuddy(EditFilterText);

    CheckListBoxProjections = new QListWidget;
    CheckListBoxProjections->setObjectName(u"CheckListBoxProjections"_s);
    CheckListBoxProjections->addActions(menu->actions());
    CheckListBoxProjections->setContextMenuPolicy(Qt::ActionsContextMenu);
    connect(CheckListBoxProjections, &QListWidget::currentItemChanged, this, &TProjectionsFrm::UpdateButtons);
    connect(CheckListBoxProjections, &QListWidget::itemChanged, this, [this](QListWidgetItem* item) {
        fManager[SystemOf(*item)].Enabled = item->checkState() == Qt::Checked;
        ButtonOK->setEnabled(true);
    });

    ButtonOK = new QPushButton(u"OK"_s);
    ButtonOK->setObjectName(u"ButtonOK"_s);
    SetResultOf(ButtonOK, ModalResult::Ok);
    auto* cancel = new QPushButton(GetTranslatedMessage(u"msgCancel"_s, u"Anuluj"_s));
    cancel->setObjectName(u"ButtonCancel"_s);
    SetResultOf(cancel, ModalResult::Cancel);

    auto* all = new QVBoxLayout(this);
    auto* top = new QHBoxLayout;
    for (QWidget* control : std::initializer_list<QWidget*>{BtnUp, BtnDown, tools, caption, EditFilterText})
        top->addWidget(control);
    all->addLayout(top);
    all->addWidget(CheckListBoxProjections);
    auto* bottom = new QHBoxLayout;
    bottom->addStretch();
    bottom->addWidget(ButtonOK);
    bottom->addWidget(cancel);
    all->addLayout(bottom);
    resize(620, 460);

    OnShow = [this] {
        Translate(TLanguage::The(), this, objectName());
        Reload();
    };
    OnCloseQuery = [this] {
        if (Result() == ModalResult::Ok) Save();
        return true;
    };
    // What wasn't saved must not be offered by other windows.
    OnClose = [this] {
        if (Result() != ModalResult::Ok) fManager.ReadDatabase();
    };
}

void TProjectionsFrm::AddTools(QMenu& menu) {
    const auto add = [&](const QString& name, const QString& key, const QString& polish, auto command) {
        platform::AddItem(menu, name, GetTranslatedMessage(key, polish), {}, command);
    };
    add(u"MenuItemSelectProjectionsByCountry"_s, u"msgSelectProjectionsByCountry"_s, u"Wybierz układy według krajów"_s,
        [this] { SelectByCountry(); });
    menu.addSeparator();
    add(u"MenuItemAllOn"_s, u"msgAllOn"_s, u"Włącz wszystkie"_s, [this] { EnableAll(true); });
    add(u"MenuItemAllOff"_s, u"msgAllOff"_s, u"Wyłącz wszystkie"_s, [this] { EnableAll(false); });
    add(u"MenuItemShowEnabledOnly"_s, u"msgShowEnabledOnly"_s, u"Pokaż tylko włączone"_s,
        [this] { EditFilterText->setText(EditFilterText->text() == kOnlyEnabled ? QString() : kOnlyEnabled); });
    menu.addSeparator();
    add(u"MenuItemEditCfgFile"_s, u"msgEditCfgFile"_s, u"Edytuj plik konfiguracyjny..."_s, [this] { EditFile(); });
    add(u"MenuItemOpenCfgLocation"_s, u"msgOpenCfgLocation"_s, u"Otwórz lokalizację plików konfiguracyjnych..."_s,
        [this] {
            if (fManager.PersonalizeProjections(false))
                platform::OpenFile(QFileInfo(fManager.ProjectionsDatabasePath()).path());
        });
    menu.addSeparator();
    add(u"MenuItemRestoreDefaults"_s, u"msgRestoreDefaults"_s, u"Przywróć domyślne ustawienia"_s,
        [this] { RestoreDefaults(); });
}

void TProjectionsFrm::Reload() {
    fManager.ReadDatabase();
    ButtonOK->setEnabled(false);
    Fill();
}

void TProjectionsFrm::Fill() {
    const QSignalBlocker quiet(CheckListBoxProjections);
    const auto* current = CheckListBoxProjections->currentItem();
    const int selected = current ? SystemOf(*current) : -1;
    CheckListBoxProjections->clear();
    for (int i = 0; i < fManager.Count(); ++i) {
        if (!Fits(fManager[i], EditFilterText->text())) continue;
        auto* item = new QListWidgetItem(CheckListBoxProjections);
        item->setData(Qt::UserRole, i);
        ShowSystem(*item);
        if (i == selected) CheckListBoxProjections->setCurrentItem(item);
    }
    UpdateButtons();
}

void TProjectionsFrm::ShowSystem(QListWidgetItem& item) {
    const TProjectionData& data = fManager[SystemOf(item)];
    item.setText(Label(data));
    item.setCheckState(data.Enabled ? Qt::Checked : Qt::Unchecked);
}

void TProjectionsFrm::UpdateButtons() {
    const int row = CheckListBoxProjections->currentRow();
    BtnUp->setEnabled(row > 0);
    BtnDown->setEnabled(row >= 0 && row < CheckListBoxProjections->count() - 1);
}

void TProjectionsFrm::Move(int by) {
    const int row = CheckListBoxProjections->currentRow();
    QListWidgetItem *item = CheckListBoxProjections->item(row), *other = CheckListBoxProjections->item(row + by);
    if (!item || !other) return;
    fManager.Exchange(SystemOf(*item), SystemOf(*other));
    {
        const QSignalBlocker quiet(CheckListBoxProjections);
        ShowSystem(*item);
        ShowSystem(*other);
    }
    CheckListBoxProjections->setCurrentItem(other);
    ButtonOK->setEnabled(true);
}

void TProjectionsFrm::EnableAll(bool on) {
    for (int i = 0; i < CheckListBoxProjections->count(); ++i)
        CheckListBoxProjections->item(i)->setCheckState(on ? Qt::Checked : Qt::Unchecked);
}

void TProjectionsFrm::SelectByCountry() {
    const bool withoutCountries = !fManager.HasCountries();
    if (withoutCountries) {
        const QString question = GetTranslatedMessage(
            u"CountriesMsg2"_s,
            u"Czy chcesz przywrócić domyślne ustawienia układów na podstawie aktualnej bazy definicji układów "
            u"współrzędnych? #13#10Jest to konieczne, aby móc wybrać układy według kraju."_s);
        if (!Prompts::The().AskToLose(question) || !fManager.PersonalizeProjections(true)) return;
        Changed = true;
        fManager.DisableAll();
    }
    if (SelectProjectionsByCountry()) {
        Fill();
        ButtonOK->setEnabled(true);
    } else if (withoutCountries) {
        Reload();
    }
}

void TProjectionsFrm::EditFile() {
    if (!fManager.PersonalizeProjections(false)) return;
    if (ButtonOK->isEnabled()) Save();  // the editor shall see it
    const QString file = fManager.ProjectionsDatabasePath();
    const QString notepad = platform::PathOf(platform::SpecialFolder::SystemPrograms) + u"/notepad.exe"_s;
    if (!platform::StartProgram(notepad, {file})) platform::OpenFile(file);
}

// The user comes back from the text editor.
void TProjectionsFrm::changeEvent(QEvent* event) {
    Form::changeEvent(event);
    if (event->type() == QEvent::ActivationChange && isActiveWindow() && fManager.WasChangedOutside())
        platform::Guard([this] { Reload(); });
}

void TProjectionsFrm::RestoreDefaults() {
    const QString question = GetTranslatedMessage(
        u"ProjectionsMsg1"_s, u"Czy jesteś pewien, że chcesz przywrócić domyślne ustawienia układów?"_s);
    if (Prompts::The().AskToLose(question) && fManager.PersonalizeProjections(true)) {
        Reload();
        Changed = true;
    }
}

void TProjectionsFrm::Save() {
    fManager.WriteDatabase();
    ButtonOK->setEnabled(false);
    Changed = true;
}

}  // namespace misc
