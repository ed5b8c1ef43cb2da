#pragma once
#include <QStringList>

#include "PLATFORM/ui/Form.h"

class QComboBox;
class QLabel;
class QLineEdit;
class QListWidget;
class QMenu;
class QPlainTextEdit;
class QPushButton;
class QSplitter;

namespace fieldor {

class Session;

// "Wybierz obiekt": picks a job folder, and makes, describes, copies, renames and deletes jobs.
//
//     if (dialog.ShowModal() == ModalResult::Ok) session.OpenJob(dialog.CurrSel());
class TDlgObiekty : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgObiekty(Session& session);

    QString CurrSel() const;  // the chosen job folder

    static void ForgetPlacement();  // position, size and the jobs used last

protected:
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    using Action = void (TDlgObiekty::*)();
    QWidget* MakeList();
    QWidget* MakeDescription();
    QLayout* MakeButtons();
    void MakeMenu();
    QPushButton* MakeButton(const char* name, const QString& caption, const QString& hint, Action run);
    void LoadPlacement();
    void SavePlacement();

    void Activate();
    void GoTo(const QString& folder, const QString& select = {});
    void Refresh() { GoTo(fFolder); }
    QString Selected() const;
    QString SelectedJob() const;  // another folder, such as one of the system's, is refused
    void ListaChange();
    void SaveChangedDescription();
    void Accept();
    void Choose(const QString& folder);
    void ShowRecent();

    std::optional<QString> AskForJob() const;
    QString FullPath(const QString& typed) const;
    bool IsOpenJob(const QString& folder) const;
    bool RefuseOpenJob(const QString& folder) const;
    void Copy(const QString& source, const QString& target, const QString& warning);
    void Find(const QString& title, const QString& prompt, const QString& goOn, QString (*text)(const QString& folder));

    void GoDown();
    void GoUp();
    void NewFolder();
    void FindByName();
    void FindByDescription();
    void SaveDescription();
    void OpenByDialog();
    void Create();
    void Delete();
    void Rename();
    void CopyTo();
    void CopyFrom();
    void ClearRecent();
    void ShowFolder();
    void NameToClipboard();
    void Upgrade();
    void Report();

    Session& fSession;
    QString fFolder;  // whose subfolders are listed
    const QString fStart;
    QString fDescribed;  // the job whose description stands in the memo
    QString lastPick, OpenDialogFName;
    bool Valid = false;
    QStringList fRecent;

    QLabel* fCaption;
    QListWidget* Lista = nullptr;
    QPlainTextEdit* Memo;
    QLineEdit* DataZm;
    QComboBox* DriveCB;
    QSplitter* Splitter;
    QPushButton* OKBtn;
    QMenu* FileMenu;
};

}  // namespace fieldor
