#include "APPS/Morvel/exchange/ValidatorWindow.h"

#include <QApplication>
#include <QCheckBox>
#include <QDateTime>
#include <QDir>
#include <QDropEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QPointer>
#include <QPushButton>

#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Producer.h"
#include "APPS/Morvel/validator/Validator.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using namespace platform;
using misc::GetTranslatedMessage;

namespace morvel {
namespace {

// Empty for 2013, which has none.
QString SchemaSetFor(const QString& path) {
    const int edition = DetectGmlEdition(path);
    if (edition == 3) return DetectGmlProducer(path) == kGmlTurboEwid ? u"MapaZas2015+2021"_s : u"MapaZas2021"_s;
    return edition == 2 ? u"MapaZas2015"_s : QString();
}

QString ReportOf(const QString& path, const XmlValidation& result) {
    const auto line = [](const char* key, const QString& label, const QString& value) -> QString {
        return GetTranslatedMessage(key, label) + u": "_s + value;
    };
    const QString kind = path.endsWith(u".gml", Qt::CaseInsensitive) ? u"GML"_s : u"XML"_s;
    QString software = (QApplication::applicationName() + u' ' + QApplication::applicationVersion()).trimmed();
    if (!GmlMakerAddress.isEmpty()) software += u" (%1)"_s.arg(GmlMakerAddress);
    const QString verdict = result.IsValid() ? GetTranslatedMessage(u"POSITIVE"_s, u"POZYTYWNY"_s)
                                             : GetTranslatedMessage(u"NEGATIVE"_s, u"NEGATYWNY"_s);
    return QStringList{GetTranslatedMessage(u"msgReportTitle"_s, u"Raport z walidacji pliku %s"_s).replace("%s", kind),
                       u"============================"_s,
                       {},
                       line("msgDate", u"Data"_s, QDateTime::currentDateTime().toString(u"yyyy-MM-dd HH:mm:ss")),
                       line("msgFileName", u"Nazwa pliku"_s, QFileInfo(path).fileName()),
                       line("Software", u"Oprogramowanie"_s, software),
                       {},
                       line("msgXMLparserUsed", u"Użyty parser XML"_s, u"Xerces-C++ (Apache)"_s),
                       {},
                       result.Messages(),
                       {},
                       line("msgValidationResult", u"Wynik walidacji"_s, verdict),
                       u"--------------------------"_s}
        .join(u'\n');
}

}  // namespace

TXmlValidFrmMain::TXmlValidFrmMain(QWidget* parent)
    : Form(parent),
      SchemasPath(PathOf(SpecialFolder::CommonDocuments) + u"/Halvane/Oskan/Schemas/"_s),
      fReport(new QPlainTextEdit),
      fSave(new QPushButton(u"Zapisz raport"_s)),
      fSought(new QLineEdit),
      fMatchCase(new QCheckBox(u"Uwzględnij wielkość liter"_s)) {
    setWindowTitle(u"Oskan"_s);
    setWindowFlag(Qt::Dialog);  // stays above its parent
    setAcceptDrops(true);
    resize(820, 560);
    QFont font(u"Courier New"_s);
    font.setStyleHint(QFont::Monospace);
    fReport->setObjectName(u"Memo1"_s);
    fReport->setFont(font);
    fReport->setReadOnly(true);
    fReport->setAcceptDrops(false);
    fReport->setPlaceholderText(u"Schematy XSD umieść w folderze %1MapaZas2021 lub MapaZas2015."_s.arg(SchemasPath));

    auto* open = new QPushButton(u"Wczytaj plik XML"_s);
    OnClick(open, [this] { Open(); });
    OnClick(fSave, [this] { Save(); });
    fSave->setEnabled(false);
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(open);
    buttons->addWidget(fSave);
    buttons->addStretch();
    auto* column = new QVBoxLayout(this);
    column->addWidget(fReport);
    column->addWidget(CreateSearchBar());
    column->addLayout(buttons);
    CreateMenus();
}

TXmlValidFrmMain& TXmlValidFrmMain::Shown() {
    static QPointer<TXmlValidFrmMain> window;
    if (!window) window = new TXmlValidFrmMain(Morvel().Window().Widget());
    window->Show();
    return *window;
}

QWidget* TXmlValidFrmMain::CreateSearchBar() {
    auto* bar = new QWidget(this);
    auto* next = new QPushButton(u"Znajdź następny"_s);
    auto* row = new QHBoxLayout(bar);
    row->setContentsMargins({});
    fSought->setObjectName(u"EditFind"_s);
    for (QWidget* control : std::initializer_list<QWidget*>{fSought, fMatchCase, next}) row->addWidget(control);
    OnClick(next, [this] { FindNext(); });
    connect(fSought, &QLineEdit::returnPressed, next, &QPushButton::click);
    bar->hide();
    return bar;
}

void TXmlValidFrmMain::CreateMenus() {
    QMenu& file = AddMenu(u"Plik"_s);
    AddItem(file, u"Wczytaj"_s, u"Wczytaj plik XML..."_s, {}, [this] { Open(); });
    fSaveItem = AddItem(file, u"Zapisz"_s, u"Zapisz raport..."_s, {}, [this] { Save(); });
    fSaveItem->setEnabled(false);
    AddItem(
        file, u"Zamknij"_s, u"Zamknij"_s, {}, [this] { Close(); }, platform::RunAnyway);
    QMenu& edit = AddMenu(u"Edycja"_s);
    AddItem(edit, u"Kopiuj"_s, u"Kopiuj"_s, u"Ctrl+C"_s, [this] { fReport->copy(); });
    AddItem(edit, u"Zaznacz"_s, u"Zaznacz wszystko"_s, u"Ctrl+A"_s, [this] { fReport->selectAll(); });
    AddItem(edit, u"Znajdz"_s, u"Znajdź..."_s, u"Ctrl+F"_s, [this] {
        fReport->moveCursor(QTextCursor::Start);
        fSought->parentWidget()->show();
        fSought->setFocus();
    });
    AddItem(AddMenu(u"Narzędzia"_s), u"Schematy"_s, u"Schematy XSD..."_s, {}, [this] {
        QDir().mkpath(SchemasPath);
        OpenFile(SchemasPath);
    });
}

QString TXmlValidFrmMain::SchemaFolderFor(const QString& path) const {
    const QString own = QFileInfo(path).absolutePath();
    if (HoldsSchemas(own)) return own;
    const QString name = SchemaSetFor(path), set = SchemasPath + name;
    if (name.isEmpty()) return own;
    if (HoldsSchemas(set)) return set;
    const QString warning =
        u"Brak preinstalowanych schematów aplikacyjnych. Wyniki walidacji mogą być nieprawidłowe. "
        "Aby rozwiązać problem, ponownie zainstaluj %1 lub umieść pliki XSD w folderze %2"_s;
    Prompts::The().Tell(warning.arg(QApplication::applicationName(), set), Prompts::Icon::Warning);
    return own;
}

void TXmlValidFrmMain::XmlOpen(const QString& path) {
    FRecentPath = path;
    const QString schemas = SchemaFolderFor(path);
    fReport->setPlainText(path + u'\n' + GetTranslatedMessage(u"msgFileIsValidated"_s, u"Trwa walidacja pliku"_s) +
                          u"..."_s);
    QApplication::processEvents(QEventLoop::ExcludeUserInputEvents);
    const BusyCursor busy;
    try {
        fReport->setPlainText(ReportOf(path, ValidateXmlFile(path, schemas, SchemasPath)));
    } catch (const Progress::Stopped&) {
        return fReport->setPlainText(path + u"\nPrzerwano walidację."_s);
    }
    fSave->setEnabled(true);
    fSaveItem->setEnabled(true);
}

void TXmlValidFrmMain::Open() {
    const QString all = GetTranslatedMessage(u"All files"_s, u"Wszystkie pliki"_s);
    Prompts::FileQuestion question{.title = u"Wczytaj plik XML"_s,
                                   .filter = u"XML, GML (*.xml *.gml);;%1 (*)"_s.arg(all)};
    if (const auto path = Prompts::The().OpenFile(question)) XmlOpen(*path);
}

void TXmlValidFrmMain::Save() {
    const QFileInfo checked(FRecentPath);
    Prompts::FileQuestion question{
        .title = u"Zapisz raport"_s,
        .folder = checked.path(),
        .name = checked.fileName() + QDateTime::currentDateTime().toString(u".yyyy-MM-dd_HH-mm") + u".txt"_s,
        .filter = u"TXT (*.txt);;All files (*)"_s,
        .extension = u"txt"_s};
    const auto path = Prompts::The().SaveFile(question);
    if (!path) return;
    if (const auto saved = WriteNotes(*path, fReport->toPlainText()); !saved)
        throw std::runtime_error(saved.error().toStdString());
}

void TXmlValidFrmMain::FindNext() {
    const auto flags = fMatchCase->isChecked() ? QTextDocument::FindCaseSensitively : QTextDocument::FindFlags();
    if (!fReport->find(fSought->text(), flags)) {
        fReport->moveCursor(QTextCursor::Start);
        if (!fReport->find(fSought->text(), flags)) return;
    }
    fReport->setFocus();
}

void TXmlValidFrmMain::dragEnterEvent(QDragEnterEvent* event) { event->setAccepted(event->mimeData()->hasUrls()); }

void TXmlValidFrmMain::dropEvent(QDropEvent* event) {
    for (const QUrl& url : event->mimeData()->urls())
        if (url.isLocalFile()) RunCommand([&] { XmlOpen(url.toLocalFile()); });
}

}  // namespace morvel
