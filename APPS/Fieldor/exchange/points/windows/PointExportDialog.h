#pragma once
#include "APPS/Fieldor/exchange/points/PointText.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

class QGroupBox;
class QLineEdit;

namespace fieldor {

class Session;
class TypedTextBox;

// "Format eksportu/wydruku": what of the points is written and how a line looks.
class TDlgExport : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgExport(Session& session);

    // Nothing: cancelled. The format of the line is empty when the user leaves it to the command.
    std::optional<PointFormat> Ask();
    bool IsOwnFormat() const;  // "Według specyfikacji"

private:
    void TypClick();
    void SpeedButton1Click();
    PointFormat Chosen() const;

    Session& fSession;
    platform::RadioGroup* Typ;
    QGroupBox* Specyfikacja;
    TypedTextBox *Fmt, *Ctrl, *Naglowek;
    QLineEdit* Stopka;
};

}  // namespace fieldor
