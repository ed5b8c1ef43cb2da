#pragma once
#include <QBoxLayout>

#include "APPS/Pointra/window/MainWindow.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/Look.h"
#include "PLATFORM/ui/RadioGroup.h"

class QComboBox;
class QPushButton;

namespace pointra {

// A new control under the name by which language files and tests know it.
template <class Control, class... Arguments>
Control* Named(const char* name, Arguments&&... arguments) {
    auto* control = new Control(std::forward<Arguments>(arguments)...);
    control->setObjectName(name);
    return control;
}

// A small modal window: its controls one below the other, then its buttons. Language files know it as `key`.
class Dialog : public platform::Form {
    Q_OBJECT
public:
    Dialog(const QString& key, const QString& caption);
    bool Execute();  // true: OK

protected:
    QPushButton* AddOkCancel(bool withCancel = true);  // gives the OK button
    static void EnableWith(QAbstractButton* choice, const QList<QWidget*>& controls);
    static void ListSystems(QComboBox& list, const QString& chosen);  // the enabled ones

    QVBoxLayout& Column;
};

// "Zakres": all points or the selected ones.
class ScopeGroup : public platform::RadioGroup {
public:
    ScopeGroup();
    void Offer(const TPnMain& main);  // without selected rows there is no choice
    Scope Chosen() const { return ItemIndex() == 1 ? Scope::Selected : Scope::All; }
};

}  // namespace pointra
