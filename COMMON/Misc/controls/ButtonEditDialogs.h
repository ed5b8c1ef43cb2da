#pragma once
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>
#include <functional>

namespace misc {

// File dialogs with a row below: a button, for a choice that belongs to the file, and an edit that shows it. Callers
// set captions, widths and what is visible at the two controls themselves.
class TButtonEditDialog : public QFileDialog {
    Q_OBJECT
public:
    QPushButton& BottomButton() { return *fButton; }
    QLineEdit& BottomEdit() { return *fEdit; }
    std::function<void()> OnButtonClick;  // runs in the command guard

    QString Execute();  // the file; empty: cancelled

protected:
    TButtonEditDialog(QWidget* parent, AcceptMode mode);

private:
    QPushButton* fButton;
    QLineEdit* fEdit;
};

class TButtonEditOpenDialog : public TButtonEditDialog {
public:
    explicit TButtonEditOpenDialog(QWidget* parent = nullptr) : TButtonEditDialog(parent, AcceptOpen) {}
};

class TButtonEditSaveDialog : public TButtonEditDialog {
public:
    explicit TButtonEditSaveDialog(QWidget* parent = nullptr) : TButtonEditDialog(parent, AcceptSave) {}
};

}  // namespace misc
