#pragma once
#include <QPlainTextEdit>
#include <QPushButton>

#include "PLATFORM/ui/Form.h"

namespace misc {

// A report to read, save, copy or open in the user's editor: fill Memo1, set the title, and show it modally.
class TtxtreportF : public platform::Form {
    Q_OBJECT
public:
    explicit TtxtreportF(QWidget* parent = nullptr);

    QPlainTextEdit* const Memo1;
    QPushButton *BtnSave, *BtnEdit, *BtnCopy, *BtnOK;

private:
    void Save();
    void Edit();
};

}  // namespace misc
