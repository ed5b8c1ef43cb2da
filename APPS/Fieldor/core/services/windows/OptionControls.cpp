#include "APPS/Fieldor/core/services/windows/OptionControls.h"

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/services/Formats.h"

using namespace Qt::StringLiterals;
using platform::RadioGroup;

namespace fieldor {
namespace {

double NumberIn(const QVariant& text) {
    const auto number = platform::ReadNumber(text.toString(), platform::DecimalMark::Either);
    if (!number) throw std::runtime_error(u"„%1” nie jest liczbą"_s.arg(text.toString()).toStdString());
    return *number;
}

int WholeIn(const QVariant& text, int least) {
    const auto number = platform::ReadInt(text.toString());
    if (!number) throw std::runtime_error(u"„%1” nie jest liczbą całkowitą"_s.arg(text.toString()).toStdString());
    if (*number < least) throw std::runtime_error(u"Najmniejsza dozwolona wartość to %1"_s.arg(least).toStdString());
    return *number;
}

// 0.13 is 0.13 also where lengths are shown without decimals.
QString Shown(const TSetup& setup, double value, int least, int most) {
    while (most > least && platform::RoundAsShown(value, most) == platform::RoundAsShown(value, most - 1)) --most;
    return Formats(setup).FloatToStrRound(most, value);
}

bool CanBeSeen(const QWidget* control) {
    // The pages of a notebook hide each other; what counts is the control within its page.
    for (; control && control->parentWidget(); control = control->parentWidget()) {
        if (control->parentWidget()->inherits("QStackedWidget")) return true;
        if (control->isHidden()) return false;
    }
    return true;
}

}  // namespace

template <class Control, class Value>
Control* OptionControls::Mirror(const QString& name, Control* control, const char* property, Value TSetup::*option) {
    return Bind(
        name, control, property, [option](const TSetup& setup) { return QVariant::fromValue(setup.*option); },
        [option](TSetup& setup, const QVariant& value) { setup.*option = value.value<Value>(); });
}

QCheckBox* OptionControls::Check(const QString& name, const QString& caption, bool TSetup::*option) {
    return Mirror(name, new QCheckBox(caption), "checked", option);
}

RadioGroup* OptionControls::Choice(const QString& name, const QString& title, const QStringList& items,
                                   int TSetup::*option, int columns) {
    return Mirror(name, new RadioGroup(title, items, columns), "itemIndex", option);
}

QSpinBox* OptionControls::Digits(const QString& name, int TSetup::*option) {
    auto* spin = new QSpinBox;
    spin->setRange(0, 10);
    return Mirror(name, spin, "value", option);
}

QLineEdit* OptionControls::Text(const QString& name, QString TSetup::*option) {
    return Mirror(name, new QLineEdit, "text", option);
}

QPlainTextEdit* OptionControls::Lines(const QString& name, QStringList TSetup::*option) {
    auto* memo = new QPlainTextEdit;
    memo->setLineWrapMode(QPlainTextEdit::NoWrap);
    memo->setTabChangesFocus(true);
    return Bind(
        name, memo, "plainText", [option](const TSetup& setup) { return (setup.*option).join(u'\n'); },
        [option](TSetup& setup, const QVariant& text) {
            setup.*option = text.toString().isEmpty() ? QStringList() : text.toString().split(u'\n');
        });
}

QLineEdit* OptionControls::Whole(const QString& name, int TSetup::*option, int least) {
    return Bind(
        name, new QLineEdit, "text", [option](const TSetup& setup) { return QString::number(setup.*option); },
        [option, least](TSetup& setup, const QVariant& text) { setup.*option = WholeIn(text, least); });
}

QLineEdit* OptionControls::Number(const QString& name, double TSetup::*option, int TSetup::*places, double factor) {
    return Bind(
        name, new QLineEdit, "text",
        [=](const TSetup& setup) { return Shown(setup, setup.*option * factor, places ? setup.*places : 0, 6); },
        [=](TSetup& setup, const QVariant& text) { setup.*option = NumberIn(text) / factor; });
}

QLineEdit* OptionControls::AngleEdit(const QString& name, double TSetup::*option) {
    auto* edit = Bind(
        name, new QLineEdit, "text",
        [option](const TSetup& setup) {
            return Formats(setup).FloatToStrAngle(RadToAngle(setup, Angle::FromRadians(setup.*option)));
        },
        [option](TSetup& setup, const QVariant& text) { setup.*option = AngleToRad(setup, NumberIn(text)).Radians(); });
    fBindings.back().isAngle = true;
    return edit;
}

QLineEdit* OptionControls::CentesimalSeconds(const QString& name, double TSetup::*option) {
    return Bind(
        name, new QLineEdit, "text",
        [option](const TSetup& setup) { return Shown(setup, Angle::FromRadians(setup.*option).Gon() * 10000, 0, 1); },
        [option](TSetup& setup, const QVariant& text) {
            setup.*option = Angle::FromGon(NumberIn(text) / 10000).Radians();
        });
}

QLineEdit* OptionControls::Factor(const QString& name, double TSetup::*option) {
    return Bind(
        name, new QLineEdit, "text",
        [option](const TSetup& setup) { return Formats(setup).FloatToStrRound(6, setup.*option); },
        [option](TSetup& setup, const QVariant& text) {
            const double factor = NumberIn(text);
            if (factor <= 0) throw std::runtime_error("Współczynnik musi być większy od zera");
            setup.*option = factor;
        });
}

void OptionControls::Show(const TSetup& setup) {
    for (Binding& b : fBindings) {
        b.control->setProperty(b.property, b.show(setup));
        b.shown = b.control->property(b.property);
    }
}

void OptionControls::ShowAngles(const TSetup& setup) {
    for (Binding& b : fBindings) {
        if (!b.isAngle || b.control->property(b.property) != b.shown) continue;
        b.shown = b.show(setup);
        b.control->setProperty(b.property, b.shown);
    }
}

void OptionControls::Store(TSetup& setup) const {
    for (const Binding& b : fBindings) {
        const QVariant value = b.control->property(b.property);
        if (value == b.shown) continue;
        try {
            b.store(setup, value);
        } catch (const std::runtime_error& why) {
            if (CanBeSeen(b.control)) throw Refused(b.control, QString::fromUtf8(why.what()));
        }
    }
}

}  // namespace fieldor
