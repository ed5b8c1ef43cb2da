#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskWindow.h"

namespace fieldor {

// A window whose element may turn the wrong way: the user hears of it when he goes to the rows, and by "Oblicz".
template <class Window, QString (*doubt)(TaskWindow&)>
class TurnWindow : public Window {
public:
    using Window::Window;
    void SBCalcClick() override {
        Window::SBCalcClick();
        TellTurn();
    }

protected:
    void GridEnter() override {
        Window::GridEnter();
        TellTurn();
    }

private:
    void TellTurn() {
        if (this->ErrorMsg().isEmpty()) this->TellOnce("turn", doubt(*this));
    }
};

}  // namespace fieldor
