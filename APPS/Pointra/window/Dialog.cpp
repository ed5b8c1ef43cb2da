#include "APPS/Pointra/window/Dialog.h"

#include <QComboBox>
#include <QPushButton>

#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "COMMON/Misc/settings/windows/FormTranslation.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace pointra {

Dialog::Dialog(const QString& key, const QString& caption) : Column(*new QVBoxLayout(this)) {
    setObjectName(key);
    setWindowTitle(caption);
    Column.setContentsMargins(12, 12, 12, 12);
    Column.setSpacing(8);
    Column.addStrut(340);
}

bool Dialog::Execute() {
    misc::Translate(misc::TLanguage::The(), this, objectName());
    return ShowModal() == ModalResult::Ok;
}

QPushButton* Dialog::AddOkCancel(bool withCancel) {
    auto* row = new QHBoxLayout;
    row->addStretch();
    const auto add = [&](QPushButton* button, ModalResult result) {
        SetResultOf(button, result);
        row->addWidget(button);
        return button;
    };
    QPushButton* ok = add(Named<QPushButton>("ButtonOK", Msg("msgOK", "OK")), ModalResult::Ok);
    if (withCancel) add(Named<QPushButton>("ButtonCancel", Msg("msgCancel", "Anuluj")), ModalResult::Cancel);
    Column.addLayout(row);
    return ok;
}

void Dialog::EnableWith(QAbstractButton* choice, const QList<QWidget*>& controls) {
    for (QWidget* control : controls) {
        control->setEnabled(choice->isChecked());
        connect(choice, &QAbstractButton::toggled, control, &QWidget::setEnabled);
    }
}

void Dialog::ListSystems(QComboBox& list, const QString& chosen) {
    list.clear();
    list.addItems(misc::TProjectionsManager::The().CreateNamesList(true));
    list.setCurrentIndex(list.findText(chosen));
}

ScopeGroup::ScopeGroup()
    : RadioGroup(u"Zakres"_s, {Msg("msgAllPoints", "Wszystkie punkty"), Msg("msgSelectedPoints", "Zaznaczone punkty")},
                 2) {
    setObjectName(u"RGScope"_s);
}

void ScopeGroup::Offer(const TPnMain& main) {
    const bool any = main.StringGrid1.SelectedRowCount() > 0;
    setEnabled(any);
    SetItemIndex(any ? 1 : 0);
}

}  // namespace pointra
