#pragma once
#include <QButtonGroup>
#include <array>

#include "COMMON/Misc/controls/ColorButton.h"

namespace misc {

// The palette of a TColorBtn. It closes with a choice, with Esc, and when another window gets the focus.
class TColPickDlg : public QWidget {
    Q_OBJECT
public:
    explicit TColPickDlg(TColorBtn& owner);
    void Drop(const QPoint& place);

protected:
    bool event(QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    TColBtn* AddEntry(TColor colour, const QString& name);
    void ShowChosen(TColor colour);
    void Choose(const TColBtn& entry);
    void LetChange(TColBtn& entry);
    void SaveCustomColours() const;

    TColorBtn& fOwner;
    QButtonGroup fEntries;
    std::array<TColBtn*, 16> fCustom;
    TColBtn *fAutomatic, *fOther;
    bool fAsking = false;
};

}  // namespace misc
