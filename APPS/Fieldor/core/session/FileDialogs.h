#pragma once
#include <QString>
#include <optional>

// The file dialogs of the main window, which begin in the folder of the open job, then where the last file was.
// Nothing: the user cancelled.
namespace fieldor {

class Session;

std::optional<QString> AskFileToOpen(Session& session, const QString& extension = {});  // whose files are listed first
// `extension` is added to a name without one, and its files are listed first.
std::optional<QString> AskFileToSave(Session& session, const QString& extension = {});

}  // namespace fieldor
