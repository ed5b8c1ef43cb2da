#pragma once
#include "APPS/Fieldor/exchange/points/PointDxf.h"
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QLineEdit;

namespace fieldor {

class Session;

// "Eksport DXF": layers, labels and their size.
class TDlgDXF : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgDXF(Session& session);
    std::optional<DxfSettings> Ask();  // nothing: cancelled

private:
    DxfSettings Chosen() const;  // throws DataError for an edit that holds no number

    QLineEdit *WsPkt, *WsTxt, *WsRzedne, *WsKody, *Skala, *Wys;
    QCheckBox *Rzedne, *Kody, *Kod;
};

}  // namespace fieldor
