#pragma once
#include "PLATFORM/ui/BoundChoices.h"

namespace fieldor {

// Of every number in the header of a task, typed or shown.
int FieldWidth(const QWidget& field);

// A value that nobody types. It has its box also while it is empty: a result that of an edit that is read-only, a known
// coordinate a paler one.
class ShownValue : public platform::BoundLabel {
public:
    enum Kind { Known, Result };
    ShownValue(platform::Table& table, const QString& column, Kind kind);

private:
    void paintEvent(QPaintEvent* event) override;
    void DrawBox();
    const Kind fKind;
};

}  // namespace fieldor
