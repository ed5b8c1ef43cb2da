#pragma once
#include <QLineEdit>

#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

class TFSzkic;

// "Łączenie punktów linią": draws the line of the sketch over points that are given by their numbers.
class TNumLineDlg : public platform::Form {
    Q_OBJECT
public:
    explicit TNumLineDlg(TFSzkic& szkic);
    void ShowSnapLevel();

protected:
    void changeEvent(QEvent* event) override;

private:
    void NextBtnClick();
    TFSzkic& fSzkic;
    QLineEdit* NumPntEd;
    platform::RadioGroup* SnapRB;
};

}  // namespace fieldor
