#pragma once
#include <QComboBox>

#include "PLATFORM/ui/Form.h"

namespace fieldor {

class Session;

// "Edycja linii": colour, style and width of lines and arcs.
class TLineEditDlg : public platform::Form {
    Q_OBJECT
public:
    explicit TLineEditDlg(Session& session);

    struct Look {
        std::optional<int> color;  // nothing: one outside the palette; it stays
        int code;
        std::optional<double> width;
    };
    std::optional<Look> Edit(int color, int code, double width);  // nothing: cancelled

private:
    QComboBox *ColorCb, *LineCb, *WidthCb;
};

}  // namespace fieldor
