#pragma once
#include "PLATFORM/ui/Form.h"

class QPlainTextEdit;

namespace misc {

class TRUrllabel;

// The name and version of the program, a link and an optional text. Language files know it as "AboutBox".
class TAboutBox : public platform::Form {
    Q_OBJECT
public:
    TAboutBox();
    TRUrllabel& Link() { return *fLink; }
    QPlainTextEdit& InfoBox() { return *fInfo; }
    void SetInfoBoxVisible(bool on);

private:
    TRUrllabel* fLink;
    QPlainTextEdit* fInfo;
};

}  // namespace misc
