#pragma once
#include <QCheckBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QSpinBox>
#include <stdexcept>
#include <vector>

#include "APPS/Fieldor/core/services/Setup.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

// Controls that show options and give them back. What the user leaves alone keeps its exact value, whatever its
// control shows of it.
class OptionControls {
public:
    struct Refused : std::runtime_error {
        Refused(QWidget* control, const QString& why) : runtime_error(why.toStdString()), control(control) {}
        QWidget* control;
    };

    QCheckBox* Check(const QString& name, const QString& caption, bool TSetup::*option);
    platform::RadioGroup* Choice(const QString& name, const QString& title, const QStringList& items,
                                 int TSetup::*option, int columns = 1);
    QSpinBox* Digits(const QString& name, int TSetup::*option);  // 0 to 10
    QLineEdit* Text(const QString& name, QString TSetup::*option);
    QPlainTextEdit* Lines(const QString& name, QStringList TSetup::*option);
    QLineEdit* Whole(const QString& name, int TSetup::*option, int least);
    // Shown `factor` times as large, with at least as many places as the options want, and more where it has them.
    QLineEdit* Number(const QString& name, double TSetup::*option, int TSetup::*places, double factor = 1);
    QLineEdit* AngleEdit(const QString& name, double TSetup::*option);          // in the unit of the options
    QLineEdit* CentesimalSeconds(const QString& name, double TSetup::*option);  // of radians

    QLineEdit* Factor(const QString& name, double TSetup::*option);  // above 0, six places

    struct Binding {
        QWidget* control;
        const char* property;  // where the control holds its value
        std::function<QVariant(const TSetup&)> show;
        std::function<void(TSetup&, const QVariant&)> store;  // throws a word for the user
        bool isAngle = false;
        QVariant shown = {};
    };
    template <class Control>
    Control* Bind(const QString& name, Control* control, const char* property, decltype(Binding::show) show,
                  decltype(Binding::store) store) {
        control->setObjectName(name);
        fBindings.push_back({control, property, std::move(show), std::move(store)});
        return control;
    }

    void Show(const TSetup& setup);
    void ShowAngles(const TSetup& setup);  // in another unit, those that nobody has edited
    // Throws Refused. A control that the user can't see refuses nothing: its option stays.
    void Store(TSetup& setup) const;

private:
    template <class Control, class Value>
    Control* Mirror(const QString& name, Control* control, const char* property, Value TSetup::*option);
    std::vector<Binding> fBindings;
};

}  // namespace fieldor
