#pragma once
#include "PLATFORM/ui/Form.h"

class QLineEdit;
class QListWidget;

namespace fieldor {

class Session;

// The letters that name the fields of a point line, for those who don't know them by heart.
class TDlgLiterki : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgLiterki(Session& session);
    std::optional<QString> Ask();  // nothing: cancelled, or no letter

private:
    void CopyBtnClick();
    QListWidget* List;
    QLineEdit* Edit;
};

}  // namespace fieldor
