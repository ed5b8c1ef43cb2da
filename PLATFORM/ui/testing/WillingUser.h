#pragma once
#include <QMenu>
#include <QTemporaryDir>

#include "PLATFORM/system/Prompts.h"

namespace platform {

// The commands of these menus and of all below them, each with its path: "&Punkty>&Import>Tekstowy".
struct MenuCommand {
    QString path;
    QAction* action;
};
std::vector<MenuCommand> CommandsOf(const QList<QMenu*>& menus);

// A user who gives a command that he doesn't know and goes through with it: he says yes, takes what is proposed,
// chooses everything in lists and presses OK. Where that leads in a circle he cancels. He is there as long as he lives,
// and no other program is started meanwhile.
//
// A message that only a programmer could have written fails the test, and so does a window that is cut off.
// With the variable PICTURES naming a folder, every window is drawn there; with DARK set, on a dark palette. With
// STEPS set, he prints a line for each command, which shows how far he came.
class WillingUser : public QObject, public Prompts {
public:
    // Asked for a file to read, he takes the first of these that the filter allows, or else the first of all.
    explicit WillingUser(QStringList filesToRead);
    ~WillingUser() override;

    void Give(QAction& command);
    const QStringList& Told() const { return fTold; }  // during the last command

protected:
    bool eventFilter(QObject* object, QEvent* event) override;
    void OnTell(const QString& text, Icon icon) override;
    Answer OnAsk(const QString& question, Buttons buttons, Icon icon) override;
    std::optional<QString> OnInput(const QString& title, const QString& prompt, const QString& proposed) override;
    std::optional<QStringList> OnFile(FileMode mode, FileQuestion& question) override;

private:
    bool IsWilling(const QString& question);
    void Work(QWidget& dialog);

    const QStringList fFilesToRead;
    const QTemporaryDir fWritten;
    QHash<QString, int> fAsked;
    QStringList fTold;
};

}  // namespace platform
