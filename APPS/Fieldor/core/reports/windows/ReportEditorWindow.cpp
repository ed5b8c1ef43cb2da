/*
 * Builds the editor window around a single rich text and controls when that text may be replaced.
 * Reports come in through ShowReport or FileReport, and Load appends them to the text without
 * emptying it, so ClearText has to come first where a fresh text is wanted. ClearText asks about
 * unsaved changes through MayDiscard, as closing the window does. The modified flag decides
 * whether that question comes up, so the methods here set or restore it with care.
 */
#include "APPS/Fieldor/core/reports/windows/ReportEditorWindow.h"

#include <QGridLayout>
#include <QScreen>

#include "APPS/Fieldor/core/reports/windows/Ruler.h"
#include "APPS/Fieldor/core/reports/windows/TextDialogs.h"
#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "APPS/Fieldor/core/services/windows/Keystrokes.h"
#include "APPS/Fieldor/core/services/windows/Translation.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;
using platform::Prompts;

namespace fieldor {
TFEdytor::TFEdytor(TSetup& setup, std::function<OpenJob()> job, QWidget* owner)
    : Form(owner), fSetup(setup), fJob(std::move(job)), fBuffer([this] {
          const QString name = u"bufor.rap"_s;
          // The job is asked whenever the path is needed, so the buffer follows the job that is
          // open. A job without a folder, or one that may not be written to, falls back to the
          // program's file.
          const auto [folder, mayBeWritten] = fJob();
          const bool withJob = fSetup.LocalBufor == 1 && !folder.isEmpty() && mayBeWritten;
          return withJob ? folder + u'/' + name : ProgramDirFileToWrite(name);
      }) {
    setObjectName(u"FEdytor"_s);
    setWindowTitle(u"Edytor"_s);
    // Limited in each direction to nine tenths of the free screen: 1024 x 768 gives 922 x 691.
    resize(QSize(1000, 760).boundedTo(screen()->availableSize() * 0.9));
    WPRichText = new RichTextView(fText);
    WPRichText->setObjectName(u"WPRichText"_s);
    fSearch = new TDlgSzukaj(*WPRichText, this);

    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(2, 2, 2, 2);
    rows->setSpacing(2);
    BuildMenus();
    BuildToolBars(*rows);
    auto* sheet = new QGridLayout;
    sheet->setSpacing(0);
    sheet->addWidget(new Ruler(Qt::Horizontal, *WPRichText, fText), 0, 1);
    sheet->addWidget(new Ruler(Qt::Vertical, *WPRichText, fText), 1, 0);
    sheet->addWidget(WPRichText, 1, 1);
    rows->addLayout(sheet, 1);

    OnCloseQuery = [this] { return MayDiscard(); };
    OnClose = [this] { fSearch->hide(); };
    OnKeyDown = [this](QKeyEvent& key) { return TypeTextOfKey(fSetup, key); };
    TranslateForm(*this);
    // The window is not visible yet, so this asks nothing and just sets the first fonts and page.
    ClearText();
}

TFEdytor::~TFEdytor() {
    // The search refers to the view, so it goes first. Left to the base class, both would be
    // deleted only after fText is gone.
    delete fSearch;
    delete WPRichText;  // before the text that it shows
}

void TFEdytor::ShowEditor() {
    if (isMinimized() || isMaximized()) setWindowState(Qt::WindowNoState);
    show();
    raise();
    activateWindow();
    WPRichText->setFocus();
}

// False: the user wants to go on with the text.
bool TFEdytor::MayDiscard() {
    // A hidden window raises no question: closing it has already asked, and a text given up there
    // with "No" is still marked as modified.
    if (!isVisible() || !fText.IsModified()) return true;
    ShowEditor();
    switch (Prompts::The().Ask(u"Zachować zmiany w edytorze ?"_s, Prompts::Buttons::YesNoCancel)) {
        case Prompts::Answer::Yes:
            // If saving returns false, the text is not given up.
            return Zachowaj();
        case Prompts::Answer::No:
            return true;
        default:
            return false;
    }
}

void TFEdytor::ClearText() {
    // The exception also stops the caller, so no new report reaches a text that the user wants to
    // keep.
    if (!MayDiscard()) throw platform::Abort();
    Empty();
}

void TFEdytor::Empty() {
    // Back from the header or footer first, so that the letters set below apply to the body.
    WPRichText->Edit(RichTextView::Part::Text);
    fText.Clear();
    fFileName.clear();
    RaportTitle.clear();
    NormalTextA = LettersOf(fSetup.EdytorFont);
    BoldTextA = LettersOf(fSetup.EdytorFont, true);
    WPRichText->setCurrentCharFormat(NormalTextA);
    fText.SetPage(PageOfOptions());
    fText.SetModified(false);
}

platform::PageSetup TFEdytor::PageOfOptions() const {
    return {fSetup.EdPageWidth, fSetup.EdPageHeight, fSetup.MargL, fSetup.MargT, fSetup.MargR, fSetup.MargB};
}

// Puts something else in place of the text, which can't be undone.
void TFEdytor::Replace(const std::function<void()>& work) {
    const platform::BusyCursor busy;
    const auto undo = [this](bool on) {
        for (QTextDocument* text : {&fText.Body(), &fText.Header(), &fText.Footer()}) text->setUndoRedoEnabled(on);
    };
    // Switching undo off also drops the history, so no step back can lead into the former text.
    undo(false);
    try {
        work();
    } catch (...) {
        // Undo must come back after a failure too, or the user would go on editing without it.
        undo(true);
        throw;
    }
    undo(true);
    WPRichText->moveCursor(QTextCursor::Start);
    // A freshly loaded report counts as unchanged, so it can be replaced without a question.
    fText.SetModified(false);
}

void TFEdytor::Load(const ReportText& report) {
    Replace([&] {
        platform::AppendBlocks(fText.Header(), report.pageHeader);
        fText.Append(report.body);
    });
    RaportTitle = report.title;
    // The report doesn't come from the file opened before, so that name must not stay with it.
    fFileName.clear();
}

void TFEdytor::ShowReport(const ReportText& report) {
    Load(report);
    ShowEditor();
}

void TFEdytor::FileReport(const ReportText& report) {
    Load(report);
    // Files the loaded text by the same way as the command for the buffer, without showing the
    // window.
    DoBuforaBtnClick();
    if (Status) Status(u"Raport dodano do bufora"_s);
}

void TFEdytor::ApplyFonts(const FontSetup& font) {
    QTextCharFormat letters = LettersOf(font);
    // Merging changes only the properties that the format holds, so the weight is set in both
    // cases; otherwise bold text would stay bold.
    letters.setFontWeight(font.bold ? QFont::Bold : QFont::Normal);
    QTextCursor all(&fText.Body());
    all.select(QTextCursor::Document);
    all.mergeCharFormat(letters);
    NormalTextA = LettersOf(font);
    BoldTextA = LettersOf(font, true);
}

void TFEdytor::ApplyOptions() {
    if (!fText.Body().isEmpty()) return;
    const bool modified = fText.IsModified();
    ApplyFonts(fSetup.EdytorFont);
    fText.SetPage(PageOfOptions());
    // Setting font and page is no edit by the user, so the flag gets its former value back.
    fText.SetModified(modified);
}

bool TFEdytor::RozmiarStrony(const platform::PageSetup& now) {
    TDlgStrona dialog(now, this);
    if (dialog.ShowModal() != ModalResult::Ok) return false;
    fText.SetPage(dialog.Page());
    fText.SetModified(true);
    return true;
}

void TFEdytor::PageProperties() {
    const bool modified = fText.IsModified();
    // Taken before the dialog changes the page, as MakeRoomFor needs the former content
    // afterwards.
    const platform::RtfText before = fText.Content();
    if (!RozmiarStrony(PageOfOptions())) return;
    // Read before MakeRoomFor, so the options get the page that the user chose, whatever room the
    // text needs.
    const platform::PageSetup page = fText.Page();
    fText.MakeRoomFor(before);
    // RozmiarStrony has marked the text as modified; here the former state returns.
    fText.SetModified(modified);
    fSetup.EdPageWidth = page.width;
    fSetup.EdPageHeight = page.height;
    fSetup.MargL = page.left;
    fSetup.MargT = page.top;
    fSetup.MargR = page.right;
    fSetup.MargB = page.bottom;
}

void TFEdytor::JobChanged() {
    // Otherwise the buffer lies in the program's folder, and its path doesn't depend on the job.
    if (fSetup.LocalBufor == 1) fBuffer.ForgetRun();
}

}  // namespace fieldor
