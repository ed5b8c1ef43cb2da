#include "COMMON/Misc/controls/ValEdit.h"

#include <cmath>

#include "COMMON/Misc/text/InvariantNumbers.h"

namespace misc {

TValEdit::TValEdit(QWidget* parent) : QLineEdit(parent) {
    // Enter, and going to another control.
    connect(this, &QLineEdit::editingFinished, this, [this] { SetValue(Value()); });
}

double TValEdit::Value() const { return StrToFloatLoose(text()); }

void TValEdit::SetValue(double value) {
    QString text = fPrecision < 0 ? FloatToStrInv(value) : FloatToStrFixedInv(value, fPrecision);
    setText(text.replace(u'.', u','));
}

qint64 TValEdit::RoundValue() const { return std::llrint(Value()); }

void TValEdit::SetPrecision(int decimals) {
    fPrecision = decimals;
    SetValue(Value());
}

}  // namespace misc
