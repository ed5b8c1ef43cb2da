#pragma once
#include "PLATFORM/data/Table.h"
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QComboBox;

namespace fieldor {

class Session;

// "Wybór kolumn": one column is copied into another, or both are exchanged.
class TDlgPkt2Col : public platform::Form {
    Q_OBJECT
public:
    struct Choice {
        QString from, to;  // fields
        bool exchange;
    };
    explicit TDlgPkt2Col(Session&);
    std::optional<Choice> Ask(const platform::Table& points);  // nothing: cancelled

private:
    QComboBox *List1, *List2;
    QCheckBox* Exchange;
};

}  // namespace fieldor
