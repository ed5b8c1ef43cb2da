#include "PLATFORM/system/Prompts.h"

#include <stdexcept>

namespace platform {
namespace {

// Nobody is there to answer: a question is then a fault of the caller, not a reason to wait.
class Nobody : public Prompts {
    void OnTell(const QString& text, Icon) override { qWarning("%s", qUtf8Printable(text)); }
    Answer OnAsk(const QString& question, Buttons, Icon) override { throw NoAnswer(question); }
    std::optional<QString> OnInput(const QString&, const QString& prompt, const QString&) override {
        throw NoAnswer(prompt);
    }
    std::optional<QStringList> OnFile(FileMode, FileQuestion& question) override { throw NoAnswer(question.title); }
    static std::runtime_error NoAnswer(const QString& question) {
        return std::runtime_error("nobody answers: " + question.toStdString());
    }
};

Prompts* inUse = nullptr;

}  // namespace

Prompts& Prompts::The() {
    static Nobody nobody;
    return inUse ? *inUse : nobody;
}

void Prompts::Use(Prompts* prompts) { inUse = prompts; }

std::vector<std::function<void()>>& Prompts::Listeners() {
    static std::vector<std::function<void()>> listeners;
    return listeners;
}

void Prompts::BeforeShowing() {
    for (const auto& listener : Listeners()) listener();
}

void Prompts::Begin() const {
    if (!IsSilent()) BeforeShowing();
}

void Prompts::Tell(const QString& text, Icon icon) {
    Begin();
    OnTell(text, icon);
}

Prompts::Answer Prompts::Ask(const QString& question, Buttons buttons, Icon icon) {
    Begin();
    return OnAsk(question, buttons, icon);
}

bool Prompts::AskToLose(const QString& question, Buttons buttons) {
    const Answer answer = Ask(question, buttons, Icon::Loss);
    return answer == Answer::Yes || answer == Answer::Ok;
}

std::optional<QString> Prompts::Input(const QString& title, const QString& prompt, const QString& proposed) {
    Begin();
    return OnInput(title, prompt, proposed);
}

std::optional<QString> Prompts::OpenFile(FileQuestion& question) {
    Begin();
    const auto files = OnFile(FileMode::Open, question);
    return files ? std::optional(files->value(0)) : std::nullopt;
}

std::optional<QStringList> Prompts::OpenFiles(FileQuestion& question) {
    Begin();
    return OnFile(FileMode::OpenMany, question);
}

std::optional<QString> Prompts::SaveFile(FileQuestion& question) {
    Begin();
    const auto files = OnFile(FileMode::Save, question);
    return files ? std::optional(files->value(0)) : std::nullopt;
}

std::optional<QString> Prompts::Folder(const QString& title, const QString& start, bool newFolders) {
    Begin();
    FileQuestion question{.title = title, .folder = start, .newFolders = newFolders};
    const auto files = OnFile(FileMode::Folder, question);
    return files ? std::optional(files->value(0)) : std::nullopt;
}

}  // namespace platform
