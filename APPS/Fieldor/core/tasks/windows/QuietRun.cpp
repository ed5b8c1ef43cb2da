#include "APPS/Fieldor/core/tasks/windows/QuietRun.h"

#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Command.h"
#include "PLATFORM/system/Progress.h"

namespace fieldor {

QuietRun::QuietRun(Session& session, std::optional<Answer> answer)
    : fSession(session),
      fUser(The()),
      fAnswer(answer),
      fMode(session.Mesg().msgType, TMsgType::mtNormal),
      fLog(session.Mesg().dlg, nullptr),
      fLines(session.Mesg().Lines),
      fAskDialog(session.Mesg().AskDialog, nullptr),
      fAveraging(session.Points().Questions.Averaging, nullptr) {
    Use(this);
    session.Mesg().Lines.clear();
}

QuietRun::~QuietRun() { Use(&fUser); }

void QuietRun::Do(const std::function<void()>& work) {
    try {
        platform::Command whole(fSession.Database());
        work();
        whole.Commit();
    } catch (const platform::Progress::Stopped&) {
        throw;
    } catch (const platform::Abort&) {
        // The user's, unless the calculation has ended itself: then it has said why.
        if (fError.isEmpty()) fError = fSession.Mesg().Lines.value(0);
        if (fError.isEmpty() && !fHasAsked) throw;
    } catch (const std::exception& e) {
        if (fError.isEmpty()) fError = QString::fromUtf8(e.what());
    }
}

void QuietRun::OnTell(const QString& text, Icon icon) {
    if (icon == Icon::Error && fError.isEmpty()) fError = text;
    if (icon == Icon::Warning && fWarning.isEmpty()) fWarning = text;
}

platform::Prompts::Answer QuietRun::OnAsk(const QString&, Buttons, Icon) {
    fHasAsked = true;
    if (!fAnswer) throw platform::Abort();
    return *fAnswer;
}

std::optional<QString> QuietRun::OnInput(const QString&, const QString&, const QString&) {
    fHasAsked = true;
    throw platform::Abort();
}

}  // namespace fieldor
