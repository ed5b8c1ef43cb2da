#include <QDialogButtonBox>
#include <QFile>
#include <QFileInfo>
#include <QPrintDialog>
#include <QPrintPreviewDialog>
#include <QPrinterInfo>
#include <QPushButton>
#include <stdexcept>

#include "APPS/Fieldor/core/reports/windows/ReportEditorWindow.h"
#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/text/TextReader.h"
#include "PLATFORM/ui/ModalGuard.h"

using namespace Qt::StringLiterals;
using platform::Prompts;
using platform::RichText;

namespace fieldor {
namespace {

const QString kToOpen = u"Pliki RTF (*.rtf);;Wszystkie pliki (*)"_s;
const QString kToSave = u"Pliki RTF (*.rtf);;Pliki TXT (*.txt);;Wszystkie pliki (*)"_s;

template <class T, class E>
T Checked(std::expected<T, E> result, const QString& file) {
    QString why;
    if constexpr (std::is_same_v<E, platform::ReadError>) {
        if (!result) why = result.error().Message();
    } else if (!result) {
        why = result.error();
    }
    if (!result) throw std::runtime_error((file + u": "_s + why).toStdString());
    if constexpr (!std::is_void_v<T>) return std::move(*result);
}

bool IsPlainText(const QString& path) { return QFileInfo(path).suffix().compare(u"txt", Qt::CaseInsensitive) == 0; }

platform::RtfText ReadDocument(const QString& path, const QTextCharFormat& letters) {
    if (IsPlainText(path)) {
        platform::RtfText text;
        auto reader = Checked(platform::TextReader::Open(path), path);
        while (!reader.AtEnd()) {
            platform::Paragraph paragraph{{{reader.ReadLine(), letters}}, {}, letters};
            text.body.emplace_back(std::move(paragraph));
        }
        return text;
    }
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) throw std::runtime_error((path + u": "_s + file.errorString()).toStdString());
    return Checked(platform::ReadRtf(file.readAll()), path);
}

// Paragraphs and rows each in a line of their own, an empty one before a table; a blank follows every text.
QString FileText(const RichText& text) {
    QString all;
    const auto add = [&](const platform::Paragraph& paragraph) {
        all += paragraph.Text().replace(QChar::LineSeparator, u' ') + u' ';
    };
    for (const platform::TextBlock& block : platform::BlocksOf(text.Body())) {
        if (const auto* paragraph = std::get_if<platform::Paragraph>(&block)) {
            add(*paragraph);
            all += u'\n';
            continue;
        }
        all += u'\n';
        for (const platform::TableRow& row : std::get<platform::TextTable>(block).rows) {
            for (const platform::TableCell& cell : row.cells) std::ranges::for_each(cell.text, add);
            all += u'\n';
        }
    }
    return all;
}

// A document of a word processor loses what reports don't have: its former state is kept beside it.
void WriteDocument(const RichText& text, const QString& path) {
    if (!BackupToBak(path)) throw std::runtime_error((path + u": nie można zachować kopii *.BAK"_s).toStdString());
    Checked(IsPlainText(path) ? platform::WriteNotes(path, FileText(text)) : platform::WriteFile(path, text.ToRtf()),
            path);
}

}  // namespace

void TFEdytor::Otworz() {
    Prompts::FileQuestion question{
        .title = u"Otwórz"_s, .folder = fJob().folder, .name = {}, .filter = kToOpen, .extension = {}};
    if (!MayDiscard()) return;
    const auto path = Prompts::The().OpenFile(question);
    if (!path) return;
    const platform::RtfText text = ReadDocument(*path, NormalTextA);
    Replace([&] { fText.Take(text); });
    fFileName = *path;
    RaportTitle = QFileInfo(*path).completeBaseName();
}

// False: cancelled. A failure is told and leaves the text marked as modified.
bool TFEdytor::Zachowaj() {
    if (fFileName.isEmpty()) return ZachowajJako();
    WriteDocument(fText, fFileName);
    fText.SetModified(false);
    return true;
}

bool TFEdytor::ZachowajJako() {
    Prompts::FileQuestion question{.title = u"Zachowaj jako"_s,
                                   .folder = fJob().folder,
                                   .name = QFileInfo(fFileName).fileName(),
                                   .filter = kToSave,
                                   .extension = u"rtf"_s};
    const auto path = Prompts::The().SaveFile(question);
    if (!path) return false;
    WriteDocument(fText, *path);
    fFileName = *path;
    fText.SetModified(false);
    return true;
}

// A file that can't be read stays as it is.
void TFEdytor::DopiszDoPliku() {
    Prompts::FileQuestion question{
        .title = u"Dopisz do pliku"_s, .folder = fJob().folder, .name = {}, .filter = kToSave, .extension = u"rtf"_s};
    question.replaces = false;
    const auto path = Prompts::The().SaveFile(question);
    if (!path) return;
    std::vector<platform::RtfText> texts;
    if (QFile::exists(*path)) texts.push_back(ReadDocument(*path, NormalTextA));
    texts.push_back(fText.Content());
    RichText WPStorage;
    WPStorage.Take(fText.Page(), texts);
    WriteDocument(WPStorage, *path);
}

void TFEdytor::ZapiszJakoTxt() {
    Prompts::FileQuestion question{
        .title = u"Zapisz jako txt"_s, .folder = fJob().folder, .name = {}, .filter = kToSave, .extension = u"txt"_s};
    question.chosenFilter = u"Pliki TXT (*.txt)"_s;
    const auto path = Prompts::The().SaveFile(question);
    if (!path) return;
    Checked(platform::WriteNotes(*path, FileText(fText)), *path);
}

void TFEdytor::WstawPlik() {
    Prompts::FileQuestion question{
        .title = u"Wstaw plik"_s, .folder = fJob().folder, .name = {}, .filter = kToOpen, .extension = {}};
    const auto path = Prompts::The().OpenFile(question);
    if (!path) return;
    const platform::RtfText text = ReadDocument(*path, NormalTextA);
    fText.MakeRoomFor(text);
    WPRichText->Insert(text.body);
}

void TFEdytor::WstawRysunek() {
    Prompts::FileQuestion question{.title = u"Wstaw rysunek"_s,
                                   .folder = fJob().folder,
                                   .name = {},
                                   .filter = u"*.bmp (*.bmp)"_s,
                                   .extension = {}};
    const auto path = Prompts::The().OpenFile(question);
    if (!path) return;
    const QImage picture(*path);
    if (picture.isNull()) throw std::runtime_error((*path + u": nie można odczytać rysunku"_s).toStdString());
    WPRichText->InsertPicture(picture);
}

QPrinter& TFEdytor::Printer() {
    if (!fPrinter) fPrinter = std::make_unique<QPrinter>(QPrinter::HighResolution);
    return *fPrinter;
}

// The file of the last print holds another report. False: the user cancelled.
bool TFEdytor::AskForPrintFile() {
    const QFileInfo last(Printer().outputFileName());
    if (!last.exists()) return true;
    Prompts::FileQuestion question{.title = u"Drukuj do pliku"_s,
                                   .folder = last.absolutePath(),
                                   .name = last.fileName(),
                                   .filter = u"Pliki PDF (*.pdf)"_s,
                                   .extension = u"pdf"_s};
    const auto path = Prompts::The().SaveFile(question);
    if (path) Printer().setOutputFileName(*path);
    return path.has_value();
}

void TFEdytor::Drukuj(RichText::Pages pages) {
    if (Printer().outputFileName().isEmpty() && QPrinterInfo::defaultPrinter().isNull()) return DrukujZPytaniem(pages);
    if (!AskForPrintFile()) return;
    const platform::BusyCursor busy;
    Printer().setDocName(RaportTitle);
    if (!fText.Print(Printer(), pages)) throw std::runtime_error("Drukowanie nie powiodło się");
}

void TFEdytor::DrukujZPytaniem(RichText::Pages pages) {
    const platform::Waiting waiting;
    QPrintDialog dialog(&Printer(), this);
    dialog.setOption(QAbstractPrintDialog::PrintPageRange);
    dialog.setMinMax(1, fText.PageCount());
    if (dialog.exec() != QDialog::Accepted) return;
    Printer().setDocName(RaportTitle);
    const bool range = Printer().printRange() == QPrinter::PageRange;
    if (!fText.Print(Printer(), pages, range ? Printer().fromPage() : 1, range ? Printer().toPage() : 0))
        throw std::runtime_error("Drukowanie nie powiodło się");
    Printer().setPrintRange(QPrinter::AllPages);
}

bool TFEdytor::UstawieniaDrukarki() {
    const platform::Waiting waiting;
    QPrintDialog dialog(&Printer(), this);
    dialog.setWindowTitle(u"Ustawienia drukarki"_s);
    for (auto* buttons : dialog.findChildren<QDialogButtonBox*>())
        if (QPushButton* ok = buttons->button(QDialogButtonBox::Ok)) ok->setText(u"OK"_s);  // nothing is printed
    return dialog.exec() == QDialog::Accepted;
}

void TFEdytor::Podglad() {
    const platform::Waiting waiting;
    QPrintPreviewDialog preview(&Printer(), this);
    preview.setWindowTitle(u"Podgląd wydruku"_s);
    preview.resize(size());
    connect(&preview, &QPrintPreviewDialog::paintRequested, this, [this](QPrinter* printer) { fText.Print(*printer); });
    preview.exec();
}

}  // namespace fieldor
