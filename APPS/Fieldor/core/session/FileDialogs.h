#pragma once
#include <QString>
#include <optional>

#include "PLATFORM/system/Prompts.h"

// The dialogs for files that come from elsewhere or go there. They begin in the folder of the open job, then where the
// last file was. Nothing: the user cancelled.
namespace fieldor {

class Session;

std::optional<QString> AskFileToOpen(Session& session, const QString& extension = {});  // whose files are listed first
// `extension` is added to a name without one, and its files are listed first.
std::optional<QString> AskFileToSave(Session& session, const QString& extension = {});
// With a title and files of their own.
std::optional<QString> AskFileToOpen(Session& session, platform::Prompts::FileQuestion question);
std::optional<QString> AskFileToSave(Session& session, platform::Prompts::FileQuestion question);

}  // namespace fieldor
