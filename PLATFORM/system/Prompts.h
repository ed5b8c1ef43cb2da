#pragma once
#include <QString>
#include <QStringList>
#include <functional>
#include <optional>
#include <vector>

namespace platform {

// Everything a program asks and tells. Libraries that compute or store call it without knowing any window;
// PLATFORM/ui shows real boxes, and a test answers in advance.
class Prompts {
public:
    // Loss: a question whose Yes deletes, overwrites or drops something. Shown as a warning, and Enter refuses.
    enum class Icon { Information, Warning, Error, Loss };
    enum class Buttons { YesNo, YesNoCancel, OkCancel, OkAbort, YesCancel, YesNoIgnore };
    enum class Answer { Ok, Cancel, Abort, Yes, No, Ignore };
    struct FileQuestion {
        QString title, folder, name;
        QString filter;  // "Pliki tekstowe (*.txt);;Wszystkie pliki (*)"
        QString extension;
        QString chosenFilter = {};
        bool replaces = true;    // false: an existing file is added to, so nobody asks about it
        bool newFolders = true;  // the user may make some
    };

    static Prompts& The();
    static void Use(Prompts* prompts);  // nullptr: the silent ones that fail every question
    virtual ~Prompts() = default;

    void Tell(const QString& text, Icon icon = Icon::Information);
    Answer Ask(const QString& question, Buttons buttons = Buttons::YesNo, Icon icon = Icon::Information);
    bool AskYesNo(const QString& question, Icon icon = Icon::Information) {
        return Ask(question, Buttons::YesNo, icon) == Answer::Yes;
    }
    // True only for a Yes or OK that the user chose himself.
    bool AskToLose(const QString& question, Buttons buttons = Buttons::YesNo);
    // Nothing when the user cancels, which is not an empty answer.
    std::optional<QString> Input(const QString& title, const QString& prompt, const QString& proposed = {});
    std::optional<QString> OpenFile(FileQuestion& question);
    std::optional<QStringList> OpenFiles(FileQuestion& question);
    std::optional<QString> SaveFile(FileQuestion& question);  // asks before an existing file is replaced
    std::optional<QString> Folder(const QString& title, const QString& start, bool newFolders = true);

    // Runs before anything is shown: an open command stores what it has so far, so that a user at lunch
    // neither loses it nor locks other programs out.
    static void BeforeShowing();
    static std::vector<std::function<void()>>& Listeners();

protected:
    virtual bool IsSilent() const { return false; }  // answers by itself and shows nothing
    virtual void OnTell(const QString& text, Icon icon) = 0;
    virtual Answer OnAsk(const QString& question, Buttons buttons, Icon icon) = 0;
    virtual std::optional<QString> OnInput(const QString& title, const QString& prompt, const QString& proposed) = 0;
    enum class FileMode { Open, OpenMany, Save, Folder };
    virtual std::optional<QStringList> OnFile(FileMode mode, FileQuestion& question) = 0;

private:
    void Begin() const;
};

}  // namespace platform
