#pragma once
#include <QColor>
#include <QFont>

#include "PLATFORM/system/Prompts.h"

namespace platform {

// Boxes on the screen, in Polish whatever the system speaks.
class GuiPrompts : public Prompts {
protected:
    void OnTell(const QString& text, Icon icon) override;
    Answer OnAsk(const QString& question, Buttons buttons, Icon icon) override;
    std::optional<QString> OnInput(const QString& title, const QString& prompt, const QString& proposed) override;
    std::optional<QStringList> OnFile(FileMode mode, FileQuestion& question) override;

private:
    QString fProposed, fLastOpened;  // folders: of the last question for a file to read, and of its answer
};

// Nothing: cancelled.
std::optional<QFont> ChooseFont(const QFont& now, const QString& title);
std::optional<QColor> ChooseColour(const QColor& now, const QString& title);

}  // namespace platform
