#pragma once
#include <QCheckBox>
#include <QLabel>
#include <QPushButton>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

// "Potwierdź": a question that the user may answer for the rest of the run.
class TDlgMessageOnce : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgMessageOnce(QWidget* owner);
    TMesg::OnceAnswer Ask(const QString& question, platform::Prompts::Icon icon);

private:
    QLabel* MessageLabel;
    QPushButton *fYes, *fNo;
    QCheckBox* DontShow;
};

// Gives the message sink its windows. They belong to `owner`.
void UseMessageWindows(TMesg& mesg, QWidget* owner);

}  // namespace fieldor
