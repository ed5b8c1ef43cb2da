#pragma once
#include <QCheckBox>
#include <QLineEdit>

#include "APPS/Fieldor/sketch/tools/SketchPaper.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

class Session;

// "Wprowadź tekst"
class TTextDlg : public platform::Form {
    Q_OBJECT
public:
    explicit TTextDlg(Session& session);

    enum class Kind { Straight, Oblique };
    // A new text, which has no place yet. Nothing: cancelled.
    struct NewText {
        T_Text text;
        Kind kind;
    };
    std::optional<NewText> AskForNew(const SketchStyle& style);

    // Changes a text. An angle that the user leaves alone stays as exact as it is. Yes: it is to be turned with the
    // mouse.
    platform::ModalResult Edit(T_Text& text);

private:
    T_Text::Background Background() const;

    Session& fSession;
    FontSetup FontDialog{.name = QStringLiteral("Arial"), .size = 8};
    QLineEdit *TextEd, *Angle;
    QWidget* RotatePanel;
    platform::RadioGroup* Typ;
    QCheckBox* HideTextCb;
};

}  // namespace fieldor
