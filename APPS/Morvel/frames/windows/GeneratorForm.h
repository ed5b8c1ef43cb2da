#pragma once
#include "PLATFORM/ui/Form.h"

namespace morvel {

// A window that stays above the host, and steps back for a pick there or for a dialog.
class GeneratorForm : public platform::Form {
public:
    void SetStayOnTop(bool on);

protected:
    GeneratorForm();

    // Out of the topmost band while it lasts.
    void Lowered(const std::function<void()>& work);
    // Also connected, and deaf to the user, whose clicks get through while the bridge waits. In front afterwards.
    void InHost(const std::function<void()>& work);
    bool IsBusy() const { return fIsBusy; }

    template <class Control>
    static Control* Named(const QString& name, Control* control) {
        control->setObjectName(name);
        return control;
    }

private:
    void EnterBand(bool topmost);

    bool fStaysOnTop = true, fIsBusy = false;
};

}  // namespace morvel
