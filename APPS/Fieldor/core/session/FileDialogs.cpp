#include "APPS/Fieldor/core/session/FileDialogs.h"

#include <QFileInfo>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/session/Session.h"

namespace fieldor {

using platform::Prompts;

namespace {

struct LastFile {
    explicit LastFile(Session&) {}
    QString job, folder;
};

// Several files often come from one stick.
std::optional<QString> Ask(Session& session, Prompts::FileQuestion& question,
                           std::optional<QString> (Prompts::*ask)(Prompts::FileQuestion&)) {
    auto& last = session.The<LastFile>();
    const QString& job = session.Job().Folder();
    question.folder = last.job == job && QFileInfo(last.folder).isDir() ? last.folder : job;
    const auto file = (Prompts::The().*ask)(question);
    if (file) {
        last.job = job;
        last.folder = QFileInfo(*file).path();
    }
    return file;
}

void ChooseFilter(Prompts::FileQuestion& question, const QString& extension) {
    question.chosenFilter =
        question.filter.split(QStringLiteral(";;")).filter(QStringLiteral("*.") + extension + u')').value(0);
}

}  // namespace

// "All files" are "*": with "*.*" those without an extension would be hidden.
std::optional<QString> AskFileToOpen(Session& session, const QString& extension) {
    Prompts::FileQuestion question{
        .title = QStringLiteral("Otwórz"),
        .filter = QStringLiteral("Wszystkie pliki (*);;Pliki tekstowe (*.txt);;Pliki z PSION-a (*.odb);;"
                                 "Rekordy punktów, 35 bajtów (*.p35);;Pliki z Sokkia (*.sdr)")};
    ChooseFilter(question, extension);
    return AskFileToOpen(session, question);
}

std::optional<QString> AskFileToSave(Session& session, const QString& extension) {
    Prompts::FileQuestion question{
        .title = QStringLiteral("Zapisz jako"),
        .filter = QStringLiteral(
            "Wszystkie pliki (*);;Pliki tekstowe (*.txt);;Pliki DXF (*.dxf);;Pliki wsadowe Geo-Info (*.wsd)"),
        .extension = extension};
    ChooseFilter(question, extension);
    return AskFileToSave(session, question);
}

std::optional<QString> AskFileToOpen(Session& session, Prompts::FileQuestion question) {
    return Ask(session, question, &Prompts::OpenFile);
}

std::optional<QString> AskFileToSave(Session& session, Prompts::FileQuestion question) {
    return Ask(session, question, &Prompts::SaveFile);
}

}  // namespace fieldor
