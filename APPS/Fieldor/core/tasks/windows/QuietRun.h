#pragma once
#include <QScopedValueRollback>

#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/services/Mesg.h"

namespace fieldor {

class Session;

// While it lives, a task is computed as in a batch, for the program's own use: the user sees and hears nothing.
class QuietRun : public platform::Prompts {
public:
    // `answer`: to all questions. Without one, a question ends the work.
    explicit QuietRun(Session& session, std::optional<Answer> answer = {});
    ~QuietRun() override;

    // Done whole or not at all. Throws Abort when the user stops it.
    void Do(const std::function<void()>& work);
    const QString& Error() const { return fError; }  // the first one
    const QString& Warning() const { return fWarning; }
    bool HasAsked() const { return fHasAsked; }

private:
    bool IsSilent() const override { return true; }
    void OnTell(const QString& text, Icon icon) override;
    Answer OnAsk(const QString&, Buttons, Icon) override;
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override;
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }

    Session& fSession;
    Prompts& fUser;
    const std::optional<Answer> fAnswer;
    QString fError, fWarning;
    bool fHasAsked = false;
    const QScopedValueRollback<TMsgType> fMode;
    const QScopedValueRollback<MessageLog*> fLog;
    const QScopedValueRollback<QStringList> fLines;
    const QScopedValueRollback<decltype(TMesg::AskDialog)> fAskDialog;
    const QScopedValueRollback<decltype(PointQuestions::Averaging)> fAveraging;
};

}  // namespace fieldor
