#include "APPS/Fieldor/core/shell/ToolPalette.h"

#include <QComboBox>
#include <QGridLayout>

#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/shell/MainForm.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using platform::IniFile;
using platform::ModalResult;

namespace {

constexpr int kButtons = 24, kRows = 2;
const QString kMenus = QStringLiteral("CustomMenuPanel"), kCommands = QStringLiteral("CustomMenuButton"),
              kPaths = QStringLiteral("CustomMenuPath");  // two commands of a menu may have one caption

QString KeyOf(size_t button) { return QStringLiteral("(%1)").arg(button); }

}  // namespace

QString StripChar(QString text, QChar character) { return text.remove(character); }
bool SameCaption(const QString& a, const QString& b) { return StripChar(a, u'&') == StripChar(b, u'&'); }

QList<QAction*> CollectMenuLeaves(const QMenu& menu) {
    QList<QAction*> leaves;
    if (!menu.menuAction()->isEnabled()) return leaves;
    for (QAction* item : menu.actions())
        if (item->menu())
            leaves += CollectMenuLeaves(*item->menu());
        else if (item->isEnabled() && item->isVisible() && !item->isSeparator())
            leaves += item;
    return leaves;
}

QAction* FindMenuLeaf(const QMenu& menu, const QString& caption) {
    for (QAction* item : CollectMenuLeaves(menu))
        if (SameCaption(item->text(), caption)) return item;
    return nullptr;
}

ToolPalette::ToolPalette(TMainForm& main) : fMain(main) {
    setObjectName(QStringLiteral("PanelCustomMenu"));
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);  // its menu opens in all the rest of the tool bar
    MakeMenu();
    auto* grid = new QGridLayout(this);
    grid->setContentsMargins(6, 0, 0, 0);
    grid->setSpacing(1);
    for (int i = 0; i < kButtons; ++i) {
        auto* button = new platform::SpeedButton(QStringLiteral("CustomButton%1").arg(i), {}, {});
        connect(button, &QAbstractButton::clicked, this, [this, i] {
            const QPointer<QAction>& item = fButtons[i].item;
            if (item && item->isVisible() && item->isEnabled()) item->trigger();
        });
        button->setFixedSize(24, 20);
        button->hide();
        grid->addWidget(button, i % kRows, i / kRows);
        fButtons.push_back({button, {}});
    }
    grid->setColumnStretch(kButtons / kRows, 1);
}

void ToolPalette::MakeMenu() {
    auto* menu = new QMenu(this);
    menu->setObjectName(QStringLiteral("CustomMenuBtnPopup"));
    const auto add = [menu](const char* caption, std::function<void()> command) {
        platform::AddItem(*menu, {}, QString::fromUtf8(caption), {}, std::move(command), platform::RunAnyway);
    };
    add("&Dodaj przycisk", [this] { AddButton(); });
    add("&Usuń przycisk", [this] { RemoveButtons({fMenuAt, fMenuAt}); });
    add("Usuń &wszystkie", [this] { RemoveButtons(childrenRect()); });
    setContextMenuPolicy(Qt::CustomContextMenu);
    connect(this, &QWidget::customContextMenuRequested, menu, [this, menu](QPoint at) {
        fMenuAt = at;
        menu->popup(mapToGlobal(at));
    });
}

void ToolPalette::AddButton() {
    QAction* item = TDlgPickButton(fMain).PickButton();
    const auto hidden = std::ranges::find_if(fButtons, [](const Button& b) { return b.button->isHidden(); });
    if (!item || hidden == fButtons.end()) return;
    BindCustomButton(int(hidden - fButtons.begin()), item);
    SaveCustomButtons();
}

void ToolPalette::RemoveButtons(const QRect& within) {
    std::vector<QWidget*> hit;  // hiding one may move the others
    for (const Button& b : fButtons)
        if (b.button->geometry().intersects(within)) hit.push_back(b.button);
    for (QWidget* button : hit) button->hide();
    SaveCustomButtons();
}

void ToolPalette::BindCustomButton(int button, QAction* item, const QString& menuCaption, const QString& caption) {
    if (!item) {
        for (const QMenu* menu : fMain.MainMenus())
            if (menu->title() == menuCaption) {
                item = FindMenuLeaf(*menu, caption);
                break;
            }
        if (!item) return;
    }
    Button& bound = fButtons[button];
    bound.item = item;
    platform::SetHint(bound.button, StripChar(item->text(), u'&'));
    const QString text = item->text();
    bound.button->setText(text.mid(text.startsWith(u'&') ? 1 : 0, 1));
    bound.button->setIcon(item->icon());  // shown in place of the letter, if there is one
    bound.button->show();
}

void ToolPalette::SaveCustomButtons() const {
    IniFile options(ProgramDirFileToWrite(kOptionsFile));
    options.EraseSection(kMenus);
    options.EraseSection(kCommands);
    options.EraseSection(kPaths);
    for (size_t i = 0; i < fButtons.size(); ++i) {
        const auto& [button, item] = fButtons[i];
        if (button->isHidden() || !item) continue;
        options.WriteString(kMenus, KeyOf(i), fMain.PathOf(*item).section(u'>', 0, 0));
        options.WriteString(kCommands, KeyOf(i), item->text());
        options.WriteString(kPaths, KeyOf(i), fMain.PathOf(*item));
    }
    KeepSettings(options);
}

void ToolPalette::LoadCustomButtons() {
    const IniFile options(ProgramDirFile(kOptionsFile));
    for (size_t i = 0; i < fButtons.size(); ++i) {
        const QString menu = options.ReadString(kMenus, KeyOf(i)), command = options.ReadString(kCommands, KeyOf(i));
        if (menu.isEmpty() || command.isEmpty()) continue;
        QAction* item = fMain.Command(options.ReadString(kPaths, KeyOf(i)));
        BindCustomButton(int(i), item && item->text() == command ? item : nullptr, menu, command);
    }
}

TDlgPickButton::TDlgPickButton(TMainForm& main) : fMain(main) {
    setObjectName(QStringLiteral("DlgPickButton"));
    setWindowTitle(QStringLiteral("Wybór przycisku do paletki podręcznej"));
    FormList = new QComboBox;
    FormList->setObjectName(QStringLiteral("FormList"));
    ButtonList = new QComboBox;
    ButtonList->setObjectName(QStringLiteral("ButtonList"));
    auto* rows = new QVBoxLayout(this);
    rows->addWidget(new QLabel(QStringLiteral("Nazwa menu:")));
    rows->addWidget(FormList);
    rows->addWidget(new QLabel(QStringLiteral("Nazwa podmenu:")));
    rows->addWidget(ButtonList);
    rows->addSpacing(8);
    AddButtons(*rows, {{QStringLiteral("OK"), ModalResult::Ok}, {QStringLiteral("&Anuluj"), ModalResult::Cancel}});
    setFixedSize(384, 170);
    TranslateForm(*this);

    for (const QMenu* menu : main.MainMenus()) FormList->addItem(StripChar(menu->title(), u'&'));
    connect(FormList, &QComboBox::currentIndexChanged, this, &TDlgPickButton::FormListChange);
    FormListChange();
}

void TDlgPickButton::FormListChange() {
    ButtonList->clear();
    fLeaves = CollectMenuLeaves(*fMain.MainMenus().at(FormList->currentIndex()));
    fLeaves.removeIf([this](const QAction* leaf) { return fMain.PathOf(*leaf).isEmpty(); });  // a window, a recent job
    for (const QAction* leaf : fLeaves) ButtonList->addItem(StripChar(leaf->text(), u'&'));
}

QAction* TDlgPickButton::PickButton() {
    return ShowModal() == ModalResult::Ok ? fLeaves.value(ButtonList->currentIndex()) : nullptr;
}

}  // namespace fieldor
