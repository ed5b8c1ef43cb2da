#pragma once
#include "APPS/Fieldor/core/pointlist/FieldCondition.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

class QCheckBox;
class QComboBox;
class QLineEdit;

namespace fieldor {

class Session;

// "Dane wybranego pola": a field of a table, a value, and how they are compared.
class TDlgPktColumnData : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgPktColumnData(Session& session);

    // Offers the visible fields of the table but its first. Nothing: cancelled. What was chosen last is proposed.
    std::optional<FieldCondition> Ask(platform::Table& MS);

private:
    void FillList(platform::Table& MS);
    FieldCondition Chosen() const;

    QComboBox* List;
    QLineEdit *Value, *Value2;
    QCheckBox* CaseSensitive;
    platform::RadioGroup* Porownanie;
    int lastIndex = 0;
};

}  // namespace fieldor
