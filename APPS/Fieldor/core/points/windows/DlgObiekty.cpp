#include "APPS/Fieldor/core/points/windows/DlgObiekty.h"

#include <QApplication>
#include <QClipboard>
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
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Registry.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/text/TextReader.h"
#include "PLATFORM/ui/Commands.h"

namespace fieldor {

using platform::DataError;
using platform::ModalResult;
using platform::Prompts;
using platform::Registry;

namespace {

constexpr QDir::SortFlags kOrder = QDir::Name | QDir::IgnoreCase | QDir::LocaleAware;
constexpr int kRecentJobs = 25, kDescriptionWidth = 250, kLongPath = 50;
const QString kDescription = QStringLiteral("Tachyra.dsc");
const QString kPlacement = QStringLiteral("Software\\Fieldor\\DlgObiekty");
const QString kTitle = QStringLiteral("Wybierz obiekt");

QString OwnName(const QString& folder) { return QFileInfo(folder).fileName(); }

QString DescriptionOf(const QString& folder) {
    QStringList lines;
    if (auto file = platform::TextReader::Open(platform::ExistingPath(folder + u'/' + kDescription)))
        while (!file->AtEnd()) lines += file->ReadLine();
    return lines.join(u'\n');
}

void Tell(const std::expected<void, QString>& done, TMesg& mesg) {
    if (!done) mesg.error(done.error());
}

Prompts::FileQuestion AskForJob(const QString& folder) {
    return {.title = kTitle,
            .folder = folder,
            .name = QStringLiteral("points.db"),
            .filter = QStringLiteral("Tachyra object (*.db *.DB)"),
            .extension = QStringLiteral("db")};
}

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
        QStyle::StandardPixmap icon;
        const char16_t* hint;
        Action run;
    } steps[] = {{"DirDownBtn", QStyle::SP_ArrowForward, u"Katalog wgłąb", &TDlgObiekty::GoDown},
                 {"DirUpBtn", QStyle::SP_FileDialogToParent, u"Katalog w górę", &TDlgObiekty::GoUp},
                 {"DirNewBtn", QStyle::SP_FileDialogNewFolder, u"Nowy katalog", &TDlgObiekty::NewFolder}};
    for (const auto& step : steps) {
        auto* button = MakeButton(step.name, {}, QString::fromUtf16(step.hint), step.run);
        button->setIcon(style()->standardIcon(step.icon));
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
    Memo->setStyleSheet(QStringLiteral("QPlainTextEdit { background: #ffff80; color: black }"));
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
    auto* open = MakeButton("SpeedButton1", {}, QStringLiteral("Otwórz przy pomocy dialogu"), &TDlgObiekty::OpenByDialog);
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
    Memo->setPlainText(DescriptionOf(folder));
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
    const QString path = platform::ExistingPath(fDescribed + u'/' + kDescription);
    if (const auto saved = platform::WriteTextFile(path, Memo->toPlainText()); !saved) throw DataError(saved.error());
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
    OpenDialogFName = folder;
    SetResult(ModalResult::Ok);
}

void TDlgObiekty::OpenByDialog() {
    auto question = AskForJob(fFolder);
    if (const auto file = Prompts::The().OpenFile(question)) Choose(QFileInfo(*file).absolutePath());
}

void TDlgObiekty::ClearRecent() {
    fRecent.clear();
    ShowRecent();
}

// --- working on jobs

bool TDlgObiekty::IsOpenJob(const QString& folder) const {
    return fSession.HasJob() && QFileInfo(fSession.Job().Folder()) == QFileInfo(folder);
}

// Its windows go on writing into the files that they have open, wherever these are by now.
bool TDlgObiekty::RefuseOpenJob(const QString& folder) const {
    if (IsOpenJob(folder))
        fSession.Mesg().error(QStringLiteral("Obiekt %1 jest teraz otwarty").arg(QDir::toNativeSeparators(folder)));
    return IsOpenJob(folder);
}

void TDlgObiekty::Create() {
    const auto answer = Prompts::The().Input(QStringLiteral("Nazwa obiektu"), QStringLiteral("Nazwa"));
    if (!answer) return;
    const QString name = answer->trimmed(), path = QDir(fFolder).filePath(name);
    if (path.size() > kLongPath)
        fSession.Mesg().warning(QStringLiteral("Za długa nazwa, mogą być problemy z bazą danych - ") +
                                QDir::toNativeSeparators(path));
    const auto made = CreateJob(fFolder, name);
    if (!made) return fSession.Mesg().error(made.error());
    GoTo(fFolder, *made);
    OKBtn->setFocus();
}

void TDlgObiekty::Delete() {
    const QString folder = Selected();
    if (folder.isEmpty()) return;
    const QString question = QStringLiteral("Usunąć obiekt [%1]? (do kosza)").arg(QDir::toNativeSeparators(folder));
    if (!Prompts::The().AskYesNo(question)) return;
    const bool wasOpen = IsOpenJob(folder);
    if (wasOpen && !fSession.CloseJob()) return;
    Memo->document()->setModified(false);
    const auto gone = platform::MoveToTrash(folder);
    Tell(gone, fSession.Mesg());
    if (!gone && wasOpen) fSession.OpenJob(folder);
    Refresh();
}

void TDlgObiekty::Rename() {
    const QString folder = Selected();
    if (folder.isEmpty() || RefuseOpenJob(folder)) return;
    const auto answer = Prompts::The().Input(QStringLiteral("Zmiana nazwy obiektu"), QStringLiteral("Podaj nową nazwę"),
                                             QDir::toNativeSeparators(folder));
    if (!answer || answer->trimmed().isEmpty()) return;
    const QString target = FullPath(*answer);
    if (target == folder) return;
    SaveChangedDescription();
    Tell(RenameJob(folder, target), fSession.Mesg());
    GoTo(fFolder, target);
}

// A name alone stands for a folder of the list.
QString TDlgObiekty::FullPath(const QString& typed) const {
    return QDir::cleanPath(QDir(fFolder).absoluteFilePath(QDir::fromNativeSeparators(typed.trimmed())));
}

void TDlgObiekty::CopyTo() {
    const QString folder = Selected();
    if (folder.isEmpty()) return;
    const auto answer = Prompts::The().Input(QStringLiteral("Kopiowanie"), QStringLiteral("Nazwa obiektu docelowego"),
                                             QDir::toNativeSeparators(folder) + QStringLiteral("-kopia"));
    if (answer && !answer->trimmed().isEmpty()) Copy(folder, FullPath(*answer), {});
}

void TDlgObiekty::CopyFrom() {
    auto question = AskForJob(fFolder);
    const auto file = Prompts::The().OpenFile(question);
    if (!file) return;
    const QString source = QFileInfo(*file).absolutePath();
    Copy(source, QDir(fFolder).filePath(OwnName(source)),
         QStringLiteral("\r\nUwaga! Jeżeli go skopiujesz, zamażesz dane w istniejącym obiekcie!"));
}

void TDlgObiekty::Copy(const QString& source, const QString& target, const QString& warning) {
    if (target == source || RefuseOpenJob(target)) return;
    const QString question =
        QStringLiteral("Obiekt %1 już istnieje, kontynuować ?").arg(QDir::toNativeSeparators(target)) + warning;
    if (IsJob(target) && !Prompts::The().AskYesNo(question)) return;
    SaveChangedDescription();
    Tell(CopyJob(source, target), fSession.Mesg());
    GoTo(fFolder, Selected());
}

void TDlgObiekty::Upgrade() {
    const QString folder = Selected();
    if (!Valid || !Prompts::The().AskYesNo(QStringLiteral("Uaktualnić strukturę obiektu do najnowszej wersji?")))
        return;
    QString why;
    try {
        if (!HasCurrentFormat(folder)) {
            platform::Database job(JobFile(folder));
            return UpdateJobTables(job);
        }
    } catch (const DataError& e) {
        why = QStringLiteral("\r (%1)").arg(QString::fromUtf8(e.what()));
    }
    fSession.Mesg().error(QStringLiteral("Ta baza już jest w formacie nowej wersji lub wystąpił błąd bazy danych") +
                          why);
}

void TDlgObiekty::ShowFolder() { platform::OpenFile(Selected()); }

void TDlgObiekty::NameToClipboard() { QApplication::clipboard()->setText(OwnName(Selected())); }

// --- searching

void TDlgObiekty::FindByName() {
    Find(QStringLiteral("Szukaj obiektu"), QStringLiteral("Podaj nazwę obiektu (lub jej fragment)"),
         QStringLiteral("Szukac dalej?"), [](const QString& folder) { return OwnName(folder); });
}

void TDlgObiekty::FindByDescription() {
    Find(QStringLiteral("Szukaj obiektu po opisie"), QStringLiteral("Podaj fragment opisu obiektu"),
         QStringLiteral("Szukać dalej?"), DescriptionOf);
}

void TDlgObiekty::Find(const QString& title, const QString& prompt, const QString& goOn,
                       QString (*text)(const QString&)) {
    const auto part = Prompts::The().Input(title, prompt);
    if (!part) return;
    bool found = false;
    for (int row = 0; row < Lista->count(); ++row) {
        if (!text(Lista->item(row)->data(Qt::UserRole).toString()).contains(*part, Qt::CaseInsensitive)) continue;
        found = true;
        Lista->setCurrentRow(row);
        if (!Prompts::The().AskYesNo(goOn)) return;
    }
    if (!found) fSession.Mesg().msg(QStringLiteral("Nie znaleziono"));
}

// --- the points of all jobs as text

void TDlgObiekty::Report() {
    const QString proposed = QDir(platform::PathOf(platform::SpecialFolder::Documents)).filePath("export.txt");
    const auto answer =
        Prompts::The().Input(QStringLiteral("Export"), QStringLiteral("Podaj nazwe pliku do zapisu raportu"),
                             QDir::toNativeSeparators(proposed));
    if (!answer || answer->trimmed().isEmpty()) return;
    const QFileInfo file(FullPath(*answer));
    const QString base = file.path() + u'/' + file.completeBaseName();
    struct Listing {
        QString path;
        int decimals;  // of the height; -1: without it
        QString text = {};
    } listings[] = {{file.filePath(), -1}, {base + QStringLiteral(".h1"), 1}, {base + QStringLiteral(".h2"), 2}};
    if (std::any_of(std::begin(listings), std::end(listings), [](const Listing& l) { return QFile::exists(l.path); }) &&
        !Prompts::The().AskYesNo(QStringLiteral("Plik %1 już istnieje, zastąpić go ?").arg(*answer)))
        return;

    const platform::NumberStyle style = fSession.Format().Style();
    for (int row = 0; row < Lista->count(); ++row) {
        const QString folder = Lista->item(row)->data(Qt::UserRole).toString();
        try {
            PointBase job(folder);
            platform::Query points(job.Database(), "select Nr, X, Y, H from POINTS order by NrNum, Nr");
            for (points.Open(); !points.Eof(); points.Next()) {
                const auto value = [&](QStringView column, int decimals) {
                    return u' ' + platform::FixedNumber(points.Number(column).value_or(0), decimals, style);
                };
                const QString line = points.Text(u"Nr") + u'#' + OwnName(folder) + value(u"X", 2) + value(u"Y", 2);
                for (Listing& listing : listings)
                    listing.text += line + (listing.decimals < 0 ? QString() : value(u"H", listing.decimals)) + u'\n';
            }
        } catch (const DataError&) {
            Prompts::The().Tell(QDir::toNativeSeparators(folder) + QStringLiteral(" to nie jest obiekt Tachyra"));
        }
    }
    for (const Listing& listing : listings)
        if (const auto written = platform::WriteTextFile(listing.path, listing.text); !written)
            throw DataError(listing.path + QStringLiteral(": ") + written.error());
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
