#pragma once
#include <QComboBox>

#include "APPS/Fieldor/sketch/tools/SketchEdits.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;

// "Edycja linii": colour, style and width of lines and arcs.
class TLineEditDlg : public platform::Form {
    Q_OBJECT
public:
    explicit TLineEditDlg(Session& session);

    // Nothing: cancelled. A colour or width from outside the palette stays unless another one is chosen.
    std::optional<LineLook> Edit(int color, int code, double width);

private:
    QComboBox *ColorCb, *LineCb, *WidthCb;
};

}  // namespace fieldor
