#include "APPS/Pointra/core/Messages.h"

#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Prompts.h"

using platform::Prompts;

namespace pointra {

QString Msg(const char* key, const char* polish, const QStringList& arguments) {
    QString text = misc::GetTranslatedMessage(key, polish);
    qsizetype at = 0;
    for (const QString& argument : arguments) {
        if ((at = text.indexOf(u"%s", at)) < 0) break;
        text.replace(at, 2, argument);
        at += argument.size();
    }
    return text;
}

void Inform(const QString& text) { Prompts::The().Tell(text); }
void Warn(const QString& text) { Prompts::The().Tell(text, Prompts::Icon::Warning); }

}  // namespace pointra
