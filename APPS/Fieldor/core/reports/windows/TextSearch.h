#pragma once
#include <QCheckBox>
#include <QLineEdit>
#include <QTextEdit>

#include "PLATFORM/ui/Form.h"

namespace fieldor {

// "Szukaj" and "Zamień": stays open beside the text.
class TDlgSzukaj : public platform::Form {
    Q_OBJECT
public:
    TDlgSzukaj(QTextEdit& text, QWidget* owner);
    void Open(bool replacing);

private:
    bool FindNext();  // goes on at the start after the end; false: the text is nowhere
    void Replace();
    void ReplaceAll();
    bool IsFound(const QTextCursor& cursor) const;
    QTextDocument::FindFlags Flags() const;

    QTextEdit& fText;
    QLineEdit *Szukany, *Nowy;
    QCheckBox *Wielkosc, *Wyrazy;
    QWidget* fReplacing;
};

}  // namespace fieldor
