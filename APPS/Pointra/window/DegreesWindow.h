#pragma once
#include "APPS/Pointra/window/Dialog.h"

class QRadioButton;

namespace pointra {

// What becomes of the latitudes and longitudes of a file.
class TWgsTransformFrm : public Dialog {
    Q_OBJECT
public:
    TWgsTransformFrm();
    QString Ask();  // the system to which they are converted; empty: the degrees stay

private:
    QRadioButton* const fTransform;
    QComboBox* const fDstCS;
};

}  // namespace pointra
