#include "APPS/Fieldor/core/points/windows/JobsDialog.h"

#include <QComboBox>
#include <QDateTime>
#include <QDir>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QSplitter>
#include <QStyle>
#include <QVBoxLayout>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Registry.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/HouseStyle.h"
#include "PLATFORM/ui/Icons.h"

namespace fieldor {

using platform::DataError;
using platform::ModalResult;
using platform::Prompts;
using platform::Registry;

namespace {

constexpr QDir::SortFlags kOrder = QDir::Name | QDir::IgnoreCase | QDir::LocaleAware;
constexpr int kRecentJobs = 25, kDescriptionWidth = 250;
const QString kPlacement = QStringLiteral("Software\\Fieldor\\DlgObiekty");
const QString kTitle = QStringLiteral("Wybierz obiekt");

QString OwnName(const QString& folder) { return QFileInfo(folder).fileName(); }

}  // namespace

TDlgObiekty::TDlgObiekty(Session& session) : fSession(session), fFolder(QDir::currentPath()), fStart(fFolder) {
    setObjectName(QStringLiteral("DlgObiekty"));
    setWindowTitle(kTitle);
    auto* menus = new QMenuBar;
    FileMenu = menus->addMenu(QStringLiteral("Ostatnio używane"));
    FileMenu->setObjectName(QStringLiteral("FileMenu"));
    Splitter = new QSplitter;
    Splitter->setObjectName(QStringLiteral("Splitter"));
    Splitter->setChildrenCollapsible(false);
    Splitter->addWidget(MakeList());
    Splitter->addWidget(MakeDescription());
    Splitter->setStretchFactor(0, 1);

    auto* all = new QVBoxLayout(this);
    all->setMenuBar(menus);
    all->addWidget(Splitter, 1);
    all->addLayout(MakeButtons());
    MakeMenu();
    SetUpForm(session.Setup(), *this);
    LoadPlacement();

    OnShow = [this] { Activate(); };
    OnCloseQuery = [this] {
        if (Result() == ModalResult::Ok) Accept();
        return true;
    };
    OnClose = [this] { SavePlacement(); };
}

QPushButton* TDlgObiekty::MakeButton(const char* name, const QString& caption, const QString& hint, Action run) {
    auto* button = new QPushButton(caption);
    button->setObjectName(QString::fromLatin1(name));
    button->setToolTip(hint);
    platform::OnClick(button, [this, run] { (this->*run)(); });
    return button;
}

QWidget* TDlgObiekty::MakeList() {
    auto* side = new QWidget;
    auto* layout = new QVBoxLayout(side);
    layout->setContentsMargins({});
    auto* top = new QHBoxLayout;
    fCaption = new QLabel(QStringLiteral("Lista obiektów:"));
    fCaption->installEventFilter(this);
    top->addWidget(fCaption, 1);
    const struct {
        const char* name;
        const char* icon;
        const char16_t* hint;
        Action run;
    } steps[] = {{"DirDownBtn", "folderinto", u"Katalog wgłąb", &TDlgObiekty::GoDown},
                 {"DirUpBtn", "folderup", u"Katalog w górę", &TDlgObiekty::GoUp},
                 {"DirNewBtn", "foldernew", u"Nowy katalog", &TDlgObiekty::NewFolder}};
    for (const auto& step : steps) {
        auto* button = MakeButton(step.name, {}, QString::fromUtf16(step.hint), step.run);
        button->setIcon(platform::Icon(step.icon));
        button->setFocusPolicy(Qt::NoFocus);
        top->addWidget(button);
    }
    DriveCB = new QComboBox;
    DriveCB->setObjectName(QStringLiteral("DriveCB"));
    DriveCB->setToolTip(QStringLiteral("Zmiana dysku"));
    for (const QFileInfo& drive : QDir::drives()) DriveCB->addItem(QDir::toNativeSeparators(drive.absolutePath()));
    connect(DriveCB, &QComboBox::textActivated, this,
            [this](const QString& drive) { platform::RunCommand([&] { GoTo(QDir::fromNativeSeparators(drive)); }); });
    top->addWidget(DriveCB);
    layout->addLayout(top);

    Lista = new QListWidget;
    Lista->setObjectName(QStringLiteral("Lista"));
    Lista->setContextMenuPolicy(Qt::ActionsContextMenu);
    Lista->installEventFilter(this);
    connect(Lista, &QListWidget::currentItemChanged, this, [this] { platform::Guard([this] { ListaChange(); }); });
    connect(Lista, &QListWidget::itemDoubleClicked, this, [this] {
        if (Valid)
            OKBtn->click();
        else
            platform::RunCommand([this] { GoDown(); });
    });
    layout->addWidget(Lista);

    auto* find = new QHBoxLayout;
    find->addWidget(MakeButton("FindSB", QStringLiteral("Szukaj obiektu"), QStringLiteral("Szukaj obiektu"),
                               &TDlgObiekty::FindByName));
    find->addWidget(MakeButton("FindOpisSB", QStringLiteral("Szukaj opisu"), QStringLiteral("Szukaj opisu"),
                               &TDlgObiekty::FindByDescription));
    layout->addLayout(find);
    return side;
}

QWidget* TDlgObiekty::MakeDescription() {
    auto* panel = new QWidget;
    panel->setObjectName(QStringLiteral("OpisPanel"));
    auto* layout = new QVBoxLayout(panel);
    layout->setContentsMargins({});
    layout->addWidget(new QLabel(QStringLiteral("Opis wybranego obiektu:")));
    Memo = new QPlainTextEdit;
    Memo->setObjectName(QStringLiteral("Memo"));
    platform::Tint(*Memo, platform::kMarkerYellow);
    Memo->setTabChangesFocus(true);
    layout->addWidget(Memo, 1);
    layout->addWidget(MakeButton("Zapisz", QStringLiteral("Zapisz opis"), QStringLiteral("Zapisz opis"),
                                 &TDlgObiekty::SaveDescription));
    layout->addWidget(new QLabel(QStringLiteral("Data i czas ostatniej zmiany:")));
    DataZm = new QLineEdit;
    DataZm->setObjectName(QStringLiteral("DataZm"));
    DataZm->setReadOnly(true);
    DataZm->setFocusPolicy(Qt::NoFocus);
    layout->addWidget(DataZm);
    return panel;
}

QLayout* TDlgObiekty::MakeButtons() {
    auto* box = new QGroupBox(QStringLiteral("Obiekt"));
    auto* operations = new QHBoxLayout(box);
    operations->addWidget(MakeButton("Utworz", QStringLiteral("&Utwórz"), {}, &TDlgObiekty::Create));
    operations->addWidget(MakeButton("DelBtn", QStringLiteral("&Kasuj"), {}, &TDlgObiekty::Delete));
    operations->addWidget(MakeButton("CopyToBtn", QStringLiteral("K&opiuj na"),
                                     QStringLiteral("Kopiowanie obiektu na dyskietkę"), &TDlgObiekty::CopyTo));
    operations->addWidget(MakeButton("CopyFromBtn", QStringLiteral("Ko&piuj z  "),
                                     QStringLiteral("Odtwarzanie obiektu z dyskietki"), &TDlgObiekty::CopyFrom));
    OKBtn = new QPushButton(QStringLiteral("&OK"));
    OKBtn->setObjectName(QStringLiteral("OKBtn"));
    OKBtn->setDefault(true);
    SetResultOf(OKBtn, ModalResult::Ok);
    auto* cancel = new QPushButton(QStringLiteral("&Anuluj"));
    cancel->setObjectName(QStringLiteral("CancelBtn"));
    SetResultOf(cancel, ModalResult::Cancel);

    auto* row = new QHBoxLayout;
    row->addWidget(box);
    row->addStretch();
    auto* open =
        MakeButton("SpeedButton1", {}, QStringLiteral("Otwórz przy pomocy dialogu"), &TDlgObiekty::OpenByDialog);
    open->setIcon(style()->standardIcon(QStyle::SP_DialogOpenButton));
    row->addWidget(open);
    row->addWidget(OKBtn);
    row->addWidget(cancel);
    return row;
}

void TDlgObiekty::MakeMenu() {
    const std::pair<const char16_t*, Action> commands[] = {
        {u"Zmień nazwę", &TDlgObiekty::Rename},
        {u"Usuń", &TDlgObiekty::Delete},
        {u"Wyczyść 'Ostatnio używane'", &TDlgObiekty::ClearRecent},
        {u"Wyświetl katalog", &TDlgObiekty::ShowFolder},
        {u"Nazwa katalogu do schowka", &TDlgObiekty::NameToClipboard},
        {nullptr, nullptr},
        {u"Aktualizacja do 4.0", &TDlgObiekty::Upgrade},
        {u"Raport", &TDlgObiekty::Report},
    };
    for (const auto& [caption, run] : commands) {
        auto* item = new QAction(QString::fromUtf16(caption), Lista);
        item->setSeparator(!caption);
        if (run) platform::OnClick(item, [this, run = run] { (this->*run)(); });
        Lista->addAction(item);
    }
}

// --- the list

bool TDlgObiekty::eventFilter(QObject* object, QEvent* event) {
    if (object == fCaption && event->type() == QEvent::MouseButtonDblClick)
        platform::RunCommand([this] { FindByDescription(); });
    if (object == Lista && event->type() == QEvent::KeyRelease) {
        const auto* key = static_cast<QKeyEvent*>(event);
        if (key->modifiers() & Qt::KeypadModifier && key->key() == Qt::Key_Plus)
            platform::RunCommand([this] { GoDown(); });
        if (key->modifiers() & Qt::KeypadModifier && key->key() == Qt::Key_Minus)
            platform::RunCommand([this] { GoUp(); });
    }
    return Form::eventFilter(object, event);
}

void TDlgObiekty::Activate() {
    OpenDialogFName.clear();
    const bool again = QFileInfo::exists(lastPick);
    GoTo(again ? QFileInfo(lastPick).absolutePath() : fStart, lastPick);
    Lista->setFocus();
}

void TDlgObiekty::GoTo(const QString& folder, const QString& select) {
    fFolder = QDir(folder).absolutePath();
    {
        const QSignalBlocker quiet(Lista);
        Lista->clear();
        const QIcon icon = style()->standardIcon(QStyle::SP_DirIcon);
        for (const QFileInfo& entry : QDir(fFolder).entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot, kOrder)) {
            auto* item = new QListWidgetItem(icon, entry.fileName(), Lista);
            item->setData(Qt::UserRole, entry.absoluteFilePath());
            if (entry.absoluteFilePath() == select) Lista->setCurrentItem(item);
        }
        if (!Lista->currentItem()) Lista->setCurrentRow(0);
    }
    ListaChange();
}

QString TDlgObiekty::Selected() const {
    const auto* item = Lista->currentItem();
    return item ? item->data(Qt::UserRole).toString() : QString();
}

QString TDlgObiekty::CurrSel() const { return OpenDialogFName.isEmpty() ? Selected() : OpenDialogFName; }

void TDlgObiekty::ListaChange() {
    SaveChangedDescription();
    const QString folder = Selected();
    Valid = !folder.isEmpty() && IsJob(folder);
    OKBtn->setEnabled(Valid);
    Lista->setToolTip(QDir::toNativeSeparators(folder));
    setWindowTitle(kTitle + QStringLiteral("     [%1]").arg(QDir::toNativeSeparators(fFolder)));
    fDescribed = Valid ? folder : QString();
    Memo->setReadOnly(!Valid);
    DataZm->clear();
    if (!Valid) {
        Memo->setPlainText(folder.isEmpty() ? QStringLiteral("Pusta lista obiektów - naciśnij przycisk \"Utwórz\"")
                                            : QStringLiteral("To nie jest obiekt Tachyra"));
        return;
    }
    Memo->setPlainText(JobDescription(folder));
    const QFileInfo options(platform::ExistingPath(folder + u'/' + kOptionsFile)), itself(folder);
    if (options.exists()) DataZm->setText(QLocale().toString(options.lastModified(), QLocale::ShortFormat));
    const QDateTime born = itself.birthTime().isValid() ? itself.birthTime() : itself.metadataChangeTime();
    DataZm->setToolTip(QStringLiteral("Data utworzenia obiektu: ") + born.toString(QStringLiteral("d-M-yyyy")));
}

// What was typed for one job must not vanish when another one is selected.
void TDlgObiekty::SaveChangedDescription() {
    if (!Memo->document()->isModified() || fDescribed.isEmpty() || !IsJob(fDescribed)) return;
    const QString question = QStringLiteral("Zapisać opis obiektu %1 ?").arg(OwnName(fDescribed));
    if (Prompts::The().AskYesNo(question)) SaveDescription();
    Memo->document()->setModified(false);
}

void TDlgObiekty::SaveDescription() {
    if (fDescribed.isEmpty()) return;
    if (const auto saved = DescribeJob(fDescribed, Memo->toPlainText()); !saved) throw DataError(saved.error());
    Memo->document()->setModified(false);
}

void TDlgObiekty::GoDown() {
    if (!Selected().isEmpty()) GoTo(Selected());
}

void TDlgObiekty::GoUp() { GoTo(QFileInfo(fFolder).absolutePath(), fFolder); }

void TDlgObiekty::NewFolder() {
    const auto name = Prompts::The().Input(QStringLiteral("Nowy katalog"), QStringLiteral("Podaj nazwę katalogu"));
    if (!name || name->trimmed().isEmpty()) return;
    const auto made = CreateFolder(fFolder, name->trimmed());
    if (!made) throw DataError(made.error());
    GoTo(fFolder, *made);
}

// --- choosing

void TDlgObiekty::Accept() {
    if (OpenDialogFName.isEmpty() && Memo->document()->isModified()) SaveDescription();
    lastPick = CurrSel();
    fRecent.removeAll(lastPick);
    fRecent.prepend(lastPick);
    fRecent = fRecent.first(std::min<qsizetype>(fRecent.size(), kRecentJobs));
    ShowRecent();
}

void TDlgObiekty::ShowRecent() {
    FileMenu->clear();
    for (const QString& folder : fRecent)
        platform::OnClick(FileMenu->addAction(QDir::toNativeSeparators(folder)), [this, folder] { Choose(folder); });
}

void TDlgObiekty::Choose(const QString& folder) {
    if (!IsJob(folder)) return fSession.Mesg().error(folder + QStringLiteral(" to nie jest obiekt Tachyra"));
    SaveChangedDescription();
    OpenDialogFName = folder;
    SetResult(ModalResult::Ok);
}

void TDlgObiekty::OpenByDialog() {
    if (const auto folder = AskForJob()) Choose(*folder);
}

std::optional<QString> TDlgObiekty::AskForJob() const {
    Prompts::FileQuestion question{.title = kTitle,
                                   .folder = fFolder,
                                   .name = QStringLiteral("points.db"),
                                   .filter = QStringLiteral("Tachyra object (*.db *.DB)"),
                                   .extension = QStringLiteral("db")};
    const auto file = Prompts::The().OpenFile(question);
    return file ? std::optional(QFileInfo(*file).absolutePath()) : std::nullopt;
}

void TDlgObiekty::ClearRecent() {
    fRecent.clear();
    ShowRecent();
}

// --- placement, kept for each user

void TDlgObiekty::LoadPlacement() {
    const auto read = [](const char* value) {
        return Registry::Read(Registry::Root::CurrentUser, kPlacement, QString::fromLatin1(value)).value_or(QString());
    };
    resize(760, 520);
    restoreGeometry(QByteArray::fromBase64(read("Geometry").toLatin1()));
    const int described = read("OpisWidth").toInt();
    Splitter->setSizes({10'000, described > 0 ? described : kDescriptionWidth});
    fRecent = read("Recent").split(u'|', Qt::SkipEmptyParts);
    ShowRecent();
}

void TDlgObiekty::SavePlacement() {
    const std::pair<const char*, QString> values[] = {{"Geometry", QString::fromLatin1(saveGeometry().toBase64())},
                                                      {"OpisWidth", QString::number(Splitter->sizes().last())},
                                                      {"Recent", fRecent.join(u'|')}};
    for (const auto& [name, value] : values)
        Registry::Write(Registry::Root::CurrentUser, kPlacement, QString::fromLatin1(name), value);
}

void TDlgObiekty::ForgetPlacement() {
    for (const char* name : {"Geometry", "OpisWidth", "Recent"})
        Registry::Write(Registry::Root::CurrentUser, kPlacement, QString::fromLatin1(name), {});
}

}  // namespace fieldor
