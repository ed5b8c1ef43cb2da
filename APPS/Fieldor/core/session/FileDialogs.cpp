#include "APPS/Fieldor/core/session/FileDialogs.h"

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

using platform::Prompts;

static void ChooseFilter(Prompts::FileQuestion& question, const QString& extension) {
    question.chosenFilter =
        question.filter.split(QStringLiteral(";;")).filter(QStringLiteral("*.") + extension + u')').value(0);
}

// "All files" are "*": with "*.*" those without an extension would be hidden.
std::optional<QString> AskFileToOpen(Session& session, const QString& extension) {
    Prompts::FileQuestion question{
        .title = QStringLiteral("Otwórz"),
        .folder = session.Job().Folder(),
        .filter = QStringLiteral("Wszystkie pliki (*);;Pliki tekstowe (*.txt);;Pliki z PSION-a (*.odb);;"
                                 "Rekordy punktów, 35 bajtów (*.p35);;Pliki z Sokkia (*.sdr)")};
    ChooseFilter(question, extension);
    return Prompts::The().OpenFile(question);
}

std::optional<QString> AskFileToSave(Session& session, const QString& extension) {
    Prompts::FileQuestion question{
        .title = QStringLiteral("Zapisz jako"),
        .folder = session.Job().Folder(),
        .filter = QStringLiteral(
            "Wszystkie pliki (*);;Pliki tekstowe (*.txt);;Pliki DXF (*.dxf);;Pliki wsadowe Geo-Info (*.wsd)"),
        .extension = extension};
    ChooseFilter(question, extension);
    return Prompts::The().SaveFile(question);
}

}  // namespace fieldor
