#pragma once
#include <QPrinter>
#include <QSpinBox>

#include "APPS/Fieldor/core/reports/ReportBuffer.h"
#include "APPS/Fieldor/core/reports/ReportWriter.h"
#include "APPS/Fieldor/core/reports/windows/ReportBufferDialog.h"
#include "APPS/Fieldor/core/reports/windows/RichTextView.h"
#include "APPS/Fieldor/core/reports/windows/TextSearch.h"
#include "APPS/Fieldor/core/services/Setup.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

// "Edytor": shows, prints and keeps the last report. The program has one; closing only hides it.
class TFEdytor : public platform::Form, public ReportDesk {
    Q_OBJECT
public:
    struct OpenJob {
        QString folder;            // empty: there is none
        bool mayBeWritten = true;  // else its reports are filed with the program
    };
    TFEdytor(TSetup& setup, std::function<OpenJob()> job, QWidget* owner);
    ~TFEdytor() override;

    std::function<void(const QString&)> Status;  // the main window's status line

    void ShowEditor();
    void ClearText() override;
    void ShowReport(const ReportText& report) override;
    void FileReport(const ReportText& report) override;

    void ApplyFonts(const FontSetup& font);
    void ApplyOptions();        // font and page of another job; a text that stands here keeps its own
    void PageProperties();      // the page dialog, whose answer goes into the options too
    void JobChanged();          // reports of two jobs are not mixed in a local buffer
    void PokazNaglowki();       // the list of the buffer
    bool UstawieniaDrukarki();  // false: cancelled
    platform::RichText& Text() { return fText; }
    QPrinter& Printer();

private:
    // TFEdytor.cpp
    void Load(const ReportText& report);
    bool MayDiscard();
    void Empty();
    platform::PageSetup PageOfOptions() const;
    bool RozmiarStrony(const platform::PageSetup& now);
    void Replace(const std::function<void()>& work);

    // EditorFiles.cpp
    void Otworz();
    bool Zachowaj();
    bool ZachowajJako();
    void DopiszDoPliku();
    void ZapiszJakoTxt();
    void WstawPlik();
    void WstawRysunek();
    void Drukuj(platform::RichText::Pages pages);
    void DrukujZPytaniem(platform::RichText::Pages pages = platform::RichText::Pages::All);
    bool AskForPrintFile();
    void Podglad();

    // EditorBuffer.cpp
    void DoBuforaBtnClick();
    void Wczytaj();
    void Kasuj();
    void UsunNiezaznaczone();
    TBuforListDlg& BuforList();
    void LoadEntries(const std::vector<ReportBuffer::Entry>& entries);

    // EditorCommands.cpp
    void BuildMenus();
    void BuildToolBars(QBoxLayout& rows);
    void AddTableMenu(QMenu& menu);
    void ChangeLetters(const QTextCharFormat& change);
    void Akapit();
    void Ramka();
    void Czcionka();
    void Symbol();
    void Naglowek();
    void WstawTabele();
    void ShowState();

    TSetup& fSetup;
    const std::function<OpenJob()> fJob;
    ReportBuffer fBuffer;
    platform::RichText fText;
    RichTextView* WPRichText;
    QSpinBox* WPValueEdit1;
    TDlgSzukaj* fSearch;
    TBuforListDlg* fBufferList = nullptr;
    std::unique_ptr<QPrinter> fPrinter;
    QTextCharFormat NormalTextA, BoldTextA;
    QString RaportTitle, fFileName;
    std::vector<std::pair<QAction*, std::function<bool()>>> fSwitches;  // their check marks follow the text
};

}  // namespace fieldor
