#include "PLATFORM/ui/RadioGroup.h"

#include <QGridLayout>
#include <QRadioButton>

namespace platform {

RadioGroup::RadioGroup(const QString& title, const QStringList& items, int columns, QWidget* parent)
    : QGroupBox(title, parent) {
    auto* grid = new QGridLayout(this);
    const int rows = int(items.size() + columns - 1) / columns;
    for (int i = 0; i < items.size(); ++i) {
        auto* button = new QRadioButton(items[i]);
        fButtons.addButton(button, i);
        grid->addWidget(button, i % rows, i / rows);
    }
    connect(&fButtons, &QButtonGroup::idToggled, this, [this](int id, bool on) {
        if (on) emit Chosen(id);
    });
}

void RadioGroup::SetItemIndex(int index) {
    if (QAbstractButton* button = fButtons.button(index)) return button->setChecked(true);
    fButtons.setExclusive(false);
    if (QAbstractButton* button = fButtons.checkedButton()) button->setChecked(false);
    fButtons.setExclusive(true);
}

}  // namespace platform
